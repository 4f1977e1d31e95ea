/*
 * Table-driven checks of how a condition text is split and judged, without a game or fixture.
 */
#include "game/core/condition.h"

#include <gtest/gtest.h>

TEST(Condition, ListsHoldByAllOrByOne) {
  const struct {
    const char* text;
    bool holds;
  } cases[] = {{"", true},         {"5", true},          {"0", false},    {"-1<0", true},
               {"6:4", true},      {"6!:1", true},       {"6:1", false},  {"3>=3", true},
               {"1>0,2>3", false}, {"1>0;2>3", true},    {"2!=2", false}, {"2=2,3<=3", true},
               {"0;0;1", true},    {"1>0,3>2;4>0", true}};
  for (const auto& [text, holds] : cases) EXPECT_EQ(ConditionList(text).Test(), holds) << text;
}

TEST(Condition, TheOperatorThatComesFirstInTheTableSplits) {
  // In "a=b>c" the split falls at ">" although "=" stands further left, so the order of the table
  // outranks the position in the text.
  const Condition equal("a=b>c"), atLeast("a>=b");
  EXPECT_EQ(equal.Left(), "a=b");
  EXPECT_EQ(equal.Right(), "c");
  EXPECT_EQ(atLeast.Op(), ConditionOp::GreaterEqual);
}
