// The guide to read before the first life: a few pages. Opened with a page's number it shows that
// one alone. A running game waits meanwhile, and once a page was read the rest can be skipped.
#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/tween.h"
#include "framework/core/app.h"
#include "framework/core/common_util.h"
#include "framework/core/hears.h"
#include "framework/storage/secure_prefs.h"
#include "game/core/game_base.h"
#include "platform/sdk_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/page_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"

namespace {

// Shows the guide and finds out which pages have been read. UpdateLogic follows the selected page,
// and SetPage stops the clock of the page left and starts that of the page entered. When the clock
// runs out the page emits its number; the window then, if a game has started, records it and
// offers to skip.
constexpr const char* kPageRead = "guide_end";   // with the number of the page
constexpr const char* kFurthest = "guide_page";  // the preference that keeps the highest of them
constexpr const char* kPulse = "skip_effect";

// Its object bears the number of the page.
class UIGuidePage : public BaseCtrl {
 public:
  float readSeconds = 3;  // until it counts as read

  // Begins the reading time from zero or cancels it, so a page left early isn't counted, and
  // coming back to it starts over.
  void Activate(bool on) {
    isRead_ = false;
    CancelCalls("End");
    if (on) CallLater("End", readSeconds, true);
  }
  void End() {
    // The exchange sets the flag and gives its former value, so a page is reported once for each
    // activation, however often End is called.
    if (!std::exchange(isRead_, true)) EMIT(kPageRead, {Number()});
  }
  void Active() override {
    BaseCtrl::Active();
    Get<TextCtrl>("textTitle")->SetTextFormat({Number() + 1});
  }

 private:
  // A name that is no number counts as page 0.
  int64_t Number() const { return engine::ParseLong(Owner()->Name()).value_or(0); }

  bool isRead_ = false;
};
const auto pageType = engine::Register<UIGuidePage, BaseCtrl>("UIGuidePage")
                          .Fields<&UIGuidePage::readSeconds>()
                          .Methods<&UIGuidePage::End>();

class UIGuidePages : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<PageCtrl> pageCtrl;
  Weak<TabCtrl> tabCtrl;
  Weak<engine::SceneObject> btnSkip, btnHide;

  static inline bool Guiding = false;

  void OnTab(int page) {
    // Ignored while hidden, so a change of tab can't turn the pages of a closed guide.
    if (IsShowing()) pageCtrl->SetCurSel(page);
  }

  void Init() override {
    UIWindow::Init();
    Handle(kPageRead, Hears(this, &UIGuidePages::OnPageRead));
  }

  void OnShow() override {
    UIWindow::OnShow();
    SDKSystem::ShowAd(AdKind::Banner, false);  // nothing else is to be read now
    Guiding = true;
    btnSkip->SetActive(false);
    // With "2" page 2 is shown alone, without tabs or hide button; a parameter that is no number
    // opens the whole guide at page 0.
    const std::optional<int64_t> page = engine::ParseLong(ParamString());
    pageCtrl->SetCurPage(static_cast<int>(page.value_or(0)), false);
    pageCtrl->SetEnabled(!page);
    tabCtrl->Owner()->SetActive(!page);
    btnHide->SetActive(!page);
    if (GameBase::GameStarted()) GameBase::Running()->PauseGame(true);
  }

  void OnHide() override {
    Guiding = false;
    if (App::UI()->IsShowing("UIStart")) SDKSystem::ShowAd(AdKind::Banner, true);
    // Stops the clock of the page on view. It also sets page_ to -1, without which reopening at
    // the same page would look like no change and never start its clock.
    SetPage(-1);
    engine::Tween::StopAll(kPulse);
    // The pulse may have been stopped anywhere up to 1.5 times the size.
    SkipText().SetLocalScale({1, 1, 1});
    if (GameBase::GameStarted()) GameBase::Running()->PauseGame(false);
  }

 private:
  engine::SceneObject& SkipText() const { return *CommonUtil::GetChild(btnSkip.get(), "Text"); }

  void UpdateLogic() override { SetPage(pageCtrl->CurSel()); }

  void SetPage(int page) {
    if (page == page_) return;
    ActivatePage(page_, false);
    page_ = page;
    ActivatePage(page_, true);
    if (page >= 0) tabCtrl->SetCurSel(page);
  }
  void ActivatePage(int index, bool on) {
    UIGuidePage* page = index < 0 ? nullptr : pageCtrl->GetPage<UIGuidePage>(index);
    if (page) page->Activate(on);
  }

  void OnPageRead(int32_t page) {
    if (!IsShowing() || !GameBase::GameStarted()) return;
    // Only the highest is kept: with 3 stored, reading page 1 changes nothing. The default of -1
    // lets page 0 count.
    if (page > SecurePrefs::GetInt(kFurthest, -1)) SecurePrefs::SetInt(kFurthest, page);
    btnSkip->SetActive(true);
    engine::SceneObject* text = &SkipText();
    // A pulse runs forever, so the one begun by an earlier page is ended before another starts.
    engine::Tween::StopAll(kPulse);
    engine::Tween::Start(
        engine::InSequence({engine::ScaleTo(text, 1.5f, 0.5f), engine::ScaleTo(text, 1, 0.25f)})
            .Forever()
            .InRealTime()
            .Named(kPulse));
  }

  int page_ = -1;
};
const auto type = engine::Register<UIGuidePages, UIWindow>("UIGuidePages")
                      .Fields<&UIGuidePages::pageCtrl, &UIGuidePages::tabCtrl,
                              &UIGuidePages::btnSkip, &UIGuidePages::btnHide>()
                      .Methods<&UIGuidePages::OnTab>();

}  // namespace
