/*
 * Finds people by id, power or place among the rows of the config table and the made-up ones,
 * whether or not a Role has been made for them. All() builds one shared list that Has(), Humans(),
 * Select() and IdsAt() read, and that Add(), Remove() and Forget() change. PowerOf(), HoldersOf()
 * and IdsAt() prefer the present state of a made Role to its row. ForClass() and DrawVisitors()
 * draw from these ids at random and turn them into roles, strongest first.
 */
#include "game/roles/role_rows.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/roles/random_roles.h"
#include "game/roles/role.h"
#include "game/roles/role_command.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_power.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/world/force_system.h"

namespace {

// How many people of which power the player meets, in percent of his own.
struct PowerBand {
  // Both ends belong to the band, so somebody at exactly 50 percent can come up in two;
  // DrawVisitors() drops the second.
  int32_t low, high;
  int32_t count;
};
constexpr PowerBand kPowerBands[] = {{0, 50, 2},    {50, 70, 2},   {70, 100, 2},
                                     {100, 130, 1}, {130, 200, 1}, {200, 400, 1}};
constexpr int32_t kMostOfPlace = 5;
constexpr int32_t kMostLevelsAbove = 5;

Ids DrawSome(const Ids& ids, int32_t most) {
  if (ids.size() <= static_cast<size_t>(most)) return ids;
  Ids drawn;
  for (int index : AppUtil::DrawIndices(static_cast<int>(ids.size()), most)) {
    drawn.push_back(ids[static_cast<size_t>(index)]);
  }
  return drawn;
}

void SortByPower(Ids& ids, const RoleRows& rows) {
  std::vector<std::pair<int32_t, std::string>> known;
  // The power is read once per person, before the sort. std::move() is only a cast, so PowerOf()
  // still sees the id whole.
  for (std::string& id : ids) known.emplace_back(rows.PowerOf(id), std::move(id));
  std::stable_sort(known.begin(), known.end(),
                   [](const auto& a, const auto& b) { return a.first > b.first; });
  for (size_t i = 0; i < ids.size(); ++i) ids[i] = std::move(known[i].second);
}

// Who roams a place: "100012;100013-30", with the chance in percent.
void AddMonsters(std::string_view placeId, Ids& ids) {
  const JsonObject* place = Place::RowOf(placeId);
  if (!place) return;
  AppUtil::SplitEntries(place->Text("monster"), [&ids](const std::vector<std::string>& fields) {
    if (fields.empty() || fields[0].empty()) return;
    // An entry without a chance counts as 100, one whose chance is no number as 0.
    const int64_t chance = fields.size() > 1 ? engine::ParseLong(fields[1]).value_or(0) : 100;
    if (AppUtil::ChanceInt(engine::Saturate(chance), 100)) ids.push_back(fields[0]);
  });
}

}  // namespace

bool RoleRows::IsRandom(std::string_view id) {
  const int64_t number = engine::ParseLong(id).value_or(0);
  return IsPersonId(number) && number <= kLastMadeUpId;
}

JsonObject* RoleRows::Find(std::string_view id) const {
  if (IsRandom(id)) return system_.random->Find(id);
  const JsonObject* table = App::Config()->GetJson("role");
  return table ? table->Child(id) : nullptr;
}

bool RoleRows::Has(std::string_view id) const {
  const JsonObject* row = Find(id);
  // A row can be found and still not count: All() leaves out special ids and people who are gone.
  return row && std::find(All().begin(), All().end(), row) != All().end();
}

const std::vector<JsonObject*>& RoleRows::All() const {
  // Callers get the list itself, so Add(), Remove() or Forget() during a walk over it can break
  // the walk.
  if (!all_.empty()) return all_;
  if (const JsonObject* table = App::Config()->GetJson("role")) {
    for (const auto& [key, value] : *table) {
      JsonObject* row = value.As<JsonObject>();
      if (!row || row->Long("id") <= kLastSpecialId) continue;
      const Ids& gone = system_.gone_;
      if (std::find(gone.begin(), gone.end(), key.View()) == gone.end()) all_.push_back(row);
    }
  }
  std::stable_sort(all_.begin(), all_.end(), [](const JsonObject* a, const JsonObject* b) {
    return a->Long("power") < b->Long("power");
  });
  // Added after the sort, so the list rises by power only up to here.
  for (const Ref<JsonObject>& row : system_.random->rows_) all_.push_back(row);
  return all_;
}

void RoleRows::Add(JsonObject& row) {
  // The ids that All() skips in the table are refused here too, while the made-up ones below them
  // pass.
  if (row.Long("id") > kLastMadeUpId && row.Long("id") <= kLastSpecialId) return;
  // All() may just have built the list from a source that already holds the row, hence the search.
  if (std::find(All().begin(), All().end(), &row) == All().end()) all_.push_back(&row);
}

// Takes the row from the built list only. After Forget() the next All() reads the sources again,
// so a row stays away only if it is in gone_ or has left them.
void RoleRows::Remove(const JsonObject& row) { std::erase(all_, &row); }

void RoleRows::Forget() { all_.clear(); }

std::vector<JsonObject*> RoleRows::Humans() const {
  std::vector<JsonObject*> humans;
  for (JsonObject* row : All()) {
    if (row->Int("place") >= 0) humans.push_back(row);
  }
  return humans;
}

