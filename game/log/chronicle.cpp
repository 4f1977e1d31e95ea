/*
 * Gathers told lines round by round, news apart from the player's own, and drops whole old rounds
 * once the text grows too long.
 */
#include "game/log/chronicle.h"

#include "framework/core/app_util.h"
#include "game/core/saved.h"

namespace {
constexpr int kMaxChars = 1600;  // visible ones; only the present round may be longer
}

void Chronicle::BeginRound() { rounds_.push_back(Make<Round>()); }

void Chronicle::Add(const std::string& lines, bool isNews) {
  // Lines may come before any round has begun, and back() needs one.
  if (rounds_.empty()) BeginRound();
  Round& round = *rounds_.back();
  (isNews ? round.news : round.own) += lines;
  DropEarlier();
}

void Chronicle::DropEarlier() {
  // Counts from the newest round back. With lengths 900, 500 and 400, the sum runs 400, 900, 1800,
  // so the 900 goes. The newest stays even at 2000, since first is still end() there.
  int length = 0;
  auto first = rounds_.end();
  while (first != rounds_.begin()) {
    const Round& round = **(first - 1);
    length += AppUtil::VisibleLength(round.news) + AppUtil::VisibleLength(round.own);
    if (length > kMaxChars && first != rounds_.end()) break;
    --first;
  }
  rounds_.erase(rounds_.begin(), first);
}

std::string Chronicle::Text(bool withNews) const {
  std::string text;
  for (const Ref<Round>& round : rounds_) {
    std::string lines = AppUtil::CollapseRepeatedLines(round->own);
    if (withNews) lines = AppUtil::CollapseRepeatedLines(round->news) + lines;
    if (!text.empty() && !lines.empty()) text += '\n';
    text += lines;
  }
  return text;
}

void Chronicle::Fields(Saved& saved) { saved("rounds", rounds_); }

void Chronicle::Round::Fields(Saved& saved) {
  saved("news", news);
  saved("own", own);
}
