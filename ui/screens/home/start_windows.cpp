/*
 * Runs the windows around the game itself: the title, the choice of a level and the pause. The
 * title goes by whether a life is running or recorded, and leads back into it or towards a new
 * one. The level window turns a page and a button's place on it into a level number, and opens
 * levels by the best score. Title and pause show a banner while they are up and take it away when
 * hidden. The pause reaches the game through events, not by direct calls.
 */
#include "ui/screens/home/start_windows.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "framework/core/app.h"
#include "framework/data/game_config.h"
#include "framework/data/settings.h"
#include "framework/sound/sound_system.h"
#include "framework/storage/data_system.h"
#include "framework/storage/secure_prefs.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "platform/sdk_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_tip.h"
#include "ui/screens/game_helper.h"

namespace {

const auto startType =
    engine::Register<UIStart, UIWindow>("UIStart")
        .Fields<&UIStart::imageSoundDisable, &UIStart::hiObject>()
        .Methods<&UIStart::OnBtnStart, &UIStart::OnBtnSound, &UIStart::OnBtnAsk,
                 &UIStart::OnBtnRank, &UIStart::OnBtnGame, &UIStart::OnBtnNoAds>();
const auto levelType =
    engine::Register<UILevel, UIWindow>("UILevel")
        .Fields<&UILevel::levelBtns, &UILevel::textPage, &UILevel::totalLevel>()
        .Methods<&UILevel::OnBtnLevel, &UILevel::OnBtnPrev, &UILevel::OnBtnNext>();
const auto pauseType =
    engine::Register<UIPause, UIWindow>("UIPause")
        .Methods<&UIPause::OnBtnResume, &UIPause::OnBtnReplay, &UIPause::OnBtnHome>();

// What the scene of the game opens with.
class StartScene : public BaseScript {
 public:
  std::string window;
  void Active() override { App::UI()->Show(window); }
};
const auto sceneType =
    engine::Register<StartScene, BaseScript>("StartScene").Fields<&StartScene::window>();

constexpr int kBegin = 78501, kContinue = 78502;

// A life counts whether it is running now or only recorded.
bool HasLife() { return GameBase::GameStarted() || GameSmall::HasRecord(); }

}  // namespace

// ---- the title ----

void UIStart::Active() {
  UIWindow::Active();
  // The picture marks silence, so it shows exactly when sound is off.
  imageSoundDisable->SetActive(!App::Sound()->Enabled());
}

void UIStart::OnShow() {
  SDKSystem::ShowAd(AdKind::Banner, true);
  Get<TextCtrl>("textStart")->SetText(HasLife() ? kContinue : kBegin);
  Get<engine::Button>("BtnNoAds")->Owner()->SetActive(HasAds());
  Get<engine::Button>("BtnGame")->Owner()->SetActive(!Settings::Text("site").empty());

  // One best score for each of the two modes. With 0 and 1200 the panel appears, the line of mode
  // 0 stays hidden and that of mode 1 is shown.
  const int64_t best[] = {GameBase::GetScore("0"), GameBase::GetScore("1")};
  hiObject->SetActive(std::max(best[0], best[1]) > 0);
  for (const int mode : {0, 1}) {
    TextCtrl* text = CommonUtil::GetChild<TextCtrl>(hiObject.get(), std::to_string(mode));
    text->SetVisible(best[mode] > 0);
    text->SetTextFormat({GameText::BigNumber(best[mode])});
  }
}

void UIStart::OnHide() { SDKSystem::ShowAd(AdKind::Banner, false); }
void UIStart::OnCancel() { Screen::AskToQuit(); }

// Three ways on: an existing life continues, a user without a mode goes to the story, and anybody
// else picks a mode first. In that last case the title stays open underneath.
void UIStart::OnBtnStart() {
  const bool hasLife = HasLife();  // which knows its pace
  const bool isFirst = GameHelper::GetUserMode() == UserModeKind::None;
  if (!isFirst && !hasLife) {
    GameHelper::ShowWindow("UIGameMode", kNextLife);  // which can be left without beginning
    return;
  }
  Hide();
  if (hasLife) return GameHelper::ShowGame();
  GameHelper::ShowWindow("UIStory");
}

void UIStart::OnBtnSound() {
  const bool on = !App::Sound()->Enabled();
  App::Sound()->SetEnabled(on);
  imageSoundDisable->SetActive(!on);
  GameSmall* game = FindGame();
  // Turning the sound on starts the music only for a game under way.
  if (on && game && game->Started()) game->PlayMusic();
}

