/*
 * Runs DataSystem with recording hooks in place of the game, the windows, the vendors and the
 * server. Data starts the system on first use; a test then calls methods or emits events and
 * compares Told, the list of what was reported since the last look. Whatever the start itself
 * reads, such as damaged entries or the server's address, has to be set before Data is called. The
 * hooks and the story are global, so the fixture resets the hooks and Told empties the list.
 */
#include "framework/storage/data_system.h"

#include "engine/platform/preferences.h"
#include "framework/storage/crypto_util.h"
#include "framework/storage/secure_prefs.h"
#include "tests/engine/scene/test_scene.h"
#include "tests/support/eventually.h"
#include "tests/support/http_server.h"
#include "tests/support/test_app.h"

namespace {

using engine::MainLoop;
using engine::Story;
using engine::story;

class Neighbour : public SystemBase {};  // stands for a system of a higher room

class DataSystemTest : public engine::SceneTest {
 protected:
  DataSystemTest() {
    const auto tell = [](std::string what) { story.push_back(std::move(what)); };
    PlayerHooks& hooks = DataSystem::hooks;
    hooks.game.giveThings = [=](const std::string& things) { tell("give " + things); };
    hooks.game.importMoney = [=](int32_t money) { tell("money " + std::to_string(money)); };
    hooks.game.levelScore = [this] { return levelScore; };
    hooks.guide.start = [=](int32_t step) { tell("guide " + std::to_string(step)); };
    hooks.guide.end = [=](int32_t step) { tell("guided " + std::to_string(step)); };
    hooks.windows.showLoading = [this](bool show) { waiting = show; };
    hooks.windows.tell = [=](const std::string& text) { tell("dialog " + text); };
    hooks.windows.showTip = [=](const std::string& text) { tell("tip " + text); };
    hooks.windows.requireLogin = [=] { tell("login"); };
    hooks.server.isConnected = [this] { return isConnected; };
    hooks.vendors.showInterAd = [=] { tell("advert"); };
    hooks.vendors.reportScore = [=](int64_t score, const std::string& board) {
      tell(board + " " + std::to_string(score));
    };
    // Both are there before DataSystem starts; tests emit events on them in place of a real
    // network or platform.
    net = App::Instance()->AddSystem<Neighbour>("NetSystem");
    sdk = App::Instance()->AddSystem<Neighbour>("SDKSystem");
  }
  // The hooks are static and some hold this, so they must not outlive the fixture.
  ~DataSystemTest() override { DataSystem::hooks = {}; }

  // The system after its start.
  DataSystem& Data() {
    if (!App::Data()) {
      // The version is set before the first frames run, and what the start reports is thrown away.
      App::Instance()->AddSystem<DataSystem>()->version = 1;
      MainLoop::RunFrames(3);
      story.clear();
    }
    return *App::Data();
  }
  // What has happened since the last time.
  static Story Told() { return std::exchange(story, {}); }

  // Hears one of the data system's own events.
  void Hear(std::string_view name) {
    // Needs an earlier call of Data, which creates the system. The name is copied, as the view may
    // end before the event comes.
    App::Data()->OnEvent(name, EventCallback([name = std::string(name)](const Args& args) {
                           story.push_back(name + " " + engine::ToText(args.at(0)));
                         }));
  }

