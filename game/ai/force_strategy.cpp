/*
 * Decides each round which neighbours a force fights or arms against, and tells the player what of
 * it concerns him. UpdateRound makes the plans, then fills free_ with the places that the player
 * doesn't head; help requests, fights and preparations take places out of it in that order, and
 * the rest go idle. What a place is to do lies in the phase and target of its ai, from which the
 * warnings are worked out later. TellOfWar keeps in announced_ the targets that the player has
 * heard of, so that he also learns when nobody comes any more.
 */
#include "game/ai/force_strategy.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/ai/place_ai.h"
#include "game/ai/place_ai_plan.h"
#include "game/ai/travel_actions.h"
#include "game/battle/siege.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/deeds/ratios.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_members.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/world/cmd_kinds.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_system.h"
#include "game/world/mover.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"

namespace {

constexpr int32_t kWar = 3785;  // the title of its news

// What the leader of the one feels for that of the other.
RelationAttitude AttitudeOf(const Force& force, const Force& other) {
  const Role *leader = force.FindLeader(), *lord = other.FindLeader();
  // A side without a leader counts as neutral: the callers compare with None by less and greater,
  // so it neither hates nor likes.
  if (!leader || !lord) return RelationAttitude::None;
  return RelationRecord::AttitudeOf(Relations().Feel(*leader, *lord));
}

// What the player would still have to give to be his friend, and a little more: the lord may be
// stronger by then, and the player less well spoken of. To the coin, since he will give just that.
std::string GiftsToWin(const Role& lord) {
  constexpr int32_t kReserve = 250;
  const int64_t feel = Relations().Feel(lord, Player::Get());
  // If the good band began at 500 and the lord felt 300, 500 + 250 - 300 = 450 points would be
  // missing.
  const int32_t missing = engine::Saturate(RelationRecord::bands.good + kReserve - feel);
  return std::to_string(Feelings::Cost(Player::Get(), missing, lord));
}

// Whose army it is. A place that they have lost may bear their force's name: then its lord's.
std::string ComersTo(const Place& target, const Force& force) {
  const Role* lord = force.FindLeader();
  return lord && force.ConfigName() == target.ConfigName() ? lord->Name() : force.Name();
}

}  // namespace

void ForceStrategy::UpdateRound() {
  RunCapitalPlan();
  const std::vector<Plan> plans = MakePlans();
  // Has to come before anything that calls TakeFree. Help is answered first, so that a promise
  // takes precedence over the force's own plans, and CanFight then reckons with what remains.
  ResetPlaces();
  AnswerHelpRequests();
  for (const auto& [aim, enemy] : plans) {
    if (free_.empty()) break;
    if (aim == Aim::Fight) {
      Fight(*enemy);
    } else {
      Prepare(*enemy);
    }
  }
  for (const Troop& troop : free_) troop.place->ai->SetPhase(PlaceAiPhase::Idle);
  // The list holds plain pointers to places, so it isn't kept beyond the round.
  free_.clear();
}

// ---- what the player hears of it ----

// The target may be a friend's by now, and those who were to march may be beaten or away.
std::vector<Place*> ForceStrategy::Camps(const Place& target) const {
  std::vector<Place*> camps;
  const Force* enemy = Force::Of(target);
  if (enemy && Spares(*enemy)) return camps;
  for (const std::string& id : force_.places->PlaceIds()) {
    Place& place = Place::Get(id);
    const bool isMeant = place.ai->IsFighting() && place.ai->Target() == target.tid;
    // Fight gives the same target to places farther off as well. Those can't strike from where
    // they are, so they don't count as camps.
    if (!isMeant || !World().AreLinked(id, target.tid)) continue;
    // ThreatFrom takes the first of each army without asking, so a camp that would send nobody
    // must not get into the list.
    if (FightPlaceAction::PowerNextRound(place) > 0) camps.push_back(&place);
  }
  return camps;
}

bool ForceStrategy::IsMarching(const Place& target) const {
  return std::ranges::any_of(
      force_.commands->All(PlaceCmdType::FightPlace),
      [&target](const Ref<PlaceCmd>& command) { return command->param1 == target.tid; });
}

