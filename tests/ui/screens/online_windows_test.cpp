// Windows whose answers come from elsewhere: a network of adverts, the server, a market's owner.
#include "engine/ui/label.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/goals/achieve_system.h"
#include "game/online/deliveries.h"
#include "game/online/net_api.h"
#include "game/online/net_data.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/shop_goods.h"
#include "game/things/thing_factory.h"
#include "platform/sdk_system.h"
#include "tests/support/game_windows.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_give.h"

namespace {

class OnlineWindows : public GameWindows {
 protected:
  static ListCtrl& ListOf(const UIWindow& window) { return *window.Get<ListCtrl>("list"); }
};

TEST_F(OnlineWindows, AnAdvertEndsOnce) {
  struct Case {
    std::vector<AdEvent> told;
    bool watched;
  };
  for (const Case& c : {Case{{AdEvent::Rewarded, AdEvent::Closed}, true},
                        Case{{AdEvent::Loaded, AdEvent::Closed, AdEvent::Rewarded}, false},
                        Case{{AdEvent::Rewarded, AdEvent::Rewarded}, true}}) {
    std::vector<bool> ends;
    Screen::OfferAdvert(4421, [&ends](bool watched) { ends.push_back(watched); });
    Open("UIShowAds");
    for (const AdEvent event : c.told) {
      AppUtil::EmitEvent(SDKSystem::eAdsEvent, {AdKind::Video, event, 0, ""});
    }
    EXPECT_EQ(ends, std::vector{c.watched});
    EXPECT_FALSE(App::UI()->IsShowing("UIShowAds"));
  }
}

TEST_F(OnlineWindows, AMarketSellsNoMoreThanThePurseAllows) {
  RoleStock& money = *game.Player().money;
  money.SetCount(2);
  const Ref<ShopGoods> soup = engine::Make<ShopGoods>();
  soup->id = "3001";
  soup->count = 3;
  int gone = 0;
  const EventCallback onGone = [&gone](const Args&) { ++gone; };
  const Ref<engine::List> goods = engine::Make<engine::List>(Args{soup});
  const UIWindow& market = Open(
      "UIMarket", engine::Make<engine::List>(Args{goods, ThingFactory::Create("3451"), onGone}));

  const auto buy = [&market] {
    ListOf(market).GetItem(0)->OnSelect("use");
    auto* dialog = dynamic_cast<UIDialogGive*>(App::UI()->GetWindow("UIDialogGive", true));
    if (!dialog) return 0;
    const int32_t most = dialog->MaxNum();
    dialog->OnBtnMax();
    dialog->OnBtnPositive();
    return most;
  };
  EXPECT_EQ(buy(), 2);
  EXPECT_EQ(money.Count(), 0);
  EXPECT_EQ(soup->count, 1);
  EXPECT_EQ(buy(), 0);
  EXPECT_EQ(game.tips.back(), "You lack 1 coin.");

  money.SetCount(9);
  EXPECT_EQ(buy(), 1);
  EXPECT_EQ(game.Player().things->Count("3001"), 3);
  EXPECT_EQ(money.Count(), 8);
  EXPECT_EQ(gone, 1);
  EXPECT_EQ(ListOf(market).DataCount(), 0);
}

// What he is told of a thing leads to the shop, which opens over the market.
TEST_F(OnlineWindows, AMarketCountsWhatThePlayerBuysMeanwhile) {
  const Ref<ShopGoods> soup = engine::Make<ShopGoods>();
  soup->id = "3001";
  soup->count = 3;
  const Ref<engine::List> goods = engine::Make<engine::List>(Args{soup});
  const UIWindow& market =
      Open("UIMarket", engine::Make<engine::List>(Args{goods, ThingFactory::Create("3451")}));
  game.Player().money->SetCount(7);
  game.Player().things->Add("3001", 2);
  engine::MainLoop::RunFrame(0.01f);
  EXPECT_EQ(ListOf(market).GetItem(0)->Get<engine::Label>("held")->Text(), "You have 2");
  EXPECT_EQ(market.Get<engine::Label>("textMoney")->Text(), "7");
}

// The line was cut after the sale: he presses again, and has to log in.
TEST_F(OnlineWindows, WhatTheLoginBringsIsNotBoughtAgain) {
  DataSystem& data = *App::Data();
  for (const int32_t paid : {0, 10}) {
    data.SetDiamond(100);
    data.token = "t";
    const UIWindow& shop = Open("UIShopDiam", 1);
    const auto buy = [&shop] { ListOf(shop).GetItem(2)->OnSelect("use"); };
    buy();
    data.token.clear();
    buy();
    data.SetDiamond(100 - paid);
    Deliveries::BringSold(paid);
    std::exchange(GameHelper::loginCallback, {})(0);
    EXPECT_EQ(Deliveries::AwaitsGoods(), paid == 0);
    Deliveries::BringSold(0);
  }
}

TEST_F(OnlineWindows, AStarPaysOnlyOnItsOwnPage) {
  for (AchieveEntry* entry : Achievements().All(AchieveKind::Self)) {
    Achievements().Count(*entry, entry->Target());
  }
  const UIWindow& window = Open("UIAchieve");
  const auto open = [&window] {
    std::string numbers;
    for (const char* name : {"btnBonus0", "btnBonus1", "btnBonus2"}) {
      numbers += window.Get<ButtonCtrl>(name)->Interactable() ? '1' : '0';
    }
    return numbers;
  };
  EXPECT_EQ(open(), "111");
  AppUtil::EmitEvent(NetApi::EVENT_ACH_BONUS, {"2", 0, "10"});
  EXPECT_EQ(open(), "111");
  AppUtil::EmitEvent(NetApi::EVENT_ACH_BONUS, {"1", 0, "10"});
  EXPECT_EQ(open(), "011");
  AppUtil::EmitEvent(NetApi::EVENT_ACH_GET, {"1_0;1_2"});
  EXPECT_EQ(open(), "010");
}

Ref<RankData> SomePlayer(const std::string& rid, const std::string& name) {
  const Ref<RankData> data = engine::Make<RankData>();
  data->rid = rid;
  data->name = name;
  data->icon = "1";
  return data;
}

TEST_F(OnlineWindows, ALeaderboardShowsOnlyItsOwnAnswer) {
  const UIWindow& window = Open("UIRankNet");
  const auto answer = [](int session, const Args& players) {
    AppUtil::EmitEvent(NetApi::EVENT_RANK, {engine::Make<engine::List>(players), 0, session});
  };
  answer(0, Args{SomePlayer("a", "First"), SomePlayer("b", "77150")});
  answer(2, Args{SomePlayer("c", "Late")});
  ASSERT_EQ(ListOf(window).DataCount(), 2);
  const ListCtrlItem& second = *ListOf(window).GetItem(1);
  EXPECT_EQ(second.Get<engine::Label>("name")->Text(),
            "77150");  // a name, not the text of that number

  // Whatever a stranger's record is, it costs one tip.
  for (const char* record : {"", "{", "[]", "7"}) {
    game.tips.clear();
    AppUtil::EmitEvent(NetApi::EVENT_REC_RANK, {"b", record});
    EXPECT_EQ(game.tips.size(), 1U) << record;
    EXPECT_FALSE(App::UI()->IsShowing("UIResultOther")) << record;
  }
  AppUtil::EmitEvent(NetApi::EVENT_REC_RANK,
                     {"b", R"({"dieReason":"fight","dieBy":"<size=900>Me","baby":["<b>"]})"});
  const UIWindow* life = App::UI()->GetWindow("UIResultOther");
  ASSERT_TRUE(life);
  const std::string story = life->Get<engine::Label>("textScore")->Text();
  EXPECT_NE(story.find("‹size=900>Me"), std::string::npos) << story;
  EXPECT_EQ(story.find("<b>"), std::string::npos) << story;
}

TEST_F(OnlineWindows, TheArenaWaitsForTheServerAndPaysOnce) {
  const UIWindow& window = Open("UIPvp");
  const Ref<SPvpGetList> list = engine::Make<SPvpGetList>();
  list->arr.push_back(engine::Make<PvpData>());
  list->arr[0]->rid = "other";
  list->arr[0]->name = "Somebody";
  list->times = 0;
  AppUtil::EmitEvent(NetApi::EVENT_PVP_LIST, {list});
  ListOf(window).GetItem(0)->OnSelect("use");
  EXPECT_EQ(game.tips.back(), GameConfig::Text(3910));
  EXPECT_TRUE(game.questions.empty());

  list->times = 3;
  AppUtil::EmitEvent(NetApi::EVENT_PVP_LIST, {list});
  ListOf(window).GetItem(0)->OnSelect("use");
  ASSERT_EQ(game.questions.size(), 1U);  // his team will stay there
  EXPECT_EQ(game.questions.back().text, GameConfig::Text(3917));

  const Ref<SPvpFightEnd> end = engine::Make<SPvpFightEnd>();
  end->other = "other";
  end->item = "3001-2;nonsense-5;3002--4";
  end->up = 4;
  AppUtil::EmitEvent(NetApi::EVENT_PVP_FIGHT_END, {end});
  EXPECT_EQ(game.Player().things->Count("3001"), 2);
  EXPECT_EQ(game.Player().things->Count("3002"), 0);
}

TEST_F(OnlineWindows, BoardsCloseWhenAnotherDeviceLogsIn) {
  for (const char* name : {"UIPvp", "UIRankNet"}) {
    const UIWindow& window = Open(name);
    App::Data()->token.clear();
    AppUtil::EmitEvent(NetApi::EVENT_LOGIN, {false});
    EXPECT_FALSE(window.IsShowing()) << name;
  }
}

}  // namespace
