// One battle: who fights on which side, how the news tell of it, and how it went. When it is over
// it leaves its marks on the world, once: health, loot, experience, places.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/core/types.h"
#include "game/battle/battle_group.h"
#include "game/core/kinds.h"

class Saved;

// What is at stake.
enum class BattleType : int32_t {
  Default,
  Die,     // the player's life
  Single,  // his name: each opponent can be beaten once
  Group,
  Map,    // the way through a dungeon
  Class,  // a place
  ClassMember,
  NetPvp = 10
};

// The news are told as {0} the other side, {1} gain or loss, {2} the player's health, {3} the first
// side.
struct BattleTexts {
  int32_t win = 2006, lose = 2008, title = 2007;
  BattleType type = BattleType::Default;
};

using BattleCallback = engine::Delegate<void(int32_t winGroup)>;

// How somebody was before.
struct BattleRoleState : Object {
  int32_t sp = 0, hp = 0, fp = 0, fpMax = 0;
  int32_t power = 0;

  void Fields(Saved& saved);
};

class BattleRecord : public Object {
 public:
  static constexpr int32_t kUndecided = -2, kNobody = -1;

  BattleRecord() = default;
  BattleRecord(const BattleTexts& texts, Role& role, Role& other);
  BattleRecord(const BattleTexts& texts, GroupList groups);

  // ---- who ----
  Role* FindFirstRole() const { return FindLead(0); }  // null: he is gone
  Role* FindSecondRole() const { return FindLead(1); }
  Role& GetFirstRole() const;  // throws
  Role& GetSecondRole() const;
  const std::map<int32_t, Ids>& RoleIds() const { return roleIds_; }  // by group, the lead first
  int32_t GroupOf(std::string_view roleId) const;                     // -1: none
  const GroupList& Groups() const { return groups_; }                 // none after a load

  // ---- what ----
  const BattleTexts& Texts() const { return texts_; }
  BattleType Type() const { return texts_.type; }
  bool IsClassBattle() const { return Type() == BattleType::Class; }  // about a place

  // ---- how it went ----
  int32_t WinGroup() const { return winGroup_; }
  int32_t Round() const { return round_; }
  int32_t PlayerGroup() const { return playerGroup_; }  // -1: he has no part in it
  bool PlayerWon() const { return playerGroup_ >= 0 && playerGroup_ == winGroup_; }
  int64_t PlayerHp() const { return playerHp_; }  // what he gained, or lost
  // How strong somebody went into it: the beaten are weak. 0: he has no part in it.
  int32_t PowerBefore(std::string_view roleId) const;

  void Fields(Saved& saved);

 private:
  friend class BattleSystem;

  Role* FindLead(int32_t group) const;
  void SetGroups(GroupList groups);
  void Begin(int32_t playerGroup);               // remembers how everybody was
  void Rewind();                                 // it has to begin anew
  void Settle(int32_t winGroup, int32_t round);  // the fighting is over
  void Finish();                                 // what it leaves behind

  void TellOutcome(Role& first, const Role& second);
  void TellLoss(Role& first, const Role& second) const;
  void TellWin(Role& first, const Role& second) const;
  std::string NameOf(const Role& role, int32_t group) const;

  std::map<int32_t, Ids> roleIds_;
  int32_t winGroup_ = kUndecided;
  int64_t playerHp_ = 0;
  int32_t round_ = 0;
  BattleTexts texts_;
  bool settled_ = false;
  engine::TextMap<Ref<BattleRoleState>> before_;

  // not saved
  GroupList groups_;
  int32_t playerGroup_ = -1;
};
