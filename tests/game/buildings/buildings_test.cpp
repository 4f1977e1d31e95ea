// Buildings in the place that the player leads.
#include <gtest/gtest.h>

#include <set>

#include "game/buildings/construction.h"
#include "game/buildings/house.h"
#include "game/buildings/place_shop.h"
#include "game/buildings/study_hall.h"
#include "game/buildings/training_ground.h"
#include "game/buildings/workshop.h"
#include "game/deeds/player_acts.h"
#include "game/log/event_log.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_self.h"
#include "game/places/place_studies.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/shop_goods.h"
#include "game/things/skill_record.h"
#include "game/things/thing_factory.h"
#include "tests/support/test_game.h"

namespace {

// A place that owns its buildings as things, with the player as its leader. Its money, things and
// mind hang on the role behind the place, so self is what the buildings draw on, and the tests set
// budgets there and call OnRound directly.
struct BuildingsTest : testing::Test {
  TestGame game;
  // The entry 5001-100000 is the money of the place, the starting sum that later balances are
  // worked out from.
  Place& place = game.AddPlace(
      R"({"type":1,"people":100000,"item":"9002;9003;9004;9005;9007;5001-100000","skill":"1001"})");
  Role& self = place.self->GetRole();

  // Buildings work only where the player leads. Without this, OnRound would change nothing and
  // most tests would fail.
  BuildingsTest() { place.members->Add(game.Player(), PlaceMemberType::Leader); }

  // Returns the first building whose type fits. Having none is a mistake in the setup, so it
  // throws, and the test framework reports that as a failure.
  template <class T>
  T& Get() {
    for (Building* building : place.self->Buildings()) {
      if (T* found = dynamic_cast<T*>(building)) return *found;
    }
    throw std::logic_error("it hasn't got one");
  }
  // Looks the skill up anew on each call. The cast to a reference throws if the thing is of
  // another type.
  SkillRecord& Skill() { return dynamic_cast<SkillRecord&>(*self.things->Find("1001")); }
};

}  // namespace

// With room for 10 more, a fund of 1000 fills the house to the brim and no further, and is paid in
// full: 100000 - 1000 = 99000.
TEST_F(BuildingsTest, AHouseTakesInPeopleUpToItsRoom) {
  House& house = Get<House>();
  place.people->SetCount(house.TotalN() - 10);
  house.SetFund(1000);
  house.OnRound();
  EXPECT_EQ(place.people->Count(), house.TotalN());
  EXPECT_EQ(self.money->Count(), 99000);
  house.OnRound();  // full: nobody comes, nothing is paid
  EXPECT_EQ(self.money->Count(), 99000);

  place.people->SetCount(house.TotalN() - 10);
  // One more than the 99000 left. A fund that can't be paid brings nobody, rather than as many as
  // the money would allow.
  house.SetFund(99001);  // more than there is
  house.OnRound();
  EXPECT_EQ(place.people->Count(), house.TotalN() - 10);
}

TEST_F(BuildingsTest, TooFewHousesAndLowPayDrivePeopleOut) {
  self.SetAttr("atk", 1000);
  House& house = Get<House>();
  // A thousand more than the houses hold. About a tenth of all the people leave, and the bounds
  // accept 8 to 12 per cent, with one person of slack for rounding.
  const int32_t people = house.TotalN() + 1000;
  place.people->SetCount(people);
  house.OnRound();
  EXPECT_LE(place.people->Count(), people * 0.92 + 1);
  EXPECT_GE(place.people->Count(), people * 0.88 - 1);

  EXPECT_EQ(house.LeaveCountNow(), 0);
  EXPECT_GE(house.LeaveCount(0), 0);

  // Exactly full, so from here on only the pay can drive anybody out.
  place.people->SetCount(house.TotalN());
  house.SetRate(house.Rate() * 2);
  house.OnRound();
  EXPECT_EQ(place.people->Count(), house.TotalN());
  // The rate was doubled just before, so a quarter of it is half of what it was at first.
  house.SetRate(house.Rate() / 4);
  const int32_t leaving = house.LeaveCountNow();
  EXPECT_GT(leaving, 10);
  house.OnRound();
  // The forecast needn't be exact: if it says 100, between 50 and 150 may really go.
  EXPECT_NEAR(house.TotalN() - place.people->Count(), leaving, 0.5 * leaving);
}

