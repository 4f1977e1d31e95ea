// What befalls people, told to the player in one line of the event log:
//
//   News::Good(3150, {name, price}, 3142);  // text, what fills it, title
//
// Bad, Good and Warn also open a dialog while the player looks on.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/kinds.h"

enum class EventLogKind : int32_t { Log, Bad, Good, Warn, Choice, BeginPage, EndPage, Page, Round };

namespace News {

// A text by its id, with what fills it, or as it stands.
class Line {
 public:
  Line(int32_t textId) : textId_(textId) {}
  Line(std::string text) : text_(std::move(text)) {}
  Line(const char* text) : text_(text) {}
  std::string Text(const Args& args = {}) const;

 private:
  int32_t textId_ = -1;
  std::string text_;
};

// What happens every day is told in another way each time: a text may hold several, parted by "|".
std::string Words(int32_t textId);
void BeginGame();  // which hasn't told anything yet
// From here on lines belong to a new round.
void BeginRound();

void Tell(EventLogKind kind, const Line& text, const Args& args = {}, const Line& title = "");
void Log(const Line& text, const Args& args = {}, const Line& title = "");
void Good(const Line& text, const Args& args = {}, const Line& title = "");
void Bad(const Line& text, const Args& args = {}, const Line& title = "");
void Warn(const Line& text, const Args& args = {}, const Line& title = "");
// What turns his life: the dialog opens in the middle of a round, too.
void Great(EventLogKind kind, const Line& text, const Args& args = {}, const Line& title = "");

// Keeps the lines together that are told until its block ends, also by an exception.
class Page {
 public:
  Page();
  ~Page();
  Page(const Page&) = delete;
};

// Until its block ends, great news wait for each other: windows that open in the middle of a round
// lie on top of each other, and would be read from the last one. A round that is broken off tells
// none.
class Report {
 public:
  Report();
  ~Report();
  Report(const Report&) = delete;
  void Add(const std::string& line, const std::string& title);
  void Tell();  // in one window, in the order in which they came

 private:
  Ids lines_;
  std::string title_;
};

// Until its block ends, news are the player's own doing (or not): others' are set in italics.
class PlayerMode {
 public:
  explicit PlayerMode(bool isPlayers);
  ~PlayerMode();
  PlayerMode(const PlayerMode&) = delete;

 private:
  bool before_;
};

}  // namespace News
