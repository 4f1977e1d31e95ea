/*
 * Builds small worlds by hand, lets the computer play in them, and checks what it decides for
 * actions, for places and for whole forces. A force's strategy sets the phase and target of its
 * places, a place's own update turns these into commands, and the tests find those in the force's
 * command list; TellOfWar then brings the player the news. Ids count up from 1 in the order of
 * creation, and the roads and the JSON name places by them, so calls to AddPlace can't be
 * reordered freely. The event log is printed before its text is read.
 */
#include "game/ai/place_ai.h"

#include <gtest/gtest.h>

#include <functional>

#include "engine/core/text.h"
#include "framework/data/game_config.h"
#include "game/ai/force_strategy.h"
#include "game/ai/place_action.h"
#include "game/ai/place_ai_plan.h"
#include "game/ai/travel_actions.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/log/event_log.h"
#include "game/places/place_commands.h"
#include "game/places/place_land.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_command.h"
#include "game/roles/role_location.h"
#include "game/roles/role_power.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/world/force_budget.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/force_system.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"
#include "tests/support/roads.h"
#include "tests/support/test_game.h"

using enum PlaceCmdType;

namespace {
// Keeps the order of the plan, so comparing the result checks the sequence of the actions as well
// as which of them are on.
std::vector<PlaceCmdType> ActiveOf(const PlaceAiPlan& plan) {
  std::vector<PlaceCmdType> types;
  for (const Ref<PlaceAction>& action : plan.Actions()) {
    if (action->active) types.push_back(action->type);
  }
  return types;
}
}  // namespace

// The first check pins the sequence a new Idle plan starts with. After everything is switched off,
// Farm is activated twice but keeps its first position, so four calls give three entries: Farm,
// Patrol, Train.
TEST(PlaceAiPlan, RunsActionsInTheOrderInWhichTheyAreActivated) {
  TestGame game;
  PlaceAiPlan plan(PlaceAiPhase::Idle, game.AddPlace());
  EXPECT_EQ(ActiveOf(plan),
            (std::vector{Patrol, Commerce, Farm, RoleInvite, SkillAlienate, RoleExplore}));
  plan.SetAllActive(false);
  for (const PlaceCmdType type : {Farm, Patrol, Train, Farm}) plan.ActivateAction(type);
  EXPECT_EQ(ActiveOf(plan), (std::vector{Farm, Patrol, Train}));
}

// Money stands at 10 of 400 and food at 390 of 400, so commerce has by far the bigger gap and goes
// to the one with the better politics. The unchanged food shows that no second job was paid for
// from the 400 coin.
TEST(PlaceAi, WorksFirstOnWhatItLacksMost) {
  TestGame game;
  Place& place = game.AddPlace(R"({"support":900,"money_speed":10,"money_speed_max":400,)"
                               R"("food_speed":390,"food_speed_max":400})");
  Role &leader = game.AddRole(R"({"politics":50})"), &clever = game.AddRole(R"({"politics":90})");
  game.AddForce(leader, R"({"place":"1","money":400})");
  place.members->Join({&leader, &clever});

  place.ai->UpdateRound();
  EXPECT_EQ(clever.command->Type(), Commerce);  // the money is enough for one
  EXPECT_GT(place.land->MoneyS(), 10);
  EXPECT_EQ(place.land->FoodS(), 390);
  EXPECT_LT(leader.money->Count(), 400);
}

// And whoever did it is free again when the player's next turn begins.
TEST(PlaceAi, InAPlaceOfThePlayerTakesWhomeverHeGaveNoOrder) {
  // With an order of his own the clever one patrols and the money speed stays at 10; without one
  // the place puts him to work and it changes. Comparing "still 10" with hasOrder covers both
  // cases in one line.
  for (const bool hasOrder : {true, false}) {
    TestGame game;
    Place& place =
        game.AddPlace(R"({"support":1000,"money_speed":10,"money_speed_max":400,"food_speed":0})");
    Role& clever = game.AddRole(R"({"politics":90})");
    game.AddForce(game.Player(), R"({"place":"1","money":10000})");
    place.members->Join({&game.Player(), &clever});
    place.ai->SetPhase(PlaceAiPhase::Idle);
    if (hasOrder) clever.command->Set(Patrol);
    game.PlayRound(place.tid);
    EXPECT_EQ(place.land->MoneyS() == 10, hasOrder);
    EXPECT_FALSE(clever.command->IsBusy());
  }
}

TEST(PlaceAi, ALordHearsWhatThePresentsOfAPlanCost) {
  TestGame game(Roads("1-2:50"));
  Place &place = game.AddPlace(R"({"support":1000})"), &abroad = game.AddPlace();
  Role& lord = game.AddRole(R"({"level":30,"feel_ratio":1})");
  Force& force = game.AddForce(game.Player(), R"({"place":"1"})");
  const Force& other = game.AddForce(lord, R"({"place":"2"})");
  abroad.members->Join(lord);
  place.members->Join({&game.Player(), &game.AddRole(R"({"politics":50})")});
  game.Player().money->SetCount(1000);
  // Prepare takes the id of a force as its target, while Fight takes the id of a place.
  place.ai->SetPhase(PlaceAiPhase::Prepare, other.tid);
  place.ai->UpdateRound();
  EXPECT_EQ(game.Player().money->Count(), 900);
  // The log is searched only after the wages are paid, and the sum it must name is the 1000 - 900
  // = 100 coin that the gift took from the player.
  force.budget->PayWages();
  EventLog::Print();
  EXPECT_NE(EventLog::Instance()->Text().find("100 coin"), std::string::npos);
}

