/*
 * Reads the list of buildings on offer from one configured text and answers what each would cost
 * and whether a place can take it. A plan keeps just an id and a limit; name, price, land and kind
 * are looked up in the row on demand. FitsInto and IsAllowedIn are to be asked before Build, which
 * adds the building without checking land, limit or money.
 */
#include "game/buildings/construction.h"

#include "engine/core/text.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/buildings/building.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"

std::vector<BuildingPlan> BuildingPlan::All() {
  constexpr int kOffers = 146;  // row of the table "global"
  std::vector<BuildingPlan> plans;
  for (const std::string& entry : engine::text::Split(GameConfig::GlobalText(kOffers), ';')) {
    BuildingPlan plan(entry);
    // Entries without a row are dropped here, which is why Type and Price can use the row
    // unchecked.
    if (plan.Row()) plans.push_back(std::move(plan));
  }
  return plans;
}

BuildingPlan::BuildingPlan(const std::string& entry) {
  const std::vector<std::string> fields = engine::text::Split(entry, '-');
  id_ = fields.front();
  if (fields.size() > 1) most_ = ValueConvert::ToInt(fields[1]);
}

const JsonObject* BuildingPlan::Row() const { return ThingId::Row(id_); }
std::string BuildingPlan::Name() const { return ThingId::Name(id_); }
std::string BuildingPlan::Desc() const { return ConfigText::Desc(Row()); }
BuildingType BuildingPlan::Type() const { return static_cast<BuildingType>(Row()->Int("param0")); }
int32_t BuildingPlan::Price() const { return Row()->Int("price"); }
int32_t BuildingPlan::Land() const { return Building::LandPerUnit(Row()); }

bool BuildingPlan::FitsInto(const Place& place) const {
  // The sum is made in 64 bits so that it can't overflow. An exact fit counts: 10 more on 40 used
  // of 50.
  return int64_t{Land()} + place.land->UsedLand() <= place.land->Land();
}

bool BuildingPlan::IsAllowedIn(const Place& place) const {
  // With a limit of 1, the first passes at a count of 0 and the second is refused.
  return most_ < 1 || place.self->GetRole().things->Count(id_) < most_;
}

Ref<Thing> BuildingPlan::Build(Place& place) const {
  return place.self->GetRole().things->Add(id_);
}