void UIStart::OnBtnAsk() { GameHelper::ShowWindow("UIGuidePages"); }
void UIStart::OnBtnRank() { SDKSystem::ShowRank(); }
void UIStart::OnBtnGame() { SDKSystem::ShowGame(); }

bool UIStart::HasAds() { return App::Data()->AdsEnabled && SDKSystem::IsAdsReady(AdKind::Inter); }

void UIStart::AskNoAds() {
  UIDialog::ShowDialog2(1004, -1, 1005, {}, 1006, {}, UILayer::Default)->SetTouchHide(true);
}

// ---- levels ----

void UILevel::Init() {
  UIWindow::Init();
  for (engine::SceneObject* button : CommonUtil::Children(levelBtns.get())) {
    levelButtons_.push_back(button);
  }
  // Rounded up: 25 levels at 10 to a page give 24 / 10 + 1 = 3 pages. Without buttons there are no
  // pages, and nothing is divided by zero.
  pageCount_ = PageSize() == 0 ? 0 : (totalLevel - 1) / PageSize() + 1;
}

// Opens on the page last looked at; a negative page counts as the first.
void UILevel::OnShow() { SetPage(std::max(page_, 0)); }

void UILevel::SetPage(int page) {
  page_ = page;
  for (int i = 0; i < PageSize(); ++i) {
    // Pages and buttons count from 0, levels from 1: on page 2 with 10 buttons, button 4 is level
    // 25. Buttons past the last level are hidden by ShowLevel.
    ShowLevel(*levelButtons_[static_cast<size_t>(i)], page_ * PageSize() + i + 1);
  }
  textPage->SetTextRaw(std::to_string(page_ + 1));
}

void UILevel::ShowLevel(engine::SceneObject& button, int level) const {
  button.SetActive(level <= totalLevel);
  if (level > totalLevel) return;
  // The level after the best score is open, too: a score of 4 opens levels 1 to 5.
  const bool isOpen = level <= GameBase::GetScore("0") + 1;
  CommonUtil::GetChild<TextCtrl>(&button, "Text", true)->SetTextRaw(std::to_string(level));
  button.Get<engine::Button>()->SetInteractable(isOpen);
  constexpr float kMostStars = 3;
  const int stars = SecurePrefs::GetInt("star" + std::to_string(level), 0);
  // Two stars fill two thirds of the picture. A locked level, or one without stars, is drawn full
  // instead of empty.
  button.Get<engine::Image>()->SetFillAmount(
      isOpen && stars > 0 ? static_cast<float>(stars) / kMostStars : 1);
}

// Wraps round at both ends. Adding pageCount_ keeps the sum from going negative: of 3 pages, one
// back from page 0 is (0 - 1 + 3) % 3 = 2. Needs at least one page.
void UILevel::Turn(int pages) { SetPage((page_ + pages + pageCount_) % pageCount_); }

void UILevel::OnBtnLevel() {
  const engine::SceneObject* button = UISystem::CurrentSelectedSceneObject();
  if (!button) return;
  // The button's name ends in its place on the page, counted from 0: suffix 3 on page 1 with 10
  // buttons is level 14.
  const int level = page_ * PageSize() + CommonUtil::ParseSuffixInt(button->Name()) + 1;
  if (level >= totalLevel) {
    UIDialog::ShowDialog1(1011, 1012, 0, &SDKSystem::ShowComment, UILayer::Default);
    return;
  }
  Hide();
  GameHelper::ShowWindow("UIGame", std::to_string(level) + ";0");
}

// ---- the pause ----

void UIPause::OnShow() { SDKSystem::ShowAd(AdKind::Banner, true); }

void UIPause::OnHide() {
  SDKSystem::ShowAd(AdKind::Banner, false);
  // Sent from here so that the game resumes however the pause is closed; OnBtnResume therefore
  // only hides the window.
  EMIT("game_resume");
}

void UIPause::OnBtnResume() { Hide(); }

// The life that was played is lost by it.
void UIPause::OnBtnReplay() {
  Screen::Ask({.text = GameConfig::Text(2045), .no = "", .onYes = {this, [this] {
                                                                     Hide();
                                                                     EMIT("game_replay");
                                                                   }}});
}

void UIPause::OnBtnHome() {
  // The pause has to go before the windows are counted, or it would itself count as something
  // left.
  Hide();
  App::UI()->Hide("UIGame");
  // Tips don't count as windows to return to. With nothing else showing, or nothing at all, the
  // title comes up; otherwise the player lands in what is still open.
  const bool nothingIsLeft = std::ranges::all_of(
      App::UI()->ShowingWindows(),
      [](const UIWindow* window) { return dynamic_cast<const TipWindow*>(window); });
  if (nothingIsLeft) GameHelper::ShowWindow("UIStart");
}
