/*
 * Follows coin and food through a force's round: what its places bring in, what wages, meals and
 * plans take out, and what people are told about it. The leader's own money and food are the
 * treasury, so the tests set his stock, call one step of ForceBudget and look at the stock again.
 * Where a forecast exists (RolePay, MealsOf, FoodNeed, the incomes), it is read before the step
 * and the result has to match it. Questions for the player show up in game.questions after a frame
 * has passed.
 */
#include "game/world/force_budget.h"

#include <gtest/gtest.h>

#include "engine/core/text.h"
#include "engine/scene/scene_object.h"
#include "framework/data/game_config.h"
#include "game/deeds/acts.h"
#include "game/log/event_log.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/relations/loyalty.h"
#include "game/roles/role_body.h"
#include "game/roles/role_stock.h"
#include "game/world/force_positions.h"
#include "game/world/force_teams.h"
#include "tests/support/test_game.h"

TEST(ForceBudget, WhoIsTooDearGoesWithoutAndTheOthersArePaid) {
  TestGame game;
  Place& seat = game.AddPlace(R"({"money_speed":100,"money_speed_max":400})");
  Role &leader = game.AddRole(), &officer = game.AddRole(), &plain = game.AddRole();
  Force& force = game.AddForce(leader, R"({"place":"1"})");
  seat.members->Join({&officer, &plain});
  // The position is what makes the officer dearer than the plain member; both are new roles of the
  // same place.
  force.positions->Set(11, officer.tid);
  const int32_t dear = force.budget->RolePay(officer.tid), cheap = force.budget->RolePay(plain.tid);
  ASSERT_GT(dear, cheap);
  ASSERT_GT(force.budget->MoneyIncome(), 0);
  // Income comes in before wages go out, so it is taken off here. With a cheap wage of 50 and an
  // income of 30 the leader starts with 21, has 51 to spend, pays 50 and keeps 1.
  leader.money->SetCount(cheap + 1 - force.budget->MoneyIncome());
  const int32_t officers = Loyalty::Of(officer), plains = Loyalty::Of(plain);

  force.budget->PayWages();
  EXPECT_EQ(leader.money->Count(), 1);
  // Going without costs loyalty, and it must not cost those who were paid anything.
  EXPECT_LT(Loyalty::Of(officer), officers);
  EXPECT_EQ(Loyalty::Of(plain), plains);
}

TEST(ForceBudget, TradeBringsCoinAndFieldsBringFood) {
  TestGame game;
  // Rows 315 and 316 are the factors for coin and food: 100 times 3 makes 300, and 70 times 2
  // makes 140. Setting them here keeps the sums independent of the game's own data.
  game.AddRow("global", "315", R"({"value":3})");
  game.AddRow("global", "316", R"({"value":2})");
  game.AddPlace(R"({"money_speed":100,"money_speed_max":100,"food_speed":70,"food_speed_max":70})");
  const Force& force = game.AddForce(game.AddRole(), R"({"place":"1"})");
  EXPECT_EQ(force.budget->MoneyIncome(), 300);
  EXPECT_EQ(force.budget->FoodIncome(), 140);
}

// The question before somebody comes along names what he will eat.
TEST(ForceBudget, ACompanionEatsWhatWasSaid) {
  TestGame game;
  Role &player = game.Player(), &companion = game.AddRole();
  Force& force = game.AddForce(player);
  companion.body->SetHpMax(40000);
  companion.body->Refill();
  // The quoted figure is taken before he joins and the force's need again afterwards. The two have
  // to agree, or the question would promise something else than the budget takes.
  const int32_t alone = force.budget->FoodNeed(), said = ForceBudget::MealsOf(companion);
  Acts::AddTeamMember(player, companion);
  EXPECT_EQ(force.budget->FoodNeed(), alone + said);
}

