/*
 * Uses items of many kinds and checks who gains, who pays and when the item is gone: gifts, cures,
 * lotteries, slow boxes, plans, riddles, addresses and the market. Many tests call Get, which
 * writes the row of thing 3900 and hands some of it to the player, and then Use it on a role. Some
 * items ask first, and those tests put a hook on Screen to catch the question, or reply with
 * game.Answer. Messages reach the log only after some frames or a round, so these are run before
 * the text is read. Uses() keeps the counts that limit how often something may be done.
 */
#include "game/things/item_thing.h"

#include <gtest/gtest.h>

#include "framework/core/app.h"
#include "framework/storage/data_system.h"
#include "game/core/screen.h"
#include "game/events/game_event_system.h"
#include "game/log/event_log.h"
#include "game/places/place.h"
#include "game/places/place_prison.h"
#include "game/roles/role_body.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/thing_system.h"
#include "game/things/upgradable_thing.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "tests/support/test_game.h"

namespace {

ItemThing& Get(TestGame& game, const std::string& columns, int count = 1) {
  // Calling it again replaces the row, so one test can try several kinds under the same id. The
  // columns need "type":3, or the cast to ItemThing throws. The reference is to what the player
  // holds, so once that may be used up, look the thing up by its id again.
  game.AddRow("thing", "3900", columns);
  return dynamic_cast<ItemThing&>(*game.Player().things->Add("3900", count));
}

}  // namespace

TEST(ItemThing, AGiftHoldsAllOfItsThingsOrOneByWeight) {
  TestGame game;
  RoleThings& things = *game.Player().things;
  Get(game,
      R"({"type":3,"param0":1,"param1":"3405=2;2001=1=1=5.5=1;3406=-1","param2":0,"param3":"0"})");
  // The gift holds minus one of 3406, so there must be some to take from: 3 - 1 = 2.
  things.Add("3406", 3);

  things.Find("3900")->Use(game.Player());
  EXPECT_EQ(things.Count("3405"), 2);
  EXPECT_EQ(things.Count("3406"), 2);
  EXPECT_EQ(things.Count("3900"), 0);
  // In the gift, 5.5 stands for level 5 and half of the next, and the last 1 is the star.
  const auto& blade = dynamic_cast<const UpgradableThing&>(*things.Find("2001"));
  EXPECT_EQ(blade.Level(), 5);
  EXPECT_FLOAT_EQ(blade.Progress(), 0.5f);
  EXPECT_EQ(blade.Star(), 1);

  // With the weights 1 and 3, each use gives one of the two things. The second should come in 3 of
  // 4 cases, 300 out of 400, and a spread of about 9 makes 40 a wide margin.
  Get(game, R"({"type":3,"param0":1,"param1":"3001=1;3002=1","param3":"1;3"})", 400);
  for (int i = 0; i < 400; ++i) things.Find("3900")->Use(game.Player());
  EXPECT_EQ(things.Count("3001") + things.Count("3002"), 400);
  EXPECT_NEAR(things.Count("3002"), 300, 40);
}

TEST(ItemThing, UsedForSomebodyElseItIsStillTheOwnersLoss) {
  TestGame game;
  Role& friendly = game.AddRole();
  // The role may start with some fame, so the gain of 7 is measured from here.
  const int32_t fame = friendly.GetAttr("fame");
  ItemThing& item =
      Get(game, R"({"type":3,"param0":0,"param1":"fame","param2":7,"param4":"money;60"})", 2);

  item.Use(friendly);

  EXPECT_EQ(friendly.GetAttr("fame"), fame + 7);
  EXPECT_EQ(friendly.money->Count(), 60);
  // Fame and money went to the friend, but the item came out of the player's two.
  EXPECT_EQ(game.Player().things->Count("3900"), 1);
}

