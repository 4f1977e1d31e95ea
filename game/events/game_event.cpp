/*
 * Reads an event's row, decides whether it happens, and carries it out. Init() turns the row into
 * trigger, limit, condition and chances, which Roll() then tests. Run() sets the row's variables
 * and lets Execute() pick the action by its type. Since questions, fights and other events may
 * outlast that call, GoOn() and Leave() count what is still open in going_, and the last to leave
 * reports the end. Actions put their results into words through Tell(), which adds mere changes to
 * the story told before them where it can.
 */
#include "game/events/game_event.h"

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/game_small.h"
#include "game/events/game_event_system.h"
#include "game/events/script_text.h"
#include "game/log/event_log.h"
#include "game/places/place.h"

namespace {

// "Sweep. (Got: Thin Soup)" and "Luck +1" make "Sweep. (Got: Thin Soup. Luck +1)".
void AddChanges(std::string& story, const std::string& changes) {
  constexpr int32_t kOneAfterOther = 87513, kAside = 87514, kStoryAndAside = 84602;
  // Of a text that is blank throughout nothing is left: npos + 1 is 0.
  story.resize(story.find_last_not_of(' ') + 1);  // before what it might have changed by itself
  // What follows the last placeholder in the words for an aside, as ")" in the example.
  const std::string bracket = engine::text::Split(GameConfig::Text(kAside), '}').back();
  if (!story.ends_with(bracket)) {
    story = GameConfig::Format(kStoryAndAside, {story, changes});
    return;
  }
  // The bracket is taken off, the changes are joined on, and it is closed again, so that several
  // changes share one aside.
  story.resize(story.size() - bracket.size());
  story = GameConfig::Format(kOneAfterOther, {story, changes}) + bracket;
}

}  // namespace

// ---- its row ----

void GameEvent::Init() {
  ConfigObject::Init();
  trigger_ = static_cast<EventTrigger>(RowInt("trigger_type"));
  limit_ = RowInt("limit");
  // The column can mark an event of another type as a question too, which puts it under the same
  // rules.
  isChoice_ = RowInt("choice") == 1 || static_cast<Action>(RowInt("type")) == Action::Choice;
  condition_ = ConditionList(RowText("cond"));
  const auto percent = [](const std::string& text) {
    return static_cast<float>(engine::ParseDouble(text).value_or(0));
  };
  const std::vector<std::string> chances = engine::text::Split(RowText("chance"), ' ');
  // The first is the chance anywhere. "5 12-100" means 5 percent, but 100 at place 12.
  chance_ = percent(chances[0]);
  for (size_t i = 1; i < chances.size(); ++i) {  // "12-100": always there
    const size_t dash = chances[i].find('-');
    if (dash == 0 || dash == std::string::npos) continue;
    placeChances_.Set(chances[i].substr(0, dash), percent(chances[i].substr(dash + 1)));
  }
}

// ---- whether it happens ----

float GameEvent::ChanceAt(std::string_view placeId) const {
  // The place's own id goes first, then its state, then the general chance.
  if (placeChances_.Empty()) return chance_;
  if (const float* here = placeChances_.Find(placeId)) return *here;
  const JsonObject* place = Place::RowOf(placeId);
  const float* there = place ? placeChances_.Find(place->Text("state")) : nullptr;
  return there ? *there : chance_;
}

bool GameEvent::Roll() const {
  // Chance is only tried once the condition holds.
  return condition_.Test() && AppUtil::Chance(ChanceAt(Game().PlaceId()), 100);
}

// ---- what happens ----

void GameEvent::Run(const VoidCallback& done) {
  if (Game().Over()) return;
  // Keeps the event alive to the end of this call, even if a callback drops the last other
  // reference.
  const Ref<GameEvent> self(this);
  const News::Page page;
  value_ = 0;
  done_ = done;
  // Taken before anything starts. Otherwise a follow-up that ends at once would bring the count to
  // 0 and report the end while Execute() is still at work.
  const VoidCallback end = GoOn();
  engine::Guarded("the event " + tid, [this] {
    Events().SetVars(RowText("var"));
    Execute();
  });
  end();
}

void GameEvent::Execute() {
  switch (static_cast<Action>(RowInt("type"))) {
    case Action::None:
      return;
    case Action::Thing:
      return ChangeThings();
    case Action::Property:
      return ChangeAttributes();
    case Action::AppointFight:
      return AgreeOnFights();
    case Action::Choice:
      return Ask();
    case Action::Relation:
      return ChangeRelations();
    case Action::Combine:
      return RunOthers();
    case Action::Special:
      return DoSpecial();
  }
}

VoidCallback GameEvent::GoOn() {
  // What is returned must be called exactly once. If it is lost, the event stays unfinished and
  // CanRun() turns it down from then on.
  ++going_;
  return [self = Ref<GameEvent>(this)] { self->Leave(); };
}

void GameEvent::Leave() {
  // `done` is called while the count is still 1, so the event can't be started anew from within
  // it. It is emptied first and so isn't called again. With two follow-ups the count goes 3, 2, 1,
  // and only the last to leave gets here.
  if (going_ == 1) std::exchange(done_, {})();
  if (--going_ == 0) AppUtil::EmitEvent("game_event", {tid, Ref<JsonObject>(Row()), value_});
}

void GameEvent::Tell(bool isGood, int32_t titleId, const Args& args, int32_t textId) const {
  // The row's own text goes before the caller's, and without either the event stays silent.
  if (const int32_t own = RowInt("sid")) textId = own;
  if (textId == 0) return;
  const std::string text = EventVarScript::FormatText(textId, args);
  if (text.empty()) return;  // it changed nothing
  // Comes after the checks above, so that an event with nothing to say doesn't end the quiet.
  if (EventLog::IsPlayerMode()) Events().EndQuiet();
  // A row marked "bad" turns the judgement round: what is gained there looks bad, what is lost
  // looks good.
  const bool looksGood = isGood != (RowText("bad") == "1");
  const EventLogKind kind = !EventLog::IsPlayerMode() ? EventLogKind::Log
                            : looksGood               ? EventLogKind::Good
                                                      : EventLogKind::Bad;
  // A text of nothing but "{0}" is a bare list of changes. It joins the latest story, or gets an
  // entry of its own if there is none.
  const bool isStory = GameConfig::Text(textId) != "{0}";
  EventLog::Entry* story = isStory || EventLog::IsDisabled() ? nullptr : EventLog::FindStory();
  if (story) return AddChanges(story->text, text);
  EventLog::Add(
      {.kind = kind, .text = text, .title = GameConfig::Text(titleId), .isStory = isStory});
}