// Also on the road, which tires.
TEST(ForceBudget, AnArmyEatsWhatWasForeseen) {
  TestGame game;
  Place& seat = game.AddPlace(R"({"soldier":20000,"food_speed":300,"food_speed_max":400})");
  Role &lord = game.AddRole(), &scout = game.AddRole();
  Force& force = game.AddForce(lord, R"({"place":"1"})");
  seat.members->Join({&lord, &scout});
  for (Role* role : {&lord, &scout}) {
    role->body->SetHpMax(40000);
    role->body->Refill();
  }
  // The scout leads a team, which counts him as being on the road, while the lord stays at his
  // seat.
  force.teams->Add({&scout});
  lord.food->SetCount(100'000);
  ASSERT_GT(force.budget->FoodIncome(), 0);
  // Worked out before FeedArmy runs, since feeding changes the stock. Income is added first and
  // the need of places and people is then taken away.
  const int32_t left = 100'000 + force.budget->FoodIncome() - force.budget->FoodNeed();
  const int32_t morale = scout.body->Morale();

  force.budget->FeedArmy();
  EXPECT_EQ(lord.food->Count(), left);
  // He has had his fill, so his health stays full; his morale drops all the same, because the road
  // itself tires.
  EXPECT_EQ(scout.body->Hp(), 40000);
  EXPECT_LT(scout.body->Morale(), morale);
}

TEST(ForceBudget, ALordHearsWhatHisPlansCost) {
  TestGame game;
  game.AddPlace();
  Force& force = game.AddForce(game.Player(), R"({"place":"1"})");
  game.Player().money->SetCount(1000);
  // The coin is gone at once, 1000 less 600. The log is read only after wages were paid and the
  // lines printed.
  force.budget->PayForPlans(600);
  EXPECT_EQ(game.Player().money->Count(), 400);
  force.budget->PayWages();
  EventLog::Print();
  EXPECT_NE(EventLog::Instance()->Text().find("600 coin"), std::string::npos);
}

TEST(ForceBudget, ThePlayerGetsWhatHisLordPays) {
  TestGame game;
  Place& seat = game.AddPlace();
  Role &leader = game.AddRole(), &player = game.Player();
  Force& force = game.AddForce(leader, R"({"place":"1"})");
  seat.members->Join(player);
  // The place brings in no coin, so the purse holds just one wage. The first payment empties it,
  // and the second finds nothing and must not conjure up money.
  const int32_t pay = force.budget->RolePay(player.tid), before = player.money->Count();
  ASSERT_GT(pay, 0);
  leader.money->SetCount(pay);

  force.budget->PayWages();
  EXPECT_EQ(leader.money->Count(), 0);
  EXPECT_EQ(player.money->Count(), before + pay);
  force.budget->PayWages();
  EXPECT_EQ(player.money->Count(), before + pay);
}

TEST(ForceBudget, TheHungryLoseATenth) {
  TestGame game;
  Place &first = game.AddPlace(R"({"soldier":20000})"),
        &second = game.AddPlace(R"({"soldier":20000})");
  Role& leader = game.AddRole();
  Force& force = game.AddForce(leader, R"({"place":"1;2"})");
  // 20000 soldiers eat 200. The first place is served in full, which leaves at most 50 for the
  // second; that one loses a tenth, 2000 of its 20000.
  leader.food->SetCount(250);  // a hundredth for each soldier: enough for one place

  force.budget->FeedArmy();
  EXPECT_EQ(first.people->Soldier(), 20000);
  EXPECT_EQ(second.people->Soldier(), 18000);
}

TEST(ForceBudget, HungerTellsSoldiersFromHealth) {
  TestGame game;
  // The row is cut down to two of its values, which makes the text easy to search. Placeholder {1}
  // is left out on purpose of the search, {0} being the soldiers and {2} the health.
  game.AddRow("lang", "5315", R"({"10":"{0} men, {2} health"})");
  game.AddPlace(R"({"soldier":20000})");
  Force& force = game.AddForce(game.Player(), R"({"place":"1"})");
  game.Player().food->SetCount(0);
  const int32_t health = game.Player().body->Hp(), morale = game.Player().body->Morale();

  force.budget->FeedArmy();
  // The question is put on the screen by the next frame, not by FeedArmy itself.
  game.Frames(1);
  ASSERT_EQ(game.questions.size(), 1u);
  // A tenth of 20000 men is 2000; the health lost is measured, since it depends on the player's
  // body.
  const std::string told =
      "2000 men, " + std::to_string(health - game.Player().body->Hp()) + " health";
  EXPECT_NE(game.questions[0].text.find(told), std::string::npos) << game.questions[0].text;
  EXPECT_LT(game.Player().body->Morale(), morale);
}

// Who rules is told a round before, too, by what his fields bring.
TEST(ForceBudget, ARulerIsWarnedBeforeHisPeopleGoHungry) {
  TestGame game;
  game.AddPlace(R"({"soldier":20000})");
  Force& force = game.AddForce(game.Player(), R"({"place":"1"})");
  // What has to be in store so that the next round's meals are just covered once the fields have
  // given theirs.
  const int32_t missing = force.budget->FoodNeed() - force.budget->FoodIncome();
  // The exact amount comes first and must raise no question; one less must raise one. In the other
  // order the first question would still be counted in the second pass.
  for (const int32_t left : {missing, missing - 1}) {
    game.Player().food->SetCount(left);
    force.budget->WarnOfHunger();
    game.Frames(1);
    EXPECT_EQ(game.questions.size(), left < missing ? 1u : 0u);
  }
}

TEST(ForceBudget, WhoHasNoPlaceIsWarnedBeforeHeGoesHungry) {
  TestGame game;
  Ref<EventLog> log = engine::SceneObject::Create("log")->Add<EventLog>();
  Force& force = game.AddForce(game.Player());
  RoleBody& body = *game.Player().body;
  const int32_t need = force.budget->FoodNeed(), health = body.Hp();
  // Exactly one meal: the first feeding leaves him well but with nothing in store, the second
  // finds the store empty.
  game.Player().food->SetCount(need);
  // The ASSERT leaves only this lambda, not the test, so the lines after a failed feeding still
  // run.
  const auto feed = [&] {
    force.budget->FeedArmy();
    game.Frames(1);
    ASSERT_EQ(game.questions.size(), 1u);
  };
  const auto told = [&](int32_t textId, const Args& words) {
    using engine::text::WithoutTags;  // the way to the shop is on the page only
    // Both sides lose their tags, since the page adds some of its own and the comparison is about
    // the words.
    const std::string text = WithoutTags(GameConfig::Format(textId, words));
    return WithoutTags(game.questions[0].text).find(text) != std::string::npos;
  };

  feed();
  EXPECT_EQ(body.Hp(), health);
  // He has eaten, so he is told what is left, 0, and what the next meal will need.
  EXPECT_TRUE(told(85504, {0, need}));
  // Takes the first question away, or the second feeding would count two.
  game.Answer();
  feed();
  EXPECT_LT(body.Hp(), health);
  // This time the text names the health he has lost, the need and the empty store.
  EXPECT_TRUE(told(85503, {health - body.Hp(), need, 0}));
  log->Owner()->Destroy();
}
