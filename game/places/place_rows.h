// Places as their rows tell of them: those of the map, which may not be made yet, and the rows of
// those that were founded in this game. Questions by id are answered without making a place.
#pragma once

#include <vector>

#include "framework/data/json.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;
class PlaceSystem;
class Role;

class PlaceRows : public Part {
 public:
  explicit PlaceRows(PlaceSystem& system) : system_(system) {}

  static bool IsNew(std::string_view id);  // founded in this game

  JsonObject* Find(std::string_view id) const;  // null: there is none
  std::vector<JsonObject*> All() const;         // sects of the map, and all that were founded
  std::vector<JsonObject*> Classes() const;     // sects alone
  std::vector<std::vector<std::string>> ClassLevels() const;  // their dungeon levels

  int32_t Value(std::string_view id, std::string_view key) const;
  int32_t Soldier(std::string_view id) const { return Value(id, "soldier"); }
  int32_t Support(std::string_view id) const { return Value(id, "support"); }
  int32_t Server(std::string_view id) const { return Value(id, "server"); }
  int32_t People(std::string_view id) const;
  Ids RoleIds(std::string_view id) const;
  Ids IdleRoleIds(std::string_view id) const;  // without a command, wherever they are
  bool HasRole(std::string_view id, std::string_view roleId) const;

  bool CanMake() const;  // false: no id is left
  JsonObject& Make();    // like that of some other place, but with nothing in it
  void Remove(std::string_view id);

  void Fields(Saved& saved) override;

 private:
  std::vector<Ref<JsonObject>> new_;
  int32_t newCount_ = 0;  // also of those that are gone: ids are never used twice

  // not saved
  PlaceSystem& system_;
};
