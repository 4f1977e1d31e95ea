// What the panels that show the event log have in common.
#pragma once

#include <string>

namespace LogView {

std::string Date();  // "Year 12 • Spring"

// With each person's face before the name, which becomes a link to his id.
std::string WithFaces(const std::string& text);

}  // namespace LogView
