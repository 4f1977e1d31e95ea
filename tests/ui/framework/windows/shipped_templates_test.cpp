// Opens every window that the program ships. What a template names that isn't there is a line in
// the log, and fails here.
#include <filesystem>
#include <functional>
#include <map>

#include "engine/core/log.h"
#include "engine/ui/button.h"
#include "game/places/place_members.h"
#include "game/places/place_self.h"
#include "game/roles/role_things.h"
#include "game/world/force_places.h"
#include "tests/support/game_windows.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"

namespace {

class ShippedTemplates : public GameWindows {};

// What a window can't be opened without, made from the running game.
Value Somebody(TestGame& game) { return game.AddRole().tid; }
Value SomePlace(TestGame& game) { return game.AddPlace().tid; }
Value HeldPlace(TestGame& game) {
  Place& place = game.AddPlace();
  game.AddForce(game.AddRole()).places->Join(place);
  return place.tid;
}
Value SomeBuilding(TestGame& game) { return game.AddPlace(R"({"item":"9007"})").tid + ";9007"; }
Value SomeForce(TestGame& game) { return game.AddForce(game.AddRole()).tid; }
template <int id>
Value Something(TestGame& game) {
  return game.Player().things->Add(std::to_string(id));
}
const std::map<std::string, std::function<Value(TestGame&)>> kParameters{
    {"UIDialogAppoint", Somebody},
    {"UIRoleAttack", Somebody},
    {"UIRoleGive", Somebody},
    {"UIPlace", SomePlace},
    {"UIPlaceMgr", SomePlace},
    {"UIPlaceBuilding", SomeBuilding},
    {"UIPlaceBag", [](TestGame& game) { return Value(game.AddPlace().self->RoleId()); }},
    {"UIPropertyPlace", SomePlace},
    {"UIPlaceRole",
     [](TestGame& game) {
       game.AddPlace().members->Join(game.Player());
       return Value(game.Player().tid);
     }},
    {"UIForce", SomeForce},
    {"UIForceCmd", SomeForce},
    {"UIPropertyEquip", Something<2001>},
    {"UIPropertyThing", Something<2001>},
    {"UISkillSetAnotherAtk", Something<1011>},
    {"UISkillUp", Something<1101>},
    {"UIPlaceBuild", HeldPlace},
    {"UIPlaceHero", HeldPlace},
    {"UIPlaceDiplomacy", HeldPlace},
    {"UIPlaceFight", HeldPlace},
    {"UIPlaceSkill", HeldPlace},
};

Value ParameterOf(const std::string& window, TestGame& game) {
  const auto found = kParameters.find(window);
  return found == kParameters.end() ? Value() : found->second(game);
}

// A press has to reach something: a listener, a command, the row it stands in, or the method "On" +
// its name of page or window.
bool IsHeard(const ButtonCtrl& button) {
  const engine::SceneObject& object = *button.Owner();
  return button.onClick.HasCall() || button.isOK || button.isCancel || button.notifyUpDown ||
         button.GetBind("Click") || object.GetAbove<ListCtrlItem>() ||
         button.Hearer("On" + object.Name());
}

std::string DeafButtons(const engine::SceneObject& window) {
  std::string names;
  for (const ButtonCtrl* button : window.GetAll<ButtonCtrl>(true)) {
    if (!button->IsInited()) continue;  // not shown yet: its bindings are still to come
    if (button->Owner()->Get<IconCtrl>()) continue;  // opens the thing that it will get
    const engine::Button* look = button->Owner()->Get<engine::Button>();
    const bool canBePressed = !look || look->IsInteractable();
    if (canBePressed && !IsHeard(*button)) names += button->Owner()->Path() + " ";
  }
  return names;
}

TEST_F(ShippedTemplates, OpenWithoutAFault) {
  UISystem& ui = *App::UI();
  ui.Show("UITestWindows");  // the guide points at a button of it
  int opened = 0;
  for (const auto& file : std::filesystem::directory_iterator(SOURCE_DIR "/assets/ui")) {
    const std::string name = file.path().stem();
    faults.clear();
    engine::SceneObject* made = ui.GetTemplate(name, true)->Make(layer, false);
    const bool isWindow = made->GetBelow<UIWindow>(true) != nullptr;
    made->Destroy();
    if (!isWindow) continue;
    // One window that fails doesn't hide the faults of the others.
    engine::Guarded(name, [&] { ui.Show(name, ParameterOf(name, game)); });
    for (int i = 0; i < 3; ++i) engine::MainLoop::RunFrame(0.01f);
    EXPECT_EQ(faults, std::vector<std::string>()) << name;
    if (UIWindow* window = ui.GetWindow(name)) {
      EXPECT_EQ(DeafButtons(*window->Owner()), "") << name;
    }
    ui.Hide(name);
    ++opened;
  }
  EXPECT_GT(opened, 5);
}

}  // namespace
