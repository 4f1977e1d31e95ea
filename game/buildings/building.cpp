/*
 * Picks the class for a kind of building and gives the kinds their common round. OnRound finds the
 * place through the owner, asks WorksAt whether this kind is active there, and then hands the
 * place to Work, which the derived classes fill in. Without an owner, or with one that stands for
 * no place, a round does nothing.
 */
#include "game/buildings/building.h"

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/buildings/house.h"
#include "game/buildings/place_shop.h"
#include "game/buildings/study_hall.h"
#include "game/buildings/training_ground.h"
#include "game/buildings/workshop.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/roles/role.h"

Ref<Building> Building::MakeFor(const JsonObject* row) {
  // Without a row the kind is Center, which leaves the switch and becomes a plain Building.
  switch (row ? static_cast<BuildingType>(row->Int("param0")) : BuildingType::Center) {
    case BuildingType::House:
      return Make<House>();
    case BuildingType::Train:
      return Make<TrainingGround>();
    case BuildingType::Study:
      return Make<StudyHall>();
    case BuildingType::Item:
    case BuildingType::Equip:
      return Make<Workshop>();
    case BuildingType::Shop:
      return Make<PlaceShop>();
    case BuildingType::Center:
      break;
  }
  return Make<Building>();
}

int32_t Building::TotalN() const {
  // With n at 20, param5 at 5 and three buildings this gives 75.
  const int32_t each = GetAttrOr("n", 0) + RowInt("param5");
  return engine::Saturate(int64_t{Count()} * each);
}

int32_t Building::LandPerUnit(const JsonObject* row) { return row ? row->Int("param4") : 0; }
int32_t Building::Land() const { return engine::Saturate(int64_t{LandPerUnit(Row())} * Count()); }

void Building::SetPeople(int32_t people) {
  // An unchanged number sends no event, so listeners hear of real changes alone.
  if (people == people_) return;
  people_ = people;
  AppUtil::EmitEvent("building_people", {this});
}

bool Building::WorksAt(const Place& place, BuildingType type) {
  const PlaceMember* head = place.members->FindLeader();
  // A place without a leader keeps its Center working and nothing else.
  return type == BuildingType::Center || (head && head->GetRole().IsPlayer());
}

bool Building::IsAtWork() const {
  const Place* place = FindOwner() ? Place::OfSelf(*FindOwner()) : nullptr;
  return place && WorksAt(*place, Type());
}

void Building::OnRound() {
  if (!IsAtWork()) return;
  // The owner can be dereferenced here because IsAtWork has already found one.
  if (Place* place = Place::OfSelf(*FindOwner())) Work(*place);
}

void Building::Fields(Saved& saved) {
  UpgradableThing::Fields(saved);
  saved("param3", param3_);
  saved("people", people_);
  saved("money", money_);
  saved("mind", mind_);
}
