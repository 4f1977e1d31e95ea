// Where somebody belongs, where it is now, and who holds it prisoner.
#pragma once

#include <string>

#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;
class Role;

class RoleLocation : public Part {
 public:
  explicit RoleLocation(Role& role) : role_(role) {}

  const std::string& ClassId() const { return classId_; }  // empty: belongs nowhere
  std::string PosId() const;                               // where it belongs, unless it is away
  void SetPos(std::string_view placeId);
  void SetPos(const Place& place);

  bool IsInPrison() const { return !prison_.empty(); }
  const std::string& PrisonId() const { return prison_; }

  float TravelSpeed() const;

  void Fields(Saved& saved) override;

 private:
  friend class PlaceMembers;  // who belongs to a place stands in its list too
  friend class PlacePrison;
  friend class PlaceSelf;

  void SetClassId(std::string_view placeId);  // who leaves stays where it is
  void SetPrison(std::string_view placeId) { prison_ = placeId; }

  std::string classId_, pos_, prison_;

  // not saved
  Role& role_;
};
