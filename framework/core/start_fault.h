// What the player sees when the program can't start: the reason, on a plain screen that needs
// nothing that may be missing.
#pragma once

#include <string>

void ShowStartFault(const std::string& reason);
