/*
 * Keeps what one person feels for another and which kinds of bond he has with him, and lets each
 * influence the other. A feeling for the player that passes a band sets or clears a kind on the
 * player's own record; a kind that changes there or elsewhere goes through ChangeKind, which tells
 * the news, adjusts the buffer and moves a feeling in turn. Events go out on the way, so records
 * are held by a Ref while listeners run.
 */
#include "game/relations/relation_record.h"

#include <algorithm>
#include <cstdlib>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_power.h"
#include "game/roles/role_team.h"

namespace {

constexpr int32_t kNewBond = 3007, kLostBond = 3151, kTitle = 3137;

// The great ones of a life have words of their own.
int32_t NewBondText(RelationKind kind) {
  switch (kind) {
    case kLover:
      return 87540;
    case kMaster:
      return 87541;
    case kRelative:
      return 87542;
    case kFriend:
      return 87546;
    default:
      return kNewBond;
  }
}

// Also true when one of them is the threshold.
bool Crosses(int64_t threshold, int32_t before, int32_t now) {
  // The product is negative when the two values lie on different sides: from 1900 to 2100 over
  // 2000 it is -100 * 100.
  return (before - threshold) * (now - threshold) <= 0;
}

float Share(float part, float whole) { return whole == 0 ? 0 : std::clamp(part / whole, 0.f, 1.f); }

}  // namespace

Role* RelationRecord::FindOwner() const { return Role::Find(ownerId_); }
Role* RelationRecord::FindOther() const { return Role::Find(otherId_); }

// ---- feeling ----

void RelationRecord::SetFeel(int64_t feel) {
  const int32_t before = feel_;
  // Only the top is cut by the bands; downwards a feeling may go beyond -bands.max.
  const int32_t now = engine::Saturate(std::min<int64_t>(feel, bands.max));
  if (now == before) return;
  feel_ = now;
  // Bands have consequences only for what is felt towards the player; between others just the
  // number changes.
  if (otherId_ != kPlayerId) return;

  const Ref<RelationRecord> self(this);  // listeners may remove somebody
  if (now >= bands.good && Crosses(bands.good, before, now)) SetPlayerKind(kFriend, true);
  // The gap between gaining and losing keeps a friendship from flickering. With good at 2000 it
  // begins at 2000 and ends below 1000, so a move from 2100 to 1500 changes nothing.
  if (now < bands.good / 2 && before >= bands.good / 2) SetPlayerKind(kFriend, false);
  // The bound itself counts as hatred: with bad at -2000, reaching -2000 sets it, and rising from
  // there to -1900 clears it.
  if (Crosses(bands.bad, before, now)) SetPlayerKind(kHatred, now <= bands.bad);
  AppUtil::EmitEvent("player_feel", {this});
  Role& player = Player::Get();
  if (player.team->Has(ownerId_)) player.power->SetChanged();
}

void RelationRecord::Fade(int32_t amount, int32_t lasting) {
  // With a feeling of 1100, an amount of 200 and 999 that lasts, only 101 is lost. A feeling
  // already at or below what lasts is left alone.
  if (feel_ > lasting) AddFeel(-std::min(amount, feel_ - lasting));
}

void RelationRecord::SetPlayerKind(RelationKind kind, bool on) const {
  const Role* owner = FindOwner();
  if (!owner) return;
  // The kind belongs to the player's record about the owner, not to this one. No feeling is passed
  // along, so the AddFeel(0) at the end of ChangeKind changes nothing and the two records don't
  // call each other without end.
  const Ref<RelationRecord> record(&Relations().Get(Player::Get(), *owner));
  on ? record->AddKind(kind) : record->RemoveKind(kind);
}

RelationAttitude RelationRecord::AttitudeOf(int32_t feel) {
  // The outer bounds must be tested first: -7000 lies below bad as well, and would otherwise count
  // as Bad. A value right on a bound belongs to the stronger attitude.
  if (feel <= bands.bad2) return RelationAttitude::Bad2;
  if (feel <= bands.bad) return RelationAttitude::Bad;
  if (feel >= bands.good2) return RelationAttitude::Good2;
  return feel >= bands.good ? RelationAttitude::Good : RelationAttitude::None;
}

float RelationRecord::AttitudeProgress(int32_t feel) {
  const auto between = [feel](int32_t low, int32_t high) {
    // Progress runs from the lower bound to the higher one, also for bad feelings: with the
    // default bands, -3000 is 3000 / 4000 = 0.75 of Bad, and 0 is half of None.
    return Share(static_cast<float>(feel - low), static_cast<float>(high - low));
  };
  switch (AttitudeOf(feel)) {
    case RelationAttitude::Bad2:
      return between(-bands.max, bands.bad2);
    case RelationAttitude::Bad:
      return between(bands.bad2, bands.bad);
    case RelationAttitude::None:
      return between(bands.bad, bands.good);
    case RelationAttitude::Good:
      return between(bands.good, bands.good2);
    case RelationAttitude::Good2:
      return between(bands.good2, bands.max);
  }
  return 0;
}

