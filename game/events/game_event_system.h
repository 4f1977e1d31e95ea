// What befalls people: which events are ready, and what they remember.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class BattleRecord;
class Role;

// What lets events happen by themselves.
enum class EventTrigger : int32_t {
  None = 0,
  Round = 1,
  RoleBattle = 2,
  RoleExplore = 4,
  RoleGive = 8,
  RoleTalk = 16
};

class GameEventSystem : public GameSystem {
 public:
  GameEventSystem();
  ~GameEventSystem() override;

  // Runs an event if it may run now; without `check` whatever its condition says.
  bool Run(const std::string& id, bool check = false, const VoidCallback& done = {});

  bool IsReady(const std::string& id,
               bool check = false);  // it may run now; `check` draws its chance
  void Check(EventTrigger trigger);  // those that are ready and have their chance happen at once

  // Whom the present event is about: the player unless it was set. "" puts him back.
  const std::string& RoleId() const;
  void SetRoleId(std::string id);

  // What events remember: texts by name. "0" forgets one.
  int64_t Var(std::string_view name) const;
  std::string VarText(std::string_view name) const;
  void SetVar(std::string_view name, const std::string& value);
  int32_t GivenCount(std::string_view thingId) const;  // in the latest gift

  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
};

inline GameEventSystem& Events() { return GameSystem::Of<GameEventSystem>(); }
