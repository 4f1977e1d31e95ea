/*
 * Tests how an event with loosely typed arguments reaches methods with typed parameters, in
 * systems through Hear and in scripts through Hears. Each listener appends what it was given to
 * one shared text, which shows both who was called and in which order. The text has to be cleared
 * between events.
 */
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
  // The first person is taken as text, so this method is also called when nobody with that id
  // exists.
  void OnMeeting(const std::string& first, const Role& second, int32_t hour) {
    heard += "first " + first + " " + second.tid + " " + std::to_string(hour) + "; ";
  }
};
class SecondSystem : public GameSystem {
 public:
  SecondSystem() : GameSystem("second") {}
  // Both parameters are roles, so the call is left out when either can't be found. It takes no
  // hour, though the event carries one.
  void OnMeeting(Role& first, Role& second) { heard += "second " + first.tid + "; "; }
};

const Reaction reactions[] = {
    {"meeting", Hear<&FirstSystem::OnMeeting>},
    {"meeting", Hear<&SecondSystem::OnMeeting>},
};

TEST(Reactions, SystemsHearInTheOrderOfTheTableAndNothingOfTheDead) {
  TestGame game;
  const Role &one = game.AddRole(), &other = game.AddRole();
  // Added in the reverse order of the table, to show that the table decides who hears first.
  game->Owner()->Add<SecondSystem>();
  game->Owner()->Add<FirstSystem>();
  for (const auto& [event, hear] : reactions) AppUtil::OnEvent(event, hear);

  AppUtil::EmitEvent("meeting", {one.tid, &other, 1});
  EXPECT_EQ(heard, "first 100001 100002 1; second 100001; ");
  heard.clear();
  AppUtil::EmitEvent("meeting", {"98989", &other, 0});
  EXPECT_EQ(heard, "first 98989 100002 0; ");

  // The listeners are registered outside the test's own game, so they are taken off before the
  // next test.
  for (const auto& [event, hear] : reactions) AppUtil::OffEvent(event, hear);
}

class Window : public BaseScript {
 public:
  void Init() override {
    BaseScript::Init();
    Handle("meeting", Hears(this, &Window::OnMeeting));
  }
  void OnMeeting(const std::string& first, const Role& second, int32_t hour) {
    heard += "window " + first + " " + second.tid + " " + std::to_string(hour) + "; ";
  }
};

TEST(Reactions, WhatAnEventLeavesOutOrGetsWrongIsTheSameForRulesAndWindows) {
  TestGame game;
  const Role& role = game.AddRole();
  game->Owner()->Add<FirstSystem>();
  game->Owner()->Add<Window>();
  AppUtil::OnEvent("meeting", Hear<&FirstSystem::OnMeeting>);

  // A missing number becomes 0, while a person who is missing, unknown or of the wrong type keeps
  // the method from being called.
  const std::pair<Args, std::string> kCases[] = {
      {{"somebody", &role, 2}, "somebody 100001 2; "},
      {{7, role.tid, "2"}, "7 100001 2; "},  // an id for the person, a text for the number
      {{"somebody", &role}, "somebody 100001 0; "},
      {{"somebody", "98989", 2}, ""},  // he is gone
      {{"somebody", 2, 2}, ""},
      {{"somebody"}, ""},
      {{}, ""},
  };
  for (const auto& [event, told] : kCases) {
    heard.clear();
    AppUtil::EmitEvent("meeting", event);
    // The window took up the event when it was added, before the system was registered, so its
    // words come first.
    EXPECT_EQ(heard, told.empty() ? "" : "window " + told + "first " + told);
  }

  AppUtil::OffEvent("meeting", Hear<&FirstSystem::OnMeeting>);
}

}  // namespace
