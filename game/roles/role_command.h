// What its place or its force has somebody do.
#pragma once

#include <string>

#include "game/core/kinds.h"
#include "game/core/part.h"
#include "game/world/cmd_kinds.h"

class Role;

class RoleCommand : public Part {
 public:
  explicit RoleCommand(Role& role) : role_(role) {}

  void Set(PlaceCmdType type);
  bool HasOwn() const { return type_ != PlaceCmdType::None; }  // at home, for this round
  PlaceCmdType Type() const;                                   // or that of the team under way
  bool IsBusy() const;
  std::string Name() const;

  void Fields(Saved& saved) override;

 private:
  PlaceCmdType type_ = PlaceCmdType::None;

  // not saved
  Role& role_;
};
