// What people feel for each other, and what they are to each other.
#pragma once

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
  RelationSystem();
  ~RelationSystem() override;

  Own<RoundMarks> marks;  // what the player did to whom in this round

  RelationRecord& Get(const Role& role, const Role& other);         // made when missing
  RelationRecord* Find(const Role& role, const Role& other) const;  // null: never met
  // Whom it has one of these relations with.
  Ids RoleIds(const Role& role, int32_t kinds, int32_t feelMin = INT32_MIN,
              int32_t feelMax = INT32_MAX) const;

  int32_t Feel(const Role& role, const Role& other) const;
  Ids FeelsAbout(const Role& role) const;
  int32_t InitFeel(std::string_view id, std::string_view other) const;
  int32_t KindOf(const Role& role, const Role& other) const;  // RelationKind flags
  bool IsParent(const Role& parent, const Role& child) const;
  bool IsHeir(const Role& child) const;  // of the player
  void SetHeir(const Role& child);
  int32_t Loyalty(const Role& role) const;
  int32_t ChildCount() const { return childCount_; }
  void SetChildCount(int32_t count) { childCount_ = count; }

  void AddBuffer(Role& role, Role& other, int32_t kinds);
  void RemoveBuffer(Role& role, Role& other, int32_t kinds);
  void Fade();

  void OnRoleBattle(Role& first, Role& second, int32_t winGroup, const BattleRecord& battle);
  void OnRoleRemove(Role& role);

  void Init() override;
  void Stop() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;

 private:
  void UpdateFeelings();

  engine::TextMap<Ref<RoleRelations>> tables_;
  int32_t childCount_ = 0;
};

inline RelationSystem& Relations() { return GameSystem::Of<RelationSystem>(); }
