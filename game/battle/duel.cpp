/*
 * Starts duels at once or from an appointment, handing each to the battle system as a record of
 * the two roles and the texts.
 */
#include "game/battle/duel.h"

#include "framework/core/app_util.h"
#include "game/battle/battle_system.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"

int32_t Duel::Fight(Role& role, Role& other, const BattleTexts& texts, const BattleCallback& done) {
  return Battles().Start(Make<BattleRecord>(texts, role, other), done);
}

int32_t Duel::RunAppoint(Role& role, AppointRecord& appoint, const BattleTexts& texts,
                         const BattleCallback& done) {
  // Holds the record for the whole call, whatever Cancel or the event's listeners let go of.
  const Ref<AppointRecord> self(&appoint);
  appoint.SetFought();
  Role* other = appoint.FindRole();
  if (appoint.Round() == AppointRecord::kStanding) {
    role.appoints->Cancel(appoint.RoleId(), appoint.Round());  // frees the mind that it held
  } else {
    AppUtil::EmitEvent("role_set_appoint", {&appoint, &role});  // nobody waits for it any more
  }
  // Gives 0, as for a win, and `done` isn't called.
  if (!other) return 0;  // he won't come any more
  other->SetFought(true);
  role.SetLastOpponent(other);
  return Fight(role, *other, texts, done);
}