void ForceStrategy::TellOfWar() {
  // Both of these add to announced_, and TellWhoStaysAway then drops what is no longer threatened.
  // Run earlier, it would miss the targets of this round.
  TellOfMarches();
  WarnPlayer();
  TellWhoStaysAway();
}

// Whoever has arrived in the round in which he set out, speaks for himself.
void ForceStrategy::TellOfMarches() {
  constexpr int32_t kMarches = 86157;
  for (const Ref<PlaceCmd>& army : force_.commands->All(PlaceCmdType::FightPlace)) {
    // The exchange stands first, so the flag is cleared even when the army is passed over below.
    // An army is thus looked at once, and not told of again each round of its march.
    if (!std::exchange(army->hasSetOut, false) || army->IsPlayers()) continue;
    Place* target = army->FindTarget();
    const Role* leader = army->FindLeader();
    const Mover* march = leader ? World().FindMover(*leader) : nullptr;
    if (!target || !march || !Player::Commands(*target)) continue;
    const int64_t power = Siege::PowerOf(army->Roles());
    const int64_t home = Siege::DefendingPower(*target, nullptr);
    News::Great(EventLogKind::Warn, kMarches,
                {ComersTo(*target, force_), target->Name(), march->RoundsLeft(), leader->Name(),
                 GameText::BigNumber(power), GameText::BigNumber(home),
                 Siege::Outlook(*target, power, army->roleIds.size())},
                kWar);
    Announce(*target);
  }
}

// Its places carry out their plans in the next round. Whoever rules there can still prepare.
void ForceStrategy::WarnPlayer() {
  constexpr int32_t kGathers = 86156;
  for (const std::string& id : force_.places->BorderIds()) {
    Place& target = Place::Get(id);
    if (!Player::Commands(target) || !IsGathering(target)) continue;
    News::Great(EventLogKind::Warn, kGathers, WarningFor(target), kWar);
    Announce(target);
  }
}

bool ForceStrategy::IsThreatened(const Place& target) {
  return std::ranges::any_of(AllForces().ForceIds(), [&target](const std::string& id) {
    // Null for some ids, which are passed over. A force that holds the target itself is no threat
    // to it.
    const Force* force = Force::FindMade(id);
    return force && !force->places->Has(target) &&
           (force->strategy->IsMarching(target) || force->strategy->IsGathering(target));
  });
}

// Its fall ends his life: he holds nothing else, or somebody comes for all of that, too.
bool ForceStrategy::IsForHisLife(const Place& target) {
  const Force* house = Force::Of(target);
  if (GameSmall::IsEasyMode() || !house || house->LeaderId() != kPlayerId) return false;
  // The target itself is taken as threatened without a check. If he holds two places, the other
  // must be threatened too; if he holds one, its fall is enough.
  return std::ranges::all_of(house->places->PlaceIds(), [&target](const std::string& id) {
    return id == target.tid || IsThreatened(Place::Get(id));
  });
}

// How strong both sides are, whether the player can still stop them, and whether he fights for his
// life.
Args ForceStrategy::WarningFor(Place& target) const {
  constexpr int32_t kLosesHisLife = 85511, kComesIn = 86305;
  constexpr int32_t kCantStandYou = 86158, kTakesLonger = 86159;
  const Force& house = *Player::FindForce();
  const bool isHis = house.LeaderId() == kPlayerId;
  // Null if the player serves another leader; then name, gifts and whyNot all stay empty.
  // Otherwise either name and gifts are filled in, or whyNot, never both.
  const Role* lord = isHis ? force_.FindLeader() : nullptr;
  std::string name, gifts, end, whyNot;
  if (lord && Player::CanWinByGifts(*lord)) {
    name = lord->Name();
    gifts = GiftsToWin(*lord);
  } else if (lord) {
    const bool isHated = AttitudeOf(force_, house) < RelationAttitude::None;
    whyNot = GameConfig::Format(isHated ? kCantStandYou : kTakesLonger, {lord->Name()});
  }
  if (IsForHisLife(target)) end = GameConfig::Text(kLosesHisLife);
  const Threat threat = ThreatFrom(Camps(target), target);
  return {ComersTo(target, force_),
          target.Name(),
          GameText::BigNumber(threat.power),
          GameText::BigNumber(Siege::DefendingPower(target, nullptr)),
          name,
          gifts,
          end,
          whyNot,
          GameText::Several(kComesIn, threat.rounds),
          Siege::Outlook(target, threat.power, threat.people)};
}

