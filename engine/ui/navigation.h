// Takes the selection from control to control by keys.
#pragma once

namespace engine {

class Control;

namespace Navigation {

// The next control that can be used, or the one before, in the order of the tree and round again.
void SelectNext(bool backwards);

// Selects the control and scrolls it into sight. False, and nothing happens, when something covers
// it or it is switched off.
bool Select(Control& control);

}  // namespace Navigation
}  // namespace engine