// The leader and twelve others make 13 people: two full groups of six march and one is left over
// for the fire. The soldiers come from the place's stock, so the power of each role is only known
// once the groups have been formed.
TEST(PlaceAi, AttacksInGroupsOfSixWithWhatSoldiersItHas) {
  TestGame game(Roads("1-2:50"));
  Place& place = game.AddPlace(R"({"soldier":100000,"server":0})");
  game.AddPlace();
  Role &leader = game.AddRole(), &enemy = game.AddRole();
  Force& force = game.AddForce(leader, R"({"place":"1"})");
  Force& other = game.AddForce(enemy, R"({"place":"2"})");
  place.members->Join(leader);
  for (int i = 0; i < 12; ++i) place.members->Join(game.AddRole(R"({"hp":100})"));

  const auto setAll = [&place](PlaceCmdType type) {
    for (Role* role : place.members->Roles()) role->command->Set(type);
  };
  // The forecast has to count people who are busy now. Asking for it while everybody patrols
  // proves that, and clearing the orders afterwards gives the update below free people to send.
  setAll(Patrol);  // in this round; in the next one they are free
  int64_t power = FightPlaceAction::PowerNextRound(place);
  setAll(None);
  place.ai->SetPhase(PlaceAiPhase::Fight, "2");
  place.ai->UpdateRound();
  const std::vector<Ref<PlaceCmd>> attacks = force.commands->All(FightPlace);
  ASSERT_EQ(attacks.size(), 2);
  for (const Ref<PlaceCmd>& attack : attacks) {
    EXPECT_EQ(attack->roleIds.size(), 6);
    EXPECT_EQ(attack->GetLeader().team->Roles().size(), 6);
    // Takes each marcher's real power off the forecast, so that exactly zero is left only if the
    // forecast matched both groups together.
    for (const Role* role : attack->Roles()) power -= role->Power();
  }
  EXPECT_EQ(power, 0);  // as foreseen

  // Who is left goes to set fire there.
  EXPECT_EQ(force.commands->All(SkillBurn).size(), 1u);

  // The target changes hands without a battle. The next update has to notice that it belongs to
  // the same force now and drop the war plan by itself.
  other.places->Leave(Place::Get("2"));
  force.places->Join(Place::Get("2"));
  place.ai->UpdateRound();
  EXPECT_EQ(place.ai->Phase(), PlaceAiPhase::Idle);  // it has what it wanted
}

// The roads form a chain 1-2-3-4 with the target at 3. The rear at 1 has no road to it, but the
// front at 2 has. Place 4 borders on the target too and belongs to the same force, yet its own
// plan aims at "5", so it must not be chosen as the place to support.
TEST(PlaceAi, FarFromTheEnemySendsPeopleAndSoldiersToWhereHeIsFought) {
  TestGame game(Roads("1-2:50 2-3:50 3-4:50"));
  Place &rear = game.AddPlace(R"({"soldier":5000})"), &front = game.AddPlace(),
        &target = game.AddPlace();
  game.AddPlace().ai->SetPhase(PlaceAiPhase::Fight, "5");  // as near, but against somebody else
  Force& force = game.AddForce(game.AddRole(), R"({"place":"1;2;4"})");
  game.AddForce(game.AddRole(), R"({"place":"3"})");
  for (int i = 0; i < 4; ++i) rear.members->Join(game.AddRole());
  for (Place* place : {&rear, &front}) place->ai->SetPhase(PlaceAiPhase::Fight, target.tid);

  rear.ai->UpdateRound();
  // Soldiers and people travel by separate commands, so each kind is looked up by itself. Both
  // must name the front, not the target, as their destination.
  for (const PlaceCmdType type : {FightTransport, RoleMove}) {
    const std::vector<Ref<PlaceCmd>> sent = force.commands->All(type);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0]->param1, front.tid);
  }
}

// Places 3 and 4 both border on the target, so either lord could be turned against the enemy. The
// wise one likes our lord (3000) and is asked for help; the other has a wisdom of only 10 and is
// worked on with words instead.
TEST(PlaceAi, TurnsTheFriendliestAndTheLeastWiseNeighbourAgainstAnEnemy) {
  TestGame game(Roads("1-2:50 2-3:50 2-4:50"));
  Place &home = game.AddPlace(), &target = game.AddPlace(), &third = game.AddPlace(),
        &fourth = game.AddPlace();
  Role &lord = game.AddRole(), &enemy = game.AddRole(), &wise = game.AddRole(R"({"wisdom":90})"),
       &fool = game.AddRole(R"({"wisdom":10})");
  Force& force = game.AddForce(lord, R"({"place":"1"})");
  const Force &other = game.AddForce(enemy, R"({"place":"2"})"),
              &friendly = game.AddForce(wise, R"({"place":"3"})"),
              &foolish = game.AddForce(fool, R"({"place":"4"})");
  target.members->Join(enemy);
  third.members->Join(wise);
  fourth.members->Join(fool);
  Relations().Get(wise, lord).SetFeel(3000);
  // Both missions have to leave in the same update, so there must be enough people at home to
  // carry them.
  for (int i = 0; i < 3; ++i) home.members->Join(game.AddRole());

  home.ai->SetPhase(PlaceAiPhase::Prepare, other.tid);
  home.ai->UpdateRound();
  const std::vector<Ref<PlaceCmd>> help = force.commands->All(ForceHelp),
                                   words = force.commands->All(SkillWords);
  ASSERT_EQ(help.size(), 1u);
  // The two commands use their parameters differently. Help names the force that is asked and then
  // the place to attack; words name the force that is talked to and then the force it is to be set
  // against.
  EXPECT_EQ(help[0]->param1, friendly.tid);
  EXPECT_EQ(help[0]->param2, target.tid);
  ASSERT_EQ(words.size(), 1u);
  EXPECT_EQ(words[0]->param1, foolish.tid);
  EXPECT_EQ(words[0]->param2, other.tid);
}

