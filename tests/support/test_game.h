// The real systems on a small world, which a test furnishes as it needs it:
//
//   TestGame game;
//   Place& hall = game.AddPlace(R"({"people":500})");
//   Role& smith = game.AddRole(R"({"level":5,"place":1})");
//
// The tables are the shipped ones, but for people, places, forces, roads, feelings, events and
// tasks: of these only the player is there, and he serves nobody.
#pragma once

#include <string>

#include "game/core/game_small.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "tests/support/config_app.h"

class TestGame {
 public:
  explicit TestGame(const ConfigApp::Tables& tables = {});  // in place of the shipped ones
  ~TestGame();

  Role& Player();

  // Each gets the next id, from 100001, 1 and 1 on, and a row with the given columns.
  Role& AddRole(const std::string& columns = "{}");
  Place& AddPlace(const std::string& columns = "{}");
  Force& AddForce(Role& leader, const std::string& columns = "{}");
  // A row in any table, before somebody asks for it.
  void AddRow(const std::string& table, const std::string& id, const std::string& columns);

  // Another program on the same saves: the game is saved and loaded.
  void Reload();
  void PlayRound(const std::string& placeId = "-1");
  void Frames(int count);

  GameSmall* operator->() const { return game_.get(); }

 private:
  ConfigApp app_;
  Weak<GameSmall> game_;
  int lastRole_ = 100000, lastPlace_ = 0, lastForce_ = 0;
};
