// Windows whose answers come from elsewhere: a network of adverts, the server, a market's owner.
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "engine/ui/label.h"
#include "engine/ui/toggle.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/storage/crypto_util.h"
#include "framework/storage/data_system.h"
#include "game/battle/battle_system.h"
#include "game/deeds/trade.h"
#include "game/goals/achieve_system.h"
#include "game/goals/inherit_system.h"
#include "game/online/deliveries.h"
#include "game/online/net_api.h"
#include "game/online/net_data.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/things/shop_goods.h"
#include "game/things/thing_factory.h"
#include "platform/sdk_system.h"
#include "tests/support/game_windows.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_give.h"

namespace {

class OnlineWindows : public GameWindows {
 protected:
  static ListCtrl& ListOf(const UIWindow& window) { return *window.Get<ListCtrl>("list"); }
};

// Each case gives the events that the network tells, what the player does in the window, and the
// one answer that must come out. The answers are gathered in a vector, so an advert that ends
// twice fails just as one that never ends.
TEST_F(OnlineWindows, AnAdvertEndsOnce) {
  struct Case {
    std::vector<AdEvent> told;
    bool watched;
    void (*act)(UIDialog& advert) = [](UIDialog&) {};
  };
  // What comes first decides. A reward followed by closing gives a single true, while a reward
  // that arrives after closing changes nothing, and the answer stays a single false.
  for (const Case& c : {Case{{AdEvent::Rewarded, AdEvent::Closed}, true},
                        Case{{AdEvent::Loaded, AdEvent::Closed, AdEvent::Rewarded}, false},
                        Case{{AdEvent::Rewarded, AdEvent::Rewarded}, true},
                        Case{{}, false, [](UIDialog& advert) { advert.OnBtnNegative(); }},
                        Case{{}, false, [](UIDialog& advert) { advert.Hide(); }},
                        Case{{}, true, [](UIDialog& advert) {  // one of our own
                               // Our own advert has no network to report its end, so time has to
                               // pass instead: 70 frames of 0.1 seconds are 7 seconds.
                               advert.OnBtnPositive();
                               engine::MainLoop::RunFrames(70, 0.1f);
                             }}}) {
    std::vector<bool> ends;
    Screen::OfferAdvert(4421, [&ends](bool watched) { ends.push_back(watched); });
    c.act(dynamic_cast<UIDialog&>(Open("UIShowAds")));
    for (const AdEvent event : c.told) {
      AppUtil::EmitEvent(SDKSystem::eAdsEvent, {AdKind::Video, event, 0, ""});
    }
    EXPECT_EQ(ends, std::vector{c.watched});
    EXPECT_FALSE(App::UI()->IsShowing("UIShowAds"));
  }
}

// The game shows some unasked.
TEST_F(OnlineWindows, AnAdvertPaysWhoeverAskedForItOnce) {
  // Fixes the reward at 1000 of 5001, which is the gain in money that end() measures.
  game.AddRow("global", "155", R"({"value":"5001-1000"})");
  ListCtrlItem& offer = *Open("UIGame", "1").Get<ListCtrlItem>("adsInter");
  game.Frames(2);
  offer.Owner()->SetActive(true);  // as with a network that has one
  const int32_t ofTheDay = App::Data()->GetAdsTimesDay("0", 0);
  // Tells the game that an advert has closed and returns how much the purse grew by it.
  const auto end = [this] {
    const int32_t before = game.Player().money->Count();
    AppUtil::EmitEvent("ads_closed", {AdKind::Inter});
    return game.Player().money->Count() - before;
  };
  // Nobody has pressed the offer yet, so this is one that the game showed unasked, and it pays
  // nothing.
  EXPECT_EQ(end(), 0);
  offer.OnSelect("use");
  EXPECT_EQ(end(), 1000);
  // The request was used up by the first closing, so a second closing pays nothing.
  EXPECT_EQ(end(), 0);
  // Of the four closings only the paid one counts against the day's number.
  EXPECT_EQ(App::Data()->GetAdsTimesDay("0", 0), ofTheDay - 1);
  offer.OnSelect("use");  // too soon
  EXPECT_EQ(end(), 0);
}

TEST_F(OnlineWindows, AMarketSellsNoMoreThanThePurseAllows) {
  RoleStock& money = *game.Player().money;
  money.SetCount(2);
  const Ref<ShopGoods> soup = engine::Make<ShopGoods>();
  soup->id = "3001";
  soup->count = 3;
  int gone = 0;
  // Counts how often the market reports that its goods have run out.
  const EventCallback onGone = [&gone](const Args&) { ++gone; };
  const Ref<engine::List> goods = engine::Make<engine::List>(Args{soup});
  const UIWindow& market = Open(
      "UIMarket", engine::Make<engine::List>(Args{goods, ThingFactory::Create("3451"), onGone}));

  // Buys as many as the dialog allows and returns that number, or 0 when the dialog did not open
  // at all.
  const auto buy = [&market] {
    ListOf(market).GetItem(0)->OnSelect("use");
    auto* dialog = dynamic_cast<UIDialogGive*>(App::UI()->GetWindow("UIDialogGive", true));
    if (!dialog) return 0;
    const int32_t most = dialog->MaxNum();
    dialog->OnBtnMax();
    dialog->OnBtnPositive();
    return most;
  };
  // One soup costs one coin. Three are on offer but the purse holds 2, so the purse sets the limit
  // and one soup stays behind.
  EXPECT_EQ(buy(), 2);
  EXPECT_EQ(money.Count(), 0);
  EXPECT_EQ(soup->count, 1);
  // With an empty purse the dialog is not even shown, and the tip names the coin that is lacking.
  EXPECT_EQ(buy(), 0);
  EXPECT_EQ(game.tips.back(), "You lack 1 coin.");

  money.SetCount(9);
  // Now the goods set the limit: 9 coins would pay for more, but one soup is left. That makes 2 +
  // 1 = 3 soups in the bag and 9 - 1 = 8 coins.
  EXPECT_EQ(buy(), 1);
  EXPECT_EQ(game.Player().things->Count("3001"), 3);
  EXPECT_EQ(money.Count(), 8);
  // The first sale left one soup on offer, so only the last one reports that the goods are gone.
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
  // Both changes are made behind the back of the open market, and a single frame has to bring them
  // into view.
  game.Player().money->SetCount(7);
  game.Player().things->Add("3001", 2);
  engine::MainLoop::RunFrame(0.01f);
  EXPECT_EQ(ListOf(market).GetItem(0)->Get<engine::Label>("held")->Text(), "You have 2");
  EXPECT_EQ(market.Get<engine::Label>("textMoney")->Text(), "7");
}

// The line was cut after the sale: he presses again, and has to log in.
TEST_F(OnlineWindows, WhatTheLoginBringsIsNotBoughtAgain) {
  DataSystem& data = *App::Data();
  // With 0 the login brings nothing, so the purchase must go ahead and goods are awaited. With 10
  // the login brings what the first press had paid for, and the second press must not buy it
  // again.
  for (const int32_t paid : {0, 10}) {
    data.SetDiamond(100);
    data.token = "t";
    const UIWindow& shop = Open("UIShopDiam", 1);
    const auto buy = [&shop] { ListOf(shop).GetItem(2)->OnSelect("use"); };
    buy();
    data.token.clear();
    // Without a token this press cannot buy at once. It leaves a callback that goes on with the
    // purchase after the login.
    buy();
    data.SetDiamond(100 - paid);
    Deliveries::BringSold(paid);
    // The callback is taken out before it is called, so none is left over for the next turn. The 0
    // stands for a login that succeeded.
    std::exchange(GameHelper::loginCallback, {})(0);
    EXPECT_EQ(Deliveries::AwaitsGoods(), paid == 0);
    Deliveries::BringSold(0);
  }
}

TEST_F(OnlineWindows, AStarPaysOnlyOnItsOwnPage) {
  // Counting each entry up to its target earns the stars, so all three buttons start open.
  for (AchieveEntry* entry : Achievements().All(AchieveKind::Self)) {
    Achievements().Count(*entry, entry->Target());
  }
  const UIWindow& window = Open("UIAchieve");
  // Writes the three buttons as digits, 1 for one that can be pressed, so "011" means that only
  // the first is closed.
  const auto open = [&window] {
    std::string numbers;
    for (const char* name : {"btnBonus0", "btnBonus1", "btnBonus2"}) {
      numbers += window.Get<ButtonCtrl>(name)->Interactable() ? '1' : '0';
    }
    return numbers;
  };
  EXPECT_EQ(open(), "111");
  // This answer is about page 2 while page 1 is shown, so the buttons must stay as they are.
  AppUtil::EmitEvent(NetApi::EVENT_ACH_BONUS, {"2", 0, "10"});
  EXPECT_EQ(open(), "111");
  AppUtil::EmitEvent(NetApi::EVENT_ACH_BONUS, {"1", 0, "10"});
  EXPECT_EQ(open(), "011");
  // Each part names a page and a star, so "1_0;1_2" closes the first and the third button of page
  // 1 and leaves the middle one.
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
  // Plays the server's answer, with the session number that tells which request it belongs to.
  const auto answer = [](int session, const Args& players) {
    AppUtil::EmitEvent(NetApi::EVENT_RANK, {engine::Make<engine::List>(players), 0, session});
  };
  answer(0, Args{SomePlayer("a", "First"), SomePlayer("b", "77150")});
  answer(2, Args{SomePlayer("c", "Late")});
  // The answer with session 2 does not belong to this window, so its player is not added to the
  // two from session 0.
  ASSERT_EQ(ListOf(window).DataCount(), 2);
  const ListCtrlItem& second = *ListOf(window).GetItem(1);
  EXPECT_EQ(second.Get<engine::Label>("name")->Text(),
            "77150");  // a name, not the text of that number

  // Whatever a stranger's record is, it costs one tip.
  for (const char* record : {"", "{", "[]", "7"}) {
    // Emptied each time, so that the count below belongs to this record alone.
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
  // The name comes from another player and is shown in a label that reads tags, so its opening
  // bracket is swapped for a similar sign and the text stays plain.
  EXPECT_NE(story.find("‹size=900>Me"), std::string::npos) << story;
  EXPECT_EQ(story.find("<b>"), std::string::npos) << story;
}

TEST_F(OnlineWindows, TheArenaWaitsForTheServerAndPaysOnce) {
  const UIWindow& window = Open("UIPvp");
  const Ref<SPvpGetList> list = engine::Make<SPvpGetList>();
  list->arr.push_back(engine::Make<PvpData>());
  list->arr[0]->rid = "other";
  list->arr[0]->name = "Somebody";
  // With no fights left the press ends in a tip, before the question about the team is reached.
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
  // Only the first of these three can be given. The second names no thing and the third has a
  // count of -4, and neither may disturb the first.
  end->item = "3001-2;nonsense-5;3002--4";
  end->up = 4;
  AppUtil::EmitEvent(NetApi::EVENT_PVP_FIGHT_END, {end});
  EXPECT_EQ(game.Player().things->Count("3001"), 2);
  EXPECT_EQ(game.Player().things->Count("3002"), 0);
}

// The present one, or the one that he has left there.
TEST_F(OnlineWindows, TheArenaTakesTheTeamThatWasChosen) {
  App::Data()->SetShowBattle(true);
  const UIWindow& window = Open("UIPvp");
  const Ref<SPvpGetList> list = engine::Make<SPvpGetList>();
  list->arr.push_back(engine::Make<PvpData>());
  list->arr[0]->rid = "other";
  // The record is taken while the player is at level 1, and he is raised to 9 only afterwards. The
  // level of the fighter thus tells which of the two teams was used.
  list->formation = game->GetPlayerRec(PlayerRecKind::Single);
  game.Player().growth->SetLevel(9);
  const size_t people = AllRoles().All().size();
  for (const bool isPresent : {false, true}) {
    window.Get<engine::Toggle>("toggleUseNewForm")->SetIsOn(isPresent);
    AppUtil::EmitEvent(NetApi::EVENT_PVP_LIST, {list});
    const Ref<SPvpFightStart> start = engine::Make<SPvpFightStart>();
    start->other = "other";
    start->formation = list->formation;
    AppUtil::EmitEvent(NetApi::EVENT_PVP_FIGHT_START, {start});
    ASSERT_GT(AllRoles().All().size(), people);
    // The fighters are added behind the roles that were there before, so the first of them stands
    // at the old count.
    EXPECT_EQ(AllRoles().All()[people]->growth->Level(), isPresent ? 9 : 1);
    // The fight has to be over and its roles gone before the next turn, which looks for its own
    // fighter at the same place.
    Battles().Skip();
    Battles().Close();
    game.Frames(2);
  }
}

TEST_F(OnlineWindows, WhoLacksCoinIsLedToWhatHeHasPutBy) {
  // The price is out of reach in both cases. Having nothing put by is tried first, since the
  // dialog stays open once it is shown.
  for (const int32_t money : {0, 500}) {
    DataSystem::SetMoney(money);
    EXPECT_FALSE(Trade::CanPay(game.Player(), 1'000'000'000));
    EXPECT_EQ(Shows("UIDialogMoney"), money > 0);
  }
}

TEST_F(OnlineWindows, DiamondsBuyNoMoreMoneyThanALifeMayGet) {
  const auto isOffered = [this] {
    const UIWindow& shop = Open("UIShopDiam", 1);
    return CommonUtil::GetChild(ListOf(shop).GetItem(0)->Owner(), "use", true)->IsActive();
  };
  EXPECT_TRUE(isOffered());
  CountList money;
  // Asking for the largest number returns just what still fits, so the import fills the money up
  // to its limit.
  money.Set(kMoneyId, Heirs().MostToAdd(kMoneyId, INT32_MAX));
  Heirs().Import(money);
  EXPECT_FALSE(isOffered());
}

TEST_F(OnlineWindows, ARewardThatHeHasNoRoomForWaits) {
  AchieveEntry& entry = *Achievements().Find("11");
  Achievements().Count(entry, entry.Target());
  const std::string id = entry.BonusItems().At(0).key;
  CountList things;
  // Fills the room for the item that the achievement would give, so that nothing more of it can be
  // taken.
  things.Set(id, Heirs().MostToAdd(id, INT32_MAX));
  Heirs().Import(things);
  ListCtrl& rows = ListOf(Open("UIAchieve", "11"));
  // The row is found by its data, as the place of the entry in the list is not fixed.
  const auto row = std::ranges::find(rows.Data(), Value(&entry));
  rows.GetItem(static_cast<int>(row - rows.Data().begin()))->OnSelect("use");
  EXPECT_TRUE(entry.HasReward());
}

// It ends the life that he leads.
TEST_F(OnlineWindows, AFaceOfTheOtherSexIsAskedAbout) {
  game.AddRole(R"({"place":1,"icon":130})");  // somebody has to wear it
  App::Data()->SetUserIcon("7");
  const UIWindow& window = Open("UIAccountInfo");
  window.Get<engine::Dropdown>("sex")->SetValue(1);
  window.Get<ButtonCtrl>("BtnPositive")->Activate();
  ASSERT_EQ(game.questions.size(), 1u);
  // Until the question is answered nothing may change, so the old face is still there. The new sex
  // shows only after Answer.
  EXPECT_EQ(App::Data()->UserIcon(), "7");
  game.Answer();
  EXPECT_EQ(game->PlayerSex(), 1);
}

TEST_F(OnlineWindows, BoardsCloseWhenAnotherDeviceLogsIn) {
  for (const char* name : {"UIPvp", "UIRankNet"}) {
    const UIWindow& window = Open(name);
    // The token goes first, so that the windows already find the player logged out when the event
    // reaches them.
    App::Data()->token.clear();
    AppUtil::EmitEvent(NetApi::EVENT_LOGIN, {false});
    EXPECT_FALSE(window.IsShowing()) << name;
  }
}

// The server sees a digest. What is kept of the last login is one already.
TEST_F(OnlineWindows, ALoginSendsWhatIsKeptOrWhatWasTyped) {
  App::Data()->SetRid("7");
  App::Data()->SetPwd("digest");
  const UIWindow& window = Open("UILogin", "show");
  // The last password is emptied before each press, so a press that sends nothing can be told from
  // one that sends the same again.
  const auto sent = [&window] {
    NetApi::lastPassword.clear();
    window.Get<ButtonCtrl>("BtnOK")->Activate();
    return NetApi::lastPassword;
  };
  EXPECT_EQ(sent(), "digest");
  window.Get<engine::InputField>("inputPwd")->SetText("lantern");
  // A typed password is hashed before it is sent, while the stored one above went out unchanged,
  // as hashing it twice would give a different digest.
  EXPECT_EQ(sent(), CryptoUtil::Md5Hex("lantern"));
  window.Get<engine::InputField>("inputRid")->SetText("8");
  EXPECT_EQ(sent(), "") << "it is asked about first";
}

TEST_F(OnlineWindows, ALoginGoesByItselfWhereThatIsWished) {
  App::Data()->SetRid("7");
  App::Data()->SetPwd("digest");
  App::Data()->SetAutoLogin(true);
  // Opens and closes the window without pressing a button, so whatever was sent went by itself.
  const auto sent = [this](const char* parameter) {
    NetApi::lastPassword.clear();
    Open("UILogin", parameter).Hide();
    return NetApi::lastPassword;
  };
  EXPECT_EQ(sent("show"), "") << "he wants to see it";
  EXPECT_EQ(sent(""), "digest");
  // The switch has to be remembered after this window, since the next one is opened anew and must
  // send nothing.
  Open("UILogin", "show").Get<engine::Toggle>("toggleAutoLogin")->SetIsOn(false);
  EXPECT_EQ(sent(""), "");
}

TEST_F(OnlineWindows, WhoeverClosesTheLoginGoesOnWithoutOne) {
  // Starts at -1, which is neither success nor refusal, so a callback that is never called fails
  // the test.
  int result = -1;
  GameHelper::loginCallback = IntCallback([&result](int code) { result = code; });
  Open("UILogin").Hide();
  EXPECT_EQ(result, 1);
}

// The first answer may have been lost, with the account in it.
TEST_F(OnlineWindows, WhoTriesAgainForANewAccountKeepsItsPassword) {
  UIWindow& window = Open("UILogin");
  std::vector<std::string> sent;
  // No answer arrives between the two presses, so the second has to repeat the password of the
  // first instead of making a new one.
  for (int i = 0; i < 2; ++i) {
    window.Get<ButtonCtrl>("BtnOK")->Activate();
    sent.push_back(NetApi::lastPassword);
  }
  EXPECT_EQ(sent[0], sent[1]);
}

}  // namespace
