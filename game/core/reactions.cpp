// Who hears what. Records never listen, their system hands on.
#include "framework/core/app_util.h"
#include "game/battle/battle_record.h"
#include "game/battle/fight_system.h"
#include "game/core/reaction.h"
#include "game/core/systems.h"
#include "game/events/game_event_system.h"
#include "game/goals/achieve_system.h"
#include "game/goals/inherit_system.h"
#include "game/goals/task_system.h"
#include "game/places/place_system.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_system.h"
#include "game/things/shop_system.h"
#include "game/things/thing_system.h"
#include "game/world/force.h"
#include "game/world/force_system.h"
#include "game/world/mover.h"

namespace {
// In the order in which they hear it.
const Reaction kReactions[] = {
    {"role_remove", Hear<&ForceSystem::OnRoleRemove>},
    {"role_remove", Hear<&PlaceSystem::OnRoleRemove>},
    {"role_remove", Hear<&FightSystem::OnRoleRemove>},
    {"role_remove", Hear<&RelationSystem::OnRoleRemove>},

    {"role_battle", Hear<&FightSystem::OnRoleBattle>},
    {"role_battle", Hear<&RelationSystem::OnRoleBattle>},

    {"role_add_thing", Hear<&RoleSystem::OnRoleAddThing>},
    {"role_set_thing", Hear<&ThingSystem::OnRoleSetThing>},
    {"eMoveToPlace", Hear<&ForceSystem::OnMoveToPlace>},
    {"force_remove", Hear<&ForceSystem::OnForceRemove>},
    {"thing_use", Hear<&ThingSystem::OnThingUse>},
    {"player_buy_thing", Hear<&ShopSystem::OnPlayerBuyThing>},

    {"game_player_init", Hear<&InheritSystem::OnPlayerInit>},
    {"save_current", Hear<&InheritSystem::OnSaveCurrent>},
};
}  // namespace

void ListenToEvents() {
  for (const auto& [event, hear] : kReactions) AppUtil::OnEvent(event, hear);
}
