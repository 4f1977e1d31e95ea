// Tells the player's life when it is over.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class LogSystem : public GameSystem {
 public:
  LogSystem();
  ~LogSystem() override;

  void Over(const std::string& reason) override;
  void Fields(Saved& saved) override;
};

inline LogSystem& Story() { return GameSystem::Of<LogSystem>(); }
