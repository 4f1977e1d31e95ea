// The main window: showing it starts the game. Its pages are where the game is played from.
#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/storage/data_system.h"
#include "game/core/game_base.h"
#include "game/core/screen.h"
#include "game/core/screen_windows.h"
#include "game/goals/achieve_system.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/start_windows.h"

namespace {

// Its parameter is the level and the mode of a new game ("3;0"), or a tab of the running one ("2").
class UIGame : public UIWindow {
 public:
  Weak<TabCtrl> tab;  // from the template

  void Init() override {
    UIWindow::Init();
    Handle("game_pause", Hears(this, &UIGame::OnBtnPause));
    Handle("game_replay", Hears(this, [] { Game().RestartGame(); }));
    Handle("game_resume", Hears(this, [] { Game().PauseGame(false); }));
    Handle("game_next", Hears(this, &UIGame::OnNext));
    Handle("game_start", Hears(this, &UIGame::OnStart));
    for (const char* event : {"game_start", "next_round", AchieveSystem::eReward}) {
      Handle(event, Hears(this, &UIGame::ShowRewards));
    }
  }

  void OnShow() override { StartTask(ShowGame(), "show"); }
  // What "Who's who" has opened on the home page closes first.
  void OnCancel() override {
    engine::SceneObject* choices = CommonUtil::GetChild(Owner(), "goDataList", true);
    if (choices && choices->IsActiveInScene()) return choices->SetActive(false);
    Screen::AskToQuit();
  }

  void OnBtnPause() {
    if (!GameBase::GameStarted() || Game().Paused()) return;
    Game().PauseGame(true);
    GameHelper::ShowWindow("UIPause");
  }

  // It speaks of the first page: whoever has gone elsewhere by then, hears of it when he is back.
  void BeginGuide() {
    const bool isHome = App::UI()->TopWindow() == this || Screen::HasNotice();
    if (!isHome || tab->CurSel() != 0) return CallLater("BeginGuide", kTimeToLook);
    App::Data()->GuideStart(1);
  }

 private:
  static constexpr float kTimeToLook = 1.2f;

  static GameBase& Game() { return *GameBase::Running(); }

  Task<> ShowGame() {
    if (!App::Started()) co_await App::WaitStart();
    std::vector<std::string> param = engine::text::Split(ParamString(), ';');
    param.resize(2);
    if (Game().Over()) {
      tab->SetCurSel(0);
      Game().SetStartParam(param[0], param[1]);
      Game().StartGame();
    } else if (const auto page = engine::ParseLong(param[0])) {
      tab->SetCurSel(static_cast<int>(*page));
    }
  }

  void OnStart() {
    tab->SetCurSel(0);
    CancelCalls("BeginGuide");
    CallLater("BeginGuide", kTimeToLook);
  }

  // On the way to the achievements, and at their door.
  void ShowRewards() {
    const bool hasReward = Achievements().HasReward();
    for (const char* dot : {"systemDot", "achieveDot"}) {
      CommonUtil::GetChild(Owner(), dot, true)->SetActive(hasReward);
    }
  }

  void OnNext() {
    const UILevel* levels = App::UI()->GetWindow<UILevel>();
    const int64_t next = engine::ParseLong(Game().Id()).value_or(0) + 1;
    if (!levels || Game().Mode() != "0" || next >= levels->totalLevel) {
      return Game().RestartGame();
    }
    Game().SetStartParam(std::to_string(next), "0");
    Game().StartGame();
  }
};
const auto type = engine::Register<UIGame, UIWindow>("UIGame")
                      .Fields<&UIGame::tab>()
                      .Methods<&UIGame::OnBtnPause, &UIGame::BeginGuide>();

}  // namespace
