/*
 * Checks the random draws of AppUtil: chances, weighted picks, draws without repetition, picks
 * from list texts, and shuffles. Draws take their numbers from the generator of the game, whose
 * state DrawsNothing compares before and after a call, while shuffles must leave that state alone.
 * SetUp seeds the generator with 7, so the counts of the draws come out the same in each run and
 * the tolerances can't fail by chance.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "engine/core/random.h"
#include "framework/core/app_util.h"

namespace {

using Indices = std::vector<int>;

class DrawTest : public testing::Test {
 protected:
  void SetUp() override { engine::Random::Game().Seed(7); }

  // Whether the call leaves the saved generator alone.
  template <class Call>
  bool DrawsNothing(Call call) {
    const engine::Random::State before = engine::Random::Game().GetState();
    call();
    return engine::Random::Game().GetState() == before;
  }
};

TEST_F(DrawTest, SureAndImpossibleChancesDrawNothing) {
  EXPECT_TRUE(DrawsNothing([] {
    EXPECT_TRUE(AppUtil::ChanceInt(5, 5));
    EXPECT_TRUE(AppUtil::ChanceInt(7, 5));
    EXPECT_FALSE(AppUtil::ChanceInt(0, 5));
    EXPECT_TRUE(AppUtil::Chance(1, 1));
    EXPECT_FALSE(AppUtil::Chance(0, 1));
    // A single index leaves nothing to choose, so no number is drawn.
    EXPECT_EQ(AppUtil::WeightedIndex({3}), 0);
  }));
  EXPECT_FALSE(DrawsNothing([] { AppUtil::ChanceInt(1, 2); }));
}

TEST_F(DrawTest, ChancesComeAsOftenAsTheySay) {
  int whole = 0, real = 0;
  for (int i = 0; i < 10'000; ++i) {
    whole += AppUtil::ChanceInt(3, 10);
    real += AppUtil::Chance(0.3f, 1);
  }
  // 3 of 10 and 0.3 of 1 both lead to 3000 hits in 10,000 tries. The standard deviation is about
  // 46, so 200 leaves room for more than four of them.
  EXPECT_NEAR(whole, 3000, 200);
  EXPECT_NEAR(real, 3000, 200);
}

TEST_F(DrawTest, WeightsDecideAndTheLastIndexTakesTheRest) {
  std::map<int, int> drawn;
  for (int i = 0; i < 4000; ++i) ++drawn[AppUtil::WeightedIndex({1, 0, 3})];
  // Index 0 has 1 of the 4 parts of the weight, which makes 1000 of 4000 draws.
  EXPECT_NEAR(drawn[0], 1000, 150);
  EXPECT_EQ(drawn[1], 0);
  for (int i = 0; i < 20; ++i) {
    EXPECT_EQ(AppUtil::WeightedIndex({0, 0, 5}), 2);
    EXPECT_EQ(AppUtil::WeightedIndex({3, 0, 0}), 0);
    // Without any weight no index can win a draw, and the last one is left.
    EXPECT_EQ(AppUtil::WeightedIndex({0, 0, 0}), 2);
  }
}

TEST_F(DrawTest, NoIndexRepeatsBeforeAllWereDrawn) {
  Indices all = AppUtil::DrawIndices(5);
  std::sort(all.begin(), all.end());
  EXPECT_EQ(all, (Indices{0, 1, 2, 3, 4}));

  Indices more = AppUtil::DrawIndices(3, 5);
  ASSERT_EQ(more.size(), 5u);
  // Five draws from three indices are one full round and two from a second, such as 1 0 2 and then
  // 2 1. Only within a round must nothing repeat.
  std::sort(more.begin(), more.begin() + 3);
  EXPECT_EQ(Indices(more.begin(), more.begin() + 3), (Indices{0, 1, 2}));
  EXPECT_NE(more[3], more[4]);

  EXPECT_TRUE(AppUtil::DrawIndices(0, 3).empty());
}

TEST_F(DrawTest, WeightlessIndicesComeLastAndEquallyOften) {
  int ones = 0;
  for (int i = 0; i < 1000; ++i) {
    // Index 0 has the whole weight and comes first; 1 and 2 then share the second place evenly,
    // about 500 times each.
    const Indices drawn = AppUtil::DrawIndices(3, 2, {1, 0, 0});
    EXPECT_EQ(drawn[0], 0);
    EXPECT_NE(drawn[1], 0);
    ones += drawn[1] == 1;
  }
  EXPECT_NEAR(ones, 500, 100);
}

TEST_F(DrawTest, DrawnWeightsLeaveTheList) {
  Indices weights{10, 0, 0};
  EXPECT_EQ(AppUtil::DrawIndicesWeighted(3, 1, weights), Indices{0});
  // The caller's list is changed: a drawn index gets weight 0, so it can't be drawn again.
  EXPECT_EQ(weights, (Indices{0, 0, 0}));

  weights = {5, 7};
  Indices both = AppUtil::DrawIndicesWeighted(2, 9, weights);
  std::sort(both.begin(), both.end());
  EXPECT_EQ(both, (Indices{0, 1})) << "it ends when nothing is left";
}

TEST_F(DrawTest, ListTextsGiveAllOfTheirPartsOrAPick) {
  using Texts = std::vector<std::string>;
  EXPECT_EQ(AppUtil::PickFromText("3,5,8", true, 1), (Texts{"3", "5", "8"}));
  for (int i = 0; i < 20; ++i) {
    // The number behind the dash is the weight: 3 has 10 and 5 has 0, so the pick is 3 in all 20
    // rounds.
    EXPECT_EQ(AppUtil::PickFromText("3-10;5-0", true, 1), Texts{"3"});
    EXPECT_EQ(AppUtil::PickFromText("3-10;5-0", false, 2).size(), 2u);
  }
  // A count of -1 brings both entries; their order is open, hence the sorting.
  Texts whole = AppUtil::PickFromText("3-1;5-2", false, -1);
  std::sort(whole.begin(), whole.end());
  EXPECT_EQ(whole, (Texts{"3-1", "5-2"})) << "without weights the entries stay whole";
}

TEST_F(DrawTest, ShufflesLeaveTheGameAlone) {
  const Indices list{1, 2};
  int changed = 0;
  EXPECT_TRUE(DrawsNothing([&] {
    for (int i = 0; i < 100; ++i) changed += AppUtil::Shuffle(list) != list;
  }));
  // A list of two is swapped about half of the time. The wide bounds only catch a shuffle that
  // hardly ever or nearly always swaps.
  EXPECT_GT(changed, 10);
  EXPECT_LT(changed, 90);
}

// So that a fault that somebody saw can be seen again.
TEST_F(DrawTest, ARepeatedRunDrawsAndShufflesTheSame) {
  const auto run = [] {
    // Makes NewSeed give the same seeds again, so both the draws and the shuffle repeat. With 40
    // indices an equal order by accident is next to impossible.
    engine::Random::Repeat(11);
    engine::Random::Game().Seed(engine::Random::NewSeed());  // as a new game does
    Indices drawn = AppUtil::Shuffle(AppUtil::DrawIndices(40));
    return drawn;
  };
  EXPECT_EQ(run(), run());
}

}  // namespace
