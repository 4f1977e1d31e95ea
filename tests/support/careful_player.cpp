/*
 * Plays the player's part between two rounds, with fixed rules and no choice by chance. Money goes
 * to medicine first, then to food, and last to training, which leaves a reserve. Duels are agreed
 * in one round and fought once their time has come, and strength is judged anew at that moment.
 */
#include "tests/support/careful_player.h"

#include <algorithm>

#include "game/battle/duel.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/deeds/healing.h"
#include "game/deeds/training.h"
#include "game/places/place.h"
#include "game/places/place_visitors.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_body.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/skill_record.h"
#include "game/things/thing_id.h"

void CarefulPlayer::Act() {
  Role& player = Player::Get();
  Cure(player);
  FightWhoWasAsked(player);
  // A duel may end the game, and then nothing more should be done. Otherwise its wounds are
  // treated before money is spent on anything else.
  if (Game().Ending()) return;
  Cure(player);
  Eat(player);
  AskForFights(player);
  Practise(player);
}

void CarefulPlayer::Cure(Role& player) {
  const Healing::Medicine medicine = Healing::MedicineFor(player);
  if (medicine.price <= player.money->Count()) Healing::Treat(player, medicine);
}

void CarefulPlayer::Eat(Role& player) {
  const int32_t need = player.body->HpMax() / 50 - player.food->Count();  // for two rounds
  // One coin buys one food. With 500 HpMax and 4 food the need is 500 / 50 - 4 = 6, and 3 coins
  // buy 3. The inner max keeps the upper bound from falling below 0, for which std::clamp is
  // undefined.
  const int32_t bought = std::clamp(need, 0, std::max(player.money->Count(), 0));
  player.money->Spend(bought);
  player.food->Add(bought);
}

namespace {
bool IsSafe(const Role& player, const Role& other) {
  // With a power of 100 he takes on others up to 75. Somebody without health left is no opponent.
  return other.Power() <= 0.75 * player.Power() && other.body->Hp() > 0;
}
}  // namespace

void CarefulPlayer::FightWhoWasAsked(Role& player) {
  for (const Ref<AppointRecord>& duel : player.appoints->At(AppointRecord::kStanding)) {
    if (Game().Ending()) return;
    const Role* other = duel->FindRole();
    // Appointments whose time hasn't come stay as they are; those that are due are either fought
    // or cancelled, also when the other can no longer be found.
    if (!duel->IsExpired()) continue;
    if (other && IsSafe(player, *other)) {
      Duel::RunAppoint(player, *duel);
    } else {
      player.appoints->Cancel(duel->RoleId(), duel->Round());
    }
  }
}

// The strongest of those who are safe: four in three rounds.
void CarefulPlayer::AskForFights(Role& player) {
  // Rounds 1, 2 and 3 allow 1, 1 and 2. The limit counts all standing appointments, so older ones
  // take up room.
  const size_t most = Game().Round() % 3 == 0 ? 2 : 1;
  const Place* place = Game().FindPlace();
  if (!place) return;
  RoleList others = place->visitors->Roles();
  std::ranges::stable_sort(others, std::greater(), [](const Role* role) { return role->Power(); });
  for (const Role* other : others) {
    if (player.appoints->At(AppointRecord::kStanding).size() >= most) return;
    if (IsSafe(player, *other)) player.appoints->Make(*other, AppointRecord::kStanding);
  }
}

// As long as he keeps as much money.
void CarefulPlayer::Practise(Role& player) {
  for (const Ref<Thing>& thing : player.gear->All(ThingKind::Skill)) {
    auto* skill = dynamic_cast<SkillRecord*>(thing.get());
    while (skill && skill->Level() < skill->LevelCap() && skill->CheckConditions()) {
      const Training::Price price = Training::PriceOfLevel(*skill);
      // Twice the price must be there, so that at least as much remains as is paid: a level for 30
      // coins needs 60.
      if (player.mind->Total() < price.mind || player.money->Count() < 2 * price.coin) break;
      // A refusal must end the loop, as the level wouldn't rise and the same attempt would repeat
      // forever.
      if (!Training::Practise(*skill)) break;
    }
  }
}
