// Those who travel and fight with somebody: the ones it leads, or the one who leads it.
#pragma once

#include <string>

#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;
class Role;

class RoleTeam : public Part {
 public:
  explicit RoleTeam(Role& role) : role_(role) {}

  Role& GetLeader() const;  // itself when it follows nobody
  bool IsMember() const { return !leaderId_.empty(); }
  RoleList Roles() const;  // the leader first, also when asked of a member
  Ids RoleIds() const;
  const Ids& MemberIds() const { return members_; }  // whom it leads
  bool Has(const Role& role) const;
  bool Has(std::string_view id) const;
  int32_t Seat() const;  // 0: the leader
  std::string IdAt(int32_t seat) const;
  int64_t Power() const;  // of the members alone

  // Moves somebody over from another team. Acts::AddTeamMember asks first whether it may.
  void Add(Role& role);
  void Remove(Role& role);
  void Remove(std::string_view id);  // also somebody who is gone
  void Clear();
  void Leave();   // a leader lets all go
  void Relink();  // after a load: members know their leader

  void MoveTo(Place& place);  // all of them; into it when their force holds it

  // The leader's own mind, and what the members add out of devotion.
  int64_t MindBase() const;
  int64_t MindTotal() const;
  void SetMindTotal(int64_t total);
  void ForgetMind();  // to be drawn anew

  void Fields(Saved& saved) override;

 private:
  void SetMind(int64_t drawn) const;
  void SetBonds(std::string_view memberId, bool active);

  Ids members_;
  static constexpr int64_t kNoMind = INT64_MIN;
  mutable int64_t mind_ = kNoMind;  // kNoMind: not drawn in this round

  // not saved
  Role& role_;
  std::string leaderId_;  // empty: follows nobody
};
