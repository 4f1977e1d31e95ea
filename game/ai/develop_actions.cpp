/*
 * Picks which of a place's people work on it in a round, and pays for them. DevelopAction holds
 * the common course: its subclasses supply the gap, the rate, the attribute and the call on the
 * land, while it chooses the people, applies their work and then pays by the head. Conscription
 * pays by the soldier instead, and drill takes everybody whose morale isn't full.
 */
#include "game/ai/develop_actions.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_rules.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_traits.h"

namespace {
constexpr float kMargin = 1.05f;  // their luck varies
constexpr int32_t kMostPeople = 5;
}  // namespace

bool DevelopAction::CheckCondition() {
  // An action that isn't paid before gets through without money, but not without a gap or people.
  return Gap() > 0 && (!IsPaidBefore() || CanAfford()) && HasMembers();
}

void DevelopAction::Execute() {
  // Points of the attribute that close the gap: a gap of 100 at a rate of 0.5 needs 100 / 0.525,
  // rounded up to 191.
  const int32_t need = engine::Ceil(static_cast<float>(Gap()) / (Rate() * kMargin));
  const RoleList roles = Best(Key(), std::min(need, AffordableCount()), kMostPeople);
  if (roles.empty()) return;
  Apply(roles);
  PayCost(static_cast<int32_t>(roles.size()));
}

int32_t PatrolAction::Gap() const { return PlaceRules::SupportMax() - place->land->Support(); }
float PatrolAction::Rate() const { return PlaceRules::PatrolRate(); }
void PatrolAction::Apply(const RoleList& roles) const { place->land->Patrol(roles); }

int32_t CommerceAction::Gap() const { return place->land->MoneySpeedMax() - place->land->MoneyS(); }
float CommerceAction::Rate() const { return PlaceRules::CommerceRate(); }
void CommerceAction::Apply(const RoleList& roles) const { place->land->Commerce(roles); }

int32_t FarmAction::Gap() const { return place->land->FoodSpeedMax() - place->land->FoodS(); }
float FarmAction::Rate() const { return PlaceRules::FarmRate(); }
void FarmAction::Apply(const RoleList& roles) const { place->land->Farm(roles); }

int32_t BuildAction::Gap() const { return place->land->DurableMax() - place->land->Durable(); }
float BuildAction::Rate() const { return PlaceRules::BuildRate(); }
void BuildAction::Apply(const RoleList& roles) const { place->land->Build(roles); }

// ---- soldiers ----

float ConscriptAction::CostPerRole() const { return PlaceRules::ConscriptCost(); }

bool ConscriptAction::CheckCondition() { return place->people->Server() > 0 && HasMembers(); }

void ConscriptAction::Execute() {
  const int32_t servants = place->people->Server();
  const float perPoint = PlaceRules::ConscriptRate() * kMargin;
  const RoleList roles =
      Best("cmd", engine::Ceil(static_cast<float>(servants) / perPoint), kMostPeople);
  if (roles.empty()) return;
  int64_t command = 0;
  for (const Role* role : roles) command += role->traits->Cmd();
  // The smallest limit counts. At 2.1 soldiers a point, 100 points raise 210; with 500 servants
  // and money for 180 it is 180. The max keeps a negative count from asking for negative soldiers.
  const int32_t soldiers =
      std::min({servants, engine::Truncate(perPoint * static_cast<float>(command)),
                std::max(AffordableCount(), 0)});
  place->land->Conscript(roles, soldiers);
  PayCost(soldiers);
}

// ---- drill ----

RoleList TrainAction::Tired() const {
  RoleList roles = Roles();
  std::erase_if(roles,
                [](const Role* role) { return role->body->Morale() >= RoleBody::MoraleMax(); });
  // Stable, so people of equal morale keep the order of Roles().
  std::ranges::stable_sort(roles, {}, [](const Role* role) { return role->body->Morale(); });
  return roles;
}

bool TrainAction::CheckCondition() { return !Tired().empty(); }
void TrainAction::Execute() { PlaceLand::Train(Tired()); }