Ids RoleRows::HoldersOf(std::string_view thingId) const {
  const auto lists = [thingId](const JsonObject& row, const char* column) {  // "+2003-1;2004"
    const std::vector<std::string> things = engine::text::Split(row.Text(column), ';');
    return std::ranges::any_of(things, [thingId](std::string_view entry) {
      if (entry.starts_with('+')) entry.remove_prefix(1);
      // From "+2003-1" this leaves 2003; "2004" has no dash and is compared whole.
      return entry.substr(0, entry.find('-')) == thingId;
    });
  };
  Ids ids;
  for (const JsonObject* row : Humans()) {
    const std::string id = row->Text("id");
    const Role* made = Role::FindMade(id);
    // Once made, somebody counts by what it holds now, which may no longer match its row.
    const bool has =
        made ? made->things->Count(thingId) > 0 : lists(*row, "thing") || lists(*row, "talent");
    if (has) ids.push_back(id);
  }
  return ids;
}

std::string RoleRows::NameOf(const JsonObject& row) {
  const Role* role = Role::FindMade(row.Text("id"));
  return role ? role->ConfigName() : ConfigText::Name(&row);
}

int32_t RoleRows::PowerOf(std::string_view id) const {
  if (const Role* role = Role::FindMade(id)) return role->Power();
  const JsonObject* row = Find(id);
  return row ? engine::Saturate(row->Long("power")) : 0;
}

int32_t RoleRows::PowerOf(const JsonObject& row) const {
  const Role* role = Role::FindMade(row.Text("id"));
  return role ? role->Power() : engine::Saturate(row.Long("power"));
}

Ids RoleRows::Select(int32_t minPower, int32_t maxPower, const Test& test) const {
  Ids ids;
  for (const JsonObject* row : All()) {
    const int32_t power = PowerOf(*row);
    if (power >= minPower && power <= maxPower && test(*row)) ids.push_back(row->Text("id"));
  }
  return ids;
}

Ids RoleRows::IdsAt(std::string_view placeId) const {
  // A person's id in place of a place's stands for that person alone.
  if (IsPersonId(engine::ParseLong(placeId).value_or(0))) return {std::string(placeId)};
  Ids ids;
  AddMonsters(placeId, ids);
  for (const auto& [id, role] : system_.roles_) {
    const JsonObject* row = role->Row();
    if (row && row->Int("place") >= 0 && role->location->PosId() == placeId) ids.push_back(id);
  }
  for (const JsonObject* row : All()) {
    if (row->Text("place") != placeId && row->Text("home") != placeId) continue;
    std::string id = row->Text("id");
    // Made roles were placed by PosId() above; taking them by row too could list them twice, or
    // where they no longer are.
    if (!Role::FindMade(id)) ids.push_back(std::move(id));
  }
  SortByPower(ids, *this);
  return ids;
}

RoleList RoleRows::ForClass(const Place& place, int32_t count, int32_t minPower,
                            int32_t maxPower) const {
  Ids lords;
  for (const std::string& id : AllForces().ForceIds()) lords.push_back(AllForces().LeaderIdOf(id));
  // The widest range lets everybody through to the test, because here the row's power decides, not
  // that of a made Role as in Select().
  const Ids ids = Select(INT32_MIN, INT32_MAX, [&](const JsonObject& row) {
    const int64_t power = row.Long("power");
    if (power < minPower || power > maxPower || row.Int("place") < 1) return false;
    const std::string id = row.Text("id");
    if (row.Text("place") == place.tid || std::ranges::find(lords, id) != lords.end()) return false;
    const Role* role = Role::FindMade(id);
    return !role || (role->location->ClassId() != place.tid && !role->location->IsInPrison());
  });
  RoleList roles;
  if (ids.empty()) return roles;
  for (int index : AppUtil::DrawIndicesWeighted(static_cast<int>(ids.size()), count)) {
    roles.push_back(&Role::Get(ids[static_cast<size_t>(index)]));
  }
  std::stable_sort(roles.begin(), roles.end(),
                   [](const Role* a, const Role* b) { return a->Power() > b->Power(); });
  return roles;
}

RoleList RoleRows::DrawVisitors(const Place& place) const {
  // Each call clears these for the roles in the system before anybody is drawn, so a second call
  // wipes what was set since the first.
  for (Role* role : system_.All()) {
    role->SetFought(false);
    role->command->Set(PlaceCmdType::None);
  }
  Ids ids = DrawSome(IdsAt(place.tid), kMostOfPlace);
  const Role& player = Player::Get();
  // 64 bits wide because of the percentages: at 400 percent, a power above about 5.3 million would
  // overflow 32 bits.
  const int64_t power = player.Power();
  const int32_t mostLevel = player.growth->Level() + kMostLevelsAbove;
  for (const auto& [low, high, count] : kPowerBands) {
    const Ids found =
        Select(engine::Saturate(power * low / 100), engine::Saturate(power * high / 100),
               [mostLevel](const JsonObject& row) {
                 return row.Int("place") >= 1 && row.Int("level") <= mostLevel;
               });
    for (const std::string& id : DrawSome(found, count)) ids.push_back(id);
  }
  SortByPower(ids, *this);
  RoleList roles;
  for (const std::string& id : ids) {
    Role* role = Role::Find(id);
    if (!role || role->IsPlayer() || role->growth->IsChild() || role->location->IsInPrison()) {
      continue;
    }
    if (std::ranges::find(roles, role) == roles.end()) roles.push_back(role);
  }
  return roles;
}

Role& RoleRows::Copy(const JsonObject& row, const std::function<void(JsonObject& row)>& change) {
  JsonObject& copy = system_.random->Add(row);
  // Runs before the Role is asked for, so a Role made here starts from the changed row.
  if (change) change(copy);
  return Role::Get(copy.Text("id"));
}
