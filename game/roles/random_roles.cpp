/*
 * Invents people as rows: Make copies the row of a similar person, gives it a new id, name, sex
 * and icon, and shifts its attributes to fit the wanted power. ChooseSource finds that person if
 * none is given, and Known supplies the parts for names and faces. Add files the row with the
 * system's rows before Make fills it in, and Role::Get can then take it by id. CheckPlayerPower
 * adds stronger people once the player outgrows maxPower_.
 */
#include "game/roles/random_roles.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/places/place_system.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"

namespace {

constexpr int64_t kFirstMaxPower = 5000000;
constexpr int32_t kMatches = 10;  // who appear when the player has outgrown all others
constexpr int32_t kWeakPower = 2000, kWeakSources = 20000;
constexpr int64_t kStrong = 1000000, kMighty = 8000000;

template <class T>
const T& AnyOf(const std::vector<T>& list) {
  // The list must not be empty; callers test that first.
  return list[static_cast<size_t>(AppUtil::RandomFrom(static_cast<int>(list.size())))];
}

std::string AnyPlace() {
  const Ids& places = AllPlaces().PlaceIds();
  return places.empty() ? "0" : AnyOf(places);
}

void AddNew(Ids& list, const std::string& text) {
  if (!text.empty() && std::find(list.begin(), list.end(), text) == list.end()) {
    list.push_back(text);
  }
}

// Whether somebody of power q is a model for a stranger of power p.
bool IsNear(int64_t q, int64_t p) {
  // For p = 10000 a q of 12000 is near and 14000 is not. Weak strangers are less choosy: p = 1500
  // also takes q = 19000.
  return std::abs(static_cast<double>(q - p)) <= static_cast<double>(p) * 0.3 ||
         (q < kWeakSources && p < kWeakPower);
}

}  // namespace

std::string RandomRoles::FamilyOf(const std::string& name) {
  const size_t blank = name.find(' ');
  if (blank != std::string::npos) return name.substr(0, blank);
  if (name.empty() || static_cast<unsigned char>(name[0]) < 0x80) return name;
  // In UTF-8 the later bytes of a character begin with the bits 10, so this stops after one whole
  // character: a three-byte one gives end = 3.
  size_t end = 1;
  while (end < name.size() && (static_cast<unsigned char>(name[end]) & 0xC0) == 0x80) ++end;
  return name.substr(0, end);
}

// ---- names and faces: those of the people whom the tables know, mixed anew ----

const RandomRoles::Names& RandomRoles::Known() const {
  // Built once for a language and started over when the language changes.
  if (!names_.icons.empty() && names_.language == AppUtil::Language()) return names_;
  names_ = {AppUtil::Language()};
  for (const JsonObject* row : system_.rows->All()) {
    if (row->Int("place") < 1 || RoleRows::IsRandom(row->Text("id"))) continue;
    const std::string name = ConfigText::Name(row), key = row->Text("first_name");
    const std::string family = key.empty() ? FamilyOf(name) : GameConfig::TextByKey(key);
    AddNew(names_.families, family);
    // A family from its own key need not begin the name, and then no given part is taken. After a
    // family that ended at a blank, the part keeps that blank in front, so joining needs no
    // separator.
    if (name.starts_with(family)) AddNew(names_.given, name.substr(family.size()));
    AddNew(names_.icons, row->Text("icon"));
  }
  return names_;
}

bool RandomRoles::IsTaken(const std::string& name) const {
  const auto hasIt = [&](const JsonObject* row) { return system_.rows->NameOf(*row) == name; };
  const Role* player = Role::FindMade(kPlayerId);  // he is no row of the people
  return (player && player->ConfigName() == name) || system_.IsLateName(name) ||
         std::ranges::any_of(system_.rows->Humans(), hasIt);
}

std::string RandomRoles::Name() const {
  constexpr int kTries = 100;  // there may be no other left
  const Names& names = Known();
  std::string name;
  // The condition judges the name of the previous try. After 100 tries the loop gives up, so the
  // result may still be a name in use.
  for (int i = 0; i < kTries && (name.empty() || IsTaken(name)); ++i) {
    name = names.families.empty() ? "" : AnyOf(names.families);
    if (!names.given.empty()) name += AnyOf(names.given);
  }
  return name;
}

std::string RandomRoles::Icon(RoleSex sex) const {
  Ids icons;
  for (const std::string& icon : Known().icons) {
    const int64_t number = engine::ParseLong(icon).value_or(0);
    if (sex == RoleSex::Male ? number < 100 : number > 100) icons.push_back(icon);
  }
  return icons.empty() ? std::string() : AnyOf(icons);
}

// ---- somebody new ----

JsonObject& RandomRoles::Make(int64_t power, std::string_view placeId) {
  const std::string place = placeId.empty() ? AnyPlace() : std::string(placeId);
  JsonObject& row = Make(power, place, ChooseSource(power, place));
  row.Remove("desc");  // it speaks of somebody else
  return row;
}

JsonObject& RandomRoles::Make(int64_t power, const Role& like) {
  const JsonObject* row = like.Row();
  const std::string place = row ? row->Text("place") : std::string();
  return Make(power, place.empty() || place == "0" ? AnyPlace() : place, like);
}

Role& RandomRoles::Make(const Role& like, float factor) {
  const float power = static_cast<float>(like.Power()) * factor;
  return Role::Get(Make(engine::TruncateLong(power), like).Text("id"));
}

