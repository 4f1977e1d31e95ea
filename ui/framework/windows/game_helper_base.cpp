/*
 * Offers small display services without state of their own: a tint for a quality, the growing of a
 * dialog as it opens, and short forms of big numbers in the units of the language.
 */
#include "ui/framework/windows/game_helper_base.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/render/theme.h"
#include "engine/scene/tween.h"
#include "framework/core/app_util.h"

engine::Color GameHelperBase::QualityColor(int quality) {
  // Out of range values take the nearest end: 9 is coloured as 6, -2 as 1.
  const int known = std::clamp(quality, 1, BestQuality);  // 0 is coloured as 1
  return engine::Theme::Current().ColorOf("quality-" + std::to_string(known));
}

void GameHelperBase::PopIn(engine::SceneObject& object) {
  engine::SceneObject* background = object.FindChild("bg");
  engine::SceneObject* moving = background ? background : &object;
  moving->SetLocalScale({0.8f, 0.8f, 0.8f});
  // Real time lets the dialog grow even while the game's time stands still.
  engine::Tween::Start(engine::ScaleTo(moving, 1, 0.25f).Eased(engine::Ease::OutQuad).InRealTime());
}

std::string GameHelperBase::FormatBigNumber(int64_t value, int decimals, bool plusSign) {
  constexpr double kLongestPlain = 10000;
  constexpr int kUnits = 3504;  // each with its zeros, the smallest first: "3 K;6 M"
  const std::string sign = value < 0 ? "-" : plusSign ? "+" : "";
  // Converted before the sign is turned, since the lowest int64_t has no positive counterpart.
  const double amount = value < 0 ? -static_cast<double>(value) : static_cast<double>(value);
  if (amount < kLongestPlain) return sign + engine::FixedText(amount, 0);

  double size = 1;
  std::string word;
  for (const std::string& unit : engine::text::Split(AppUtil::Text(kUnits), ';')) {
    const std::vector<std::string> parts = engine::text::Split(unit, ' ');
    const double unitSize = std::pow(10, engine::ParseLong(parts.front()).value_or(0));
    // The units must rise, as the first one that is too big ends the search. With "3 K;6 M", 25000
    // stops at M and keeps K.
    if (amount < unitSize) break;
    size = unitSize;
    word = parts.back();
  }
  // 12345 with one decimal: 12.345 * 10 rounds to 123, which gives "12.3K".
  const double steps = std::pow(10, decimals);  // "2M", not "2.0M"
  return sign + engine::GeneralText(std::round(amount / size * steps) / steps) + word;
}
