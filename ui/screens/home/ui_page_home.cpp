// The page that the game is played from: what has happened, who is near, and on to the next round.
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/image.h"
#include "engine/ui/panel.h"
#include "engine/ui/toggle.h"
#include "framework/core/app.h"
#include "framework/core/common_util.h"
#include "framework/core/hears.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/goals/task_system.h"
#include "game/log/event_log.h"
#include "game/log/guide_step.h"
#include "game/places/place.h"
#include "game/places/place_system.h"
#include "game/places/place_visitors.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/world/world_system.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/scroll_rect_ctrl.h"
#include "ui/framework/lists/settled_size.h"
#include "ui/framework/windows/page_base.h"
#include "ui/framework/windows/shared_windows.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_tip.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/home/log_view.h"
#include "ui/screens/home/meetings.h"
#include "ui/screens/places/vm_place_select.h"
#include "ui/screens/roles/ui_dialog_appoint.h"
#include "ui/screens/roles/vm_role_select.h"

namespace {

// Collects what events report as changed and draws it together. The handlers for rounds, people,
// rows, log and tasks only set bits in stale_; UpdateLogic takes the bits and redraws those parts,
// once there is a started game with a player. Places that are founded, removed or renamed change
// their list directly instead. The buttons open other windows or hand the people on view to
// Meetings, and links in the log lead to a window or a person.
class UIPageHome : public PageBase {
 public:
  void Init() override {
    PageBase::Init();
    Handle("game_start", Hears(this, &UIPageHome::OnRound));
    Handle("next_round", Hears(this, &UIPageHome::OnRound));
    Handle("place_set", Hears(this, &UIPageHome::OnRound));
    Handle("place_add_round_role", Hears(this, &UIPageHome::OnPeople));
    Handle("role_set_appoint", Hears(this, &UIPageHome::OnPeople));
    Handle(GuideSystem::eGuidePeople, Hears(this, &UIPageHome::OnPeople));
    Handle("role_set_power", Hears(this, &UIPageHome::OnRows));
    Handle("player_relation", Hears(this, &UIPageHome::OnRows));  // a friend doesn't want his life
    Handle("place_add", Hears(this, &UIPageHome::OnPlaceAdd));
    Handle("place_remove", Hears(this, &UIPageHome::OnPlaceRemove));
    Handle("place_name", Hears(this, &UIPageHome::OnPlaceName));
    for (const char* event : {"task_add", "task_count", "task_over", "task_got", "task_remove"}) {
      Handle(event, Hears(this, [this] { stale_ |= kTasks; }));
    }
    Handle(EventLog::eAddLog, Hears(this, &UIPageHome::OnLog));
    Handle(EventLog::eClearLog, Hears(this, &UIPageHome::OnLog));
    // Both are heard, since a window that opens and one that closes can each change whether the
    // page is covered.
    for (const auto event : {UIWindow::EVENT_SHOW, UIWindow::EVENT_HIDE}) {
      Handle(event, Hears(this, &UIPageHome::OnWindow), App::UI());
    }
  }
  void OnActivate() override {
    PageBase::OnActivate();
    if (GameBase::GameStarted()) App::Data()->GuideStarts({112, 201, 311});
  }
  // The texts on view were made in the former language, so all parts are drawn again.
  void OnChangeLanguage(const Args& args) override { stale_ = kAll; }

