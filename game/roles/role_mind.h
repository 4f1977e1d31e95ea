// What somebody can still take on in this round. It is drawn anew each round, around its power.
#pragma once

#include "game/core/kinds.h"
#include "game/core/part.h"

class Role;

class RoleMind : public Part {
 public:
  explicit RoleMind(Role& role) : role_(role) {}

  int64_t Total() const;
  void SetTotal(int64_t total);
  void Add(int64_t amount);  // nothing below 1
  void Sub(int64_t amount);
  int32_t Base() const;  // power, less what appointments bind

  // As a share of what it has at best; journeys use it up.
  float Ratio() const;
  void SetRatio(float ratio);

  void Forget();  // to be drawn anew

  void Fields(Saved& saved) override;

 private:
  void Set(int64_t drawn) const;

  static constexpr int64_t kNone = INT64_MIN;
  mutable int64_t drawn_ = kNone;  // kNone: not drawn in this round

  // not saved
  Role& role_;
};
