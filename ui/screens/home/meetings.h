// Bouts of the player: with those who are here they are arranged, and fought from the next round
// on.
#pragma once

#include "game/core/kinds.h"

class AppointRecord;

namespace Meetings {

bool IsArranged(const Role& other);
void Arrange(Role& other);  // tells how it went
void Meet(Role& other);     // who expects the player; he may look on

// For a fee somebody else does the walking. Asks first.
void ArrangeAll(const Ids& roleIds);
void MeetAllDue();

}  // namespace Meetings
