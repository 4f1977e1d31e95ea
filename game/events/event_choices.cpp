// Events that ask the player, lead to others, or do something of their own.
#include <algorithm>
#include <span>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/battle/battle_group.h"
#include "game/battle/battle_record.h"
#include "game/battle/battle_system.h"
#include "game/battle/fight_levels.h"
#include "game/battle/fight_system.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/events/game_event.h"
#include "game/events/game_event_system.h"
#include "game/events/script_text.h"
#include "game/goals/task_system.h"
#include "game/log/event_log.h"
#include "game/places/place.h"
#include "game/roles/random_roles.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"

namespace {

constexpr int32_t kChoice = 2095, kOthers = 3023, kSpecial = 3025;  // titles
constexpr int32_t kYouChose = 2461;

// What a fight is told beforehand, and what it tells afterwards.
constexpr const char *kIsWatched = "22", *kBattleType = "24";
constexpr const char *kWinner = "21", *kRounds = "23";

// The numbers are those in the row's "sub_type", counted from 0 for Fight. A new kind belongs at
// the end, or the rows would mean something else.
enum class SpecialKind : int32_t { Fight, Tell, DrawRoles, BringSomebody, Tasks, Level, Advert };

// ---- the answers to a question: "1201 101 102;1202 103-1 104-3" ----

struct Answer {
  std::string name;
  // What is left after the draw, if there was one.
  Ids events;
};

// A text of the world, or one of the table "lang".
std::string AnswerName(const std::string& word) {
  if (word.empty()) return "";
  // A word that GetValue() hands back unchanged isn't a text of the world, so it is looked up as a
  // key instead.
  const std::string value = EventVarScript::GetValue(word);
  return value == word ? EventVarScript::FormatText(GameConfig::TextByKey(word)) : value;
}

// All of them, or one by its weight, which may stand for several.
Ids AnswerEvents(const std::vector<std::string>& words) {
  Ids ids;
  std::vector<int> weights;
  bool isDrawn = false;
  // The first word is the answer's name, so the events start at 1.
  for (size_t i = 1; i < words.size(); ++i) {
    // With a single event there is nothing to draw: no dash is looked for, and the word is kept
    // whole.
    const size_t dash = words.size() > 2 ? words[i].find('-') : std::string::npos;
    ids.push_back(words[i].substr(0, dash));
    isDrawn |= dash != std::string::npos;
    // Among weighted events one without a weight counts as 1. "103-1 104-3" gives the weights 1
    // and 3.
    weights.push_back(dash == std::string::npos ? 1
                                                : ValueConvert::ToInt(words[i].substr(dash + 1)));
  }
  if (!isDrawn) return ids;
  const int drawn = AppUtil::DrawIndices(static_cast<int>(ids.size()), 1, weights)[0];
  // An entry such as "103,105-3" is drawn as one, and then both 103 and 105 happen.
  return engine::text::Split(ids[drawn], ',');
}

// Any draw is made here, before the question is put. So the price that is shown and the events
// that follow the answer come from the same draw. The order of the options is kept, as the
// player's choice comes back as an index into this list.
std::vector<Answer> AnswersOf(const std::string& text) {
  std::vector<Answer> answers;
  for (const std::string& option : engine::text::Split(text, ';')) {
    const std::vector<std::string> words = engine::text::Split(option, ' ');
    answers.push_back({AnswerName(words[0]), AnswerEvents(words)});
  }
  return answers;
}

// "Give it a coat (1349 coin)". What may turn out cheaper says so.
std::string WithPrice(const std::string& answer, const Stakes& stakes) {
  constexpr int32_t kPrice = 86150, kAtMost = 86151, kMind = 87914;
  Ids prices;
  bool isSure = true;
  // Only what may really be lost is named, and with the most it can come to. A stake of 5 to 9 is
  // shown as 9 with the words of kAtMost. One such stake is enough for these words to stand for
  // the whole list.
  for (const auto& [id, stake] : stakes) {
    if (stake.most <= 0) continue;
    prices.push_back(id == "mind" ? GameConfig::Format(kMind, {GameText::BigNumber(stake.most)})
                                  : GameText::Amount(id, stake.most));
    isSure &= stake.least == stake.most;
  }
  if (prices.empty()) return answer;
  return GameConfig::Format(isSure ? kPrice : kAtMost, {answer, GameText::List(prices)});
}

// Nobody pays more than he has.
Stakes WithinMeans(const Role& role, Stakes stakes) {
  for (auto& [id, stake] : stakes) {
    const int64_t owned = id == "mind" ? role.mind->Total() : role.things->Count(id);
    // A total below zero counts as nothing owned, so that no stake becomes negative.
    const int64_t most = std::max<int64_t>(owned, 0);
    // Both bounds are cut. Of 50 to 80 with 30 owned, 30 to 30 is left, which WithPrice() then
    // shows as a sure price.
    stake = {std::min(stake.least, most), std::min(stake.most, most)};
  }
  return stakes;
}

// How many hold, or what the only value is worth.
int64_t NumberOf(const std::string& selector) {
  const ConditionList conditions(selector);
  const std::vector<Condition>& items = conditions.Items();
  // A single item without an operator is no comparison, so its value itself is the number, as for
  // a variable that holds a group's index.
  const bool isValue = items.size() == 1 && items[0].Op() == ConditionOp::None;
  return isValue ? Condition::ValueOf(items[0].Left()) : conditions.Test();
}

RoleList RolesOf(const std::string& words) {
  // A variable may hold several ids, parted by spaces like those written out.
  const std::string ids = words.starts_with('v') ? EventVarScript::GetValue(words) : words;
  return Role::FindAll(engine::text::Split(ids, ' '));
}

// Remembers some of the people in a range of the list, under the numbers from `name` on. They have
// left it then, and null stands there: nobody quarrels with himself.
void Draw(std::vector<JsonObject*>& people, int64_t from, int32_t count, int32_t picked,
          int32_t name) {
  const auto size = static_cast<int64_t>(people.size());
  // subspan() doesn't check its bounds, so the start is brought into the list and the count is cut
  // to what is left behind it. A start past the end gives an empty range.
  const int64_t first = std::clamp<int64_t>(from, 0, size);
  std::vector<JsonObject**> range;
  for (JsonObject*& row :
       std::span(people).subspan(first, std::min<int64_t>(count, size - first))) {
    // The places in the list are kept, not the rows, so that those drawn can be emptied below. The
    // list must not grow or shrink meanwhile.
    if (row) range.push_back(&row);
  }
  // With nobody to draw from, the variables keep what they held.
  if (range.empty()) return;
  const std::vector<int> drawn = AppUtil::DrawIndices(static_cast<int>(range.size()), picked);
  for (const int i : drawn) Events().SetVar(std::to_string(name++), (*range[i])->Text("id"));
  // Only the place in the caller's list is emptied; the row itself stays. As the list keeps its
  // length, ranks worked out before still fit.
  for (const int i : drawn) *range[i] = nullptr;
}

}  // namespace

