// Where somebody finds out more about a skill.
#pragma once

#include "game/buildings/building.h"

class StudyHall : public Building {
 public:
  const std::string& SkillKey() const { return Param1(); }  // among the things of the place
  const std::string& StudentId() const { return Param2(); }
  // Of what a skill costs at its levels: the wiser he is and the larger the halls, the less.
  float CostFactor(const Role& student) const;

 protected:
  void Work(Place& place) override;
};
