// The part of the player's data that any game with levels has: a high score for each mode, and
// adverts between levels at a decent distance.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base_script.h"
#include "framework/storage/player_hooks.h"

class BaseDataSystem : public SystemBase {
 public:
  struct ModeConfig {
    std::string name;
    std::string rank;  // the leaderboard that its high score is reported to
  };

  // ---- settings ----
  std::vector<ModeConfig> modes{{"0", "score0"}, {"1", "score1"}};
  float interAdSec = 60;  // between two adverts

  static inline PlayerHooks hooks;

  static int64_t GetScore(std::string_view mode);
  static void SetScore(int64_t score, std::string_view mode);

  // Shows an advert, unless the last one was a moment ago.
  virtual void ShowInterAd();
  void CanShowInterAd() { interAdAllowed_ = true; }  // called when the moment is over

  void Init() override;

 private:
  // Tells the leaderboards of the high scores that are new to them.
  void OnRankReport();

  bool interAdAllowed_ = true;
};
