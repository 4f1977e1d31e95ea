// The teams that a force has in the field.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Force;

class ForceTeams : public Part {
 public:
  explicit ForceTeams(Force& force) : force_(force) {}

  void Add(const RoleList& roles);  // the first one leads the others
  void Remove(Role& leader);        // the team breaks up
  bool IsLeader(const Role& role) const;
  bool Any() const { return !leaders_.empty(); }
  const Ids& LeaderIds() const { return leaders_; }

  void Fields(Saved& saved) override;

 private:
  Ids leaders_;

  // not saved
  Force& force_;
};
