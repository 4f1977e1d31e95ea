/*
 * Keeps what a piece is, how many there are, whose it is and whether it is worn, and falls back on
 * the table row where the piece has no sub-kind, quality, name or icon of its own. Wearing goes
 * through SetEquipped, which clears the slot, sets the flag, emits "equip" and marks the owner's
 * power as changed. Fields names what is saved, with the default of each entry.
 */
#include "game/things/thing.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/config_text.h"
#include "framework/data/value_convert.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_power.h"
#include "game/roles/role_things.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"

namespace {

constexpr int32_t kDeepestDebt = -1'000'000'000;

}  // namespace

int32_t Thing::SubKind() const { return subKind_ != -1 ? subKind_ : RowInt("param0"); }

void Thing::SetSubKind(int32_t subKind) {
  // A value equal to the present one isn't stored, so a piece that agrees with its row keeps -1
  // and goes on following the row.
  if (subKind != SubKind()) subKind_ = subKind;
}

int32_t Thing::KindKey() const { return ThingId::MakeKindKey(kind_, SubKind()); }
bool Thing::IsUnique() const { return kind_ == ThingKind::Role || RowInt("unique") == 1; }
int32_t Thing::Quality() const { return quality_ != -1 ? quality_ : RowInt("level"); }

// The floor leaves more than a billion above the lowest int32_t, so that taking a further amount
// from a debt has room before it overflows.
void Thing::SetCount(int32_t count) { count_ = std::max(count, kDeepestDebt); }

void Thing::SetOwner(Role* owner) {
  owner_ = owner;
  if (owner) OnOwnerChanged();
}

int32_t Thing::Price() const {
  const JsonObject* row = Row();
  // Money is the unit: one coin is worth 1, whatever its row says.
  if (tid == kMoneyId) return 1;
  return row ? ThingId::PriceOf(*row) : 0;
}

bool Thing::DropDelete() const { return RowInt("drop_delete") == 1; }
bool Thing::IsUsable() const { return RowInt("use") == 1; }
int32_t Thing::UseBattle() const { return RowInt("use_battle"); }
bool Thing::IsPlayerOnly() const { return RowInt("use_player") == 1; }
bool Thing::IsAutoUse() const { return RowInt("auto_use") == 1; }
int32_t Thing::UseMax() const { return RowInt("use_max"); }

void Thing::SetEquipped(bool equipped) {
  if (equipped == equipped_) return;
  // Holds on to this piece until the end, as a listener to the event could drop the last other
  // reference to it.
  const Ref<Thing> self(this);
  // Must come before the flag is set, or this piece would find itself in the slot and be taken off
  // again.
  if (equipped) UnequipSameSlot();
  equipped_ = equipped;
  AppUtil::EmitEvent("equip", {this});
  if (owner_) owner_->power->SetChanged();
}

Thing* Thing::UnequipSameSlot() {
  Thing* last = nullptr;
  if (!owner_) return last;
  // Goes on after the first match, so several worn pieces of one sub-kind all come off; the last
  // is returned.
  for (const Ref<Thing>& thing : owner_->things->All(kind_)) {
    if (!thing->equipped_ || thing->SubKind() != SubKind()) continue;
    TakeOff(*thing);
    last = thing;
  }
  return last;
}

// Doesn't mark the owner's power as changed. SetEquipped does that once, after the whole swap.
void Thing::TakeOff(Thing& thing) {
  thing.equipped_ = false;
  AppUtil::EmitEvent("equip", {&thing});
}

std::string Thing::RowName() const { return ConfigText::Name(Row()); }
std::string Thing::ConfigName() const { return name_.empty() ? Record::ConfigName() : name_; }

void Thing::SetConfigName(const std::string& name) {
  if (name == name_) return;
  name_ = name;
  AppUtil::EmitEvent("thing_name", {this});
}

std::string Thing::IconName() const { return icon_.empty() ? Record::IconName() : icon_; }

void Thing::SetIconName(const std::string& name) {
  if (name == icon_) return;
  icon_ = name;
  AppUtil::EmitEvent("thing_icon", {this});
}

std::string Thing::TableName() const { return ThingId::Table(tid); }

void Thing::Init() {
  Record::Init();
  if (!Row()) return;
  for (const std::string& entry : engine::text::Split(Row()->Text("props"), ';')) {
    const std::vector<std::string> parts = engine::text::Split(entry, '=');
    // "atk=5;def=3" sets two attributes; an entry without "=" is passed over.
    if (parts.size() > 1) attrs.Set(parts[0], ValueConvert::ToInt(parts[1]));
  }
}

void Thing::Fields(Saved& saved) {
  saved("id", key_, tid);
  saved("type", kind_, ThingId::Kind(tid));
  saved("stype", subKind_, -1);  // some wear it, others not: before "eq"
  saved("count", count_, 1);
  // With nothing saved, a piece that can be worn starts unworn, and one that can't counts as
  // equipped.
  saved("eq", equipped_, !IsEquipable());
  saved("canEq", canEquip_, true);
  saved("param1", param1_);
  saved("param2", param2_);
  saved("name", name_);
  saved("icon", icon_);
  saved("quality", quality_, -1);
  Record::Fields(saved);
}

Ref<Thing> Thing::MakeSaved(const JsonObject& saved) {
  // Only the tid is used here, to choose the class. The other fields still have to be read into
  // the result.
  return ThingFactory::MakeBare(saved.Text("tid"));
}