// ---- questions ----

void GameEvent::Ask() {
  // The answers are worked out once and handed on to the callback. Their names, stakes and
  // obstacles stand in lists of the same order, so one index serves for all of them.
  const std::vector<Answer> answers = AnswersOf(RowText("param0"));
  const Role& role = Events().GetRole();
  std::vector<Stakes> stakes;
  std::vector<std::string> names, obstacles;
  for (const Answer& answer : answers) {
    stakes.push_back(Events().AtStake(answer.events));
    // Only money can bar an answer. Other stakes are shown with the price but don't stand in its
    // way. The most it may cost is what counts, not the least.
    obstacles.push_back(Trade::Lack(role, stakes.back().Get(kMoneyId).most));
  }
  // Some answer must be left. He then pays what he has.
  if (std::ranges::count(obstacles, "") == 0) obstacles.assign(obstacles.size(), "");
  // A barred answer shows its full price, one that can be chosen no more than he owns. With 30
  // coins and a price of 50 it is barred and says 50; if all the others are barred too, it is open
  // and says 30.
  for (size_t i = 0; i < answers.size(); ++i) {
    const bool canPay = obstacles[i].empty();
    names.push_back(WithPrice(answers[i].name, canPay ? WithinMeans(role, stakes[i]) : stakes[i]));
  }
  // This comes before the question is logged, as the callback compares against it. It is also what
  // Start() asks again after loading.
  Events().SetChoiceEvent(tid);
  // GoOn() is called here, while the question is being put, so the event counts as unfinished
  // until it is answered. What it returns also holds a reference to the event, which keeps the
  // captured `this` alive.
  const auto onChosen = [this, answers, end = GoOn()](int32_t option) {
    if (Events().ChoiceEvent() != tid) return;  // asked in a life that is over
    // Cleared before the chosen events run, since CanRun() turns down every question while another
    // one is open.
    Events().SetChoiceEvent("");
    const News::Page page;
    engine::Guarded("an answer to the event " + tid, [&] {
      // at() throws for a number outside the list, so it stands inside the guarded part.
      const Answer& chosen = answers.at(option);
      News::Log(kYouChose, {chosen.name}, kChoice);
      RunAll(chosen.events);
    });
    // Called last, and outside the guarded part. The events just started have been counted by
    // then, so the event can't end before them, and a failure above doesn't keep it open.
    end();
  };
  EventLog::Add({.kind = EventLogKind::Choice,
                 .text = EventVarScript::FormatText(RowInt("sid")),
                 .title = GameConfig::Text(kChoice),
                 .options = names,
                 .obstacles = obstacles,
                 .onChosen = onChosen});
}

