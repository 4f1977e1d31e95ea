/*
 * Works out how likely envoys, schemers and raiders are to succeed, and how much they would gain.
 * Most of it compares attributes, fame, loyalty or feelings in points of a hundred and turns them
 * into a ratio; where something rules the attempt out, a text number comes with ratio 0. The
 * invitations share one set of refusals and one sum of points, so their rules stay alike. Rolling
 * against a ratio is left to the caller, who then reports an invitation's outcome to InviteRoleOK
 * or InviteRoleFail; these two do change people.
 */
#include "game/deeds/ratios.h"

#include <algorithm>
#include <map>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/places/place_rules.h"
#include "game/relations/feelings.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/place_cmd.h"

namespace {

constexpr int32_t kThinkLittleOfUs = 5195, kTooWeak = 5198;

// 37 points give 0.37, -5 give 0 and 140 give 1.
float Percent(int64_t points) { return std::clamp(static_cast<float>(points) / 100, 0.f, 1.f); }
float PoliticsOf(const Role& role) { return static_cast<float>(role.traits->Politics()) / 100; }

int32_t ByStrength(int32_t amount, const Role& role) {
  // Strength is a percentage of the amount: 15 at strength 80 gives 12. The product is taken in 64
  // bits, then brought back into range.
  return engine::Saturate(int64_t{amount} * role.traits->Strength() / 100);
}

int32_t DistanceToLord(const Force* force, const Role& role) {
  // Without a force or a leader the distance is 0, which leaves the points of an invitation as
  // they are.
  const Role* lord = force ? force->FindLeader() : nullptr;
  return lord ? lord->traits->PersonalityDistance(role) : 0;
}

// He has just been won over for the player's house, and follows the envoy home.
bool IsBeingFetched(const Role& role) {
  const Force* force = Force::Of(role);
  if (!force || force != Player::FindForce()) return false;
  const PlaceCmd* errand = force->commands->FindOf(role);  // with his name, after an invitation
  // A move that he leads himself, or one without a name in param2, is an ordinary journey and
  // doesn't protect him from other offers.
  return errand && errand->type == PlaceCmdType::RoleMove && !errand->param2.empty() &&
         errand->FindLeader() != &role;
}

// The texts for the three cases, given by the caller, so that long and short refusals follow the
// same rules.
struct Refusals {
  int32_t inPrison, isLoyal, isLord;
};

int32_t RefusalOf(const Force* inviting, const Role& target, const Refusals& refusals) {
  const RoleLocation& location = *target.location;
  // A prisoner can be won only by the force that holds the prison, and then his loyalty doesn't
  // matter. Somebody free is out of reach at a loyalty of 100, while he is being fetched, or as
  // the player's family when another force asks. Leaders of forces are refused in either case, but
  // the earlier reasons go first.
  if (location.IsInPrison()) {
    if (!inviting || !inviting->places->Has(location.PrisonId())) return refusals.inPrison;
  } else if (Loyalty::Of(target) >= 100 || IsBeingFetched(target) ||
             (!target.IsPlayer() && Player::IsFamily(target) && inviting != Player::FindForce())) {
    return refusals.isLoyal;
  }
  return Force::IsLeader(target) ? refusals.isLord : 0;
}

// That of places takes long to sum up, so who asks about many people keeps it.
class Fames {
 public:
  int32_t Of(const Force* force) {
    if (!force) return 0;
    // Fame() is called once for each force; emplace tells whether it is new. Later changes aren't
    // noticed, so a Fames should live no longer than one calculation.
    const auto [known, isNew] = known_.emplace(force, 0);
    if (isNew) known->second = force->Fame();
    return known->second;
  }

 private:
  std::map<const Force*, int32_t> known_;
};

// In points of a hundred.
float InvitePoints(const Role& inviter, const Role& target, Fames& fames) {
  const Force *ours = Force::Of(inviter), *theirs = Force::Of(target);
  const Role* lord = ours ? ours->FindLeader() : nullptr;
  const int32_t loyalty = lord ? Loyalty::Of(target, *lord) : 0;
  // It helps if the target is far from his own lord in personality, and if the envoy is close to
  // ours.
  const int32_t distance = DistanceToLord(theirs, target) - DistanceToLord(ours, inviter);
  const int32_t fame = fames.Of(ours) - fames.Of(theirs);
  const int32_t post = PlaceMembers::IsLeader(target) ? 20 : 0;
  float points = static_cast<float>(distance) * 0.2f;
  points += static_cast<float>(fame) * 0.02f;
  // Example: distance 20 gives 4, a lead of 500 in fame 10, loyalty 50 to our lord against 70 to
  // his own -20, politics 80, and love 5 takes off 40. That makes 34, or 64 for a prisoner. The
  // leader of a place would lose 20. Nothing is clamped, so the sum may leave the range from 0 to
  // 100.
  points += static_cast<float>(loyalty - Loyalty::Of(target) - post);
  points += static_cast<float>(inviter.traits->Politics());
  if (target.location->IsInPrison()) points += 30;
  return points - static_cast<float>(target.traits->Love() + 35);
}

// Between the leaders of two forces: what the second one feels.
int32_t FeelOfLord(const Force& ours, const Force& theirs) {
  const Role *lord = ours.FindLeader(), *other = theirs.FindLeader();
  // The direction matters: it is the feeling of their leader for ours. If either is missing, it
  // counts as 0.
  return lord && other ? Relations().Feel(*other, *lord) : 0;
}

}  // namespace

