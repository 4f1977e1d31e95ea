// Taking a place: those who defend it, the fight, and what becomes of everybody when it falls.
#pragma once

#include <string>
#include <vector>

#include "game/battle/battle_record.h"

class Force;
class Place;

namespace Siege {

constexpr size_t kFounders = 4;  // people who can hold a first place with the player

// Returns the winning group: 0 when the attacker has won, also without a fight. Of a watched battle
// only the callback tells (see BattleSystem::Start). `once`: at most one such attack in a round;
// the second one is refused with BattleSystem::kWatched, and nobody is called back.
int32_t Challenge(Role& role, Place& place, bool once = false, const BattleCallback& done = {});

// All who are there, with the place's soldiers behind them; but nobody who marches with him.
Ref<BattleGroup> Defenders(Place& place, const Role& attacker);
int64_t PowerOf(const RoleList& army);  // of those who can stand when they get there
// What an attacker will meet, or whoever comes in the next round (null). 0: nobody is at home.
int64_t DefendingPower(Place& place, const Role* attacker);
// Of the first one alone: the walls strike as hard as he does.
int64_t FirstPower(Place& place, const Role* attacker);
// What so many people need for an even chance.
int64_t EvenPower(Place& place, size_t people, const Role* attacker);
// Whether the place will hold against those who come, in words.
std::string Outlook(Place& place, int64_t power, size_t people);

// After the attack: the place suffers, and changes hands when group 0 has won. `powers` are those
// of both groups before the fight; none: nobody was at home.
void Occupy(Role& attacker, Place& place, int32_t rounds, int32_t winGroup,
            const std::vector<int64_t>& powers = {});

}  // namespace Siege
