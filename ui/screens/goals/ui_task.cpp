// What the player is asked to do, how far he has got, and what he gets for it.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/image.h"
#include "framework/core/hears.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/events/game_event_system.h"
#include "game/goals/task_record.h"
#include "game/goals/task_system.h"
#include "game/log/news.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/find_person.h"
#include "game/things/thing_factory.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/tab_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_appoint.h"
#include "ui/screens/roles/ui_thing_info.h"
#include "ui/screens/roles/ui_thing_list.h"

namespace {

// Its parameter is a kind of tasks, or a kind, ";" and the task whose kind is shown.
class UITask : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<TabCtrl> tab;
  Weak<TextCtrl> textNum;
  Weak<engine::SceneObject> nothing;  // says that there are none

  void OnTab(int kind) {
    // The references keep the tasks alive while their progress is updated, even if one of them
    // ends and leaves the task system on the way.
    const std::vector<Ref<TaskRecord>> before = Of(kind);
    for (const Ref<TaskRecord>& task : before) task->UpdateProgress();  // which may end it
    // Asked for a second time on purpose: the update may have finished tasks, which changes their
    // order and perhaps which of them are left.
    list->UpdateData(Of(kind));
    ShowCount();
  }

  void Init() override {
    UIWindow::Init();
    // New tasks refill the list, tasks that go take only their row with them, and a finished one
    // changes just the count here; its row hears of it by itself.
    Handle("task_add", Hears(this, &UITask::OnAdd));
    Handle("task_got", Hears(this, &UITask::OnGone));
    Handle("task_remove", Hears(this, &UITask::OnGone));
    Handle("task_over", Hears(this, &UITask::ShowCount));
  }
  void OnShow() override {
    GameHelper::PopIn(*Owner());
    // Comes before the kind is chosen and the list is filled, since both depend on which tasks are
    // done.
    Events().Check(EventTrigger::Tasks);  // some of them see when a task is done
    const int kind = AskedKind();
    // A kind that is already selected is no change for the tab, so its page is filled directly.
    if (kind == tab->CurSel()) return OnTab(kind);
    tab->SetCurSel(kind);
  }

 private:
  // Those with a reward come first.
  static std::vector<Ref<TaskRecord>> Of(int kind) {
    std::vector<TaskRecord*> tasks = Tasks().All(static_cast<TaskKind>(kind));
    // Stable, so that within the done and the open ones the order of the task system is kept.
    std::ranges::stable_partition(tasks, [](const TaskRecord* task) { return task->IsDone(); });
    return {tasks.begin(), tasks.end()};
  }

  // A task that is found decides by its own kind, whatever number stands before it: "0;x" shows
  // kind 1 if x is of kind 1. If it isn't found the number counts, and everything but 1,
  // unreadable text too, leads to kind 0.
  int AskedKind() const {
    const std::vector<std::string> param = engine::text::Split(ParamString(), ';');
    if (param.empty() || param[0].empty()) return KindWithReward();
    const TaskRecord* task = param.size() > 1 ? Tasks().Find(param[1]) : nullptr;
    const int64_t kind =
        task ? static_cast<int>(task->Kind()) : engine::ParseLong(param[0]).value_or(0);
    return kind == 1 ? 1 : 0;
  }

  // The one that was looked at last, unless only the other has something to collect.
  int KindWithReward() const {
    // There are only the kinds 0 and 1, so 1 - last is the other one. A selection below 0 counts
    // as 0.
    const int last = std::max(tab->CurSel(), 0), other = 1 - last;
    const auto hasReward = [](int kind) {
      return std::ranges::any_of(Of(kind), &TaskRecord::HasReward);
    };
    return !hasReward(last) && hasReward(other) ? other : last;
  }

  void ShowCount() {
    // Counts what the list holds now and not what the task system has, so the figures fit the rows
    // after one was removed.
    const Args& tasks = list->Data();
    const auto done = std::ranges::count_if(tasks, [](const Value& entry) {
      const TaskRecord* task = entry.As<TaskRecord>();
      return task && task->IsDone();
    });
    textNum->SetTextFormat({done, tasks.size()});
    nothing->SetActive(tasks.empty());
  }

