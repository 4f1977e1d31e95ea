/*
 * Holds the places that have been made, the ids of those that exist and the ids of those that are
 * gone, and takes them through founding, rounds, removal and loading. Found and Remove keep these
 * lists, the rows and the members in step. Most loops run over Made, a copy of the list, so a
 * place may be removed on the way. UpdateRound first brings every existing place to life, then
 * lets them grow and work, pausing between frames.
 */
#include "game/places/place_system.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/spare_time.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/ai/place_ai.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/places/place_rows.h"
#include "game/places/place_rules.h"
#include "game/places/place_self.h"
#include "game/places/place_visitors.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "game/world/force_places.h"
#include "game/world/force_system.h"

namespace {
const auto type = engine::Register<PlaceSystem, BaseScript>("PlaceSystem");
}  // namespace

PlaceSystem::PlaceSystem() : GameSystem("place"), rows(*this) {}
PlaceSystem::~PlaceSystem() = default;

// ---- which there are ----

Ids PlaceSystem::FirstIds() const {
  Ids ids;
  for (const JsonObject* row : rows->Classes()) {
    const std::string id = row->Text("id");
    // Founded places are left out here; Found adds them to ids_ itself.
    if (!PlaceRows::IsNew(id)) ids.push_back(id);
  }
  return ids;
}

// ids_ stays empty until a place is first founded or removed; until then the tables say which
// there are.
Ids PlaceSystem::PlaceIds() const { return ids_.empty() ? FirstIds() : ids_; }

bool PlaceSystem::IsGone(std::string_view id) const {
  return std::ranges::find(gone_, id) != gone_.end();
}

std::vector<Ref<Place>> PlaceSystem::Made() const {
  std::vector<Ref<Place>> places;
  for (const auto& [id, place] : places_) places.push_back(place);
  return places;
}

Ids PlaceSystem::HoldersOf(std::string_view thingId) const {
  Ids ids;
  for (const auto& [id, place] : places_) {
    if (place->self->GetRole().things->Count(thingId) > 0) ids.push_back(id);
  }
  for (const JsonObject* row : rows->All()) {
    const std::string id = row->Text("id");
    const auto lists = [&](const char* column) {
      return row->Text(column).find(thingId) != std::string::npos;
    };
    // Made places were judged by their real stock above. A place of the map keeps its row in the
    // table after its end, hence the look at IsGone.
    if (!places_.Contains(id) && !IsGone(id) &&
        (lists("skill") || lists("equip") || lists("item"))) {
      ids.push_back(id);
    }
  }
  return ids;
}

// ---- founding ----

void PlaceSystem::TryFound(Role& founder, int32_t x, int32_t y) {
  if (!founder.location->ClassId().empty()) return Screen::Tip(3792);
  const int32_t money = GameConfig::GlobalInt(151), fame = GameConfig::GlobalInt(152),
                stars = GameConfig::GlobalInt(195);
  // Captured by value, as it runs again when the name comes in, long after this function has
  // returned.
  const auto hasMeans = [=](const Role& role) {
    const bool can = AllPlaces().rows->CanMake() && role.money->Count() >= money &&
                     role.traits->Fame() >= fame && role.growth->Star() >= stars;
    if (!can) News::Bad(3793, {money, fame, stars}, 3789);
    return can;
  };
  if (!hasMeans(founder)) return;

  // The founder may be gone by the time the name is typed; a weak reference shows that.
  const Weak<Role> asker(&founder);
  Screen::AskText({.title = GameConfig::Text(3789),
                   .button = GameConfig::Text(3790),
                   .maxLength = 6,
                   .onText = [=](const std::string& name) {
                     if (name.empty() || !GameConfig::IsValidName(name)) return Screen::Tip(3791);
                     // Much can happen while a name is being thought of.
                     if (!asker || !asker->location->ClassId().empty() || !hasMeans(*asker)) return;
                     asker->money->Spend(money);
                     // Goes through AllPlaces, so the callback holds no pointer to this system.
                     const Place& place = AllPlaces().Found(*asker, name, x, y);
                     News::Good(3798, {place.Name()}, 3789);
                   }});
}

Place& PlaceSystem::Found(Role& founder, const std::string& name, int32_t x, int32_t y) {
  JsonObject& row = rows->Make();
  row.SetItem("x", x);
  row.SetItem("y", y);
  Place& place = Place::Get(row.Text("id"));
  // Writes out the list from the tables before adding to it; otherwise the new id would stand
  // alone and PlaceIds would no longer name the others.
  ids_ = PlaceIds();
  ids_.push_back(place.tid);
  PlaceMember& member = place.members->Add(founder, PlaceMemberType::Leader);
  member.SetPay(member.RollPay());
  place.SetConfigName(name);
  // Comes last, so that listeners find the place with its leader and its name.
  AppUtil::EmitEvent("place_add", {&place});
  return place;
}

