// What the player does to people, from the windows: each once a round with the same person.
#pragma once

#include "framework/data/count_list.h"
#include "game/core/kinds.h"

class Place;
class Thing;

namespace PlayerActs {

void Talk(Role& role, bool withMoney = false);
void Give(Role& giver, const CountList& gift, Role& receiver);
void PlayWith(Role& role);
void Attack(Role& role, Thing& thing);
void MakeLoveWith(Role& role);
void InviteToForce(Role& role);  // the player's own order for this round
void CreateRelation(Role& role, RelationKind kind, const CountList& gift, Role& other);

void AddTeamMember(Role& leader, Role& member);
bool RemoveTeamMember(Role& leader, Role& member);

// ---- sects ----
void EnterClass(Place& place);
void LeaveClass(Place& place);
struct ClassInvitation {
  bool joined = false;
  int32_t cost = 0;  // money, which the caller pays
};
// Also what a place does by itself. Money sways those who are in doubt.
ClassInvitation InviteToClass(Place& place, Role& role, bool withMoney);
void RemoveFromClass(Place& place, Role& role);

}  // namespace PlayerActs
