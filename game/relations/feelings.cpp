/*
 * Converts between gifts, feelings and words. Gain turns the value of a gift into feeling, by the
 * receiver's power and the giver's politics and items, and Cost goes the other way by asking Gain
 * about a gift of 1. The upper end of the scale comes from the bands of RelationRecord.
 */
#include "game/relations/feelings.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/data/game_config.h"
#include "game/relations/relation_record.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/thing_id.h"
#include "game/world/force.h"

namespace {
constexpr int kGainFactor = 2, kPerLoyalty = 320;  // rows of the table "global"
constexpr int32_t kFirstWord = 104001, kWords = 50;

// A lord is as hard to please as all that serves him.
int64_t PowerOf(const Role& role) {
  const Force* force = Force::IsLeader(role) ? Force::Of(role) : nullptr;
  return force ? force->TotalPower() : role.Power();
}
}  // namespace

int32_t Feelings::Max() { return RelationRecord::bands.max; }
// At least 1, since Loyalty divides by it.
int32_t Feelings::PerLoyalty() { return std::max(GameConfig::GlobalInt(kPerLoyalty), 1); }

std::string Feelings::WordOf(int64_t value, int64_t max) {
  // 5000 of 10000 gives index 25, the text 104026. The full 10000 would give 50 and is clamped to
  // 49; a negative value gets the first word.
  const int64_t index = engine::MultiplySaturated(value, kWords) / std::max<int64_t>(max, 1);
  return GameConfig::Text(kFirstWord +
                          static_cast<int32_t>(std::clamp<int64_t>(index, 0, kWords - 1)));
}

float Feelings::Gain(const Role& giver, int32_t value, const Role& receiver) {
  const int64_t power = engine::MultiplySaturated(PowerOf(receiver), receiver.Count());
  float gain = GameConfig::GlobalFloat(kGainFactor) * static_cast<float>(value);
  gain = gain / ThingId::PriceFactor * static_cast<float>(Max());
  gain = gain / static_cast<float>(std::max<int64_t>(power, 1));
  const JsonObject* row = receiver.Row();
  float ratio = row ? row->Float("feel_ratio") : 0;
  if (!Force::IsLeader(receiver)) ratio = std::min(ratio, 1.f);  // more is for those behind a lord
  gain = gain * ratio * (static_cast<float>(giver.traits->Politics()) / 100);
  return (giver.things->UseItemRatio(TalentKind::Feel, false) + 1) * gain;
}

int32_t Feelings::Cost(const Role& giver, int32_t feel, const Role& receiver) {
  // Gain grows in step with the value, so one division is enough: 10 feeling at 0.4 each costs 25.
  // A receiver without a row gains 0, which must not be divided by.
  const float gain = Gain(giver, 1, receiver);
  return gain > 0 ? engine::Ceil(static_cast<float>(feel) / gain) : 0;
}