TEST(PlaceAi, SendsSomebodyForNewPeopleWhenEnoughAreAtHome) {
  TestGame game(Roads("1-2:50"));
  Place& home = game.AddPlace(R"({"support":1000})");
  Force& force = game.AddForce(game.AddRole(), R"({"place":"1"})");
  Place& abroad = game.AddPlace();
  Role& guest = game.AddRole();
  // The guest is only put on the spot and joins no place, so he belongs to nobody and can be
  // invited.
  guest.location->SetPos(abroad);
  for (int i = 0; i < 3; ++i) home.members->Join(game.AddRole());
  home.ai->UpdateRound();
  EXPECT_EQ(force.commands->All(RoleInvite).size(), 1u);
}

// The action is created for the seat, but the prisoners sit in the second place, which shows that
// it reaches the other places of the force. Joining the far place is what makes the captive one of
// the enemy's people; the stranger joined nothing and so stays locked up.
TEST(PlaceAction, PrisonersOfAForceAreReleasedFromAllPrisons) {
  TestGame game;
  Place &seat = game.AddPlace(), &second = game.AddPlace(), &far = game.AddPlace();
  Role &leader = game.AddRole(), &enemy = game.AddRole(), &captive = game.AddRole(),
       &stranger = game.AddRole();
  game.AddForce(leader, R"({"place":"1;2"})");
  Force& other = game.AddForce(enemy, R"({"place":"3"})");
  far.members->Join(captive);
  second.prison->Add(captive);
  second.prison->Add(stranger);

  const Ref<PlaceAction> release = PlaceAction::Create(Release, seat);
  EXPECT_FALSE(release->CheckCondition());  // whose?
  // The action doesn't pick a force by itself: param1 must hold the id of the one whose people go
  // free before the condition can hold.
  release->param1 = other.tid;
  ASSERT_TRUE(release->CheckCondition());
  release->Execute();
  EXPECT_FALSE(second.prison->Has(captive));
  EXPECT_TRUE(second.prison->Has(stranger));
}

// The leader is the wisest of all with 99 but can't advise himself, so the choice is between 90
// and 80. Joining the cleverer one before the wisest makes sure that the order of the members
// doesn't decide it.
TEST(PlaceAction, TheWisestFollowerBecomesAdviserAndStaysIt) {
  TestGame game;
  Place& seat = game.AddPlace();
  Role &leader = game.AddRole(R"({"wisdom":99})"), &wise = game.AddRole(R"({"wisdom":90})"),
       &clever = game.AddRole(R"({"wisdom":80})");
  Force& force = game.AddForce(leader, R"({"place":"1"})");
  seat.members->Join({&leader, &clever, &wise});

  const Ref<PlaceAction> choose = PlaceAction::Create(Adviser, seat);
  ASSERT_TRUE(choose->CheckCondition());
  choose->Execute();
  EXPECT_EQ(force.positions->AdviserId(), wise.tid);
  // Once the office is filled the condition fails, which keeps the adviser from being chosen anew
  // every round.
  EXPECT_FALSE(choose->CheckCondition());
}

TEST(PlaceAction, WorkAtHomeRaisesWhatItIsFor) {
  TestGame game;
  Place& place = game.AddPlace(R"({"durable_max":400,"food_speed_max":400})");
  Role& leader = game.AddRole(R"({"cmd":50,"force":50,"wisdom":50,"politics":50})");
  game.AddForce(leader, R"({"place":"1","money":10000})");
  place.members->Join(leader);
  // The lambdas capture by reference and read the world afresh at each call, so the same one gives
  // the value before and after the work. Three of them look at the place, but training shows in
  // the morale of the leader.
  const std::pair<PlaceCmdType, std::function<int32_t()>> kinds[] = {
      {Patrol, [&] { return place.land->Support(); }},
      {Farm, [&] { return place.land->FoodS(); }},
      {Build, [&] { return place.land->Durable(); }},
      {Train, [&] { return leader.body->Morale(); }}};
  for (const auto& [type, value] : kinds) {
    // The work of the previous pass leaves him with an order, and the next action needs somebody
    // who is free.
    leader.command->Set(None);  // a new round
    const int32_t before = value();
    const Ref<PlaceAction> work = PlaceAction::Create(type, place);
    ASSERT_TRUE(work->CheckCondition());
    work->Execute();
    EXPECT_GT(value(), before) << static_cast<int>(type);
  }
}

