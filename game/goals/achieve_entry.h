// One thing that can be achieved: how far the player has got, in all his lives, and what it brings.
#pragma once

#include <string>

#include "framework/data/count_list.h"
#include "framework/data/json.h"

enum class AchieveKind : int32_t { Self, Things, Events, People };

class AchieveEntry : public Object {
 public:
  // Only a reference to the row is kept, so the row has to outlive the entry.
  explicit AchieveEntry(const JsonObject& row) : row_(row) {}

  const JsonObject& Row() const { return row_; }
  std::string Id() const { return row_.Text("id"); }
  std::string Name() const;
  std::string Desc() const;
  // The number in the row is cast unchecked; 0 to 3 are the kinds named above.
  AchieveKind Kind() const { return static_cast<AchieveKind>(row_.Int("type")); }
  int32_t SubKind() const { return row_.Int("sub_type"); }

  int32_t Target() const { return row_.Int("target"); }
  int32_t Progress() const { return count_; }
  bool IsReached() const { return count_ >= Target(); }

  CountList BonusItems() const { return ParseCountList(row_.Text("bonus_item")); }
  int32_t BonusMax() const { return row_.Int("get_num"); }
  int32_t BonusGot() const { return got_; }
  bool IsBonusAllGot() const { return got_ >= BonusMax(); }
  // With a target of 10 and two bonuses, a count of 10 gives true until both are taken.
  bool HasReward() const { return IsReached() && !IsBonusAllGot(); }
  void TakeBonus();

 private:
  // The counts have no setters, so AchieveSystem needs this to write them.
  friend class AchieveSystem;

  const JsonObject& row_;
  int32_t count_ = 0, got_ = 0;
};
