// All forces, and what each round costs and brings them.
#pragma once

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class Force;
class Role;

class ForceSystem : public GameSystem {
 public:
  ForceSystem();
  ~ForceSystem() override;

  const Ids& ForceIds() const { return ids_; }
  bool IsGone(std::string_view id) const;
  void Remove(Force& force);

  // Sums over all forces.
  int64_t People() const;
  int64_t Soldier() const;
  int64_t Support() const;
  int64_t Server() const;
  // Over the places of one, made or not.
  int64_t People(std::string_view id) const;
  int64_t Soldier(std::string_view id) const;
  int64_t Support(std::string_view id) const;
  int64_t Server(std::string_view id) const;

  std::string LeaderIdOf(std::string_view id) const;
  bool IsLeaderInTable(std::string_view roleId) const;
  RoleList TeamLeadersNear(std::string_view placeId) const;

  void OnRoleRemove(Role& role);
  void OnMoveToPlace(Role& mover, const std::string& placeId);
  void OnForceRemove(Force& force);

  void Start() override;
  void Stop() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
  void AfterLoad() override;

 private:
  friend class Force;

  engine::TextMap<Ref<Force>> forces_;
  Ids ids_, gone_;
};

inline ForceSystem& AllForces() { return GameSystem::Of<ForceSystem>(); }