// Covers both ways of not leading: nobody leads, or somebody else does. The house has a fund and
// plenty of room, so it would grow if it worked.
TEST_F(BuildingsTest, RestWhereThePlayerDoesNotLead) {
  House& house = Get<House>();
  house.SetFund(1000);
  place.people->SetCount(50);
  // The cast gives both entries the same pointer type, which the list needs. The list is built
  // before the first pass, so the worker is already a member while nobody leads.
  for (PlaceMember* head : {static_cast<PlaceMember*>(nullptr),
                            &place.members->Add(game.AddRole(), PlaceMemberType::Worker)}) {
    place.members->SetLeader(head);
    house.OnRound();
    EXPECT_EQ(place.people->Count(), 50);
  }
}

// People, money and mind are set so high that only the studies hold the skill back. With nothing
// found out it stays at level 0, however much is spent.
TEST_F(BuildingsTest, PeopleTrainUpToWhatHasBeenFoundOut) {
  TrainingGround& ground = Get<TrainingGround>();
  ground.SetParam1(Skill().Key());
  Skill().SetEquipped(true);  // as the window does
  ground.SetPeople(100);
  ground.SetMoney(2000000000);
  self.money->SetCount(2000000000);
  self.mind->SetTotal(1000000000);
  ground.OnRound();
  EXPECT_EQ(Skill().Level(), 0);

  // Only whole levels can be trained: 4.6 lets the skill reach 4 with no progress beyond it.
  place.studies->SetProgress("1001", 4.6f);
  ground.OnRound();
  game.Frames(2);
  const std::string log = EventLog::Instance()->Text();
  EXPECT_NE(log.find("level 4.000,"), log.npos) << log;
  EXPECT_EQ(log.find("power +0"), log.npos) << log;
  EXPECT_EQ(Skill().Level(), 4);
  EXPECT_EQ(Skill().Progress(), 0);
  EXPECT_EQ(Skill().Star(), 1);
  EXPECT_LT(self.money->Count(), 2000000000);
  EXPECT_LT(self.mind->Total(), 1000000000);
}

// Ten people want to train, but there are only 4 of the weapon given as the second parameter.
TEST_F(BuildingsTest, NoMoreTrainThanThereAreWeapons) {
  // Puts the number right before a known word. The space searched for in front of the 4 keeps 14
  // from passing for it.
  game.AddRow("lang", "3741", R"({"10":"{0} practised","args":4})");
  self.things->AddList("1005;2104-4");
  TrainingGround& ground = Get<TrainingGround>();
  ground.SetParam1(self.things->Find("1005")->Key());
  ground.SetParam2("2104");
  ground.SetPeople(10);
  ground.SetMoney(1000000);
  self.money->SetCount(1000000);
  self.mind->SetTotal(1000000);
  place.studies->SetProgress("1005", 1);
  ground.OnRound();
  game.Frames(1);
  const std::string log = EventLog::Instance()->Text();
  EXPECT_NE(log.find(" 4 practised"), log.npos) << log;
}

// The row sets the wait to 3 rounds. In the round of the start the ground is still free, after
// rounds 1 to 3 it is bound, and after the fourth it is free again.
TEST_F(BuildingsTest, AGroundTakesAnotherSkillAfterSomeRounds) {
  game.AddRow("global", "201", R"({"value":3})");
  game.PlayRound();
  TrainingGround& ground = Get<TrainingGround>();
  ground.MarkStart();
  EXPECT_TRUE(ground.IsReady());  // he can still change his mind
  for (int round = 0; round < 3; ++round) {
    game.PlayRound();
    EXPECT_FALSE(ground.IsReady());
  }
  game.PlayRound();
  EXPECT_TRUE(ground.IsReady());
}