ForceStrategy::Threat ForceStrategy::ThreatFrom(const std::vector<Place*>& camps,
                                                const Place& target) {
  // Power and people add up, but the rounds are those of the first to arrive: camps of 300 and 200
  // that need 3 rounds and 1 give a power of 500 in 1 round.
  Threat threat;
  for (Place* camp : camps) {
    const RoleList army = FightPlaceAction::ArmyNextRound(*camp);
    threat.power += FightPlaceAction::PowerNextRound(*camp);
    threat.people += army.size();
    threat.rounds =
        std::min(threat.rounds, World().RoundsFor(*army.front(), camp->tid, target.tid));
  }
  return threat;
}

void ForceStrategy::Announce(const Place& target) {
  // Each target is listed once, so that the all-clear comes once, too, however many rounds the
  // warnings went on.
  if (std::ranges::find(announced_, target.tid) == announced_.end()) {
    announced_.push_back(target.tid);
  }
}

// Whoever else comes is announced when the round is over.
void ForceStrategy::OnAttack(const Place& target) { std::erase(announced_, target.tid); }

void ForceStrategy::TellWhoStaysAway() {
  constexpr int32_t kNobodyComes = 84100, kForYourSake = 86310;
  const Role* lord = force_.FindLeader();
  const bool isGone = AllForces().IsGone(force_.tid);
  // Goes over a copy, since the loop erases from announced_.
  for (const std::string& id : Ids(announced_)) {
    const Place* target = Place::Find(id);
    const bool isHis = target && Player::Commands(*target) && !force_.places->Has(*target);
    // Still in danger, so it stays on the list. A force that is gone threatens nobody, whatever
    // its places were last told to do.
    if (isHis && !isGone && (IsGathering(*target) || IsMarching(*target))) continue;
    std::erase(announced_, id);
    // A place that he has lost in the meantime leaves the list without a word.
    if (isHis) {
      const bool isFriend = lord && Player::IsLikedBy(*lord);
      News::Great(EventLogKind::Good, isFriend ? kForYourSake : kNobodyComes,
                  {force_.Name(), target->Name(), lord ? lord->Name() : ""}, kWar);
    }
  }
}

void ForceStrategy::RunCapitalPlan() {
  // The plan below is made for the first place in the list, so there has to be one.
  if (force_.places->PlaceIds().empty()) return;
  const Ref<PlaceAiPlan> plan =
      Make<PlaceAiPlan>(PlaceAiPhase::None, Place::Get(force_.places->PlaceIds().front()));
  for (const PlaceCmdType type : {PlaceCmdType::Adviser, PlaceCmdType::Award,
                                  PlaceCmdType::Position, PlaceCmdType::ForceReturn}) {
    plan->ActivateAction(type);
  }
  plan->RunActions();
}

// ---- how it stands ----

float ForceStrategy::RoleFill() const {
  constexpr size_t kPerPlace = 6;
  // Six people a place count as full: 9 in 3 places give 9 / 18 = 0.5. It may go beyond 1, and the
  // max avoids a division by zero for a force without places.
  const size_t room = std::max<size_t>(1, kPerPlace * force_.places->PlaceIds().size());
  return static_cast<float>(force_.members->RoleIds().size()) / static_cast<float>(room);
}

bool ForceStrategy::CanFight() const {
  constexpr float kReserve = 0.3f;
  int64_t power = 0;
  // The free places shrink with each war and each answered request, while power_ stays as
  // ResetPlaces found it. With a power_ of 1000, free troops of 250 begin no further war, as 300
  // are needed.
  for (const Troop& troop : free_) power += troop.power;
  return static_cast<float>(power) >= kReserve * static_cast<float>(power_);
}

