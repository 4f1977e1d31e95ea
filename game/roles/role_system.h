// Everybody who lives, and all who could: a person is made when somebody first asks for it.
#pragma once

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class RandomRoles;
class Role;
class RoleRows;

class RoleSystem : public GameSystem {
 public:
  RoleSystem();
  ~RoleSystem() override;

  Own<RandomRoles> random;  // people made up during the game; before the roles, who need their rows
  Own<RoleRows> rows;       // people who may not be made yet

  RoleList All() const;           // who is made, in that order
  void Remove(const Role& role);  // at the end of the frame; IsAlive says no at once
  void Remove(std::string_view id);
  bool IsAlive(std::string_view id) const;
  int32_t PlayerKill() const { return playerKill_; }
  void SetPlayerKill(int32_t kills) { playerKill_ = kills; }

  // May refuse or change what somebody is about to gain.
  void OnRoleAddThing(Role& role, const std::string& id, int32_t amount);

  void Stop() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
  void AfterLoad() override;

 private:
  friend class Role;

  Task<> RemoveQueued();

  engine::TextMap<Ref<Role>> roles_;
  int32_t playerKill_ = 0;

  // not saved
  Ids removeQueue_;
};

inline RoleSystem& AllRoles() { return GameSystem::Of<RoleSystem>(); }
