// A shop that buys and sells. Its goods change with the rounds.
#pragma once

#include <vector>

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
  bool isRead_ = false;
};
