/*
 * Holds what a role has in one map by key: a pile lies under the id of its thing, a separate piece
 * under its own key. A gain passes Admit, where it can be refused or changed during
 * role_add_thing, and then Take, which fills a pile or makes pieces. Losses by id or by key end in
 * DropIfGone, which takes out what is used up. Sums of attributes are kept in sums_ for roles that
 * aren't a class, so they must be forgotten when the things change.
 */
#include "game/roles/role_things.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/value_convert.h"
#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_power.h"
#include "game/roles/role_stock.h"
#include "game/things/talent_thing.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"

namespace {

constexpr std::string_view kMindId = "5005";

template <class Test>
ThingList Select(const engine::TextMap<Ref<Thing>>& things, Test test) {
  // A list apart from the map, so callers may add or drop things while they walk it.
  ThingList found;
  for (const auto& [key, thing] : things) {
    if (test(*thing)) found.push_back(thing);
  }
  return found;
}

template <class Test>
Thing* FindFirst(const engine::TextMap<Ref<Thing>>& things, Test test) {
  for (const auto& [key, thing] : things) {
    if (test(*thing)) return thing;
  }
  return nullptr;
}

}  // namespace

RoleThings::RoleThings(Role& role) : role_(role) {}
RoleThings::~RoleThings() = default;

// ---- looking ----

ThingList RoleThings::All(ThingKind kinds) const {
  return Select(things_, [kinds](const Thing& thing) {
    // One common bit is enough, and None lets everything through.
    return kinds == ThingKind::None || thing.Kind() & kinds;
  });
}

ThingList RoleThings::AllExcept(ThingKind kinds) const {
  // The difference leaves the bits of all other kinds, provided that kinds is part of All.
  return All(
      static_cast<ThingKind>(static_cast<int32_t>(ThingKind::All) - static_cast<int32_t>(kinds)));
}

ThingList RoleThings::OfId(std::string_view id) const {
  return Select(things_, [id](const Thing& thing) { return thing.tid == id; });
}

ThingList RoleThings::OfKindKey(int32_t kindKey) const {
  return Select(things_, [kindKey](const Thing& thing) { return thing.KindKey() == kindKey; });
}

bool RoleThings::Has(ThingKind kind) const {
  return FindFirst(things_, [kind](const Thing& thing) {
    // The very kind, unlike in All: a mask of several kinds doesn't match a thing of one of them.
    return kind == ThingKind::None || thing.Kind() == kind;
  });
}

Thing* RoleThings::Find(std::string_view id) const {
  // A pile is found at once by its id as key. Pieces have other keys, so for them the map is
  // walked up to the first.
  if (Thing* pile = FindByKey(id)) return pile;
  return FindFirst(things_, [id](const Thing& thing) { return thing.tid == id; });
}

Thing* RoleThings::FindByKey(std::string_view key) const {
  const Ref<Thing>* thing = things_.Find(key);
  return thing ? thing->get() : nullptr;
}

int32_t RoleThings::Count(std::string_view id) const {
  // Mind is asked of the role's mind and not of the map, and multiplied by how many the role
  // stands for.
  if (id == kMindId) {
    return engine::Saturate(engine::MultiplySaturated(role_.mind->Total(), role_.Count()));
  }
  int64_t count = 0;
  for (const auto& [key, thing] : things_) {
    if (thing->tid == id) count += thing->Count();
  }
  return engine::Saturate(count);
}

// Asked for all round long, and seldom another than before. In the store of a place each piece more
// counts, so there it is always added up.
int32_t RoleThings::Attr(std::string_view key) const {
  if (role_.IsClass()) return SumOf(key);
  // A kept sum doesn't notice by itself that something else is worn now.
  if (const int32_t* known = sums_.Find(key)) return *known;
  const int32_t sum = SumOf(key);
  sums_.Set(key, sum);
  return sum;
}