  void OnAdd() {
    // A hidden window needs no refilling, because OnShow fills it anyway.
    if (IsShowing()) OnTab(tab->CurSel());
  }
  void OnGone(const TaskRecord& task) {
    // A task of the other tab isn't in the list, and then nothing happens. Taking out the single
    // row spares the others from being built again.
    const auto found = std::ranges::find(list->Data(), Value(&task));
    if (!IsShowing() || found == list->Data().end()) return;
    list->Remove(static_cast<int>(found - list->Data().begin()));
    ShowCount();
  }
};
const auto type = engine::Register<UITask, UIWindow>("UITask")
                      .Fields<&UITask::list, &UITask::tab, &UITask::textNum, &UITask::nothing>()
                      .Methods<&UITask::OnTab>();

// A row for one task. OnInit fills in what stays the same, OnUpdate what changes with the
// progress; the latter also runs alone when an event tells of a change.
class UITaskItem : public ListCtrlItem {
 public:
  void Init() override {
    ListCtrlItem::Init();
    Handle("task_count", Hears(this, &UITaskItem::OnChange));
    Handle("task_over", Hears(this, &UITaskItem::OnChange));
  }

  void OnInit() override {
    const TaskRecord& task = *Entry<TaskRecord>();
    Get<TextCtrl>("name")->SetTextRaw(task.Name());
    Get<TextCtrl>("textDesc")->SetTextRaw(task.Desc());
    // "bg" is the button for removing and "go" the one that leads on; each is shown only when it
    // would have something to do.
    Child("bg").SetActive(task.CanRemove());
    Child("go").SetActive(WayTo(task) != Way::None);
    ShowBonus(task);
    OnUpdate();
  }

  void OnUpdate() override {
    const TaskRecord& task = *Entry<TaskRecord>();
    // At least 1, so that the bar never divides by 0. Progress past the target is cut: 7 of 5
    // shows as 5 of 5 with a full bar.
    const int32_t target = std::max(task.Target(), 1);
    Get<TextCtrl>("num")->SetTextFormat({std::min(task.Progress(), target), target});
    Get<engine::Image>("prog")->SetFillAmount(
        std::clamp(static_cast<float>(task.Progress()) / static_cast<float>(target), 0.f, 1.f));
    ShowButton(task);
  }

  void OnSelect(const std::string& button) override {
    const Ref<TaskRecord> task = Entry<TaskRecord>();  // the row may go with it
    if (button == "use") {
      const News::Page page;
      // The same button has two meanings: a done task pays out, an open one takes the things that
      // it asks for. ShowButton chooses the label by the same test.
      if (task->IsDone()) {
        task->TakeBonus();
      } else {
        task->HandInThings();
      }
      // Paying out or handing in may have ended the task, and the row may by now show another or
      // none. It is redrawn only if it still belongs to this one.
      if (Entry<TaskRecord>() == task.get()) ShowButton(*task);
    } else if (button == "icon") {
      UIThingList::ShowThings(task->BonusItems(), task->BonusDesc(), task->Name());
    } else if (button == "bg") {
      AskToRemove(task);
    } else {
      // Any other button, or a press on the row itself, leads to where the task can be done.
      GoTo(task);
    }
  }

 private:
  enum class Way { None, Thing, Person, People, Self };

  engine::SceneObject& Child(const char* name) const {
    return *CommonUtil::GetChild(Owner(), name, true);
  }

  void OnChange(const TaskRecord& task) {
    // Each row hears the events of all tasks, so it has to pick out its own. The index is tested
    // first, before the entry is asked for.
    if (Index() >= 0 && &task == Entry<TaskRecord>()) OnUpdate();
  }

  // The first of what he gets, and how many there are of it; "+2" when two other things come along,
  // "?" when nobody knows.
  void ShowBonus(const TaskRecord& task) {
    const CountList things = task.BonusItems();
    IconCtrl& icon = *Get<IconCtrl>("icon");
    const Ref<Thing> first = things.Empty() ? nullptr : ThingFactory::Create(things.At(0).key);
    // Without a bonus thing the icon comes from the task's row, and quality and count are set to
    // 0, so that nothing remains of a former entry.
    icon.SetSprite(first ? first->Icon() : GameHelper::GetIcon(task.RowText("icon")));
    icon.SetQuality(first ? first->Quality() : 0);
    icon.SetDown(first ? things.At(0).value : 0);
    // Counts kinds of things and not pieces. No thing gives -1 and so "?", a single one gives 0
    // and an empty text, three give "+2".
    const int others = static_cast<int>(things.Count()) - 1;
    icon.SetUpString(others < 0 ? "?" : others > 0 ? "+" + std::to_string(others) : "");
  }

