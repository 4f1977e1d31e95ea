// What the player has achieved in all his lives. Every third of a page brings a star, and every
// star diamonds, which the server hands out.
#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/image.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/data/config_system.h"
#include "framework/data/json.h"
#include "framework/data/value_convert.h"
#include "framework/storage/data_system.h"
#include "game/core/screen.h"
#include "game/goals/achieve_system.h"
#include "game/goals/inherit_system.h"
#include "game/online/net_api.h"
#include "game/things/thing_factory.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

// Into how many parts a page is divided; star_ runs from 0 to this.
constexpr int32_t kStars = 3;

// Its parameter is an achievement, whose page is shown.
class UIAchieve : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<TabCtrl> tab;
  Weak<TextCtrl> textNum;
  std::vector<Weak<engine::Image>> stars;
  Weak<engine::Image> prog;
  std::vector<Weak<ButtonCtrl>> btnBonus;
  std::vector<Ref<engine::Sprite>> sprStars;  // an empty and a full one

  // Fills the whole page for one kind: list, count, bar, stars and bonus buttons. The tab calls it
  // by its registered name, and OnShow and the reset call it directly.
  void OnTab(int kind) {
    const std::vector<AchieveEntry*> entries = Achievements().All(static_cast<AchieveKind>(kind));
    list->UpdateData(entries);
    list->ShowStart();
    const auto total = static_cast<int32_t>(entries.size());
    const auto reached =
        static_cast<int32_t>(std::ranges::count_if(entries, &AchieveEntry::IsReached));
    textNum->SetTextFormat({reached, total});
    prog->SetFillAmount(total > 0 ? static_cast<float>(reached) / static_cast<float>(total) : 0);
    // Whole-number division rounds down: 7 of 10 gives 21 / 10, so 2 stars, and the third comes
    // only when all are reached. An empty page has none, which also avoids dividing by 0.
    star_ = total > 0 ? reached * kStars / total : 0;
    for (int32_t i = 0; i < std::ssize(stars); ++i) {
      stars[i]->SetSprite(sprStars.at(i < star_ ? 1 : 0));
    }
    // Has to come after star_ is set, since the buttons are enabled by it.
    ShowBonuses();
  }

  // ---- buttons ----
  void CmdBonus(int i) {
    // The page is taken now, because the player may log in later and the tab may have changed by
    // then. The callback doesn't hold the window, so it still works when that has been closed.
    GameHelper::RequireLogin([page = Page(), i](int result) {
      if (result == 0) NetApi::TakeAchievementBonus(page, i);
    });
  }
  void CmdReset() {
    if (Achievements().HasReset()) return Screen::Tip(3911);
    // The window may be gone when the player answers, hence the weak reference. The reset is done
    // in either case, and only the redrawing depends on the window.
    Screen::Ask({.text = S(3598), .no = "", .onYes = [self = Weak<UIAchieve>(this)] {
                   Achievements().Reset();
                   if (self) self->OnTab(self->tab->CurSel());
                   Screen::Tip(3912);
                 }});
  }

  void Init() override {
    UIWindow::Init();
    // What the server answers arrives through these events, not as a result of the calls. A login
    // asks for the bonuses again, since AskForBonuses does nothing without one.
    Handle(NetApi::EVENT_ACH_GET, Hears(this, &UIAchieve::OnBonusesGot));
    Handle(NetApi::EVENT_ACH_BONUS, Hears(this, &UIAchieve::OnBonus));
    Handle(NetApi::EVENT_LOGIN, Hears(this, [this] { AskForBonuses(); }));
  }
  void OnShow() override {
    GameHelper::PopIn(*Owner());
    // A known achievement decides the kind; with no parameter, or one that isn't found,
    // KindWithReward chooses.
    const AchieveEntry* entry = Achievements().Find(ParamString());
    const int kind = entry ? static_cast<int>(entry->Kind()) : KindWithReward();
    // When the tab already stands on this kind the selection doesn't change, so the page is filled
    // directly; entries may have changed since it was last shown.
    if (kind == tab->CurSel()) {
      OnTab(kind);
    } else {
      tab->SetCurSel(kind);
    }
    AskForBonuses();
  }

 private:
  // Pages count from 1 and kinds from 0, so kind 0 is page "1". The same text is the key of the
  // bonus row, the page sent to the server and the first half of an entry in taken_.
  std::string Page() const { return std::to_string(tab->CurSel() + 1); }

  // The one that was looked at last, unless only another has something to collect.
  int KindWithReward() const {
    // Before any tab was chosen the selection may be below 0, which would be no valid kind.
    const int last = std::max(tab->CurSel(), 0);
    const auto hasReward = [](int kind) {
      return std::ranges::any_of(Achievements().All(static_cast<AchieveKind>(kind)),
                                 &AchieveEntry::HasReward);
    };
    if (hasReward(last)) return last;
    // Takes the lowest kind that has a reward. People is the last one looked at, so a kind added
    // behind it would need this bound moved.
    for (int kind = 0; kind <= static_cast<int>(AchieveKind::People); ++kind) {
      if (hasReward(kind)) return kind;
    }
    return last;
  }

  // Looking at the list is no reason to log in, or to call the server.
  void AskForBonuses() const {
    if (IsShowing() && App::Data()->HasLogin()) NetApi::GetAchievements();
  }

  void ShowBonuses() {
    const ConfigSystem& config = *App::Config();
    const bool isKnown = config.HasRow("achieve_bonus", Page());
    // One amount for each button, split at ";". A page without a row gives an empty text instead
    // of a failed lookup.
    std::vector<std::string> amounts = engine::text::Split(
        isKnown ? config.GetJson("achieve_bonus", Page())->Text("item") : "", ';');
    // Fits the list to the buttons: missing amounts become empty texts and surplus ones are
    // dropped, so amounts[i] exists for each button.
    amounts.resize(btnBonus.size());
    for (size_t i = 0; i < btnBonus.size(); ++i) {
      const int32_t amount = ValueConvert::ToInt(amounts[i]);
      CommonUtil::GetChild<TextCtrl>(btnBonus[i]->Owner(), "textBonus", true)
          ->SetTextRaw(std::to_string(amount));
      const bool isTaken =
          std::ranges::find(taken_, Page() + "_" + std::to_string(i)) != taken_.end();
      // A button works when it has an amount, its star is reached and it wasn't taken: with 2
      // stars the first two can be pressed, the third can't. On page 2 the second button is looked
      // up as "2_1".
      btnBonus[i]->SetInteractable(amount > 0 && std::cmp_less(i, star_) && !isTaken);
    }
  }

  // "1_0;1_1": of the first page the first two.
  void OnBonusesGot(const std::string& taken) {
    // This answer replaces the whole list, while OnBonus only adds one to it.
    taken_ = engine::text::Split(taken, ';');
    ShowBonuses();
  }
  void OnBonus(const std::string& page, int32_t index) {
    // The page comes with the event and not from the tab, so the right one is marked even if the
    // player has turned to another page meanwhile.
    taken_.push_back(page + "_" + std::to_string(index));
    ShowBonuses();
  }

  std::vector<std::string> taken_;
  // Stars of the page on show, set by OnTab and read by ShowBonuses, which also runs later when
  // the server answers.
  int32_t star_ = 0;
};
const auto type =
    engine::Register<UIAchieve, UIWindow>("UIAchieve")
        .Fields<&UIAchieve::list, &UIAchieve::tab, &UIAchieve::textNum, &UIAchieve::stars,
                &UIAchieve::prog, &UIAchieve::btnBonus, &UIAchieve::sprStars>()
        .Methods<&UIAchieve::OnTab, &UIAchieve::CmdBonus, &UIAchieve::CmdReset>();

