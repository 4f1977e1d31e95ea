/*
 * Answers questions about places by id, whether or not the place has been made. Value, People,
 * RoleIds and HasRole ask the made place first and fall back on its row, which Find takes from the
 * config table or, for ids above 100, from the founded rows in new_. Make adds such a row by
 * cloning another and emptying it, and Remove drops it again.
 */
#include "game/places/place_rows.h"

#include <algorithm>

#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/value_convert.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_system.h"
#include "game/roles/role.h"
#include "game/roles/role_command.h"

namespace {
// Those of the map have the ids up to 100, new ones begin at the other end of what is left for
// places.
constexpr int32_t kLastOfMap = 100;
constexpr int32_t kFirstNew = 499;
}  // namespace

// Goes by the number alone: "100" is of the map, "101" was founded, even if its row is gone by
// now.
bool PlaceRows::IsNew(std::string_view id) { return ValueConvert::ToInt(id) > kLastOfMap; }

JsonObject* PlaceRows::Find(std::string_view id) const {
  if (id.empty()) return nullptr;
  if (!IsNew(id)) {
    return App::Config()->HasRow("place", id) ? App::Config()->GetJson("place", id) : nullptr;
  }
  const auto found = std::ranges::find_if(
      new_, [id](const Ref<JsonObject>& row) { return row->Text("id") == id; });
  return found == new_.end() ? nullptr : found->get();
}

std::vector<JsonObject*> PlaceRows::All() const {
  std::vector<JsonObject*> rows;
  for (const auto& [id, value] : *App::Config()->GetJson("place")) {
    JsonObject* row = value.As<JsonObject>();
    // Only rows of the table are sifted by kind; founded ones are all added below.
    if (Place::KindOf(row) > PlaceKind::Place) rows.push_back(row);
  }
  rows.insert(rows.end(), new_.begin(), new_.end());
  return rows;
}

std::vector<JsonObject*> PlaceRows::Classes() const {
  std::vector<JsonObject*> rows = All();
  std::erase_if(rows, [](const JsonObject* row) { return Place::KindOf(row) != PlaceKind::Class; });
  return rows;
}

std::vector<std::vector<std::string>> PlaceRows::ClassLevels() const {
  std::vector<std::vector<std::string>> levels;
  for (const JsonObject* row : Classes()) levels.push_back(Place::LevelsOf(*row));
  return levels;
}

// ---- questions by id ----

int32_t PlaceRows::Value(std::string_view id, std::string_view key) const {
  if (const Place* place = Place::FindMade(id)) return place->GetAttr(key);
  const JsonObject* row = Find(id);
  // A missing row reads as 0, so 0 does not tell whether the place exists.
  return row ? row->Int(key) : 0;
}

int32_t PlaceRows::People(std::string_view id) const {
  const Place* place = Place::FindMade(id);
  return place ? place->people->Count() : Value(id, "people");
}

Ids PlaceRows::RoleIds(std::string_view id) const {
  Ids ids;
  if (const Place* place = Place::FindMade(id)) {
    for (const auto& member : place->members->All()) ids.push_back(member->RoleId());
  } else if (const JsonObject* row = Find(id)) {
    // The first field of an entry in "mem" is the role's id; the rest is not needed here.
    AppUtil::SplitEntries(row->Text("mem"), [&ids](const std::vector<std::string>& fields) {
      ids.push_back(fields[0]);
    });
  }
  return ids;
}

Ids PlaceRows::IdleRoleIds(std::string_view id) const {
  Ids ids = RoleIds(id);
  std::erase_if(ids, [](const std::string& roleId) {
    const Role* role = Role::FindMade(roleId);
    // A role that has not been made counts as idle, and is not made just to find out.
    return role && role->command->IsBusy();
  });
  return ids;
}

bool PlaceRows::HasRole(std::string_view id, std::string_view roleId) const {
  if (const Place* place = Place::FindMade(id)) return place->members->Find(roleId);
  const Ids ids = RoleIds(id);
  return std::ranges::find(ids, roleId) != ids.end();
}

// ---- founded places ----

bool PlaceRows::CanMake() const { return kFirstNew - newCount_ > kLastOfMap; }

// The caller asks CanMake first, as nothing here checks the id.
JsonObject& PlaceRows::Make() {
  const Ids ids = system_.PlaceIds();
  const std::string& like = ids.at(AppUtil::RandomFrom(static_cast<int>(ids.size())));
  const Ref<JsonObject> row = Find(like)->Clone();
  // Ids run downwards: 499, then 498. The count goes up with each row made and Remove leaves it
  // alone.
  row->SetItem("id", kFirstNew - newCount_++);
  for (const char* key : {"skill", "equip", "item", "level", "mem", "role"}) row->SetItem(key, "");
  row->SetItem("enter_lover", "999");
  row->SetItem("people", 1);
  // The vector holds references to the rows, so this one stays valid when new_ grows.
  return *new_.emplace_back(row);
}

void PlaceRows::Remove(std::string_view id) {
  std::erase_if(new_, [id](const Ref<JsonObject>& row) { return row->Text("id") == id; });
}

void PlaceRows::Fields(Saved& saved) {
  saved("new", new_);
  // Without the count a loaded game would begin at 499 again and clash with rows it already has.
  saved("newId", newCount_);
}
