// The real systems on a small world, which a test furnishes as it needs it:
//
//   TestGame game;
//   Place& hall = game.AddPlace(R"({"people":500})");
//   Role& smith = game.AddRole(R"({"level":5,"place":1})");
//
// The tables are the shipped ones, but for people, places, forces, roads, feelings, events and
// tasks: of these only the player is there, and he serves nobody. The game has begun, and its first
// round is over.
#pragma once

#include <deque>
#include <string>

#include "game/core/game_small.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "tests/support/test_app.h"

class TestGame {
 public:
  explicit TestGame(const TestApp::Tables& tables = {});  // in place of the shipped ones
  ~TestGame();

  Role& Player();

  // Each gets the next id, from 100001, 1 and 1 on, and a row with the given columns. People are 30
  // years old, unless their columns say it.
  Role& AddRole(const std::string& columns = "{}");
  Place& AddPlace(const std::string& columns = "{}");
  Force& AddForce(Role& leader, const std::string& columns = "{}");
  // A row in any table, before somebody asks for it.
  void AddRow(const std::string& table, const std::string& id, const std::string& columns);

  // Another program on the same saves: the game is saved (or not) and loaded.
  void Reload(bool save = true);
  void PlayRound(const std::string& placeId = "-1");
  void Frames(int count);

  // What the player was told and asked, newest last. Questions wait until Answer; a game that is
  // played round by round says yes by itself, and takes the first of several answers.
  std::deque<std::string> tips;
  std::deque<Screen::Question> questions;
  std::deque<Screen::Choice> choices;
  void Answer(int32_t option = 0);  // the oldest question; 0 is its first button

  GameSmall* operator->() const { return game_.get(); }

 private:
  void Start();

  TestApp app_;
  Weak<GameSmall> game_;
  int lastRole_ = 100000, lastPlace_ = 0, lastForce_ = 0;
};