int32_t RoleThings::SumOf(std::string_view key) const {
  int64_t sum = 0;
  for (const auto& [own, thing] : things_) {
    if (!thing->Equipped()) continue;
    const int64_t value = thing->GetAttr(key);
    // In a class a skill counts in full and everything else by its share.
    const bool isShared = role_.IsClass() && thing->Kind() != ThingKind::Skill;
    if (!isShared) {
      sum += value;
    } else if (role_.Count() > 0) {  // its count is that of the people who wear them
      // 30 pieces of value 10 among 60 people give 10 * 30 / 60 = 5. With nobody there the thing
      // adds nothing, which also avoids a division by 0.
      sum += value * thing->Count() / role_.Count();
    }
  }
  return engine::Saturate(sum);
}

// ---- gaining ----

int32_t RoleThings::Admit(std::string_view id, int32_t amount) {
  AppUtil::EmitEvent("role_add_thing", {&role_, id, amount});
  // Both answers are reset as they are read, so that they don't touch the next gain. A refusal
  // outweighs a replacement, and -1 means that the amount stays: asked for 10 with a replacement
  // of 4, it returns 4.
  const int32_t replaced = std::exchange(replacement_, -1);
  if (std::exchange(blocked_, false)) return 0;
  return std::max(replaced == -1 ? amount : replaced, 0);
}

Ref<Thing> RoleThings::Add(std::string_view id, int32_t amount) {
  return Take(id, Admit(id, amount));
}

Ref<Thing> RoleThings::Take(std::string_view id, int32_t taken) {
  // A refused gain arrives as 0.
  if (taken == 0) return nullptr;
  Ref<Thing> thing;
  if (ThingId::IsSeparate(id) && KeepsInstances(id)) {
    for (int32_t i = 0; i < taken; ++i) {
      // Of several pieces the last one is returned, and the event below tells of it once with the
      // whole amount.
      thing = AddUnique(id);
      if (!thing) return nullptr;
    }
  } else {
    thing = Pile(id);
    if (!thing) return nullptr;
    thing->SetCount(engine::Saturate(int64_t{thing->Count()} + taken));
    if (!ThingId::IsStacked(id)) UseAtOnce(*thing);
  }
  TellSet(*thing, taken);
  role_.growth->OnExpChanged(*thing);
  return thing;
}

// The own role of a place has one pile of each, whatever it is, but for its buildings.
bool RoleThings::KeepsInstances(std::string_view id) const {
  return !role_.IsClass() || ThingId::Kind(id) == ThingKind::Building;
}

Ref<Thing> RoleThings::Pile(std::string_view id) {
  if (Thing* held = FindByKey(id)) return held;
  const Ref<Thing> made = ThingFactory::Create(id);
  if (!made) return nullptr;
  // With the id as key, the next call finds this pile and makes no second one.
  made->SetKey(std::string(id));
  // Empty at first, so that the caller adds exactly what was taken.
  made->SetCount(0);
  Put(*made);
  return made;
}

Ref<Thing> RoleThings::AddUnique(std::string_view id) {
  const Ref<Thing> made = ThingFactory::Create(id);
  if (!made) return nullptr;
  Put(*made);
  UseAtOnce(*made);
  return made;
}

void RoleThings::Put(Thing& thing) {
  // A key that is taken changes nothing; AddObject relies on this for a thing that already lies
  // here.
  if (FindByKey(thing.Key())) return;
  things_.Set(thing.Key(), &thing);
  thing.SetOwner(&role_);
  if (thing.Equipped() && thing.Kind() != ThingKind::Special) role_.power->SetChanged();
}

void RoleThings::UseAtOnce(Thing& thing) {
  if (role_.IsPlayer() && thing.IsAutoUse()) thing.Use(role_);
}

CountList RoleThings::AddList(std::string_view list, int32_t times) {
  CountList added;
  AppUtil::SplitEntries(
      list, [&](const std::vector<std::string>& fields) { AddEntry(fields, times, added); });
  return added;
}

