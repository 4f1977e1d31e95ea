/*
 * Accompanies a fight from its start to the news about it. Begin stores everybody's condition,
 * Settle fixes the result and cleans up after the fight, and Finish tells it and hands out gains
 * and losses. Rewind goes back to the stored condition and sets up the sides anew. Sides are kept
 * as role ids as well as groups, so roles are looked up again and may be gone by then. Group 0 is
 * the first side, from whose view the outcome is told.
 */
#include "game/battle/battle_record.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/death_duels.h"
#include "game/battle/fight_system.h"
#include "game/battle/loot.h"
#include "game/battle/siege.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/maps/map_system.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_buffers.h"
#include "game/roles/role_stock.h"
#include "game/things/buffer_state.h"

namespace {

constexpr int32_t kNothing = 2066;  // the text for no loot and no loss
constexpr int32_t kFightSound = 5;

bool IsOurs(const Role& role) { return role.IsPlayer() || Player::InForce(role); }

// Who pays for a defeat: the player himself, or the place that he sent others from; but nobody more
// than he has. Returns what was paid.
int32_t TakeMoney(Role& loser, int32_t money) {
  Place* place = loser.IsPlayer() ? nullptr : Place::Of(loser);
  // Somebody without a place pays for himself, as the player does.
  const Role& purse = place ? place->self->GetRole() : loser;
  // A debt counts as an empty purse, so the payment can't turn negative: of 500 demanded, a purse
  // of 300 pays 300 and one of -20 pays 0.
  money = std::min(money, std::max(purse.money->Count(), 0));
  place ? place->self->SpendMoney(money) : loser.money->Spend(money);
  return money;
}

// They neither rob each other nor tell how they feel.
void TellOthers(EventLogKind kind, int32_t text, int32_t title, const std::string& other,
                const std::string& name) {
  constexpr BattleTexts kBout;
  // The default pair of texts is swapped for shorter ones that take only the two names. Other
  // texts expect loot and a change of health as well, and get the text for nothing and "+0".
  if (text == kBout.win) return News::Tell(kind, 77600, {other, name}, title);
  if (text == kBout.lose) return News::Tell(kind, 77601, {other, name}, title);
  News::Tell(kind, text, {other, GameConfig::Text(kNothing), "+0", name}, title);
}

}  // namespace

BattleRecord::BattleRecord(const BattleTexts& texts, Role& role, Role& other)
    : BattleRecord(texts,
                   {Make<BattleGroup>(RoleList{&role}), Make<BattleGroup>(RoleList{&other})}) {}

BattleRecord::BattleRecord(const BattleTexts& texts, GroupList groups) : texts_(texts) {
  SetGroups(std::move(groups));
}

// ---- who ----

void BattleRecord::SetGroups(GroupList groups) {
  groups_ = std::move(groups);
  // Rebuilt from scratch, so the ids match groups_ index by index. A side without roles still gets
  // an entry, which is why FindLead also tests for an empty list.
  roleIds_.clear();
  for (size_t i = 0; i < groups_.size(); ++i) {
    Ids& ids = roleIds_[static_cast<int32_t>(i)];
    for (const Ref<Role>& role : groups_[i]->Roles()) ids.push_back(role->tid);
  }
}

Role* BattleRecord::FindLead(int32_t group) const {
  const auto found = roleIds_.find(group);
  const bool hasLead = found != roleIds_.end() && !found->second.empty();
  return hasLead ? Role::Find(found->second.front()) : nullptr;
}

// Unlike FindLead, these two need the side to have somebody and the role to exist still.
Role& BattleRecord::GetFirstRole() const { return Role::Get(roleIds_.at(0).at(0)); }
Role& BattleRecord::GetSecondRole() const { return Role::Get(roleIds_.at(1).at(0)); }

int32_t BattleRecord::GroupOf(std::string_view roleId) const {
  for (const auto& [group, ids] : roleIds_) {
    if (std::ranges::find(ids, roleId) != ids.end()) return group;
  }
  return -1;
}

// ---- its course ----

