/*
 * Runs the rules for adverts, purchases, sharing and statistics against simulated vendors. A test
 * usually sets up the simulation, launches the application, lets time pass in frames and then
 * compares the events and log lines that the fixture collected. What it sets in stored
 * preferences, static hooks or the settings file it puts back itself, since these aren't tied to
 * the fixture.
 */
#include "platform/sdk_system.h"

#include "engine/platform/files.h"
#include "framework/data/settings.h"
#include "framework/storage/secure_prefs.h"
#include "tests/platform/platform_test.h"
#include "tests/support/temp_folder.h"

namespace {

using engine::Story;
using engine::Vendors;
using Ads = engine::VendorSimulation::Ads;

class SDKSystemTest : public PlatformTest {
 protected:
  // The simulation is set first because loading begins with the launch, without a call from the
  // test.
  void LaunchWith(Ads ads) {
    Vendors::Simulation().ads = ads;
    Launch();
  }
  // Counts the lines that contain the part anywhere, so a short part can match more than is meant.
  size_t Logged(const std::string& part) const {
    return std::ranges::count_if(
        log, [&](const std::string& line) { return line.find(part) != line.npos; });
  }
};

TEST_F(SDKSystemTest, AVideoIsLoadedShownRewardedAndFollowedByTheNext) {
  LaunchWith(Ads::Works);
  EXPECT_FALSE(SDKSystem::IsVideoReady());
  SDKSystem::ShowAd(AdKind::Video, true);  // nothing is ready
  Pass(1.5);
  EXPECT_TRUE(SDKSystem::IsVideoReady());
  // Videos and full-screen adverts are loaded in advance, banners are not.
  EXPECT_TRUE(SDKSystem::IsAdsReady(AdKind::Inter));
  EXPECT_FALSE(SDKSystem::IsAdsReady(AdKind::Banner));

  Listen({"ads_rewarded", "ads_closed"});
  SDKSystem::ShowAd(AdKind::Video, true);
  // Showing uses up the loaded advert, so readiness tells the other tests whether something was
  // really shown.
  EXPECT_FALSE(SDKSystem::IsVideoReady());
  Pass(5.25);
  EXPECT_EQ(events, (Story{"ads_rewarded", "ads_closed 2"}));
  // Nobody asks for the next video; closing the last one is enough to have it loaded.
  Pass(1.5);
  EXPECT_TRUE(SDKSystem::IsVideoReady());
}

// When each network fails to load an advert, in rounds of ten seconds.
TEST_F(SDKSystemTest, WhenAllNetworksFailTheNextRoundComesLater) {
  // Failures come without delay, so their times show only the waiting between rounds.
  Vendors::Simulation().loadSeconds = 0;
  const double start = engine::Time::RealNow();
  Story failures;
  // Listening starts before the launch, or the failures of round 0 would be missed.
  AppUtil::OnEvent("__ads", [&](const Args& args) {
    if (args[0] != Value(AdKind::Inter) || args[1] != Value(AdEvent::FailedToLoad)) return;
    // Cutting off the fraction absorbs the length of the frames: a failure 30.5 seconds after the
    // start counts as round 3.
    const int round = static_cast<int>((engine::Time::RealNow() - start) / 10);
    failures.push_back(engine::ToText(args[2]) + " at " + std::to_string(round));
  });
  LaunchWith(Ads::Fails);
  Pass(68);
  // In each round network 7 is tried before network 0. The rounds start at 0, 10, 30 and 60
  // seconds, so each wait is ten seconds longer than the last, and 68 seconds take in the fourth.
  EXPECT_EQ(failures, (Story{"7 at 0", "0 at 0", "7 at 1", "0 at 1", "7 at 3", "0 at 3", "7 at 6",
                             "0 at 6"}));
  EXPECT_EQ(Logged("ads type = 1"), 1u) << "the first round tells";

  Vendors::Simulation().ads = Ads::Works;
  // A further wait of 40 seconds would end near second 100, and 68 + 45 = 113 lies beyond it.
  Pass(45);
  EXPECT_TRUE(SDKSystem::IsAdsReady(AdKind::Inter));
}

TEST_F(SDKSystemTest, ASilentNetworkCountsAsFailedInTheEnd) {
  LaunchWith(Ads::NeverLoads);
  Listen({"eAdsEvent"});
  // A network has 25 seconds to answer: nothing has happened at 24.75, and at 25.25 the first one
  // is given up.
  Pass(24.75);
  EXPECT_EQ(events, Story());
  Pass(0.5);
  EXPECT_EQ(events, Story{"eAdsEvent 1 2 7 timeout"});
  // Only after network 7 is given up does network 0 get its turn, with 25 seconds of its own, so
  // its failure shows up around second 50.
  Pass(25);
  EXPECT_EQ(events, (Story{"eAdsEvent 1 2 7 timeout", "eAdsEvent 2 2 7 timeout",
                           "eAdsEvent 1 2 0 timeout"}));
}

TEST_F(SDKSystemTest, WhoPaysSeesOnlyVideos) {
  LaunchWith(Ads::Works);
  Pass(1.5);
  SDKSystem::SetNoAds(true);
  EXPECT_EQ(SecurePrefs::GetInt("noads"), 1);
  SDKSystem::ShowAd(AdKind::Inter, true);
  EXPECT_TRUE(SDKSystem::IsAdsReady(AdKind::Inter)) << "was not shown";
  SDKSystem::ShowAd(AdKind::Video, true);
  EXPECT_FALSE(SDKSystem::IsVideoReady()) << "was shown";

  App::Data()->AdsEnabled = false;
  // Long enough for the video to end and the next to load, so the check below can't succeed or
  // fail merely for lack of one.
  Pass(7);
  SDKSystem::ShowAd(AdKind::Video, true);
  EXPECT_TRUE(SDKSystem::IsVideoReady());
  // The stored value outlives the test and would keep later ones from seeing adverts.
  SecurePrefs::SetInt("noads", 0);
}

TEST_F(SDKSystemTest, WhoHasPaidIsRememberedAtTheNextStart) {
  // Written straight to the store, before the launch, so that nothing in this run has called
  // SetNoAds().
  SecurePrefs::SetInt("noads", 1);
  LaunchWith(Ads::Works);
  Pass(1.5);
  SDKSystem::ShowAd(AdKind::Inter, true);
  EXPECT_TRUE(SDKSystem::IsAdsReady(AdKind::Inter)) << "was not shown";
  SecurePrefs::SetInt("noads", 0);
}

TEST_F(SDKSystemTest, AMediatedVideoIsEitherRewardedOrClosed) {
  Vendors::Simulation().ads = Ads::Works;
  bool seen = true;
  // The advert closes at once and reports whether it was seen to the end. The variable is captured
  // by reference, so the loop below can change the outcome.
  Vendors::Simulation().showAd = [&seen](engine::AdNetwork::Format,
                                         engine::VendorSimulation::Closed closed) { closed(seen); };
  const Ref<IAdsProvider> ads = AdsProviderFactory::Create("mediated");
  ads->Init(nullptr);
  Listen({"__ads"});
  for (const bool end : {true, false}) {
    seen = end;
    ads->Load(AdKind::Video);
    Pass(1.5);
    EXPECT_TRUE(ads->IsReady(AdKind::Inter)) << "it loads all there is";
    // Loading has sent events of its own, and only those of the showing are to be counted.
    events.clear();
    ads->Show(AdKind::Video, true);
    // Exactly one event: 5 when the video was seen to the end, 3 when it was not, never both.
    ASSERT_EQ(events.size(), 1u);
    EXPECT_TRUE(events[0].starts_with(end ? "__ads 2 5 6 " : "__ads 2 3 6 ")) << events[0];
  }
  EXPECT_EQ(AdsProviderFactory::Create("billboard"), nullptr);
}

TEST_F(SDKSystemTest, NothingIsForSaleUnlessItIsListed) {
  Launch();
  Story tips;
  DataSystem::hooks.windows.showTip = [&tips](const std::string& text) { tips.push_back(text); };
  const auto buy = [](int position) {
    // The text stays as it is if no answer comes, which would show in the comparison.
    std::string result = "no answer";
    App::SDK()->Buy(position, [&result](const std::string& error) { result = error; });
    // The callback writes to a local variable, so the answer has to arrive within these frames.
    engine::MainLoop::RunFrames(2);
    return result;
  };
  EXPECT_EQ(buy(0), "no such product");
  App::SDK()->products = {"diamonds"};
  // Position 0 now exists, but no payment service is installed to sell it.
  EXPECT_EQ(buy(0), "not available");
  EXPECT_EQ(buy(-1), "no such product");
  EXPECT_EQ(tips.size(), 3u) << "the player is told each time";
  // The hook is static and refers to the local tips, so it must not outlive them.
  DataSystem::hooks.windows.showTip = {};
}

TEST_F(SDKSystemTest, TwoWhoBuyAtOnceEachHearTheirOwnResult) {
  Launch();
  App::SDK()->products = {"diamonds"};
  Story results;
  for (const char* buyer : {"first", "second"}) {
    // Both purchases are open before a frame runs; with a single place for the callback the second
    // would push out the first.
    App::SDK()->Buy(0, [&results, buyer](const std::string&) { results.push_back(buyer); });
  }
  engine::MainLoop::RunFrames(2);
  EXPECT_EQ(results, (Story{"first", "second"}));
}

TEST_F(SDKSystemTest, AStoreNeedsSomethingToSellAndAnAccountThatMayBuy) {
  struct Seller : engine::Payment {
    std::vector<std::string> Products() override { return {"diamonds"}; }
    // Buying does nothing, because HasStore() is only to learn that there are products.
    void Buy(const std::string&, Answer) override {}
  };
  Launch();
  App::Data()->PayEnabled = true;
  EXPECT_FALSE(SDKSystem::HasStore());
  Vendors::Get().payment = std::make_unique<Seller>();
  EXPECT_TRUE(SDKSystem::HasStore());
  App::Data()->PayEnabled = false;
  EXPECT_FALSE(SDKSystem::HasStore());
}

// The rules run without the systems of the program around them.
TEST(SDKSystem, WithoutTheSystemThereAreNoAdverts) {
  // A plain TEST needs a suite name of its own, since GoogleTest doesn't allow mixing it with a
  // fixture's tests.
  const TestApp app;
  SDKSystem::ShowAd(AdKind::Video, true);
  EXPECT_FALSE(SDKSystem::IsVideoReady());
}

TEST_F(SDKSystemTest, AShareIsAnswered) {
  Vendors::Simulation().sharing = true;
  Launch();
  std::string result;
  App::SDK()->SocialShare("text", "", "picture.png", "",
                          [&result](int platform, int code, const std::string&) {
                            result = std::to_string(platform) + " " + std::to_string(code);
                          });
  engine::MainLoop::RunFrames(3);
  EXPECT_EQ(result, "2 200");
}

TEST_F(SDKSystemTest, StatisticsGoToTheLogWhenTheyAreSimulated) {
  Launch();
  SDKSystem::Stat(StatKind::StartLevel, {"game"});
  EXPECT_EQ(Logged("statistics"), 0u);
  // The switch is read at each call, so it works after the launch too. The single line found below
  // also shows that the earlier call wasn't kept and sent later.
  Vendors::Simulation().analytics = true;
  SDKSystem::Stat(StatKind::StartLevel, {"game"});
  SDKSystem::Stat(StatKind::Bonus, {5.0, 3});
  EXPECT_EQ(Logged("statistics: level started game"), 1u);
  EXPECT_EQ(Logged("statistics: given 5"), 1u);
}

// The setting for tests and for work on the screens.
TEST_F(SDKSystemTest, ASimulatedAdvertCountsDown) {
  const TempFolder folder;
  engine::Files::Write(folder / "settings.json", R"({"simulate":["ads"]})");
  // This time the simulation is chosen by the settings, which therefore must be in place before
  // the launch.
  Settings::SetFile(folder / "settings.json");
  Launch();
  Pass(1.5);
  Listen({"ads_rewarded"});
  SDKSystem::ShowAd(AdKind::Video, true);
  // The reward falls between 4.5 and 5.5 seconds after the start of the video.
  Pass(4.5);
  EXPECT_EQ(events, Story());
  Pass(1);
  EXPECT_EQ(events, Story{"ads_rewarded"});
  // The setting is static while the folder belongs to this test, so the path is given up at the
  // end.
  Settings::SetFile("");
}

}  // namespace
