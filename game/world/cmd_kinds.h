// What a place can have done: by itself, by those it sends out, by its plans. The numbers stand in
// saves.
#pragma once

#include <cstdint>

enum class PlaceCmdType : int32_t {
  None = -1,
  Patrol = 0,
  Commerce,
  Farm,
  Conscript,
  Train,
  Build,
  RoleGet,
  RoleGive,
  RoleInvite,
  RoleExplore,
  FightPlace,
  FightTransport,
  Appoint,
  Adviser,
  Nobility,
  Award,
  PrisonKill,
  Release,
  ForceGive,
  ForceHelp,
  ForceReturn,
  ForceSurrender,
  SkillAlienate,
  SkillWords,
  SkillBurn,
  SkillRob,
  SkillLie,
  RoleMove = 50,
  Position,
  SkillInspire = 100,
  SkillHelp,
  SkillDisturb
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