// Takes the obstacles away one by one: first the hall has no money, then the student has no mind
// left. Only when both are there, and the place has mind too, does the study move.
TEST_F(BuildingsTest, AStudentFindsOutMoreWithinTheBudget) {
  StudyHall& hall = Get<StudyHall>();
  Role& student = game.AddRole(R"({"iq":0})");
  student.mind->SetTotal(100000000);
  hall.SetParam1(Skill().Key());
  hall.SetParam2(student.tid);
  hall.SetMind(1000000);
  hall.OnRound();
  EXPECT_EQ(place.studies->Progress("1001"), 0);  // no money, no progress

  hall.SetMoney(50000);
  student.mind->SetTotal(0);
  hall.OnRound();
  EXPECT_EQ(place.studies->Progress("1001"), 0);  // who is tired finds out nothing
  student.mind->SetTotal(100000000);
  self.mind->SetTotal(100000000);
  hall.OnRound();
  const float reached = place.studies->Progress("1001");
  EXPECT_GT(reached, 0);
  EXPECT_LT(reached, 1);
  // 100000 less the budget of 50000. The budget itself isn't used up; it stands for the next round
  // as well.
  EXPECT_EQ(self.money->Count(), 50000);
  EXPECT_EQ(hall.Money(), 50000);
  EXPECT_LT(self.mind->Total(), 100000000);

  // The place can't cover the budget of 50000, so the round is skipped altogether instead of
  // making a little progress.
  self.money->SetCount(10);  // less than may be spent
  hall.OnRound();
  EXPECT_EQ(place.studies->Progress("1001"), reached);
}

// One piece takes two of 3001, so 7 are enough for 3 pieces and leave 1 over. Of the 5 ordered, 2
// stay on the list for later.
TEST_F(BuildingsTest, AWorkshopMakesWhatTheStockAllows) {
  game.AddRow("thing", "3991",
              R"({"type":3,"param0":4,"param1":"3001-2;5005-1","param2":"3002-1","price":1})");
  Workshop& workshop = Get<Workshop>();
  self.things->Add("3991");
  self.things->Add("3001", 7);
  self.mind->SetTotal(1000000);
  workshop.SetOrders(ParseCountList("3991-5"));
  workshop.OnRound();
  EXPECT_EQ(self.things->Count("3002"), 0);  // nobody works there

  workshop.SetPeople(10);
  workshop.OnRound();
  EXPECT_EQ(self.things->Count("3002"), 3);
  EXPECT_EQ(self.things->Count("3001"), 1);
  EXPECT_EQ(workshop.OrderOf("3991"), 2);
}

// The recipe gives back the 3001 it takes, so the stock never runs out and mind is the only limit.
TEST_F(BuildingsTest, AWorkshopMakesNoMoreThanItsPeopleCan) {
  constexpr const char* kRecipe =
      R"({"type":3,"param0":4,"param1":"3001-1;5005-1","param2":"3001-1"})";
  game.AddRow("thing", "3991", kRecipe);
  game.AddRow("thing", "3992", kRecipe);
  Workshop& workshop = Get<Workshop>();
  self.things->AddList("3991;3992;3001");
  workshop.SetPeople(1);
  workshop.SetOrders(ParseCountList("3991-1;3992-1"));
  // Raises the mind by one until the first order is just done. At that point the second must still
  // be waiting. The bound of 1000 ends the loop if nothing ever gets made.
  for (int32_t mind = 1; mind < 1000 && workshop.OrderOf("3991") > 0; ++mind) {
    self.mind->SetTotal(mind);
    workshop.OnRound();
  }
  EXPECT_EQ(workshop.OrderOf("3991"), 0);
  EXPECT_EQ(workshop.OrderOf("3992"), 1);               // what is enough for one isn't for two
  EXPECT_EQ(place.members->FindLeader()->Contri(), 0);  // the soup is worth what it took
}

