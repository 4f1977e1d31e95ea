#include "game/goals/task_system.h"

#include "engine/core/register.h"
#include "game/core/saved.h"

namespace {
const auto type = engine::Register<TaskSystem, BaseScript>("TaskSystem");
}

TaskSystem::TaskSystem() : GameSystem("task") {}
TaskSystem::~TaskSystem() = default;

void TaskSystem::Start() { GameSystem::Start(); }

void TaskSystem::Fields(Saved& saved) { GameSystem::Fields(saved); }