// A war must not ruin it within two rounds.
bool ForceStrategy::CanAffordWar() const {
  const Role* leader = force_.FindLeader();
  const ForceBudget& budget = *force_.budget;
  // With a pay of 500 and an income of 300 the leader needs 2 * 200 = 400 coins. A surplus makes
  // the bound negative, so that any stock will do. The last line asks for one servant per hundred
  // soldiers.
  return leader &&
         leader->money->Count() >= 2 * (int64_t{budget.TotalPay()} - budget.MoneyIncome()) &&
         leader->food->Count() >= 2 * (int64_t{budget.FoodNeed()} - budget.FoodIncome()) &&
         budget.Server() >= budget.SoldierTotal() / 100;
}

// Whose first year has begun already, has that on top.
void ForceStrategy::BeginPeace() { founded_ = Game().Year() + (Game().IsNewYear() ? 0 : 1); }
// Boldness is 0 in the early years for the others too, but a force that BeginPeace hasn't marked
// isn't spared for that.
bool ForceStrategy::IsInPeace() const { return founded_ != kNotByPlayer && Boldness() == 0; }

float ForceStrategy::Boldness() const {
  // How boldly others may go against this force, not how bold it is: AimAgainst asks the enemy's
  // strategy for it. It is 0 until the years of peace are over, then 0.2, and grows by 0.025 a
  // year: 0.45 after 10 years, and the full 1 after 32.
  const int32_t years = Game().Year() - std::max(founded_, 0) - kYearsOfPeace;
  return years < 0 ? 0 : std::min(0.2f + 0.025f * static_cast<float>(years), 1.0f);
}

bool ForceStrategy::Spares(const Force& other) const {
  // Asked anew wherever a war is planned, promised or reported, since peace ends with the years
  // and feelings change.
  if (other.strategy->IsInPeace()) return true;
  const Role* lord = force_.FindLeader();
  return other.LeaderId() == kPlayerId && lord && Player::IsLikedBy(*lord);
}

const Ids& ForceStrategy::Prospects() {
  // Ranked once and then kept, so somebody in the list may have changed sides since. An empty
  // result isn't kept in this way: the next call tries again.
  if (!prospects_.empty()) return prospects_;
  const Role* leader = force_.FindLeader();
  if (!leader) return prospects_;
  RoleList roles;
  for (const JsonObject* row : AllRoles().rows->Humans()) {
    Role* role = Role::Find(row->Text("id"));
    if (role && Force::Of(*role) != &force_) roles.push_back(role);
  }
  // One ratio for each role, in the same order; the loop below pairs them by index.
  const std::vector<float> ratios = Ratios::InviteRatios(*leader, roles);
  std::vector<std::pair<float, const Role*>> ranked;
  for (size_t i = 0; i < roles.size(); ++i) ranked.emplace_back(ratios[i], roles[i]);
  std::ranges::stable_sort(ranked, std::greater(), &std::pair<float, const Role*>::first);
  for (const auto& [chance, role] : ranked) prospects_.push_back(role->tid);
  return prospects_;
}

// ---- whom it is after ----

std::vector<ForceStrategy::Plan> ForceStrategy::MakePlans() const {
  std::vector<Plan> plans;
  const Ids neighbours = force_.places->NeighbourForceIds();
  for (const std::string& id : neighbours) {
    Force& enemy = Force::Get(id);
    const Aim aim = AimAgainst(enemy, neighbours.size() == 1);
    if (aim != Aim::None) plans.push_back({aim, &enemy});
  }
  // Fights come first, as each plan takes places away from those after it. Within both groups the
  // neighbours keep their order.
  std::ranges::stable_partition(plans, [](const Plan& plan) { return plan.aim == Aim::Fight; });
  return plans;
}

