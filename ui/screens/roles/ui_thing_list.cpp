/*
 * Shows a list of ids with their counts, under a title and an optional line of text. ShowThings
 * opens the window first and then replaces just the parts it was given, while each of the cells
 * looks up its picture and name by id.
 */
#include "ui/screens/roles/ui_thing_list.h"

#include "engine/core/register.h"
#include "game/core/game_text.h"
#include "game/things/thing_id.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/game_helper.h"

static const auto type =
    engine::Register<UIThingList, UIWindow>("UIThingList")
        .Fields<&UIThingList::textTitle, &UIThingList::textName, &UIThingList::listThings>();

namespace {

// A list entry made of a pair from the count list. It has its own copy of the id, so the caller's
// list may go once the window is filled.
struct ThingCount : Object {
  ThingCount(std::string id, int32_t count) : id(std::move(id)), count(count) {}
  std::string id;
  int32_t count;
};

// Only to look at. The picture tells more when it is pressed.
class UIThingItemSimple : public ListCtrlItem {
 public:
  void OnInit() override {
    const auto* things = Entry<ThingCount>();
    if (!things) return;
    Get<IconCtrl>("icon")->SetThingId(things->id);
    Get<TextCtrl>("name")->SetTextRaw(ThingId::Name(things->id));
    Get<TextCtrl>("num")->SetTextRaw(GameText::BigNumber(things->count));
  }
};
const auto itemType = engine::Register<UIThingItemSimple, ListCtrlItem>("UIThingItemSimple");

}  // namespace

void UIThingList::ShowThings(const CountList& things, const std::string& desc,
                             const std::string& title) {
  // The window is opened before the texts are set, because OnShow puts back the usual title and
  // clears the description. In the other order it would wipe out what the caller gave.
  auto* window = dynamic_cast<UIThingList*>(GameHelper::ShowWindow("UIThingList"));
  if (!window) return;
  if (!things.Empty()) window->SetThings(things);
  if (!desc.empty()) window->SetDesc(desc);
  if (!title.empty()) window->SetTitle(title);
}

void UIThingList::SetThings(const CountList& things) {
  std::vector<Ref<ThingCount>> entries;
  for (const auto& [id, count] : things) entries.push_back(Make<ThingCount>(id, count));
  listThings->UpdateData(entries);
}

void UIThingList::SetDesc(const std::string& text) {
  // An empty description is hidden as well as cleared.
  textName->SetVisible(!text.empty());
  textName->SetTextRaw(text);
}

void UIThingList::OnShow() {
  constexpr int kUsualTitle = 76935;
  GameHelper::PopIn(*Owner());
  textTitle->SetText(kUsualTitle);
  SetDesc({});
}
