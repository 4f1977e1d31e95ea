// Rolls a piece of equipment by a recipe of the table "equip_make".
#pragma once

#include <string>
#include <string_view>

#include "engine/core/text_map.h"
#include "game/core/kinds.h"

namespace EquipMaker {

struct Made {
  int32_t level = 0;
  int32_t quality = 0;
  int32_t slot = 0;
  std::string prefix;  // of the rules that its properties follow: "w1_"
  std::string mainProp;
  Ids mainProps;
  engine::TextMap<int32_t> props;
  std::string name, icon;  // when asked for
};

struct Order {
  int32_t level = 0;     // 0: drawn
  int32_t quality = -1;  // -1: the recipe's
  int32_t slot = -1;     // -1: the recipe's
  bool withName = false;
  Ids keep;  // attributes that it has already, and keeps
};

Made Make(std::string_view recipeId, Order order);

// Draws an attribute anew, by the rule of that name; the better value stays.
int32_t Reroll(std::string_view rule, int32_t level, int32_t quality, int32_t current);

}  // namespace EquipMaker
