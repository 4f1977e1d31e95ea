// What somebody feels for another, who is its first text: it helps while the two stand together.
#pragma once

#include "game/things/role_state_thing.h"

class BondState : public RoleStateThing {
 public:
  std::string ParamAttrKey() const;  // the attribute that it raises; "": it is to nobody
  std::string Bonus() const;         // and by how much; "": by nothing

  bool IsEquipable() const override { return true; }     // worn while the other is near
  Thing* UnequipSameSlot() override { return nullptr; }  // several hold at once

  std::string ConfigDesc() const override;
  std::string IconName() const override;

 protected:
  void Act(bool isFirst) override;

 private:
  void Tie();
};