// Both prisoners belong to the force as wanderers, without a seat in any place. The strong one
// differs only by his level of 20, so the choice rests on strength and not on the order in which
// they were locked up.
TEST(PlaceAction, TheWeakestPrisonerIsBoughtFreeAndOnlyOnce) {
  TestGame game(Roads("1-2:50"));
  Place &home = game.AddPlace(), &jail = game.AddPlace();
  Role &lord = game.AddRole(), &gaoler = game.AddRole(), &weak = game.AddRole(),
       &strong = game.AddRole(R"({"level":20})");
  Force& force = game.AddForce(lord, R"({"place":"1"})");
  game.AddForce(gaoler, R"({"place":"2"})");
  home.members->Join({&game.AddRole(), &game.AddRole()});
  jail.members->Join(gaoler);
  for (Role* role : {&weak, &strong}) {
    force.members->AddWanderer(*role);
    jail.prison->Add(*role);
  }
  // Enough for either prisoner, so the price can't be what decides between them or what blocks the
  // second ransom.
  lord.money->SetCount(100000000);

  const Ref<PlaceAction> ransom = PlaceAction::Create(ForceReturn, home);
  ASSERT_TRUE(ransom->CheckCondition());
  ransom->Execute();
  ASSERT_EQ(force.commands->All(ForceReturn).size(), 1u);
  EXPECT_EQ(force.commands->All(ForceReturn)[0]->param1, weak.tid);
  // The coin leaves the lord as soon as the envoy is sent, not when the prisoner comes home.
  EXPECT_EQ(lord.money->Count(), 100000000 - weak.power->Scaled());
  // The strong one is still in jail and there is money left, so it is the ransom already under way
  // that blocks another.
  EXPECT_FALSE(ransom->CheckCondition());
}

// The least wise marcher of all, with 1, is our own and must be passed over. Of the two foreign
// armies the one led by the fool is chosen, 10 against 30, and the liar stays at home to write.
TEST(PlaceAction, ALetterGoesToTheLeastWiseArmyOfOthers) {
  TestGame game(Roads("1-2:50"));
  Place &home = game.AddPlace(), &camp = game.AddPlace();
  Role &own = game.AddRole(R"({"wisdom":1})"), &fool = game.AddRole(R"({"wisdom":10})"),
       &wise = game.AddRole(R"({"wisdom":30})"), &liar = game.AddRole(R"({"wisdom":90})");
  Force& force = game.AddForce(game.AddRole(), R"({"place":"1"})");
  game.AddForce(game.AddRole(), R"({"place":"2"})");
  home.members->Join({&own, &liar});
  camp.members->Join({&fool, &wise});
  home.commands->FightPlace({&own}, camp);
  // One call for each role makes two separate armies, so there is a choice between two leaders.
  for (Role* role : {&fool, &wise}) camp.commands->FightPlace({role}, home);

  const Ref<PlaceAction> lie = PlaceAction::Create(SkillLie, home);
  ASSERT_TRUE(lie->CheckCondition());
  lie->Execute();
  ASSERT_EQ(force.commands->All(SkillLie).size(), 1u);
  // The letter names its target army by the id of the role who leads it.
  EXPECT_EQ(force.commands->All(SkillLie)[0]->param1, fool.tid);
}

TEST(PlaceAction, OnlyWhoServesAndCanBePaidBecomesASoldier) {
  // At half a coin each, 1000 coin would pay for 2000, so the 70 who serve are the limit: they
  // cost 35 and 965 coin remain. With 20 coin the money is the limit: 40 become soldiers, 30 go on
  // serving and nothing is left.
  for (const auto& [money, soldiers] : {std::pair{1000, 70}, {20, 40}}) {
    TestGame game;
    game.AddRow("global", "312", R"({"value":0.5})");  // the coin for each
    Place& place = game.AddPlace(R"({"server":70})");
    Role& leader = game.AddRole(R"({"cmd":50})");
    game.AddForce(leader, R"({"place":"1"})");
    place.members->Join(leader);
    leader.money->SetCount(money);

    const Ref<PlaceAction> conscript = PlaceAction::Create(Conscript, place);
    ASSERT_TRUE(conscript->CheckCondition());
    conscript->Execute();
    EXPECT_EQ(place.people->Soldier(), soldiers);
    EXPECT_EQ(place.people->Server(), 70 - soldiers);
    EXPECT_EQ(leader.money->Count(), money - soldiers / 2);
  }
}

// The loyal one is the strongest but already feels 5000 for his lord, so he is passed over. Of the
// two at 0 the stronger comes first: 999 - 500 leaves 499, one coin short of a second reward,
// which is also why the condition fails at the end.
TEST(PlaceAction, TheStrongestOfTheDoubtfulAreRewarded) {
  TestGame game;
  game.AddRow("global", "319", R"({"value":500})");  // the coin for each
  Place& seat = game.AddPlace();
  Role &lord = game.AddRole(), &loyal = game.AddRole(), &strong = game.AddRole(),
       &weak = game.AddRole();
  game.AddForce(lord, R"({"place":"1"})");
  seat.members->Join({&lord, &weak, &strong, &loyal});
  for (const auto& [role, feel, atk] :
       {std::tuple{&loyal, 5000, 30000}, {&strong, 0, 20000}, {&weak, 0, 10000}}) {
    Relations().Get(*role, lord).SetFeel(feel);
    role->SetAttr("atk", atk);
  }
  lord.money->SetCount(999);  // enough for one

  const Ref<PlaceAction> reward = PlaceAction::Create(Award, seat);
  ASSERT_TRUE(reward->CheckCondition());
  reward->Execute();
  EXPECT_EQ(Relations().Feel(loyal, lord), 5000);
  EXPECT_GT(Relations().Feel(strong, lord), 0);
  EXPECT_EQ(Relations().Feel(weak, lord), 0);
  EXPECT_EQ(lord.money->Count(), 499);
  EXPECT_FALSE(reward->CheckCondition());
}