TEST(ItemThing, ACureHelpsWhomItIsUsedFor) {
  TestGame game;
  Role &player = game.Player(), &companion = game.AddRole();
  game.AddForce(player);
  // Both are ill, so that a cure which went to the user instead of the companion would show.
  for (Role* role : {&player, &companion}) role->things->Add("6201");
  player.things->Add("3051")->Use(companion);
  EXPECT_EQ(companion.things->Count("6201"), 0);
  EXPECT_EQ(player.things->Count("6201"), 1);
  EXPECT_EQ(player.things->Count("3051"), 0);
  game.Frames(1);
  // An answer may bring up another question, so a frame is run after each until none is left.
  for (; !game.questions.empty(); game.Frames(1)) game.Answer();
  const std::string own = EventLog::Instance()->Text(false);  // whomever the companion serves
  EXPECT_NE(own.find("Cured"), own.npos) << own;
}

TEST(ItemThing, SeveralOfAKindAreToldAsOneSum) {
  TestGame game;
  game.Player().things->Add("3001", 3);
  game.Player().body->SetHpMax(5000);
  // Far enough below the maximum that all three drinks count in full: 3 * 100 = 300.
  game.Player().body->SetHp(1000);
  {
    // While this object lives, the uses are gathered; the log gets one line for them after the
    // block has ended.
    const ItemThing::Sum sum;
    for (int i = 0; i < 3; ++i) game.Player().things->Find("3001")->Use(game.Player());
  }
  game.Frames(2);
  const std::string log = EventLog::Instance()->Text();
  EXPECT_NE(log.find("drank Thin Soup x3. Health +300."), log.npos) << log;
}

TEST(ItemThing, BlanksOfALotteryAreToldOnceAndOnlyWithoutAPrize) {
  // A weight of 0 rules an entry out. "0;1" always draws the second one, which gives 0 coins and
  // is a blank, and "1;0" always draws the 100.
  for (const auto& [weights, isTold] : {std::pair{"0;1", true}, {"1;0", false}}) {
    TestGame game;
    const std::string row = R"({"type":3,"use":1,"param0":1,"param1":"5001=100;5001=0","param3":")";
    game.AddRow("thing", "3203", row + weights + "\"}");
    game.AddRow("lang", "3064", R"({"10":"A blank."})");
    game.Player().things->Add("3203", 2);
    {
      const ItemThing::Sum sum;
      for (int i = 0; i < 2; ++i) game.Player().things->Find("3203")->Use(game.Player());
    }
    game.Frames(2);
    const std::string log = EventLog::Instance()->Text(), blank = "A blank.";
    const size_t told = log.find(blank);
    EXPECT_EQ(told != log.npos, isTold) << log;
    // If the text wasn't found, told is npos and adding 1 wraps round to 0, so the search simply
    // starts at the beginning and again finds nothing.
    EXPECT_EQ(log.find(blank, told + 1), log.npos) << log;
  }
}

TEST(ItemThing, WhatOpensSlowlyAdvancesOnceARoundAndCostsMoney) {
  TestGame game;
  RoleThings& things = *game.Player().things;
  game.Player().money->SetCount(250);
  // The Ref keeps the box alive after the last use has taken it from the player, and its progress
  // can be read throughout.
  const Ref<ItemThing> box(&Get(
      game,
      R"({"type":3,"unique":1,"use":1,"param0":2,"param1":"3405=1","param3":"0","param4":"0.3;0","param5":"100","param6":0})"));
  box->Use(game.Player());
  box->Use(game.Player());  // not twice in a round
  // One step of 0.3 for 100 coins, 250 - 100 = 150. The second use in the same round neither
  // advances nor costs.
  EXPECT_FLOAT_EQ(box->Progress(), 0.3f);
  EXPECT_EQ(game.Player().money->Count(), 150);

  // 150 pays for a step to 0.6, 50 is too little and changes nothing, and 100 pays for the step to
  // 0.9. The box is still shut then, and the next paid step takes it past 1.
  for (const int money : {150, 50, 100}) {  // then there isn't enough, then there is again
    game.Player().money->SetCount(money);
    // Stands in for playing a round: with this value the box no longer counts as used in the
    // present one.
    box->SetParam1("-5");  // the next round
    box->Use(game.Player());
  }
  EXPECT_FLOAT_EQ(box->Progress(), 0.9f);
  EXPECT_EQ(things.Count("3405"), 0);

  game.Player().money->SetCount(100);
  box->SetParam1("-5");
  box->Use(game.Player());
  EXPECT_EQ(things.Count("3405"), 1);
  EXPECT_EQ(things.OfId("3900").size(), 0u);
}

