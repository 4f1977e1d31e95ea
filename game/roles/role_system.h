// Everybody who lives, and all who could: a person is made when somebody first asks for it.
#pragma once

#include <functional>

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class JsonObject;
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
  // Of the people of this world; the player isn't one of them.
  bool IsAlive(std::string_view id) const;
  const Ids& LateNames() const { return lateNames_; }  // of the dead: nobody new gets them
  bool IsLateName(std::string_view name) const;
  // Somebody new with the same row who is here for one fight. No save knows him.
  Role& AddGuest(const JsonObject& row, const std::function<void(JsonObject& row)>& change);
  void RemoveGuests();
  int32_t PlayerKill() const { return playerKill_; }  // prisoners who were put to death
  void SetPlayerKill(int32_t kills) { playerKill_ = kills; }

  // May refuse or change what somebody is about to gain.
  void OnRoleAddThing(Role& role, const std::string& id, int32_t amount);

  void Stop() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
  void AfterLoad() override;

 private:
  friend class Role;
  friend class RoleRows;

  Ref<Role> MakeRecord(const std::string& id) const;  // without its life
  Role* Make(const std::string& id);
  Task<> RemoveQueued();
  void RemoveNow(const std::string& id);
  void KeepLateName(const JsonObject& row);

  engine::TextMap<Ref<Role>> roles_;
  Ids removeQueue_, gone_, lateNames_;
  int32_t playerKill_ = 0;

  // not saved
  Ids guests_;
};

inline RoleSystem& AllRoles() { return GameSystem::Of<RoleSystem>(); }
