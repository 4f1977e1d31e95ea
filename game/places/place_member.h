// What a place knows of one who belongs to it: his rank, his merits and what he gets for them.
#pragma once

#include "framework/core/types.h"
#include "game/core/kinds.h"

class Place;
class Role;
class Saved;

class PlaceMember : public Object {
 public:
  PlaceMember() = default;
  PlaceMember(Place& place, Role& role, PlaceMemberType type);

  const std::string& RoleId() const { return roleId_; }
  Role& GetRole() const;  // throws when he is gone
  Place& GetPlace() const { return *place_; }
  bool IsAtPlace() const;  // not travelling, in prison or elsewhere

  // ---- his rank ----
  PlaceMemberType Type() const { return type_; }
  void SetType(PlaceMemberType type);
  int32_t TypeValue() const { return typeValue_; }  // an officer's rank, the highest last
  void SetTypeValue(int32_t value);
  int32_t PositionKey() const { return static_cast<int32_t>(type_) * 100 + typeValue_; }
  void SetPositionKey(int32_t key);  // 100 a worker, 200 + rank an officer, 300 the leader
  bool IsLeader() const { return type_ == PlaceMemberType::Leader; }
  int32_t PosIndex() const;       // -1 a worker, then the officers' ranks, then the leader
  int32_t ForcePosition() const;  // his office in the force
  std::string Title() const;      // that which his lord gave him, else his post in the place
  static std::string TitleOf(const Role& role);  // of who lives nowhere: his rank in the force

  // ---- merit and pay ----
  static constexpr int32_t kServiceContri = 50;  // for a round in the player's own place
  int32_t Contri() const { return contri_; }     // contribution; may be below 0
  void SetContri(int32_t contri);
  void AddContri(int32_t amount);
  void SpendContri(int32_t amount);
  int32_t Pay() const { return pay_; }
  void SetPay(int32_t pay) { pay_ = pay; }
  int32_t PayDue() const;      // what his position is worth
  int32_t RollPay() const;     // the same, give or take a tenth
  int32_t HouseValue() const;  // what the house counts for him

  // ---- his people ----
  int32_t People() const { return people_; }
  void SetPeople(int32_t people) { people_ = people; }
  int32_t CommandPeople() const;  // how many he may have
  int64_t Power() const;          // with his people

  void SetMindR(int32_t mind) { mindR_ = mind; }
  void SetMindT(int32_t mind) { mindT_ = mind; }
  const std::string& Level() const { return level_; }

  void Fields(Saved& saved);

 private:
  friend class PlaceMembers;

  std::string roleId_;
  PlaceMemberType type_ = PlaceMemberType::None;
  int32_t typeValue_ = 0;
  int32_t contri_ = 0;
  int32_t pay_ = 0;
  int32_t mindR_ = 0, mindS_ = 0, mindT_ = 0, mindL_ = 0;
  std::string level_;
  int32_t people_ = 0;
  bool hasStoodUp_ = false;  // for his lord, who sits on his chair

  // not saved
  Place* place_ = nullptr;
  mutable Weak<Role> role_;
};
