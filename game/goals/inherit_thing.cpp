/*
 * Reads one echo from its table row: what it costs, what it improves, when it may be bought and
 * how it is described. For things, param1 packs up to three parts, which Part takes apart for
 * ThingId, AttrKey and Target; InheritSystem::SoulValueOf then asks AttrKey and Covers whether the
 * echo applies. Owning it is the state that changes here, and InheritSystem saves it.
 */
#include "game/goals/inherit_thing.h"

#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/goals/achieve_system.h"
#include "game/things/thing.h"
#include "game/things/thing_id.h"

// ---- its row ----

std::string InheritThing::Id() const { return row_.Text("id"); }
InheritThing::Kind InheritThing::GetKind() const { return static_cast<Kind>(row_.Int("type")); }
std::string InheritThing::Param1() const { return row_.Text("param1"); }
int32_t InheritThing::Value() const { return row_.Int("param2"); }
int32_t InheritThing::SoulCost() const { return row_.Int("soul"); }

// "2001_lv_?2001": the thing, what of it, and for which others it stands.
std::string InheritThing::Part(size_t index) const {
  // The example above gives "2001", "lv" and "?2001". A part that is left out reads as empty,
  // which the callers take as a default.
  const Ids parts = engine::text::Split(Param1(), '_');
  return index < parts.size() ? parts[index] : "";
}
std::string InheritThing::ThingId() const { return Part(0); }
std::string InheritThing::Target() const { return Part(2); }

std::string InheritThing::AttrKey() const {
  // For a property the whole of param1 is the attribute's name, so it must not be split at an
  // underscore.
  if (GetKind() == Kind::Property) return Param1();
  const std::string key = Part(1);
  // "2001" alone is about how many pass on.
  return key.empty() ? CountKey : key;
}

bool InheritThing::Covers(const ::Thing& thing) const {
  const std::string target = Target();
  // Without a target the echo is for that one thing only. This also has to come before target[0]
  // and substr(1), which need at least one character.
  if (target.empty()) return thing.tid == ThingId();
  const std::string rest = target.substr(1);
  // "?2001" covers whatever is of the same kind as 2001, while "#" is followed by the number of a
  // kind and sub-kind together.
  if (target[0] == '?') return ThingId::Kind(rest) == thing.Kind();
  if (target[0] == '#') {
    return ValueConvert::ToInt(rest) == ThingId::MakeKindKey(thing.Kind(), thing.SubKind());
  }
  return ValueConvert::ToInt(target) == thing.KindKey();
}

// ---- having it ----

bool InheritThing::IsUnlocked() const {
  // Any other cond_type leaves the echo open from the start.
  const bool isBound = row_.Int("cond_type") == static_cast<int32_t>(Condition::Achieve);
  return !isBound || Achievements().IsReached(row_.Text("cond_param"));
}

void InheritThing::SetOwned(bool owned) {
  if (owned == owned_) return;
  owned_ = owned;
  // Told only when it is gained. ResetSoul takes echoes back without this event and reports the
  // new soul value instead.
  if (owned) AppUtil::EmitEvent("soul_over", {this});
}

// ---- how it reads ----

std::string InheritThing::Name() const {
  return GameConfig::Format(row_.Int("name"), {row_.Int("lv")});
}

std::string InheritThing::IconName() const {
  const bool isThing = GetKind() == Kind::Thing;
  // A thing lends its own icon; a property has one in the echo's row.
  return ConfigText::IconName(isThing ? ThingId::Row(ThingId()) : &row_);
}

std::string InheritThing::Desc() const {
  if (GetKind() == Kind::Property) {
    return GameConfig::Format(
        4150, {VarObject::AttrDisplayName(AttrKey()), GameText::BigNumber(Value(), 1, true)});
  }
  const bool isForMany = !Target().empty(), isLevel = AttrKey() == LevelKey;
  // An echo for many things can't be named after one, so its row may bring a text of its own; 0
  // means there is none.
  const int32_t own = isForMany ? row_.Int("desc") : 0;
  // The row's text goes first, then the general one for levels or for counts. Only a count of a
  // single thing is written by Amount, which is told the thing; the rest are plain numbers.
  return GameConfig::Format(
      own != 0  ? own
      : isLevel ? 4162
                : 4161,
      {isForMany ? "" : ThingId::Name(ThingId()),
       isForMany || isLevel ? GameText::BigNumber(Value()) : GameText::Amount(ThingId(), Value())});
}

std::string InheritThing::CondText() const {
  // Empty when nothing is asked for. The condition is named even after it has been met.
  if (row_.Int("cond_type") != static_cast<int32_t>(Condition::Achieve)) return {};
  const JsonObject* achieve = App::Config()->GetJson("achieve", row_.Text("cond_param"));
  return GameConfig::Format(4152, {ConfigText::Name(achieve)});
}
