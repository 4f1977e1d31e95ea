/*
 * Splits condition texts into comparisons once and works out their values anew at each test, so
 * the answer follows the present state of the game. A list cuts its text at one separator, which
 * also settles whether all or one must hold. While it is tested, its role id may be set in the
 * shared event system, and is cleared afterwards.
 */
#include "game/core/condition.h"

#include <algorithm>
#include <optional>

#include "engine/core/text.h"
#include "framework/data/value_convert.h"
#include "game/events/game_event_system.h"
#include "game/events/script_text.h"

// The first that a text contains anywhere decides: "a>=b" is never ">", and "a=b>c" is.
constexpr std::string_view kOperators[] = {">=", "<=", "!=", ">", "<", "=", "!:", ":"};

Condition::Condition(std::string_view text) : left_(text) {
  for (size_t i = 0; i < std::size(kOperators); ++i) {
    const size_t at = text.find(kOperators[i]);
    if (at == text.npos) continue;
    // ConditionOp has the operators in the order of kOperators, one higher because None is 0: ">="
    // at 0 becomes 1, GreaterEqual. Change both together.
    op_ = static_cast<ConditionOp>(i + 1);
    left_ = text.substr(0, at);
    right_ = text.substr(at + kOperators[i].size());
    return;
  }
}

int64_t Condition::ValueOf(const std::string& text) {
  return ValueConvert::ToLong(EventVarScript::GetValue(text));
}

bool Condition::Test() const {
  const int64_t a = ValueOf(left_), b = op_ == ConditionOp::None ? 0 : ValueOf(right_);
  switch (op_) {
    case ConditionOp::None:
    case ConditionOp::NotEqual:
      return a != b;
    case ConditionOp::GreaterEqual:
      return a >= b;
    case ConditionOp::LessEqual:
      return a <= b;
    case ConditionOp::Greater:
      return a > b;
    case ConditionOp::Less:
      return a < b;
    case ConditionOp::Equal:
      return a == b;
    case ConditionOp::NotContain:
      // With a = 6 and b = 4 they share 4, so this fails and Contain holds.
      return (a & b) == 0;
    case ConditionOp::Contain:
      return (a & b) != 0;
  }
  return true;
}

// The values of a list are about one person for as long as it is tested.
struct About {
  explicit About(const std::string& roleId) { Events().SetRoleId(roleId); }
  ~About() { Events().SetRoleId({}); }
};

// A comma wins over a semicolon: "a>1;b>2,c>3" is cut at the comma alone, and all parts must hold.
ConditionList::ConditionList(std::string_view text)
    : isOr_(text.find(',') == text.npos && text.find(';') != text.npos) {
  if (text.empty()) return;
  for (const std::string& item : engine::text::Split(text, isOr_ ? ';' : ',')) {
    items_.emplace_back(item);
  }
}

bool ConditionList::Test() const {
  if (items_.empty()) return true;
  std::optional<About> about;
  if (!roleId.empty()) about.emplace(roleId);
  const auto test = [](const Condition& item) { return item.Test(); };
  return isOr_ ? std::ranges::any_of(items_, test) : std::ranges::all_of(items_, test);
}

// Takes no notice of IsOr: the failing items of an "or" list are returned even when Test holds.
std::vector<Condition> ConditionList::Unmet() const {
  std::optional<About> about;
  if (!roleId.empty()) about.emplace(roleId);
  std::vector<Condition> unmet;
  std::ranges::copy_if(items_, std::back_inserter(unmet),
                       [](const Condition& item) { return !item.Test(); });
  return unmet;
}
