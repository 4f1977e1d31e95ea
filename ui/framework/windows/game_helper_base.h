// What windows and controls themselves need of the game's screen services: GameHelper inherits it.
#pragma once

#include <cstdint>
#include <string>

#include "engine/core/text.h"
#include "framework/core/types.h"

namespace engine {
class SceneObject;
}

using IntCallback = engine::Delegate<void(int)>;  // 0 reports success

class GameHelperBase {
 public:
  // How things of a quality from 0 to 6 are coloured: the theme's tint, which can be read as a
  // text.
  static constexpr int BestQuality = 6;
  static engine::Color QualityColor(int quality);

  // Dialogs grow out of the middle: the child "bg", or the whole object.
  static void PopIn(engine::SceneObject& object);

  // Above ten thousand in the units of the language: "25.0K", "2.5万". For controls: rules and
  // screens use GameText::BigNumber.
  static std::string FormatBigNumber(int64_t value, int decimals, bool plusSign = false);
};
