/*
 * Remembers by id what the player has done in the running round, as one list for each mark and two
 * running sums for talks and gifts. Add reports whether the mark is new, the Left methods compare
 * the sums with limits from the table "global", and RelationSystem::UpdateRound empties it all
 * through Clear.
 */
#include "game/relations/round_marks.h"

#include <algorithm>

#include "framework/data/game_config.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/roles/role.h"

namespace {

constexpr int kTalkMax = 25, kGiftFeelMax = 26;  // rows of the table "global"

// Key i belongs to mark i, so a new mark needs its key at the same position; the assertion
// compares the counts, not the order.
constexpr std::string_view kKeys[] = {
    "createRelation", "team",     "class",           "play",
    "attack",         "makeLove", "inviteClassMark", "promoteClassMark"};
static_assert(std::size(kKeys) == static_cast<size_t>(RoundMark::Count));

bool Contains(const Ids& ids, const std::string& id) {
  return std::find(ids.begin(), ids.end(), id) != ids.end();
}

bool AddNew(Ids& ids, const std::string& id) {
  if (Contains(ids, id)) return false;
  ids.push_back(id);
  return true;
}

}  // namespace

const Ids& RoundMarks::Of(RoundMark mark) const { return ids_[static_cast<size_t>(mark)]; }
Ids& RoundMarks::Of(RoundMark mark) { return ids_[static_cast<size_t>(mark)]; }

bool RoundMarks::Has(RoundMark mark, const Role& role) const {
  return Contains(Of(mark), role.tid);
}
bool RoundMarks::Has(RoundMark mark, const Place& place) const {
  return Contains(Of(mark), place.tid);
}
bool RoundMarks::Add(RoundMark mark, const Role& role) { return AddNew(Of(mark), role.tid); }
bool RoundMarks::Add(RoundMark mark, const Place& place) { return AddNew(Of(mark), place.tid); }

int32_t RoundMarks::TalksLeft(const Role& role) const {
  return std::max(GameConfig::GlobalInt(kTalkMax) - talks_.Get(role.tid), 0);
}

void RoundMarks::AddTalk(const Role& role) { ++talks_[role.tid]; }

int32_t RoundMarks::GiftFeelLeft(const Role& receiver) const {
  // Sums may pass the limit: with 100 allowed and 120 gained, 0 is left, not -20.
  return std::max(GameConfig::GlobalInt(kGiftFeelMax) - giftFeels_.Get(receiver.tid), 0);
}

void RoundMarks::AddGiftFeel(const Role& receiver, int32_t feel) {
  giftFeels_[receiver.tid] += feel;
}

bool RoundMarks::WasTended(const Role& role) const {
  // An entry counts, not its value: a gift that gained 0 also makes somebody tended.
  return talks_.Contains(role.tid) || giftFeels_.Contains(role.tid) || Has(RoundMark::Play, role) ||
         Has(RoundMark::MakeLove, role);
}

void RoundMarks::Clear() {
  ids_ = {};
  talks_.Clear();
  giftFeels_.Clear();
}

void RoundMarks::Fields(Saved& saved) {
  for (size_t i = 0; i < ids_.size(); ++i) saved(kKeys[i], ids_[i]);
  saved("talk", talks_);
  saved("feel", giftFeels_);
}
