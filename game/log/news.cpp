#include "game/log/news.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <utility>
#include <vector>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/game_base.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/log/event_log.h"
#include "game/roles/role.h"

namespace {

// Where a text that is told in several ways stands.
struct Turn {
  int32_t round;
  size_t first;  // in this round
  size_t told = 0;
};
std::map<int32_t, Turn> turns;  // by the ids of texts that this game has told

News::Report* report = nullptr;  // what waits for others like it

// Chinese says "you" where English has the player's name, for its verbs don't change with it.
std::string ToPlayer(std::string text) {
  constexpr int32_t kAndCompany = 3502;
  const Role* player = Player::Find();
  if (!player || AppUtil::Language() != LanguageCode::ChineseSimplified) return text;
  const std::string name = player->Name();
  text = engine::text::Replace(std::move(text), name + GameConfig::Text(kAndCompany), "你们");
  return engine::text::Replace(std::move(text), name, "你");
}

}  // namespace

void News::BeginGame() { turns.clear(); }
void News::BeginRound() { EventLog::BeginRound(); }

std::string News::Line::Text(const Args& args) const {
  if (textId_ < 0) return text_;
  const std::string words = Words(textId_);
  if (args.empty()) return words;
  Args written = args;
  for (Value& arg : written) {
    if (arg.IsInt()) arg = GameText::BigNumber(arg.AsInt());
  }
  return GameConfig::FormatText(words, written);
}

// Each in its turn. Which one is first depends on the round: not the same after every load.
std::string News::Words(int32_t textId) {
  const std::string text = GameConfig::Text(textId);
  if (text.find('|') == text.npos) return text;
  const std::vector<std::string> ways = engine::text::Split(text, '|');
  const int32_t round = FindGame() ? std::max(Game().Round(), 0) : 0;
  Turn& turn = turns.emplace(textId, Turn{round, static_cast<size_t>(round)}).first->second;
  if (turn.round != round) {
    // A step that has no divisor in common with their number brings everybody to all of them.
    size_t step = turn.told;
    while (ways.size() > 2 && std::gcd(step, ways.size()) != 1) ++step;
    turn = {round, turn.first + step};
  }
  return ways[(turn.first + turn.told++) % ways.size()];
}

void News::Tell(EventLogKind kind, const Line& text, const Args& args, const Line& title) {
  if (EventLog::IsDisabled()) return;  // most of a fight's news: spares making the texts
  EventLog::Add({.kind = kind, .text = ToPlayer(text.Text(args)), .title = title.Text()});
}

void News::Log(const Line& text, const Args& args, const Line& title) {
  Tell(EventLogKind::Log, text, args, title);
}
void News::Good(const Line& text, const Args& args, const Line& title) {
  Tell(EventLogKind::Good, text, args, title);
}
void News::Bad(const Line& text, const Args& args, const Line& title) {
  Tell(EventLogKind::Bad, text, args, title);
}
void News::Warn(const Line& text, const Args& args, const Line& title) {
  Tell(EventLogKind::Warn, text, args, title);
}

void News::Great(EventLogKind kind, const Line& text, const Args& args, const Line& title) {
  const std::string words = ToPlayer(text.Text(args));
  Tell(kind, words, {}, title);
  if (!EventLog::IsDlgDisabled()) return;
  if (!report) return Screen::Ask({.text = words, .title = title.Text()});
  report->Add(EventLog::Colored(kind, words), title.Text());
}

News::Page::Page() { EventLog::Add({.kind = EventLogKind::BeginPage}); }
News::Page::~Page() { EventLog::Add({.kind = EventLogKind::EndPage}); }

News::Report::Report() { report = this; }
News::Report::~Report() { report = nullptr; }

void News::Report::Add(const std::string& line, const std::string& title) {
  constexpr int32_t kNews = 84951;  // the title of several kinds
  title_ = lines_.empty() || title == title_ ? title : GameConfig::Text(kNews);
  lines_.push_back(line);
}

void News::Report::Tell() {
  const Ids lines = std::exchange(lines_, {});
  const GameBase* game = GameBase::Running();
  if (lines.empty() || (game && game->Ending())) return;  // it would cover the story of his life
  Screen::Ask(
      {.text = engine::text::Join(lines, "\n"), .title = title_, .isList = lines.size() > 1});
}

News::PlayerMode::PlayerMode(bool isPlayers) : before_(EventLog::IsPlayerMode()) {
  EventLog::SetPlayerMode(isPlayers);
}
News::PlayerMode::~PlayerMode() { EventLog::SetPlayerMode(before_); }
