/*
 * Answers where somebody is from up to three sources: a position set for it, else the place it
 * belongs to, else its config row.
 */
#include "game/roles/role_location.h"

#include "framework/data/game_config.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/roles/role.h"

std::string RoleLocation::PosId() const {
  if (!pos_.empty()) return pos_;
  if (!classId_.empty()) return classId_;
  const JsonObject* row = role_.Row();
  if (!row) return {};
  return row->Int("place") > 0 ? row->Text("place") : row->Text("home");
}

void RoleLocation::SetPos(std::string_view placeId) {
  // While pos_ is empty, the place where it is anyway is not stored, so it goes on following
  // classId_.
  if (PosId() != placeId) pos_ = placeId;
}
void RoleLocation::SetPos(const Place& place) { SetPos(place.tid); }

void RoleLocation::SetClassId(std::string_view placeId) {
  // Must come before classId_ is overwritten: the old place becomes the position, so leaving moves
  // nobody.
  if (placeId.empty() && pos_.empty()) pos_ = classId_;
  classId_ = placeId;
}

float RoleLocation::TravelSpeed() const {
  return static_cast<float>(role_.GetAttr("speed")) / 100 * GameConfig::GlobalFloat(317);
}

void RoleLocation::Fields(Saved& saved) {
  const std::string home = saved.row.Text("place");
  saved("classId", classId_, Place::IsClassId(home) ? home : "");
  saved("pos", pos_, saved.row.Text("home"));
  saved("prison", prison_);
}
