/*
 * Writes one line of an offer as text and reads it back; both sides go by the position of the five
 * fields, so they have to change together.
 */
#include "game/things/shop_goods.h"

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/data/value_convert.h"

std::string ShopGoods::ToText() const {
  return id + ";" + std::to_string(static_cast<int32_t>(kind)) + ";" + std::to_string(count) + ";" +
         std::to_string(max) + ";" + engine::GeneralText(ratio);
}

Ref<ShopGoods> ShopGoods::FromText(std::string_view text) {
  const Ref<ShopGoods> goods = Make<ShopGoods>();
  std::vector<std::string> fields = engine::text::Split(text, ';');
  // Short text gets empty fields, so the indexing below stays in range.
  fields.resize(5);
  goods->id = fields[0];
  goods->kind = static_cast<ShopGoodsKind>(ValueConvert::ToInt(fields[1]));
  goods->count = ValueConvert::ToInt(fields[2]);
  goods->max = ValueConvert::ToInt(fields[3]);
  goods->ratio = ValueConvert::ToFloat(fields[4]);
  return goods;
}