// A row for one achievement: OnInit fills it, and a press on "use" collects the bonus and redraws
// only the buttons.
class UIAchieveItem : public ListCtrlItem {
 public:
  void OnInit() override {
    const AchieveEntry& entry = *Entry<AchieveEntry>();
    Get<TextCtrl>("name")->SetTextRaw(entry.Name());
    Get<TextCtrl>("desc")->SetTextRaw(entry.Desc());
    Get<TextCtrl>("num")->SetTextFormat({entry.Progress(), entry.Target()});
    const CountList things = entry.BonusItems();
    // The first bonus thing lends the row its icon, quality and count. Without one, the
    // achievement's own icon is used and the other two are set to 0, which clears what a former
    // entry left.
    const Ref<Thing> first = things.Empty() ? nullptr : ThingFactory::Create(things.At(0).key);
    IconCtrl& icon = *Get<IconCtrl>("icon");
    icon.SetSprite(first ? first->Icon() : GameHelper::GetIcon(entry.Row().Text("icon")));
    icon.SetQuality(first ? first->Quality() : 0);
    icon.SetDown(first ? things.At(0).value : 0);
    ShowButton(entry);
  }

  void OnSelect(const std::string& button) override {
    AchieveEntry& entry = *Entry<AchieveEntry>();
    if (button != "use") return;
    // Asked before anything is taken: when the things can't be added the player reads why, and the
    // bonus stays to be collected later.
    const std::string refusal = Heirs().CheckAdd(entry.BonusItems());
    if (!refusal.empty()) return Screen::Tip(refusal);
    entry.TakeBonus();
    ShowButton(entry);
  }

 private:
  void ShowButton(const AchieveEntry& entry) {
    // A bonus can be collected several times. The number left is shown only from 2 upwards, as the
    // button alone is enough for a single one.
    const int32_t left = entry.BonusMax() - entry.BonusGot();
    Get<TextCtrl>("textGet")->SetTextFormat({left});
    Get<TextCtrl>("textGet")->SetVisible(left > 1);
    const auto show = [this](const char* child, bool on) {
      CommonUtil::GetChild(Owner(), child, true)->SetActive(on);
    };
    show("use", entry.HasReward());
    // "on" needs both: the goal reached and nothing left to collect. While something is left, it
    // stays hidden.
    show("on", entry.IsReached() && entry.IsBonusAllGot());
    show("num", !entry.IsReached() && entry.Target() > 1);  // "0 / 1" tells nothing
  }
};
const auto itemType = engine::Register<UIAchieveItem, ListCtrlItem>("UIAchieveItem");

}  // namespace
