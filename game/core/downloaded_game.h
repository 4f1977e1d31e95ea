// Goes on with a saved game that comes from elsewhere, in place of the running one.
#pragma once

#include <string>

// Whether it is going on. What is no saved game of this version changes nothing; when a game turns
// out to be damaged only while it is loaded, the running one comes back.
bool GoOnWith(const std::string& record);
