// Where a thing can be got, as the table "thing_get" tells by things and by kinds of them.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "game/core/kinds.h"

class Thing;

enum class ThingSourceKind : int32_t {
  None = 0,
  FightAppoint = 1,
  FightMap,
  FightLevelClass,
  Shop = 11,
  ShopRole,
  ShopClass,
  ShopDiam,
  RolePlay = 21,
  RoleGive,
  RoleMakeLove,
  TaskMain = 31,
  TaskBranch,
  Event = 41
};

struct ThingSource {
  std::string thingId;
  ThingSourceKind kind = ThingSourceKind::None;
  std::string row;    // as the table says
  std::string param;  // ids of people or places, joined by ";"

  void FillDesc();  // asks the world who has it now

  static std::string FindThingRoles(std::string_view thingId);
  static std::string FindThingPlaces(std::string_view thingId);
};

namespace ThingSourceIndex {

std::vector<ThingSource> GetSources(const Thing& thing);
std::string GetKindText(ThingSourceKind kind);
std::string GetSourceNames(ThingSourceKind kind, const std::string& ids);

// The window that leads there, and its argument. Without one the player has been told why.
std::pair<std::string, std::string> GetOpenTarget(const ThingSource& source);

}  // namespace ThingSourceIndex
