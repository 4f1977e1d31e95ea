/*
 * Adds every system of the game to one scene object and returns weak references to them, in the
 * order of the type list in AddSystems.
 */
#include "game/core/systems.h"

#include "engine/scene/scene_object.h"
#include "game/battle/battle_system.h"
#include "game/battle/fight_system.h"
#include "game/events/game_event_system.h"
#include "game/goals/achieve_system.h"
#include "game/goals/inherit_system.h"
#include "game/goals/life_story.h"
#include "game/goals/task_system.h"
#include "game/maps/map_system.h"
#include "game/places/place_system.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_system.h"
#include "game/things/drop_system.h"
#include "game/things/shop_system.h"
#include "game/things/thing_system.h"
#include "game/world/force_system.h"
#include "game/world/world_system.h"

namespace {
template <class... System>
std::vector<Weak<GameSystem>> Add(engine::SceneObject& to) {
  // The elements of a braced list are evaluated from left to right, so the systems are created in
  // the order of the template arguments. The arguments of an ordinary call would leave that order
  // open.
  return {Weak<GameSystem>(to.Add<System>())...};
}
}  // namespace

std::vector<Weak<GameSystem>> AddSystems(engine::SceneObject& game) {
  return Add<RoleSystem, FightSystem, RelationSystem, PlaceSystem, ForceSystem, WorldSystem,
             BattleSystem, DropSystem, ShopSystem, ThingSystem, TaskSystem, AchieveSystem,
             MapSystem,
             GameEventSystem,  // late: it may ask the player
             InheritSystem, LifeStory>(game);
}
