// What the player has achieved, in this life and in all.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class AchieveSystem : public GameSystem {
 public:
  AchieveSystem();
  ~AchieveSystem() override;

  bool IsReached(std::string_view id) const;

  void Fields(Saved& saved) override;
};

inline AchieveSystem& Achievements() { return GameSystem::Of<AchieveSystem>(); }
