// Two pages of the main window: all that concerns the game as a whole, and the player's household.
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/core/screen.h"
#include "game/online/net_api.h"
#include "game/roles/role_growth.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/screens/game_helper.h"

namespace {

// Nothing is kept between calls here: login state and the number of uses left are read from
// App::Data() each time they are needed. Server copies of the game pass through UseRecord, then a
// question, then SaveThere or NetApi::GetRecord.
class UIPageSystem : public PageBase {
 public:
  void Init() override {
    PageBase::Init();
    // One callback serves all four events, since ShowRecordUses works everything out anew and
    // needs nothing from the event itself.
    const EventCallback show = Hears(this, &UIPageSystem::ShowRecordUses);
    Handle("user_rec_times", show);
    Handle(NetApi::EVENT_LOGIN, show);
    Handle("acc_logout", show);
    Handle(DataSystem::EVENT_CONNECT, show, App::Data());
  }
  void OnActivate() override {
    PageBase::OnActivate();
    // The events refresh the text as things change; this call brings it up to date whenever the
    // page comes up.
    ShowRecordUses();
    App::Data()->GuideStart(501);
  }

  void OnBtnSoul() { GameHelper::ShowWindow("UISoul"); }
  void OnBtnPvp() { GameHelper::ShowPvp(); }
  void OnBtnShopDiam() { GameHelper::ShowWindow("UIShopDiam"); }
  void OnBtnEmail() { GameHelper::GetEmail(); }
  void OnBtnRankTop() { GameHelper::ShowWindow("UIRank"); }
  void OnBtnRank() { GameHelper::ShowRank(); }
  void OnBtnShop() { GameHelper::ShowWindow("UIShop"); }
  void OnBtnAchieve() { GameHelper::ShowWindow("UIAchieve"); }
  void OnBtnBag() { GameHelper::ShowWindow("UIBagNet"); }
  void OnBtnSet() { GameHelper::ShowWindow("UIDialogSet"); }
  void OnBtnMap() { GameHelper::ShowWindow("UIMapLevel"); }
  // The report is sent only if the login ends with result 0; see WhenLoggedIn.
  void OnBtnDay() { WhenLoggedIn(&NetApi::ReportDayLogin); }

  void OnBtnPause() { EMIT("game_pause"); }

  void OnBtnRecSave() {
    // Login and uses are checked before the question appears, so whoever has no use left gets the
    // tip and no question.
    UseRecord([] {
      Screen::Ask({.text = GameConfig::Text(84400), .no = "", .onYes = &UIPageSystem::SaveThere});
    });
  }
  void OnBtnRecLoad() {
    UseRecord([] {
      Screen::Ask({.text = GameConfig::Text(77346), .no = "", .onYes = [] {
                     // Asks for the record under the name that SaveThere writes to.
                     NetApi::GetRecord(kRecordName);
                   }});
    });
  }
  void OnBtnRestart() {
    Screen::Ask({.text = GameConfig::Text(2045), .no = "", .onYes = [] {
                   // The game is looked up when the player says yes, not when the question is put,
                   // and nothing happens if none is running by then.
                   if (GameBase::Running()) GameBase::Running()->RestartGame();
                 }});
  }

 private:
  // Saving and loading must share this name. After a change, copies stored under the old one could
  // no longer be reached from this page.
  static constexpr const char* kRecordName = "def";

  static void WhenLoggedIn(const VoidCallback& act) {
    // The callback takes its own copy of act, because it may run after this function has returned
    // and the reference is gone. Any result but 0 drops the action without a word from here.
    GameHelper::RequireLogin([act](int result) {
      if (result == 0) act();
    });
  }
  // Of the saved game on the server, which may go up or down so many times.
  static void UseRecord(const VoidCallback& act) {
    constexpr int kNoUsesLeft = 105108;
    // The count is read after the login, so it is that of the account now in use. With 1 left the
    // action runs, with 0 the tip is shown.
    WhenLoggedIn([act] { App::Data()->UserRecTimes() > 0 ? act() : Screen::Tip(kNoUsesLeft); });
  }
  static void SaveThere() {
    // The running game is written first, so that the record read next holds its present state.
    // Without a game the record that is already there goes up.
    if (GameSmall* game = FindGame()) game->SaveCurrent();
    const std::string record = GameSmall::GetRecord(0);
    // An empty record is not sent, so it cannot replace the copy on the server.
    record.empty() ? Screen::Tip(3894) : NetApi::SetRecord(record, kRecordName);
  }
  void ShowRecordUses() {
    constexpr int kUsesLeft = 77342, kLogInFirst = 86113;
    const bool canUse = App::Data()->HasLogin();
    TextCtrl& text = *Get<TextCtrl>("textRecTimes");
    canUse ? text.SetTextFormatId(kUsesLeft, {App::Data()->UserRecTimes()})
           : text.SetText(kLogInFirst);
    // Both buttons follow the login alone. With a login and 0 uses they can still be pressed, and
    // UseRecord answers with its tip.
    for (const char* button : {"BtnRecSave", "BtnRecLoad"}) {
      Get<ButtonCtrl>(button)->SetInteractable(canUse);
    }
  }
};
const auto systemType =
    engine::Register<UIPageSystem, PageBase>("UIPageSystem")
        .Methods<&UIPageSystem::OnBtnSoul, &UIPageSystem::OnBtnPvp, &UIPageSystem::OnBtnShopDiam,
                 &UIPageSystem::OnBtnEmail, &UIPageSystem::OnBtnRankTop, &UIPageSystem::OnBtnRank,
                 &UIPageSystem::OnBtnShop, &UIPageSystem::OnBtnAchieve, &UIPageSystem::OnBtnBag,
                 &UIPageSystem::OnBtnSet, &UIPageSystem::OnBtnMap, &UIPageSystem::OnBtnRestart,
                 &UIPageSystem::OnBtnDay, &UIPageSystem::OnBtnPause, &UIPageSystem::OnBtnRecSave,
                 &UIPageSystem::OnBtnRecLoad>();

class UIPageHouse : public PageBase {
 public:
  void Active() override {
    PageBase::Active();
    const bool canAwaken = RoleGrowth::MaxStar() > 0;
    // The button is only switched off here, not on again, so this counts on its being active to
    // begin with.
    if (!canAwaken) CommonUtil::GetChild(Owner(), "BtnRoleStar", true)->SetActive(false);
  }

  void OnBtnTask() { GameHelper::ShowWindow("UITask"); }
  void OnBtnRoleStar() { GameHelper::ShowWindow("UIRoleStar"); }
  void OnBtnAction() { GameHelper::ShowRoleAction(0); }
  void OnBtnRelation() { GameHelper::ShowWindow("UIRelation"); }
};
const auto houseType = engine::Register<UIPageHouse, PageBase>("UIPageHouse")
                           .Methods<&UIPageHouse::OnBtnTask, &UIPageHouse::OnBtnRoleStar,
                                    &UIPageHouse::OnBtnAction, &UIPageHouse::OnBtnRelation>();

}  // namespace
