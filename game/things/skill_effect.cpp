/*
 * Turns rows of the effect tables into answers for a fight and into text for the player. An effect
 * makes its changes once, in its constructor; each change keeps a reference to the effect and
 * reaches the skill through it, so the skill has to outlive both. Amounts are worked out anew at
 * each call from the row and the skill's present attributes, so a changed attribute shows without
 * rebuilding anything. The texts are built from the changes upwards: an effect puts its chance and
 * its targets around what they say.
 */
#include "game/things/skill_effect.h"

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/things/buffer_state.h"
#include "game/things/skill_record.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"

namespace {

// The first column of several has no number: "value_init", "value_init1".
std::string Column(const char* name, int32_t i) { return i < 1 ? name : name + std::to_string(i); }

// The double divisor keeps the fraction: 1500 stands for 1.5, where whole numbers would give 1.
std::string Thousandths(int32_t value) { return engine::GeneralText(value / 1000.0); }
std::string Tenths(int32_t value) { return engine::GeneralText(value / 10.0); }

}  // namespace

// ---- one change ----

SkillEffectType::SkillEffectType(const SkillEffect& effect, std::string_view id) : effect_(effect) {
  tid = id;
}

SkillEffectType::Type SkillEffectType::Kind() const { return static_cast<Type>(RowInt("type")); }
int32_t SkillEffectType::SubType() const { return RowInt("sub_type"); }

bool SkillEffectType::HasValueInit(int32_t i) const {
  return Row() && !Row()->Text(Column("value_init", i)).empty();
}

// The row's starting amount plus what the skill adds under the name in "value_name", or under
// "eff" and the number if the row gives no name. With "value_init1" at 200 and the skill's "eff1"
// at 50 it is 250. Number 0 has no digit in its column, but its attribute is still "eff0".
int32_t SkillEffectType::ValueAt(int32_t i) const {
  std::string attr = RowText(Column("value_name", i));
  if (attr.empty()) attr = "eff" + std::to_string(i);
  return RowInt(Column("value_init", i)) + effect_.GetSkill().GetAttr(attr);
}

// Walks down to the nearest amount that the row gives: with 0 and 2 given, Param(5) is amount 2
// and Param(1) is amount 0. If none is found, or i is negative, it logs an error and returns 0.
int32_t SkillEffectType::Param(int32_t i) const {
  while (i >= 0 && !HasValueInit(i)) --i;
  if (i >= 0) return ValueAt(i);
  Log::Error("GetParam till 0 not set for SkillEffectType[" + tid + "]");
  return 0;
}

float SkillEffectType::Eff0Ratio() const { return static_cast<float>(Eff0()) / 1000; }

// In "atk;10 def;-5" the amounts become parameters, each with the sign that it has.
std::string SkillEffectType::WithParams(const std::string& words, int32_t first) const {
  // With first at 0 and amounts of 30 and 20, "atk;10 def;-5" becomes "atk;30 def;-20". The number
  // of finished words picks the parameter, so a word without ";" uses up a number too. If the row
  // gives fewer amounts than there are words, Param repeats the last one.
  Ids result;
  for (const std::string& word : engine::text::Split(words, ' ')) {
    Ids fields = engine::text::Split(word, ';');
    if (fields.size() > 1) {
      const int32_t sign = ValueConvert::ToFloat(fields[1]) > 0 ? 1 : -1;
      fields[1] = std::to_string(sign * Param(first + static_cast<int32_t>(result.size())));
    }
    result.push_back(engine::text::Join(fields, ";"));
  }
  return engine::text::Join(result, " ");
}

Ref<BufferState> SkillEffectType::MakeBufferThing() const {
  const std::string id = RowText("param0");
  const JsonObject* usual = ThingId::Row(id);
  if (!usual) return nullptr;
  // The row belongs to the table and serves other states of this id too, so the amounts go into a
  // clone.
  const Ref<JsonObject> row = usual->Clone();
  // Amounts from 0 on go to param6 and from 2 on to param3. A third word in param6 would therefore
  // share amount 2 with the first word of param3.
  if (HasValueInit(0)) row->SetItem("param6", WithParams(row->Text("param6"), 0));
  if (HasValueInit(2)) row->SetItem("param3", WithParams(row->Text("param3"), 2));
  // Only the first field of param2 is replaced, the others stay. The amount is in thousandths:
  // 2500 is written as 2.5.
  if (HasValueInit(9)) {
    Ids times = engine::text::Split(row->Text("param2"), ';');
    times[0] = engine::GeneralText(static_cast<float>(Param(9)) / 1000);
    row->SetItem("param2", engine::text::Join(times, ";"));
  }
  const Ref<Thing> thing = ThingFactory::Create(id, *row);
  // Null if the id makes something other than a state. The returned Ref is formed before the local
  // one lets go, so the state survives the return.
  return dynamic_cast<BufferState*>(thing.get());
}

