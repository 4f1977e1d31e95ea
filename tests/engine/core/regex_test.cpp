/*
 * Checks searches in UTF-8 text, where matches take whole characters but places count bytes, and
 * what happens with broken bytes, faulty patterns and costly input.
 */
#include "engine/core/regex.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/core/time.h"

namespace engine {
namespace {

std::string All(const char* pattern, std::string_view text) {
  std::string found;
  for (const Regex::Match& match : Regex(pattern).FindAll(text)) {
    found.append("[").append(match.text).append("]");
  }
  return found;
}

TEST(Regex, FindsAllMatches) {
  EXPECT_EQ(All("(?<={)[a-z][^{}]+(?=})", "[aaa]{0}{tttt2}{1}[bbb{3}]{2}{r221}"), "[tttt2][r221]");
  EXPECT_EQ(All("\\w", "墨a!"), "[墨][a]");
  // The empty match before 墨 must be followed by a step over all three of its bytes, or more empty
  // ones would turn up inside it.
  EXPECT_EQ(All("x*", "墨xx"), "[][xx][]");
  EXPECT_EQ(All("墨", "\xFF墨\xE5墨"), "[墨][墨]");
}

TEST(Regex, TellsPlaceAndGroups) {
  // The search may start inside 墨, whose three bytes and the space put the match at 4. Groups that
  // took no part are empty but still listed.
  const auto match = Regex("(\\d+)-(\\d+)?(;)?").Find("墨 12-", 1);
  ASSERT_TRUE(match);
  EXPECT_EQ(match->offset, 4u);
  EXPECT_EQ(match->groups, (std::vector<std::string_view>{"12", "", ""}));
  EXPECT_FALSE(Regex("a").Find("a", 2));
}

TEST(Regex, AFaultyPatternThrows) { EXPECT_THROW(Regex("a(b"), std::invalid_argument); }

TEST(Regex, HostileInputNeitherHangsNorExhaustsTheStack) {
  const double start = Time::Real();
  const std::string text(30000, 'a');
  // Nested repeats can split the run of a's in exponentially many ways before the "!" rules them
  // all out, so the search has to give up.
  EXPECT_THROW(Regex("(a+)+$").Find(text + "!"), std::runtime_error);
  EXPECT_EQ(Regex("(?:a|b)*").Find(text)->text.size(), text.size());
  EXPECT_LT(Time::Real() - start, 10);
}

}  // namespace
}  // namespace engine
