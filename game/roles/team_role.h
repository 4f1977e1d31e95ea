// Several people who act as one: as strong as all of them, and as good at anything as the best.
#pragma once

#include "game/roles/role.h"

class TeamRole : public Role {
 public:
  RoleList Members() const;  // whom it holds among its things

  int32_t GetAttr(std::string_view key) const override;
  int32_t CombatPower() const override;
};