  void ShowButton(const TaskRecord& task) {
    if (task.IsBonusAllGot()) return;
    const int32_t left = task.BonusMax() - task.BonusGot();
    Get<TextCtrl>("textGet")->SetTextFormat({left});
    Get<TextCtrl>("textGet")->SetVisible(left > 1);
    // A task of giving can be handed in once the target is reached though it isn't done yet; other
    // tasks are ready only when done.
    const bool isToGive = task.IsGiveThingTask() && !task.IsDone();
    const bool isReady = task.IsDone() || (isToGive && task.IsTargetReached());
    Get<TextCtrl>("btnName")->SetText(isToGive ? 3652 : 77104);
    // Exactly one of the two is visible: the button when there is something to press it for, else
    // the progress.
    Child("use").SetActive(isReady);
    Child("progress").SetActive(!isReady);
  }

  // ---- where a task leads ----

  static std::string FirstTarget(const TaskRecord& task) {
    // A task may have no targets, and front() of an empty list must not be called; the empty text
    // then stands for "none".
    return task.TargetIds().empty() ? "" : task.TargetIds().front();
  }
  // What he would have to give and hasn't got.
  static std::string MissingGift(const TaskRecord& task) {
    if (!task.IsAbout(TaskRoleAction::Give) || task.ThingIds().empty()) return "";
    const std::string& id = task.ThingIds().front();
    // With a target of 3 and 2 in the bag the id is returned; with 3 or more the text is empty,
    // and the way leads to the person instead.
    return Player::Get().things->Count(id) < task.Target() ? id : "";
  }
  // Decides where a task leads, without going there, so that OnInit can hide the button and GoTo
  // can follow the same answer.
  static Way WayTo(const TaskRecord& task) {
    const std::string target = FirstTarget(task);
    if (target.empty()) return Way::None;
    if (task.TargetKind() == TaskTarget::Thing) {
      // A target that begins with "?" or "#" names no single thing that could be shown. Reading
      // the first character is fine because empty targets have left above.
      return target[0] == '?' || target[0] == '#' ? Way::None : Way::Thing;
    }
    if (task.TargetKind() != TaskTarget::Role) return Way::None;
    // Has to stand before the tests of the person: whoever lacks the gift is first led to the
    // thing, even if he could already meet the one who wants it.
    if (!MissingGift(task).empty()) return Way::Thing;
    if (target == kPlayerId) return Way::Self;
    // "0" stands for no particular person, so the window of relations opens and the player chooses
    // somebody.
    return target == "0" ? Way::People : Way::Person;
  }

  static void GoTo(const Ref<TaskRecord>& task) {
    const std::string gift = MissingGift(*task), target = FirstTarget(*task);
    switch (WayTo(*task)) {
      case Way::None:
        // A task that leads nowhere can still be pressed on its row; all that is left to offer is
        // giving it up.
        return AskToRemove(task);
      case Way::Thing:
        // A missing gift goes before the target, which in that case is the person who is to get
        // it.
        return UIThingInfo::ShowThing(gift.empty() ? target : gift);
      case Way::Person:
        return Meet(target);
      case Way::People:
        GameHelper::ShowWindow("UIRelation");
        return;
      case Way::Self:
        return GameHelper::ShowRole("");
    }
  }

  // Who is here, whom the player knows, or who likes him, he finds by himself.
  static void Meet(const std::string& id) {
    const Ref<Role> role = Role::Find(id);
    // Any one reason is enough: a relation, a liking above 0, or a refusal to have him sought. If
    // the role isn't found none of them is tested and he is sought, so below this point the role
    // exists.
    const bool isKnown =
        role && (Relations().KindOf(Player::Get(), *role) != 0 ||
                 Relations().Feel(*role, Player::Get()) > 0 || !FindPerson::Refusal(id).empty());
    if (!isKnown) return GameHelper::TryFindRole(Player::Get(), id);
    UIDialogAppoint::ShowInteract(*role);
  }

  static void AskToRemove(const Ref<TaskRecord>& task) {
    // Tasks that must be kept end here with a tip, before any question is asked.
    if (!task->CanRemove()) return Screen::Tip(3836);
    // The question holds a reference to the task, whose id is needed when the player answers,
    // perhaps after its row has gone.
    Screen::Ask({.text = F(3837, {task->Name()}), .title = S(3645), .no = "", .onYes = [task] {
                   Tasks().Remove(task->tid);
                   Screen::Tip(3838);
                 }});
  }
};
const auto itemType = engine::Register<UITaskItem, ListCtrlItem>("UITaskItem");

}  // namespace