  // ---- buttons ----
  void OnBtnNext() {
    // Does nothing during a round, so a repeated press can't ask for another one.
    if (!Game().IsInRound()) GameHelper::ShowWindow("UIUpdateRound", Game().PlaceId());
  }
  void OnHidesNews(bool on) {
    App::Data()->SetHidesNews(on);
    stale_ |= kLog;
  }
  void OnBtnTask() { GameHelper::ShowWindow("UITask"); }
  void OnBtnDiamond() { GameHelper::ShowWindow("UIShopDiam"); }
  void OnBtnWorld() { GameHelper::ShowWindow("UIWorldMap"); }
  void OnBtnRelation() { GameHelper::ShowWindow("UIRelation"); }
  void OnBtnAppoint() {
    Ids ids;
    // Goes by the rows on view, so whoever ShowPeople has left out is not invited either. Values
    // that aren't roles are passed over.
    for (const Value& role : List("listPlaceRoles").Data()) {
      if (role.As<Role>()) ids.push_back(role.As<Role>()->tid);
    }
    Meetings::ArrangeAll(ids);
  }
  void OnBtnFight() { Meetings::MeetAllDue(); }
  void OnBtnData() { ShowDataList(!DataList().IsActive()); }
  void OnBtnDataRole() {
    ShowDataList(false);
    const RoleRows& rows = *AllRoles().rows;
    Ids ids;
    for (const JsonObject* row : rows.Humans()) ids.push_back(row->Text("id"));
    // Strongest first; those of equal power keep the order that Humans() gave them.
    std::ranges::stable_sort(ids, std::ranges::greater(),
                             [&rows](const std::string& id) { return rows.PowerOf(id); });
    VMRoleSelect::Browse(std::move(ids));
  }
  void OnBtnDataPlace() {
    ShowDataList(false);
    VMPlaceSelect::Browse(AllPlaces().PlaceIds());
  }
  void OnBtnDataForce() {
    ShowDataList(false);
    VMForceSelect::Browse();
  }
  // In the log: a name leads to somebody, and other words to a window, as "UIShop;1" does.
  void OnLink(const std::string& target) {
    if (target.starts_with("UI")) {
      std::vector<std::string> words = engine::text::Split(target, ';');
      // Makes sure there are two words: "UIShop" alone gets an empty parameter, and anything after
      // a second semicolon is dropped.
      words.resize(2);
      GameHelper::ShowWindow(words[0], words[1]);
      return;
    }
    Role* role = Role::Find(target);
    // A name that leads to nobody, or to the player himself, does nothing.
    if (role && !role->IsPlayer()) UIDialogAppoint::ShowInteract(*role);
  }

 private:
  // Bits, so that changes add up: people and log together are 2 + 8 = 10. kAll is the sum of the
  // five parts before it; kEnd stays outside, as only ShowLog asks for it.
  enum Part : unsigned {
    kPlaces = 1,
    kPeople = 2,
    kRows = 4,
    kLog = 8,
    kTasks = 16,
    kAll = 31,
    kEnd = 32
  };

  void OnRound() { stale_ = kAll; }
  void OnPeople() { stale_ |= kPeople; }
  void OnRows() { stale_ |= kRows; }  // hundreds of times in a round
  void OnLog() { stale_ |= kLog; }

  // What was achieved is told when nothing lies over the page, or over a dungeon, any more.
  void OnWindow() {
    const auto isPage = [](const UIWindow* window) {
      return window->Name() == "UIGame" || window->Name() == "UIMap";
    };
    const auto isCover = [isPage](const UIWindow* window) {
      return !isPage(window) && !dynamic_cast<const TipWindow*>(window) &&
             !dynamic_cast<const UIBackground*>(window);
    };
    const std::vector<UIWindow*> showing = App::UI()->ShowingWindows();
    // Held only while a page and a cover show together: UIGame alone doesn't hold it, UIGame under
    // UIPause does, and without UIGame or UIMap nothing does.
    UITipAchieve::SetHeld(std::ranges::any_of(showing, isPage) &&
                          std::ranges::any_of(showing, isCover));
  }

  // A founded place is on the list until the next round, wherever it lies.
  void OnPlaceAdd(const Place& place) { EditPlaces(place, true); }
  void OnPlaceRemove(const Place& place) { EditPlaces(place, false); }
  void EditPlaces(const Place& place, bool isNew) {
    Args ids = List("listPlace").Data();
    // Done for a new place too, so one that is already listed moves to the end instead of
    // appearing twice.
    std::erase_if(ids, [&place](const Value& id) { return engine::ToText(id) == place.tid; });
    if (isNew) ids.push_back(place.tid);
    List("listPlace").UpdateData(ids);
  }
  void OnPlaceName() {
    // The ids are the same, so the rows are only drawn again and the list isn't rebuilt.
    List("listPlace").UpdateAll();
    stale_ |= kLog;  // its heading names the place
  }

  // Whatever has changed in a frame is shown once, at its end.
  void UpdateLogic() override {
    // Returns before the bits are cleared, so what changed while there was no game or player is
    // still drawn later.
    if (stale_ == 0 || !GameBase::GameStarted() || !Player::Find()) return;
    // Cleared before drawing and not after it, because ShowLog sets kEnd meanwhile: that bit has
    // to survive until the next update.
    const unsigned stale = std::exchange(stale_, 0);
    if (stale & kPlaces) ShowPlaces();
    // New lists bring new rows, so a separate refresh is needed only when the people stay the
    // same. With both bits set, 2 + 4 = 6, ShowPeople alone runs.
    if (stale & kPeople) {
      ShowPeople();
    } else if (stale & kRows) {
      List("listPlaceRoles").UpdateAll();
      List("listAppointedRoles").UpdateAll();
    }
    if (stale & kEnd) CommonUtil::ScrollToStart(*Get<ScrollRectCtrl>("scrollRect"));
    if (stale & kLog) ShowLog();
    if (stale & kTasks) Get<engine::Image>("taskDot")->Owner()->SetActive(Tasks().HasReward());
  }

