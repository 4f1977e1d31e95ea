/*
 * Fills a window's health bar from a body: two images glide to their shares of the same maximum,
 * and the texts give the numbers.
 */
#include "ui/screens/roles/health_bar.h"

#include <algorithm>

#include "engine/ui/image.h"
#include "game/core/game_text.h"
#include "game/roles/role_body.h"
#include "ui/framework/binding/base_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/motions.h"

void HealthBar::Show(const BaseCtrl& window, const RoleBody& body) {
  constexpr int kStamina = 84806;
  // At least 1, so that the divisions below hold even for a maximum of 0.
  const auto most = static_cast<float>(std::max(body.HpMax(), 1));
  // Stamina is never drawn beyond health. The clamp needs an Hp of 0 or more.
  const int32_t stamina = std::clamp(body.Sp(), 0, body.Hp());
  Motions::Glide(*window.Get<engine::Image>("imageHp"), static_cast<float>(body.Hp()) / most);
  Motions::Glide(*window.Get<engine::Image>("imageSp"), static_cast<float>(stamina) / most);
  window.Get<TextCtrl>("textHealth")
      ->SetTextFormat({GameText::BigNumber(body.Hp()), GameText::BigNumber(body.HpMax())});
  TextCtrl& tired = *window.Get<TextCtrl>("textStamina");
  // With a maximum of 200 the gap must exceed 10: at 150 health the text shows for a stamina of
  // 139 but not for 140.
  tired.SetVisible(stamina < body.Hp() - body.HpMax() / 20);  // or nobody could tell them apart
  tired.SetTextFormatId(kStamina, {GameText::BigNumber(stamina)});
}
