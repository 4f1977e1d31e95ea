// The kinds that more than one room of the rules speaks of. Their numbers stand in tables and
// saves.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class Role;

using Ids = std::vector<std::string>;
using RoleList = std::vector<Role*>;  // lives no longer than a call

inline constexpr std::string_view kPlayerId = "99998";

// One row of numbers holds everything: places first, then things, then people.
inline constexpr int64_t kLastPlaceId = 499;
inline constexpr int64_t kFirstPersonId = 90000;
inline constexpr int64_t kLastMadeUpId = 99000;    // of people made up during a life, downwards
inline constexpr int64_t kLastSpecialId = 100000;  // the player, the shop; then who lives here
constexpr bool IsPersonId(int64_t id) { return id >= kFirstPersonId; }
constexpr bool IsPlaceId(int64_t id) { return id <= kLastPlaceId; }

// What a thing is. Each has one kind; queries combine them.
enum class ThingKind : int32_t {
  None = 0,
  Skill = 1,
  Equipment = 2,
  Item = 4,
  Pet = 8,
  Special = 16,
  RoleState = 32,
  Role = 64,
  Talent = 128,
  Building = 256,
  Baby = 131072,
  All = 511,
  AllExceptSkill = 510,
  AllCanSee = 383
};
constexpr ThingKind operator|(ThingKind a, ThingKind b) {
  return static_cast<ThingKind>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}
constexpr bool operator&(ThingKind a, ThingKind b) {  // whether they share one
  return (static_cast<int32_t>(a) & static_cast<int32_t>(b)) != 0;
}

// Resources that everybody counts.
inline constexpr const char* kMoneyId = "5001";
inline constexpr const char* kExpId = "5002";
inline constexpr const char* kPotId = "5003";
inline constexpr const char* kFoodId = "5004";

enum class RoleSex : int32_t { None = -1, Male, Female, Neutral };

// A person, or what only looks like one: several who act as one, a group, a place.
enum class RoleScope : int32_t { Role, Team, Groups, Class };

enum class PlaceKind : int32_t { Special = -1, Place, Class };
enum class PlaceAttitude : int32_t { Good, Bad, NotCare };
enum class PlaceMemberType : int32_t { None, Worker, Officer, Leader };

// What one person is to another. A record holds several of them.
enum RelationKind : int32_t {
  kNoRelation = 0,
  kHatred = 1,
  kMaster = 2,
  kLover = 4,
  kRelative = 8,
  kFriend = 16,
  kGoodRelations = 30,  // all but hatred
  kAllRelations = 1023,
  kMasterTeacher = 1024,  // the owner is the master of the other, in whose record the bond stands
  kMasterStudent = 2048,
  kRelativeParent = 4096,  // the owner is the parent of the other
  kRelativeBro = 8192,
  kRelativeChild = 16384,
  kRelativeHeir = 32768,  // the one child that was chosen, in the parent's record

  kMasterOrPupil = kMaster | kMasterTeacher  // whichever of the two the owner is
};

// Where a piece of equipment is worn: its sub-kind.
enum class EquipSlot : int32_t {
  Weapon,
  Clothes,
  Hat,
  Shoes,
  Treasure,
  Pet,
  HideWeapon = 8,
  Special
};

enum class SkillType : int32_t { Basic, Advance, Special };  // a skill's sub-kind

// What a talent is good for: its sub-kind.
enum class TalentKind : int32_t {
  SkillBasic,
  SkillAdvance,
  RoleLevel,
  RoleProperty = 10,  // to 14: one for each main attribute
  RolePropertyMax = 15,
  Special = 20,
  Feel,
  BattleMoney,
  RoleInvite
};
