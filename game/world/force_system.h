// All forces, and what each round costs and brings them.
#pragma once

#include <vector>

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class Force;
class ForceBudget;
class Mover;
class Place;
class Role;
struct WorldLine;

class ForceSystem : public GameSystem {
 public:
  ForceSystem();
  ~ForceSystem() override;

  const Ids& ForceIds() const { return ids_; }
  bool IsGone(std::string_view id) const;
  void Remove(Force& force, const Force* by = nullptr);  // the player's: the game ends

  // Sums over all forces.
  int64_t People() const;
  int64_t Soldier() const;
  int64_t Support() const;
  int64_t Server() const;

  // Any of its numbers; for a force that isn't made, that of its row.
  int32_t Value(std::string_view id, std::string_view key) const;

  std::string LeaderIdOf(std::string_view id) const;         // by the table
  bool IsLeaderInTable(std::string_view roleId) const;       // also of one that is gone
  RoleList TeamLeadersNear(std::string_view placeId) const;  // there, or next to it
  // The roads from places of the one to places of the other.
  std::vector<WorldLine> BorderLines(const Force& from, const Force& to) const;

  void TellOfRound() const;  // to the player, after its journeys and battles

  void OnRoleRemove(Role& role);
  void OnMoveToPlace(Mover& mover, const std::string& placeId);
  void OnForceRemove(Force& force);

  void Start() override;
  void Stop() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
  void AfterLoad() override;

 private:
  friend class Force;
  friend class ForceMembers;
  friend class ForcePlaces;

  void SetChanged() { indexed_ = false; }  // who leads, serves without a place, or holds what
  void BuildIndex() const;
  Force* FindOf(const Role& role) const;
  Force* FindOf(const Place& place) const;
  std::vector<Ref<Force>> Made() const;
  void GiveGift() const;
  int64_t Sum(int32_t (ForceBudget::*value)() const) const;

  engine::TextMap<Ref<Force>> forces_;
  Ids ids_, gone_;

  // not saved
  mutable bool indexed_ = false;
  mutable engine::TextMap<size_t> byRole_;  // leaders and wanderers, as places in the list
  mutable engine::TextMap<size_t> byPlace_;
};

inline ForceSystem& AllForces() { return GameSystem::Of<ForceSystem>(); }