// ---- winning somebody over ----

Ratios::Chance Ratios::InviteRole(const Role& inviter, const Role& target) {
  const Force* force = Force::Of(inviter);
  if (const int32_t refusal = RefusalOf(force, target, {5190, 5192, 5193})) return {0, refusal};
  Fames fames;
  float points = InvitePoints(inviter, target, fames);
  // Depends on who leads the force, not on who is sent: the player's things help his envoys too. A
  // ratio of 0.1 adds 10 points.
  if (force && force->LeaderId() == kPlayerId) {
    points += 100 * Player::Get().things->UseItemRatio(TalentKind::RoleInvite, false);
  }
  return {points / 100};
}

Ratios::Chance Ratios::InviteRoleSimple(const Role& inviter, const Role& target) {
  const int32_t refusal = RefusalOf(Force::Of(inviter), target, {5474, 5475, 5476});
  if (refusal) return {0, refusal};
  Fames fames;
  // Leaves out the help of the player's things, so it can be lower than InviteRole for the same
  // two people.
  return {InvitePoints(inviter, target, fames) / 100};
}

std::vector<float> Ratios::InviteRatios(const Role& inviter, const RoleList& targets) {
  const Force* force = Force::Of(inviter);
  Fames fames;
  std::vector<float> ratios;
  for (const Role* target : targets) {
    // The texts aren't needed here, just whether there is one. Who is refused still gets a 0, so
    // that the ratios stay in step with the targets.
    const bool isRefused = RefusalOf(force, *target, {1, 1, 1}) != 0;
    ratios.push_back(isRefused ? 0 : InvitePoints(inviter, *target, fames) / 100);
  }
  return ratios;
}

void Ratios::InviteRoleOK(Force& force, Role& role) {
  const Role* lord = force.FindLeader();
  // An existing relation is left as it is; only strangers begin with this feeling.
  if (lord && !Relations().Find(role, *lord)) {
    Relations().Begin(role, *lord, Feelings::PerLoyalty() * 10);
  }
  // He is set free here. Without a prison the lookup finds nothing and the step is skipped.
  if (Place* prison = Place::Find(role.location->PrisonId())) prison->prison->Remove(role);
}

void Ratios::InviteRoleFail(Force& force, Role& role) {
  const Role* lord = force.FindLeader();
  const int32_t gain = Loyalty::Shift(role, 4);
  // The gain goes to the leader of the force that invited him, not to his own, which makes a later
  // invitation easier.
  if (lord) Loyalty::Add(role, gain, *lord);
}

// ---- what cleverness does to people ----

float Ratios::Skill(const Role& role, const Role& target, std::string_view key,
                    std::string_view targetKey) {
  const int32_t theirs = target.GetAttr(targetKey.empty() ? key : targetKey);
  // 70 against 55 gives 0.15; an equal or better target gives 0. Without a second key both are
  // measured by the same attribute.
  return Percent(int64_t{role.GetAttr(key)} - theirs);
}

Ratios::Effect Ratios::Alienate(const Role& role, const Role& target) {
  const float ratio = Skill(role, target, "wisdom");
  if (ratio <= 0) return {};
  // Love shields him, but at least 1 is lost. With a roll of 2, love 9 gives 2 - 3 + 6 = 5, while
  // love 30 gives -2 and so 1.
  return {ratio, std::max(AppUtil::RandomFrom(5, -2) - target.traits->Love() / 3 + 6, 1)};
}

Ratios::Effect Ratios::Inspire(const Role& role, const Role& target) {
  // Not clamped: wisdom 80 gives 0.5, and below 30 the ratio is negative.
  return {static_cast<float>(role.traits->Wisdom() - 30) / 100, AppUtil::RandomFrom(20, 1)};
}

float Ratios::Lie(const Role& role, const Role& target) {
  int32_t best = 0;
  // The cleverest of the whole team has to be deceived. The 10 points are a head start: 70 against
  // 75 still gives 0.05.
  for (const Role* member : target.team->Roles()) best = std::max(best, member->traits->Wisdom());
  return Percent(role.traits->Wisdom() - best + 10);
}

float Ratios::WordsRatio(const Role& role, const Force& target) {
  const Role *adviser = target.positions->FindAdviser(), *leader = target.FindLeader();
  const int32_t theirs =
      (adviser ? adviser->traits->Wisdom() : 0) + (leader ? leader->traits->Wisdom() : 0);
  // Half the sum of both: 80 and 60 make 70, so wisdom 90 has a ratio of 0.2. If one of them is
  // missing, the other is still halved.
  return Percent(role.traits->Wisdom() - theirs / 2);
}

