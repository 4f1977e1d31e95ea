// What befalls people: which events are ready, and what they remember.
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class BattleRecord;
class GameEvent;
class Role;
struct Stake;

// What lets events happen by themselves. A row may name several.
enum class EventTrigger : int32_t {
  None = 0,
  Round = 1,
  RoleBattle = 2,
  RoleExplore = 4,
  RoleGive = 8,
  RoleTalk = 16,
  QuietRound = 32,  // nothing else has befallen the player: one of them does
  Tasks = 64        // the player looks at what he is to do
};

class GameEventSystem : public GameSystem {
 public:
  GameEventSystem();
  ~GameEventSystem() override;

  // ---- one event by its id ----
  // Null when it may not happen now. With `check` its condition has to hold, and it needs its
  // chance.
  Ref<GameEvent> FindReady(const std::string& id, bool check = false);
  void Act(GameEvent& event, const VoidCallback& done = {});
  // Both at once. `done` is also called when it may not happen.
  bool Run(const std::string& id, bool check = false, const VoidCallback& done = {});
  bool CanRun(const GameEvent& event) const;
  engine::TextMap<Stake> AtStake(const Ids& ids);  // of all together

  // ---- those that happen by themselves ----
  void Check(EventTrigger trigger);  // at once, all that have their chance

  // Whom the present event is about: the player unless it was set. "" puts him back.
  const std::string& RoleId() const;
  void SetRoleId(std::string id) { roleId_ = std::move(id); }
  Role& GetRole() const;

  // The question that the player has not answered yet.
  const std::string& ChoiceEvent() const { return choiceEvent_; }
  void SetChoiceEvent(const std::string& id);
  void EndQuiet() { isQuiet_ = false; }  // the player has heard of something

  // What events remember: texts by name. The text "0" forgets one.
  int64_t Var(std::string_view name, int64_t missing = 0) const;
  std::string VarText(std::string_view name, const std::string& missing = {}) const;
  void SetVar(std::string_view name, const std::string& value);
  void SetVar(std::string_view name, int64_t value);
  void SetVars(const std::string& assignments, bool onlyMemory = false);  // "v3=v2,add5=told"
  int32_t GivenCount(std::string_view thingId) const;                     // in the latest gift

  void OnRoleBattle(const Role& first, const Role& second, int32_t winGroup);
  void OnRoleTalk(const Role& role, const Role& other);
  void OnRoleGive(const Role& giver, const Role& receiver, const std::string& things);

  void Start() override;
  void Stop() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;

 private:
  using EventList = std::vector<GameEvent*>;

  const std::vector<Ref<GameEvent>>& All();
  EventList Candidates(EventTrigger trigger);
  Task<> RunAll(EventTrigger trigger);
  void OnOccasion(EventTrigger trigger, const std::vector<std::string>& what);

  std::string choiceEvent_;
  engine::TextMap<std::string> vars_;
  engine::TextMap<int32_t> counts_;  // of those that happen only so often

  // not saved
  std::vector<Ref<GameEvent>> events_;
  std::string askedEvent_;  // its question is on the screen
  bool isQuiet_ = true;     // so far, in this round
  std::string roleId_;
};

inline GameEventSystem& Events() { return GameSystem::Of<GameEventSystem>(); }
