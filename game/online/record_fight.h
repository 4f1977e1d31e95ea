// Fights between players out of their records, which come from anywhere. Both sides are made up for
// the fight: what befalls them there is nobody's loss.
#pragma once

#include <string>

#include "framework/core/types.h"

enum class PlayerRecKind;

namespace RecordFight {

struct Fighter {
  std::string record, name, icon;
};
// Tells the player when a record can't be read; then nobody fights, and `done` isn't called.
void Start(const Fighter& a, const Fighter& b, PlayerRecKind kind,
           const engine::Delegate<void(int32_t winGroup)>& done);

}  // namespace RecordFight
