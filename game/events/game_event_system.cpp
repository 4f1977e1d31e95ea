/*
 * Chooses which events happen and when, and keeps what they remember between them. A round or an
 * occasion gives a trigger; Candidates() gathers the events that answer to it, and each one that
 * CanRun() and its own Roll() allow is started by Act(), which counts it against its limit. Events
 * call back into the system to start others by id through Run(), to set variables and to mark a
 * question as open. Variables, counts and the open question are saved, so Start() can put that
 * question again.
 */
#include "game/events/game_event_system.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/count_list.h"
#include "framework/data/value_convert.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/core/saved.h"
#include "game/core/screen_windows.h"
#include "game/events/game_event.h"
#include "game/events/script_text.h"
#include "game/goals/inherit_system.h"
#include "game/log/event_log.h"
#include "game/roles/role.h"

namespace {

// Nothing reads this: initialising it is what registers the system under its name.
const auto type = engine::Register<GameEventSystem, BaseScript>("GameEventSystem");

constexpr int32_t kFirstRandomId = 101;  // those below only happen when they are called
constexpr int32_t kFirstArgument = 11;   // as what an occasion is remembered

bool IsOver() { return Game().Over() || Game().Ending(); }

// While the rest of a round is at work no dialogs open; but events ask.
struct DialogsAllowed {
  // Held as a local of the coroutine, so the ban returns however that ends, also when its task is
  // destroyed halfway.
  DialogsAllowed() { EventLog::SetDlgDisabled(false); }
  ~DialogsAllowed() { EventLog::SetDlgDisabled(true); }
  // A copy would bring back the ban as soon as it went out of scope.
  DialogsAllowed(const DialogsAllowed&) = delete;
};

}  // namespace

GameEventSystem::GameEventSystem() : GameSystem("event") {}
GameEventSystem::~GameEventSystem() = default;

// ---- one event by its id ----

Ref<GameEvent> GameEventSystem::FindReady(const std::string& id, bool check) {
  // Null is an ordinary answer here: the life is over, the id is empty or "0", or the table has no
  // such row.
  if (IsOver() || id.empty() || id == "0" || !App::Config()->GetJson("event", id)) return nullptr;
  const Ref<GameEvent> event = ConfigObject::Create<GameEvent>(id);
  // Without `check` neither condition nor chance is asked, but limit and open questions still are.
  return CanRun(*event) && (!check || event->Roll()) ? event : nullptr;
}

void GameEventSystem::Act(GameEvent& event, const VoidCallback& done) {
  // Counted as it starts, not as it ends. Start() therefore takes one off for a question that was
  // left open.
  if (event.Limit() > 0) ++counts_[event.tid];
  event.Run(done);
}

bool GameEventSystem::Run(const std::string& id, bool check, const VoidCallback& done) {
  const Ref<GameEvent> event = FindReady(id, check);
  // `done` is called even if nothing happens, or an event that counts on it would wait forever.
  event ? Act(*event, done) : done();
  return event;
}

bool GameEventSystem::CanRun(const GameEvent& event) const {
  if (event.Limit() != 0 && counts_.Get(event.tid) >= event.Limit()) return false;
  // An event that is still going on can't start again, and no second question is put while one is
  // open.
  return event.IsFinished() && (askedEvent_.empty() || !event.IsChoice());
}

// ---- those that happen by themselves ----

const std::vector<Ref<GameEvent>>& GameEventSystem::All() {
  // Made once and kept until Stop(), so each event keeps its count of what is still open from one
  // round to the next.
  if (!events_.empty()) return events_;
  for (const auto& [id, value] : *App::Config()->GetJson("event")) {
    const JsonObject* row = value.As<JsonObject>();
    // Rows with a low id or without a chance are left out, and so happen only when called by their
    // id.
    if (!row || row->Int("id") < kFirstRandomId || row->Text("chance").empty()) continue;
    events_.push_back(ConfigObject::Create<GameEvent>(id.View()));
  }
  return events_;
}

