/*
 * Queues what the game tells and prints it in order, to the chronicle and to the listeners of
 * eAddLog. Add fills entries_, and UpdateLogic takes them out one by one until the queue is empty
 * or a dialog opens. An open dialog sets isAsking_, which holds up all that follows; the callbacks
 * given to the dialog clear it, and a later update goes on. Between page markers entries gather in
 * pageEntries_, and FlushPage shows them together. A Choice is printed at once, but asked from
 * questions_, as soon as dialogs are allowed.
 */
#include "game/log/event_log.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/data/game_config.h"
#include "game/core/game_base.h"
#include "game/core/screen_windows.h"
#include "game/log/chronicle.h"

namespace {

const auto type = engine::Register<EventLog, BaseScript>("EventLog");

constexpr int kMaxChars = 1600;   // visible ones in a dialog
constexpr int kAlarm = 6;         // the sound of what can't wait
constexpr int32_t kNews = 84951;  // the title of several kinds

const char* ColorOf(EventLogKind kind) {
  switch (kind) {
    case EventLogKind::Bad:
      return "#FF8471";
    case EventLogKind::Good:
      return "#7FDC95";
    case EventLogKind::Warn:
    case EventLogKind::Choice:
      return "#F3C75A";
    default:
      return "white";
  }
}

std::string LineOf(const EventLog::Entry& entry) {
  std::string line = GameConfig::Format(3024, {entry.title, entry.text});
  if (entry.kind != EventLogKind::Log) line = EventLog::Colored(entry.kind, line);
  return (entry.isOthers ? "<i>" + line + "</i>" : line) + "\n";
}

// They lead somewhere from the page only.
std::string WithoutLinks(std::string text) {
  for (const std::string_view tag : {"<a href=", "</a>"}) {
    for (size_t at = text.find(tag); at != text.npos; at = text.find(tag, at)) {
      // After the erase the rest of the text has moved up to at, so the search goes on from the
      // same place.
      text.erase(at, engine::text::EndOfTag(text, at) - at);
    }
  }
  return text;
}

// Rests on the order of EventLogKind: what comes after Choice is no text, but steers rounds and
// pages.
bool IsMarker(EventLogKind kind) { return kind > EventLogKind::Choice; }

}  // namespace

EventLog::EventLog() : told_(Make<Chronicle>()) {}
EventLog::~EventLog() = default;

std::string EventLog::Text(bool withNews) const { return told_->Text(withNews); }

void EventLog::Init() {
  SingletonScript::Init();
  News::BeginGame();
  // The counters are static and outlive the log object. A count left over from before would keep
  // the new log silent.
  disabled_.Reset();
  dialogsDisabled_.Reset();
  Handle("game_reset", Hears(this, &EventLog::OnReset));
}

std::string EventLog::Colored(EventLogKind kind, const std::string& text) {
  return std::string("<color=") + ColorOf(kind) + ">" + text + "</color>";
}

// ---- writing ----

void EventLog::Add(Entry entry) {
  EventLog* log = Instance();
  // Markers are kept even while the log is disabled, since a lost one would leave the page
  // brackets unpaired. A Choice is kept because somebody needs its answer.
  const bool isKept = IsMarker(entry.kind) || entry.kind == EventLogKind::Choice || !IsDisabled();
  if (!log || !isKept) return;
  entry.isOthers = isOthers_ && entry.kind != EventLogKind::Choice;
  log->entries_.push_back(std::move(entry));
}

EventLog::Entry* EventLog::FindStory() {
  EventLog* log = Instance();
  if (!log) return nullptr;
  // Searches from the back, so the latest story wins. The pointer survives further calls of Add,
  // as a deque doesn't move its elements when it grows at the end, but not the removal of its
  // entry.
  const auto found = std::find_if(log->entries_.rbegin(), log->entries_.rend(),
                                  [](const Entry& entry) { return entry.isStory; });
  return found == log->entries_.rend() ? nullptr : &*found;
}

void EventLog::BeginRound() { Add({.kind = EventLogKind::Round}); }

void EventLog::SetDisabled(bool disabled) {
  disabled ? disabled_.Increment() : disabled_.Decrement();
}

void EventLog::SetDlgDisabled(bool disabled) {
  disabled ? dialogsDisabled_.Increment() : dialogsDisabled_.Decrement();
}

// ---- printing ----

void EventLog::Print() {
  if (EventLog* log = Instance()) log->UpdateLogic();
}

void EventLog::UpdateLogic() {
  // Comes before the test for IsDisabled, so the rest is printed at the end of the game even while
  // the log is disabled.
  if (const GameBase* game = GameBase::Running(); game && game->Over()) return PrintRest();
  if (IsDisabled()) return;
  while (!isAsking_) {
    // Questions go before further entries. While dialogs are disabled or a notice is up they wait,
    // and the printing of lines goes on without them.
    if (!questions_.empty() && !IsDlgDisabled() && !Screen::HasNotice()) {
      const Entry question = std::move(questions_.front());
      questions_.pop_front();
      AskToChoose(question);
    } else if (!entries_.empty()) {
      PrintNext();
    } else {
      return;
    }
  }
}