TEST(ItemThing, WhatReadsAsDoneIsOpen) {
  TestGame game;
  // One use brings the progress to 0.9996, which would show as 100 percent when rounded. The box
  // opens though it is short of 1.
  Get(game,
      R"({"type":3,"unique":1,"use":1,"param0":2,"param1":"3405=1","param3":"0","param4":"0.9996;0","param5":"0","param6":0})")
      .Use(game.Player());
  EXPECT_EQ(game.Player().things->Count("3405"), 1);
}

TEST(ItemThing, APlanCanBeMadeAsOftenAsItsRarestPartAllows) {
  TestGame game;
  ItemThing& plan = Get(game, R"({"type":3,"param0":4,"param1":"3405-2;3001;5005-1;3002-0"})");
  EXPECT_EQ(plan.CountCraftable(), 0);
  game.Player().things->Add("3405", 5);
  game.Player().things->Add("3001", 9);
  // Five of 3405 at two each are enough for 2, with one left over, while nine of 3001 at one each
  // would do for 9. The smallest number decides. 3002 is asked for zero times and so sets no
  // limit.
  EXPECT_EQ(plan.CountCraftable(), 2);
}

TEST(ItemThing, ARecipeSaysWhatItMakes) {
  TestGame game;
  const Thing& recipe = *game.Player().things->Add("3102");
  EXPECT_NE(recipe.ConfigDesc().find(": Thin Soup x30."), std::string::npos);
}

TEST(ItemThing, ARiddleIsAnsweredOnceAndGoneEitherWay) {
  TestGame game;
  game.AddRow("event", "901", R"({"var":"add1=eggs"})");
  Get(game, R"({"type":3,"unique":1,"param0":3,"param1":6,"param2":"egg","param3":"901"})");
  std::vector<Screen::TextQuestion> asked;
  // The questions are copied, so that their callbacks can be run later, when the test wants the
  // answer to arrive.
  Screen::hooks.askText = [&](const Screen::TextQuestion& question) { asked.push_back(question); };

  const Ref<Thing> riddle = game.Player().things->Find("3900");
  riddle->Use(game.Player());
  riddle->Use(game.Player());
  // The second use came while the first question was still open and asked nothing new.
  ASSERT_EQ(asked.size(), 1u);
  EXPECT_TRUE(game.Player().things->Find("3900"));
  asked[0].onText("stone");
  // The wrong answer costs the riddle too, but the event behind it isn't run and the variable
  // stays at 0.
  EXPECT_FALSE(game.Player().things->Find("3900"));
  EXPECT_EQ(Events().Var("eggs"), 0);

  game.Player().things->Add("3900")->Use(game.Player());
  asked.back().onText("egg");
  EXPECT_FALSE(game.Player().things->Find("3900"));
  EXPECT_EQ(Events().Var("eggs"), 1);
  // The hook holds a reference to the local list, so it must go before that list does.
  Screen::hooks = {};
}

TEST(ItemThing, AnAddressIsKeptWhenNobodyIsLeftToComeOver) {
  TestGame game;
  game.AddForce(game.Player());
  Role& target = game.AddRole();
  game.AddPlace().prison->Add(target);
  Get(game, R"({"type":3,"param0":3,"param1":9,"param2":")" + target.tid + "\"}", 2)
      .Use(game.Player());
  // The first use gets the target out of prison and takes one of the two items.
  EXPECT_FALSE(target.location->IsInPrison());
  EXPECT_EQ(game.Player().things->Count("3900"), 1);
  game.Player().things->Find("3900")->Use(game.Player());
  // The target has already come over, so the second use takes no item and isn't counted either.
  EXPECT_EQ(game.Player().things->Count("3900"), 1);
  EXPECT_EQ(Uses().Count("own_role"), 1);
}

