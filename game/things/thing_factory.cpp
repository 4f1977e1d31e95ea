/*
 * Chooses the class for an id by its kind and, for skills and states, by param0 of the row.
 * MakeBare only makes the object and gives it its tid and, if one was passed, its own row; Create
 * goes on to Finish, which runs Init and sets the key and parameters. Copy takes the bare object
 * and fills it from saved fields instead. People are looked up, not made.
 */
#include "game/things/thing_factory.h"

#include "framework/data/game_config.h"
#include "game/buildings/building.h"
#include "game/roles/role.h"
#include "game/things/bond_state.h"
#include "game/things/buffer_state.h"
#include "game/things/equip_thing.h"
#include "game/things/item_thing.h"
#include "game/things/small_things.h"
#include "game/things/special_skill.h"
#include "game/things/talent_thing.h"
#include "game/things/thing_id.h"
#include "game/things/watch_state.h"

namespace {

Ref<Thing> MakeState(RoleStateThing::Type type) {
  switch (type) {
    case RoleStateThing::Type::Bond:
      return Make<BondState>();
    case RoleStateThing::Type::Watch:
      return Make<WatchState>();
    case RoleStateThing::Type::Buffer:
      return Make<BufferState>();
    default:
      return Make<RoleStateThing>();
  }
}

Ref<Thing> MakeOfKind(ThingKind kind, const JsonObject& row) {
  switch (kind) {
    case ThingKind::Skill:
      // Read from the row, since there is no object yet that could tell its sub-kind.
      if (row.Int("param0") == static_cast<int32_t>(SkillType::Special))
        return Make<SpecialSkill>();
      return Make<SkillRecord>();
    case ThingKind::Equipment:
      return Make<EquipThing>();
    case ThingKind::Item:
      return Make<ItemThing>();
    case ThingKind::Pet:
      return Make<PetThing>();
    case ThingKind::RoleState:
      return MakeState(static_cast<RoleStateThing::Type>(row.Int("param0")));
    case ThingKind::Talent:
      return Make<TalentThing>();
    case ThingKind::Building:
      return Building::MakeFor(&row);
    default:
      return Make<Thing>();
  }
}

// A person is there already, and only gets a new key.
Ref<Thing> Finish(const Ref<Thing>& thing, const ThingFactory::Origin& origin) {
  if (!thing) return thing;
  const bool isPerson = thing->Kind() == ThingKind::Role;
  // A person who was found may have been through Init already, and it must not run twice.
  if (!thing->Inited()) thing->Init();
  // Unique things can't go by their template's id, or two of them would share one key.
  if (isPerson || thing->IsUnique()) thing->SetKey(ThingFactory::NextInstanceId());
  if (!isPerson) {
    thing->SetParam1(origin.param1);
    thing->SetParam2(origin.param2);
  }
  return thing;
}

}  // namespace

// The counter drops before it is read: from -7 it gives "-8". Each call uses up a number.
std::string ThingFactory::NextInstanceId() { return std::to_string(--InstanceCounter); }

Ref<Thing> ThingFactory::MakeBare(std::string_view id, JsonObject* row) {
  if (id.empty()) return Make<Thing>();
  const ThingKind kind = ThingId::Kind(id);
  // A row that is passed in stands in for the table's, but the kind still comes from the id.
  const JsonObject* known = row ? row : ThingId::Row(id);
  Ref<Thing> thing;
  if (kind == ThingKind::Role) {
    thing = Role::Find(id);
  } else if (known) {
    thing = MakeOfKind(kind, *known);
    thing->tid = id;
    // Set only for a row of its own; otherwise the piece finds the table's row by its tid.
    if (row) thing->SetRow(row);
  }
  if (!thing) Log::Warning("left out a thing that no table knows: " + std::string(id));
  return thing;
}

Ref<Thing> ThingFactory::Create(std::string_view id, const Origin& origin) {
  return Finish(MakeBare(id), origin);
}

Ref<Thing> ThingFactory::Create(std::string_view id, JsonObject& row) {
  return Finish(MakeBare(id, &row), {});
}

Ref<Thing> ThingFactory::Copy(const Thing& thing) {
  const Ref<JsonObject> saved = Make<JsonObject>();
  thing.Write(*saved);
  // Without "eq" the default applies, so the copy of a worn piece starts unworn and doesn't share
  // its slot.
  saved->Remove("eq");
  const Ref<Thing> copy = MakeBare(thing.tid);
  if (!copy) return copy;
  copy->Read(*saved);
  // Reading brought over the key of the original, which a unique copy must not keep. The owner
  // isn't among the saved fields, so the copy has none yet.
  if (copy->IsUnique()) copy->SetKey(NextInstanceId());
  return copy;
}

std::string ThingFactory::WeaponKindName(int32_t weaponKind) {
  // The texts lie in the order of the weapon kinds, from 3460 for kind 0.
  return GameConfig::Text(weaponKind + 3460);
}
