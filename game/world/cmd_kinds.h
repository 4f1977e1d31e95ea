// What a place can have done: by itself, by those it sends out, by its plans. The numbers stand in
// saves: a new one takes one that is free.
#pragma once

#include <cstdint>

enum class PlaceCmdType : int32_t {
  None = -1,
  Patrol = 0,
  Commerce = 1,
  Farm = 2,
  Conscript = 3,
  Train = 4,
  Build = 5,
  RoleGet = 6,
  RoleGive = 7,
  RoleInvite = 8,
  RoleExplore = 9,
  FightPlace = 10,
  FightTransport = 11,
  Appoint = 12,
  Adviser = 13,
  Nobility = 14,
  Award = 15,
  PrisonKill = 16,
  Release = 17,
  ForceGive = 18,
  ForceHelp = 19,
  ForceReturn = 20,
  ForceSurrender = 21,
  SkillAlienate = 22,
  SkillWords = 23,
  SkillBurn = 24,
  SkillRob = 25,
  SkillLie = 26,
  RoleMove = 50,
  Position = 51,
  SkillInspire = 100,
  SkillHelp = 101,
  SkillDisturb = 102
};

// What an order is about. Who is met on the way, who hears of it and how it is written in one line
// follow from this.
struct CmdKind {
  enum About {
    Nothing,
    APlace,
    APerson,
    APrisoner,  // whoever holds him is asked
    AForce,     // that is, its leader
    Soldiers,
    Things,
    Coin,      // the player's, for a ransom
    HisName,   // the target's, who may be gone when they arrive
    ForPlayer  // he has sent them himself
  };
  enum Harm { ToNobody, ToTarget, ToSecond };

  PlaceCmdType type;
  int32_t name;                              // a text
  About target = Nothing, second = Nothing;  // what `param1` and `param2` of a PlaceCmd hold
  Harm harm = ToNobody;
};

const CmdKind& KindOf(PlaceCmdType type);  // throws for one without a row