// Strong ones attack the weak, unless they like them and have others to turn to. Weak ones arm
// themselves against the strong, and some attack all the same.
ForceStrategy::Aim ForceStrategy::AimAgainst(const Force& enemy, bool isOnlyNeighbour) const {
  const auto own = static_cast<double>(force_.TotalPower());
  const auto theirs = static_cast<double>(enemy.TotalPower());
  if (own <= 0 && theirs <= 0) return Aim::None;
  if (Spares(enemy)) return Aim::None;
  // An enemy without any power gives the largest ratio instead of a division by zero, and so lands
  // in the last branch.
  const double ratio = theirs > 0 ? own / theirs : std::numeric_limits<float>::max();

  const RelationAttitude attitude = AttitudeOf(force_, enemy);
  float anger = enemy.strategy->Boldness();
  // Bad feelings raise the chances: a boldness of 0.8 becomes 0.96 here, or 1.2 in the next line.
  // In the years of peace it is 0 and stays 0.
  if (attitude == RelationAttitude::Bad) anger = std::min(1.5f, anger * 1.2f);
  if (attitude == RelationAttitude::Bad2) anger = std::min(1.5f, anger * 1.5f);
  const auto dares = [](double chance) { return AppUtil::Chance(static_cast<float>(chance), 1); };

  Aim aim = Aim::None;
  if (ratio <= 0.5) {
    // Here the feelings of the stronger side count, since it is the one that would attack. The
    // last branch asks for the force's own.
    const bool isLiked = AttitudeOf(enemy, force_) > RelationAttitude::None;
    if ((!isLiked || isOnlyNeighbour) && dares(anger)) aim = Aim::Prepare;
  } else if (ratio < 1) {
    // At a ratio of 0.8 and an anger of 1 this is 0.2 * 0.6 = 0.12; the closer the two are, the
    // less reason to arm.
    if (dares((1 - ratio) * 0.6 * anger)) aim = Aim::Prepare;
  } else if (ratio < 2) {
    const double restraint = attitude >= RelationAttitude::Good ? 0.3 : 1;
    // At a ratio of 1.5 and an anger of 1 the chance is 0.5 * 0.3 = 0.15, and 0.045 if the leader
    // is well disposed.
    if (dares((ratio - 1) * 0.3 * restraint * anger)) aim = Aim::Fight;
  } else {
    const bool likes = attitude > RelationAttitude::None;
    if ((!likes || isOnlyNeighbour) && dares(anger)) aim = Aim::Fight;
  }
  // A second draw turns some preparations into attacks: at a ratio of 0.5 and an anger of 1 the
  // chance is 0.4, and from 0.9 on there is none left. This way out doesn't ask whether the war
  // can be afforded.
  if (aim == Aim::Prepare) return dares(anger * (0.9 - ratio)) ? Aim::Fight : Aim::Prepare;
  return aim == Aim::Fight && !CanAffordWar() ? Aim::None : aim;
}

// ---- what its places do for that ----

void ForceStrategy::ResetPlaces() {
  free_.clear();
  for (const std::string& id : force_.places->PlaceIds()) {
    Place& place = Place::Get(id);
    if (Player::Heads(place)) continue;  // he decides what it does
    free_.push_back({&place, place.members->Power()});
  }
  // Strongest first. Fight sorts the list anew by nearness, but stably, so that among the places
  // next to its target the strongest still lead.
  std::ranges::stable_sort(free_, std::greater(), &Troop::power);
  power_ = force_.TotalPower();
}

bool ForceStrategy::TakeFree(const Place& place) {
  // False if the place wasn't free, be it another force's, headed by the player or already taken.
  // Prepare relies on that to count just the places that it has got.
  return std::erase_if(free_, [&place](const Troop& troop) { return troop.place == &place; }) > 0;
}

void ForceStrategy::Prepare(const Force& enemy) {
  // Half of what is free, rounded down: 2 of 5. A single place is taken whole. With several such
  // plans each halves what the one before has left.
  size_t count = free_.size() < 2 ? free_.size() : free_.size() / 2;
  const auto arm = [&](Place& place) {
    if (count == 0 || !TakeFree(place)) return;
    place.ai->SetPhase(PlaceAiPhase::Prepare, enemy.tid);
    --count;
  };
  // The border of the enemy is made up of the places around it, other forces' among them, which
  // TakeFree turns down. If these don't suffice, the loop below takes from the front of the list;
  // count never exceeds what is free, so it ends.
  for (const std::string& id : enemy.places->BorderIds()) arm(Place::Get(id));
  while (count > 0) arm(*free_.front().place);
}