// A lord who has promised to take the player's home.
struct PromisedArmy {
  // The members below are set up before this body runs, so the lord already has his force here.
  // The force that asks is led by somebody he likes very much (9000) and has no place of its own.
  // Asking is repeated a thousand times and the answers are ignored; what the tests build on is
  // that the promise stands afterwards.
  explicit PromisedArmy(int32_t feel = 0, const std::string& roads = "1-2:5000")
      : game(Roads(roads)) {
    Relations().Get(lord, game.Player()).SetFeel(feel);
    game.AddForce(game.Player(), R"({"place":"2"})");
    Role& friendly = game.AddRole(R"({"politics":100})");
    const Force& asking = game.AddForce(friendly);
    camp.members->Join(lord);
    Relations().Get(lord, friendly).SetFeel(9000);
    std::string message;
    for (int i = 0; i < 1000; ++i) force.strategy->TryHelp(asking, home, friendly, message);
  }

  // The order of these members matters, since they are initialised from top to bottom: the game
  // must exist first, the camp must become place 1 and the home place 2, and the lord must be
  // there before his force.
  TestGame game;
  Place &camp = game.AddPlace(), &home = game.AddPlace();
  Role& lord = game.AddRole(R"({"feel_ratio":0.01})");
  Force& force = game.AddForce(lord, R"({"place":"1"})");
};

// His people march in the next round.
struct GatheringArmy : PromisedArmy {
  // The strategy has to update first, because that is what points the camp at the home; telling
  // comes after it. The check is an EXPECT since the ASSERT macros of GoogleTest can't be used in
  // a constructor.
  explicit GatheringArmy(int32_t feel = 0) : PromisedArmy(feel) {
    force.strategy->UpdateRound();
    force.strategy->TellOfWar();
    EXPECT_EQ(camp.ai->Target(), home.tid);
  }
};

// How strong they are, and what he can still do about it; by gifts only when they would be enough.
// He gives just what it says, so that is no round number.
TEST(ForceStrategy, WarnsThePlayerOfAnAttackARoundBefore) {
  // One value for each wording: at 0 the warning names the lord and a price, at -500 and at -3000
  // it gives one of two reasons why gifts won't do.
  for (const int32_t feel : {0, -500, -3000}) {
    PromisedArmy world(feel);
    world.lord.SetAttr("speed", 20);  // it will take him some rounds
    Role& guard = world.game.AddRole();
    world.home.members->Join(guard);
    world.force.strategy->UpdateRound();
    world.force.strategy->TellOfWar();
    EventLog::Print();
    using engine::text::WithoutTags;
    // The gift is reckoned to lift his feeling to 2250. From 0 that takes 2250 points, from -500
    // it takes 2750.
    const int32_t price = Feelings::Cost(world.game.Player(), 2250 - feel, world.lord);
    EXPECT_GT(price, 10000);
    const bool isNear = feel >= 0, isHated = feel < -2000;
    const std::string lord = world.lord.Name(),
                      whyNot = GameConfig::Format(isHated ? 86158 : 86159, {lord});
    // The arguments are filled in by position, so those that don't apply are passed as empty
    // strings instead of being left out. Tags are removed here as well as from the log, or the two
    // texts would not match.
    const std::string warning = WithoutTags(
        GameConfig::Format(
            86156, {world.force.Name(), world.home.Name(), GameText::BigNumber(world.lord.Power()),
                    GameText::BigNumber(guard.Power()), isNear ? lord : "",
                    isNear ? std::to_string(price) : "",
                    GameConfig::Text(85511),  // it is his last place
                    isNear ? "" : whyNot,
                    GameText::Several(86305, World().RoundsFor(world.lord, "1", "2")),
                    GameConfig::Text(86303)}) +
        "\n");
    EXPECT_NE(WithoutTags(EventLog::Instance()->Text()).find(warning), std::string::npos)
        << warning;
  }
}

// Two places can fall in one round.
TEST(ForceStrategy, SaysThatThePlayerFightsForHisLifeWhenAllHisPlacesAreAttacked) {
  // The lord gathers against the home in both cases. Only when the scout also marches on the
  // second place is every place of the player threatened, and only then may the warning end with
  // the words about his last one.
  for (const bool isAttacked : {false, true}) {
    PromisedArmy world(0, "1-2:5000 1-3:5000");
    Place& second = world.game.AddPlace();
    Force::Of(world.game.Player())->places->Join(second);
    Role& scout = world.game.AddRole();
    world.camp.members->Join(scout);
    if (isAttacked) world.camp.commands->FightPlace({&scout}, second);
    world.force.strategy->UpdateRound();
    EventLog::SetDlgDisabled(true);  // as while a round runs
    world.force.strategy->TellOfWar();
    EventLog::SetDlgDisabled(false);
    ASSERT_FALSE(world.game.questions.empty());
    // The gathering is told last, so the last question is the one to look at, whatever else was
    // asked before.
    const std::string& warning = world.game.questions.back().text;
    EXPECT_NE(warning.find(" is gathering"), warning.npos) << warning;
    EXPECT_EQ(warning.ends_with(GameConfig::Text(85511)), isAttacked) << warning;
  }
}

