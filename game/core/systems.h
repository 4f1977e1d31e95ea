// The systems of the game, in the order in which they load, start, have their rounds and end. They
// save and stop backwards.
#pragma once

#include <vector>

#include "framework/core/types.h"

class GameSystem;

namespace engine {
class SceneObject;
}

std::vector<Weak<GameSystem>> AddSystems(engine::SceneObject& game);

// Lets the systems hear the events of reactions.cpp, once for the whole program.
void ListenToEvents();
