// The game as it is shipped, but without windows: for long runs. Questions are answered at random,
// from a generator of their own.
#pragma once

#include <cstdlib>
#include <functional>
#include <string>
#include <vector>

#include "engine/core/random.h"
#include "framework/core/types.h"
#include "game/core/game_small.h"
#include "tests/support/temp_folder.h"

// For longer runs, out of the environment: ROUNDS=300 SEED=7.
inline int Setting(const char* name, int missing) {
  const char* text = std::getenv(name);
  return text ? std::atoi(text) : missing;
}

class ShippedGame {
 public:
  // `furnish` may change the tables before the game begins.
  explicit ShippedGame(uint32_t seed = 1, const std::function<void()>& furnish = {});
  ~ShippedGame();

  // Plays a round to its end, and answers what is asked meanwhile. "-1": the player does nothing,
  // and nobody cares for him.
  void PlayRound(const std::string& placeId = "-1");
  void Frame();
  void AnswerAnew(uint32_t seed) { whim_.Seed(seed); }  // what is asked from now on
  // Nobody he would have to fight, and nothing that ails him.
  void SparePlayer();

  double work = 0;                  // ms of the latest round
  double longestFrame = 0;          // ms, in all rounds so far
  std::vector<std::string> errors;  // lines of the log
  int answers = 0;

  GameSmall* operator->() const { return game_.get(); }

 private:
  void AnswerAll();

  TempFolder saves_;
  Weak<GameSmall> game_;
  engine::Random whim_;
  std::vector<VoidCallback> waiting_;  // answers to what was asked
  int logHook_ = 0;
};