// Also when others of theirs have just been there.
TEST(ForceStrategy, EveryArmyThatGathersOpensAWindow) {
  PromisedArmy world;
  // A strong defender at home and a scout fast enough to arrive in the same round give the player
  // news of a battle besides the warning.
  world.home.members->Join(world.game.AddRole(R"({"level":30,"force":90,"wisdom":90,"speed":90})"));
  Role& scout = world.game.AddRole(R"({"speed":100000})");
  world.camp.members->Join({&scout, &world.game.AddRole()});
  world.camp.commands->FightPlace({&scout}, world.home);
  EventLog::SetDlgDisabled(true);
  // The round runs over many frames, so they have to be played until it is over. Dialogs stay
  // disabled all that time, and what piled up is asked afterwards.
  world.game->NextRoundAsync("-1");
  while (world.game->IsInRound()) world.game.Frames(1);
  EventLog::SetDlgDisabled(false);
  // Battle and warning have to share a single window, with the scout's deed above the gathering.
  ASSERT_EQ(world.game.questions.size(), 1u);
  const std::string news = engine::text::WithoutTags(world.game.questions[0].text);
  const size_t warning = news.find(" is gathering");
  ASSERT_NE(warning, news.npos) << news;
  EXPECT_LT(news.find(engine::text::WithoutTags(scout.Name())), warning) << news;
}

// By an envoy's gift, or since the place was taken from somebody else.
TEST(ForceStrategy, WarnsOfNoArmyWhoseLordHasBecomeAFriendInThisRound) {
  PromisedArmy world;
  world.force.strategy->UpdateRound();
  // The feeling changes after the plan was made and before the player is told, so TellOfWar can't
  // rely on the plan alone but has to look at the feelings again.
  Relations().Get(world.lord, world.game.Player()).SetFeel(9000);
  EventLog::SetDlgDisabled(true);  // as while a round runs
  world.force.strategy->TellOfWar();
  EventLog::Print();
  EventLog::SetDlgDisabled(false);
  EXPECT_EQ(EventLog::Instance()->Text().find(" is gathering"), std::string::npos);
}

// Whoever is on his way comes even to a friend; of the others the player hears what stops them.
TEST(ForceStrategy, NamesGiftsAgainstThoseWhoGatherBehindAnArmy) {
  PromisedArmy world;
  Role& scout = world.game.AddRole();
  world.camp.members->Join(scout);
  world.camp.commands->FightPlace({&scout}, world.home);
  world.force.strategy->UpdateRound();
  EventLog::SetDlgDisabled(true);  // as while a round runs
  world.force.strategy->TellOfWar();
  EventLog::SetDlgDisabled(false);
  // The scout's army comes first, being under way already, and can't be bought off. The lord is
  // still in the camp, so the second question names a price.
  ASSERT_EQ(world.game.questions.size(), 2u);
  EXPECT_TRUE(world.game.questions[0].text.ends_with("No gift turns it back."));
  EXPECT_NE(world.game.questions[1].text.find(" coin will do"), std::string::npos);
}

// The player's own attack costs him their favour in the same round.
TEST(ForceStrategy, AsksForGiftsThatMakeGoodTheBattlesOfTheRound) {
  PromisedArmy world(900);
  // This speed lets him reach the camp within the round, so that the battle has already cost
  // favour when the warning is written.
  Role& guard = world.game.AddRole(R"({"speed":100000})");
  world.home.members->Join(guard);
  world.camp.members->Join(world.game.AddRole(R"({"level":30,"force":90,"wisdom":90,"speed":90})"));
  world.home.commands->FightPlace({&guard}, world.camp);
  world.game.PlayRound();
  EventLog::Print();
  const Role& player = world.game.Player();
  const int64_t feel = Relations().Feel(world.lord, player);
  EXPECT_LT(feel, 900);
  // The price must follow the feeling after the battle. If it fell from 900 to 800, say, the gift
  // would have to make up 1450 points and not 1350.
  const int32_t price = Feelings::Cost(player, static_cast<int32_t>(2250 - feel), world.lord);
  const std::string log = engine::text::WithoutTags(EventLog::Instance()->Text());
  EXPECT_NE(log.find("gifts worth " + std::to_string(price) + " coin"), log.npos) << log;
}

TEST(ForceStrategy, WhoHasBecomeAFriendAnswersNoCallAgainstThePlayer) {
  PromisedArmy world;
  // Set before the strategy updates, so here the plan itself must not arise, although the promise
  // was given.
  Relations().Get(world.lord, world.game.Player()).SetFeel(5000);
  world.force.strategy->UpdateRound();
  EXPECT_NE(world.camp.ai->Target(), world.home.tid);
}

// What the warning asks for is enough.
TEST(ForceStrategy, TheGiftThatTheWarningNamesStopsTheArmy) {
  // The gift has to bridge 2250 points from 0 and 1550 from 700. The player gets exactly the
  // price, so nothing beyond what the warning names can help him.
  for (const int32_t feel : {0, 700}) {
    GatheringArmy world(feel);
    Role& player = world.game.Player();
    const int32_t price = Feelings::Cost(player, 2250 - feel, world.lord);
    player.money->SetCount(price);
    CountList gift;
    gift.Set(kMoneyId, price);
    Acts::GiveGift(player, gift, world.lord);
    // The price aims at 2250 but 2000 is enough here, which leaves 250 points for rounding in the
    // cost.
    EXPECT_GE(Relations().Feel(world.lord, player), 2000) << price;
    world.game.PlayRound();
    EXPECT_TRUE(world.force.commands->All(PlaceCmdType::FightPlace).empty());
  }
}

