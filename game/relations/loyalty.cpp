/*
 * Reads loyalty out of the feeling that somebody has for his lord, and changes it by changing that
 * feeling; no loyalty is stored. FromFeel and ToFeel convert between the two around a neutral 50,
 * and a pledge, kept as a year in the relation record, can lift the result to 100.
 */
#include "game/relations/loyalty.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/core/game_small.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"

namespace {
constexpr int32_t kNeutral = 50;  // without any feeling
constexpr int32_t kOfFree = 70;
constexpr int32_t kFull = 100;  // nobody wins him over
constexpr int32_t kYearsOfFriends = 5;

const Role* FindLord(const Role& role) {
  const Force* force = Force::Of(role);
  return force ? force->FindLeader() : nullptr;
}
}  // namespace

int32_t Loyalty::Of(const Role& role) {
  const Role* lord = FindLord(role);
  return lord ? Of(role, *lord) : kOfFree;
}

int32_t Loyalty::Of(const Role& role, const Role& lord) {
  const int32_t loyalty = FromFeel(Relations().Feel(role, lord));
  const RelationRecord* record = Relations().Find(role, lord);
  // Below 50 neither friendship nor a pledge counts any more.
  if (!record || loyalty < kNeutral) return loyalty;
  const bool isFriend = lord.IsPlayer() && RelationKindText::IsGood(Relations().KindOf(lord, role));
  // A pledge made in year 10 ends with 15, so it holds through year 14. It lifts loyalty to 100,
  // but cuts nothing above that.
  return isFriend || Game().Year() < record->StaysUntil() ? std::max(loyalty, kFull) : loyalty;
}

void Loyalty::Pledge(const Role& role) {
  const Role* lord = FindLord(role);
  if (lord) Relations().Get(role, *lord).SetStaysUntil(Game().Year() + kYearsOfFriends);
}

void Loyalty::Add(Role& role, int32_t amount) {
  if (const Role* lord = FindLord(role)) return Add(role, amount, *lord);
  Log::Error("you can't set loyalty when he's in jungle!");
}

void Loyalty::Add(Role& role, int32_t amount, const Role& lord) {
  Relations().Get(role, lord).AddFeel(int64_t{amount} * Feelings::PerLoyalty());
}

void Loyalty::Raise(const RoleList& roles) {
  for (Role* role : roles) {
    const int32_t most = AppUtil::RandomFrom(10, 1);
    // With 8 drawn, a Love of 7 gives 8 * 8 / 16 = 4. A product below 16 would give 0, hence the
    // floor of 1.
    Add(*role, std::max(most * (role->traits->Love() + 1) / 16, 1));
  }
}

int32_t Loyalty::Shift(const Role& heart, int32_t most) {
  return std::max((16 - heart.traits->Love()) * AppUtil::RandomFrom(most, 1) / 16, 1);
}

int32_t Loyalty::FromFeel(int32_t feel) {
  // At 200 feeling a point, 4000 gives 70. The division drops the rest toward zero, so -199 and
  // 199 both give 50.
  return std::max(feel / Feelings::PerLoyalty() + kNeutral, 0);
}

int32_t Loyalty::ToFeel(int32_t loyalty) {
  return engine::Saturate(int64_t{Feelings::PerLoyalty()} * (loyalty - kNeutral));
}
