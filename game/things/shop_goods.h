// One line of an offer: a thing that is sold or sought, how many, and what for.
#pragma once

#include <string>

#include "framework/core/types.h"

enum class ShopGoodsKind : int32_t { Sell, Buy };

class ShopGoods : public Object {
 public:
  std::string id;  // the thing's
  ShopGoodsKind kind = ShopGoodsKind::Sell;
  int32_t count = 1;
  int32_t max = 1;  // most of them; in a place's shop the rounds that the offer still stands
  float ratio = 1;  // of the thing's price

  std::string ToText() const;  // "3001;0;5;3;1.2"
  static Ref<ShopGoods> FromText(std::string_view text);
};