JsonObject& RandomRoles::Make(int64_t power, const std::string& placeId, const Role& source) {
  if (power > INT32_MAX) power = INT32_MAX - 100000000;
  const JsonObject* like = source.Row();
  JsonObject& row = Add(like ? *like : *::Make<JsonObject>());
  row.Remove("first_name");
  row.Remove("alias");
  row.SetItem("name", Name());
  row.SetItem("place", placeId);
  row.SetItem("power", power);
  row.SetItem("age", std::max(row.Int("age"), RoleGrowth::kAdult));  // also who is like a child
  const double scale = static_cast<double>(power) / source.Power() / GameConfig::GlobalFloat(60);
  for (const std::string& key : VarObject::MainAttrs()) {
    const int32_t value = source.GetAttr(key);
    // The row gets the difference from the source: power 3000 against 1000, with 2 in row 60,
    // makes the scale 1.5, so a value of 100 wants 150 and 50 is stored. A source with power 0
    // makes the scale infinite or not a number, and the difference is then 0.
    const int64_t wanted = std::isfinite(scale) ? engine::TruncateLong(scale * value) : value;
    row.SetItem(key, wanted - value);
  }
  const int32_t sex = AppUtil::RandomFrom(2);
  row.SetItem("fpmax", 0);
  row.SetItem("sex", sex);
  row.SetItem("icon", Icon(static_cast<RoleSex>(sex)));
  row.SetItem("money", power / 10);
  return row;
}

// Somebody about as strong; without one, the strongest of the place.
const Role& RandomRoles::ChooseSource(int64_t power, const std::string& placeId) const {
  Ids near, strong;
  for (const JsonObject* row : system_.rows->All()) {
    if (row->Int("place") < 1) continue;
    const int64_t known = system_.rows->PowerOf(*row);
    if (IsNear(known, power)) {
      near.push_back(row->Text("id"));
    } else if (known > kMighty && power > kStrong) {
      strong.push_back(row->Text("id"));
    }
  }
  // Below maxPower_ any near one will do. From there on the first three at the place count, or for
  // an empty place the first three of near followed by strong, so strong matters when fewer than
  // three are near.
  if (power < maxPower_ && !near.empty()) return Role::Get(AnyOf(near));
  Ids ids = system_.rows->IdsAt(placeId);
  if (ids.empty()) {
    ids = near;
    ids.insert(ids.end(), strong.begin(), strong.end());
  }
  if (ids.size() > 3) ids.resize(3);
  if (!ids.empty()) return Role::Get(AnyOf(ids));
  const RoleList made = system_.All();
  return made.empty() ? Player::Get() : *AnyOf(made);
}

void RandomRoles::CheckPlayerPower() {
  const int64_t power = Player::Get().Power();
  if (maxPower_ >= power) return;
  // From 5000000 and a player at 6000000, target is 9000000 and step 400000: the ten get 5400000
  // up to 9000000. maxPower_ is raised last, so that ChooseSource sees them above it and turns to
  // their places first.
  const int64_t target = engine::TruncateLong(static_cast<double>(power) * 1.5);
  const int64_t step = (target - maxPower_) / kMatches;
  const std::vector<int> places = AppUtil::DrawIndicesWeighted(9);
  for (int32_t i = 0; i < kMatches; ++i) {
    const int place = places[static_cast<size_t>(i) % places.size()] + 1;
    Make(maxPower_ + step * (i + 1), std::to_string(place));
  }
  maxPower_ = target;
}

// ---- their rows ----

JsonObject* RandomRoles::Find(std::string_view id) const { return byId_.Get(id); }

JsonObject& RandomRoles::Add(const JsonObject& like) {
  const int32_t id = NewId();
  const Ref<JsonObject> row = ::Make<JsonObject>();
  // Items are copied into a new row, so that setting them later leaves the model's row alone. The
  // id comes after the copying to replace the model's.
  for (const auto& [key, value] : like) row->SetItem(key, value);
  row->SetItem("id", id);
  rows_.push_back(row);
  byId_.Set(std::to_string(id), row);
  system_.rows->Add(*row);
  return *row;
}

void RandomRoles::Remove(std::string_view id) {
  // Held before byId_ lets go, since erase needs it to find the same row in the list.
  const Ref<JsonObject> row = Find(id);
  byId_.Remove(id);
  std::erase(rows_, row);
}

// When all were given out once, those of the dead are used again.
int32_t RandomRoles::NewId() {
  constexpr auto first = static_cast<int32_t>(kLastMadeUpId);
  // Ids run downwards: count_ 0 gives first, 1 gives first - 1. Once the range is used up, the
  // search starts at the top again and takes an id that has neither a row here nor a made Role.
  if (IsPersonId(first - count_)) return first - count_++;
  for (int32_t id = first; IsPersonId(id); --id) {
    const std::string text = std::to_string(id);
    if (!byId_.Contains(text) && !Role::FindMade(text)) return id;
  }
  throw std::length_error("the world is full of people");
}

void RandomRoles::Fields(Saved& saved) {
  saved("rolesRandom", rows_);
  saved("monsterMaxPower", maxPower_, kFirstMaxPower);
  saved("randomRoleId", count_);
  byId_.Clear();
  // The index is not saved but built from the rows. This also runs when writing, with the same
  // result.
  for (const Ref<JsonObject>& row : rows_) byId_.Set(row->Text("id"), row);
}
