// Where people train a skill, up to the level that the place has found out about.
#pragma once

#include "game/buildings/building.h"

class SkillRecord;

class TrainingGround : public Building {
 public:
  // Keys among the things of the place.
  const std::string& SkillKey() const { return Param1(); }
  const std::string& WeaponKey() const { return Param2(); }

  bool IsReady() const;  // for another skill
  void MarkStart();

 protected:
  void Work(Place& place) override;

 private:
  int32_t Trainees(const SkillRecord& skill) const;  // 0: the weapon is missing
};
