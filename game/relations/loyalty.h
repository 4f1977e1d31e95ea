// How firmly somebody stands to his lord: his feeling for him, as 0 to 100 and more.
#pragma once

#include "game/core/kinds.h"

namespace Loyalty {

int32_t Of(const Role& role);  // to the leader of his force; 70 for who serves nobody
int32_t Of(const Role& role, const Role& lord);

void Add(Role& role, int32_t amount);  // to his own lord
void Add(Role& role, int32_t amount, const Role& lord);
void Raise(const RoleList& roles);  // each a little, the warm-hearted more
// He comes out of friendship, and stays at least for some years, unless he begins to dislike his
// lord. The player's friends stay for as long as they are that.
void Pledge(const Role& role);
// Drawn: by how much a wrong or a kindness changes it. The warmer the heart, the less.
int32_t Shift(const Role& heart, int32_t most);

int32_t FromFeel(int32_t feel);
int32_t ToFeel(int32_t loyalty);

}  // namespace Loyalty
