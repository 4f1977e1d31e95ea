/*
 * Does one random thing in the player's name each time Act is called. Act picks somebody and
 * something at hand, packs them into an Occasion and passes it to a random entry of kDeeds. An
 * entry either calls the game's own deeds directly or goes through Rule, which gives an order in
 * one of the places of the player's force. Where a choice has nothing to work on, it does nothing.
 */
#include "tests/support/restless_player.h"

#include <array>

#include "framework/core/app_util.h"
#include "framework/data/count_list.h"
#include "game/battle/fight_levels.h"
#include "game/battle/fight_system.h"
#include "game/battle/siege.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/deeds/player_acts.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/places/place_system.h"
#include "game/places/place_visitors.h"
#include "game/relations/relation_record.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "game/world/cmd_kinds.h"
#include "game/world/force.h"
#include "game/world/force_places.h"
#include "game/world/force_system.h"

namespace {

// The list must not be empty, as there is no index to draw from it. The result refers to an
// element, so when the list is a temporary it has to be used within the same statement.
template <class List>
auto& AnyOf(List&& list) {
  return list[static_cast<size_t>(AppUtil::RandomFrom(static_cast<int>(list.size())))];
}

// What a deed may work with. It holds references, so it must not outlive the objects that Act
// picked.
struct Occasion {
  Role& player;
  Role& other;
  Place& here;
  Thing& thing;
  CountList gift;
};

Place& AnyPlace() { return Place::Get(AnyOf(AllPlaces().PlaceIds())); }
Force& AnyForce() { return Force::Get(AnyOf(AllForces().ForceIds())); }
Role& Anybody() { return Role::Get(AnyOf(AllRoles().rows->Humans())->Text("id")); }

// An order of one of his places.
void Rule(const Occasion& now) {
  const Force* force = Force::Of(now.player);
  // A player without a force, or whose force has no places, has nothing to order.
  if (!force || force->places->PlaceIds().empty()) return;
  Place& place = Place::Get(AnyOf(force->places->PlaceIds()));
  const MemberList ready = place.members->Ready();
  // An order needs somebody to carry it out, and AnyOf needs at least one entry.
  if (ready.empty()) return;
  Role& role = AnyOf(ready)->GetRole();
  PlaceCommands& commands = *place.commands;
  using enum PlaceCmdType;
  // 0 to 12 have cases of their own and 13 falls to the default. The last two draws are about the
  // prisoners and don't use the role picked above.
  switch (AppUtil::RandomFrom(14)) {
    case 0:
      return commands.Send(RoleInvite, {&role}, now.other.tid);
    case 1:
      return commands.Send(RoleExplore, {&role}, place.tid);
    case 2:
      return commands.Send(RoleMove, {&role}, AnyPlace().tid);
    case 3:
      return commands.FightPlace({&role}, AnyPlace());
    case 4:
      return commands.FightTransport({&role}, place.people->Soldier() / 2, AnyPlace());
    case 5:
      return commands.Send(ForceHelp, {&role}, AnyForce().tid, AnyPlace().tid);
    case 6:
      return commands.Send(ForceSurrender, {&role}, AnyForce().tid);
    case 7:
      return commands.Send(SkillAlienate, {&role}, Anybody().tid);
    case 8:
      // Two separate draws, so both forces may turn out to be the same one.
      return commands.Send(SkillWords, {&role}, AnyForce().tid, AnyForce().tid);
    case 9:
      return commands.Send(SkillBurn, {&role}, AnyPlace().tid);
    case 10:
      return commands.Send(SkillRob, {&role}, AnyPlace().tid);
    case 11:
      return commands.Send(SkillLie, {&role}, Anybody().tid);
    case 12:
      return place.prison->Kill(place.prison->Roles());
    default:
      return place.prison->Release(place.prison->Roles());
  }
}

// The plus turns each lambda into a plain function pointer. Without it each would have a type of
// its own and the array's type couldn't be deduced; for the same reason a lambda here can't
// capture, and gets all it needs from the Occasion.
constexpr std::array kDeeds{
    +[](const Occasion& now) { PlayerActs::Talk(now.other, AppUtil::ChanceInt(50, 100)); },
    +[](const Occasion& now) { PlayerActs::Give(now.player, now.gift, now.other); },
    +[](const Occasion& now) { PlayerActs::PlayWith(now.other); },
    +[](const Occasion& now) { PlayerActs::Attack(now.other, now.thing); },
    +[](const Occasion& now) { PlayerActs::MakeLoveWith(now.other); },
    +[](const Occasion& now) {
      constexpr std::array kKinds{kMaster, kLover, kRelative};
      PlayerActs::CreateRelation(now.player, AnyOf(kKinds), now.gift, now.other);
    },
    +[](const Occasion& now) { PlayerActs::AddTeamMember(now.player, now.other); },
    +[](const Occasion& now) { PlayerActs::RemoveTeamMember(now.player, now.other); },
    +[](const Occasion& now) { PlayerActs::InviteToForce(now.other); },
    +[](const Occasion& now) { PlayerActs::EnterClass(now.here); },
    +[](const Occasion& now) {
      // This is the place the player belongs to, which needn't be the one he stands in.
      if (Place* home = Place::Of(now.player)) PlayerActs::LeaveClass(*home);
    },
    +[](const Occasion& now) {
      if (now.thing.IsUsable()) now.thing.Use(now.player);
    },
    +[](const Occasion& now) {
      // The same deed puts a thing on and takes it off, so repeated draws go both ways.
      if (now.thing.IsEquipable()) now.thing.SetEquipped(!now.thing.Equipped());
    },
    +[](const Occasion& now) {
      const Force* force = Force::Of(now.here);
      // A place of nobody can be challenged, and so can one of another force; only one of the
      // player's own force is left alone. A player without a force may challenge any place.
      if (!force || force != Force::Of(now.player)) Siege::Challenge(now.player, now.here, true);
    },
    +[](const Occasion&) { Fights().levels->Fight(std::to_string(AppUtil::RandomFrom(20, 1))); },
    +[](const Occasion& now) { Rule(now); },
    +[](const Occasion& now) { Rule(now); },
    +[](const Occasion& now) { Rule(now); }};

}  // namespace

void RestlessPlayer::Act() {
  Role& player = Player::Get();
  Place* here = Game().FindPlace();
  // Between places, or once the game is ending, there is nobody to meet.
  if (!here || Game().Ending()) return;
  const RoleList others = here->visitors->Roles();
  const ThingList things = player.things->All();
  if (others.empty() || things.empty()) return;
  // Held by Ref until the deed is over, since it may take the person out of the place or use up
  // the thing while the Occasion still refers to them.
  const Ref<Role> other = AnyOf(others);
  const Ref<Thing> thing = AnyOf(things);
  Occasion now{player, *other, *here, *thing};
  // The gift is one piece of the very thing picked, so he gives only what he has.
  now.gift.Set(thing->Key(), 1);
  AnyOf(kDeeds)(now);
}
