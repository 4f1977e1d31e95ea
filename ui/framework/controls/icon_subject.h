// What an icon has to know of a thing or a person.
#pragma once

#include <optional>

#include "engine/render/sprite.h"

class IIconSubject {
 public:
  virtual ~IIconSubject() = default;

  virtual Ref<engine::Sprite> IconSprite() const = 0;
  virtual int IconQuality() const { return 0; }  // of things, 0 to 6

  struct Rank {
    int level = 0, star = 0;
  };
  virtual std::optional<Rank> IconRank() const { return std::nullopt; }  // none: it has no levels
};
