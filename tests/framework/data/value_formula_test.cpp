/*
 * Checks formulas read from text and formulas filled by hand with Init, by what Apply returns at
 * chosen points.
 */
#include "framework/data/value_formula.h"

#include <gtest/gtest.h>

#include <array>

namespace {

// The -1 stands for text that gives no formula or several; no result expected below is negative.
float ValueOf(std::string_view text, float x) {
  const auto formulas = ValueFormulaFactory::Parse(text);
  return formulas.size() == 1 ? formulas[0]->Apply(x) : -1;
}

}  // namespace

TEST(ValueFormula, Parse) {
  // The last number picks the kind. Kind 1 is linear, 10 * 3 + 5 = 35, while the quadratic below
  // gives 2 * 16 + 3 * 4 = 44.
  EXPECT_EQ(ValueOf("hp 10 5 1", 3), 35);
  EXPECT_EQ(ValueOf("atk 2 3", 4), 44);  // quadratic unless it says otherwise
  EXPECT_EQ(ValueOf("atk 2", 4), 32);
  EXPECT_EQ(ValueOf("atk  5", 4), 20);  // an empty field is a missing number
  EXPECT_TRUE(ValueFormulaFactory::Parse("0").empty());
  EXPECT_TRUE(ValueFormulaFactory::Parse("").empty());

  // Empty entries and unknown kinds are dropped, and x counts as 0: 2 * 3 + 0 = 6.
  const auto formulas = ValueFormulaFactory::Parse("hp 1;;fp 2 x 1;mp 1 1 9");  // no kind 9
  ASSERT_EQ(formulas.size(), 2u);
  EXPECT_EQ(formulas[1]->name, "fp");
  EXPECT_EQ(formulas[1]->Apply(3), 6);
}

TEST(ValueFormula, QuadraticGrowthEndsAtTheLimit) {
  QuadraticValueFormula formula;
  formula.Init(std::array{1.0f, 0.0f});
  formula.limit = 3;
  EXPECT_EQ(formula.Apply(2), 4);
  // Beyond the limit x is held at 3, so the result is 3 * 3.
  EXPECT_EQ(formula.Apply(5), 9);
}

TEST(ValueFormula, StagedGrowth) {
  GrowthFormulaStaged formula;
  formula.Init(std::array{100.0f, 10.0f});
  formula.stage = 10;
  EXPECT_EQ(formula.Apply(40), 100);
  EXPECT_EQ(formula.Apply(44), 150);
  formula.stage = 9;
  EXPECT_EQ(formula.Apply(44), 100);
  formula.stage = 0;
  EXPECT_EQ(formula.Apply(0), 0);

  GrowthFormulaStaged automatic;
  automatic.Init(std::array{100.0f, 0.0f});
  EXPECT_EQ(automatic.Apply(40), 100);
  EXPECT_EQ(automatic.Apply(36), 50);
}
