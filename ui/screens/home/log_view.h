// What the panels that show the event log have in common.
#pragma once

#include <string>

namespace LogView {

std::string Date();  // "Year 12 • Spring"

// What has been told, as the player wants it: with the news of the valley or without. Each person's
// face stands before the name, which is a link to his id.
std::string Page();

}  // namespace LogView
