// Fights that somebody has agreed on. A dated one is due in its round; a standing one can be fought
// from the next round on, and binds mind until then.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Role;

class AppointRecord : public Object {
 public:
  static constexpr int32_t kStanding = INT32_MAX;  // as a round

  AppointRecord() = default;
  AppointRecord(const Role& role, int32_t round);

  const std::string& RoleId() const { return roleId_; }
  Role* FindRole() const;
  int32_t Round() const { return round_; }
  void SetRound(int32_t round) { round_ = round; }
  int32_t AppointRound() const { return appointRound_; }
  bool IsExpired() const;  // a standing one that can be fought now
  bool IsHeldUp() const;   // nobody comes out of a cell to fight
  bool IsDue() const;      // a dated one is fought now
  bool HasFought() const { return fought_; }
  void SetFought() { fought_ = true; }

  static int32_t CostFor(const Role& role, int32_t round);
  int32_t Cost() const;

  void Fields(Saved& saved);

 private:
  std::string roleId_;
  int32_t round_ = 0;
  int32_t appointRound_ = -1;
  bool fought_ = false;
};

using AppointList = std::vector<Ref<AppointRecord>>;

class RoleAppoints : public Part {
 public:
  explicit RoleAppoints(Role& role) : role_(role) {}

  std::string Make(const Role& other, int32_t round);  // why not; empty when it is agreed
  void Cancel(std::string_view roleId, int32_t round);
  void Cancel(const Role& other, int32_t round);

  const AppointList& All() const { return appoints_; }
  AppointRecord* Find(const Role& other, int32_t round) const;
  AppointList At(int32_t round) const;
  AppointList Until(int32_t round) const;
  AppointList Except(int32_t round) const;

  int64_t Cost() const;  // the mind that all of them bind
  void ForgetFought();   // those whose round is past

  void Fields(Saved& saved) override;

 private:
  template <class Test>
  AppointList Select(Test test) const;

  AppointList appoints_;

  // not saved
  Role& role_;
};
