// Becoming master and pupil, lovers or relatives, and breaking off again; and teams.
#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/battle_system.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/relations/feelings.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/roles/role_traits.h"
#include "game/things/thing_id.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"

namespace {

constexpr int32_t kTitle = 3137, kTeamTitle = 3142;

// What settles the matter, whatever he feels.
bool HasToken(RelationKind kind, const CountList& gift) {
  // Only the key counts, not how many of it are given. Relatives have no token, so for them this
  // is false.
  return (kind == kMaster && gift.Contains("3406")) || (kind == kLover && gift.Contains("3405"));
}

// Rows of the table "global", for the first of the special kinds.
struct Prices {
  float weight;  // of the feeling against the gift
  int32_t cap;   // the gift that counts fully
};
// The rows of the special kinds follow one another: with 4 and 7, the kind of index 1 reads its
// weight from row 5 and its cap from row 8. A kind without an index falls back to the first rows.
// The cap is at least 1 because callers divide by it.
Prices PricesOf(RelationKind kind, int firstWeight, int firstCap) {
  const int index = std::max(RelationKindText::SpecialIndex(kind), 0);
  return {GameConfig::GlobalFloat(firstWeight + index),
          std::max(GameConfig::GlobalInt(firstCap + index), 1)};
}

// Mixes what the other feels for the asker with the worth of the gift. With a weight of 0.6, a
// feeling at half of the maximum and a gift of half the cap this gives 0.6 * 0.5 + 0.4 * 0.5 =
// 0.5. The result may leave the range from 0 to 1; ChanceOfRelation clamps it.
float Readiness(const Role& role, RelationKind kind, int32_t liked, const Role& other) {
  const Prices prices = PricesOf(kind, 4, 7);
  const float feel = static_cast<float>(Relations().Feel(other, role));
  float ratio = prices.weight * feel / static_cast<float>(Feelings::Max()) +
                (1 - prices.weight) * static_cast<float>(std::min(liked, prices.cap)) /
                    static_cast<float>(prices.cap);
  // This divides the whole sum, so even a full gift counts only a third with somebody who dislikes
  // him.
  if (feel <= static_cast<float>(RelationRecord::bands.bad)) ratio /= 3;
  if (kind == kMaster) {
    // The 0.5 from above becomes 0.75 within one sect and 0.25 between two. Two people without a
    // sect have equal, empty ids and count as being of one.
    ratio *= role.location->ClassId() == other.location->ClassId() ? 1.5f : 0.5f;
  }
  if (kind == kLover && role.traits->Sex() == other.traits->Sex()) ratio /= 2;
  return ratio;
}

// Their bond itself stands in the pupil's record.
void MarkLessons(const Role& master, const Role& pupil, bool on) {
  // Both records are changed, each with its own flag; the other bits in them stay as they are.
  // With `on` false the same call takes back what Agree has set.
  const auto mark = [on](const Role& role, RelationKind kind, const Role& other) {
    RelationRecord& record = Relations().Get(role, other);
    record.SetKind(on ? record.Kind() | kind : record.Kind() & ~kind);
  };
  mark(pupil, kMasterStudent, master);
  mark(master, kMasterTeacher, pupil);
}

// The bond is written into the record of the one who asks. If the stronger one proposes lessons,
// the two are swapped first, so that the bond still lands with the pupil: with powers of 900 and
// 300, the one with 300 counts as asking, whoever began.
void Agree(Role& role, RelationKind kind, bool byToken, Role& other) {
  const bool teaches = kind == kMaster && Acts::IsMasterOf(role, other);
  const Role &asks = teaches ? other : role, &agrees = teaches ? role : other;
  {
    const News::Page page;
    Relations().Get(asks, agrees).AddKind(kind);
    if (kind == kMaster) MarkLessons(agrees, asks, true);
    if (byToken) {
      RelationRecord& theirs = Relations().Get(other, role);
      // FeelLeft has to be read before SetFeel: once the feeling is at its maximum there would be
      // no rise left to tell of.
      News::Good(4205, {other.Name(), Relations().FeelLeft(other, role)}, kTitle);
      theirs.SetFeel(Feelings::Max());
    }
  }
  AppUtil::EmitEvent("role_relation", {&role, &other, kind, true});
}

// He keeps the gift, and is pleased with it. More than `most` wouldn't have moved him.
void Decline(Role& role, const Acts::Worth& worth, int32_t most, float chance, Role& other) {
  RelationRecord& theirs = Relations().Get(other, role);
  // With a cap of 1000, a gift liked at 1500 counts as 1000 and the text names no better gift. One
  // liked at 400 counts as 400, and the text names the 1000 that would have counted fully.
  const int32_t liked = std::min(worth.liked, most);
  const int32_t gain = engine::Truncate(Feelings::Gain(role, liked, other));
  // No more is told than the feeling can still rise, so the news and the record agree.
  const int32_t feel = std::min(gain, Relations().FeelLeft(other, role));
  const News::Page page;
  const std::string percent = std::to_string(engine::Truncate(chance * 100)) + "%";
  const std::string better = liked < most ? GameText::BigNumber(most) : "";
  News::Bad(3157, {other.Name(), worth.price, feel, percent, better}, kTitle);
  theirs.AddFeel(feel);
}

int32_t MemberCount(const Role& leader) {
  return static_cast<int32_t>(leader.team->MemberIds().size());
}

}  // namespace

