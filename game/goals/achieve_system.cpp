#include "game/goals/achieve_system.h"

#include "engine/core/register.h"
#include "game/core/saved.h"

namespace {
const auto type = engine::Register<AchieveSystem, BaseScript>("AchieveSystem");
}

AchieveSystem::AchieveSystem() : GameSystem("achieve") {}
AchieveSystem::~AchieveSystem() = default;

bool AchieveSystem::IsReached(std::string_view) const { return false; }

void AchieveSystem::Fields(Saved& saved) { GameSystem::Fields(saved); }
