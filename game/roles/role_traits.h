// What somebody is like: four abilities, speed and luck, sex, renown and temper.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Role;

class RoleTraits : public Part {
 public:
  explicit RoleTraits(Role& role) : role_(role) {}

  // ---- abilities, with all bonuses ----
  int32_t Strength() const;
  void SetStrength(int32_t value);
  int32_t Wisdom() const;
  void SetWisdom(int32_t value);
  int32_t Cmd() const;
  void SetCmd(int32_t value);
  int32_t Politics() const;
  void SetPolitics(int32_t value);
  int32_t AbilityMean() const;
  float AbilityFactor() const;  // 1 for who can nothing, 0 for a mean of 100

  int32_t Speed() const;
  void SetSpeed(int32_t value);
  float SpeedBonus() const;  // how likely it slips out of a prison: 0.3 for a mean of 100
  int32_t Luck() const;
  float StudyFactor() const;  // of what learning costs: less for the clever, at least a tenth

  // ---- temper ----
  RoleSex Sex() const { return sex_; }
  void SetSex(RoleSex sex);
  int32_t Good() const { return good_; }  // below 0: bad
  void SetGood(int32_t good);
  int32_t Fame() const;
  void SetFame(int32_t fame);
  int32_t Love() const;  // how many lovers it puts up with

  // A place on a circle of 150 characters: neighbours understand each other.
  int32_t Same() const;
  void SetSame(int32_t same);
  int32_t PersonalityDistance(const Role& other) const;  // 0 to 75

  void Fields(Saved& saved) override;
  void Init() override;

 private:
  RoleSex sex_ = RoleSex::None;
  int32_t good_ = 0;

  // not saved
  Role& role_;
};
