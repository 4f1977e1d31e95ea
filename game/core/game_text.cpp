#include "game/core/game_text.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/var_object.h"
#include "game/things/thing_id.h"
#include "ui/framework/windows/game_helper_base.h"

namespace {
std::string Colored(std::string_view color, const std::string& text) {
  return "<color=#" + std::string(color) + ">" + text + "</color>";
}

std::string WithAmount(const std::string& name, int64_t amount) {
  constexpr int32_t kNameAndAmount = 77606;  // languages differ in the blank between them
  return GameConfig::Format(kNameAndAmount, {name, GameText::Signed(amount)});
}
}  // namespace

std::string GameText::BigNumber(int64_t value, int32_t decimals, bool plusSign) {
  return GameHelperBase::FormatBigNumber(value, decimals, plusSign);
}

std::string GameText::Signed(int64_t value) { return BigNumber(value, 1, true); }

std::string GameText::Change(std::string_view attribute, int64_t amount) {
  return WithAmount(VarObject::AttrDisplayName(attribute), amount);
}

std::string GameText::RoleName(const std::string& plain) { return Colored("51CFD8FF", plain); }
std::string GameText::PlaceName(const std::string& plain) { return Colored("84C543FF", plain); }

std::string GameText::ThingName(const std::string& plain, int32_t quality) {
  return Colored(QualityColor(quality), plain);
}

std::string GameText::QualityColor(int32_t quality) {
  return AppUtil::ColorToHex(GameHelperBase::QualityColor(quality));
}

std::string GameText::List(const Ids& parts) {
  constexpr int32_t kComma = 77610;
  return engine::text::Join(parts, GameConfig::Text(kComma));
}

std::string GameText::Things(const CountList& things) {
  Ids parts;
  for (const auto& [id, count] : things) {
    std::string& text = parts.emplace_back(ThingId::Name(id));
    if (ThingId::IsStacked(id)) {
      text = WithAmount(text, count);
    } else if (count != 1) {
      text += " x" + BigNumber(count);
    }
  }
  return List(parts);
}
