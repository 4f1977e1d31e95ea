// What can be built in a place, and what it takes.
#pragma once

#include <string>
#include <vector>

#include "framework/core/types.h"

class JsonObject;
class Place;
class Thing;
enum class BuildingType : int32_t;

// A kind of building on offer.
class BuildingPlan {
 public:
  static std::vector<BuildingPlan> All();  // in list order

  explicit BuildingPlan(const std::string& entry);  // "9004-1": one of them at most

  const std::string& Id() const { return id_; }
  std::string Name() const;
  std::string Desc() const;
  BuildingType Type() const;
  int32_t Price() const;
  int32_t Land() const;  // that it takes

  bool FitsInto(const Place& place) const;     // there is land left for it
  bool IsAllowedIn(const Place& place) const;  // there aren't too many yet

  Ref<Thing> Build(Place& place) const;  // whoever wants it has paid

 private:
  const JsonObject* Row() const;

  std::string id_;
  int32_t most_ = 0;  // 0: any number
};