void BattleRecord::Begin(int32_t playerGroup) {
  // Negative when the player takes no part; TellOutcome and the win count in Finish test for that.
  playerGroup_ = playerGroup;
  for (const Ref<BattleGroup>& group : groups_) {
    for (const Ref<Role>& role : group->Roles()) {
      const Ref<BattleRoleState> state = Make<BattleRoleState>();
      const RoleBody& body = *role->body;
      state->sp = body.Sp();
      state->hp = body.Hp();
      state->fp = body.Fp();
      state->fpMax = body.FpMax();
      state->power = role->Power();
      // This snapshot serves Rewind, the change of health in Settle, and the strength in Finish,
      // so it has to be taken before the first blow.
      before_.Set(role->tid, state);
    }
  }
}

int32_t BattleRecord::PowerBefore(std::string_view roleId) const {
  const Ref<BattleRoleState>* state = before_.Find(roleId);
  // Somebody who was not there at the start, or a record that never began, gives 0.
  return state ? (*state)->power : 0;
}

void BattleRecord::Rewind() {
  for (const auto& [id, state] : before_) {
    Role* role = Role::Find(id);
    if (!role) continue;
    role->body->SetHp(state->hp);
    role->body->SetSp(state->sp);
    // The maximum goes back first, so that SetFp meets the limit that belonged to the old value.
    role->body->SetFpMax(state->fpMax);
    role->body->SetFp(state->fp);
  }
  GroupList groups;
  for (const auto& [group, ids] : roleIds_) {
    groups.push_back(Make<BattleGroup>(Role::FindAll(ids)));
  }
  // The sides are new objects, so seats and a mark as lost from the abandoned course are gone with
  // the old ones.
  SetGroups(std::move(groups));
}

void BattleRecord::Settle(int32_t winGroup, int32_t round) {
  // Only the first call counts; a later one changes neither the winner nor anybody's health. The
  // flag is saved, so this also holds after loading.
  if (std::exchange(settled_, true)) return;
  winGroup_ = winGroup;
  round_ = round;
  for (const auto& [id, state] : before_) {
    Role* role = Role::Find(id);
    // Roles that stand for others are passed over: they keep their buffers and get no recovery.
    if (!role || role->IsClass()) continue;
    for (const Ref<BufferState>& buffer : role->buffers->All()) {
      if (buffer->Duration() > 0) buffer->Expire();  // its seconds were those of the fight
    }
    // Has to be read before the recovery in the next line, which would blur it. With 100 before
    // and 80 now this is -20, the number that the news shows.
    if (role->IsPlayer()) playerHp_ = int64_t{role->body->Hp()} - state->hp;
    role->body->RestoreAfterBattle();
  }
}

void BattleRecord::Finish() {
  // Keeps the record alive to the end, as listeners to the event below may let go of it.
  const Ref<BattleRecord> self(this);
  const Ref<Role> first(FindFirstRole()), second(FindSecondRole());
  // Then there is no news, no loot, no count and no event.
  if (!first || !second) return;  // somebody has vanished meanwhile
  const News::Page page;
  Screen::PlaySound(kFightSound);
  if (IsClassBattle()) {
    const auto power = [this](int32_t group) {
      int64_t sum = 0;
      for (const std::string& id : roleIds_.at(group)) {
        const Ref<BattleRoleState>* state = before_.Find(id);
        // Both strength and ability to stand are those from before the fight: of two roles with
        // 500 and 300, the first already at 0 sp, only 300 count.
        if (state && (*state)->sp > 0) sum += (*state)->power;  // who can't stand, doesn't fight
      }
      return sum;
    };
    Place* place = Place::Of(*second);
    // Without a place on the second side there is nothing to take, but the player's wounds, the
    // count and the event still follow.
    if (place) Siege::Occupy(*first, *place, round_, winGroup_, {power(0), power(1)});
    constexpr int32_t kFoughtAlong = 86256;
    // In such a battle the player's health is mentioned only if he lost some.
    if (playerHp_ < 0) {
      const News::PlayerMode mode(true);
      News::Great(EventLogKind::Log, kFoughtAlong, {GameText::Signed(playerHp_)}, texts_.title);
    }
  } else {
    TellOutcome(*first, *second);
  }
  // Battles without the player leave his numbers of wins and defeats alone.
  if (playerGroup_ >= 0) Game().AddStat(PlayerWon() ? "win" : "lose");
  AppUtil::EmitEvent("role_battle", {first->tid, second->tid, winGroup_, this});
}

// ---- the outcome ----