  void ShowPlaces() {
    const std::string here = Game().PlaceId();
    Ids ids;
    // The present place leads the list, and the search below keeps it from appearing again among
    // its neighbours.
    if (!here.empty()) ids.push_back(here);
    for (const std::string& id : World().NeighbourIds(here)) {
      if (std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
    }
    List("listPlace").UpdateData(ids);
  }

  void ShowPeople() {
    RoleList present;
    // Without a place the list stays empty, and the update below clears the rows of the former
    // one.
    if (const Place* place = Game().FindPlace()) present = place->visitors->Roles();
    // Whoever has fought or already has a meeting arranged is taken off, so a person who gets an
    // appointment leaves this list when "role_set_appoint" is heard.
    std::erase_if(
        present, [](const Role* role) { return role->HasFought() || Meetings::IsArranged(*role); });
    std::ranges::stable_sort(present, std::ranges::greater(), &Role::Power);
    List("listPlaceRoles").UpdateData(present);
    AppointList expecting;
    for (const Ref<AppointRecord>& appoint : Player::Get().appoints->All()) {
      // Being held up removes only an appointment with a date; a standing one is listed all the
      // same. Those whose role can't be found, or who have fought, are left out in either case.
      const bool isDated = appoint->Round() != AppointRecord::kStanding;
      if (!appoint->FindRole() || appoint->HasFought() || (isDated && appoint->IsHeldUp()))
        continue;
      expecting.push_back(appoint);
    }
    std::ranges::stable_sort(expecting, {}, &AppointRecord::Round);  // who wants his life, first
    List("listAppointedRoles").UpdateData(Args(expecting.begin(), expecting.end()));
    // Asked of the appointments themselves and not summed from the rows above, which are only a
    // selection. The text is hidden at 0.
    const int64_t bound = Player::Get().appoints->Cost();
    Get<TextCtrl>("textBound")->SetVisible(bound > 0);
    Get<TextCtrl>("textBound")->SetTextFormat({GameText::BigNumber(bound)});
  }

  void ShowLog() {
    Get<engine::Panel>("log")->SetTitle(LogView::Date());
    const Place* place = Game().FindPlace();
    // Rounds are counted from 0 but shown from 1. Without a place its name is left empty.
    Get<TextCtrl>("textPlace")->SetTextFormat({Game().Round() + 1, place ? place->Name() : ""});
    // Set silently, so that drawing the log doesn't set off OnHidesNews, which would mark the log
    // as stale again.
    Get<engine::Toggle>("hidesNews")->SetIsOnSilently(App::Data()->HidesNews());
    Get<TextCtrl>("textLog")->SetTextRaw(LogView::Page());
    ScrollRectCtrl& view = *Get<ScrollRectCtrl>("scrollRect");
    // The new text may have changed the height, so the size is settled before the view is
    // scrolled.
    if (view.Content()) SettledSize(*view.Content());
    CommonUtil::ScrollToStart(view);
    stale_ |= kEnd;  // once more when the page itself has got its size
  }

  // UIGame::OnCancel looks for the same object by this name and closes it first, so a new name
  // must be given in both.
  engine::SceneObject& DataList() const {
    return *CommonUtil::GetChild(Owner(), "goDataList", true);
  }
  void ShowDataList(bool isShown) { DataList().SetActive(isShown); }
  ListCtrl& List(const char* name) const { return *Get<ListCtrl>(name); }

  // Begins with all parts marked, so the first update with a game and a player draws the whole
  // page without waiting for an event.
  unsigned stale_ = kAll;
};
const auto type =
    engine::Register<UIPageHome, PageBase>("UIPageHome")
        .Methods<&UIPageHome::OnBtnNext, &UIPageHome::OnHidesNews, &UIPageHome::OnBtnTask,
                 &UIPageHome::OnBtnDiamond, &UIPageHome::OnBtnWorld, &UIPageHome::OnBtnRelation,
                 &UIPageHome::OnBtnAppoint, &UIPageHome::OnBtnFight, &UIPageHome::OnBtnData,
                 &UIPageHome::OnBtnDataRole, &UIPageHome::OnBtnDataPlace,
                 &UIPageHome::OnBtnDataForce, &UIPageHome::OnLink>();

}  // namespace
