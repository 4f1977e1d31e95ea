// The settings: sound, whether battles are watched, and how fast life passes.
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/sound/sound_system.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

// Each switch writes its setting straight to the sound or data system and then redraws both
// markers from what those systems report, so the window keeps no copy that could go stale. The
// mode is chosen in another window, so its label is refreshed on showing and again whenever
// "user_mode" is heard.
class UIDialogSet : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<engine::SceneObject> imageSoundDisable, battleDisable;  // show while it is off
  Weak<TextCtrl> textMode;

  void Init() override {
    UIWindow::Init();
    Handle("user_mode", Hears(this, &UIDialogSet::ShowMode));
  }

  void OnShow() override {
    GameHelper::PopIn(*Owner());
    ShowSwitches();
    ShowMode();
  }

  void OnBtnSound() {
    // The new state is read before it is set, since everything after that sees the changed one.
    const bool on = !App::Sound()->Enabled();
    App::Sound()->SetEnabled(on);
    ShowSwitches();
    // Music is started only on switching on, and only if FindGame gives a game: from the title
    // there may be none.
    if (GameSmall* game = on ? FindGame() : nullptr) game->PlayMusic();
  }
  void OnBtnBattle() {
    App::Data()->SetShowBattle(!App::Data()->ShowBattle());
    ShowSwitches();
  }
  void OnBtnMode() {
    Hide();
    GameHelper::ShowWindow("UIGameMode");
  }
  void OnBtnOK() { Hide(); }

 private:
  void ShowSwitches() {
    imageSoundDisable->SetActive(!App::Sound()->Enabled());
    battleDisable->SetActive(!App::Data()->ShowBattle());
  }
  void ShowMode() { textMode->SetTextRaw(GameHelper::GetModeName()); }
};
const auto type = engine::Register<UIDialogSet, UIWindow>("UIDialogSet")
                      .Fields<&UIDialogSet::imageSoundDisable, &UIDialogSet::battleDisable,
                              &UIDialogSet::textMode>()
                      .Methods<&UIDialogSet::OnBtnSound, &UIDialogSet::OnBtnBattle,
                               &UIDialogSet::OnBtnMode, &UIDialogSet::OnBtnOK>();

}  // namespace
