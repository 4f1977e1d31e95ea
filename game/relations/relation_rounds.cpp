// What becomes of feelings as time goes by, and after fights.
#include <algorithm>
#include <utility>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/battle_record.h"
#include "game/battle/damage_calc.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/log/news.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/relations/round_marks.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_body.h"
#include "game/roles/role_location.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_members.h"

namespace {

constexpr int32_t kFading = 100;      // of good feelings, each round
constexpr int32_t kUpkeep = 200;      // of those for the player, from whoever is something to him
constexpr float kMostStolen = 0.03f;  // of the player's power
constexpr int32_t kWillChallenge = -1500, kWillAct = -200;
constexpr int32_t kMostActs = 5;  // against the player, in a round
constexpr int32_t kTitle = 2076, kToTheDeath = 3090;

constexpr int32_t kWitnesses = 3;  // the next ones in his force resent it too

// The player had time for him in the round that ends.
bool IsTended(const Role& role) {
  return Relations().marks->WasTended(role) || Player::Get().team->Has(role);
}

// He had his word, and yet a round without the next one would end the friendship.
bool IsLukewarm(const RelationRecord& friendly) {
  const Role *role = friendly.FindOwner(), &player = Player::Get();
  if (!role || !IsTended(*role) || Relations().KindOf(player, *role) != kFriend) return false;
  const int32_t loss = player.team->Has(*role) ? kFading : kFading + kUpkeep;
  return friendly.Feel() - loss < RelationRecord::bands.good / 2;
}

}  // namespace

// Time takes what the player has won, and not the regard that somebody began with: else whoever
// gave a lord a present would end below a stranger. A friend can be lost all the same, unless the
// player serves him. Whoever serves the player wants to be kept.
int32_t RelationSystem::LastingFeel(const RelationRecord& record) const {
  const Role* role = record.OtherId() == kPlayerId ? record.FindOwner() : nullptr;
  if (!role) return 0;
  const Role& player = Player::Get();
  const Force* force = Player::FindForce();
  const Role* lord = force ? force->FindLeader() : nullptr;
  if (lord == &player && Player::InForce(*role)) return 0;
  const int32_t first = std::max(InitFeel(*role, player), 0);
  const bool canBeLost = KindOf(player, *role) == kFriend && lord != role;
  return canBeLost ? std::min(first, RelationRecord::bands.good / 2 - 1) : first;
}

void RelationSystem::Fade(int32_t amount) {
  // Listeners may begin new records.
  for (size_t i = 0; i < tables_.Count(); ++i) {
    const Ref<RoleRelations> table = tables_.At(i).value;
    for (size_t k = 0; k < table->records_.Count(); ++k) {
      const Ref<RelationRecord> record = table->records_.At(k).value;
      record->Fade(amount, LastingFeel(*record));
    }
  }
}

void RelationSystem::Fade(int32_t amount, const Role& about) {
  for (const Ref<RelationRecord> record : FeelsAbout(about)) record->Fade(amount);
}

void RelationSystem::UpdateFeelings() {
  Fade(kFading);
  const Role& player = Player::Get();
  int32_t acts = 0;
  std::vector<Ref<RelationRecord>> about;
  for (RelationRecord* record : FeelsAbout(player)) about.push_back(record);
  for (const Ref<RelationRecord>& record : about) {
    Role* role = record->FindOwner();
    const JsonObject* row = role ? role->Row() : nullptr;
    if (!row || row->Int("place") < 0) continue;  // who stands for a place keeps its feelings
    if (acts < kMostActs && !role->location->IsInPrison() &&
        (Challenge(*record, *role) || ActAgainstPlayer(*record, *role))) {
      ++acts;
    }
    const int32_t kinds = KindOf(player, *role);
    if (kinds == kNoRelation || IsTended(*role)) continue;
    const int32_t lasting = LastingFeel(*record), enough = RelationRecord::bands.good / 2;
    record->Fade(kUpkeep, lasting);
    const int32_t left = record->Feel() - enough;
    if (kinds == kFriend && lasting < enough && left >= 0 && left < kFading + kUpkeep) {
      constexpr int32_t kTakesSeveral = 86298;  // words, since they fade in any case
      const std::string more = left < kFading ? GameConfig::Text(kTakesSeveral) : "";
      News::Bad(86252, {role->Name(), more}, kTitle);  // the next round like this one ends it
    }
  }
  // Once of each: two words a round may keep him so for years.
  const Ids told = std::exchange(lukewarm_, {});
  RoleList lukewarm;
  for (const Ref<RelationRecord>& record : about) {
    const bool lasts = LastingFeel(*record) >= RelationRecord::bands.good / 2;
    if (lasts || !IsLukewarm(*record)) continue;
    lukewarm_.push_back(record->OwnerId());
    const bool isNew = std::ranges::find(told, record->OwnerId()) == told.end();
    if (isNew) lukewarm.push_back(record->FindOwner());
  }
  constexpr size_t kMostNames = 4;
  if (!lukewarm.empty()) News::Bad(86318, {GameText::People(lukewarm, kMostNames)}, kTitle);
}