bool Acts::IsMasterOf(const Role& role, const Role& other) {
  const int32_t present = Relations().KindOf(role, other);
  // The bond is kept in the pupil's record, so seen from the pupil kMaster is set. If the two are
  // bound and the flag is missing here, role is the master. Without a bond power decides, and of
  // two equals neither is the master.
  if (present & kMasterOrPupil) return (present & kMaster) == 0;
  return role.Power() > other.Power();
}

// Runs through the obstacles in a fixed order and returns the first: who they are to each other, a
// bond that excludes this one, their powers, then the gift. Nothing is given or changed, since the
// gift is only priced as a trial.
std::string Acts::CheckCreateRelation(Role& role, RelationKind kind, const CountList& gift,
                                      Role& other) {
  const int32_t present = Relations().KindOf(role, other);
  const auto refuse = [&other](int32_t textId) {
    return GameConfig::Format(textId, {other.Name()});
  };
  if (kind == kLover && !CanBeLovers(role, other)) return refuse(4186);
  if ((kind == kLover && (present & kRelative)) || (kind == kRelative && (present & kLover))) {
    const int32_t old = kind == kLover ? kRelative : kLover;
    return GameConfig::Format(
        3158, {other.Name(), RelationKindText::KindNames(old), RelationKindText::KindNames(kind)});
  }
  // At least 1, because it is a divisor.
  const float theirPower = static_cast<float>(std::max(other.Power(), 1));
  const float strength = static_cast<float>(role.Power()) / theirPower;
  const auto refuseWeak = [&](float least, int32_t textId) {
    // Rounded up, so that whoever reaches the number in the text does pass: against a power of
    // 1001 half is 500.5, and 501 is asked for.
    const int32_t needed = engine::Ceil(least * theirPower);
    return GameConfig::Format(textId, {other.Name(), GameText::BigNumber(needed)});
  };
  // To the coin: he will give just that.
  const auto refusePoor = [&](float least, int32_t textId) -> std::string {
    const int32_t needed = engine::Ceil(least * theirPower * ThingId::PriceFactor);
    const int32_t liked = GiveThing(role, gift, other, true).liked;
    // A token makes up for a gift that is too small, but not for the lack of power, which is
    // checked before this is called.
    if (HasToken(kind, gift) || liked >= needed) return {};
    return GameConfig::Format(textId,
                              {other.Name(), needed, liked > 0 ? std::to_string(liked) : ""});
  };
  const auto refuseBeginner = [&] {
    // Here it is the other who is too weak. The text names the least whole power that brings the
    // ratio below 10: for a role of 5000 that is 501.
    return GameConfig::Format(3166, {other.Name(), GameText::BigNumber(role.Power() / 10 + 1)});
  };
  constexpr int32_t kFirstDay = 84201;
  switch (kind) {
    case kMaster:
      // Either of the two may be the one who asks, so the ratio is bounded on both sides, from 0.1
      // to 10. Only the text about the gift depends on who would teach.
      if (strength < 0.1f) return refuseWeak(0.1f, 3165);
      if (strength > 10) return refuseBeginner();
      return refusePoor(0.2f, IsMasterOf(role, other) ? kFirstDay : 3235);
    case kLover:
      if (strength < 0.5f) return refuseWeak(0.5f, 3167);
      return refusePoor(0.5f, 3168);
    case kRelative:
      // Relatives need no least gift. What is given still counts in the chance.
      return strength < 0.6f ? refuseWeak(0.6f, 3169) : std::string();
    default:
      return {};
  }
}

float Acts::ChanceOfRelation(Role& role, RelationKind kind, const CountList& gift, Role& other) {
  if (HasToken(kind, gift)) return 1;
  const int32_t liked = GiveThing(role, gift, other, true).liked;
  // A bad feeling can push the value below 0, and the bonus for a common sect above 1: 0.8 * 1.5
  // is 1.2.
  return std::clamp(Readiness(role, kind, liked, other), 0.f, 1.f);
}

// The check and the chance both price the gift by a trial and so must come before it is really
// given, when it leaves the giver's bag. After a refusal nothing has been given; after that point
// the gift is gone, whether the other agrees or not.
void Acts::CreateRelation(Role& role, RelationKind kind, const CountList& gift, Role& other) {
  const std::string refusal = CheckCreateRelation(role, kind, gift, other);
  if (!refusal.empty()) return News::Bad(refusal, {}, kTitle);
  const float chance = ChanceOfRelation(role, kind, gift, other);
  const Worth worth = GiveThing(role, gift, other);
  if (AppUtil::Chance(chance, 1)) return Agree(role, kind, HasToken(kind, gift), other);
  Decline(role, worth, PricesOf(kind, 4, 7).cap, chance, other);
}