TEST_F(BuildingsTest, AShopOffersEachThingOnceAndForSomeRounds) {
  PlaceShop& shop = Get<PlaceShop>();
  // A set drops repeated ids, so its size equals the room only if the shop is full and offers
  // nothing twice.
  const auto ids = [&shop] {
    std::set<std::string> ids;
    for (const Ref<ShopGoods>& goods : shop.Goods()) ids.insert(goods->id);
    return ids;
  };
  const size_t room = shop.TotalN();
  EXPECT_EQ(ids().size(), room);
  const std::string stored = shop.Param1();

  const Ref<ShopGoods> first = shop.Goods().front();
  shop.RemoveGoods(*first);
  EXPECT_EQ(shop.Goods().size(), room - 1);
  // With no refreshes left, the next round has to fill the gap and set a new count.
  shop.SetRefreshesLeft(0);
  shop.OnRound();
  EXPECT_EQ(ids().size(), room);
  EXPECT_GT(shop.RefreshesLeft(), 0);

  const Ref<ShopGoods> oldest = shop.Goods().front();
  // The first offer is the oldest, and max is the number of rounds it stays. It must still be
  // there before the last of them and be gone after it.
  for (int rounds = oldest->max; rounds > 0; --rounds) {
    EXPECT_EQ(shop.Goods().front(), oldest);
    shop.OnRound();
  }
  EXPECT_NE(shop.Goods().front(), oldest);
  for (int round = 0; round < 50; ++round) {
    shop.OnRound();
    EXPECT_EQ(ids().size(), room);
  }
  EXPECT_NE(shop.Param1(), stored);
}

// Offers are parted by spaces and their fields by semicolons, with the id first. No row exists for
// 3999, so it is dropped while the offer behind it is kept.
TEST_F(BuildingsTest, AShopForgetsWhatNoTableKnows) {
  const Ref<Thing> counter = ThingFactory::Create("9007");
  counter->SetParam1("3999;0;5;3;1 3001;0;5;3;1");
  const auto& goods = dynamic_cast<PlaceShop&>(*counter).Goods();
  ASSERT_EQ(goods.size(), 1u);
  EXPECT_EQ(goods.front()->id, "3001");
}

TEST_F(BuildingsTest, AShopTradesWithinStockAndMoneyAndRemembersTheRest) {
  PlaceShop& shop = Get<PlaceShop>();
  shop.RefreshGoods();
  // An offer of known kind, added at the end, so that the trades don't depend on what the shop has
  // picked for itself.
  shop.AddGoods({"3001"});
  const Ref<ShopGoods> goods = shop.Goods().back();
  const int32_t price = shop.Sample(*goods).Price();
  struct Case {
    ShopGoodsKind kind;
    float ratio;
    int32_t money, owned, asked;
    int32_t traded, moneyLeft;
  };
  // Kinds are named from the shop's side. In the first row 9 are wanted, but price * 3 + 1 pays
  // for 3 and leaves 1. In the last the shop buys the 4 that the place owns, though 9 were asked
  // for.
  for (const Case& c : {Case{ShopGoodsKind::Sell, 1, price * 3 + 1, 0, 99, 3, 1},
                        Case{ShopGoodsKind::Sell, 0, 5, 0, 99, 9, 5},  // it is free
                        Case{ShopGoodsKind::Sell, 1, price - 1, 0, 1, 0, price - 1},
                        Case{ShopGoodsKind::Buy, 1, 0, 4, 99, 4, price * 4}}) {
    goods->kind = c.kind;
    goods->ratio = c.ratio;
    goods->count = 10;
    self.money->SetCount(c.money);
    self.things->Remove("3001", self.things->Count("3001"));
    if (c.owned > 0) self.things->Add("3001", c.owned);

    // Stays one below the stock of 10, because an offer that is sold out leaves the shop, and the
    // next row still needs it.
    shop.Trade(*goods, std::min(c.asked, 9));

    EXPECT_EQ(goods->count, 10 - c.traded);
    EXPECT_EQ(self.money->Count(), c.moneyLeft);
    EXPECT_EQ(self.things->Count("3001"), c.kind == ShopGoodsKind::Buy ? 0 : c.traded);
  }
  // The trades must reach the saved text as well. The offer was added last, so its entry stands at
  // the end.
  EXPECT_TRUE(shop.Param1().ends_with(goods->ToText()));

  goods->kind = ShopGoodsKind::Sell;
  goods->ratio = 0;
  const size_t offers = shop.Goods().size();
  // The last row left 6 of 10. Taking them all, for nothing, removes the offer from the shop.
  shop.Trade(*goods, goods->count);
  EXPECT_EQ(shop.Goods().size(), offers - 1);
}

