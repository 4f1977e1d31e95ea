// Takes the selection from control to control by keys.
#pragma once

#include "engine/core/geometry.h"

namespace engine {

class Control;

namespace Navigation {

// The next control that can be used, or the one before, in the order of the tree and round again.
void SelectNext(bool backwards);

// The nearest one in a direction.
void SelectToward(const Control& from, Vec2 direction);

}  // namespace Navigation
}  // namespace engine
