// The round that is being played, as the player watches it: who is at work, how far that is, and
// what is told meanwhile. Showing it with a place begins the round there.
#include "engine/core/convert.h"
#include "engine/core/register.h"
#include "engine/core/text_map.h"
#include "framework/core/app.h"
#include "framework/core/common_util.h"
#include "framework/core/hears.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/core/game_system.h"
#include "game/log/event_log.h"
#include "ui/framework/binding/bound.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/lists/scroll_rect_ctrl.h"
#include "ui/framework/lists/settled_size.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/home/log_view.h"

namespace {

// The caption for a system that sends no text of its own. "shop" finds text 2060, which is then
// set into the pattern 5248. A name that is not in the table is logged as an error and shown as it
// is, so a new system needs a line here.
std::string DescOf(const GameSystem& system) {
  // Built at the first call and kept for later ones.
  static const engine::TextMap<int> names = [] {
    engine::TextMap<int> texts;
    for (const auto& [name, text] :
         std::initializer_list<std::pair<const char*, int>>{{"role", 2026},
                                                            {"relation", 2076},
                                                            {"shop", 2060},
                                                            {"fight", 5003},
                                                            {"world", 5245},
                                                            {"force", 5150},
                                                            {"place", 5115},
                                                            {"drop", 5247},
                                                            {"achieve", 3237},
                                                            {"battle", 2007},
                                                            {"map", 5246},
                                                            {"inherit", 3560},
                                                            {"task", 3645},
                                                            {"thing", 3241},
                                                            {"event", 3242},
                                                            {"log", 5236},
                                                            {"guide", 5426}}) {
      texts.Set(name, text);
    }
    return texts;
  }();
  if (const int* text = names.Find(system.Name())) {
    return BaseScript::F(5248, {BaseScript::S(*text)});
  }
  Log::Error("GetSystemDesc [" + system.Name() + "] not supported.");
  return system.Name();
}

// It can't be left before the round is over.
class UIUpdateRound : public UIWindow {
 public:
  void OnShow() override {
    UIWindow::OnShow();
    HideWayHere();
  }
  void OnCancel() override {
    // Without a game there is no round to wait for, so the window closes. FindGame is asked first,
    // and Game is reached only when there is one.
    if (!FindGame() || !Game().IsInRound()) Hide();
  }

 private:
  // A journey can begin on the map, in a list of places or in a kitchen. What comes of it is told
  // below them.
  void HideWayHere() {
    for (UIWindow* window : App::UI()->ShowingWindows()) {
      const std::string& name = window->Name();
      const bool stays = window == this || name == "UIGame" || name == "UIMap";
      // Only windows under the same parent are put away; those that hang elsewhere stay open,
      // whatever their name.
      if (!stays && window->Owner()->Parent() == Owner()->Parent()) window->Hide();
    }
  }
};
const auto windowType = engine::Register<UIUpdateRound, UIWindow>("UIUpdateRound");

// Showing it with a place starts the round, and from then on events drive it: OnSystem and
// OnProgress fill the caption and the bar, OnLog marks the page as stale for UpdateLogic, and
// OnEnd hides the view. OnViewHide then moves the guide on.
class VMUpdateRound : public ViewModelBase {
 public:
  Bound<bool> ShowRound{*this, "ShowRound"};
  // The opposite of ShowRound from the start. Change both through SetPlaying, or they can
  // contradict each other.
  Bound<bool> NotShowRound{*this, "NotShowRound", true};
  Bound<std::string> RoundDesc{*this, "RoundDesc"};
  Bound<float> RoundProg{*this, "RoundProg"};
  Bound<std::string> LogString{*this, "LogString"};
  Bound<bool> HidesNews{*this, "HidesNews"};
  Bound<std::string> Name{*this, "Name"};