// The goods are paid for with the place's money, so the trade must not count as a contribution of
// its leader.
TEST_F(BuildingsTest, AShopGivesItsHeadNoMeritForWhatThePlacePays) {
  PlaceShop& shop = Get<PlaceShop>();
  shop.AddGoods({"3001"});
  const Ref<ShopGoods> goods = shop.Goods().back();
  goods->kind = ShopGoodsKind::Sell;
  goods->ratio = 1;
  shop.Trade(*goods, 1);
  EXPECT_EQ(place.members->FindLeader()->Contri(), 0);
}

TEST_F(BuildingsTest, ANewOneNeedsLandAndMayBeOneTooMany) {
  Place& village = game.AddPlace(R"({"land":4,"item":"9007"})");  // takes 2
  EXPECT_TRUE(BuildingPlan("9003").FitsInto(village));            // 2 more
  EXPECT_FALSE(BuildingPlan("9005").FitsInto(village));           // 6
  // The number after the dash is the total wanted, not how many to add. One shop already stands,
  // so a plan for 1 would change nothing and isn't allowed.
  EXPECT_FALSE(BuildingPlan("9007-1").IsAllowedIn(village));
  const int32_t offers = village.self->Buildings().front()->TotalN();
  // Brings the total to 2. Both become one building with a count of 2, which has twice the offers
  // and now fills all 4 of the land.
  BuildingPlan("9007-2").Build(village);
  EXPECT_EQ(village.self->Buildings().size(), 1u);  // they are looked after together
  EXPECT_EQ(village.self->Buildings().front()->Count(), 2);
  EXPECT_EQ(village.self->Buildings().front()->TotalN(), 2 * offers);
  EXPECT_FALSE(BuildingPlan("9007-2").IsAllowedIn(village));
  EXPECT_TRUE(BuildingPlan("9007-0").IsAllowedIn(village));
  EXPECT_FALSE(BuildingPlan("9007").FitsInto(village));
}

// Two things end the invitations, each tested alone: the player's money, and then the room in the
// hall.
TEST_F(BuildingsTest, GuestsComeWhileThereIsRoomAndMoney) {
  Building& hall = dynamic_cast<Building&>(*self.things->Add("9001"));
  const int32_t room = hall.TotalN() - place.members->Count();
  Role& player = game.Player();
  RoleList guests;
  for (int i = 0; i < room + 2; ++i) {
    Role& guest = game.AddRole(R"({"level":5})");
    // The guests like him as much as they can, so that none stays away for want of feeling.
    Relations().Get(guest, player).SetFeel(Feelings::Max());
    guests.push_back(&guest);
  }
  const int32_t fee = PlayerActs::DoorFee(guests.front()->Power());
  ASSERT_GT(fee, 0);

  // Enough for two fees and a half: two guests come in, and what remains is less than a third fee.
  player.money->SetCount(fee * 2 + fee / 2);
  EXPECT_EQ(PlayerActs::InviteGuests(place, hall, guests, false).size(), 2u);
  EXPECT_GE(player.money->Count(), 0);
  EXPECT_LT(player.money->Count(), fee);

  player.money->SetCount(fee * 100);
  // The two who came are taken off the list. That leaves as many guests as there was room at
  // first, but only room - 2 places, so the hall fills up and two stay outside.
  guests.erase(guests.begin(), guests.begin() + 2);
  EXPECT_EQ(std::ssize(PlayerActs::InviteGuests(place, hall, guests, false)), room - 2);
  EXPECT_EQ(place.members->Count(), hall.TotalN());
}