Ratios::Effect Ratios::Words(const Role& role, const Force& target) {
  const float ratio = WordsRatio(role, target);
  if (ratio <= 0) return {};
  return {ratio,
          engine::Saturate(int64_t{PlaceRules::InvitePercent()} * role.traits->Wisdom() / 100)};
}

// ---- raids ----

float Ratios::Raid(const Role& role, const Place& target) {
  const PlaceMember* leader = target.members->FindLeader();
  // A place without a leader has no guard, so strength 70 gives 0.7 there.
  const int32_t guard = leader ? leader->GetRole().traits->Cmd() : 0;
  return Percent(role.traits->Strength() - guard);
}

Ratios::Fire Ratios::Burn(const Role& role, const Place& target) {
  const float ratio = Raid(role, target);
  if (ratio <= 0) return {};
  // Rolled apart from the food, so a fire may do much harm to one and little to the other.
  // Strength scales both.
  const int32_t durable = ByStrength(AppUtil::RandomFrom(20, 1), role);
  return {ratio, durable, ByStrength(AppUtil::RandomFrom(20000, 10000), role)};
}

Ratios::Loss Ratios::Rob(const Role& role, const Place& target) {
  const float ratio = Raid(role, target);
  if (ratio <= 0) return {};
  // The share is a third of the ratio: 0.6 gives 0.2.
  return {ratio, ratio / 3, ByStrength(AppUtil::RandomFrom(20000, 10000), role)};
}

// ---- between forces ----

// Who is merely disliked gets his people back sooner than a stranger does: they are glad to be rid
// of him.
Ratios::Chance Ratios::ReturnRole(const Role& envoy, const Force& target) {
  const Force* ours = Force::Of(envoy);
  const int32_t feel = ours ? FeelOfLord(*ours, target) : 0;
  const RelationAttitude attitude = RelationRecord::AttitudeOf(feel);
  if (attitude == RelationAttitude::Bad2) return {0, kThinkLittleOfUs};
  // The envoy's politics count in full here. Above this attitude they are weighed: politics 80
  // with progress 0.5 and an attitude that counts as 1 give 0.8 * (0.25 + 0.2) = 0.36.
  if (attitude == RelationAttitude::Bad) return {PoliticsOf(envoy)};
  const float progress = RelationRecord::AttitudeProgress(feel);
  return {PoliticsOf(envoy) * (progress * 0.5f + static_cast<float>(attitude) * 0.2f)};
}

Ratios::Chance Ratios::Surrender(const Role& envoy, const Force& target) {
  const Force* ours = Force::Of(envoy);
  const Role* lord = target.FindLeader();
  if (!ours || !lord || lord->IsPlayer()) return {0, kTooWeak};  // he alone ends his own game
  if (RelationRecord::AttitudeOf(FeelOfLord(*ours, target)) < RelationAttitude::None) {
    return {0, kThinkLittleOfUs};
  }
  const Standing least = LeastForSurrender(target);
  // Has to come before the product below, in which a negative lead in politics would make a
  // negative ratio.
  if (ours->Fame() < least.fame || envoy.traits->Politics() < least.politics) return {0, kTooWeak};
  const int32_t fame = ours->Fame() - target.Fame();
  const int32_t politics = envoy.traits->Politics() - lord->traits->Politics();
  // A lead of 40 in politics and 500 in fame gives 0.4 * 0.5 = 0.2. Exactly at the least standing
  // it is 0.3 * 0.3 = 0.09. Beyond a lead of 1000, more fame doesn't help.
  return {static_cast<float>(politics) / 100 *
          std::clamp(static_cast<float>(fame) / 1000, 0.f, 1.f)};
}

Ratios::Standing Ratios::LeastForSurrender(const Force& target) {
  const Role* lord = target.FindLeader();
  // For a fame of 2000 and a lord with politics 60 it takes 2300 and 90. The sums are made in 64
  // bits and saturated, so a huge fame can't wrap round to a low demand.
  return {engine::Saturate(int64_t{target.Fame()} + 300),
          engine::Saturate(int64_t{lord ? lord->traits->Politics() : 0} + 30)};
}

Ratios::Chance Ratios::ForceHelp(const Force& asking, const Force& asked, const Role& envoy) {
  // Ratio 0 without a refusal text, unlike the case below.
  if (asked.LeaderId() == kPlayerId) return {};  // nobody promises anything for him
  const int32_t feel = FeelOfLord(asking, asked);
  const RelationAttitude attitude = RelationRecord::AttitudeOf(feel);
  if (attitude < RelationAttitude::Good) return {0, kThinkLittleOfUs};
  return {PoliticsOf(envoy) *
          (RelationRecord::AttitudeProgress(feel) * 0.2f + static_cast<float>(attitude) * 0.15f)};
}
