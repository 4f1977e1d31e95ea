/*
 * Writes name and place into a ranking row for the item classes built on it. Both colours are set
 * on every call, so a row that is used again for another entry keeps nothing of the last one.
 */
#include "ui/screens/goals/rank_item.h"

#include "engine/core/register.h"
#include "engine/render/theme.h"
#include "ui/framework/controls/text_ctrl.h"

static const auto type = engine::Register<RankItem, ListCtrlItem>("RankItem");

void RankItem::ShowRank(const std::string& name, int32_t rank, bool isOwn) {
  constexpr const char* kMedals[] = {"quality-5", "icon", "quality-3"};
  const engine::Theme& theme = engine::Theme::Current();
  TextCtrl& nameText = *Get<TextCtrl>("name");
  // Must be read before the first recolouring, or the colour of the player's own row would be
  // taken for the usual one.
  if (!nameColor_) nameColor_ = nameText.Color();
  nameText.SetTextRaw(name);
  nameText.SetColor(isOwn ? theme.ColorOf("quality-2") : *nameColor_);
  TextCtrl& rankText = *Get<TextCtrl>("rank");
  // Rank 0 is shown as "1"; adding in 64 bits keeps the highest rank from overflowing.
  rankText.SetTextRaw(std::to_string(int64_t{rank} + 1));
  // Ranks 0 to 2 have a colour of their own. The test also guards the array index.
  const bool hasMedal = rank >= 0 && rank < std::ssize(kMedals);
  rankText.SetColor(theme.ColorOf(hasMedal ? kMedals[rank] : "quiet"));
}
