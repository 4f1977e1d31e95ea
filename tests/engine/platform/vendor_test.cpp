/*
 * Checks the outside services a game can call, such as ads, sharing, rankings, payment and the
 * device plugin, both switched off and simulated. A test sets up Vendors::Simulation, calls a
 * service through Vendors::Get, and compares the answers that the callbacks gathered as words in
 * one log. Many answers need time to pass, which Wait provides. Vendors and the main queue are
 * shared by the whole process, so the fixture resets them.
 */
#include "engine/platform/vendor.h"

#include <gtest/gtest.h>

#include "engine/core/main_queue.h"
#include "engine/core/time.h"
#include "engine/platform/device.h"

using engine::AdNetwork;
using engine::Vendors;
using engine::VendorSimulation;
using Format = AdNetwork::Format;

class VendorTest : public testing::Test {
 protected:
  VendorTest() {
    engine::MainQueue::Shutdown();
    engine::MainQueue::Restart();
    Vendors::Reset();
  }
  ~VendorTest() override { Vendors::Reset(); }

  static void Wait(float seconds) {
    // Moves the game's time in quarter seconds without sleeping, and runs the queue after each
    // step. The bound is included, so Wait(1) makes five steps, 1.25 seconds in all.
    for (float passed = 0; passed <= seconds; passed += 0.25f) {
      engine::Time::BeginFrame(0.25f);
      engine::MainQueue::Drain();
    }
  }
  void StartAds() {
    Vendors::Get().mobileAds->Start("app", [this](const AdNetwork::News& news) {
      constexpr const char* kNames[] = {"?", "loaded", "failed", "closed", "clicked", "rewarded"};
      // The number of the happening picks its name, so the order of kNames has to follow the enum.
      log += kNames[static_cast<int>(news.happening)];
      // The plus marks news that carries a reward: "closed+ " is a video that was closed and
      // earned one.
      log += news.rewarded ? "+ " : " ";
    });
  }
  void StartPlugin() {
    Vendors::Get().plugin->Start([this](const std::string& message) { log += message + " "; });
  }

  std::string log;
};

TEST_F(VendorTest, NothingIsAvailableUnlessSimulated) {
  Vendors& vendors = Vendors::Get();
  StartAds();
  vendors.mobileAds->Load(Format::Video, "v");
  vendors.sharing->Share({.platforms = {2}}, [this](int, int code, const std::string& message) {
    log += std::to_string(code) + " " + message + " ";
  });
  vendors.leaderboards->Report(5, "score",
                               [this](bool ok) { log += ok ? "ranked " : "unranked "; });
  EXPECT_EQ(log, "") << "no answer comes inside the call";
  Wait(2);
  // The ad was asked for first but fails last, so its failure takes longer than the other two
  // answers.
  EXPECT_EQ(log, "0 not available unranked failed ");
  EXPECT_FALSE(vendors.mobileAds->IsReady(Format::Video, "v"));
  EXPECT_TRUE(vendors.payment->Products().empty());
}

TEST_F(VendorTest, ASimulatedVideoLoadsPlaysAndRewardsOnce) {
  Vendors::Simulation().ads = VendorSimulation::Ads::Works;
  AdNetwork& ads = *Vendors::Get().mobileAds;
  StartAds();
  // Nothing is loaded yet, so this call must leave no trace in the log.
  ads.Show(Format::Video, "v");
  ads.Load(Format::Video, "v");
  EXPECT_FALSE(ads.IsReady(Format::Video, "v"));
  Wait(1);
  EXPECT_TRUE(ads.IsReady(Format::Video, "v"));
  ads.Show(Format::Video, "v");
  // The loaded video is used up by the first call, so a second one must not bring a second reward.
  ads.Show(Format::Video, "v");
  Wait(6);
  EXPECT_EQ(log, "loaded rewarded closed+ ");
}

TEST_F(VendorTest, APlaceholderDecidesWhetherAVideoWasSeen) {
  Vendors::Simulation().ads = VendorSimulation::Ads::Works;
  // Closes the ad at once as not seen, so the log gets neither "rewarded" nor a plus.
  Vendors::Simulation().showAd = [](Format, VendorSimulation::Closed closed) { closed(false); };
  StartAds();
  Vendors::Get().mobileAds->Load(Format::Video, "v");
  Wait(1);
  Vendors::Get().mobileAds->Show(Format::Video, "v");
  // There is no Wait after Show: the news arrives within the call.
  EXPECT_EQ(log, "loaded closed ");
}

TEST_F(VendorTest, PaymentNeverSucceeds) {
  // Even with everything in the simulation switched on, a purchase must fail.
  Vendors::Simulation() = {VendorSimulation::Ads::Works, true, true, true};
  std::string error;
  Vendors::Get().payment->Buy("diamonds", [&](const std::string& text) { error = text; });
  Wait(1);
  EXPECT_EQ(error, "not available");
}

TEST_F(VendorTest, ThePluginAnswersItsQuestionsDuringTheSend) {
  engine::Device::SetProgram({.build = 15});
  StartPlugin();
  engine::DevicePlugin& plugin = *Vendors::Get().plugin;
  plugin.Send("version_code");
  EXPECT_EQ(log, "version_code_ret;15 ");
  log.clear();
  plugin.Send("device_id");
  EXPECT_EQ(log, "device_id_ret;" + engine::Device::UniqueId() + " ");
  log.clear();
  plugin.Send("sign;some.app;MD5");
  plugin.Send("test");
  Vendors::DeliverFromPlugin("__share_ok");
  // The question "sign" gets an answer with an empty value, "test" gets none, and a message
  // delivered from outside comes through unchanged.
  EXPECT_EQ(log, "sign_ret; __share_ok ");
  // The program's data outlives the test, so it is put back to its defaults.
  engine::Device::SetProgram({});
}

TEST_F(VendorTest, TheAdsBehindThePluginSpeakItsLanguage) {
  Vendors::Simulation().ads = VendorSimulation::Ads::Works;
  StartPlugin();
  engine::DevicePlugin& plugin = *Vendors::Get().plugin;
  plugin.CallStatic("com.qm.sdk.api", "unionLoadInter", {"123"});
  Wait(1);
  plugin.CallStatic("com.qm.sdk.api", "unionShowInter", {});
  Wait(6);
  // The show call passes no id, yet the closing message names 123, the one that was loaded.
  EXPECT_EQ(log, "ads_event;7;1;1;loaded;123 ads_event;7;1;3;closed;123 ");
}
