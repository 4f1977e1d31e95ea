#include "game/log/event_log.h"

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/game_base.h"
#include "game/core/screen.h"

namespace {

const auto type = engine::Register<EventLog, BaseScript>("EventLog");

constexpr int kMaxChars = 1600;  // visible ones: older lines go
constexpr int kAlarm = 6;        // the sound of what can't wait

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

std::string Colored(const EventLog::Entry& entry, const std::string& text) {
  return std::string("<color=") + ColorOf(entry.kind) + ">" + text + "</color>";
}

std::string LineOf(const EventLog::Entry& entry) {
  std::string line = GameConfig::Format(3024, {entry.title, entry.text});
  if (entry.kind != EventLogKind::Log) line = Colored(entry, line);
  return (entry.isOthers ? "<i>" + line + "</i>" : line) + "\n";
}

bool IsMarker(EventLogKind kind) {
  return kind == EventLogKind::BeginPage || kind == EventLogKind::EndPage;
}

}  // namespace

void EventLog::Init() {
  SingletonScript::Init();
  disabled_.Reset();
  dialogsDisabled_.Reset();
  Handle("game_reset", {this, &EventLog::OnReset});
}

// ---- writing ----

void EventLog::Add(Entry entry) {
  EventLog* log = Instance();
  const bool isKept = IsMarker(entry.kind) || entry.kind == EventLogKind::Choice || !IsDisabled();
  if (!log || !isKept) return;
  entry.isOthers = isOthers_ && entry.kind != EventLogKind::Choice;
  log->entries_.push_back(std::move(entry));
}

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
  if (const GameBase* game = GameBase::Running(); game && game->Over()) return PrintRest();
  if (IsDisabled()) return;
  while (!isAsking_) {
    if (!questions_.empty() && !IsDlgDisabled()) {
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
  const Entry entry = entries_.front();
  const bool isInPage = page_.IsActive();
  if (entry.kind > EventLogKind::Choice) {
    entries_.pop_front();
    if (entry.kind == EventLogKind::BeginPage) {
      page_.Increment();
    } else if (entry.kind == EventLogKind::Page || !page_.Decrement().IsActive()) {
      FlushPage();
    }
    return;
  }
  if (isInPage && !entry.IsAsking()) {
    entries_.pop_front();
    return AddToPage(entry);
  }
  if (isInPage) FlushPage();
  if (isAsking_) return;  // the page's own dialog comes first

  entries_.pop_front();
  Append(LineOf(entry));
  if (entry.kind == EventLogKind::Choice) {
    questions_.push_back(entry);
  } else if (entry.kind != EventLogKind::Log && !IsDlgDisabled()) {
    Ask(entry);
  }
}

// The game is over: what is left comes as one page, and nobody is asked any more.
void EventLog::PrintRest() {
  questions_.clear();
  if (entries_.empty() && pageText_.empty()) return;
  for (const Entry& entry : std::exchange(entries_, {})) {
    if (entry.kind <= EventLogKind::Choice && !entry.no) AddToPage(entry);
  }
  FlushPage();
  page_.Reset();
}

void EventLog::AddToPage(const Entry& entry) {
  if (pageTitle_.empty()) pageTitle_ = entry.title;
  pageText_ += LineOf(entry);
  isPageAlert_ |= entry.kind != EventLogKind::Log;
}

void EventLog::FlushPage() {
  const std::string text = std::exchange(pageText_, {}), title = std::exchange(pageTitle_, {});
  const bool isAlert = std::exchange(isPageAlert_, false);
  if (text.empty()) return;
  Append(text);
  if (!isAlert || IsDlgDisabled()) return;
  isAsking_ = true;
  std::string lines = AppUtil::CollapseRepeatedLines(text, kMaxChars);
  if (lines.ends_with('\n')) lines.pop_back();
  Screen::Ask({.text = lines,
               .title = title,
               .onYes = ThenGoOn({}),
               .onLeave = ThenGoOn({}),
               .isList = true});
}

void EventLog::Append(const std::string& text) {
  std::vector<std::string> lines = engine::text::Split(text, '\n');
  for (std::string& line : lines) line = AppUtil::StripColorTags(line);
  text_ = AppUtil::CollapseRepeatedLines(text_ + engine::text::Join(lines, "\n"), kMaxChars);
  EMIT(eAddLog, {text});
}

// ---- asking ----

// Somebody may be waiting for the answer: then the dialog can't be left without one.
void EventLog::Ask(const Entry& entry) {
  const bool isAlarm = entry.kind == EventLogKind::Warn;
  isAsking_ = true;
  Screen::Ask({.text = Colored(entry, entry.text) + "\n",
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
  const auto answer = [this, onChosen = entry.onChosen](int32_t option) {
    isAsking_ = false;
    onChosen(option);
  };
  Screen::Choose({.text = Colored(entry, entry.text) + "\n",
                  .title = entry.title,
                  .options = entry.options,
                  .onChosen = {this, answer}});
  Screen::PlaySound(kAlarm);
}

VoidCallback EventLog::ThenGoOn(const VoidCallback& answer) {
  return {this, [this, answer] {
            isAsking_ = false;
            answer();
          }};
}

void EventLog::OnReset(const Args&) {
  text_.clear();
  entries_.clear();
  questions_.clear();
  isAsking_ = isPageAlert_ = false;
  pageText_.clear();
  pageTitle_.clear();
  page_.Reset();
  EMIT(eClearLog);
}
