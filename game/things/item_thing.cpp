/*
 * Tells what an item is from the columns of its row, and lets it act without being used by hand. A
 * new owner and each round both lead to Advance, which removes items that came too late or works
 * on the player's unopened ones. A column means different things by sub-kind: param1 is the action
 * of a special item but the ingredients of a plan, so check the kind before reading one.
 */
#include "game/things/item_thing.h"

#include <algorithm>

#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing_factory.h"

namespace {

constexpr int32_t kLastOwnRound = 4;  // later on nobody is brought over any more

}  // namespace

bool ItemThing::IsAction(Action action) const {
  return IsOf(Type::Special) && RowInt("param1") == static_cast<int32_t>(action);
}

// ---- what it is ----

float ItemThing::Progress() const { return ValueConvert::ToFloat(Thing::Param2()); }
ItemThing::Content ItemThing::ContentKind() const { return static_cast<Content>(RowInt("param6")); }
int32_t ItemThing::DesignType() const { return RowInt("param3"); }
std::string ItemThing::Products() const { return RowText("param2"); }
bool ItemThing::IsOwnRoleItem() const { return IsAction(Action::OwnRole); }
bool ItemThing::IsOwnForceItem() const { return IsAction(Action::OwnForce); }

bool ItemThing::ComesTooLate(std::string_view id) {
  const Ref<Thing> thing = ThingFactory::MakeBare(id);
  const auto* item = dynamic_cast<const ItemThing*>(thing.get());
  return item && (item->IsOwnRoleItem() || item->IsOwnForceItem()) && FindGame() &&
         Game().Round() > kLastOwnRound;
}

// The flag marks the list as read, not its size, so an empty list isn't parsed again either.
const CountList& ItemThing::Contents() const {
  if (contentsRead_) return contents_;
  contentsRead_ = true;
  contents_ = ParseCountList(RowText("param1"));
  return contents_;
}

// The scarcest ingredient decides: with 2 and 3 needed and 7 and 6 owned, min(3, 2) gives 2. The
// -1 means that nothing has been counted yet, and ends as 0, as it does without an owner.
int32_t ItemThing::CountCraftable() const {
  int32_t sets = -1;
  for (const auto& [id, count] : Contents()) {
    if (id == "5005" || count < 1 || !FindOwner()) continue;  // work is paid for by the round
    const int32_t enough = FindOwner()->things->Count(id) / count;
    sets = sets < 0 ? enough : std::min(sets, enough);
  }
  return std::max(sets, 0);
}

std::string ItemThing::ConfigDesc() const {
  const std::string text = Thing::ConfigDesc();
  if (IsOwnRoleItem() || IsOwnForceItem()) {
    return GameConfig::FormatText(text, {Role::NameOf(RowText("param2"))});
  }
  if (IsDesign()) {  // its name may promise something else
    return GameConfig::FormatText(text, {GameText::Things(ParseCountList(Products()))});
  }
  if (ContentKind() != Content::Baby || babyId_.empty()) return text;
  const JsonObject* baby = Role::RowOf(babyId_);
  return GameConfig::FormatText(text, {baby ? ConfigText::Name(baby) : GameConfig::Text(2066)});
}

std::string ItemThing::IconName() const {
  if (ContentKind() == Content::Baby && !babyId_.empty()) {
    if (const JsonObject* baby = Role::RowOf(babyId_)) return ConfigText::IconName(baby);
  }
  return Thing::IconName();
}

// ---- what it does by itself ----

void ItemThing::OnOwnerChanged() {
  // UseProgress writes the round of the last step into param1. Empty or -1 means no step so far;
  // an item already worked on gets no extra step by changing hands.
  if (Param1().empty() || Param1() == "-1") Advance();
}

void ItemThing::OnRound() {
  // Telling comes first, since Advance may remove the item and its count with it.
  if (FindOwner() && FindOwner()->IsPlayer()) TellHowLong();
  Advance();
}

void ItemThing::Advance() {
  Role* owner = FindOwner();
  if (!owner) return;
  // Remove and Use may both drop the last reference to this item.
  const Ref<Thing> self(this);
  if (IsOwnRoleItem() || IsOwnForceItem()) {
    if (ComesTooLate(tid)) owner->things->Remove(tid, Count());
  } else if (IsOf(Type::Progress) && !IsUsable() && owner->IsPlayer()) {
    Use(*owner);
  }
}

void ItemThing::TellHowLong() const {
  constexpr int32_t kLastRound = 85032, kGone = 85033, kTitle = 2075;
  if (!IsOwnRoleItem() && !IsOwnForceItem()) return;
  const Args what{GameText::Amount(tid, Count())};
  if (ComesTooLate(tid)) {
    News::Bad(kGone, what, kTitle);
  } else if (Game().Round() == kLastOwnRound) {
    News::Great(EventLogKind::Warn, kLastRound, what, kTitle);
  }
}

void ItemThing::Fields(Saved& saved) {
  Thing::Fields(saved);
  saved("param3", babyId_);
}
