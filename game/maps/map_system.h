// Dungeons: which one is being explored, and how often each was.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class MapSystem : public GameSystem {
 public:
  MapSystem();
  ~MapSystem() override;

  void Fields(Saved& saved) override;
};

inline MapSystem& Maps() { return GameSystem::Of<MapSystem>(); }
