/*
 * Reads and changes the count of one pile among a role's things; Add and Spend both end in
 * SetCount, where a rise must pass Admit and a fall needn't.
 */
#include "game/roles/role_stock.h"

#include "engine/core/numbers.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_things.h"

int32_t RoleStock::Count() const {
  const Thing* pile = role_.things->FindByKey(id_);
  return pile ? pile->Count() : 0;
}

void RoleStock::SetCount(int32_t count) {
  const int32_t before = Count();
  if (count > before) {
    // From 10 to 15 it asks for 5; if 3 are let in, the count becomes 13.
    const int32_t gain = role_.things->Admit(id_, engine::Saturate(int64_t{count} - before));
    if (gain == 0) return;
    count = engine::Saturate(int64_t{before} + gain);
  }
  const Ref<Thing> pile = role_.things->Pile(id_);
  pile->SetCount(count);
  role_.things->TellSet(*pile);
  role_.growth->OnExpChanged(*pile);
}

void RoleStock::Add(int32_t amount) {
  if (amount > 0) SetCount(engine::Saturate(int64_t{Count()} + amount));
}

void RoleStock::Spend(int32_t amount) {
  if (amount > 0) SetCount(engine::Saturate(int64_t{Count()} - amount));
}