Ids RelationSystem::FoeIds() const {
  const Role& player = Player::Get();
  Ids ids = RoleIds(player, kHatred);
  for (const RelationRecord* record : FeelsAbout(player)) {
    const Role* role = record->FindOwner();
    const bool isFoe =
        role && role->Row() && role->Row()->Int("place") >= 0 && record->Feel() < kWillAct;
    if (isFoe && std::ranges::find(ids, role->tid) == ids.end()) ids.push_back(role->tid);
  }
  return ids;
}

// The stronger he is, the more time he gives the player.
bool RelationSystem::Challenge(RelationRecord& hatred, const Role& enemy) const {
  const float over = static_cast<float>(kWillChallenge - hatred.Feel());
  if (over <= 0 || !AppUtil::Chance(over / 500, 1)) return false;
  Role& player = Player::Get();
  const float strength = std::clamp(
      enemy.Row()->Float("power") / static_cast<float>(std::max(player.Power(), 1)), 0.f, 5.f);
  const int32_t rounds = engine::Truncate(strength * 12 / 5 + 3);
  if (!player.appoints->Make(enemy, Game().Round() + rounds).empty()) return false;
  News::Great(EventLogKind::Bad, 2077, {enemy.Name(), rounds}, kToTheDeath);
  hatred.SetFeel(0);
  return true;
}

bool RelationSystem::ActAgainstPlayer(const RelationRecord& hatred, Role& enemy) const {
  if (hatred.Feel() >= kWillAct) return false;
  const int32_t chance = (kWillAct - hatred.Feel()) / 600;  // none, or sure: from -800 on
  if (!AppUtil::Chance(static_cast<float>(chance), 1)) return false;
  Role& player = Player::Get();
  const int32_t most = engine::Truncate(static_cast<float>(player.Power()) * kMostStolen);
  const int32_t money = std::min({enemy.money->Count() / 2, player.money->Count(), most});
  if (AppUtil::WeightedIndex({70, 30}) == 1 && money >= 1) {
    player.money->Spend(money);
    News::Bad(2080, {enemy.ConfigName(), money}, kTitle);
    return true;
  }
  const int32_t before = player.body->Hp();
  DamageCalc::Apply(enemy, player, DamageCalc::Calc(enemy, player, HitResult::Hit));
  const int32_t lost = before - player.body->Hp();
  player.ChangeAttr("health", -lost);  // and takes as long again to heal
  if (lost <= 0) return true;          // nobody has noticed
  const Args words{enemy.ConfigName(), lost};
  if (player.body->Hp() > 0) {
    News::Bad(2078, words, kTitle);
  } else {  // he can't fight any more
    News::Great(EventLogKind::Bad, 2078, words, kTitle);
  }
  return true;
}

// ---- after a fight ----

void RelationSystem::OnRoleBattle(Role& first, Role& second, int32_t winGroup,
                                  const BattleRecord& battle) {
  if (battle.IsClassBattle()) return OnClassBattle(first, second, winGroup);
  if (battle.PlayerWon()) OnPlayerWon(second.IsPlayer() ? first : second, battle);
}

void RelationSystem::OnClassBattle(const Role& first, const Role& second, int32_t winGroup) {
  const Force *attacker = Force::Of(first), *defender = Force::Of(second);
  const Role* lord = attacker ? attacker->FindLeader() : nullptr;
  const Role* other = defender ? defender->FindLeader() : nullptr;
  if (!lord || !other) return;
  const int32_t feel =
      winGroup == 0 ? AppUtil::RandomFrom(201, -1100) : AppUtil::RandomFrom(201, -450);
  Get(*other, *lord).AddFeel(feel);
}

// Those of his force who come next after him in power feel for him, each less than the one before.
// Who is close to the player knows how a bout is meant.
void RelationSystem::OnPlayerWon(const Role& loser, const BattleRecord& battle) {
  const Role& player = Player::Get();
  Get(loser, player).AddFeel(-kDefeat);
  const Force* force = Force::Of(loser);
  if (!force) return;
  std::vector<std::pair<int32_t, std::string>> ranking;
  for (const std::string& id : force->members->RoleIds()) {
    const int32_t before = battle.PowerBefore(id);
    ranking.emplace_back(before > 0 ? before : AllRoles().rows->PowerOf(id), id);
  }
  std::stable_sort(ranking.begin(), ranking.end(),
                   [](const auto& a, const auto& b) { return a.first > b.first; });
  auto next = std::find_if(ranking.begin(), ranking.end(),
                           [&loser](const auto& entry) { return entry.second == loser.tid; });
  next = next == ranking.end() ? ranking.begin() : next + 1;
  for (int32_t n = 1; n <= kWitnesses && next != ranking.end(); ++n, ++next) {
    const Role* role = Role::Find(next->second);
    if (!role || Force::IsLeader(*role) || RelationKindText::IsGood(KindOf(player, *role))) {
      continue;
    }
    const float factor = std::min(0.7f - 0.2f * static_cast<float>(n), 0.5f);
    Get(*role, player).AddFeel(engine::Truncate(factor * -static_cast<float>(kDefeat)));
  }
}
