// A skill that somebody has learned: what it costs to use, how often it can be, and what it does in
// a fight.
#pragma once

#include "game/things/upgradable_thing.h"

class BufferState;
class SkillEffect;

class SkillRecord : public UpgradableThing {
 public:
  SkillRecord();
  ~SkillRecord() override;

  SkillType Type() const { return static_cast<SkillType>(SubKind()); }
  int32_t WeaponKind() const;  // flags; 0: the bare hand
  int32_t FpCost() const;
  float AutoRatio() const;  // how likely it is used by itself
  int32_t SubDef() const;   // what its state takes off the target's defence

  // ---- the clock of a fight, in seconds ----
  float Cooldown() const;
  float CooldownLeft() const { return cooldownLeft_; }
  void SetCooldownLeft(float seconds) { cooldownLeft_ = seconds; }

  // ---- using it ----
  virtual bool CanUse() const;
  virtual bool RollHit(const Role& target) { return true; }  // draws whether it hits
  virtual Thing* UseOn(Role& target) { return nullptr; }     // the state that it causes
  void Use(Role& role) override;                             // pays for it
  void ApplyToState(BufferState& state) const;

  const std::vector<Ref<SkillEffect>>& Effects() const;
  std::string EffectText() const;

  bool IsEquipable() const override { return true; }
  Thing* UnequipSameSlot() override;
  int32_t ItemCost() const override;
  int32_t MoneyCost() const override;
  int32_t StarUpCost() const override;

 private:
  int32_t WithTalent(int32_t cost) const;

  // not saved
  float cooldownLeft_ = 0;
  mutable std::vector<Ref<SkillEffect>> effects_;
  mutable bool effectsMade_ = false;
};
