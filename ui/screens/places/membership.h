// Coming to belong to a place, and leaving it. Both are asked first, with what they mean.
#pragma once

class Place;

namespace Membership {

void AskToEnter(Place& place);
void AskToLeave(Place& place);

}  // namespace Membership
