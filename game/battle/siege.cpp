#include "game/battle/siege.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text_map.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/ai/force_strategy.h"
#include "game/battle/battle_system.h"
#include "game/battle/fight_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/mover.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"

namespace {

constexpr int32_t kTitle = 3785;

// The news of somebody who does something to somebody else's place.
EventLogKind KindFor(bool isOurs, bool isOurPlace, EventLogKind own, EventLogKind ours,
                     EventLogKind others) {
  return isOurs ? own : isOurPlace ? ours : others;
}

// He has sent them, or it is about his own place. Else it is his force's war, or that of others.
bool IsPlayersWar(const Role& attacker, const Place& place) {
  const Place* camp = Place::Of(attacker);
  const Force* force = Force::Of(attacker);
  return Player::InTeam(attacker) || Player::Commands(place) ||
         Place::Of(Player::Get()) == &place || (camp && Player::Commands(*camp)) ||
         (force && force->LeaderId() == kPlayerId);
}

// "Wren (Barn Lords)": names alone say little of others' wars. His own force the player knows.
std::string WithForce(const ConfigObject& who, const Force* force) {
  constexpr int32_t kOfForce = 85512;
  const bool isKnown =
      !force || force == Player::FindForce() || force->ConfigName() == who.ConfigName();
  return isKnown ? who.Name() : GameConfig::Format(kOfForce, {who.Name(), force->Name()});
}

// Why the stronger side has lost.
std::string ReasonFor(bool hasAttacked, bool hadMorePeople, bool hasWalls) {
  constexpr int32_t kWallsAndNumbers = 86294, kNumbers = 86296, kWalls = 86308, kLuck = 86309;
  const bool meetsWalls = hasAttacked && hasWalls;
  if (hadMorePeople) return GameConfig::Text(meetsWalls ? kWallsAndNumbers : kNumbers);
  return GameConfig::Text(meetsWalls ? kWalls : kLuck);
}

// So that he knows the next time what it takes.
std::string HowStrong(const std::vector<int64_t>& powers, const Role& attacker, const Place& place,
                      bool isOurs, bool hasFallen) {
  constexpr int32_t kPowers = 86290, kNobodyThere = 86295;
  if (powers.size() < 2) return isOurs ? "" : GameConfig::Text(kNobodyThere);
  const bool hasWalls = place.land->DurableTenth() > 0;
  const std::string walls = hasWalls ? std::to_string(place.land->Durable()) : "";
  const std::string attackers = GameText::BigNumber(powers[0]);
  const std::string defenders = GameText::BigNumber(powers[1]);
  std::string why;
  if (isOurs != hasFallen && isOurs == (powers[0] > powers[1])) {
    const size_t outside = attacker.team->Roles().size(), inside = place.members->Present().size();
    why = ReasonFor(isOurs, isOurs ? outside > inside : inside > outside, hasWalls);
  }
  return isOurs ? GameConfig::Format(kPowers, {attackers, "", defenders, walls, why})
                : GameConfig::Format(kPowers, {defenders, walls, attackers, "", why});
}

// They are missing at home until then, and would be taken for prisoners.
std::string WayHome(const Role& beaten) {
  constexpr int32_t kRoundsHome = 86293;
  const Mover* journey = World().FindMover(beaten);
  return journey ? GameText::Several(kRoundsHome, journey->RoundsLeft()) : "";
}

// What an attack ruins in a place, also when it fails: years of work there.
class Ruin {
 public:
  explicit Ruin(const Place& place) : place_(place) {
    for (const char* key : kMeasures) before_.push_back(place.GetAttr(key));
  }
  std::string Text() const {
    constexpr int32_t kRuined = 86312;
    Ids losses;
    for (size_t i = 0; i < before_.size(); ++i) {
      const int32_t change = place_.GetAttr(kMeasures[i]) - before_[i];
      if (change != 0) losses.push_back(GameText::Change(kMeasures[i], change));
    }
    return losses.empty() ? "" : GameConfig::Format(kRuined, {GameText::List(losses)});
  }

 private:
  static constexpr const char* kMeasures[] = {"durable", "support", "moneyS", "foodS"};

