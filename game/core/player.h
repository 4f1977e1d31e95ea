// The player, and who stands on his side.
#pragma once

#include "game/core/kinds.h"

class Force;
class Place;

namespace Player {

Role& Get();  // throws without a game
Role* Find();
bool Is(const Role& role);

bool InTeam(const Role& role);
bool InClass(const Role& role);  // of the place that he belongs to
bool InForce(const Role& role);
bool IsFamily(const Role& role);
bool IsLikedBy(const Role& role);      // also by a friend whose liking has faded a little
bool CanWinByGifts(const Role& role);  // he would be a friend in this round
bool CanAutoAct(const Role& role);     // in a fight
bool Has(const Place& place);          // his force holds it
Force* FindForce();                    // null: he serves nobody
bool HearsOf(const Role& role);        // the valley is full of people: he knows him, or sees him
bool IsAbove(const Role& role);        // has a higher post in his force than he

// What he may do in a place. Both are his everywhere while he leads its force.
bool Commands(const Place& place);  // send its people out, as all above a worker do
bool Heads(const Place& place);     // build, appoint, judge and pay, as only its head does

}  // namespace Player
