#include "ui/framework/windows/game_helper_base.h"

#include "engine/core/numbers.h"
#include "engine/scene/tween.h"
#include "framework/core/app_util.h"

void GameHelperBase::PopIn(engine::SceneObject& object) {
  engine::SceneObject* background = object.FindChild("bg");
  engine::SceneObject* moving = background ? background : &object;
  moving->SetLocalScale({0.8f, 0.8f, 0.8f});
  engine::Tween::Start(engine::ScaleTo(moving, 1, 0.25f).Eased(engine::Ease::OutQuad));
}

std::string GameHelperBase::FormatBigNumber(int64_t value, int decimals, bool plusSign) {
  constexpr double kTenThousand = 10000, kHundredMillion = 100000000;
  constexpr int kTenThousandWord = 3504, kHundredMillionWord = 3505;
  const std::string sign = value < 0 ? "-" : plusSign ? "+" : "";
  const double amount = value < 0 ? -static_cast<double>(value) : static_cast<double>(value);
  if (amount <= kTenThousand) return sign + engine::FixedText(amount, 0);
  const bool isHuge = amount > kHundredMillion;
  return sign + engine::FixedText(amount / (isHuge ? kHundredMillion : kTenThousand), decimals) +
         AppUtil::Text(isHuge ? kHundredMillionWord : kTenThousandWord);
}