// ---- other events: all of "201 202", or a group of "201,202 203" by the condition behind it ----

void GameEvent::RunAll(const Ids& events) {
  // Each event gets a GoOn() of its own, which Run() also calls when the event can't happen.
  // Condition and chance aren't tested, but limits and open questions still count.
  for (const std::string& id : events) Events().Run(id, false, GoOn());
}

void GameEvent::RunOthers() {
  // Told first, so that its own words come before those of the events it leads to.
  Tell(true, kOthers);
  const std::string text = RowText("param0");
  const size_t end = text.find(';');
  const std::vector<std::string> groups = engine::text::Split(text.substr(0, end), ' ');
  // Without a condition the groups are single ids, and all of them happen.
  if (end == std::string::npos) return RunAll(groups);
  const int64_t number = NumberOf(text.substr(end + 1));
  // For two groups 0 takes the first, 1 the second, and 2 the first again. A negative number takes
  // none.
  if (number >= 0) RunAll(engine::text::Split(groups[number % groups.size()], ','));
}

// ---- all else ----

void GameEvent::DoSpecial() {
  // Level and Advert take no GoOn(), so the event is over without waiting for them. A number that
  // isn't listed does nothing.
  switch (static_cast<SpecialKind>(RowInt("sub_type"))) {
    case SpecialKind::Fight:
      return Fight();
    case SpecialKind::Tell:
      return TellNews();
    case SpecialKind::DrawRoles:
      return DrawRoles();
    case SpecialKind::BringSomebody:
      return BringSomebody();
    case SpecialKind::Tasks:
      return ChangeTasks();
    case SpecialKind::Level:
      return Fights().levels->Fight(RowText("param1"), {}, true);
    case SpecialKind::Advert:
      return OfferAdvert();
  }
}

// Of the valley: others' doing.
void GameEvent::TellNews(const Args& args) const {
  // Outside the player's mode Tell() logs it as neither good nor bad, and the quiet of the round
  // goes on.
  const News::PlayerMode mode(false);
  Tell(true, kSpecial, args);
}

// Against whom the event is about, or of several groups with each other. The player looks on when
// the event waits for the result.
void GameEvent::Fight() {
  const std::vector<std::string> sides = engine::text::Split(RowText("param0"), ';');
  GroupList groups;
  // With one side named, he whom the event is about makes up the first group. With several he only
  // fights if he is named among them.
  if (sides.size() == 1) groups.push_back(Make<BattleGroup>(RoleList{&Events().GetRole()}));
  for (const std::string& side : sides) groups.push_back(Make<BattleGroup>(RolesOf(side)));

  const bool isWatched = Events().Var(kIsWatched) == 1;
  const auto type = static_cast<BattleType>(Events().Var(kBattleType));
  // Both are read above and then reset, so that they hold for this one fight and not for the next.
  Events().SetVar(kIsWatched, 0);
  Events().SetVar(kBattleType, 0);

  const auto battle = Make<BattleRecord>(BattleTexts{.type = type}, groups);
  // The winner and the rounds are set before the next event starts, so that it can read them. The
  // record is held along, as its rounds are asked for after the battle.
  const auto goOn = [battle, next = RowText("param1")](int32_t winGroup, const VoidCallback& end) {
    Events().SetVar(kWinner, winGroup);
    Events().SetVar(kRounds, battle->Round());
    Events().Run(next, false, end);
  };
  // Unwatched, the winner is known at once. The next event is started without a GoOn(), so this
  // one doesn't wait for it.
  if (!isWatched) return goOn(Battles().Start(battle), {});
  // Watched, the event stays unfinished until the battle and the event after it have ended.
  Battles().Start(battle, [goOn, end = GoOn()](int32_t winGroup) { goOn(winGroup, end); });
}