TEST(ForceStrategy, NobodyMarchesOnAFriendNorOnAYoungHouse) {
  TestGame game(Roads("1-2:50"));
  Place &camp = game.AddPlace(), &home = game.AddPlace();
  Role& lord = game.AddRole();
  game.AddForce(lord, R"({"place":"1"})");
  Force& house = game.AddForce(game.Player(), R"({"place":"2"})");
  camp.members->Join(lord);
  const Ref<PlaceAction> march = PlaceAction::Create(FightPlace, camp);
  march->param1 = home.tid;
  // A reference to the live record, so each SetFeel below counts for the next check of the same
  // action.
  RelationRecord& feels = Relations().Get(lord, game.Player());
  feels.SetFeel(2000);
  EXPECT_FALSE(march->CheckCondition());
  feels.SetFeel(1001);  // he is a friend still
  EXPECT_FALSE(march->CheckCondition());
  feels.SetFeel(0);
  house.strategy->BeginPeace();
  EXPECT_FALSE(march->CheckCondition());
  // With the feeling at 0 and the peace over, nothing else stands in the way. This shows that the
  // refusals above came from friendship and from peace and not from some other condition.
  house.strategy->EndPeace();
  EXPECT_TRUE(march->CheckCondition());
}

// Whether it never sets out, turns back, or has no lord any more. Who is attacked knows it himself.
TEST(ForceStrategy, TellsThePlayerOnceWhenAnArmyDoesNotCome) {
  enum End { StaysAtHome, TurnsBack, LosesItsForce, Attacks };
  for (const End end : {StaysAtHome, TurnsBack, LosesItsForce, Attacks}) {
    SCOPED_TRACE(end);
    GatheringArmy world;
    TestGame& game = world.game;
    Force& force = world.force;

    const std::string ways = GameConfig::Text(84100);
    const auto timesTold = [&] {
      // An answer can bring up further messages or questions, so printing and answering alternate
      // until no question is left.
      for (EventLog::Print(); !game.questions.empty(); EventLog::Print()) game.Answer();
      const std::string log = engine::text::WithoutTags(EventLog::Instance()->Text());
      int times = 0;
      // The text holds several wordings separated by '|', and any of them may be used, so the hits
      // of all are added up.
      for (const std::string& way : engine::text::Split(ways, '|')) {
        const Args names{force.Name(), world.home.Name()};
        const std::string words = engine::text::WithoutTags(GameConfig::FormatText(way, names));
        for (size_t at = log.find(words); at != log.npos; at = log.find(words, at + 1)) ++times;
      }
      return times;
    };
    // An army that stays at home needs no step here: the camp's own update is never called, so no
    // command to march is given.
    if (end != StaysAtHome) {
      world.camp.ai->UpdateRound();
      force.strategy->UpdateRound();
      force.strategy->TellOfWar();
      EXPECT_EQ(timesTold(), 0);  // they are on their way
      const Ref<PlaceCmd> army = force.commands->All(FightPlace).at(0);
      if (end == TurnsBack) army->ReturnHome();
      if (end == LosesItsForce) AllForces().Remove(force);
      if (end == Attacks) {  // in vain, while somebody else gathers, who is called away then
        world.home.members->Join(game.AddRole(R"({"level":30,"force":90,"speed":90})"));
        Role& second = game.AddRole();
        world.camp.members->Join(second);
        // The camp is pointed at the home again so that the second one counts as gathering while
        // the first army fights.
        world.camp.ai->SetPhase(PlaceAiPhase::Fight, world.home.tid);
        army->Execute();
        second.location->SetPos(world.home);
      }
    }
    // The second pass would tell the same news again if it weren't remembered. A force that has
    // been removed has no strategy left to run, so there the news must already have come with its
    // removal.
    for (int i = 0; i < 2 && end != LosesItsForce; ++i) {
      force.strategy->UpdateRound();
      force.strategy->TellOfWar();
    }
    EXPECT_EQ(timesTold(), end == Attacks ? 0 : 1);
  }
}

TEST(ForceStrategy, LeavesThePlanOfAPlaceToThePlayerWhoHeadsIt) {
  TestGame game(Roads("1-2:50"));
  Place &seat = game.AddPlace(), &home = game.AddPlace();
  Role& lord = game.AddRole();
  Force& force = game.AddForce(lord, R"({"place":"1;2"})");
  seat.members->Join(lord);
  home.members->Join(game.Player());
  // The player heads the place because the lord sits in the other one. Without that the check
  // below would prove nothing.
  ASSERT_TRUE(Player::Heads(home));
  // A phase that the strategy would replace if it planned for this place, so its staying shows
  // that the place was left alone.
  home.ai->SetPhase(PlaceAiPhase::None);
  force.strategy->UpdateRound();
  EXPECT_EQ(home.ai->Phase(), PlaceAiPhase::None);
}

