// What people do to each other. Each may be done at any time; what the player may do once a round
// only goes through PlayerActs.
//
// The bodies lie in gifts.cpp, meetings.cpp, talk.cpp, love.cpp, bonds.cpp and class_entry.cpp.
#pragma once

#include <optional>
#include <string>

#include "framework/data/count_list.h"
#include "game/core/kinds.h"

class Place;
class Thing;

namespace Acts {

// ---- gifts: things by their keys in the giver's bag, and how many of each ----
struct Worth {
  int32_t price = 0;
  int32_t liked = 0;  // what they are worth to the receiver
  CountList given;    // by the ids of the things
};

// Children and the player keep what they get; others use it up. A trial only tells the worth.
Worth GiveThing(Role& giver, const CountList& gift, Role& receiver, bool isTrial = false);
// What the receiver feels more for who brings it, at most that much.
int32_t FeelFor(const Worth& worth, const Role& giver, const Role& receiver,
                std::optional<int32_t> most = {});
// Tells of it too, and returns what the receiver feels more.
int32_t GiveGift(Role& giver, const CountList& gift, Role& receiver,
                 std::optional<int32_t> most = {});

// ---- meetings ----
inline constexpr int32_t kAnswerFeel = 50;  // what talking brings
void Answer(Role& role);                    // the player has talked to him, and hears something new
void HearOut(Role& role);                   // the same, but nothing is told of it
void PlayWith(Role& role, Role& partner);
struct DayPrice {
  int64_t least = 0, most = 0;  // more when a skill rubs off
};
DayPrice PriceOfDay(const Role& role, const Role& partner);
void Attack(Role& role, Role& target, Thing& thing);  // with a special skill or a weapon

// Why nobody goes out with a prisoner, a text: the player's own people hold the key, or others.
int32_t WhyLockedIn(const Role& prisoner);

// ---- love and bonds: master, lover, relative ----
// Nobody below 18, and neither parents and children nor brothers and sisters.
bool CanBeLovers(const Role& role, const Role& other);
int32_t SharedChildren(const Role& role, const Role& partner);
void MakeLoveWith(Role& role, Role& partner);
float ChanceOfNight(const Role& role, const Role& partner);  // by what he feels
struct NightPrice {
  int64_t mind = 0;
  int32_t money = 0;
  bool mayBearChild = false;
};
// Unless it comes to nothing. No price: it can't come to anything.
std::optional<NightPrice> PriceOfNight(const Role& role, const Role& partner);
bool IsTooTired(const Role& role, const Role& partner);  // for the night that they could have
// Of two the stronger one teaches, whoever asks. As long as it holds it stays as it began.
bool IsMasterOf(const Role& role, const Role& other);
// Why he won't hear of it; empty when it can be tried.
std::string CheckCreateRelation(Role& role, RelationKind kind, const CountList& gift, Role& other);
float ChanceOfRelation(Role& role, RelationKind kind, const CountList& gift, Role& other);
void CreateRelation(Role& role, RelationKind kind, const CountList& gift, Role& other);
void BreakRelation(Role& role, RelationKind kind, const CountList& gift, Role& other);

// ---- teams ----
int32_t WhyNotInTeam(const Role& leader, const Role& member);  // a text; 0: he comes along
void AddTeamMember(Role& leader, Role& member);
bool RemoveTeamMember(Role& leader, Role& member);

// ---- sects ----
// Asks for it. Somebody may be let in for being liked, with luck: that is tried once a round.
void EnterClass(Role& role, Place& place, bool withLuck = true);
struct DoorTerms {
  int32_t price = 0;    // 0: he is welcome, by one of the others
  int32_t friends = 0;  // who live there
  int32_t power = 0;
};
DoorTerms TermsAtDoor(const Role& role, const Place& place);
void JoinClass(Role& role, Place& place);
struct LeavingTerms {
  int32_t refusal = 0;  // the text that says why he stays; 0: he may go
  int32_t price = 0;    // money
  int32_t fee = 0;      // as much of it as he has
  int32_t feel = 0;     // which everybody there loses for him
};
LeavingTerms TermsOfLeaving(const Role& role, const Place& place);
// His office and those who follow him stay behind.
void LeaveClass(Role& role, Place& place, int32_t textId = 0);  // the text that tells of it

}  // namespace Acts