// ---- kinds ----

void RelationRecord::SetKind(int32_t kinds) {
  if (kinds == kind_) return;
  // Stored before the events, so that listeners already see the new kinds.
  kind_ = kinds;
  AppUtil::EmitEvent("role_feel_relation", {this});
  if (ownerId_ == kPlayerId) AppUtil::EmitEvent("player_relation", {this});
}

void RelationRecord::AddKind(RelationKind kind, int32_t feel, int32_t textId) {
  // A kind that is there already brings no second news, buffer or feeling.
  if (Has(kind)) return;
  ChangeKind(kind, feel, textId ? textId : NewBondText(kind), true);
}

void RelationRecord::RemoveKind(RelationKind kind, int32_t feel, int32_t textId) {
  if (!Has(kind)) return;
  ChangeKind(kind, feel, textId ? textId : kLostBond, false);
}

void RelationRecord::ChangeKind(RelationKind kind, int32_t feel, int32_t textId, bool isNew) {
  const Ref<RelationRecord> self(this);
  // The flag changes first and stays changed, even if one of the two can't be found or the steps
  // after it throw.
  SetKind(isNew ? kind_ | kind : kind_ & ~kind);
  Role *owner = FindOwner(), *other = FindOther();
  if (!owner || !other) return;
  const News::Page page;
  try {
    // Widened to 64 bits, since the lowest int32_t has no positive counterpart. A feel of 300
    // reads "+300" for a new bond and "-300" for a lost one.
    const std::string change = (isNew ? "+" : "-") + std::to_string(std::abs(int64_t{feel}));
    // Of a lover, or one of the family, that goes without saying.
    const bool isMore = kind == kFriend && Has(kLover | kRelative);
    if (!isMore) Tell(*owner, *other, kind, {textId, change}, isNew);
    if (isNew) {
      Relations().AddBuffer(*owner, *other, kind);
    } else {
      Relations().RemoveBuffer(*owner, *other, kind);
    }
    // It is always the others who feel something for the player.
    RelationRecord& theirs = other->IsPlayer() ? *this : Relations().Get(*other, *owner);
    // What the bond gave is taken back when it ends, by the feel passed at that time. This may
    // cross a band and so change a kind of the player's again.
    theirs.AddFeel(isNew ? feel : -int64_t{feel});
  } catch (const std::exception&) {
    Log::CurrentException("a new relation");  // which holds all the same
  }
}

// Good news of the player's people; of those that others find among them, bad ones.
void RelationRecord::Tell(const Role& owner, const Role& other, RelationKind kind,
                          const NewsText& text, bool isNew) {
  const bool isOurs = Player::InForce(owner) || other.IsPlayer();
  const News::PlayerMode mode(Player::InTeam(owner) || Player::InTeam(other));
  if (!isOurs && !Player::InForce(other)) return;
  // For our people, a good bond won or a hatred ended is good news. For outsiders dealing with one
  // of ours the result is turned round: their new friendship is bad news, their new hatred good.
  const bool isGood = (RelationKindText::IsGood(kind) == isNew) == isOurs;
  News::Tell(isGood ? EventLogKind::Good : EventLogKind::Bad, text.id,
             {other.Name(), owner.Name(), RelationKindText::KindNames(kind), text.change}, kTitle);
}

void RelationRecord::Fields(Saved& saved) {
  // The ids of the two aren't saved here, and FindOwner and FindOther depend on them, so they have
  // to be set again after loading.
  saved("rel", kind_);
  saved("feel", feel_);
  saved("talk", talks_);
  saved("stay", staysUntil_);
}

// ---- all that one person feels ----

RelationRecord* RoleRelations::Find(std::string_view otherId) const {
  const Ref<RelationRecord>* record = records_.Find(otherId);
  // Null when nothing is recorded about him yet; no record is begun by looking.
  return record ? record->get() : nullptr;
}

Ids RoleRelations::RoleIds(int32_t kinds, int32_t feelMin, int32_t feelMax) const {
  Ids ids;
  for (const auto& [id, record] : records_) {
    const int32_t feel = record->Feel();
    // One of the kinds is enough, and both bounds are included. With kinds of 0 nobody matches.
    if (record->Has(kinds) && feel >= feelMin && feel <= feelMax) ids.push_back(id);
  }
  return ids;
}

void RoleRelations::Fields(Saved& saved) { saved("feels", records_); }