  TestApp app_{{.tables = {{"lang", R"({"3123": {"10": "closed: {0}"}, "4116": {"10": "used up"},
                               "5418": {"10": "wait {0}"}, "89001": {"10": "nothing is kept"},
                               "89002": {"10": "not saved"}})"}}}};
  SystemBase* net;
  SystemBase* sdk;
  bool waiting = false;
  bool isConnected = true;
  std::optional<int64_t> levelScore;
};

TEST_F(DataSystemTest, WhatIsAddedToTheAccountGoesToTheCharacter) {
  DataSystem& data = Data();
  // Items are written as id-count and joined by semicolons; an id alone counts 1.
  data.SetUserItem("5006-100");
  EXPECT_EQ(Told(), Story{"give 5006-100"});
  data.AddItem("5006", 20);
  EXPECT_EQ(data.Diamond(), 120);
  EXPECT_EQ(Told(), Story{"give 5006-20"});
  data.SetUserItem("5006-120");
  // 5006 falls from 120 to 50 and 7 is new, so only 7-1 is given.
  data.SetUserItem("5006-50;7");
  EXPECT_EQ(Told(), Story{"give 7-1"}) << "nothing is taken back";
  data.UserAddItem();
  EXPECT_EQ(Told(), Story{"give 5006-50;7"});
  data.SetDiamond(0);
  // One 7 is there already, so the sum would leave the int32 range; it stops at 2147483647. With 0
  // diamonds, 5006 drops out of the list.
  data.AddItem("7", INT32_MAX);
  EXPECT_EQ(data.UserItem(), "7-2147483647");
  Told();
  data.SetUserItem("");
  EXPECT_EQ(Told(), Story());
  // 1 keeps 5 - 2 = 3, 2 is untouched, and 3, which is not there to take from, gives no negative
  // entry.
  EXPECT_EQ(DataSystem::SubItem("1-5;2-1", "1-2;3-4"), "1-3;2-1");
}

TEST_F(DataSystemTest, AVipGetsMoneyEachTimeItBecomesOne) {
  // Only a change from false to true pays: the first and the last of the four.
  for (const bool vip : {true, true, false, true}) Data().SetUserVip(vip);
  EXPECT_EQ(Told(), (Story{"money 1000000", "money 1000000"}));
}

TEST_F(DataSystemTest, AnotherAccountStartsAfreshAndKeepsTheProfile) {
  DataSystem& data = Data();
  data.SetMoney(5);
  data.SetUserVip(true);
  data.SetUserItem("5006-1");
  data.SetUserName("Old Oak");
  data.SetUserStat(UserStat::Author, "me");
  DataSystem::SetScore(9, "0");
  data.ClearUser();
  EXPECT_EQ(data.Money(), 0);
  EXPECT_FALSE(data.UserVip());
  EXPECT_EQ(data.UserItem(), "");
  EXPECT_EQ(data.GetUserStat(UserStat::Author), "");
  EXPECT_EQ(DataSystem::GetScore("0"), 0);
  // The name belongs to the profile, so it is the one value here that stays.
  EXPECT_EQ(data.UserName(), "Old Oak");
}

TEST_F(DataSystemTest, ANewerVersionClearsTheStatisticsOnce) {
  DataSystem& data = Data();
  data.SetUserStat(UserStat::Age, "70");
  data.CheckUserVersion(1);
  EXPECT_EQ(data.GetUserStat(UserStat::Age), "70");
  // 2 is newer than the 1 set at the start, so the statistics go. From then on a game saved with
  // version 1 is refused.
  data.CheckUserVersion(2);
  EXPECT_EQ(data.GetUserStat(UserStat::Age), "");
  EXPECT_TRUE(data.CheckVersion(2));
  EXPECT_FALSE(data.CheckVersion(1)) << "the saved game is too old";
}

TEST_F(DataSystemTest, TheGuideGoesStepByStep) {
  DataSystem& data = Data();
  data.SetGuideStep(101);
  EXPECT_FALSE(data.GuideStart(201));
  // Only the current step starts, and just once though it is listed twice. The end of 100 is
  // ignored, as that step lies behind.
  data.GuideStarts({201, 101, 101});
  data.GuideEnd(100);
  data.GuideEnd(101);
  EXPECT_EQ(Told(), (Story{"guide 101", "guided 101"}));
  EXPECT_TRUE(data.Guided(100));
  EXPECT_FALSE(data.Guided(101));
}

TEST_F(DataSystemTest, TheWaitingWindowShowsWhileExchangesAreInFlight) {
  Data();
  Hear(DataSystem::EVENT_CONNECT);
  // connecting and send.ok each add an exchange and __msg ends one, so the count goes 1, 2, 1, 0.
  net->EmitEvent("connecting");
  AppUtil::EmitEvent("send.ok");
  net->EmitEvent("__msg");
  EXPECT_TRUE(waiting);
  net->EmitEvent("__msg");
  EXPECT_FALSE(waiting);
  // The count stays at 0. If it fell to -1, the next connecting would not show the window.
  net->EmitEvent("__msg");  // late
  net->EmitEvent("connecting");
  EXPECT_TRUE(waiting);
  net->EmitEvent("connected");
  EXPECT_FALSE(waiting);
  net->EmitEvent("connecting");
  // Line breaks are taken out of the reason before it is shown.
  net->EmitEvent("closed", {"no\r\n more"});
  EXPECT_FALSE(waiting);
  EXPECT_EQ(Told(), (Story{"connect True", "tip closed: no more", "connect False"}));
}

TEST_F(DataSystemTest, ThePlatformsAccountEndsTheLogin) {
  DataSystem& data = Data();
  data.token = "t";
  data.SetRid("12");
  data.SetPwd("digest");
  EXPECT_TRUE(data.HasLogin());
  // A switch ends the login but keeps Rid; the logout further down clears Rid and Pwd as well.
  sdk->EmitEvent("acc_switch");
  EXPECT_FALSE(data.HasLogin());
  EXPECT_EQ(Told(), Story{"login"});
  sdk->EmitEvent("acc_switch");
  EXPECT_EQ(Told(), Story()) << "nobody was logged in";
  EXPECT_EQ(data.Rid(), "12");
  sdk->EmitEvent("acc_logout");
  EXPECT_EQ(data.Rid() + data.Pwd(), "");
}

TEST_F(DataSystemTest, AdvertsOfTheDayAreCountedAndKeepTheirDistance) {
  DataSystem& data = Data();
  EXPECT_EQ(data.GetAdsTimesDay("0", 0), 9);
  EXPECT_EQ(data.GetAdsTimesDay("2", 0), 3);
  const int64_t now = AppUtil::NowSeconds();
  // The distance is 60 seconds: a video 60 seconds ago is far enough, one 30 seconds ago leaves 30
  // to wait, or 29 if the clock ticks in between.
  data.SetAdsTime(AdKind::Video, now - 60);
  EXPECT_EQ(data.IsAdsDayReady("2"), "");
  data.SetAdsTime(AdKind::Video, now - 30);
  EXPECT_TRUE(data.IsAdsDayReady("2") == "wait 30" || data.IsAdsDayReady("2") == "wait 29");
  EXPECT_EQ(data.IsAdsDayReady("0"), "") << "another kind";
  // This answer comes before the wait, which still has about 30 seconds to go.
  data.SetAdsTimesDay("2", 0);
  EXPECT_EQ(data.IsAdsDayReady("2"), "used up");

  constexpr int64_t Noon = 1700049600, Hour = 3600;  // in Greenwich
  // Half an hour after noon is the same day, so the 1 stays. 24 hours later the date is another
  // one and the 3 are back.
  data.SetLoginTime(Noon);
  data.SetAdsTimesDay("2", 1);
  data.SetLoginTime(Noon + Hour / 2);
  EXPECT_EQ(data.GetAdsTimesDay("2", 0), 1);
  data.SetLoginTime(Noon + 24 * Hour);
  EXPECT_EQ(data.GetAdsTimesDay("2", 0), 3);
}

TEST_F(DataSystemTest, AdvertsBetweenLevelsAreRare) {
  DataSystem& data = Data();
  levelScore = 9999;
  data.ShowInterAd();
  EXPECT_EQ(Told(), Story());
  levelScore = 10000;
  // A score of 10000 is enough, but the second call comes too soon after the first.
  data.ShowInterAd();
  data.ShowInterAd();
  EXPECT_EQ(Told(), Story{"advert"});
  // 61 seconds are longer than the pause between two adverts. With no level score the limit of
  // 10000 does not apply.
  for (int i = 0; i < 61; ++i) MainLoop::RunFrame(1);
  levelScore.reset();
  data.ShowInterAd();
  EXPECT_EQ(Told(), Story{"advert"});
}

TEST_F(DataSystemTest, EachHighScoreIsReportedOnce) {
  Data();
  DataSystem::SetScore(500, "1");
  AppUtil::EmitEvent("sdk_rank_report");
  AppUtil::EmitEvent("sdk_rank_report");
  EXPECT_EQ(Told(), Story{"score1 500"});
}

TEST_F(DataSystemTest, ADamagedStoreDoesNotKeepTheProgramFromStarting) {
  for (const char* key : {"ads_times1", "ads_times_d2", "version", "guide", "name"}) {
    // Entries lie in the store under the MD5 of their names, so the damage is put there too.
    engine::Preferences::Shared().Set(CryptoUtil::Md5Hex(key), "damaged!");
  }
  SecurePrefs::SetString("user_stat0", "70");
  DataSystem& data = Data();
  EXPECT_TRUE(data.Prepared());
  EXPECT_EQ(data.GetAdsTimes(AdKind::Inter), 3);
  EXPECT_EQ(data.GetAdsTimesDay("2", 0), 3);
  EXPECT_EQ(data.GuideStep(), 1);
  EXPECT_EQ(data.UserName(), "");
  EXPECT_EQ(data.GetUserStat(UserStat::Age), "70");
}

TEST_F(DataSystemTest, TheServerSwitchesAdvertsAndAnnouncesOnce) {
  std::string request;
  HttpServer server([&request](const HttpServer::Call& call) {
    request = call.method + " " + call.path + " " + call.body;
    return HttpServer::Reply{R"({"ads": 0, "pay": "1", "app": "News!", "app_url": "file:///x"})"};
  });
  std::vector<VoidCallback> answers;
  DataSystem::hooks.server.host = [] { return std::string("127.0.0.1"); };
  // The configuration is asked for three ports above the one this hook names.
  DataSystem::hooks.server.port = [&server] { return server.Port() - 3; };
  DataSystem::hooks.windows.ask = [&answers](const std::string& text, const VoidCallback& onOk) {
    story.push_back(text);
    answers.push_back(onOk);
  };
  DataSystem& data = Data();
  // AdsEnabled falls only when the answer has been taken in, so the request is complete by then.
  EXPECT_TRUE(Eventually([&data] {
    MainLoop::RunFrame();
    return !data.AdsEnabled;
  }));
  EXPECT_TRUE(data.PayEnabled);
  EXPECT_EQ(request,
            "POST /config/common/ platform=android&channel=tap&app_id=" + AppUtil::AppId());
  AppUtil::EmitEvent("game_start");
  AppUtil::EmitEvent("game_start");
  EXPECT_EQ(Told(), Story{"News!"});
  EXPECT_EQ(SecurePrefs::GetString("config_app"), "News!");
  ASSERT_EQ(answers.size(), 1u);
  answers[0]();  // only web addresses are opened
}

TEST_F(DataSystemTest, ThePlayerLearnsThatNothingIsKept) {
  engine::Preferences::CloseShared();
  const std::string store = app_ / "saves/preferences.db";
  engine::Files::Delete(store);
  engine::Files::MakeFolder(store);  // so that no file can be there
  Data();
  AppUtil::EmitEvent("app_start");
  EXPECT_EQ(Told(), Story{"dialog nothing is kept"});
  SecurePrefs::SetInt("money", 5);
  SecurePrefs::Save();
  SecurePrefs::Save();
  EXPECT_EQ(Told(), Story{"tip not saved"}) << "once";

  engine::Files::DeleteFolder(store, true);
  // With the folder gone Save succeeds, and the 5 read after CloseShared shows that it reached the
  // file.
  SecurePrefs::Save();
  engine::Preferences::CloseShared();
  EXPECT_EQ(SecurePrefs::GetInt("money"), 5);
}

}  // namespace
