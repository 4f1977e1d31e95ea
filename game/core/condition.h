// Small conditions as tables write them: comparisons of two values, of which all must hold
// ("r.level>=5,v3=0") or one ("f.fame>100;y>20"). They are read once and tested as often as needed.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

enum class ConditionOp : int32_t {
  None,  // only one value: whether it is other than 0
  GreaterEqual,
  LessEqual,
  NotEqual,
  Greater,
  Less,
  Equal,
  NotContain,  // flags: none in common
  Contain      // one at least
};

class Condition {
 public:
  explicit Condition(std::string_view text);

  bool Test() const;
  ConditionOp Op() const { return op_; }
  const std::string& Left() const { return left_; }
  const std::string& Right() const { return right_; }
  int64_t RightValue() const { return ValueOf(right_); }  // the amount that it asks for

  // What a text is worth now: a number, or a value of the world. 0 when it is neither.
  static int64_t ValueOf(const std::string& text);

 private:
  std::string left_, right_;
  ConditionOp op_ = ConditionOp::None;
};

class ConditionList {
 public:
  explicit ConditionList(std::string_view text = {});

  std::string roleId;  // whom values without an id are about; empty: the present event's role

  bool Test() const;                     // an empty list holds
  std::vector<Condition> Unmet() const;  // those that do not hold now
  bool IsOr() const { return isOr_; }
  const std::vector<Condition>& Items() const { return items_; }

 private:
  std::vector<Condition> items_;
  bool isOr_ = false;
};
