// What the player does with others at his own expense: drinks, a day out, a night, and the road. He
// hears what it costs first.
#pragma once

#include "framework/core/types.h"
#include "game/core/kinds.h"

namespace Outings {

void Drink(Role& other);
void SpendDay(const RoleList& partners);
void SpendNight(const RoleList& lovers);
// Calls `go` once he knows what those cost him who aren't his people yet, unless he has a home or a
// lord who pays; that his own people elsewhere would leave their posts; and which march would end.
void TakeAlong(const RoleList& companions, const VoidCallback& go);

}  // namespace Outings