// An AddBuffer change builds the whole state just to ask for its texts, so that they show the
// skill's amounts and not the table's. A Special change leaves the switch and has words only for
// AddFp; the others give an empty text.
std::string SkillEffectType::ConfigDesc() const {
  switch (Kind()) {
    case Type::NormalAttack:
      return GameConfig::Text(3980);
    case Type::SkillAttack:
      return GameConfig::Format(3981, {Thousandths(Eff0())});
    case Type::Heal:
      return GameConfig::Format(3982, {Thousandths(Eff0())});
    case Type::AddBuffer: {
      const Ref<BufferState> state = MakeBufferThing();
      if (!state) return {};
      const std::string text = state->ConfigDesc();
      return text.empty() ? state->Name() : GameConfig::Format(3983, {state->Name(), text});
    }
    case Type::Special:
      break;
  }
  if (Kind() != Type::Special || SubType() != static_cast<int32_t>(SpecialType::AddFp)) return {};
  Ids parts;
  // Amounts 0 and 1 share one part of the sentence, and only 0 decides whether it appears. Amount
  // 2 has a part of its own.
  if (HasValueInit(0)) parts.push_back(GameConfig::Format(3992, {Tenths(Eff0()), Eff1()}));
  if (HasValueInit(2)) parts.push_back(GameConfig::Format(3993, {Tenths(Param(2))}));
  return GameConfig::Format(3991, {GameText::List(parts)});
}

// ---- the effect ----

SkillEffect::SkillEffect(const SkillRecord& skill, std::string_view id) : skill_(skill) {
  tid = id;
  const std::string types = RowText("trigger_effect");
  // Both an empty column and "0" mean that there are no changes.
  if (types.empty() || types == "0") return;
  for (const std::string& type : engine::text::Split(types, ';')) {
    types_.push_back(Make<SkillEffectType>(*this, type));
  }
}

SkillEffect::Trigger SkillEffect::TriggerType() const {
  return static_cast<Trigger>(RowInt("trigger_type"));
}
SkillEffect::Group SkillEffect::TargetGroup() const {
  return static_cast<Group>(RowInt("target_group"));
}
SkillEffect::Target SkillEffect::TargetType() const {
  return static_cast<Target>(RowInt("target_type"));
}
int32_t SkillEffect::TargetNum() const { return RowInt("target_num"); }
bool SkillEffect::IsTargetRandom() const { return RowInt("target_random") == 1; }

// A chance of 0 or less means that it always happens, not never. Above that it is drawn out of
// 100.
bool SkillEffect::RollTrigger() const {
  const int32_t chance = RowInt("trigger_chance");
  return chance < 1 || AppUtil::ChanceInt(chance, 100);
}

std::string SkillEffect::TargetDesc() const {
  const bool isOwn = TargetGroup() == Group::Self;
  std::string text;
  if (TargetType() == Target::Attack) {
    text = GameConfig::Text(isOwn ? 3973 : 3968);
  } else {
    // The text ids run along with the Target enum: Horizontal is 3969 and Back is 3972. Reordering
    // the enum changes the texts, and a further target after Back would run into 3973, which is
    // taken.
    text = GameConfig::Text(isOwn ? 3978 : 3977) +
           GameConfig::Text(3968 + static_cast<int32_t>(TargetType()));
  }
  if (IsTargetRandom()) text += GameConfig::Text(3975);
  if (TargetNum() >= 1) text += GameConfig::Format(3976, {TargetNum()});
  return text;
}

std::string SkillEffect::ConfigDesc() const {
  Ids parts;
  // Nothing is said of a chance below 1, since RollTrigger then lets the effect through each time.
  if (const int32_t chance = RowInt("trigger_chance"); chance > 0) {
    parts.push_back(GameConfig::Format(3990, {chance}));
  }
  for (const Ref<SkillEffectType>& type : types_) parts.push_back(type->ConfigDesc());
  return GameConfig::Format(3974, {TargetDesc()}) + GameText::List(parts);
}
