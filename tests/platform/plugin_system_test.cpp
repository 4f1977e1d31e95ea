/*
 * Follows texts between the program and its plug-in in both directions. Calls to the plug-in
 * return their result at once. Texts delivered from it become events, most of which wait for the
 * next frame of the main loop, so the tests compare what has arrived before and after a frame.
 */
#include "platform/plugin_system.h"

#include <thread>

#include "engine/platform/device.h"
#include "tests/platform/platform_test.h"

namespace {

using engine::Story;
using engine::Vendors;

TEST_F(PlatformTest, QuestionsToThePluginAreAnsweredDuringTheCall) {
  Launch();
  engine::Device::SetProgram({.build = 15});
  EXPECT_EQ(AppUtil::DeviceUid(), engine::Device::UniqueId());
  EXPECT_EQ(AppUtil::AppCode(), 15);
  engine::Device::SetProgram({});
  // A call that nobody knows isn't an error for the caller: it gets an empty text, and only the
  // log tells.
  EXPECT_EQ(App::Plugin()->CallStatic("fly"), "");
  EXPECT_EQ(log.back(), "plug-in: unknown call com.qm.plugin.Plugin.fly");
}

// The answers are told by their names anywhere in the text.
TEST_F(PlatformTest, OnlyAnswersComeAtOnce) {
  Launch();
  Listen({"plugin_msg"});
  std::thread([] {
    Vendors::DeliverFromPlugin("ads_event;7");
    // The answer's name stands in the middle here, which must still be enough.
    Vendors::DeliverFromPlugin("my sign_ret;x");
  }).join();
  // No frame has run yet, so only the answer is here, though it was delivered second. The join
  // makes it certain that the thread is done.
  EXPECT_EQ(events, Story{"plugin_msg my sign_ret;x"});
  engine::MainLoop::RunFrame();
  EXPECT_EQ(events.back(), "plugin_msg ads_event;7");
}

TEST_F(PlatformTest, APluginTextBecomesAnEventOfTheSdkSystem) {
  Launch();
  Args got;
  App::SDK()->OnEvent("acc_switch", [&got](const Args& args) { got = args; });
  int shares = 0;
  SDKSystem::ShowShare("", "", "", VoidCallback([&shares] { ++shares; }));
  Listen({"acc_switch"});
  // The first part names the event and the others are its arguments; the empty one between two
  // semicolons is kept.
  Vendors::DeliverFromPlugin("acc_switch;a;;b");
  Vendors::DeliverFromPlugin("__share_ok");
  engine::MainLoop::RunFrame();
  EXPECT_EQ(got, (Args{"a", "", "b"}));
  EXPECT_EQ(events, Story()) << "the global event is for others to emit";
  EXPECT_EQ(shares, 1);
}

}  // namespace
