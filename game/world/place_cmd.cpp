/*
 * Takes a command from departure to its end. Start gathers the leader and his followers into one
 * team and puts them on the world's roads; OnMover handles their arrivals and carries the command
 * out, sends them on or turns them back. What param1 and param2 stand for depends on the CmdKind
 * of the type, which the look-ups, Text and End consult. Finish hands the command back to its
 * force, which may then let go of it, so Start, OnMover and ReturnHome first take a reference to
 * the command itself.
 */
#include "game/world/place_cmd.h"

#include <algorithm>
#include <stdexcept>

#include "framework/data/count_list.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_people.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_places.h"
#include "game/world/force_teams.h"
#include "game/world/mover.h"
#include "game/world/world_system.h"

using enum PlaceCmdType;
using enum CmdKind::About;
using enum CmdKind::Harm;

namespace {

constexpr int32_t kNone = 5259;

// Both helpers take null and pass it on, so look-ups can be chained without a test at each step.
Place* PlaceOf(const Role* role) { return role ? Place::Find(role->location->PosId()) : nullptr; }
const Role* LeaderOf(const Force* force) { return force ? force->FindLeader() : nullptr; }

std::string NameOrNone(const Place* place) {
  return place ? place->Name() : GameConfig::Text(kNone);
}

// Himself, his company, or somebody or something that he commands.
bool IsOfPlayer(CmdKind::About about, const std::string& id) {
  // Both tests accept null, so an id that no longer leads to anything counts as not the player's.
  const auto commands = [](const Place* place) { return place && Player::Commands(*place); };
  const auto leads = [](const Force* force) { return force && force->LeaderId() == kPlayerId; };
  switch (about) {
    case APerson: {
      const Role* role = Role::Find(id);
      return role &&
             (Player::InTeam(*role) || commands(Place::Of(*role)) || leads(Force::Of(*role)));
    }
    case APlace:
      return commands(Place::Find(id));
    case AForce:
      return leads(Force::Find(id));
    default:
      return false;
  }
}

}  // namespace

// ---- who ----

Role* PlaceCmd::FindLeader() const { return roleIds.empty() ? nullptr : Role::Find(roleIds[0]); }

Role& PlaceCmd::GetLeader() const {
  if (Role* leader = FindLeader()) return *leader;
  throw std::logic_error("nobody leads this command");
}

RoleList PlaceCmd::Roles() const { return Role::FindAll(roleIds); }

// The leader is the first of roleIds and is taken out here, because Start adds these people to his
// team.
RoleList PlaceCmd::Followers() const {
  RoleList roles = Roles();
  std::erase(roles, FindLeader());
  return roles;
}

bool PlaceCmd::Has(const Role& role) const {
  return std::ranges::find(roleIds, role.tid) != roleIds.end();
}

bool PlaceCmd::IsPlayers() const {
  const Place* home = FindHome();
  return home && Player::Commands(*home);
}

// ---- where ----

const Role* PlaceCmd::FindSought() const {
  switch (KindOf(type).target) {
    case APerson:
      return Role::Find(param1);
    // For a prisoner they don't speak to the man himself but to the leader of the force that holds
    // his prison. If he is no longer in a prison, there is nobody to speak to.
    case APrisoner: {
      const Role* prisoner = Role::Find(param1);
      const Place* prison = prisoner ? Place::Find(prisoner->location->PrisonId()) : nullptr;
      return prison ? LeaderOf(Force::Of(*prison)) : nullptr;
    }
    case AForce:
      return LeaderOf(Force::Find(param1));
    default:
      return nullptr;
  }
}

// For a person this is where he is at the moment of the call, so two calls during one journey can
// give different places. OnMover relies on that to notice that he has moved.
Place* PlaceCmd::FindTarget() const {
  return KindOf(type).target == APlace ? Place::Find(param1) : PlaceOf(FindSought());
}

const Place* PlaceCmd::FindWarAim() const {
  const Place* target = type == FightPlace ? FindTarget() : nullptr;
  return target && !Player::Has(*target) && IsPlayers() ? target : nullptr;
}

std::string PlaceCmd::TargetForceId() const { return KindOf(type).target == AForce ? param1 : ""; }

// A force can be the target in param1 or the second subject in param2. The kind is checked before
// param2 is compared, since for other kinds it holds something else, such as a number of soldiers.
bool PlaceCmd::IsAimedAt(const Force& force) const {
  return TargetForceId() == force.tid || (KindOf(type).second == AForce && param2 == force.tid);
}

bool PlaceCmd::TouchesPlayer() const {
  const CmdKind& kind = KindOf(type);
  switch (kind.harm) {
    case ToTarget:
      return IsOfPlayer(kind.target, param1);
    case ToSecond:
      return IsOfPlayer(kind.second, param2);
    default:
      return false;
  }
}