// Somebody ("99998,40"), and others who are up to 40 ranks weaker or stronger than he.
void GameEvent::DrawRoles() {
  const std::vector<std::string> fields = engine::text::Split(RowText("param0"), ',');
  const Ids ids = engine::text::Split(fields[0], ' ');
  const std::string id = ids[AppUtil::RandomFrom(static_cast<int>(ids.size()))];
  // Without a number of ranks both ranges are empty, and only "1" is set.
  const int32_t ranks = fields.size() > 1 ? ValueConvert::ToInt(fields[1]) : 0;
  const int32_t count = std::max(RowInt("param1"), 1);
  Events().SetVar("1", id);

  std::vector<JsonObject*> people = AllRoles().rows->Humans();
  // The dead go before any rank is looked up, so that they take up none.
  std::erase_if(people, [](const JsonObject* row) { return !AllRoles().IsAlive(row->Text("id")); });
  const int64_t power = id == kPlayerId ? Role::Get(id).Power() : 0;
  // The player is placed by his power: at the first who is at least as strong. That gives a rank
  // only if the rows are in order of rising power.
  const auto found = std::ranges::find_if(people, [&](const JsonObject* row) {
    return id == kPlayerId ? row->Long("power") >= power : row->Text("id") == id;
  });
  const int64_t rank = found == people.end() ? -1 : found - people.begin();
  const auto isHimself = [](const JsonObject* row) { return row->Text("id") == Events().RoleId(); };
  // Emptied, not erased, or everybody behind him would move up and the rank would no longer fit.
  std::ranges::replace_if(people, isHimself, nullptr);
  // At rank 100 with 40 ranks these are places 60 to 99, and below 101 to 140. With a count of 2
  // the first range fills "2" and "3", the second "4" and "5".
  Draw(people, rank - ranks, ranks, count, 2);
  Draw(people, rank + 1, ranks, count, 2 + count);
}

// Somebody new, about as strong as one who is named: "99001 99002," or ",v3".
void GameEvent::BringSomebody() {
  const std::vector<std::string> fields = engine::text::Split(RowText("param0"), ',');
  const Ids ids = engine::text::Split(fields[0], ' ');
  const std::string id = !fields[0].empty() ? ids[AppUtil::RandomFrom(static_cast<int>(ids.size()))]
                         : fields.size() > 1 ? EventVarScript::GetValue(fields[1])
                                             : "";
  // Without a model nobody comes, and nothing is told.
  const Role* like = Role::Find(id);
  if (!like) return;
  Role& role = AllRoles().random->Make(*like, 1);
  if (RowText("param1") != "0") role.things->AddList(RowText("param1"));
  // The newcomer's id is kept under the event's own id, where later events can find him.
  Events().SetVar(tid, role.tid);
  TellNews({Place::NameOf(role.location->ClassId()), role.Name()});
}

// "101;102" picks one, "x101" takes it away.
void GameEvent::ChangeTasks() {
  const News::Page page;
  Tell(true, kSpecial);
  for (const std::string& id : AppUtil::PickFromText(RowText("param1"), true, 1)) {
    // The letter is cut off, so "x101" removes task 101.
    if (id.starts_with('x')) {
      Tasks().Remove(id.substr(1), true);
    } else {
      Tasks().Add(id, true);
    }
  }
}

void GameEvent::OfferAdvert() {
  // The next event is copied into the callback, which holds no reference to this one. The event
  // doesn't wait, and if the advert isn't watched, nothing follows.
  Screen::OfferAdvert(RowInt("sid"), [next = RowText("param1")](bool watched) {
    if (!watched) return;
    Events().Run(EventVarScript::IsVarName(next) ? EventVarScript::GetValue(next) : next);
  });
}