void PlaceSystem::Remove(Place& place) {
  // Keeps the place alive until the end, also after places_ has let go of it.
  const Ref<Place> self(&place);
  const std::string id = place.tid;
  if (IsGone(id)) return;
  ids_ = PlaceIds();
  std::erase(ids_, id);
  // Marked as gone before the steps below, so a second call for the same place in the middle of
  // them returns at once.
  gone_.push_back(id);
  if (Force* force = Force::Of(place)) force->places->Leave(place);  // and gives up its people
  for (Role* role : place.prison->Roles()) place.prison->Remove(*role);
  for (Role* role : place.members->Roles()) place.members->Remove(*role);
  AppUtil::EmitEvent("place_remove", {&place});
  places_.Remove(id);
  // The row goes last, as the steps above may still ask for it. For a place of the map this finds
  // nothing, and gone_ alone tells of its end.
  rows->Remove(id);
}

void PlaceSystem::OnRoleRemove(Role& role) {
  for (const Ref<Place>& place : Made()) {
    place->visitors->Remove(role);
    place->prison->Remove(role);
    if (place->commands->EditTeam() == role.tid) place->commands->SetEditTeam("");
    if (place->members->Has(role)) place->members->Leave(role);
  }
}

// ---- a round ----

void PlaceSystem::CarryOutPlans() {
  const News::Page page;
  for (const Ref<Place>& place : Made()) {
    engine::Guarded("the plan of place " + place->tid, [&place] {
      if (Player::Heads(*place)) place->ai->UpdateRound();
    });
  }
}

void PlaceSystem::Grow() {
  const int64_t total = AllForces().People();
  const int64_t room = PlaceRules::PeopleMax() - total;
  // A total of 0 would also be divided by below.
  if (total < 1 || room < 1) return;
  // Fixed once for the whole world and never more than the room left.
  const int64_t growth =
      std::min(room, engine::TruncateLong(PlaceRules::PeopleGrowth() * static_cast<float>(total)));
  for (const Ref<Place>& place : Made()) {
    const int64_t people = place->people->Count();
    // Each place gets its share by size: with 1000 people in all and a growth of 50, a place of
    // 200 gains 200 * 50 / 1000 = 10. Fractions are dropped.
    place->people->SetCount(engine::Saturate(people + growth * people / total));
  }
}

Task<> PlaceSystem::UpdateRound() {
  constexpr size_t kPerFrame = 5;
  const News::Page page;
  // Must come before Grow and Made, which see only places that have been made.
  for (const std::string& id : PlaceIds()) Place::Find(id);  // all of them live
  Grow();
  // These references keep each place alive across the pauses below, even if it is removed in one
  // of them.
  const std::vector<Ref<Place>> places = Made();
  for (size_t i = 0; i < places.size() && Started(); ++i) {
    try {
      places[i]->UpdateRound();
    } catch (const std::exception&) {
      // One place that fails is logged, and the others still get their round.
      Log::CurrentException("the round of place " + places[i]->tid);
    }
    ReportProgress(static_cast<float>(i + 1) / static_cast<float>(places.size()));
    // Pauses after the places at 5, 10 and so on, so six go before the first pause and five before
    // each later one.
    if (i > 0 && i % kPerFrame == 0) co_await engine::SpareTime();
  }
  AppUtil::DumpWatches(nullptr, true, true);
}

void PlaceSystem::OnNextRound() {
  for (const Ref<Place>& place : Made()) place->members->TellOfRound();
}

// ---- the save ----

// Places that the tables no longer have: who stood there goes home, and the player's team anywhere.
void PlaceSystem::DropLost() {
  for (const Ref<Place>& place : Made()) {
    if (!rows->Find(place->tid)) Remove(*place);
  }
  // Asked after the removals, so nobody is sent to a place that was just dropped.
  const Ids left = PlaceIds();
  for (Role* role : AllRoles().All()) {
    const std::string pos = role->location->PosId();
    // A position that is no number above 0 names no place and is left as it is.
    if (ValueConvert::ToInt(pos) < 1 || rows->Find(pos)) continue;
    role->location->SetPos(Player::InTeam(*role) && !left.empty() ? left.front() : "");
  }
}

void PlaceSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("places", places_);
  saved("rm", gone_);
  saved("ids", ids_);
}

void PlaceSystem::AfterLoad() {
  for (const Ref<Place>& place : Made()) place->members->DropGone();  // a lost place looks for them
  DropLost();
  // Asked for again, since DropLost may have removed some of them.
  for (const Ref<Place>& place : Made()) {
    place->self->AfterLoad();
    place->commands->DropEditTeam();
  }
}
