// Dungeons: which one is being explored, and how often each was.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class MapSystem : public GameSystem {
 public:
  MapSystem();
  ~MapSystem() override;

  int32_t Practise() const;  // how far the endless dungeon was mastered

  void Fields(Saved& saved) override;
};

inline MapSystem& Maps() { return GameSystem::Of<MapSystem>(); }
