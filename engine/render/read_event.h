// Turns what SDL reports into input events. For the window only.
#pragma once

#include <optional>

#include "engine/render/input_event.h"

union SDL_Event;

namespace engine {

// Positions are in window units from the top-left corner; those of fingers in parts of the window.
std::optional<InputEvent> ReadEvent(const SDL_Event& event);

}  // namespace engine