  const Place& place_;
  std::vector<int32_t> before_;
};

// Who was there when a place fell; by name, whom the player will ask for.
struct Fall {
  RoleList captured;
  Ids released;                  // prisoners of the conqueror
  Ids friends;                   // and his own people, among the captured
  Ids marching;                  // who was to lead an army from there
  engine::TextMap<Ids> refuges;  // of his companions
  engine::TextMap<Ids> fled;     // where his other people are now
  Ids scattered;                 // who found no place of his, and serve him no more
};

// What the player would find out years later.
void TellOfHome(const Place& fallen) {
  constexpr int32_t kHomeless = 84809, kForceIsGone = 86270;
  const Force* force = Player::FindForce();
  if (!force || Force::IsLeader(Player::Get())) return;  // a lord is told what he has lost
  const bool wasLast = force->places->PlaceIds().size() < 2;
  News::Great(EventLogKind::Bad, wasLast ? kForceIsGone : kHomeless, {fallen.Name(), force->Name()},
              kTitle);
}

// Where he finds his friends again. His own house may have taken the place, and hold the keys.
void TellOfFriends(const Fall& fall, const Place& fallen, bool isOurs) {
  constexpr int32_t kCaught = 84808, kInOurCells = 86274, kLostSight = 84300, kGotAway = 86301;
  constexpr int32_t kAtTheGate = 86306, kJoinThem = 86307, kScattered = 86311;
  if (!fall.marching.empty()) {
    News::Great(EventLogKind::Bad, kAtTheGate, {GameText::Together(fall.marching)}, kTitle);
  }
  if (!fall.friends.empty()) {
    const std::string way = Force::IsLeader(Player::Get()) ? "" : GameConfig::Text(kJoinThem);
    News::Great(isOurs ? EventLogKind::Warn : EventLogKind::Bad, isOurs ? kInOurCells : kCaught,
                {GameText::Together(fall.friends), fallen.Name(), way}, kTitle);
  }
  for (const auto& [refuge, names] : fall.refuges) {
    News::Great(EventLogKind::Bad, kLostSight, {GameText::Names(names), Place::NameOf(refuge)},
                kTitle);
  }
  for (const auto& [refuge, names] : fall.fled) {
    News::Great(EventLogKind::Warn, kGotAway, {GameText::Together(names), Place::NameOf(refuge)},
                kTitle);
  }
  if (!fall.scattered.empty()) {
    News::Great(EventLogKind::Bad, kScattered, {GameText::Together(fall.scattered), fallen.Name()},
                kTitle);
  }
}

// Who can hold his first place, is left in peace there for a while.
void FoundHouse(const Role& founder, Force& force) {
  constexpr int32_t kLeftInPeace = 85601;
  if (founder.team->MemberIds().size() < Siege::kFounders) return;
  force.strategy->BeginPeace();
  News::Good(kLeftInPeace, {ForceStrategy::kYearsOfPeace}, kTitle);
}

// Whom the fallen place has held for them: he is free.
void FreePrisoners(Place& place, const Force& conqueror, Ids& released) {
  for (Role* prisoner : place.prison->Roles()) {
    if (!conqueror.members->Has(*prisoner)) continue;
    place.prison->Remove(*prisoner);
    released.push_back(prisoner->tid);
  }
}

// Its members flee or are captured. The place itself still has to change hands.
Fall FallTo(Place& place, const Force& conqueror) {
  Fall fall;
  FreePrisoners(place, conqueror, fall.released);
  const bool isHis = Player::FindForce() == Force::Of(place) && Force::IsLeader(Player::Get());
  const auto members = place.members->All();
  for (size_t i = members.size(); i-- > 0;) {
    Role& role = members[i]->GetRole();
    const bool wasThere = members[i]->IsAtPlace();
    const Ref<Force> force(Force::Of(role));
    place.members->Remove(role);
    if (force) {
      const PlaceCmd* order = isHis ? force->commands->FindOf(role) : nullptr;
      if (order && !wasThere) order->TellOfLoss(place.Name());
      const bool isAttack = order && wasThere && order->type == PlaceCmdType::FightPlace;
      if (isAttack && order->FindLeader() == &role) fall.marching.push_back(role.Name());
      force->members->AddWanderer(role);
      force->commands->EndOf(role, &place);
    }
    const bool comesAlong = conqueror.members->Has(role.team->GetLeader());
    if (role.IsPlayer() || !wasThere || comesAlong) continue;
    const bool isCompanion = Player::InTeam(role);
    role.team->Leave();
    if (!role.growth->IsChild() && AppUtil::Chance(role.traits->AbilityFactor(), 1)) {
      place.prison->Add(role);
      fall.captured.push_back(&role);
      const bool isFriend = RelationKindText::IsGood(Relations().KindOf(Player::Get(), role));
      if (isCompanion || isFriend || isHis) fall.friends.push_back(role.Name());
    } else {
      const Place& refuge = place.members->MoveOut(role, force);
      if (isCompanion) fall.refuges[refuge.tid].push_back(role.Name());
      if (!isHis || isCompanion) continue;
      (&refuge == &place ? fall.scattered : fall.fled[refuge.tid]).push_back(role.Name());
    }
  }
  return fall;
}

}  // namespace

