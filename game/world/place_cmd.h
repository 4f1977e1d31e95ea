// An order that sends people away from their place: they travel to its target, carry it out there
// and come home. Their force keeps it until then.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/world/cmd_kinds.h"

class Force;
class Mover;
class Place;
class Role;
class Saved;

class PlaceCmd : public Object {
 public:
  PlaceCmdType type = PlaceCmdType::None;
  Ids roleIds;          // the first one leads
  std::string param1;   // whom or what it is about: see CmdKind
  std::string param2;   // and what else belongs to it
  std::string homeId;   // the place that sent it
  std::string giverId;  // who gets back what isn't delivered, in place of his lord

  // ---- who ----
  Role& GetLeader() const;  // throws when he is gone
  Role* FindLeader() const;
  RoleList Roles() const;
  RoleList Followers() const;
  bool Has(const Role& role) const;
  Force* FindForce() const { return force_; }  // which keeps it
  bool IsPlayers() const;                      // he commands the place that sent it

  // ---- where ----
  const Role* FindSought() const;     // whom they have to speak to; null: nobody
  Place* FindTarget() const;          // null: there is none any more
  const Place* FindWarAim() const;    // which the player's army has yet to take; null: it is none
  std::string TargetForceId() const;  // empty: it isn't about a force
  bool IsAimedAt(const Force& force) const;
  bool TouchesPlayer() const;  // its target is his, or somebody or something that he commands
  Place* FindHome() const;
  std::string Text() const;  // who, what and where, in one line

  // ---- under way ----
  bool hasSetOut = false;  // in this round, and nobody was told of it yet; not saved
  void Start();
  void OnMover(const Mover& mover);  // its leader has come to a place
  bool Execute();                    // at its target; true: done (command_effects.cpp)
  // A new command brings them home. Or this one turns back, when its target is an own place.
  void ReturnHome(bool anew = true);
  void TellOfLoss(const std::string& name) const;  // without whom, or which place, it turns back

  void Fields(Saved& saved);

 private:
  friend class ForceCommands;

  void SetOut(const Place& target);
  const Place* FindMeetingPlace(const Place& target) const;
  bool ChooseHome();  // another one when it was lost; false: there is none
  void Finish();
  // Gives back what wasn't delivered. `fallen`: a place that is being lost, which gets nothing.
  void End(const Place* fallen);
  void GiveSoldiersBack(Role& leader, int32_t soldiers, const Place* fallen) const;
  Place* FindCamp(const Role& leader, const Place* fallen) const;
  void TellOfDeath() const;

  // not saved
  Weak<Force> force_;
};
