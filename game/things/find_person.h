// Seeking somebody, who can then be met where the player is. Whoever looks for him takes a tenth of
// what the sought one has, and says so first.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/kinds.h"

namespace FindPerson {

std::string Refusal(std::string_view id);  // why he can't be sought; empty: he can
// Asks for a name, with that of `id` in the field already.
void Ask(std::string title = {}, std::string_view id = {}, const VoidCallback& onFound = {});
void Seek(const std::string& name, const std::string& title, const VoidCallback& onFound = {});
void Seek(Role& payer, const std::string& id, const std::string& title,
          const VoidCallback& onFound = {});

}  // namespace FindPerson
