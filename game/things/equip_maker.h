// Rolls a piece of equipment by a recipe of the table "equip_make".
#pragma once

#include <string>
#include <string_view>

#include "engine/core/text_map.h"
#include "game/core/kinds.h"

namespace EquipMaker {

struct Order {
  int32_t level = 0;    // below 1: drawn, unless the recipe says it
  bool again = false;   // it has been raised since: the recipe's level is of no matter
  int32_t quality = 0;  // below 1: the recipe's
  int32_t slot = -1;    // -1: the recipe's
  bool withName = false;
  Ids keep;   // attributes of the old piece, which take the place of new ones
  Ids fixed;  // attributes that the piece has anyway
};

struct Made {
  int32_t level = 0, quality = 0, slot = 0;
  engine::TextMap<int32_t> props;  // the new ones
  Ids mainProps;                   // of these
  std::string prefix;              // of the rules that made them: "w1_"
  std::string name, icon;          // when asked for

  // One time in five it turns out better: the main properties by 5 to 25 %, the others by a second
  // draw.
  bool Improve();
};

Made Make(std::string_view recipeId, Order order);

}  // namespace EquipMaker