void RoleThings::AddEntry(const std::vector<std::string>& fields, int32_t times, CountList& added) {
  // The fields are id, count, grade and star, and a leading + means worn. Without a count it is
  // one. For "+123" with count 2 and times 3, Admit is asked for 6 of 123, and the thing that Take
  // returns is put on.
  const bool wear = fields[0].starts_with('+');
  const std::string id = fields[0].substr(wear ? 1 : 0);
  if (id.empty()) return;
  const int64_t each = fields.size() > 1 ? ValueConvert::ToInt(fields[1]) : 1;
  const int32_t amount = Admit(id, engine::Saturate(each * times));
  const Ref<Thing> thing = Take(id, amount);
  if (!thing) return;
  auto* upgradable = dynamic_cast<UpgradableThing*>(thing.get());
  if (upgradable && fields.size() > 2) {
    const int32_t star = fields.size() > 3 ? ValueConvert::ToInt(fields[3]) : 0;
    upgradable->SetGrade(ValueConvert::ToFloat(fields[2]), star);
  }
  if (wear) thing->SetEquipped(true);
  // Counts what was let in, not what was asked for; entries of the same id add up.
  added.Set(thing->tid, engine::Saturate(int64_t{added.Get(thing->tid)} + amount));
}

bool RoleThings::AddObject(Thing& thing, int32_t amount, bool mayBeRefused) {
  if (mayBeRefused) amount = Admit(thing.tid, amount);
  if (mayBeRefused && amount == 0) return false;
  const Ref<Thing> held = FindByKey(thing.Key());
  // The count goes to the pile that is here, and the object handed in isn't kept.
  if (held && held != &thing) {  // one more of a pile
    held->SetCount(engine::Saturate(int64_t{held->Count()} + amount));
    TellSet(*held);
    return true;
  }
  Put(thing);
  thing.SetCount(amount);
  TellSet(thing);
  return true;
}

void RoleThings::TellSet(Thing& thing, int32_t amount) {
  AppUtil::EmitEvent("role_set_thing", {&role_, &thing, amount});
}

// ---- losing ----

void RoleThings::Remove(std::string_view id, int32_t amount) {
  // The Ref keeps the thing for the event at the end, even when the map has dropped it.
  const Ref<Thing> first = Find(id);
  if (!first) return;
  if (ThingId::IsStacked(id)) {  // which may be owed
    first->SetCount(engine::Saturate(int64_t{first->Count()} - amount));
    // With 5 there and 8 to remove, the pile stays at -3.
    return TellSet(*first);
  }
  // Each pass takes from the first one left: of three single pieces, an amount of 2 drops two.
  for (Ref<Thing> thing = first; thing && amount > 0; thing = Find(id)) {
    // At least 1 is taken, so that the loop ends even at a count of 0. What is special stays in
    // the map and would be found again, so it bears the whole amount at once.
    const int32_t taken =
        thing->Kind() == ThingKind::Special ? amount : std::clamp(thing->Count(), 1, amount);
    thing->SetCount(engine::Saturate(int64_t{thing->Count()} - taken));
    amount -= taken;
    DropIfGone(*thing);
  }
  TellSet(*first);
}

void RoleThings::RemoveByKey(std::string_view key, int32_t amount) {
  const Ref<Thing> thing = FindByKey(key);
  if (!thing) return;
  // Stops at 0, so nothing is owed here, unlike with stacked things in Remove.
  thing->SetCount(std::max(engine::Saturate(int64_t{thing->Count()} - amount), 0));
  DropIfGone(*thing);
  TellSet(*thing);
}

void RoleThings::RemoveObject(Thing& thing, int32_t amount) {
  // Keeps the thing alive, and with it the key or id that is passed on as a view, while the map
  // lets go of it.
  const Ref<Thing> self(&thing);
  if (thing.IsUnique()) {
    RemoveByKey(thing.Key(), amount);
  } else {
    Remove(thing.tid, amount);
  }
}

