/*
 * Draws a talent's one value, keeps it in the attribute "v" and shows it as points or as a
 * percentage. Init and a real change of level both go through RollValue, which takes a random
 * factor of the usual value and hands the result to SetValue. A new level therefore discards the
 * earlier draw.
 */
#include "game/things/talent_thing.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"

namespace {

constexpr float kLeast = 0.9f, kMost = 1.2f;  // of the usual value

float Thousandths(int32_t value) { return static_cast<float>(value) / 1000; }

// Whether its value is a plain number of points.
bool IsInPoints(int32_t subKind) {
  return subKind >= static_cast<int32_t>(TalentKind::RoleProperty) &&
         subKind <= static_cast<int32_t>(TalentKind::RolePropertyMax);
}

}  // namespace

int32_t TalentThing::Value() const { return GetAttrOr("v", 0); }

void TalentThing::SetValue(int32_t value) {
  if (value < 2) value = 1;
  // Moves the base by the difference, so that Value() comes out as asked even when something is
  // added to the base. With a base of 100 and a Value() of 130, asking for 150 sets the base to
  // 120. The 64-bit sum can't wrap before it is saturated.
  attrs.Set("v", engine::Saturate(int64_t{BaseAttrOr("v", 0)} + value - Value()));
  constexpr const char* kAbilities[] = {"force", "wisdom", "cmd", "politics", "luck"};
  // The names must stand in the order of TalentKind from RoleProperty on: the next one sets
  // "wisdom". Other kinds fall outside the list.
  const int32_t ability = SubKind() - static_cast<int32_t>(TalentKind::RoleProperty);
  if (ability >= 0 && ability < static_cast<int32_t>(std::size(kAbilities))) {
    attrs.Set(kAbilities[ability], value);
  }
  OnPowerChanged();
}

float TalentThing::ValueRatio() const { return Thousandths(Value()); }
float TalentThing::Param5Ratio() const { return Thousandths(RowInt("param5")); }
// What remains after "r" is taken off: 1000 less 150 gives 0.85.
float TalentThing::RemainRatio() const { return Thousandths(RowInt("param4") - GetAttr("r")); }

// What nobody has yet, is drawn when somebody gets it.
std::string TalentThing::ValueText() const {
  const auto textOf = [this](int32_t value) {
    if (IsInPoints(SubKind())) return std::to_string(value);
    return GameText::Tenths(Thousandths(value) * 100) + "%";
  };
  if (FindOwner()) return textOf(Value());
  // Without an owner the range is shown: a usual 33 gives 29 to 39. A usual 1 gives 1 at both
  // ends, so a single number is shown.
  const std::string least = textOf(ValueAt(kLeast)), most = textOf(ValueAt(kMost));
  return least == most ? least : least + "–" + most;
}

int32_t TalentThing::ValueAt(float luck) const {
  return std::max(engine::Truncate(static_cast<float>(PropValue("v")) * luck), 1);
}

std::string TalentThing::ConfigDesc() const {
  return GameConfig::FormatText(UpgradableThing::ConfigDesc(), {ValueText()});
}

void TalentThing::Init() {
  UpgradableThing::Init();
  RollValue();
}

void TalentThing::SetLevel(int32_t level) {
  const int32_t before = Level();
  UpgradableThing::SetLevel(level);
  // Compares the level that was reached, not the one asked for, so setting the same level again
  // keeps the value.
  if (Level() != before) RollValue();
}

void TalentThing::RollValue() { SetValue(ValueAt(kLeast + AppUtil::RandomFromF(kMost - kLeast))); }
