// Health, stamina, force points and morale. Health counts a role's troops too, so it comes back
// slowly; stamina is what a fight takes first, and never above health.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Role;

class RoleBody : public Part {
 public:
  explicit RoleBody(Role& role) : role_(role) {}

  int32_t Hp() const { return hp_; }
  void SetHp(int32_t hp);  // stamina moves along, and gets what is too much
  int32_t HpMax() const { return hpMax_; }
  void SetHpMax(int32_t hpMax);  // only raises
  int32_t LevelHp() const;
  int32_t HpPercent() const;
  int32_t Sp() const { return sp_; }
  void SetSp(int32_t sp);
  bool IsSpEmpty() const { return sp_ < 1; }
  bool CanFight(bool isNow) const { return (isNow ? sp_ : hp_) > 0; }  // else in a later round

  int32_t Fp() const { return fp_; }
  void SetFp(int32_t fp);
  int32_t FpMax() const;
  void SetFpMax(int32_t fpMax);
  int32_t FpLimit() const;
  void SetFpLimit(int32_t limit);
  int32_t FpPos() const { return fpPos_; }
  void SetFpPos(int32_t value);
  int32_t FpNeg() const { return fpNeg_; }
  void SetFpNeg(int32_t value);
  int32_t FpAdd() const { return fpAdd_; }
  void SetFpAdd(int32_t value) { fpAdd_ = value; }

  int32_t Morale() const { return morale_; }
  void SetMorale(int32_t morale);
  static int32_t MoraleMax();

  void TakeDamage(int32_t amount);  // a fifth of it hurts for long
  void Relax();                     // turns force points into stamina
  void Refill();
  void RefreshFp();  // a state has changed the limits

  // The next hit counts that many times, since others join it.
  float LinkRatio() const { return linkRatio_; }
  void SetLinkRatio(float ratio) { linkRatio_ = ratio; }
  void ResetLinkRatio() { linkRatio_ = 1; }
  void RestoreAfterBattle();

  void Fields(Saved& saved) override;
  void Init() override;

 private:
  int32_t hp_ = 0, sp_ = 0;
  int32_t fp_ = 0, fpPos_ = 0, fpNeg_ = 0, fpAdd_ = 0;
  int32_t morale_ = 100;

  // not saved
  Role& role_;
  int32_t hpMax_ = 0;
  float linkRatio_ = 1;
};
