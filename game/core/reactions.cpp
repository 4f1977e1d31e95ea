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
#include "game/maps/map_system.h"
#include "game/online/deliveries.h"
#include "game/online/net_api.h"
#include "game/places/place.h"
#include "game/places/place_system.h"
#include "game/relations/relation_record.h"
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
    {"role_remove", Hear<&TaskSystem::OnRoleRemove>},

    {"role_battle", Hear<&FightSystem::OnRoleBattle>},
    {"role_battle", Hear<&RelationSystem::OnRoleBattle>},
    {"role_battle", Hear<&TaskSystem::OnRoleBattle>},
    {"role_battle", Hear<&GameEventSystem::OnRoleBattle>},

    {"role_add_thing", Hear<&RoleSystem::OnRoleAddThing>},
    {"role_set_thing", Hear<&ThingSystem::OnRoleSetThing>},
    {"role_set_thing", Hear<&AchieveSystem::OnRoleSetThing>},
    {"role_set_thing", Hear<&TaskSystem::OnRoleSetThing>},
    {"eMoveToPlace", Hear<&ForceSystem::OnMoveToPlace>},
    {"force_remove", Hear<&ForceSystem::OnForceRemove>},
    {"thing_use", Hear<&ThingSystem::OnThingUse>},
    {"player_buy_thing", Hear<&ShopSystem::OnPlayerBuyThing>},

    {"role_talk", Hear<&TaskSystem::OnRoleTalk>},
    {"role_talk", Hear<&GameEventSystem::OnRoleTalk>},
    {"role_give", Hear<&TaskSystem::OnRoleGive>},
    {"role_give", Hear<&GameEventSystem::OnRoleGive>},

    {"role_set_power", Hear<&AchieveSystem::OnRoleSetPower>},
    {"role_set_power", Hear<&TaskSystem::OnRoleChange>},
    {"role_set_lv", Hear<&TaskSystem::OnRoleChange>},
    {"role_set_star", Hear<&TaskSystem::OnRoleChange>},
    {"role_set_age", Hear<&AchieveSystem::OnRoleSetAge>},
    {"game_event", Hear<&AchieveSystem::OnGameEvent>},
    {"game_event", Hear<&TaskSystem::OnGameEvent>},

    {"player_relation", Hear<&AchieveSystem::OnPlayerRelation>},
    {"player_role", Hear<&AchieveSystem::OnPlayerRole>},
    {"player_role", Hear<&MapSystem::OnPlayerRole>},
    {"force_p_add", Hear<&AchieveSystem::OnForceAddPlace>},
    {"next_round", Hear<&PlaceSystem::OnNextRound>},
    {"next_round", Hear<&FightSystem::OnNextRound>},

    {"player_team", Hear<&TaskSystem::OnPlayerTeam>},
    {"player_team", Hear<&MapSystem::OnPlayerRole>},
    {"player_play_with", Hear<&TaskSystem::OnPlayWith>},
    {"role_attack", Hear<&TaskSystem::OnRoleAttack>},
    {"role_make_love", Hear<&TaskSystem::OnMakeLove>},
    {"role_feel_relation", Hear<&TaskSystem::OnRelation>},
    {"thing_lv", Hear<&TaskSystem::OnThingChange>},
    {"thing_star", Hear<&TaskSystem::OnThingChange>},
    {"place_set", Hear<&TaskSystem::OnPlaceSet>},

    {"game_player_init", Hear<&InheritSystem::OnPlayerInit>},
    {"save_current", Hear<&AchieveSystem::OnSaveCurrent>},
    {"save_current", Hear<&InheritSystem::OnSaveCurrent>},

    {"game_start", Hear<&Deliveries::OnGameStart>},
    {"exchange_code", Hear<&NetApi::OnExchangeCode>},
};
}  // namespace

// Ties the table to the events of the app. Hear turns each method into a plain function at compile
// time, and the system is looked up only when the event arrives. So the listeners don't belong to
// one game: while none runs, a method of a system is skipped, whereas a free or static function is
// called all the same. A listener gets the arguments but not the name of the event.
// TaskSystem::OnRoleChange, for example, stands in the rows of role_set_power, role_set_lv and
// role_set_star, and isn't told which of them called it.
void ListenToEvents() {
  // Goes through the table from top to bottom, so the place of a row among those of the same event
  // matters: role_remove reaches ForceSystem first and TaskSystem last, and next_round, which
  // EndRound emits only for a round that wasn't broken off, reaches PlaceSystem before
  // FightSystem. Rows of different events can change places freely. A row holds a string literal
  // and a function pointer, which both last as long as the program, so nothing that is handed over
  // here can dangle. A new listener needs only a row in the table.
  for (const auto& [event, hear] : kReactions) AppUtil::OnEvent(event, hear);
}
