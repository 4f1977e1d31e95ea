// States that last for a while and change what somebody can do. They lie among its things.
#pragma once

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Role;
class BufferState;

class RoleBuffers : public Part {
 public:
  explicit RoleBuffers(Role& role) : role_(role) {}

  std::vector<Ref<BufferState>> All() const;
  bool CanAdd() const;      // no more than four
  bool CanOperate() const;  // not while it is stunned

  // A better state of a mode ends the worse ones, a worse one is refused. Null: refused, or the id
  // is of something else. `before` runs when it is sure to come.
  BufferState* Add(std::string_view id, const VoidCallback& before = {});
  BufferState* Add(BufferState& state, const VoidCallback& before = {});

 private:
  // not saved
  Role& role_;
};