// ---- the attack ----

// Null: nobody attacks yet, and whoever has set out will be gone by then.
static RoleList WhoDefends(Place& place, const Role* attacker) {
  place.members->Sort();
  RoleList roles;
  for (PlaceMember* member : place.members->Present()) roles.push_back(&member->GetRole());
  std::erase_if(roles, [attacker](const Role* role) {
    return attacker ? &role->team->GetLeader() == &attacker->team->GetLeader()
                    : World().IsLeaving(*role);
  });
  return roles;
}

Ref<BattleGroup> Siege::Defenders(Place& place, const Role& attacker) {
  const RoleList roles = WhoDefends(place, &attacker);
  place.people->Reinforce(roles);
  return Make<BattleGroup>(roles);
}

// The player attacks where he stands. All others have a way to go.
static bool IsThere(const Role* attacker) { return attacker && attacker->IsPlayer(); }

int64_t Siege::PowerOf(const RoleList& army) {
  int64_t power = 0;
  for (const Role* role : army) {
    if (role->body->CanFight(IsThere(army.front()))) power += role->Power();
  }
  return power;
}

int64_t Siege::DefendingPower(Place& place, const Role* attacker) {
  const RoleList roles = WhoDefends(place, attacker);
  const bool isPlayers = std::ranges::any_of(roles, &Role::IsPlayer);
  return place.people->PowerBehind(roles, IsThere(attacker),
                                   isPlayers ? BattleGroup::kSeats : roles.size());
}

int64_t Siege::FirstPower(Place& place, const Role* attacker) {
  for (Role* role : WhoDefends(place, attacker)) {
    const int64_t power = place.people->PowerBehind({role}, IsThere(attacker));
    if (power > 0) return power;
  }
  return 0;
}

// Many who attack together do less than each of them alone, most of all against one who is strong,
// and against high walls. As sieges were counted, three to six people won 55 of 100 with this
// power, and 80 with 1.15 times as much. One alone needs hardly as much as they have.
int64_t Siege::EvenPower(Place& place, size_t people, const Role* attacker) {
  const auto theirs = static_cast<float>(DefendingPower(place, attacker));
  if (people < 2) return engine::TruncateLong(theirs * 0.9f);
  const float walls = static_cast<float>(place.land->Durable()) / 4000;
  const float forEach = static_cast<float>(FirstPower(place, attacker)) * (0.1f + walls);
  return engine::TruncateLong(theirs * 1.1f + static_cast<float>(people) * forEach);
}

// Counted in the wars of twelve valleys: below 0.6 one of ten places fell, above 1.2 all but those
// to which nobody came.
std::string Siege::Outlook(Place& place, int64_t power, size_t people) {
  constexpr int32_t kHolds = 86302, kMayHold = 86303, kFalls = 86304;
  const auto even =
      static_cast<float>(EvenPower(place, std::min<size_t>(people, BattleGroup::kSeats), nullptr));
  const auto attack = static_cast<float>(power);
  return GameConfig::Text(attack < 0.6f * even ? kHolds : attack < 1.2f * even ? kMayHold : kFalls);
}