// Against its weakest place on the border: those next to it first, then the nearest others, until
// they are strong enough.
void ForceStrategy::Fight(const Force& enemy) {
  if (!CanFight()) return;
  const std::vector<WorldLine> border = AllForces().BorderLines(force_, enemy);
  if (border.empty()) return;
  std::vector<Troop> targets;
  for (const WorldLine& line : border) {
    // The end of the line on the enemy's side. A place with several lines is listed several times,
    // which does no harm to the search for the weakest.
    Place& place = Place::Get(line.b);
    targets.push_back({&place, place.members->Power()});
  }
  const auto [target, defence] = *std::ranges::min_element(targets, {}, &Troop::power);

  // Twice the defence, but at most 0.7 of the whole power: with a power of 1000, a defence of 200
  // asks for 400 and one of 600 for 700.
  int64_t need = std::min(engine::TruncateLong(0.7 * static_cast<double>(power_)), 2 * defence);
  const auto isNext = [&](const Troop& troop) {
    return World().AreLinked(troop.place->tid, target->tid);
  };
  std::ranges::stable_sort(free_, {}, [&](const Troop& troop) {
    // Below any distance, so the places next to the target come first.
    return isNext(troop) ? -1 : World().AirDistance2(troop.place->tid, target->tid);
  });
  bool hasFront = false;
  // A copy, since TakeFree erases from free_ within the loop.
  for (const Troop& troop : std::vector(free_)) {
    const bool isFront = isNext(troop);
    if (hasFront && need <= 0) break;
    // Places farther off go only while power is missing and if they have some. With a need of 400,
    // neighbours of 300 and 50 leave 50 open, one of 200 from behind closes it, and the next turn
    // ends the loop. The first neighbour goes even when nothing is needed, so that an undefended
    // target is attacked at all.
    if (!isFront && (need <= 0 || troop.power <= 0)) continue;
    TakeFree(*troop.place);
    troop.place->ai->SetPhase(PlaceAiPhase::Fight, target->tid);
    need -= troop.power;
    hasFront = true;
  }
}

// ---- help ----

bool ForceStrategy::TryHelp(const Force& asking, const Place& place, const Role& envoy,
                            std::string& message) {
  // The places of others around this force; what it can't reach from its own land, it doesn't
  // promise to attack.
  const Ids border = force_.places->BorderIds();
  if (std::ranges::find(border, place.tid) == border.end()) {
    message = GameConfig::Text(5313);
    return false;
  }
  if (const Force* enemy = Force::Of(place); enemy && Spares(*enemy)) {
    constexpr int32_t kNothingAgainstThem = 85600;
    message = GameConfig::Text(kNothingAgainstThem);
    return false;
  }
  const Ratios::Chance chance = Ratios::ForceHelp(asking, force_, envoy);
  if (chance.refusal != 0) message = GameConfig::Text(chance.refusal);
  // When the draw fails without a refusal, the message stays as the caller passed it.
  if (!AppUtil::Chance(chance.ratio, 1)) return false;
  // Just noted here, once for each place; AnswerHelpRequests acts on it in the next UpdateRound.
  if (std::ranges::find(help_, place.tid) == help_.end()) help_.push_back(place.tid);
  return true;
}

void ForceStrategy::AnswerHelpRequests() {
  // Empties the list first: a request that can't be met this round is dropped and not tried again.
  for (const std::string& id : std::exchange(help_, {})) {
    const Place* target = Place::Find(id);
    const Force* enemy = target ? Force::Of(*target) : nullptr;
    // The place may have fallen to this force or to somebody it spares. One that belongs to nobody
    // is still attacked.
    if (enemy == &force_ || (enemy && Spares(*enemy))) continue;  // by now
    Ids near = World().NeighbourIds(id);
    // Leaves the force's own places next to the target, without those whose doings the player
    // decides.
    std::erase_if(near, [this](const std::string& place) {
      return !force_.places->Has(place) || Player::Heads(Place::Get(place));
    });
    if (near.empty()) continue;
    Place& place = Place::Get(near[AppUtil::RandomFrom(static_cast<int>(near.size()))]);
    place.ai->SetPhase(PlaceAiPhase::Fight, id);
    // Taken off the list, or a later plan or the idle loop of UpdateRound would overwrite the
    // phase just set.
    TakeFree(place);
  }
}

void ForceStrategy::Fields(Saved& saved) {
  // Requests and announcements have to last from one round to another, and so into a saved game.
  // The free places and power_ aren't written, as ResetPlaces fills them anew each round.
  saved("hp", help_);
  saved("founded", founded_, kNotByPlayer);
  saved("war", announced_);
}