TEST(ItemThing, WhoServesALordIsAskedBeforeHeWinsAHouseForHim) {
  TestGame game;
  Role& lord = game.AddRole();
  Role& other = game.AddRole();
  Force& his = game.AddForce(lord);
  Force& theirs = game.AddForce(other);
  Place& place = game.AddPlace();
  theirs.places->Join(place);
  his.members->Join(game.Player(), true);
  const std::string keys = R"({"type":3,"param0":3,"param1":10,"param2":")" + other.tid + "\"}";
  std::vector<Screen::Question> asked;
  Screen::hooks.ask = [&](const Screen::Question& question) { asked.push_back(question); };

  Get(game, keys).Use(game.Player());
  ASSERT_EQ(asked.size(), 1u);
  // There is a way to decline, and until the answer comes nothing has changed: the place is still
  // theirs and the item is still there.
  EXPECT_TRUE(asked[0].no);
  EXPECT_EQ(Force::Of(place), &theirs);
  EXPECT_EQ(game.Player().things->Count("3900"), 1);
  asked[0].onYes();
  EXPECT_EQ(Force::Of(place), &his);
  EXPECT_EQ(game.Player().things->Count("3900"), 0);

  Get(game, keys).Use(game.Player());  // nobody is left to come
  // The same row with the same target, but he has already come over, so the new item isn't used
  // up.
  EXPECT_EQ(game.Player().things->Count("3900"), 1);
  Screen::hooks = {};
}

TEST(ItemThing, TenPeopleCanBeBroughtOverInTheFirstRounds) {
  TestGame game;
  Role& target = game.AddRole();
  Get(game, R"({"type":3,"param0":3,"param1":9,"param2":")" + target.tid + "\"}", 1);
  game.Player().things->Add("3431", 2);
  // Two below the limit of 10. The first use makes it 9 and leaves the 3431 alone, and the second
  // makes it 10, at which the player loses both of them.
  Uses().SetCount("own_role", 8);

  game.Player().things->Find("3900")->Use(game.Player());
  EXPECT_EQ(target.team->GetLeader().tid, kPlayerId);
  EXPECT_EQ(game.Player().things->Count("3431"), 2);
  // The first use took the only one.
  game.Player().things->Add("3900", 1);
  game.Player().things->Find("3900")->Use(game.Player());
  EXPECT_EQ(Uses().Count("own_role"), 10);
  EXPECT_EQ(game.Player().things->Count("3431"), 0);  // no more than that
  EXPECT_EQ(game.Player().things->Count("3900"), 0);
}

TEST(ItemThing, WhatIsForTheFirstRoundsIsToldOfBeforeItIsGone) {
  TestGame game;
  game.Player().things->Add("3431", 2);
  // Each call plays a round before it looks, so the order of the checks below is the calendar:
  // three rounds without a word, the warning in the fourth, and the loss in the fifth.
  const auto told = [&game](const char* text) {
    game.PlayRound();
    return EventLog::Instance()->Text(false).find(text) != std::string::npos;
  };
  for (int round = 1; round < 4; ++round) EXPECT_FALSE(told("use it now")) << round;
  EXPECT_TRUE(told("A Thief's Address x2: use it now"));
  EXPECT_EQ(game.Player().things->Count("3431"), 2);
  EXPECT_TRUE(told("Too late: A Thief's Address x2"));
  EXPECT_EQ(game.Player().things->Count("3431"), 0);
}

