// An order that sends people away from their place: they travel to its target, carry it out there
// and come home. Their force keeps it until then.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/kinds.h"

class Force;
class Mover;
class Place;
class Role;
class Saved;

class PlaceCmd : public Object {
 public:
  PlaceCmdType type = PlaceCmdType::None;
  Ids roleIds;         // the first one leads
  std::string param1;  // a place, a person or a force, by the type
  std::string param2;  // soldiers, things or another target
  std::string homeId;  // the place that sent it

  Role& GetLeader() const;  // throws when he is gone
  Role* FindLeader() const;
  RoleList Roles() const;
  RoleList Followers() const;
  bool Has(const Role& role) const;
  bool IsPlayers() const;
  bool TouchesPlayer() const;  // its target is on his side

  Place* FindTarget() const;  // where it goes; null: there is none any more
  std::string TargetForceId() const;
  bool IsAimedAt(const Force& force) const;
  Place* FindHome() const;
  std::string Text() const;  // one line: who, what, where

  void Start();
  void OnMover(const Mover& mover);  // somebody has come to a place
  bool Execute();                    // at its target; true: done
  // A new command brings them home. Without one, this command itself turns back: only for those
  // whose target is a place of their own.
  void ReturnHome(bool anew = true);
  void End();  // gives back what wasn't delivered. Called by ForceCommands::End alone.

  void Fields(Saved& saved);

 private:
  Force* FindForce() const;  // which keeps it
  bool FindNewHome();        // when the old one was lost; false: nobody takes them in
  void Finish();

  // not saved
  Weak<Force> force_;

  friend class ForceCommands;
};
