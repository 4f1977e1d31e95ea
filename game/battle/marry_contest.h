// The contest for somebody's hand. Whoever steps forward fights the one who would get it, until the
// time is up.
#pragma once

#include <string>
#include <vector>

#include "game/core/kinds.h"
#include "game/core/part.h"

class FightSystem;
class JsonObject;
class Role;

class MarryContest : public Part {
 public:
  explicit MarryContest(FightSystem& system) {}

  static std::vector<const JsonObject*> Rows();  // all that there can be

  bool IsOn() const { return !roleId_.empty(); }
  const std::string& RoleId() const { return roleId_; }      // whose hand it is
  const std::string& WinnerId() const { return winnerId_; }  // who would get it now
  const std::string& ChallengerId() const { return challengerId_; }
  bool HasChallenger() const { return !challengerId_.empty(); }
  int32_t RoundsLeft() const { return roundsLeft_; }
  bool HasFought(std::string_view roleId) const;

  void Appoint(bool byPlayer);  // a challenger steps forward

  void OnRoleRemove(const Role& role);
  void UpdateRound();
  void Fields(Saved& saved) override;

 private:
  void Start();
  void Fight();
  void End();

  int32_t next_ = 0;  // the row that comes next
  std::string roleId_, challengerId_, winnerId_;
  int32_t roundsLeft_ = 0;
  Ids fought_;
};
