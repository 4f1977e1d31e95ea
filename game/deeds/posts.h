// Posts: an office of the force, which is given, and a position of a place, which one asks for.
#pragma once

#include <string>

#include "game/core/kinds.h"

class PlaceMember;

namespace Posts {

// Tells how he takes it.
void GiveOffice(Role& role, int32_t office);
// Of the one that he has now in place of that `before`.
void TellOfOffice(const Role& role, int32_t before, const std::string& change = {});

// Once a round. A position has to be deserved, and the leader's chair fought for.
void Ask(PlaceMember& member, int32_t position);

}  // namespace Posts
