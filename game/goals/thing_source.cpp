/*
 * Tells where a thing can be got, and leads the player there. GetSources picks the row of
 * "thing_get" that fits the thing best and makes a ThingSource of each usable pair of columns,
 * with param as the table has it. FillDesc then replaces param, for the kinds that depend on the
 * state of the world, by those who have the thing now. GetSourceNames turns such ids into names,
 * and GetOpenTarget turns a source into a window or a search for a person; without FillDesc both
 * work with what the table says.
 */
#include "game/goals/thing_source.h"

#include <algorithm>
#include <map>

#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "game/buildings/place_shop.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/places/place_system.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/things/find_person.h"
#include "game/things/shop_goods.h"
#include "game/things/thing.h"
#include "game/things/thing_id.h"

namespace {

using Kind = ThingSourceKind;

constexpr int32_t kNobodyHasIt = 4076;

const std::map<Kind, int32_t> kNames{
    {Kind::FightAppoint, 4074}, {Kind::FightMap, 3531}, {Kind::FightLevelClass, 4104},
    {Kind::Shop, 2060},         {Kind::ShopRole, 4075}, {Kind::ShopClass, 4188},
    {Kind::ShopDiam, 5396},     {Kind::RolePlay, 4077}, {Kind::RoleGive, 4105},
    {Kind::RoleMakeLove, 4174}, {Kind::TaskMain, 4078}, {Kind::TaskBranch, 4079},
    {Kind::Event, 3242},
};

// The table writes "0" for no ids at all, so it counts as empty.
bool IsNone(const std::string& ids) { return ids.empty() || ids == "0"; }

// Tests row and not param, because FillDesc overwrites param: so it can be called again later and
// still asks the world. A FightAppoint whose row names people keeps them.
bool AsksPeople(const ThingSource& source) {
  return source.kind == Kind::ShopRole || source.kind == Kind::RolePlay ||
         source.kind == Kind::RoleMakeLove ||
         (source.kind == Kind::FightAppoint && source.row == "0");
}

// Its own row, one that names it among others, or that of its kind.
const JsonObject* FindRow(const Thing& thing) {
  const JsonObject& table = *App::Config()->GetJson("thing_get");
  std::map<std::string, const JsonObject*> rows;
  const JsonObject* shared = nullptr;
  for (const auto& [id, value] : table) {
    const JsonObject* row = value.As<JsonObject>();
    const std::string key = row ? row->Text("tid") : "";
    // A key with a leading '-' stands for a whole kind of things, so it is kept out of the search
    // by name.
    const bool isNamed = !key.starts_with('-') && key.find(thing.tid) != std::string::npos;
    if (isNamed && !shared) shared = row;
    // Of several rows with the same key the first one stays, as emplace doesn't replace.
    rows.emplace(key, row);
  }
  if (const auto own = rows.find(thing.tid); own != rows.end()) return own->second;
  if (shared) return shared;
  // From the narrowest key to the widest, so that a row for the exact sub-kind wins over a general
  // one. The table has these keys negated: a key of 1203 is looked up as "-1203".
  for (const int32_t kind : {ThingId::MakeKindKey(thing.Kind(), thing.SubKind()),
                             ThingId::MakeKindKey(thing.Kind(), thing.SubKind(), 9),
                             ThingId::MakeKindKey(thing.Kind(), 9)}) {
    if (const auto found = rows.find(std::to_string(-kind)); found != rows.end()) {
      return found->second;
    }
  }
  return nullptr;
}

bool IsInShop(std::string_view id) {
  for (const auto& [key, value] : *App::Config()->GetJson("shop")) {
    const JsonObject* row = value.As<JsonObject>();
    if (row && row->Text("tid") == id) return true;
  }
  return false;
}

// Buildings that are no shops give null in the cast and are passed over. Goods of another kind
// than Sell don't count, even if they are the same thing.
bool IsOnOffer(const Place& place, std::string_view id) {
  return std::ranges::any_of(place.self->Buildings(), [id](Building* building) {
    auto* shop = dynamic_cast<PlaceShop*>(building);
    return shop && std::ranges::any_of(shop->Goods(), [id](const Ref<ShopGoods>& goods) {
             return goods->kind == ShopGoodsKind::Sell && PlaceShop::ThingIdOf(*goods) == id;
           });
  });
}

}  // namespace

// ---- one source ----

void ThingSource::FillDesc() {
  if (AsksPeople(*this)) param = FindThingRoles(thingId);
  if (kind == Kind::ShopClass) param = FindThingPlaces(thingId);
}

