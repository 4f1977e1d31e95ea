// What the player does to people, from the windows: each once a round with the same person.
#pragma once

#include "framework/data/count_list.h"
#include "game/core/kinds.h"

class Building;
class Place;
class Thing;

namespace PlayerActs {

void Talk(Role& role, bool withMoney = false);  // over drinks that he pays
int32_t PriceOfDrinks(bool isLong = false);     // of a long evening?
void TalkToAll(const RoleList& roles);          // told in one line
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
struct ClassTerms {
  float chance = 0;
  int32_t cost = 0;  // what it takes to sway him; 0: he needs no money
};
// Also what a place does by itself. Money sways those who are in doubt.
ClassInvitation InviteToClass(Place& place, Role& role, bool withMoney);
ClassTerms TermsOfClass(const Place& place, const Role& role, bool withMoney);
// Several at once, as long as the hall has room and the player can pay: for their way, and a fee at
// the door. Returns who came.
RoleList InviteGuests(Place& place, const Building& hall, const RoleList& guests, bool withMoney);
int32_t DoorFee(int64_t power);  // for guests who are that strong together
void RemoveFromClass(Place& place, Role& role);

}  // namespace PlayerActs
