// The strongest people of this world, and where the player stands among them.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/data/config_text.h"
#include "framework/data/json.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/goals/rank_item.h"

namespace {

// A place in the ranking, holding only id and power, so that people can be ranked by their rows
// without a Role being made for each.
struct RankEntry : Object {
  std::string id;
  int64_t power = 0;
  int32_t rank = 0;  // from 0
};

class UIRank : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<TextCtrl> textPower;
  Weak<engine::Image> icon;

  void OnShow() override {
    GameHelper::PopIn(*Owner());
    std::vector<Ref<RankEntry>> entries = AllByPower();
    // Looked up before the list is cut, while the player is sure to be in it. The reference keeps
    // his entry alive when the cut drops it.
    const auto own = std::ranges::find(entries, kPlayerId, [](const auto& e) { return e->id; });
    const Ref<RankEntry> player = own == entries.end() ? nullptr : *own;
    entries.resize(std::min(entries.size(), kShown));
    // A player beyond the shown ones is added as an extra last row: with rank 34 the list has 21
    // rows, and his reads 35.
    if (player && std::cmp_greater_equal(player->rank, kShown)) entries.push_back(player);
    list->UpdateData(entries);
    if (entries.empty()) return;
    const std::string& first = entries[0]->id;
    // Someone who has been made is shown as he is now; for others the row is enough, and nobody is
    // made just for a picture.
    const Role* made = Role::FindMade(first);
    icon->SetSprite(made ? GameHelper::Face(*made, Portrait::Crop::Bust)
                         : GameHelper::Face(*Role::RowOf(first), Portrait::Crop::Bust));
    textPower->SetTextFormat({GameText::BigNumber(entries[0]->power)});
  }

 private:
  static constexpr size_t kShown = 20;

  // Collects the people and the player, sorts them by power and only then numbers them, so that
  // each rank is the place in the full list and not in the shown part.
  static std::vector<Ref<RankEntry>> AllByPower() {
    std::vector<Ref<RankEntry>> entries;
    const auto add = [&entries](const std::string& id, int64_t power) {
      entries.push_back(Make<RankEntry>());
      entries.back()->id = id;
      entries.back()->power = power;
    };
    const RoleRows& people = *AllRoles().rows;
    for (const JsonObject* row : people.Humans()) {
      const std::string id = row->Text("id");
      const bool isAtHome = row->Int("place") > 0 || row->Int("home") > 0;  // not in a dungeon
      // The player is left out here because he is added below with his current power; otherwise he
      // could stand in the list twice.
      if (id != kPlayerId && isAtHome) add(id, people.PowerOf(*row));
    }
    add(std::string(kPlayerId), Player::Get().Power());
    // The strongest first. Equal powers keep the order of adding, and the player was added last,
    // so he stands behind others who are as strong as he is.
    std::ranges::stable_sort(entries, std::greater(),
                             [](const auto& entry) { return entry->power; });
    for (size_t i = 0; i < entries.size(); ++i) entries[i]->rank = static_cast<int32_t>(i);
    return entries;
  }
};
const auto type = engine::Register<UIRank, UIWindow>("UIRank")
                      .Fields<&UIRank::list, &UIRank::textPower, &UIRank::icon>();

// A row of the ranking. Face, name and description come from the made role if there is one, else
// from the table row.
class UIRankItem : public RankItem {
 public:
  void OnInit() override {
    const RankEntry& entry = *Entry<RankEntry>();
    const Role* made = Role::FindMade(entry.id);
    const JsonObject& row = *Role::RowOf(entry.id);
    Get<engine::Image>("icon")->SetSprite(made ? GameHelper::Face(*made) : GameHelper::Face(row));
    Get<TextCtrl>("desc")->SetTextRaw(made ? made->ConfigDesc() : ConfigText::Desc(&row));
    Get<TextCtrl>("num")->SetTextFormat({GameText::BigNumber(entry.power)});
    // The rank is the entry's own and not the row's index, which would be wrong for a player added
    // at the end.
    ShowRank(made ? made->ConfigName() : ConfigText::Name(&row), entry.rank, entry.id == kPlayerId);
  }
  void OnSelect(const std::string&) override { GameHelper::ShowRole(Entry<RankEntry>()->id); }
};
const auto itemType = engine::Register<UIRankItem, RankItem>("UIRankItem");

}  // namespace
