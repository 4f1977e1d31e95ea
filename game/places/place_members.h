// Who belongs to a place, and who leads it.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Force;
class Place;
class PlaceMember;

using MemberList = std::vector<PlaceMember*>;  // lives no longer than a call

class PlaceMembers : public Part {
 public:
  explicit PlaceMembers(Place& place);
  ~PlaceMembers() override;

  static bool IsLeader(const Role& role);  // of the place that he belongs to

  const std::vector<Ref<PlaceMember>>& All() const { return members_; }
  int32_t Count() const { return static_cast<int32_t>(members_.size()); }
  RoleList Roles() const;
  PlaceMember* Find(std::string_view roleId) const;
  PlaceMember* Find(const Role& role) const;
  bool Has(const Role& role) const { return Find(role); }
  int64_t Power() const;  // of all who can stand

  // ---- who leads ----
  PlaceMember* FindLeader() const;
  void SetLeader(PlaceMember* member);  // null: nobody
  // The lord, else the player who stood up for him, else the highest one who is present.
  PlaceMember* ChooseLeader() const;
  void Reseat(const Role* comer);  // somebody has come, or (null) gone: who leads now?

  // ---- choosing among them ----
  MemberList Present() const;
  MemberList Ready() const;       // present, and without a command
  MemberList ReadyForAi() const;  // who isn't with the player either
  // Those at a position (direction 0), above it (1) or below it (-1).
  MemberList ByPosition(int32_t key, int32_t direction, bool withPlayer) const;
  void Sort();  // by position, office in the force, power

  // ---- the list alone ----
  PlaceMember& Add(Role& role, PlaceMemberType type);
  void Remove(const Role& role);

  // ---- moving somebody, with all that hangs on it ----
  // `clear`: his old force takes his office and his commands from him.
  void Join(Role& role, bool clear = false);
  void Join(const RoleList& roles);
  void Leave(Role& role, bool clear = false);
  // Somebody has to go: to a neighbour that his force (or the given one) holds, or he stays about
  // without a place. Returns where he stands then.
  Place& MoveOut(Role& role, Force* force = nullptr);

  void UpdateRound();
  void TellOfRound();  // who leads now, and who has moved out
  void Init() override;
  void Fields(Saved& saved) override;

 private:
  friend class PlaceSystem;

  PlaceMember* FindLord() const;
  void WelcomeBack(const Role& role);
  PlaceMember* FindPlayerBehindLord() const;
  void TellOfChair(const PlaceMember* before, const PlaceMember* now, bool isBack) const;

  MemberList Where(const std::function<bool(const PlaceMember&)>& fits) const;
  static void SortList(MemberList& members);
  void DropGone();

  std::vector<Ref<PlaceMember>> members_;
  int32_t playersContri_ = 0;  // waits here for him while he lives elsewhere

  // not saved
  Place& place_;
  std::optional<std::string> headBefore_;  // this round's first change
  Ids left_;                               // in this round
};
