// What people look like. Nobody has a drawn face: the family character is the face, the eyebrows
// are the temper, hair tells sex and age, and the ground behind is the element.
//
//   icon->SetSprite(Portrait::Of({.letter = U'石', .age = 77, .element = FiveElement::Earth}));
#pragma once

#include <cstdint>

#include "engine/render/sprite.h"
#include "framework/core/types.h"
#include "game/roles/elements.h"

class Portrait {
 public:
  struct Person {
    char32_t letter = 0;  // the first of the name
    bool female = false;
    int age = 30;
    int temper = 0;  // the attribute "same": 0 to 149, a name every 15
    FiveElement element = FiveElement::Earth;
    int64_t id = 0;  // no two neighbours alike
  };
  // Near for rows of lists, Head for cells and panels, Bust for whoever is spoken to, Figure for
  // who stands on a ground of the window's own, as in a battle, Walker for who walks about on one.
  enum class Crop : uint8_t { Near, Head, Bust, Figure, Walker };

  // Kept, so that asking again costs nothing.
  static Ref<engine::Sprite> Of(const Person& person, Crop crop = Crop::Head);
};
