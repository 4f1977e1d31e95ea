#include "game/core/reaction.h"

#include <gtest/gtest.h>

#include "framework/core/app_util.h"
#include "game/roles/role.h"
#include "tests/support/test_game.h"

namespace {

std::string heard;

class FirstSystem : public GameSystem {
 public:
  FirstSystem() : GameSystem("first") {}
  void OnMeeting(const std::string& first, const Role& second, int32_t hour) {
    heard += "first " + first + " " + second.tid + " " + std::to_string(hour) + "; ";
  }
};
class SecondSystem : public GameSystem {
 public:
  SecondSystem() : GameSystem("second") {}
  void OnMeeting(Role& first, Role& second) { heard += "second " + first.tid + "; "; }
};

const Reaction reactions[] = {
    {"meeting", Hear<&FirstSystem::OnMeeting>},
    {"meeting", Hear<&SecondSystem::OnMeeting>},
};

TEST(Reactions, SystemsHearInTheOrderOfTheTableAndNothingOfTheDead) {
  TestGame game;
  const Role &one = game.AddRole(), &other = game.AddRole();
  game->Owner()->Add<SecondSystem>();
  game->Owner()->Add<FirstSystem>();
  for (const auto& [event, hear] : reactions) AppUtil::OnEvent(event, hear);

  AppUtil::EmitEvent("meeting", {one.tid, &other, 1});
  EXPECT_EQ(heard, "first 100001 100002 1; second 100001; ");
  heard.clear();
  AppUtil::EmitEvent("meeting", {"98989", &other, 0});
  EXPECT_EQ(heard, "first 98989 100002 0; ");

  for (const auto& [event, hear] : reactions) AppUtil::OffEvent(event, hear);
}

}  // namespace
