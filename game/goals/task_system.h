// What the player is asked to do.
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class BattleRecord;
class Place;
class RelationRecord;
class Role;
class TaskRecord;
class Thing;
enum class TaskKind : int32_t;
enum class TaskRoleAction : int32_t;
enum class TaskTarget : int32_t;

class TaskSystem : public GameSystem {
 public:
  TaskSystem();
  ~TaskSystem() override;

  std::vector<TaskRecord*> All(TaskKind kind) const;
  bool HasReward();  // somebody waits to be asked for it
  TaskRecord* Find(std::string_view id) const;
  // Null: there is no such task, or nobody any more for whom to do it. Then the next one begins.
  TaskRecord* Add(const std::string& id, bool tell = false);
  void Remove(const std::string& id, bool tell = false);

  // A task says that it is done, and that all of its reward was taken.
  void OnOver(TaskRecord& task);
  void OnGot(TaskRecord& task);

  // ---- task_progress.cpp: what tasks wait for ----
  void OnRoleBattle(const Role& first, const Role& second, int32_t winGroup,
                    const BattleRecord& battle);
  void OnRoleRemove(const Role& role);
  void OnRoleTalk(const Role& role, const Role& other);
  void OnRoleGive(const Role& giver, const Role& receiver, const std::string& things);
  void OnPlayerTeam(const Role& role);
  void OnPlayWith(const Role& partner, const engine::List& learned);
  void OnRoleAttack(const Role& role, const Role& target, const std::string& thingId,
                    const std::string& stateId);
  void OnMakeLove(const Role& role, const Role& partner, const std::string& childId);
  void OnRelation(const RelationRecord& relation);
  void OnRoleChange(const Role& role);
  void OnRoleSetThing(const Role& role, const Thing& thing);
  void OnThingChange(const Thing& thing);
  void OnPlaceSet(const Place& place);
  void OnGameEvent(const std::string& id);

  void Start() override;
  void Fields(Saved& saved) override;

 private:
  using TaskList = std::vector<Ref<TaskRecord>>;  // tasks end while they are told

  void AddFirst();
  TaskList About(TaskTarget kind) const;
  TaskList About(TaskRoleAction action) const;

  engine::TextMap<Ref<TaskRecord>> tasks_;
};

inline TaskSystem& Tasks() { return GameSystem::Of<TaskSystem>(); }
