/*
 * Fills the lists in which the player chooses or looks through places and forces. Both build on
 * VMRoleSelect: the static functions open a window with a parameter, the defaults name the
 * columns, and each cell asks once for its text and once for its sort key. Figures for both come
 * from the same NumberOf(), so a column is sorted by the numbers it shows. Where the place or
 * force behind a figure is not found, the cell is empty and sorts as 0.
 */
#include "ui/screens/places/vm_place_select.h"

#include "engine/core/register.h"
#include "game/battle/siege.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "game/world/force_system.h"
#include "ui/screens/game_helper.h"

static const auto placeType = engine::Register<VMPlaceSelect, VMRoleSelect>("VMPlaceSelect");
static const auto forceType = engine::Register<VMForceSelect, VMRoleSelect>("VMForceSelect");

namespace {

constexpr int kNobody = 3209;

// Allies are marked: it costs fame to attack them.
std::string HolderOf(const Place& place) {
  constexpr int kAlly = 86001;
  const Force *holder = Force::Of(place), *ours = Player::FindForce();
  if (!holder) return BaseScript::S(kNobody);
  // A player without a force sees no marks, and his own places are not marked either, because the
  // holder must be another force.
  const bool isAlly = ours && ours != holder && place.land->FameLost(*ours) > 0;
  return isAlly ? BaseScript::F(kAlly, {holder->Name()}) : holder->Name();
}

// Numbers; "power" is what an attacker would meet, as the place's own window says.
int64_t NumberOf(Place& place, const std::string& field) {
  if (field != "power") return place.GetAttr(field);
  // For the player's own place no attacker is given, since he would not march against himself. For
  // other places the defence is reckoned with him as the attacker.
  return Siege::DefendingPower(place, Player::Has(place) ? nullptr : &Player::Get());
}

// These columns are sorted as text, all others as numbers. A new column with words has to be added
// here, or its sort key would be sought through NumberOf().
bool IsText(const std::string& field) {
  return field == "name" || field == "leader" || field == "force_name";
}

}  // namespace

// ---- places ----

void VMPlaceSelect::ShowPlace(Param param) { Show(std::move(param), "UIPlaceSelect"); }

// This list is for looking only: a click opens the window of the place instead of handing back a
// choice.
void VMPlaceSelect::Browse(Ids ids) {
  ShowPlace({.ids = std::move(ids),
             .fields = {"force_name", "power"},
             .maxSel = 1,
             .onClick = [](const SelectRow& row) { GameHelper::ShowPlace(row.tid); }});
}

void VMPlaceSelect::OnViewShow(const Value& param) {
  VMRoleSelect::OnViewShow(param);
  Set("Name0", S(5115));
}

VMRoleSelect::Defaults VMPlaceSelect::DefaultParam() const {
  return {{"force_name", "leader", "soldier", "member", "durable"}, 1};
}

std::string VMPlaceSelect::GetFieldValue(const std::string& id, const std::string& field) const {
  // The name is answered before Place::Find(), so it does not depend on the place being found.
  if (field == "name") return Place::NameOf(id);
  Place* place = Place::Find(id);
  if (!place) return "";
  if (field == "force_name") return HolderOf(*place);
  if (field == "leader") {
    const PlaceMember* leader = place->members->FindLeader();
    // A place without a leader shows the same word as a place that nobody holds.
    return leader ? Role::NameOf(leader->RoleId()) : S(kNobody);
  }
  return GameText::BigNumber(NumberOf(*place, field));
}

VMRoleSelect::SortKey VMPlaceSelect::GetFieldValueSort(const std::string& id,
                                                       const std::string& field) const {
  // Numbers are not sorted by their shown text, in which 10 would come before 9, but by the value
  // itself.
  if (IsText(field)) return {.text = GetFieldValue(id, field)};
  Place* place = Place::Find(id);
  return {.number = place ? NumberOf(*place, field) : 0};
}

// ---- forces ----

void VMForceSelect::ShowForce(Param param) {
  // An empty list of ids stands for all forces. A caller who has found none to offer must not call
  // this, or he would get every one.
  if (param.ids.empty()) param.ids = AllForces().ForceIds();
  Show(std::move(param), "UIForceSelect");
}

void VMForceSelect::Browse() {
  ShowForce({.maxSel = 1, .onClick = [](const SelectRow& row) { GameHelper::ShowForce(row.tid); }});
}

void VMForceSelect::OnViewShow(const Value& param) {
  VMRoleSelect::OnViewShow(param);
  Set("Name0", S(5150));
}

VMRoleSelect::Defaults VMForceSelect::DefaultParam() const {
  // The type of the list decides the columns: one set for money and food, the other for a general
  // comparison.
  if (Type() == kIncome) return {{"moneyAdd", "moneySub", "food", "foodAdd", "foodSub"}, 1};
  return {{"feel", "fame", "place", "soldier", "member"}, 1};
}

std::string VMForceSelect::GetFieldValue(const std::string& id, const std::string& field) const {
  const Force* force = Force::Find(id);
  if (!force) return "";
  if (field == "name") return force->Name();
  if (field == "leader") {
    const Role* leader = force->FindLeader();
    return leader ? leader->Name() : S(kNobody);
  }
  return GameText::BigNumber(NumberOf(*force, field));
}

// Whoever is chosen deals with the player's lord, not with him.
int32_t VMForceSelect::NumberOf(const Force& force, const std::string& field) const {
  const Force* ours = Player::FindForce();
  const Role *lord = force.FindLeader(), *lordOfOurs = ours ? ours->FindLeader() : nullptr;
  // The feeling between the lords is used only while choosing and only if both forces have one.
  // Otherwise "feel" is read from the force like any other attribute.
  const bool isAmongLords = field == "feel" && Choosing() && lord && lordOfOurs;
  return isAmongLords ? Relations().Feel(*lord, *lordOfOurs) : force.GetAttr(field);
}

VMRoleSelect::SortKey VMForceSelect::GetFieldValueSort(const std::string& id,
                                                       const std::string& field) const {
  // The text key is the very text of the cell, so the leaderless forces stand together under their
  // common word.
  if (IsText(field)) return {.text = GetFieldValue(id, field)};
  const Force* force = Force::Find(id);
  return {.number = force ? NumberOf(*force, field) : 0};
}
