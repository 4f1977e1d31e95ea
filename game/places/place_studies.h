// What a place has found out about skills: its study halls raise that, its people train up to it.
#pragma once

#include <vector>

#include "engine/core/text_map.h"
#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;
class Thing;

class PlaceStudies : public Part {
 public:
  explicit PlaceStudies(Place& place) : place_(place) {}

  // The level that was reached, with the part of the next one behind the point.
  float Progress(std::string_view skillId) const { return progress_.Get(skillId); }
  void SetProgress(std::string_view skillId, float progress);
  bool IsStudied(const Thing& skill) const;
  int32_t PowerOf(std::string_view skillId) const;  // that it gives whoever learns all of that

  // Skills of the place's own role that can be studied, and those that its people can train.
  std::vector<Ref<Thing>> Skills() const;
  std::vector<Ref<Thing>> Studied() const;

  void Fields(Saved& saved) override;

 private:
  engine::TextMap<float> progress_;

  // not saved
  Place& place_;
};
