// A wait for work that is done piece by piece, so that a frame is never long.
#pragma once

#include "engine/core/task.h"

namespace engine {

// Goes on at the end of the frame, like EndOfFrame(), but at the end of the same one again as long
// as that has time left and nobody waits for the next.
inline Wait SpareTime() { return {.kind = Wait::Kind::EndOfFrame, .seconds = 0.01}; }

}  // namespace engine