void BattleRecord::TellOutcome(Role& first, const Role& second) {
  const News::PlayerMode mode(playerGroup_ >= 0 || Player::InTeam(first) || Player::InTeam(second));
  // Everything but a win of the first side goes to TellLoss, a fight without a winner included;
  // that case is sorted out there. The systems informed below hear of it after the news and its
  // gains or losses.
  winGroup_ == 0 ? TellWin(first, second) : TellLoss(first, second);
  if (Type() == BattleType::Die) Fights().duels->OnResult(winGroup_, second);
  if (Type() == BattleType::Single && winGroup_ == 0) Fights().SetHasBeaten(second.tid);
  if (Type() == BattleType::Map) Maps().OnFightResult(winGroup_, second);
}

std::string BattleRecord::NameOf(const Role& role, int32_t group) const {
  // With more than one on the side, the leader's name gets an addition, so that it stands for the
  // whole side.
  return role.Name() + (roleIds_.at(group).size() > 1 ? GameConfig::Text(3502) : "");
}

void BattleRecord::TellLoss(Role& first, const Role& second) const {
  const std::string name = NameOf(first, 0), other = NameOf(second, 1);
  if (winGroup_ == kNobody) {  // and nobody pays
    // Without the player there is no change of his health to report, so a plainer text is used.
    if (playerGroup_ < 0) return News::Log(85500, {name, other}, texts_.title);
    return News::Warn(85501, {name, other, GameText::Signed(playerHp_)}, texts_.title);
  }
  // A stranger's defeat costs no money. It is good news if the winner is one of ours, and a mere
  // log entry otherwise.
  if (!IsOurs(first)) {
    const EventLogKind kind = IsOurs(second) ? EventLogKind::Good : EventLogKind::Log;
    return TellOthers(kind, texts_.lose, texts_.title, other, name);
  }
  // 64 bits, so that the product with the money below can't overflow before it is divided by 100.
  const int64_t percent = AppUtil::RandomFrom(19, 1);
  const int32_t loss = TakeMoney(first, engine::Saturate(second.money->Count() * percent / 100));
  // Names what TakeMoney has really taken, which may be less than was asked.
  News::Bad(texts_.lose, {other, loss, GameText::Signed(playerHp_), name}, texts_.title);
}

void BattleRecord::TellWin(Role& first, const Role& second) const {
  const std::string name = NameOf(first, 0), other = NameOf(second, 1);
  // Loot and experience are handed out only when the winner is one of ours; for others the news is
  // all.
  if (!IsOurs(first)) {
    const EventLogKind kind = IsOurs(second) ? EventLogKind::Bad : EventLogKind::Log;
    return TellOthers(kind, texts_.win, texts_.title, other, name);
  }
  const Loot loot(*this);
  loot.GivePieces();
  const std::string things = loot.Text();
  // The change in feelings is shown only if the player fought on the winning side himself;
  // otherwise the text gets an empty entry, which keeps the number of its arguments the same.
  const std::string feel = playerGroup_ == 0 ? GameText::Signed(-RelationSystem::kDefeat) : "";
  News::Good(texts_.win,
             {other, things.empty() ? GameConfig::Text(kNothing) : things,
              GameText::Signed(playerHp_), name, feel},
             texts_.title);
  // A list of its own for the listeners, made before Give hands the things over.
  const Args taken(loot.Things().begin(), loot.Things().end());
  AppUtil::EmitEvent("battle_info_drop", {Make<engine::List>(taken), name, other});
  // Comes after the news and the event, so the win is told before whatever the new things and
  // levels bring up.
  loot.Give();
  loot.ShareExp();  // may raise levels
}

// ---- the save ----

void BattleRoleState::Fields(Saved& saved) {
  // These keys and those of the record below are the format of saved games; a renamed one would no
  // longer find its value in an older save.
  saved("sp", sp);
  saved("hp", hp);
  saved("fp", fp);
  saved("fp_max", fpMax);
  saved("power", power);
}

void BattleRecord::Fields(Saved& saved) {
  // The groups themselves are not written: the ids are enough for Rewind to make them again.
  saved("roleIds", roleIds_);
  saved("winGroup", winGroup_, kUndecided);
  saved("playerHp", playerHp_);
  saved("win", texts_.win, 2006);
  saved("lose", texts_.lose, 2008);
  saved("title", texts_.title, 2007);
  saved("type", texts_.type);
  // The key differs from the field's name; it carries the flag that keeps Settle from running
  // twice.
  saved("reset", settled_);
  saved("state", before_);
  saved("round", round_);
}
