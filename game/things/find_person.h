// Seeking somebody by name, who can then be met where the player is.
#pragma once

#include <string>

#include "game/core/kinds.h"

namespace FindPerson {

std::string Refusal(std::string_view id);  // why he can't be sought; empty: he can
void Ask(std::string title = {}, std::string_view id = {});
void Seek(const std::string& name, const std::string& title);

}  // namespace FindPerson
