/*
 * Keeps the standing of one person in one place: rank, merit, pay and followers. His rank is
 * handled as one number, the position key, from which the place's positions derive title, pay and
 * the people he may have. Setters for rank and merit send an event only when something changes. He
 * is saved by the id of his role; the pointers to role and place are restored after a load.
 */
#include "game/places/place_member.h"

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "game/ai/place_ai.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_land.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_positions.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/world/force.h"
#include "game/world/force_positions.h"

PlaceMember::PlaceMember(Place& place, Role& role, PlaceMemberType type)
    : roleId_(role.tid), type_(type), place_(&place), role_(&role) {}

Role& PlaceMember::GetRole() const {
  // After a load there is only the id, and the weak reference may have lost its role. Either way
  // it is looked up again and kept.
  if (!role_) role_ = &Role::Get(roleId_);
  return *role_;
}

// Goes by where he stands now, not by where he belongs.
bool PlaceMember::IsAtPlace() const { return GetRole().location->PosId() == place_->tid; }

// ---- his rank ----

void PlaceMember::SetType(PlaceMemberType type) {
  if (type == type_) return;
  type_ = type;
  AppUtil::EmitEvent("place_member_type", {this});
}

void PlaceMember::SetTypeValue(int32_t value) {
  if (value == typeValue_) return;
  typeValue_ = value;
  AppUtil::EmitEvent("place_member_type_value", {this});
}

void PlaceMember::SetPositionKey(int32_t key) {
  // Has to be asked before the rank changes. It is false only for the player in a place that he
  // doesn't head yet, so the last line acts just when this change puts him at its head.
  const bool isHis = roleId_ != kPlayerId || Player::Heads(*place_);
  // 203 becomes type 2 with value 3, the reverse of PositionKey.
  SetType(static_cast<PlaceMemberType>(key / 100));
  SetTypeValue(key % 100);
  if (!isHis && Player::Heads(*place_)) place_->ai->EndWar();  // that of his lord
}

int32_t PlaceMember::PosIndex() const { return place_->positions->IndexOf(PositionKey()); }
int32_t PlaceMember::ForcePosition() const { return ForcePositions::Of(GetRole()); }

std::string PlaceMember::Title() const {
  // Only offices that come after kLeader hide the post, and not for the head of the place, who is
  // named after his chair.
  const int32_t office = ForcePosition();
  const bool isGiven =
      !IsLeader() && office > ForcePositions::kLeader && office != ForcePositions::kNone;
  return isGiven ? ForcePositions::NameOf(office) : place_->positions->Name(*this);
}

std::string PlaceMember::TitleOf(const Role& role) {
  const Place* home = Place::Of(role);
  const PlaceMember* member = home ? home->members->Find(role) : nullptr;
  // A lord is a lodger until he has made a name for himself; but not under his own roof.
  const bool hasName = Force::IsLeader(role) && ForcePositions::Of(role) < ForcePositions::kLeader;
  return member && !hasName ? member->Title() : ForcePositions::NameOf(role);
}

// ---- merit and pay ----

void PlaceMember::SetContri(int32_t contri) {
  if (contri == contri_) return;
  contri_ = contri;
  AppUtil::EmitEvent("place_member_contri", {this});
}

void PlaceMember::AddContri(int32_t amount) {
  // Amounts of 0 or less do nothing, so this can't be used to take merit away. The sum is formed
  // in 64 bits and capped instead of wrapping round.
  if (amount > 0) SetContri(engine::Saturate(int64_t{contri_} + amount));
}

void PlaceMember::SpendContri(int32_t amount) {
  // May lead into debt: 100 less 150 leaves -50.
  if (amount > 0) SetContri(engine::Saturate(int64_t{contri_} - amount));
}

int32_t PlaceMember::PayDue() const {
  return place_->positions->Pay(PositionKey(), GetRole().Power());
}

int32_t PlaceMember::RollPay() const {
  // A factor from 0.9 to 1.1: 1000 due gives 900 to 1100. It is thrown anew at each call, so a
  // result that is to last must be stored with SetPay.
  return engine::Truncate((0.9f + AppUtil::RandomFromF(0.2f)) * static_cast<float>(PayDue()));
}

int32_t PlaceMember::HouseValue() const {
  return place_->positions->MemberValue(*this, place_->land->HouseRate());
}

// ---- his people ----

int32_t PlaceMember::CommandPeople() const {
  // The head isn't bound by a position's limit, only by how many people the place has.
  return IsLeader() ? place_->people->Count()
                    : place_->positions->People(PositionKey(), GetRole().Power());
}

int64_t PlaceMember::Power() const {
  // A follower counts as much as the role that stands for the place: 500 of his own and 20 people
  // at 30 make 1100. Widened first, so the product can't overflow.
  return int64_t{GetRole().Power()} + int64_t{people_} * place_->self->GetRole().Power();
}

void PlaceMember::Fields(Saved& saved) {
  // place_ isn't among these: PlaceMembers::Fields sets it.
  saved("tid", roleId_);
  saved("type", type_);
  saved("typeValue", typeValue_);
  saved("contri", contri_);
  saved("pay", pay_);
  saved("mindR", mindR_);
  saved("mindS", mindS_);
  saved("mindT", mindT_);
  saved("mindL", mindL_);
  saved("level", level_);
  saved("people", people_);
  saved("hasStoodUp", hasStoodUp_);
}
