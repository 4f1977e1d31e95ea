// What people feel for each other, and what they are to each other.
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class BattleRecord;
class RelationRecord;
class Role;
class RoleRelations;
class RoundMarks;

class RelationSystem : public GameSystem {
 public:
  static constexpr int32_t kDefeat = 200;  // the feeling for the player that a lost fight costs

  RelationSystem();
  ~RelationSystem() override;

  Own<RoundMarks> marks;  // what the player did to whom in this round

  RelationRecord& Get(const Role& role, const Role& other);  // begun with the first feeling
  RelationRecord& Begin(const Role& role, const Role& other, int32_t feel);  // they have just met
  RelationRecord* Find(const Role& role, const Role& other) const;           // null: never met
  const RoleRelations* FindAll(const Role& role) const;                      // null: knows nobody
  // Whom he has one of these relations with.
  Ids RoleIds(const Role& role, int32_t kinds, int32_t feelMin = INT32_MIN,
              int32_t feelMax = INT32_MAX) const;
  Ids FoeIds() const;  // whom he hates, and who may do something to the player any day
  std::vector<RelationRecord*> FeelsAbout(const Role& role) const;  // what others feel for him

  // ---- questions that make no record ----
  // What he feels for the other. With bonds, good relations of the other's side count too.
  int32_t Feel(const Role& role, const Role& other, bool withBonds = false) const;
  int32_t InitFeel(const Role& role, const Role& other) const;
  int32_t FeelLeft(const Role& role, const Role& other) const;  // up to the most
  int32_t Loyalty(const Role& role, const Role& lord) const;
  int32_t KindOf(const Role& role, const Role& other) const;  // RelationKind flags
  bool IsParent(const Role& parent, const Role& child) const;

  // ---- the player's children ----
  bool IsHeir(const Role& child) const;
  void SetHeir(const Role& child, bool isHeir = true);  // there is one at most
  int32_t ChildCount() const { return childCount_; }
  void SetChildCount(int32_t count) { childCount_ = count; }

  // A bond gives a state for as long as it lasts. Nothing happens for other kinds.
  void AddBuffer(Role& role, const Role& other, int32_t kind);
  void RemoveBuffer(Role& role, const Role& other, int32_t kind);

  // Good feelings lose that much, everybody's or those for one person.
  void Fade(int32_t amount);
  void Fade(int32_t amount, const Role& about);

  std::string Dump() const;  // all of it, to read

  void OnRoleBattle(Role& first, Role& second, int32_t winGroup, const BattleRecord& battle);
  void OnRoleRemove(Role& role);

  void Init() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;

 private:
  const engine::TextMap<engine::TextMap<int32_t>>& FirstFeels() const;

  // relation_rounds.cpp
  int32_t LastingFeel(const RelationRecord& record) const;
  void UpdateFeelings();
  bool Challenge(RelationRecord& hatred, const Role& enemy) const;
  bool ActAgainstPlayer(const RelationRecord& hatred, Role& enemy) const;
  void OnPlayerWon(const Role& loser, const BattleRecord& battle);
  void OnClassBattle(const Role& first, const Role& second, int32_t winGroup);

  engine::TextMap<Ref<RoleRelations>> tables_;
  int32_t childCount_ = 0;

  // not saved
  mutable engine::TextMap<engine::TextMap<int32_t>> firstFeels_;  // from the table "relation"
  Ids lukewarm_;  // who was hardly a friend any more as the last round ended
};

inline RelationSystem& Relations() { return GameSystem::Of<RelationSystem>(); }