// Needs no consent and no luck: the bond ends in any case, and the gift only softens what it costs
// in feeling.
void Acts::BreakRelation(Role& role, RelationKind kind, const CountList& gift, Role& other) {
  const Worth worth = GiveThing(role, gift, other);
  const Prices prices = PricesOf(kind, 10, 13);
  const Ref<RelationRecord> ours(&Relations().Get(role, other));
  // Where there is no feeling to lose, a tenth of the maximum is taken as the base, so that a
  // break without a full gift still has a price.
  const int32_t feel = ours->Feel() >= 1 ? ours->Feel() : Feelings::Max() / 10;
  // The share that the gift doesn't cover. With a cap of 1000 and a gift liked at 300 it is 0.7; a
  // weight of 0.5 and a feeling of 400 then cost 0.5 * 0.7 * 400 = 140.
  const float unpaid =
      1 - static_cast<float>(std::min(worth.liked, prices.cap)) / static_cast<float>(prices.cap);
  // Must be settled before RemoveKind. Without the bond IsMasterOf would go by power, and a pupil
  // who has outgrown his master would be taken for the master.
  const bool teaches = kind == kMaster && IsMasterOf(role, other);
  // The same choice as in Agree: the bond is removed from the pupil's record, where it was
  // written.
  const Ref<RelationRecord> bond(teaches ? &Relations().Get(other, role) : ours.get());
  bond->RemoveKind(kind, engine::Truncate(prices.weight * unpaid * static_cast<float>(feel)), 3159);
  if (kind == kMaster) teaches ? MarkLessons(role, other, false) : MarkLessons(other, role, false);
  AppUtil::EmitEvent("role_relation", {&role, &other, kind, false});
}

// ---- teams ----

int32_t Acts::WhyNotInTeam(const Role& leader, const Role& member) {
  constexpr int32_t kIsIn = 3162, kFull = 4182, kLord = 5193, kAbove = 84504;
  constexpr int32_t kTooYoung = 84810;
  // The first reason that applies is the one that is told, so the order of these checks decides
  // which text appears.
  if (leader.team->Has(member)) return kIsIn;
  if (member.growth->IsChild()) return kTooYoung;
  if (member.location->IsInPrison()) return WhyLockedIn(member);
  // A lord can't be drawn into the team of another force, but he may follow somebody of his own.
  if (Force::IsLeader(member) && Force::Of(member) != Force::Of(leader)) return kLord;
  const bool isClose = (Relations().KindOf(leader, member) & (kFriend | kLover | kRelative)) != 0;
  if (leader.IsPlayer() && Player::IsAbove(member) && !isClose) return kAbove;
  // One seat is the leader's own: with a team size of 5 there is room for four members.
  return MemberCount(leader) >= BattleSystem::TeamSize() - 1 ? kFull : 0;
}

void Acts::AddTeamMember(Role& leader, Role& member) {
  const int32_t refusal = WhyNotInTeam(leader, member);
  if (refusal != 0) return News::Bad(refusal, {member.Name()}, kTeamTitle);
  // Taken before anything changes, because the news tells by how much the leader's side has grown.
  const int64_t before = leader.Power();
  // His old force is looked up before Join, which would change the answer.
  Force *force = Force::Of(leader), *his = Force::Of(member);
  if (his) his->commands->EndOf(member);  // else his errand would take the whole team along
  const bool isNew = force && force != his;
  if (isNew) {
    // This has to come before the team is joined below, or it would end the new team as well.
    force->members->Join(member, true);  // ends old teams
    if (RelationKindText::IsGood(Relations().KindOf(leader, member))) Loyalty::Pledge(member);
  }
  leader.team->Add(member);
  member.location->SetPos(leader.location->PosId());  // wherever he was called from
  AppUtil::EmitEvent("player_team", {member.tid, true});
  const std::string house = isNew && !Force::IsLeader(leader) ? force->Name() : "";  // his lord's
  News::Good(3160, {member.Name(), GameText::Signed(leader.Power() - before), house}, kTeamTitle);
}

bool Acts::RemoveTeamMember(Role& leader, Role& member) {
  if (!leader.team->Has(member) || &leader == &member) return false;
  const int64_t before = leader.Power();
  leader.team->Remove(member);
  // If he has no home he stays where the team has left him. Nothing here takes him out of the
  // force that he joined on coming.
  if (const Place* home = Place::Of(member)) member.location->SetPos(*home);  // as fast as he came
  AppUtil::EmitEvent("player_team", {member.tid, false});
  News::Bad(3163, {member.Name(), leader.Power() - before}, kTeamTitle);
  return true;
}