// In random order, but questions come last.
GameEventSystem::EventList GameEventSystem::Candidates(EventTrigger trigger) {
  EventList all, mixed;
  if (App::Data()->GuideStep() == 1) return mixed;
  for (const Ref<GameEvent>& event : All()) {
    // Triggers are bits, so one event can answer to several: 6 is met by 2 and by 4.
    const bool isMeant =
        (static_cast<int32_t>(event->Trigger()) & static_cast<int32_t>(trigger)) != 0;
    if (isMeant) all.push_back(event.get());
  }
  for (const int i : AppUtil::DrawIndices(static_cast<int>(all.size()))) mixed.push_back(all[i]);
  // The stable form keeps the drawn order within both parts.
  std::ranges::stable_partition(mixed, [](const GameEvent* event) { return !event->IsChoice(); });
  return mixed;
}

void GameEventSystem::Check(EventTrigger trigger) {
  const EventList candidates = Candidates(trigger);
  if (candidates.empty()) return;
  const News::Page page;
  for (GameEvent* event : candidates) {
    // Asked anew for each, since an event before it may have opened a question or used up a limit.
    // Unlike RunAll(), this doesn't wait for any of them to end.
    if (CanRun(*event) && event->Roll()) Act(*event);
  }
}

// One after the other, each to its end. The player is asked only once.
Task<> GameEventSystem::RunAll(EventTrigger trigger) {
  const EventList candidates = Candidates(trigger);
  if (candidates.empty()) co_return;
  const News::Page page;
  const auto count = static_cast<float>(candidates.size());
  bool hasAsked = false;
  float tried = 0;
  for (GameEvent* event : candidates) {
    ++tried;
    // In the quiet part the first event that ends the quiet also ends the search.
    if (IsOver() || (trigger == EventTrigger::QuietRound && !isQuiet_)) break;
    if (event->IsChoice() && (hasAsked || Heirs().IsTooEarlyFor(event->tid))) continue;
    if (CanRun(*event)) {
      // Nothing was started, so there is nothing to wait for.
      if (!event->Roll()) continue;
      if (event->IsChoice() && trigger == EventTrigger::Round) Heirs().KeepQuestion(event->tid);
      hasAsked |= event->IsChoice();
      Act(*event);
    }
    // Also reached by an event that can't run because it is still going on; it is then waited for
    // as well. With 12 candidates the third reports 0.25.
    ReportProgress(tried / count);
    // The end of the life has to count too, since a question may then stay unanswered.
    co_await Until([&event] { return event->IsFinished() || IsOver(); });
  }
}

// What couldn't wait for the end of the round, as how a duel has ended, is read first.
Task<> GameEventSystem::UpdateRound() {
  const auto isRead = [] { return !EventLog::IsDlgDisabled() || !Screen::HasNotice(); };
  co_await Until([&] { return isRead() || IsOver(); });
  // Must come after the wait: once dialogs are allowed, isRead() holds at once, notice or not.
  const DialogsAllowed allowed;
  // Tell() and SetChoiceEvent() end the quiet through EndQuiet(). Only a round in which neither
  // did so goes on to the quiet events.
  isQuiet_ = true;
  co_await RunAll(EventTrigger::Round);
  if (isQuiet_) co_await RunAll(EventTrigger::QuietRound);
}

// ---- occasions ----

void GameEventSystem::OnOccasion(EventTrigger trigger, const std::vector<std::string>& what) {
  // The arguments become "11", "12" and so on: for a battle the two roles and the winning group,
  // for a gift the giver, the receiver and the things. They are set before the task starts, so
  // that conditions can read them.
  int32_t name = kFirstArgument;
  for (const std::string& text : what) SetVar(std::to_string(name++), text);
  StartTask(RunAll(trigger));
}