// Nobody else would ever end it there.
TEST(ForceStrategy, ItsWarEndsInAPlaceThatThePlayerComesToHead) {
  TestGame game(Roads("1-2:50;2-3:50"));
  Place &seat = game.AddPlace(), &home = game.AddPlace(), &target = game.AddPlace();
  Role& lord = game.AddRole();
  game.AddForce(lord, R"({"place":"1;2"})");
  seat.members->Join(lord);
  home.ai->SetPhase(PlaceAiPhase::Fight, target.tid);
  home.members->Join(game.Player());
  ASSERT_TRUE(Player::Heads(home));
  // Joining alone ends the war, with no update in between.
  EXPECT_EQ(home.ai->Phase(), PlaceAiPhase::Idle);

  home.ai->SetPhase(PlaceAiPhase::Fight, target.tid);  // now he means it
  // Seating people anew without a change of head must not end a war that the player began himself.
  home.members->Reseat(nullptr);
  EXPECT_EQ(home.ai->Phase(), PlaceAiPhase::Fight);
}

TEST(PlaceAction, ThePlayerHearsOfAnOfficeThatHisLordGivesHim) {
  TestGame game;
  Place& seat = game.AddPlace();
  Role& lord = game.AddRole();
  game.AddForce(lord, R"({"place":"1"})");
  seat.members->Join({&lord, &game.Player()});

  const Ref<PlaceAction> give = PlaceAction::Create(Position, seat);
  for (const bool isNew : {true, false}) {
    // Clears what is still waiting to be printed, so that a difference in the text can only come
    // from the action. The first run gives him the office; the second finds nothing to change and
    // must stay silent.
    EventLog::Print();
    const std::string before = EventLog::Instance()->Text();
    give->Execute();
    EventLog::Print();
    EXPECT_EQ(EventLog::Instance()->Text() != before, isNew);
  }
  EXPECT_NE(ForcePositions::Of(game.Player()), ForcePositions::kNone);
}

TEST(ForceStrategy, TheStrongAttackTheWeakestPlaceOfWhoeverTheyDontLike) {
  struct Case {
    int32_t food, feel;
    bool hasOthers, attacks;
  };
  // Place 3 has no defenders and is the one to be attacked. Without food there is no war, and a
  // lord who likes its owner (3000) leaves it alone while he has another neighbour. In the last
  // case the road to place 4 is missing, so that owner is the only neighbour left and is attacked
  // in spite of the liking.
  for (const Case& c : {Case{1'000'000, 0, true, true}, Case{0, 0, true, false},
                        Case{1'000'000, 3000, true, false}, Case{1'000'000, 3000, false, true}}) {
    // Forces keep the peace in the first years, so these have to be played through before any
    // place or force is added.
    TestGame game(Roads(c.hasOthers ? "1-2:50 1-3:50 1-4:50" : "1-2:50 1-3:50"));
    while (game->Year() < ForceStrategy::kYearsOfPeace) game.PlayRound();
    Place &camp = game.AddPlace(R"({"server":100000})"), &guarded = game.AddPlace(),
          &open = game.AddPlace(), &far = game.AddPlace();
    Role &lord = game.AddRole(R"({"atk":900000})"), &weak = game.AddRole(R"({"atk":9000})"),
         &equal = game.AddRole(R"({"atk":900000})");
    Force& force = game.AddForce(lord, R"({"place":"1","money":1000000})");
    game.AddForce(weak, R"({"place":"2;3"})");
    game.AddForce(equal, R"({"place":"4"})");
    camp.members->Join(lord);
    guarded.members->Join(weak);
    far.members->Join(equal);
    lord.food->SetCount(c.food);
    Relations().Get(lord, weak).SetFeel(c.feel);
    bool attacks = false;
    // The cases without an attack go through all 100 updates, so a late decision to attack would
    // be caught too.
    for (int i = 0; i < 100 && !attacks; ++i) {  // they don't dare it at once
      force.strategy->UpdateRound();
      attacks = camp.ai->IsFighting() && camp.ai->Target() == open.tid;
    }
    EXPECT_EQ(attacks, c.attacks) << c.food << " " << c.feel << " " << c.hasOthers;
  }
}

TEST(ForceStrategy, LooksForAnAdviserAndOfficersEachRound) {
  TestGame game;
  Place& seat = game.AddPlace();
  Role &lord = game.AddRole(), &wise = game.AddRole(R"({"wisdom":90})");
  Force& force = game.AddForce(lord, R"({"place":"1"})");
  seat.members->Join({&lord, &wise});
  // Updates the whole force and not only its strategy, and the one follower gets both the post of
  // adviser and an office.
  force.UpdateRound();
  EXPECT_EQ(force.positions->AdviserId(), wise.tid);
  EXPECT_NE(ForcePositions::Of(wise), ForcePositions::kNone);
}

TEST(ForceStrategy, PromisesToAttackOnlyWhatIsNextToIt) {
  PromisedArmy world(0, "1-2:5000 2-3:5000");
  const Place& far = world.game.AddPlace();
  // The fixture adds the lord's force first, the player's second and the asking one third, hence
  // the id.
  const Force& asking = Force::Get("3");
  std::string message;
  // The lord likes the one who asks, as before, so the only thing against the request is that
  // place 3 lies two roads away from the camp.
  EXPECT_FALSE(world.force.strategy->TryHelp(asking, far, *asking.FindLeader(), message));
  EXPECT_EQ(message, GameConfig::Text(5313));
}
