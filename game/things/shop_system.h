// The general shop: what it has in stock, and for how long.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class ShopSystem : public GameSystem {
 public:
  ShopSystem();
  ~ShopSystem() override;

  void OnPlayerBuyThing(const std::string& id, int32_t count);

  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
};

inline ShopSystem& Shop() { return GameSystem::Of<ShopSystem>(); }
