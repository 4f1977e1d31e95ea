/*
 * Stands in for the event, achievement and task systems with as little as possible, so that
 * battles, maps and roles can be used without them. The three are registered by name before main()
 * runs. Questions get a zero or an empty text, changes are dropped, and saving and starting are
 * left to the base class.
 */
#include "engine/core/register.h"
#include "game/battle/battle_record.h"
#include "game/battle/battle_system.h"
#include "game/battle/fight.h"
#include "game/battle/fight_system.h"
#include "game/battle/troop.h"
#include "game/core/saved.h"
#include "game/events/game_event_system.h"
#include "game/goals/achieve_system.h"
#include "game/goals/inherit_system.h"
#include "game/goals/task_system.h"
#include "game/maps/dungeon.h"
#include "game/maps/map_system.h"
#include "game/roles/role.h"
namespace {
const auto c = engine::Register<GameEventSystem, BaseScript>("GameEventSystem");
const auto d = engine::Register<AchieveSystem, BaseScript>("AchieveSystem");
const auto f = engine::Register<TaskSystem, BaseScript>("TaskSystem");
}
GameEventSystem::GameEventSystem() : GameSystem("event") {}
GameEventSystem::~GameEventSystem() = default;
// RoleId() returns a reference, so it needs a text that outlives the call.
static std::string none;
const std::string& GameEventSystem::RoleId() const { return none; }
void GameEventSystem::SetRoleId(std::string) {}
int64_t GameEventSystem::Var(std::string_view) const { return 0; }
std::string GameEventSystem::VarText(std::string_view) const { return {}; }
// Nothing is kept: Var() still gives 0 after a variable has been set, so rules that depend on one
// see it as unset.
void GameEventSystem::SetVar(std::string_view, const std::string&) {}
int32_t GameEventSystem::GivenCount(std::string_view) const { return 0; }
// The co_return makes this a coroutine, so callers can await a task that has nothing to do.
Task<> GameEventSystem::UpdateRound() { co_return; }
void GameEventSystem::Fields(Saved& s) { GameSystem::Fields(s); }
AchieveSystem::AchieveSystem() : GameSystem("achieve") {}
AchieveSystem::~AchieveSystem() = default;
void AchieveSystem::Fields(Saved& s) { GameSystem::Fields(s); }
TaskSystem::TaskSystem() : GameSystem("task") {}
TaskSystem::~TaskSystem() = default;
void TaskSystem::Start() { GameSystem::Start(); }
void TaskSystem::Fields(Saved& s) { GameSystem::Fields(s); }
void GameEventSystem::Check(EventTrigger) {}
#include "game/events/script_text.h"