  void Init() override {
    ViewModelBase::Init();
    ON_PC(Hears(this, &VMUpdateRound::OnChanged));
    Handle(GameSystem::eUpdateRoundStart, Hears(this, &VMUpdateRound::OnSystem));
    Handle(GameSystem::eUpdateRoundUpdate, Hears(this, &VMUpdateRound::OnProgress));
    Handle(GameSmall::eUpdateRoundEnd, Hears(this, &VMUpdateRound::OnEnd));
    Handle(EventLog::eAddLog, Hears(this, &VMUpdateRound::OnLog));
    // Clearing and adding share a handler, since both only mean that the page has to be built
    // again.
    Handle(EventLog::eClearLog, Hears(this, &VMUpdateRound::OnLog));
  }

  void OnViewShow(const Value& param) override {
    // Holds until OnViewHide takes it back, also when the view is shown without a place.
    EventLog::SetDlgDisabled(true);
    const std::string placeId = engine::ToText(param);
    // Without a place no round is begun and the view stays in its idle state.
    if (placeId.empty()) return SetPlaying(false);
    SetPlaying(true);
    HidesNews = App::Data()->HidesNews();
    // Asks for a page at once, even if no entry is added after the showing.
    isLogStale_ = true;
    // While a round is going on, the place that was passed is not used.
    if (!Game().IsInRound()) Game().NextRoundAsync(placeId);  // else one goes on: it is watched
    Name = LogView::Date();
  }

  void OnViewHide() override {
    ViewModelBase::OnViewHide();
    EventLog::SetDlgDisabled(false);
    App::Data()->GuideEnd(107);
    // Step 107 has been ended by now in either case; only the start of further steps is held back.
    if (FindGame() && Game().Ending()) return;  // it would cover the story of his life
    App::Data()->GuideStarts({108, 112, 201, 311});
  }

 private:
  void OnChanged(const std::string& path) {
    // Changes of the other bound fields must not write the setting.
    if (path != "HidesNews") return;
    App::Data()->SetHidesNews(HidesNews);
    isLogStale_ = true;
  }
  void SetPlaying(bool on) {
    ShowRound = on;
    NotShowRound = !on;
  }

  void OnSystem(const GameSystem& system, const std::string& text) {
    RoundDesc = text.empty() ? DescOf(system) : text;
    // A new system starts from nothing, or the bar would still show how far the last one came.
    RoundProg = 0;
  }
  void OnProgress(const GameSystem&, const std::string& text, float progress) {
    // An empty text keeps the caption, so a system can report progress alone.
    if (!text.empty()) RoundDesc = text;
    RoundProg = progress;
  }
  // A round costs one tap: the view goes by itself.
  void OnEnd() {
    // Back to idle first, as this has to happen even when there is no view to hide.
    SetPlaying(false);
    if (View() && View()->IsShowing()) View()->Hide();
  }
  // Only a mark: ten entries between two updates cost one new page, not ten.
  void OnLog() { isLogStale_ = true; }

  void UpdateLogic() override {
    // The mark is cleared before the page is built, so one that is set meanwhile leads to another
    // page at the next update.
    if (!std::exchange(isLogStale_, false)) return;
    LogString = LogView::Page();
    // LogString is already set here, so a missing view or content skips only the scrolling.
    ScrollRectCtrl* view = View() ? View()->Find<ScrollRectCtrl>("scrollRect") : nullptr;
    if (!view || !view->Content()) return;
    // Called for its effect, before the scrolling: the new text can change the height of the
    // content, and the position depends on it.
    SettledSize(*view->Content());
    CommonUtil::ScrollToStart(*view);
  }

  bool isLogStale_ = false;
};
const auto type =
    engine::Register<VMUpdateRound, ViewModelBase>("VMUpdateRound")
        .Fields<&VMUpdateRound::ShowRound, &VMUpdateRound::NotShowRound, &VMUpdateRound::RoundDesc,
                &VMUpdateRound::RoundProg, &VMUpdateRound::LogString, &VMUpdateRound::HidesNews,
                &VMUpdateRound::Name>();

}  // namespace
