// What somebody wears. A piece whose row names a recipe is made when it gets its first owner: see
// equip_maker.h.
#pragma once

#include "game/things/upgradable_thing.h"

class EquipThing : public UpgradableThing {
 public:
  EquipSlot Slot() const { return static_cast<EquipSlot>(SubKind()); }
  bool IsEquipable() const override { return true; }
  int32_t Quality() const override;
  int32_t Price() const override;
  int32_t SellPrice() const override;

  // Forges it, or forges it again: then the named attributes stay. With `improve` it may turn out
  // better than its recipe, which is what is returned.
  bool Make(bool again, Ids keep = {}, bool improve = false);
  // What can't be raised by other pieces any more is forged again for money, a level higher.
  int32_t ReforgeCost() const;
  bool Reforge(const Ids& keep, bool improve);

  // ---- other pieces go into it: their stuff counts as points towards the next levels ----
  int32_t UpgradeCost() const;  // in points
  int32_t PointsOf(const EquipThing& piece, int64_t count) const;
  int32_t FeeFor(int32_t points) const;
  bool IsAtRoleCap() const;
  int32_t LevelWith(int32_t points) const;  // to which so many would bring it
  void AddPoints(int32_t points);           // what is left at the last level is lost

  int32_t Material() const;
  float MaterialAmount(int32_t material) const;
  std::string MaterialName() const;

  // ---- hidden weapons ----
  int32_t HideWeaponValue() const;
  // Uses it up. The state that it causes, or null when that was refused.
  Thing* ApplyStateTo(Role& role);

  std::string ConfigDesc() const override;
  void Init() override;
  void Fields(Saved& saved) override;

 protected:
  bool HasAutoStages() const override { return true; }
  void OnOwnerChanged() override;

 private:
  struct Stuff {
    int32_t material;
    float amount;
  };
  std::vector<Stuff> Materials() const;
  void ReplaceAttrs(const engine::TextMap<int32_t>& props);
  const JsonObject* Recipe() const;  // null: it comes as it is

  bool made_ = false;
};
