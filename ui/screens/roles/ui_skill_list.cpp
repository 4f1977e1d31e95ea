// Every skill that there is, the strongest first. Those that the player lacks are faint.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/canvas.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "game/core/kinds.h"
#include "game/core/player.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

// The ids are gathered and sorted once in Init, as the table of things doesn't depend on the
// player. OnShow only has the entries drawn again, because he may have learned something since.
class UISkillList : public UIWindow {
 public:
  Weak<ListCtrl> list;
  Weak<TextCtrl> textGet;

  void Init() override {
    UIWindow::Init();
    std::vector<const JsonObject*> rows;
    for (const auto& [id, value] : *App::Config()->GetJson("thing")) {
      // A value that isn't an object gives null here and is passed over.
      const JsonObject* row = value.As<JsonObject>();
      if (row && row->Int("type") == static_cast<int32_t>(ThingKind::Skill)) rows.push_back(row);
    }
    // Skills of equal "powerall" keep the order of the table.
    std::ranges::stable_sort(rows, std::greater(),
                             [](const JsonObject* row) { return row->Int("powerall"); });
    Ids ids;
    for (const JsonObject* row : rows) ids.push_back(row->Text("id"));
    list->UpdateData(ids);
  }

  void OnShow() override {
    GameHelper::PopIn(*Owner());
    list->UpdateAll();
    // Shows how many skills he has out of all listed, such as 12 of 40.
    const auto known = std::ssize(Player::Get().things->All(ThingKind::Skill));
    textGet->SetTextFormat({known, list->DataCount()});
  }
};
const auto type = engine::Register<UISkillList, UIWindow>("UISkillList")
                      .Fields<&UISkillList::list, &UISkillList::textGet>();

// Its data is the id of a skill. The icon is set once in OnInit; OnUpdate repeats what may change,
// above all whether the player knows the skill.
class UISkillListItem : public ListCtrlItem {
 public:
  void OnInit() override {
    Get<IconCtrl>("icon")->SetThingId(engine::ToText(data));
    OnUpdate();
  }
  void OnUpdate() override {
    constexpr float kFaint = 0.4f;
    const std::string id = engine::ToText(data);
    const bool isKnown = Player::Get().things->Count(id) > 0;
    // Known skills are set back to 1 explicitly, or an entry that was faint would stay so after
    // the skill is learned. The group fades the whole entry at once and is added if missing.
    Owner()->GetOrAdd<engine::CanvasGroup>()->SetAlpha(isKnown ? 1 : kFaint);
    Get<TextCtrl>("name")->SetTextRaw(ThingId::Name(id));
  }
};
const auto itemType = engine::Register<UISkillListItem, ListCtrlItem>("UISkillListItem");

}  // namespace
