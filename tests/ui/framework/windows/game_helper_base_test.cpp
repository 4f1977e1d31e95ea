/*
 * Checks how large numbers are shortened with the units of the current language, which a small
 * text table supplies for English and Chinese.
 */
#include "ui/framework/windows/game_helper_base.h"

#include "tests/engine/scene/test_scene.h"
#include "tests/support/test_app.h"

namespace {

class GameHelperBaseTest : public engine::SceneTest {
 protected:
  // The language outlasts the test, so it is set back for those that follow.
  ~GameHelperBaseTest() override { AppUtil::SetLanguage(LanguageCode::English); }

  TestApp app_{{.tables = {{"lang", R"({"3504": {"10": "3 K;6 M;9 B", "40": "4 万;8 亿"}})"}}}};
};

TEST_F(GameHelperBaseTest, LargeNumbersAreShortInTheUnitsOfTheLanguage) {
  struct Case {
    int64_t value;
    const char *english, *chinese;
  };
  // Numbers below 10000 stay whole, even though K stands for a thousand. 234567890 is 234.57
  // million, rounded to \"234.6M\", and 2.35 of the Chinese unit for 10^8; a zero after the point
  // is dropped.
  constexpr Case kCases[] = {{9999, "9999", "9999"},         {10000, "10K", "1万"},
                             {-25000, "-25K", "-2.5万"},     {1000000, "1M", "100万"},
                             {234567890, "234.6M", "2.3亿"}, {3000000000, "3B", "30亿"}};
  for (const Case& expected : kCases) {
    AppUtil::SetLanguage(LanguageCode::English);
    EXPECT_EQ(GameHelperBase::FormatBigNumber(expected.value, 1), expected.english);
    AppUtil::SetLanguage(LanguageCode::ChineseSimplified);
    EXPECT_EQ(GameHelperBase::FormatBigNumber(expected.value, 1), expected.chinese);
  }
  EXPECT_EQ(GameHelperBase::FormatBigNumber(0, 1, true), "+0");
}

}  // namespace