std::string ThingSource::FindThingRoles(std::string_view thingId) {
  return engine::text::Join(AllRoles().rows->HoldersOf(thingId), ";");
}

// Where the player himself can buy it today comes first.
std::string ThingSource::FindThingPlaces(std::string_view thingId) {
  Ids ids = AllPlaces().HoldersOf(thingId);
  for (const std::string& id : Ids(AllPlaces().PlaceIds())) {
    const Place* place = Place::Find(id);
    if (!place || !Player::Heads(*place) || !IsOnOffer(*place, thingId)) continue;
    // Erased before it is put in front, so that no place is listed twice; a place that HoldersOf
    // left out is added here. Later finds go before earlier ones: from "a;b;c", with b and then c
    // on offer, comes "b;a;c" and at last "c;b;a".
    std::erase(ids, id);
    ids.insert(ids.begin(), id);
  }
  return engine::text::Join(ids, ";");
}

// ---- all of them ----

std::vector<ThingSource> ThingSourceIndex::GetSources(const Thing& thing) {
  std::vector<ThingSource> sources;
  const JsonObject* row = FindRow(thing);
  // Columns are numbered from 1 without a gap: with param1 and param3 but no param2, only the
  // first is read. Without a row the list stays empty.
  for (int n = 1; row && row->ContainsKey("param" + std::to_string(n)); ++n) {
    const auto kind = static_cast<Kind>(row->Int("type" + std::to_string(n)));
    const std::string param = row->Text("param" + std::to_string(n));
    // Skips this pair only; the ones after it are still read. A Shop source counts only if the
    // table "shop" has the thing.
    if (kind == Kind::None || (kind == Kind::Shop && !IsInShop(thing.tid))) continue;
    // The same text goes into row and param: row stays as it is, param may be filled anew.
    sources.push_back({thing.tid, kind, param, param});
  }
  return sources;
}

std::string ThingSourceIndex::GetKindText(ThingSourceKind kind) {
  const auto name = kNames.find(kind);
  return name == kNames.end() ? "" : GameConfig::Text(name->second);
}

std::string ThingSourceIndex::GetSourceNames(ThingSourceKind kind, const std::string& ids) {
  // These kinds have ids of roles in param, ShopClass has ids of places. For the others there are
  // no names to show.
  const bool isPeople = kind == Kind::FightAppoint || kind == Kind::ShopRole ||
                        kind == Kind::RolePlay || kind == Kind::RoleMakeLove;
  if (IsNone(ids) || (!isPeople && kind != Kind::ShopClass)) return "";
  std::vector<std::string> names;
  for (const std::string& id : engine::text::Split(ids, ';')) {
    names.push_back(isPeople ? Role::NameOf(id) : Place::NameOf(id));
  }
  return GameText::List(names);
}

std::pair<std::string, std::string> ThingSourceIndex::GetOpenTarget(const ThingSource& source) {
  // The first id of the list: "1001;1002" gives "1001". Without a ';' find returns npos, and
  // substr takes the whole text.
  const std::string first =
      IsNone(source.param) ? "" : source.param.substr(0, source.param.find(';'));
  const Place* place = Game().FindPlace();
  switch (source.kind) {
    case Kind::FightMap:
      return {"UIMapLevel", "0"};
    case Kind::FightLevelClass:
      if (!place || place->Levels().empty()) return {};
      return {"UIPlaceLevel", place->tid};
    case Kind::Shop:
      return {"UIShop", ""};
    case Kind::ShopClass:
      // Unlike the kinds that ask for people, this one still opens its window after the tip, with
      // an empty id.
      if (first.empty()) Screen::Tip(kNobodyHasIt);
      return {"UIPlace", first};
    case Kind::ShopDiam:
      return {"UIShopDiam", first};
    case Kind::TaskMain:
      return {"UITask", "0"};
    case Kind::TaskBranch:
      return {"UITask", "1"};
    case Kind::FightAppoint:
    case Kind::Event:
      // Without a name it leads to the main window; with one, the break goes on to the search
      // below.
      if (first.empty()) return {"UIGame", "0"};
      break;
    case Kind::ShopRole:
    case Kind::RolePlay:
    case Kind::RoleMakeLove:
      if (!first.empty()) break;
      Screen::Tip(kNobodyHasIt);
      return {};
    default:
      return {};
  }
  // Only the cases that break come here, and each has made sure that first isn't empty. The empty
  // pair tells the caller to open no window.
  FindPerson::Seek(Player::Get(), first, GameConfig::Text(3181));
  return {};
}