void EventLog::PrintNext() {
  // A copy, because pop_front destroys the original while the entry is still needed.
  const Entry entry = entries_.front();
  const bool isInPage = page_.IsActive();
  if (entry.kind > EventLogKind::Choice) {
    entries_.pop_front();
    if (entry.kind == EventLogKind::BeginPage) {
      page_.Increment();
    } else if (entry.kind == EventLogKind::Round) {
      told_->BeginRound();
    } else if (entry.kind == EventLogKind::Page || !page_.Decrement().IsActive()) {
      FlushPage();
    }
    return;
  }
  if (isInPage && !entry.IsAsking()) {
    entries_.pop_front();
    return pageEntries_.push_back(entry);
  }
  // An entry that wants an answer can't be gathered, so what came before it is shown first. If
  // that opens a dialog, the entry stays at the front of the queue and is met again once the
  // dialog is closed; pageEntries_ is empty by then, and the entry gets its turn.
  if (isInPage) FlushPage();
  if (isAsking_) return;  // the page's own dialog comes first

  entries_.pop_front();
  Append({entry});
  if (entry.kind == EventLogKind::Choice) {
    // Only queued here: the loop in UpdateLogic asks it when nothing stands in the way.
    questions_.push_back(entry);
  } else if (entry.kind != EventLogKind::Log && !IsDlgDisabled()) {
    Ask(entry);
  }
}

// The game is over: what is left comes as one page, and nobody is asked any more.
void EventLog::PrintRest() {
  questions_.clear();
  if (entries_.empty() && pageEntries_.empty()) return;
  for (const Entry& entry : std::exchange(entries_, {})) {
    // Leaves out markers, and entries with a second button, as they would need a decision.
    if (entry.kind <= EventLogKind::Choice && !entry.no) pageEntries_.push_back(entry);
  }
  FlushPage();
  // The closing markers were dropped with the rest, so open brackets would never end by
  // themselves.
  page_.Reset();
}

void EventLog::FlushPage() {
  const std::vector<Entry> entries = std::exchange(pageEntries_, {});
  if (entries.empty()) return;
  Append(entries);
  const auto isPlain = [](const Entry& entry) { return entry.kind == EventLogKind::Log; };
  // The lines are in the log by now. A page of plain Log entries, or one told while dialogs are
  // disabled, opens no dialog and doesn't hold up the queue.
  if (std::ranges::all_of(entries, isPlain) || IsDlgDisabled()) return;
  isAsking_ = true;
  std::string lines;
  for (const Entry& entry : entries) lines += LineOf(entry);
  lines = AppUtil::CollapseRepeatedLines(lines, kMaxChars);
  if (lines.ends_with('\n')) lines.pop_back();
  const std::string& title = entries.front().title;
  // A title shared by all entries is kept; a mixed page gets the general one.
  const bool isOfOneKind =
      std::ranges::all_of(entries, [&](const Entry& entry) { return entry.title == title; });
  Screen::Ask({.text = WithoutLinks(lines),
               .title = isOfOneKind ? title : GameConfig::Text(kNews),
               .onYes = ThenGoOn({}),
               .onLeave = ThenGoOn({}),
               .isList = true});
}

void EventLog::Append(const std::vector<Entry>& entries) {
  std::string text;
  for (const Entry& entry : entries) {
    const std::string line = LineOf(entry);
    std::vector<std::string> lines = engine::text::Split(line, '\n');
    // The chronicle gets the lines without colours, while the listeners get them coloured.
    // isOthers decides whether they count as news or as the player's own.
    for (std::string& part : lines) part = AppUtil::StripColorTags(part);
    told_->Add(engine::text::Join(lines, "\n"), entry.isOthers);
    text += line;
  }
  EMIT(eAddLog, {text});
}

// ---- asking ----

// Somebody may be waiting for the answer: then the dialog can't be left without one.
void EventLog::Ask(const Entry& entry) {
  const bool isAlarm = entry.kind == EventLogKind::Warn;
  // Set before the dialog opens: if it were set afterwards, an answer given during the call would
  // be undone.
  isAsking_ = true;
  Screen::Ask({.text = WithoutLinks(EventLog::Colored(entry.kind, entry.text)) + "\n",
               .title = entry.title,
               .yes = entry.yes,
               .no = entry.no,
               .onYes = ThenGoOn(entry.onYes),
               .onNo = ThenGoOn(entry.onNo),
               .onLeave = ThenGoOn({}),
               .mustAnswer = isAlarm || entry.IsAsking()});
  if (isAlarm) Screen::PlaySound(kAlarm);
}

void EventLog::AskToChoose(const Entry& entry) {
  isAsking_ = true;
  // onChosen is copied into the callback, because the entry is a local of UpdateLogic and gone by
  // the time the player chooses.
  const auto answer = [this, onChosen = entry.onChosen](int32_t option) {
    isAsking_ = false;
    onChosen(option);
  };
  Screen::Choose({.text = EventLog::Colored(entry.kind, entry.text) + "\n",
                  .title = entry.title,
                  .options = entry.options,
                  .obstacles = entry.obstacles,
                  .onChosen = {this, answer}});
  Screen::PlaySound(kAlarm);
}

VoidCallback EventLog::ThenGoOn(const VoidCallback& answer) {
  return {this, [this, answer] {
            // Cleared before the answer runs, so that an answer which calls Print finds the log
            // ready to go on.
            isAsking_ = false;
            answer();
          }};
}

void EventLog::OnReset() {
  told_ = Make<Chronicle>();
  entries_.clear();
  questions_.clear();
  // The dialog belonged to the old game; left set, this would make the new log wait for it. The
  // counters of SetDisabled and SetDlgDisabled are not touched here, only in Init.
  isAsking_ = false;
  pageEntries_.clear();
  page_.Reset();
  EMIT(eClearLog);
}
