// What the player does with a thing out of a list.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/core/types.h"

class EquipThing;
class Role;
class RoleStateThing;
class Thing;

namespace ThingActions {

void ShowInfo(Thing& thing, bool properties);  // people have a window of their own
void Use(Thing& thing);                        // the button: trains, upgrades, uses, cures, renames
void Toggle(Thing& thing);                     // the cell itself: puts on, takes off
// Takes the cure in the bag, or offers that of the shop, or to seek somebody who has one.
void SeekCure(const RoleStateThing& state);
void Learn(Thing& skill);  // from its owner, for a fee

// One's own people are practised with, others teach.
bool IsPupils(const Thing& skill);
bool IsPupil(const Role& role);

// Sells them together, once he has heard for how much.
void AskToSell(const std::vector<Ref<EquipThing>>& equips, const VoidCallback& onSold = {});

// Worn, it is seen on the person; whatever else can be put on stays in the bag.
bool IsWornOnBody(const Thing& equip);

// Soup for who is well, and a cure for what he hasn't got.
bool IsWasted(const Thing& thing, const Role& who);
// Uses it up to n times, and not when it would be wasted; tells when that was too often.
void UseTimes(Thing& thing, int32_t n, Role* target);

}  // namespace ThingActions