// What is special stays, at any count.
void RoleThings::DropIfGone(Thing& thing) {
  if (thing.Count() > 0) return;
  if (thing.Kind() != ThingKind::Special && things_.Remove(thing.Key())) {
    if (thing.Kind() != ThingKind::Role) thing.Destroy();  // a person lives on
    thing.SetEquipped(false);
  }
  // Also sent for special things at 0 or below, though they stay in the map.
  AppUtil::EmitEvent("role_remove_thing", {&role_, &thing});
}

void RoleThings::GiveTo(const CountList& byKey, Role& receiver) {
  for (const auto& [key, asked] : byKey) {
    const Ref<Thing> thing = FindByKey(key);
    // No more than is there: asked for 5 of 3, it gives 3. A missing key gives nothing.
    const int32_t amount = thing ? std::min(asked, thing->Count()) : 0;
    if (amount < 1) continue;
    RemoveByKey(key, amount);
    const bool isPiece = thing->IsUnique() && thing->Key() != thing->tid;  // not the store's pile
    // A piece that is wholly gone from here moves over as the same object. From a pile, or when
    // some of it remains, the receiver gets new ones by id.
    if (isPiece && !FindByKey(key)) {
      receiver.things->AddObject(*thing, amount);
    } else {
      receiver.things->Add(thing->tid, amount);
    }
  }
}

// ---- talents ----

TalentThing* RoleThings::FindTalent(TalentKind kind) const {
  return dynamic_cast<TalentThing*>(FindFirst(things_, [kind](const Thing& thing) {
    return thing.Kind() == ThingKind::Talent && thing.SubKind() == static_cast<int32_t>(kind);
  }));
}

TalentThing* RoleThings::AddTalent(const TalentThing& talent) {
  auto* held = dynamic_cast<TalentThing*>(Find(talent.tid));
  // The higher level wins: somebody with level 3 who is given level 2 keeps his 3.
  if (held && held->Level() >= talent.Level()) return held;
  if (!held) held = FindOrAddTalent(talent.tid);
  // The gain may have been refused, or the id isn't that of a talent.
  if (!held) return nullptr;
  held->SetLevel(talent.Level());
  held->SetValue(talent.Value());
  return held;
}

TalentThing* RoleThings::FindOrAddTalent(std::string_view id) {
  // Looks first, as Add would count one more.
  const Ref<Thing> held = Find(id) ? Ref<Thing>(Find(id)) : Add(id);
  return dynamic_cast<TalentThing*>(held.get());
}

float RoleThings::UseItemRatio(TalentKind kind, bool inverse) const {
  const TalentThing* talent = FindTalent(kind);
  // Without the talent the ratio is 0, or 1 when inverse; a ratio of 0.2 gives 0.8 when inverse.
  const float ratio = talent ? talent->ValueRatio() : 0;
  return inverse ? 1 - ratio : ratio;
}

// ---- its life ----

void RoleThings::Destroy() {
  for (const Ref<Thing>& thing : All()) {
    // People are left out, since RoleSystem destroys its roles itself when it stops.
    if (thing->Kind() != ThingKind::Role) thing->Destroy();
  }
  things_.Clear();
  ForgetAttrs();
}

void RoleThings::Fields(Saved& saved) {
  const Role::AsThing held;
  saved("things", things_);
  if (!saved.IsReading()) return;
  ForgetAttrs();
  // Put, which otherwise sets the owner, isn't called for things that are read from a save.
  for (const Ref<Thing>& thing : All()) thing->SetOwner(&role_);
}

void RoleThings::Init() {
  const JsonObject* row = role_.Row();
  if (!row) return;
  role_.money->Add(row->Int("money"));
  // Adds nothing, but SetCount makes the pile and lets the role's growth look at it, so both are
  // there before the lists below are added.
  role_.exp->SetCount(0);
  AddList(row->Text("thing"));
  AddList(row->Text("talent"));
}