TEST(ItemThing, TheMarketKeepsItsOfferUntilThatIsRenewed) {
  TestGame game;
  std::vector<Ref<engine::List>> offers;
  Value take;
  Screen::hooks.show = [&](const std::string& window, const Args& args) {
    // The first argument is the list on offer, and the third is the callback that takes something
    // from it.
    offers.emplace_back(args.at(0).As<engine::List>());
    take = args.at(2);
  };
  game.Player().things->Add("3451", 3);
  const auto open = [&game] { game.Player().things->Find("3451")->Use(game.Player()); };
  open();
  ASSERT_EQ(offers.size(), 1u);
  // Kept as a number, because taking a thing makes the offer smaller.
  const size_t all = offers.back()->items.size();
  ASSERT_GT(all, 1u);
  take.AsCallback()({offers.back()->items[0]});

  // Positions among the answers to the question that comes when the market is opened again.
  constexpr int32_t kRenew = 0, kKeep = 1;
  open();
  game.Answer(kKeep);
  // What was taken stays gone as long as the offer is kept; only renewing it brings back the full
  // number.
  EXPECT_EQ(offers.back()->items.size(), all - 1);
  open();
  game.Answer(kRenew);
  EXPECT_EQ(offers.back()->items.size(), all);
}

TEST(ItemThing, WhatIsForTheAccountIsAddedToIt) {
  TestGame game;
  // The account is reached through static calls and not through the role, so a known start is set:
  // 100 + 5000 = 5100.
  DataSystem::SetMoney(100);
  Get(game, R"({"type":3,"param0":3,"param1":2,"param2":"0","param3":5000})").Use(game.Player());
  Get(game, R"({"type":3,"param0":3,"param1":2,"param2":"1"})").Use(game.Player());
  EXPECT_EQ(DataSystem::Money(), 5100);
  EXPECT_TRUE(App::Data()->UserVip());
}

TEST(ItemThing, WhatLiesInAParcelIsKept) {
  // The weight of 10000 makes the drop certain, and min and max are both 3, so the parcel must
  // hold exactly three.
  TestGame game(TestApp::Tables{
      {"drop", R"({"1":{"mid":"74","sid":"1"}})"},
      {"drop_sub", R"({"1":{"sid":"1","weight":10000,"tid":"3405","min":3,"max":3}})"}});
  Get(game, R"({"type":3,"param0":3,"param1":8,"param2":"74"})").Use(game.Player());
  EXPECT_EQ(game.Player().things->Count("3405"), 3);
  EXPECT_EQ(game.Player().things->Count("3900"), 0);
}

TEST(ThingSystem, CountsWhatThePlayerMayUseOnlySoOften) {
  TestGame game;
  Role& other = game.AddRole();
  ItemThing& item =
      Get(game, R"({"type":3,"use_max":2,"param0":0,"param1":"fame","param2":1,"param4":"0"})", 5);
  other.things->Add("3900", 1);

  // Another role using its own item doesn't count against the player's limit of 2. Using the
  // player's item for that role does, since the owner is what matters.
  other.things->Find("3900")->Use(other);
  item.Use(other);
  EXPECT_TRUE(Uses().CanUse("3900"));
  item.Use(other);
  EXPECT_FALSE(Uses().CanUse("3900"));
  // The count has to come back with the save, or loading would give the uses back.
  game.Reload();
  EXPECT_FALSE(Uses().CanUse("3900"));

  EXPECT_TRUE(Uses().CanFail("x", 3));
  EXPECT_EQ(Uses().AddFail("x"), 1);
  EXPECT_TRUE(Uses().CanFail("x", 3));
  EXPECT_EQ(Uses().AddFail("x"), 2);
  // With a limit of 3, the answer turns to false after the second failure already.
  EXPECT_FALSE(Uses().CanFail("x", 3));
}

TEST(ThingSystem, CountsHowOftenThePlayerWasPoisoned) {
  TestGame game;
  for (Role* role : {&game.Player(), &game.AddRole()}) role->things->Add("6104");
  // Both roles got the poison, but the count went up by one, for the player alone.
  EXPECT_EQ(game->Stat("poison"), 1);
}
