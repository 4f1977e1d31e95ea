// A shop that buys and sells. Its goods change with the rounds.
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "game/buildings/building.h"

class ShopGoods;

class PlaceShop : public Building {
 public:
  PlaceShop();
  ~PlaceShop() override;

  const std::vector<Ref<ShopGoods>>& Goods();  // filled when first looked at
  void AddGoods(const Ids& ids);
  void RemoveGoods(const ShopGoods& goods);
  void RefillGoods();   // up to what it holds
  void RefreshGoods();  // all new

  // ---- trading: the place buys what the shop sells, and sells what it seeks ----
  static std::string ThingIdOf(const ShopGoods& goods);
  Thing& Sample(const ShopGoods& goods);        // one of the things that it is about
  int32_t UnitPrice(const ShopGoods& goods);    // may be 0
  int32_t MostOf(const ShopGoods& goods);       // that the place can pay for, or has
  void Trade(ShopGoods& goods, int32_t count);  // what is used up leaves the list

  int32_t RefreshesLeft() const;  // in this round
  void SetRefreshesLeft(int32_t count);

  void Fields(Saved& saved) override;

 protected:
  void Work(Place& place) override;

 private:
  Ids Draw(int32_t count) const;  // things that it doesn't offer yet
  void Store();

  // not saved
  std::vector<Ref<ShopGoods>> goods_;  // read out of the first parameter
  engine::TextMap<Ref<Thing>> samples_;
  bool isRead_ = false;
};
