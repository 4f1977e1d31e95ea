// What fights and dungeons leave to be found.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class DropSystem : public GameSystem {
 public:
  DropSystem();
  ~DropSystem() override;

  void Fields(Saved& saved) override;
};

inline DropSystem& Drops() { return GameSystem::Of<DropSystem>(); }
