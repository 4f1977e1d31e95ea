/*
 * Gives a role its abilities, speed, luck, renown and temper. Sex and good are kept here and go
 * through Fields; the rest is read from the role itself, and what can be set is written back there
 * as attributes. So the mean of the abilities and the factors made from it are worked out anew at
 * each call. Init fills in a new role from its row, drawing what the row leaves open. Changes of
 * good and fame are announced as events, once the new value is in place.
 */
#include "game/roles/role_traits.h"

#include <algorithm>
#include <cstdlib>

#include "framework/core/app_util.h"
#include "game/core/saved.h"
#include "game/roles/role.h"

namespace {
constexpr int32_t kCharacters = 150;  // on the circle of Same()

// "28;56" is any number from 28 to 56.
int32_t Roll(const JsonObject& row, const char* column) {
  const std::string text = row.Text(column);
  const size_t end = text.find(';');
  const int32_t from = ValueConvert::ToInt(text.substr(0, end));
  if (end == text.npos) return from;
  const int32_t to = ValueConvert::ToInt(text.substr(end + 1));
  // "28;56" is a count of 29 starting from 28. If the second number is the smaller, the count is 1
  // and the first number comes out.
  return AppUtil::RandomFrom(std::max(to - from, 0) + 1, from);
}
}  // namespace

// ---- abilities ----

int32_t RoleTraits::Strength() const { return role_.GetAttr("force"); }
void RoleTraits::SetStrength(int32_t value) { role_.SetAttr("force", value); }
int32_t RoleTraits::Wisdom() const { return role_.GetAttr("wisdom"); }
void RoleTraits::SetWisdom(int32_t value) { role_.SetAttr("wisdom", value); }
int32_t RoleTraits::Cmd() const { return role_.GetAttr("cmd"); }
void RoleTraits::SetCmd(int32_t value) { role_.SetAttr("cmd", value); }
int32_t RoleTraits::Politics() const { return role_.GetAttr("politics"); }
void RoleTraits::SetPolitics(int32_t value) { role_.SetAttr("politics", value); }

// The sum is taken in 64 bits, as four large attributes could overflow 32. The fraction is
// dropped: 70, 80, 65 and 90 make 305, and the mean is 76.
int32_t RoleTraits::AbilityMean() const {
  return static_cast<int32_t>((int64_t{Strength()} + Wisdom() + Cmd() + Politics()) / 4);
}

// Not held at 0: a mean of 120 gives -0.2.
float RoleTraits::AbilityFactor() const { return 1 - static_cast<float>(AbilityMean()) / 100; }

int32_t RoleTraits::Speed() const { return role_.GetAttr("speed"); }
void RoleTraits::SetSpeed(int32_t value) { role_.SetAttr("speed", value); }
float RoleTraits::SpeedBonus() const { return static_cast<float>(AbilityMean()) / 100 * 0.3f; }
int32_t RoleTraits::Luck() const { return role_.GetAttr("luck"); }

// An iq of 200000 leaves 0.8 of the cost; from 900000 on it stays at 0.1.
float RoleTraits::StudyFactor() const {
  return std::max(1 - static_cast<float>(role_.Iq()) * 0.000001f, 0.1f);
}

// ---- temper ----

void RoleTraits::SetSex(RoleSex sex) { sex_ = sex; }

// Setting the same value again is silent, so listeners hear of real changes only.
void RoleTraits::SetGood(int32_t good) {
  if (good == good_) return;
  good_ = good;
  AppUtil::EmitEvent("role_set_good", {&role_});
}

int32_t RoleTraits::Fame() const { return role_.GetAttr("fame"); }

void RoleTraits::SetFame(int32_t fame) {
  const int32_t before = Fame();
  if (fame == before) return;
  // Fame moves by the difference: going from 120 to 150 adds 30.
  role_.AddAttr("fame", fame - before);
  AppUtil::EmitEvent("role_set_fame", {&role_});
  if (role_.tid == kPlayerId) AppUtil::EmitEvent("player_fame");
}

int32_t RoleTraits::Love() const { return role_.RowInt("love"); }

int32_t RoleTraits::Same() const { return role_.GetAttr("same"); }

void RoleTraits::SetSame(int32_t same) {
  if (same != Same()) role_.SetAttr("same", same);
}

int32_t RoleTraits::PersonalityDistance(const Role& other) const {
  const int32_t distance = std::abs(Same() - other.traits->Same());
  // The shorter way round: 140 and 10 are 130 apart one way, so the distance is 20. This holds
  // while both places lie on the circle.
  return distance <= kCharacters / 2 ? distance : kCharacters - distance;
}

// The abilities and fame are missing here because they belong to the role's attributes.
void RoleTraits::Fields(Saved& saved) {
  saved("sex", sex_, static_cast<RoleSex>(saved.row.Int("sex")));
  saved("good", good_, saved.row.Int("good"));
}

// Without a row nothing is set. A second call would draw the abilities again.
void RoleTraits::Init() {
  const JsonObject* row = role_.Row();
  if (!row) return;
  role_.SetAttr("iq", row->Int("iq"));  // these two first, as after a load
  SetSpeed(row->Int("speed"));
  SetCmd(Roll(*row, "cmd"));
  SetStrength(Roll(*row, "force"));
  SetWisdom(Roll(*row, "wisdom"));
  SetPolitics(Roll(*row, "politics"));
  const int32_t same = row->Int("same");
  // A -1 in the row means that the place is drawn.
  SetSame(same == -1 ? AppUtil::RandomFrom(kCharacters - 1) : same);
}