Place* PlaceCmd::FindHome() const { return Place::Find(homeId); }

std::string PlaceCmd::Text() const {
  constexpr int32_t kWithWhom = 77602, kAboutWhat = 77603, kSoldiers = 77604;
  // Wraps the text so far into a longer one, so the place and its addition become a single
  // argument of the final line.
  const auto add = [](std::string& text, int32_t how, const std::string& what) {
    text = GameConfig::Format(how, {text, what});
  };
  const CmdKind& kind = KindOf(type);
  std::string from = NameOrNone(PlaceOf(FindLeader())), to = NameOrNone(FindTarget());
  if (kind.second == Soldiers) {
    add(from, kSoldiers, GameText::BigNumber(ValueConvert::ToInt(param2)));
  }
  if (kind.second == APlace) {
    add(to, kAboutWhat, NameOrNone(Place::Find(param2)));
  } else if (kind.second == AForce) {
    add(to, kAboutWhat, param2.empty() ? GameConfig::Text(kNone) : Force::NameOf(param2));
  } else if (kind.target == APerson || kind.target == APrisoner) {
    // This names the prisoner, while the place in front of it is where the ruler who holds him
    // stands.
    add(to, kWithWhom, Role::NameOf(param1));
  } else if (const Role* lord = FindSought()) {
    add(to, kWithWhom, lord->Name());
  }
  return GameConfig::Format(5260, {PlaceCommands::NameOf(type), from, to});
}

// ---- under way ----

void PlaceCmd::Start() {
  Role* leader = FindLeader();
  if (!leader) return Finish();
  // He must be out of somebody else's team before his own followers are added to his.
  if (leader->team->IsMember()) leader->team->Leave();
  for (Role* role : Followers()) leader->team->Add(*role);
  if (type == FightPlace && !force_->teams->IsLeader(*leader)) force_->teams->Add(Roles());
  // SetOut can finish the command at once when no way leads anywhere, and hasSetOut is still
  // written afterwards.
  const Ref<PlaceCmd> self(this);
  const Place* target = FindTarget();
  if (!target) return ReturnHome();
  SetOut(*target);
  hasSetOut = true;
}

// Who is on the road himself would be chased for years. He is met where he comes home to; who waits
// for somebody, where he waits.
const Place* PlaceCmd::FindMeetingPlace(const Place& target) const {
  const Role* sought = FindSought();
  const Mover* journey = sought ? World().FindMover(*sought) : nullptr;
  // Somebody on the road who has no home is sought at the given target after all.
  const Place* home = journey && !journey->IsAtTarget() ? Place::Of(*sought) : nullptr;
  return home ? home : &target;
}

// Where no way leads, they wait for none.
void PlaceCmd::SetOut(const Place& target) {
  if (World().Move(GetLeader(), target)) return;
  // When even the way home fails, the command has to end here: ReturnHome would only send another
  // one along the same way.
  target.tid == homeId ? Finish() : ReturnHome();
}

void PlaceCmd::OnMover(const Mover& mover) {
  const Ref<PlaceCmd> self(this);
  // Places passed on the way are ignored; only the end of the journey matters.
  if (mover.IsRemoved() || !mover.IsAtTarget()) return;
  const Place* target = FindTarget();
  if (!target) {
    TellOfDeath();
    return ReturnHome();
  }
  // Example: they were sent to place 4, but the one they seek is now in 9, so they set out again.
  // If he is travelling himself, the meeting place is his home, which may be the very place they
  // have reached.
  if (target->tid != mover.Target()) return SetOut(*FindMeetingPlace(*target));  // he has moved
  // When Execute returns false, the command stays open and its force keeps it.
  if (Execute()) Finish();
}

// Whoever was to be invited has died meanwhile. Of somebody made up no row is left, only his name.
void PlaceCmd::TellOfDeath() const {
  constexpr int32_t kGrave = 5525, kReport = 5129;
  if (type != RoleInvite || !IsPlayers()) return;
  const News::PlayerMode mode(true);
  // The row is looked up first because a made-up person leaves none; his name then comes from
  // param2, where an invitation carries it.
  const std::string name = Role::RowOf(param1) ? Role::NameOf(param1) : GameText::RoleName(param2);
  News::Log(kGrave, {GetLeader().Name(), name}, kReport);
}

void PlaceCmd::TellOfLoss(const std::string& name) const {
  constexpr int32_t kWithout = 86319, kWar = 3785;
  const Place* aim = FindWarAim();
  if (!aim) return;
  const News::PlayerMode mode(true);  // also when somebody else's envoy has won him over
  News::Great(EventLogKind::Bad, kWithout, {name, aim->Name()}, kWar);
}

