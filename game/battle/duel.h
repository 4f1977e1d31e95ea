// Two who fight it out, each with his team.
#pragma once

#include "game/battle/battle_record.h"

class AppointRecord;

namespace Duel {

// Returns the winning group: 0 when `role` has won. With a callback the player may look on, and
// only the callback tells (see BattleSystem::Start).
int32_t Fight(Role& role, Role& other, const BattleTexts& texts = {},
              const BattleCallback& done = {});

// A fight that was agreed on.
int32_t RunAppoint(Role& role, AppointRecord& appoint, const BattleTexts& texts = {},
                   const BattleCallback& done = {});

}  // namespace Duel