void GameEventSystem::OnRoleBattle(const Role& first, const Role& second, int32_t winGroup) {
  OnOccasion(EventTrigger::RoleBattle, {first.tid, second.tid, std::to_string(winGroup)});
}
void GameEventSystem::OnRoleTalk(const Role& role, const Role& other) {
  OnOccasion(EventTrigger::RoleTalk, {role.tid, other.tid});
}
void GameEventSystem::OnRoleGive(const Role& giver, const Role& receiver,
                                 const std::string& things) {
  OnOccasion(EventTrigger::RoleGive, {giver.tid, receiver.tid, things});
}

// ---- whom it is about ----

const std::string& GameEventSystem::RoleId() const {
  // A static, because a reference to it is returned. An empty roleId_ stands for the player.
  static const std::string player(kPlayerId);
  return roleId_.empty() ? player : roleId_;
}

Role& GameEventSystem::GetRole() const { return Role::Get(RoleId()); }

void GameEventSystem::SetChoiceEvent(const std::string& id) {
  // The new question takes the place of the old one; the warning is all that remains of it.
  if (!choiceEvent_.empty() && !id.empty() && id != choiceEvent_) {
    Log::Warning("the event " + choiceEvent_ + " has not been answered");
  }
  // They part ways when the game stops: choiceEvent_ is saved, while askedEvent_ is cleared. So
  // after loading CanRun() finds no question open and lets the same one be put again.
  choiceEvent_ = askedEvent_ = id;
  EndQuiet();
}

// ---- what they remember ----

int64_t GameEventSystem::Var(std::string_view name, int64_t missing) const {
  const std::string* text = vars_.Find(name);
  return text ? ValueConvert::ToLong(*text) : missing;
}

std::string GameEventSystem::VarText(std::string_view name, const std::string& missing) const {
  const std::string* text = vars_.Find(name);
  return text ? *text : missing;
}

void GameEventSystem::SetVar(std::string_view name, const std::string& value) {
  // A text of "0" is the same as none, so the name is removed and readers get their `missing`.
  value == "0" ? (void)vars_.Remove(name) : vars_.Set(name, value);
}
void GameEventSystem::SetVar(std::string_view name, int64_t value) {
  // Here a zero is stored, and Var() finds it instead of falling back to `missing`.
  vars_.Set(name, std::to_string(value));
}

void GameEventSystem::SetVars(const std::string& assignments, bool onlyMemory) {
  if (assignments.empty()) return;
  // From left to right, so a later assignment can use what an earlier one has set. Without "=" the
  // name gets an empty text.
  for (const std::string& assignment : engine::text::Split(assignments, ',')) {
    const std::vector<std::string> sides = engine::text::Split(assignment, '=');
    if (onlyMemory && !EventVarScript::IsMemory(sides[0])) continue;
    EventVarScript::SetValue(sides[0], sides.size() > 1 ? EventVarScript::GetValue(sides[1]) : "");
  }
}

int32_t GameEventSystem::GivenCount(std::string_view thingId) const {
  // "13" is the third argument of an occasion, the things in OnRoleGive().
  return ParseCountList(VarText("13")).Get(thingId);
}

// ---- a game's life ----

void GameEventSystem::Start() {
  GameSystem::Start();
  if (choiceEvent_.empty()) return;
  // Only events with a limit have a count. With a limit of 1 it goes from 1 to 0, or CanRun()
  // would turn the question down; Act() then counts it again.
  if (int32_t* count = counts_.Find(choiceEvent_)) --*count;  // it has yet to be answered
  // Without a check, as it has already had its chance.
  Run(choiceEvent_);
}

void GameEventSystem::Stop() {
  // Comes first, because running tasks hold plain pointers to the events that are let go below.
  StopTasks();
  GameSystem::Stop();
  events_.clear();
  askedEvent_.clear();
  roleId_.clear();
}

void GameEventSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  // The names are the keys in the save, so a changed one would no longer find what was stored
  // under it.
  saved("choiceEvent", choiceEvent_);
  saved("var", vars_);
  saved("limit", counts_);
}
