/*
 * Runs one contest at a time, moved on by UpdateRound: Start picks whose hand it is, then each
 * round brings a fight if two stand ready, and a new challenger if none waits, until End pairs the
 * winner with the prize and clears everything. An empty roleId_ means that none is on. The winner
 * is whoever holds the claim now, and the challenger fights him in the next update.
 */
#include "game/battle/marry_contest.h"

#include <algorithm>
#include <utility>

#include "framework/core/app_util.h"
#include "framework/data/config_text.h"
#include "game/battle/duel.h"
#include "game/battle/fight_system.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/deeds/acts.h"
#include "game/log/news.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"

namespace {

constexpr int32_t kTitle = 3091;
constexpr int32_t kRoundsBetween = 12;  // from the start of one to that of the next
constexpr int32_t kRounds = 5;          // that it takes

// Who loves the player, is too young or sits in a cell, neither comes for somebody's hand nor gives
// it away.
bool StaysOut(const std::string& roleId) {
  const Role* role = Role::FindMade(roleId);
  // Whoever isn't found here is let through.
  if (!role) return false;
  return !role->growth->IsAdult() || role->location->IsInPrison() ||
         (Relations().KindOf(Player::Get(), *role) & kLover);
}

}  // namespace

std::vector<const JsonObject*> MarryContest::Rows() {
  return FightSystem::Rows(FightSystem::RowType::Marry);
}

bool MarryContest::HasFought(std::string_view roleId) const {
  return std::ranges::find(fought_, roleId) != fought_.end();
}

// Replaces a challenger who is still waiting, so UpdateRound asks HasChallenger first.
void MarryContest::Appoint(bool byPlayer) {
  const JsonObject* row = Role::RowOf(roleId_);
  if (!row) return;
  if (byPlayer) {
    const Role* hand = Role::Find(roleId_);
    if (!hand || !Acts::CanBeLovers(Player::Get(), *hand)) return;
    challengerId_ = kPlayerId;
  } else {
    const int64_t power = row->Int("power");
    const Ids suitors = AllRoles().rows->Select(0, INT32_MAX, [&](const JsonObject& other) {
      const int64_t own = other.Int("power");
      const bool livesHere = other.Int("place") > 0;  // not in a dungeon
      // A power of 1000 lets in suitors from 800 to 2000. Whoever has stepped forward in this
      // contest isn't drawn again.
      return other.Text("id") != roleId_ && livesHere && ConfigText::IsMarry(&other) &&
             own >= power * 80 / 100 && own <= power * 2 &&
             other.Int("sex") == 1 - row->Int("sex") && !HasFought(other.Text("id")) &&
             !StaysOut(other.Text("id"));
    });
    // The place stays free, and the next update tries again.
    if (suitors.empty()) return;
    const int drawn = AppUtil::RandomFrom(static_cast<int>(suitors.size()));
    challengerId_ = suitors[static_cast<size_t>(drawn)];
  }
  const std::string name = byPlayer ? Player::Get().Name() : Role::NameOf(challengerId_);
  fought_.push_back(challengerId_);
  const bool isFirst = winnerId_.empty();
  // The first to come holds the claim without a fight, which leaves room for a challenger.
  if (isFirst) winnerId_ = std::exchange(challengerId_, "");
  const News::PlayerMode mode(byPlayer);
  News::Tell(byPlayer ? EventLogKind::Good : EventLogKind::Bad, isFirst ? 3102 : 3100,
             {name, ConfigText::Name(row)}, kTitle);
}

// Started in round 12 with 5 rounds, it gets its first claimant in 13 and a challenger in 14, if
// suitors are found and the player keeps out; fights follow in 15, 16 and 17, where it ends.
void MarryContest::UpdateRound() {
  if (!IsOn()) {
    if (Game().Round() > 0 && Game().Round() % kRoundsBetween == 0) Start();
    return;
  }
  Fight();
  // Counted after the fight, so that the last challenger still has his.
  if (--roundsLeft_ < 1 || !AllRoles().IsAlive(roleId_)) return End();
  if (!HasChallenger()) Appoint(false);
}

void MarryContest::Start() {
  const std::vector<const JsonObject*> rows = Rows();
  if (rows.empty()) return;
  // Moves on even if this row is refused below, so that one who can't take part doesn't block the
  // others.
  const JsonObject& row = *rows[static_cast<size_t>(next_++) % rows.size()];
  if (!AllRoles().IsAlive(row.Text("role")) || StaysOut(row.Text("role"))) return;
  roleId_ = row.Text("role");
  roundsLeft_ = kRounds;
}

void MarryContest::Fight() {
  Role *challenger = Role::Find(challengerId_), *winner = Role::Find(winnerId_);
  if (!challenger || !winner) return;
  // The challenger stands first, so 0 means that he has won; with any other result the claim stays
  // where it is.
  if (Duel::Fight(*challenger, *winner, {.title = kTitle}) == 0) winnerId_ = challengerId_;
  challengerId_.clear();
}

// Clears all even if there is no pair, so that the next contest starts without old claims and
// everybody may come again.
void MarryContest::End() {
  Role *role = Role::Find(roleId_), *winner = Role::Find(winnerId_);
  if (role && winner && Acts::CanBeLovers(*winner, *role)) {
    constexpr int32_t kWedding = 87544;
    Relations().Get(*winner, *role).AddKind(kLover, 0, kWedding);
  }
  roleId_.clear();
  challengerId_.clear();
  winnerId_.clear();
  fought_.clear();
  roundsLeft_ = 0;
}

void MarryContest::OnRoleRemove(const Role& role) {
  if (role.tid == challengerId_) challengerId_.clear();
  // The challenger moves up without a fight; if there is none, the claim is open to the next who
  // comes. The loss of the one whose hand it is shows in UpdateRound.
  if (role.tid == winnerId_) winnerId_ = std::exchange(challengerId_, "");
}

void MarryContest::Fields(Saved& saved) {
  saved("curMarry", next_);
  saved("marryRole", roleId_);
  saved("marryChallRole", challengerId_);
  saved("marryWinRole", winnerId_);
  saved("marryRemainRound", roundsLeft_);
  saved("marryFighted", fought_);
}