// Its fall: in Years, when it is his last one.
static bool EndsPlayersLife(const Place& place) {
  const Force* force = Force::Of(place);
  return !GameSmall::IsEasyMode() && force && force->LeaderId() == kPlayerId &&
         force->places->PlaceIds().size() == 1;
}

int32_t Siege::Challenge(Role& role, Place& place, bool once, const BattleCallback& done) {
  if (once && Fights().HasAttacked(place.tid)) {
    Screen::Tip(3786);
    return BattleSystem::kWatched;
  }
  if (once) Fights().SetHasAttacked(place.tid);
  if (Force* force = Force::Of(role)) force->strategy->EndPeace();
  const Ref<BattleGroup> defenders = Defenders(place, role);
  if (defenders->Roles().empty()) {
    Occupy(role, place, 0, 0);
    done(0);
    return 0;
  }
  const BattleTexts texts{.win = 3774, .lose = 3775, .title = kTitle, .type = BattleType::Class};
  return Battles().Start(
      Make<BattleRecord>(texts, GroupList{Make<BattleGroup>(RoleList{&role}), defenders}), done);
}

// ---- what becomes of the place ----

void Siege::Occupy(Role& attacker, Place& place, int32_t rounds, int32_t winGroup,
                   const std::vector<int64_t>& powers) {
  using enum EventLogKind;
  const News::Page page;
  const bool isOurs = attacker.IsPlayer() || Player::InForce(attacker);
  const bool isOurPlace = Player::Has(place);
  const bool isHome = Place::Of(Player::Get()) == &place;
  const bool isHis = IsPlayersWar(attacker, place);
  const Ref<Force> force(Force::Of(attacker));
  const News::PlayerMode mode(isHis);
  const auto tell = isHis ? &News::Great : &News::Tell;
  const std::string strength =
      isHis ? HowStrong(powers, attacker, place, isOurs, winGroup == 0) : "";
  Args words{WithForce(attacker, force.get()), WithForce(place, Force::Of(place))};
  const Ruin ruin(place);
  if (force) {
    place.land->TakeAttackDamage(rounds, *force, KindFor(isOurs, isOurPlace, Bad, Good, Log));
  }
  if (winGroup != 0 || !force) {
    words.emplace_back(strength);
    words.emplace_back(!isHis ? "" : isOurs ? WayHome(attacker) : ruin.Text());
    return tell(KindFor(isOurs, isOurPlace, Bad, Good, Log), 3788, words, kTitle);
  }
  const bool isTheEnd = EndsPlayersLife(place);
  const Fall fall = FallTo(place, *force);
  const auto caught = static_cast<int64_t>(fall.captured.size());
  const auto freed = static_cast<int64_t>(fall.released.size());
  const EventLogKind kind = KindFor(isOurs, isOurPlace, Good, Bad, Warn);
  if (caught == 0 && freed == 0) {
    words.emplace_back(strength);
    tell(kind, 77607, words, kTitle);
  } else {
    constexpr int32_t kPrisoners = 86266;
    words.emplace_back(caught > 0 ? GameText::Several(kPrisoners, caught) : "");
    words.emplace_back(freed > 0 ? GameText::Several(5346, freed) : "");
    words.emplace_back(strength);
    tell(kind, 3787, words, kTitle);
  }
  if (isHome) TellOfHome(place);
  if (attacker.IsPlayer() && force->places->PlaceIds().empty()) FoundHouse(attacker, *force);
  force->places->Join(place);
  if (!isTheEnd) TellOfFriends(fall, place, isOurs);  // then it is too late for advice
  place.members->Join(attacker.team->Roles());
  for (const std::string& id : fall.released) place.members->Join(Role::Get(id));
  constexpr int32_t kTook = 5308;
  const Args who{attacker.Name(), place.Name()};
  isOurs ? Screen::AchieveTip(kTook, who) : Screen::Tip(kTook, who);
}