// The end goes through the commands of the force instead of calling End directly. Without a force
// nothing happens.
void PlaceCmd::Finish() {
  if (force_) force_->commands->End(*this);
}

// Keeps the old home while the force still has it, then prefers the seat of its leader, then its
// first place. Example: home 12 is lost and the force has 7 and 9. A leader who lives in 9 makes 9
// the home; if he lives in 30, which isn't theirs, it becomes 7. With no place left homeId is
// emptied.
bool PlaceCmd::ChooseHome() {
  if (!force_) return false;
  const ForcePlaces& places = *force_->places;
  if (places.Has(homeId)) return true;
  const Role* lord = force_->FindLeader();
  const Place* seat = lord ? Place::Of(*lord) : nullptr;
  if (seat && places.Has(*seat)) {
    homeId = seat->tid;
  } else {
    homeId = places.PlaceIds().empty() ? "" : places.PlaceIds().front();
  }
  return !homeId.empty();
}

void PlaceCmd::ReturnHome(bool anew) {
  const Ref<PlaceCmd> self(this);
  const bool hasHome = ChooseHome();
  if (hasHome && !anew) {
    // Turning back reuses this command: its target becomes the home, so OnMover will later compare
    // the arrival with that place.
    param1 = homeId;
    return SetOut(*FindHome());
  }
  // Taken before Finish, because the new command is sent through the force after this one has
  // ended. In this order the same people aren't under both commands at once.
  const Ref<Force> force(force_.get());
  Finish();
  if (const RoleList roles = Roles(); force && hasHome && !roles.empty()) {
    const std::string guest = type == RoleInvite ? param2 : "";  // his name
    force->commands->Send(*FindHome(), RoleMove, roles, homeId, guest);
  }
}

void PlaceCmd::End(const Place* fallen) {
  Role* leader = FindLeader();
  // Without a leader nothing is given back, since the goods and soldiers are returned through him.
  if (!leader) return;
  // The journey and the team end first, whatever the command carried. Of the branches below just
  // one runs, chosen by what param2 holds; an empty param2 means there are no things or coins to
  // return.
  World().Stop(*leader);
  leader->team->Clear();
  const CmdKind::About carried = KindOf(type).second;
  if (carried == Things && !param2.empty()) {
    Role* giver = Role::Find(giverId);
    // Without a giver who can be found, the things go to the leader of the force.
    if (!giver && force_) giver = force_->FindLeader();
    if (giver) leader->things->GiveTo(ParseCountList(param2), *giver);
  } else if (carried == Coin && !param2.empty()) {
    Player::Get().money->Add(ValueConvert::ToInt(param2));
  } else if (carried == Soldiers) {
    GiveSoldiersBack(*leader, ValueConvert::ToInt(param2), fallen);
  } else if (type == FightPlace && force_) {
    force_->teams->Remove(*leader);
  }
}

// They fill his own ranks, and the rest make camp.
void PlaceCmd::GiveSoldiersBack(Role& leader, int32_t soldiers, const Place* fallen) const {
  // Example: with 70 of 100 HP and 50 soldiers, 30 join him and 20 go to the camp; with 10
  // soldiers all join. The inner max keeps the upper bound from falling below 0, which std::clamp
  // requires.
  const int32_t joined =
      std::clamp(leader.body->HpMax() - leader.body->Hp(), 0, std::max(soldiers, 0));
  leader.body->SetHp(leader.body->Hp() + joined);
  if (Place* camp = FindCamp(leader, fallen)) {
    camp->people->SetSoldier(camp->people->Soldier() + soldiers - joined);
  }
}

// Where they stand, if that is theirs; else at home, or in any other place that their force has.
Place* PlaceCmd::FindCamp(const Role& leader, const Place* fallen) const {
  if (!force_) return nullptr;
  const ForcePlaces& places = *force_->places;
  // The order is the preference, as the first place that fits is taken. Example: he stands in 5,
  // which isn't theirs, home 12 is falling, and the force has 12 and 7. Then 5 and both entries of
  // 12 are passed over and 7 is the camp.
  Ids ids{leader.location->PosId(), homeId};
  ids.insert(ids.end(), places.PlaceIds().begin(), places.PlaceIds().end());
  const auto camp = std::ranges::find_if(
      ids, [&](const std::string& id) { return places.Has(id) && (!fallen || id != fallen->tid); });
  return camp == ids.end() ? nullptr : Place::Find(*camp);
}

// The keys name the values in a saved game and needn't match the members: homeId goes by "pid".
void PlaceCmd::Fields(Saved& saved) {
  saved("type", type, None);
  saved("param1", param1);
  saved("param2", param2);
  saved("pid", homeId);
  saved("giver", giverId);
  saved("roles", roleIds);
}
