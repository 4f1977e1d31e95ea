// The general shop: what it has in stock, and for how long. The stock belongs to a person like any
// other, the seller.
#pragma once

#include <vector>

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class JsonObject;
class Role;
class ShopGoods;
class Thing;

class ShopSystem : public GameSystem {
 public:
  static constexpr const char* sellerId = "99996";

  ShopSystem();
  ~ShopSystem() override;

  Role& Seller() const;
  bool IsFinite(std::string_view id) const;  // else it never runs out
  int32_t Count(std::string_view id) const;
  Ref<Thing> Goods(const std::string& id) const;  // also of what is out of stock; null: unknown
  // What shops ask for it, and what they pay: its row says so, else it is worth what it can do.
  static int32_t PriceOf(const Thing& thing);
  void OnPlayerBuyThing(const std::string& id, int32_t count);

  // ---- the market that some items open: what the player got there doesn't come back ----
  const std::vector<Ref<ShopGoods>>& Offer() const { return offer_; }
  const std::vector<Ref<ShopGoods>>& Refresh();  // a new offer
  void Take(ShopGoods& goods);                   // the player did
  bool HasGot(std::string_view id) const;
  void SetGot(std::string_view id);

  void AfterLoad() override;
  void Start() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;

 private:
  void Stock(const JsonObject& row);
  void StockAll(int32_t round);  // what is due then; -1: everything

  bool stocked_ = false;
  Ids finite_;
  Ids got_;
  std::vector<Ref<ShopGoods>> offer_;
};

inline ShopSystem& Shop() { return GameSystem::Of<ShopSystem>(); }
