// People without a name who follow somebody into a fight: as strong as all of them together.
#pragma once

#include "game/roles/role.h"

class Troop : public Role {
 public:
  // So many of that one. They are nobody's record, and gone after the fight.
  static Ref<Troop> Create(const Role& like, int32_t count);

  int32_t GetAttr(std::string_view key) const override;
  int32_t CombatPower() const override;

 private:
  Weak<Role> like_;
};
