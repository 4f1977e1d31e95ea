/*
 * Plays out attacks on places and checks who owns them afterwards, where their people end up and
 * what the player is told. Most tests start from TwoForces and then take one of two ways in:
 * Siege::Challenge fights the battle itself, while Siege::Occupy is handed the winner and, where
 * the text needs them, the powers of both sides. Side 0 is the attacker and side 1 the defender,
 * in results as well as in pairs of powers. News is read from the recorded questions, either after
 * a Report has been told or after some frames have run, and from the event log.
 */
#include "game/battle/siege.h"

#include <gtest/gtest.h>

#include "framework/core/app.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/ai/force_strategy.h"
#include "game/battle/battle_system.h"
#include "game/battle/fight.h"
#include "game/battle/fight_system.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/log/event_log.h"
#include "game/places/place_commands.h"
#include "game/places/place_land.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/places/place_rules.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "tests/support/roads.h"
#include "tests/support/test_game.h"

namespace {

// Far enough above kWeak that who wins doesn't hang on luck. Tests that want the attacker to lose
// to such a defender also cut his hp to 1.
constexpr const char* kStrong =
    R"({"level":30,"cmd":90,"force":90,"wisdom":90,"politics":90,"speed":90,"hit":95})";
// The tests of flight need a role who gets away. Those that need a prisoner set the same four
// values to 0 instead.
constexpr const char* kNeverCaught = R"({"cmd":100,"force":100,"wisdom":100,"politics":100})";
constexpr const char* kWeak = R"({"level":1,"cmd":10,"force":10,"wisdom":10,"speed":30})";

// A lord in each of two places.
struct TwoForces {
  // The parameter hides the member of the same name, so the later uses say this->defender to mean
  // the role and not the JSON text.
  explicit TwoForces(const char* defender = kWeak)
      : attacker(game.AddRole(kStrong)),
        defender(game.AddRole(defender)),
        home(game.AddPlace(R"({"type":1,"durable":0,"support":500})")),
        target(game.AddPlace(R"({"type":1,"durable":100,"durable_max":900,"support":500})")),
        ours(game.AddForce(attacker)),
        theirs(game.AddForce(this->defender)) {
    ours.SetConfigName("Barn Lords");
    theirs.SetConfigName("Penny Oars");
    ours.places->Join(home);
    theirs.places->Join(target);
    Settle(attacker, home);
    Settle(this->defender, target);
  }
  // Belonging to a place and standing in it are kept apart, and a resident needs both. Some tests
  // move only the position afterwards, which gives a member who is away.
  static void Settle(Role& role, Place& place) {
    place.members->Join(role);
    role.location->SetPos(place);
  }

  // Must stay the first member: the references below are bound in order of declaration to objects
  // that the game makes. The road starts at the target, the second place added, so the next place
  // a test adds becomes its neighbour.
  TestGame game{Roads("2-3:1")};  // the third one is made where a test needs it
  Role &attacker, &defender;
  Place &home, &target;
  Force &ours, &theirs;
};

// The captive belongs to the attacker's force but sits in the target's prison, and the guard
// belongs to the target. The victory has to turn both round: the captive becomes a free member
// there and the guard is one no longer.
TEST(Siege, AFallenPlaceServesTheVictor) {
  TwoForces world;
  Role& captive = world.game.AddRole(kWeak);
  world.ours.members->Join(captive);
  world.target.prison->Add(captive);
  Role& guard = world.game.AddRole(kWeak);
  TwoForces::Settle(guard, world.target);

  EXPECT_EQ(Siege::Challenge(world.attacker, world.target), 0);

  EXPECT_EQ(Force::Of(world.target), &world.ours);
  EXPECT_TRUE(world.target.members->Has(world.attacker));
  EXPECT_TRUE(world.target.members->Has(captive));
  EXPECT_FALSE(captive.location->IsInPrison());
  EXPECT_FALSE(world.target.members->Has(guard));
  // The battle is shared state behind Battles(), so it has to be closed again by the time
  // Challenge returns.
  EXPECT_FALSE(Battles().DuringBattle());
}

// The first pass has a strong defender who holds his place, the second a weak one who loses it.
// The order matters, since the second feeling is measured against the first.
TEST(Siege, IsResentedByWhoWasAttackedAndMoreSoWhenHeLost) {
  int32_t before = 0;
  for (const bool isLost : {false, true}) {
    TwoForces world(isLost ? kWeak : kStrong);
    world.theirs.places->Join(world.game.AddPlace(R"({"type":1})"));  // he still rules somewhere
    if (!isLost) world.attacker.body->SetHp(1);
    EXPECT_EQ(Siege::Challenge(world.attacker, world.target) == 0, isLost);
    const int32_t feel = Relations().Feel(world.defender, world.attacker);
    // Feelings go below zero here. In the first pass before is 0, so any dislike will do; if that
    // was -10, the second pass must come out below -15.
    EXPECT_LT(feel, 1.5 * before);
    // Resentment goes one way: the attacker's own feeling for the defender stays where it was.
    EXPECT_EQ(Relations().Feel(world.attacker, world.defender), 0);
    before = feel;
  }
}

// DefendingPower is a forecast and must leave the world untouched, whereas Defenders really lines
// people up. Both have to arrive at the same power, or the player would be told a wrong figure.
TEST(Siege, SoldiersStandBehindTheDefenders) {
  TwoForces world;
  world.defender.body->SetHp(1000);
  world.target.people->SetSoldier(100);
  const int64_t power = Siege::DefendingPower(world.target, &world.attacker);
  EXPECT_GT(power, world.defender.Power());
  EXPECT_EQ(world.defender.body->Hp(), 1000);  // nobody has lined up yet
  EXPECT_EQ(world.target.people->Soldier(), 100);

  // Lining up moves the soldiers of the place into the defender's hp: 1000 and 100 make 1100, and
  // none are left in the place.
  Siege::Defenders(world.target, world.attacker);
  EXPECT_EQ(world.defender.Power(), power);
  EXPECT_EQ(world.defender.body->Hp(), 1100);
  EXPECT_EQ(world.target.people->Soldier(), 0);
}

TEST(Siege, TheWallsOfThePlaceStrikeFirst) {
  TwoForces world;
  // With battles shown, Challenge leaves the fight open to be played step by step, so NextPair
  // still has a pair to hand out.
  App::Data()->SetShowBattle(true);
  Siege::Challenge(world.attacker, world.target, false, [](int32_t) {});
  const Ref<Fight> pair = Battles().NextPair();
  // An ASSERT, because the next line dereferences both the pair and its turn.
  ASSERT_TRUE(pair && pair->FindTurn());
  const FightAction action = pair->Decide(*pair->FindTurn());
  ASSERT_TRUE(action.thing);
  EXPECT_EQ(action.thing->tid, PlaceRules::DefenceSkillId);
}

// Ten stand in the target: its lord, the player and eight more. LineUp cuts a side down to its
// seats, and the power told beforehand must already allow for that.
TEST(Siege, NoMoreStandBesideThePlayerThanThereAreSeats) {
  TwoForces world;
  TwoForces::Settle(world.game.Player(), world.target);
  for (int i = 0; i < 8; ++i) TwoForces::Settle(world.game.AddRole(kWeak), world.target);
  const int64_t told = Siege::DefendingPower(world.target, &world.attacker);
  const GroupList groups = BattleGroup::LineUp({Make<BattleGroup>(RoleList{&world.attacker}),
                                                Siege::Defenders(world.target, world.attacker)},
                                               BattleType::Class);
  // Groups keep the order in which they were passed in, so index 1 is the defending side.
  EXPECT_EQ(groups[1]->Power(), told);
}

// The companion is a member of the target and stands in it, yet travels in the attacker's team.
// The team counts for more: only the lord is left to defend.
TEST(Siege, WhoMarchesWithTheAttackerDoesntDefendHisHome) {
  TwoForces world;
  Role& companion = world.game.AddRole(kWeak);
  TwoForces::Settle(companion, world.target);
  world.attacker.team->Add(companion);
  EXPECT_EQ(Siege::Defenders(world.target, world.attacker)->Roles().size(), 1u);

  EXPECT_EQ(Siege::Challenge(world.attacker, world.target), 0);
  EXPECT_TRUE(world.attacker.team->Has(companion));
  // He stays in the team through the conquest and changes force along with his home.
  EXPECT_EQ(Force::Of(companion), &world.ours);
}

// The result comes back in two ways, as the return value and through the callback. Without a fight
// both must still report 0, and the callback must run exactly once.
TEST(Siege, AnEmptyPlaceFallsWithoutAFight) {
  TwoForces world;
  // Only the position changes. The lord still belongs to the target and his force still owns it,
  // but nobody is there to defend it.
  world.defender.location->SetPos(world.home);
  std::vector<int32_t> results;
  EXPECT_EQ(Siege::Challenge(world.attacker, world.target, false,
                             [&results](int32_t winner) { results.push_back(winner); }),
            0);
  EXPECT_EQ(results, std::vector{0});
  EXPECT_EQ(Force::Of(world.target), &world.ours);
}

// As while the travellers of a round have their turn: only what must be read at once opens a
// window.
struct InRound {
  // The switch belongs to the shared EventLog, so the destructor has to put it back. That also
  // happens when an ASSERT leaves the test early; otherwise later tests would run without their
  // windows.
  InRound() { EventLog::SetDlgDisabled(true); }
  ~InRound() { EventLog::SetDlgDisabled(false); }
  News::Report report;
};

// Each search starts where the last part was found, not behind it. An empty part therefore matches
// at once, which lets a caller pass "" for nothing expected, and two equal neighbours would match
// the same spot. The ASSERT leaves only this helper, so the calling test goes on.
void ExpectInOrder(const std::string& text, const Ids& parts) {
  size_t at = 0;
  for (const std::string& part : parts) {
    const size_t next = text.find(part, at);
    ASSERT_NE(next, std::string::npos) << part << "\nin: " << text;
    at = next;
  }
}

// Two attacks fall into one report: the first is beaten off, the second takes the place. A single
// window must tell both in that order, ending with the loss and the names of those caught.
TEST(Siege, OneWindowTellsOfALostPlaceFromTheBeginning) {
  constexpr const char* kAlwaysCaught = R"({"cmd":0,"force":0,"wisdom":0,"politics":0})";
  TwoForces world(kAlwaysCaught);
  App::Data()->SetUserMode(1);  // he may begin again
  Role &player = world.game.Player(), &other = world.game.AddRole(kAlwaysCaught);
  TwoForces::Settle(other, world.target);
  // The target passes to the player's new force, while the old lord remains a member of it. That
  // is why he is among the caught further down.
  world.game.AddForce(player).places->Join(world.target);
  InRound round;
  Siege::Occupy(world.attacker, world.target, 1, 1, {120000, 1300000});
  // The defenders had 1200000 against 1100000 and still lost, so the text owes the player a
  // reason. In the call above the stronger side won.
  Siege::Occupy(world.attacker, world.target, 1, 0, {1100000, 1200000});
  round.report.Tell();
  ASSERT_EQ(world.game.questions.size(), 1u);
  const std::string caught = GameText::Together({other.Name(), world.defender.Name()});
  ExpectInOrder(
      world.game.questions[0].text,
      {"Barn Lords", "theirs 120K", "Barn Lords", "power 1.2M and walls of", "theirs 1.1M",
       GameConfig::Text(86296),  // why the stronger ones lost

       GameConfig::Format(85513, {world.target.Name(), GameConfig::Text(85514)}),
       GameConfig::Format(84808, {caught, world.target.Name(), ""})});
}

// Three strong roles are in the target, but one has no hp left. The forecast and the power in the
// news have to agree about who counts.
TEST(Siege, WhoCannotStandIsNotCounted) {
  TwoForces world(kStrong);
  Role& weary = world.game.AddRole(kStrong);
  for (Role* role : {&world.game.Player(), &weary}) TwoForces::Settle(*role, world.target);
  weary.body->SetHp(0);
  // Taken before the fight, since lining up turns the soldiers of the place into hp and the battle
  // then wears the roles down.
  const std::string power =
      GameText::BigNumber(Siege::DefendingPower(world.target, &world.attacker));
  InRound round;
  Siege::Challenge(world.attacker, world.target);
  round.report.Tell();
  ASSERT_EQ(world.game.questions.size(), 1u);
  ExpectInOrder(world.game.questions[0].text, {"Your side had power " + power});
}

// Both generals set out from the same camp and strike in one round. The player is in the attacked
// place and must get one window that names both, not one window for each army.
TEST(Siege, ArmiesThatComeInTheSameRoundShareAWindow) {
  TwoForces world(kStrong);
  TwoForces::Settle(world.game.Player(), world.target);
  Place& camp = world.game.AddPlace(R"({"type":1})");
  world.ours.places->Join(camp);
  Ids names;
  for (int i = 0; i < 2; ++i) {
    Role& general = world.game.AddRole(kWeak);
    TwoForces::Settle(general, camp);
    camp.commands->FightPlace({&general}, world.target);
    names.push_back(general.Name());
  }
  // Set by hand and without a Report of the test's own, because here the round itself has to
  // gather the news and tell it.
  EventLog::SetDlgDisabled(true);
  // The call returns before the round is over, so frames are run until it has ended. Only then may
  // the switch go back.
  world.game->NextRoundAsync(world.target.tid);
  while (world.game->IsInRound()) world.game.Frames(1);
  EventLog::SetDlgDisabled(false);
  ASSERT_EQ(world.game.questions.size(), 1u);
  for (const std::string& name : names) {
    EXPECT_NE(world.game.questions[0].text.find(name), std::string::npos) << name;
  }
}

// The player has no part in this war, so it may not open a window. The log names both forces and
// never speaks of his side.
TEST(Siege, WarsOfOthersStandInTheLogWithBothForces) {
  TwoForces world;
  InRound round;
  Siege::Challenge(world.attacker, world.target);
  round.report.Tell();
  // Gives a late window the time to appear; otherwise finding no questions would prove little.
  world.game.Frames(2);
  EXPECT_TRUE(world.game.questions.empty());
  const std::string log = EventLog::Instance()->Text();
  EXPECT_NE(log.find("(Barn Lords)"), std::string::npos) << log;
  EXPECT_NE(log.find("(Penny Oars)"), std::string::npos) << log;
  EXPECT_EQ(log.find("Your side"), std::string::npos) << log;
}

// The player only lives in the target and leads nobody, but the fall is still news to him. No
// InRound is used, so the window comes with the next frame.
TEST(Siege, WhoLivesThereHearsOfItsFallAndChildrenAreNotCaught) {
  TwoForces world;
  TwoForces::Settle(world.game.Player(), world.target);
  Role& child = world.game.AddRole(R"({"level":1,"age":7})");
  TwoForces::Settle(child, world.target);
  Siege::Occupy(world.attacker, world.target, 1, 0);
  EXPECT_FALSE(child.location->IsInPrison());
  world.game.Frames(1);
  ASSERT_FALSE(world.game.questions.empty());
  const std::string news = GameConfig::Format(86270, {world.target.Name(), world.theirs.Name()});
  EXPECT_NE(world.game.questions[0].text.find(news), std::string::npos);
}

// Both roles have the values that get a resident caught. Only where they stand differs, so the
// prison must follow the position and not the membership.
TEST(Siege, WhoIsAwayWhenHisPlaceFallsIsNotCaught) {
  TwoForces world;
  for (const bool isAway : {true, false}) {
    Role& role = world.game.AddRole(R"({"cmd":0,"force":0,"wisdom":0,"politics":0})");
    TwoForces::Settle(role, world.target);
    if (isAway) role.location->SetPos(world.home);
    Siege::Occupy(world.attacker, world.target, 1, 0);
    EXPECT_EQ(role.location->IsInPrison(), !isAway);
    // Hands the place back to its first owner, so that the next pass has something to conquer
    // again.
    world.theirs.places->Join(world.target);
  }
}

// The player counts as one of the house: 3 companions make four, 4 make five. Winning the first
// place begins the peace only for five, and attacking a second one ends it, though the conquest
// itself still succeeds.
TEST(Siege, AHouseOfFiveIsLeftInPeaceUntilItAttacks) {
  for (const int companions : {3, 4}) {
    TestGame game;
    Role& player = game.Player();
    const Force& house = game.AddForce(player);
    for (int i = 0; i < companions; ++i) player.team->Add(game.AddRole());
    Siege::Challenge(player, game.AddPlace(R"({"type":1})"));
    EXPECT_EQ(house.strategy->IsInPeace(), companions == 4);
    Siege::Challenge(player, game.AddPlace(R"({"type":1})"));
    EXPECT_EQ(house.places->PlaceIds().size(), 2u);
    EXPECT_FALSE(house.strategy->IsInPeace());
  }
}

// Peace is counted in rounds from its beginning and not by the calendar. Begun in mid-year, it
// must not lose the part of the year already gone.
TEST(Siege, TheYearsOfPeaceAreFullOnesWhateverTheSeason) {
  TestGame game;
  App::Data()->SetUserMode(1);
  Force& house = game.AddForce(game.Player());
  while (game->IsNewYear()) game.PlayRound();
  house.strategy->BeginPeace();
  // The last round that still belongs to the peace. With, say, 2 years of 4 rounds, a peace begun
  // in round 5 lasts through round 5 + 8 - 1 = 12.
  const int32_t last = game->Round() + ForceStrategy::kYearsOfPeace * game->YearRound() - 1;
  while (game->Round() < last) game.PlayRound();
  EXPECT_TRUE(house.strategy->IsInPeace());
}

// The refuge is the third place, so it lies on the road from the target, and it belongs to the
// same force. The companion flees there, which takes him out of the player's team.
TEST(Siege, ThePlayersCompanionsFleeToANeighbourAndHeHearsWhere) {
  TwoForces world;
  Place& refuge = world.game.AddPlace(R"({"type":1})");
  world.theirs.places->Join(refuge);
  Role &player = world.game.Player(), &companion = world.game.AddRole(kNeverCaught);
  TwoForces::Settle(player, world.target);
  TwoForces::Settle(companion, world.target);
  player.team->Add(companion);

  Siege::Occupy(world.attacker, world.target, 1, 0);

  EXPECT_FALSE(Player::InTeam(companion));
  EXPECT_EQ(Place::Of(companion), &refuge);
  world.game.Frames(1);
  ASSERT_FALSE(world.game.questions.empty());
  const std::string news = GameConfig::Format(84300, {companion.Name(), refuge.Name()});
  EXPECT_NE(world.game.questions[0].text.find(news), std::string::npos);
}

// The house keeps a second place next door, so its servant has somewhere to go. He is also under
// orders to march there, and the news must first deal with the order and then with the flight.
TEST(Siege, ALordHearsWhereHisPeopleHaveFledTo) {
  TwoForces world;
  Place& refuge = world.game.AddPlace(R"({"type":1})");
  Role &player = world.game.Player(), &servant = world.game.AddRole(kNeverCaught);
  Force& house = world.game.AddForce(player);
  house.places->Join(world.target);
  house.places->Join(refuge);
  TwoForces::Settle(servant, world.target);
  // No round is played after this order, so he is still in the target when it falls. That he ends
  // up in the refuge is due to his flight and not to the march.
  world.target.commands->FightPlace({&servant}, refuge);
  InRound round;
  Siege::Occupy(world.attacker, world.target, 1, 0);
  round.report.Tell();
  EXPECT_EQ(Place::Of(servant), &refuge);
  ASSERT_EQ(world.game.questions.size(), 1u);
  ExpectInOrder(world.game.questions[0].text,
                {GameConfig::Format(86306, {servant.Name()}),  // he had yet to set out
                 GameConfig::Format(86301, {servant.Name(), refuge.Name()})});
}

TEST(Siege, ALordHearsWhoHasFoundNoOtherPlaceOfHis) {
  TwoForces world;
  world.game.AddPlace();  // next door, and nobody's
  Role& servant = world.game.AddRole(kNeverCaught);
  Force& house = world.game.AddForce(world.game.Player());
  house.places->Join(world.target);
  // The fourth place. The house owns it, but the only road leads to the third, which is nobody's,
  // so the servant finds no way to his own people and leaves the force.
  house.places->Join(world.game.AddPlace());
  TwoForces::Settle(servant, world.target);
  InRound round;
  Siege::Occupy(world.attacker, world.target, 1, 0);
  round.report.Tell();
  EXPECT_FALSE(Force::Of(servant));
  ASSERT_EQ(world.game.questions.size(), 1u);
  ExpectInOrder(world.game.questions[0].text,
                {GameConfig::Format(86311, {servant.Name(), world.target.Name()})});
}

// One against one there is no crowd.
TEST(Siege, GivesTheReasonThatFitsWhoFought) {
  TwoForces world;
  App::Data()->SetUserMode(1);  // he may begin again
  world.game.AddForce(world.game.Player()).places->Join(world.target);
  InRound round;
  // 100000 beat 200000, so a reason is due. With a single defender it is another text than in the
  // case above where two stood against one.
  Siege::Occupy(world.attacker, world.target, 1, 0, {100000, 200000});
  round.report.Tell();
  ASSERT_EQ(world.game.questions.size(), 1u);
  ExpectInOrder(world.game.questions[0].text, {"theirs 100K. " + GameConfig::Text(86309)});
}

// EvenPower gives the strength at which the outcome is open, and that is more than the defender's
// own power. Outlook is then asked at half of it, at exactly that and at twice as much, and must
// choose a different sentence for each.
TEST(Siege, TellsHowItWillGoAtTheGate) {
  TwoForces world(kStrong);
  const int64_t even = Siege::EvenPower(world.target, 3, nullptr);
  EXPECT_GT(even, world.defender.Power());
  const std::pair<int64_t, int32_t> cases[] = {{even / 2, 86302}, {even, 86303}, {2 * even, 86304}};
  for (const auto& [power, text] : cases) {
    EXPECT_EQ(Siege::Outlook(world.target, power, 3), GameConfig::Text(text));
  }
}

// The friend lands in prison either way. What changes is who holds him: the player's own force, or
// strangers, in which case the news adds a hint.
TEST(Siege, WhoHasCaughtHisFriendIsToldWhereTheKeyIs) {
  for (const bool isOurs : {false, true}) {
    TwoForces world;
    Role& player = world.game.Player();
    Role& caught = world.game.AddRole(R"({"cmd":0,"force":0,"wisdom":0,"politics":0})");
    TwoForces::Settle(caught, world.target);
    Relations().Get(player, caught).SetKind(kFriend);
    if (isOurs) world.game.AddForce(player);
    Siege::Occupy(isOurs ? player : world.attacker, world.target, 1, 0);
    ASSERT_TRUE(caught.location->IsInPrison());
    world.game.Frames(1);
    ASSERT_FALSE(world.game.questions.empty());
    const std::string news = GameConfig::Format(
        isOurs ? 86274 : 84808, {caught.Name(), world.target.Name(), GameConfig::Text(86307)});
    EXPECT_NE(world.game.questions[0].text.find(news), std::string::npos);
  }
}

// The player isn't at the siege; he hears of it because the general belongs to his force. The
// powers are the same in both passes, so only the winner decides whether a reason is given.
TEST(Siege, ALordHearsHowItWentWithThoseWhomHeHasSent) {
  for (const int32_t winner : {0, 1}) {
    TwoForces world;
    Role& general = world.game.AddRole(kStrong);
    world.game.AddForce(world.game.Player()).members->Join(general);
    InRound round;
    Siege::Occupy(general, world.target, 1, winner, {420000, 230000});
    round.report.Tell();
    ASSERT_EQ(world.game.questions.size(), 1u);
    // The walls of 100 are the durable value that TwoForces gives the target. If the general wins
    // with 420000 against 230000 there is nothing to explain, and the empty part matches anywhere.
    ExpectInOrder(world.game.questions[0].text,
                  {general.Name(), "power 420K, theirs 230K and walls of 100",
                   winner == 0 ? "" : GameConfig::Text(86308)});  // why the stronger ones lost
  }
}

// Also who serves somebody else himself.
TEST(Siege, WhoHeadsAPlaceHearsOfThoseWhomItSentAndOfThoseWhomItHeldOff) {
  // The player leads a place but no force. In one pass his place is attacked, in the other it
  // sends the attacker, and both attacks fail.
  for (const bool isAttacked : {false, true}) {
    TwoForces world;
    Place& own = world.game.AddPlace(R"({"type":1})");
    (isAttacked ? world.theirs : world.ours).places->Join(own);
    TwoForces::Settle(world.game.Player(), own);
    // Nothing names him head; being the only one settled there is enough. The rest of the test
    // depends on it.
    ASSERT_TRUE(Player::Heads(own));
    Role& attacker = isAttacked ? world.attacker : world.game.AddRole(kWeak);
    if (!isAttacked) TwoForces::Settle(attacker, own);
    // A known starting point for the loss worked out below: if 480 were left after the attack, the
    // news would have to show a change of -20. Only the attacked place may report one.
    own.land->SetSupport(500);
    InRound round;
    Siege::Occupy(attacker, isAttacked ? own : world.target, 1, 1);
    round.report.Tell();
    ASSERT_EQ(world.game.questions.size(), 1u);
    const std::string news = world.game.questions[0].text;
    EXPECT_NE(news.find(attacker.Name()), news.npos);
    const std::string ruined = GameText::Change("support", own.land->Support() - 500);
    EXPECT_EQ(news.find(ruined) != news.npos, isAttacked) << news;
  }
}

// Unlike the lord in the earlier test, the player is a plain member of the conqueror's force.
// Serving it is enough to get the same text.
TEST(Siege, WhoServesTheConquerorIsToldWhereTheKeyIs) {
  TwoForces world;
  Role& player = world.game.Player();
  Role& caught = world.game.AddRole(R"({"cmd":0,"force":0,"wisdom":0,"politics":0})");
  TwoForces::Settle(caught, world.target);
  Relations().Get(player, caught).SetKind(kFriend);
  Force::Of(world.attacker)->members->Join(player);
  Siege::Occupy(world.attacker, world.target, 1, 0);
  ASSERT_TRUE(caught.location->IsInPrison());
  world.game.Frames(1);
  ASSERT_FALSE(world.game.questions.empty());
  const std::string news = GameConfig::Format(86274, {caught.Name(), world.target.Name()});
  EXPECT_NE(world.game.questions[0].text.find(news), std::string::npos);
}

// It would cover the story of his life.
TEST(Siege, NobodyIsAdvisedWhoseLifeEndsWithHisPlace) {
  TwoForces world;
  // Other tests set 1 so that the player can begin again. With 0, losing his only place ends his
  // life.
  App::Data()->SetUserMode(0);
  Role &player = world.game.Player(), &companion = world.game.AddRole(R"({"name":"Pike Late"})");
  world.game.AddForce(player).places->Join(world.target);
  TwoForces::Settle(companion, world.target);
  player.team->Add(companion);
  Siege::Occupy(world.attacker, world.target, 1, 0);
  // Several windows may follow one another, so a few frames are run and all recorded texts are
  // searched for the companion's name.
  world.game.Frames(3);
  ASSERT_FALSE(world.game.questions.empty());
  for (const auto& question : world.game.questions) {
    EXPECT_EQ(question.text.find("Pike Late"), std::string::npos) << question.text;
  }
}

// With one hp the attacker loses the first time, so the place stays where it was and could be
// attacked again. The second call in the same round must answer kWatched without a fight.
TEST(Siege, APlaceCanBeAttackedOnceARound) {
  TwoForces world(kStrong);
  world.attacker.body->SetHp(1);
  EXPECT_EQ(Siege::Challenge(world.attacker, world.target, true), 1);
  EXPECT_EQ(Siege::Challenge(world.attacker, world.target, true), BattleSystem::kWatched);
  EXPECT_EQ(Force::Of(world.target), &world.theirs);
  world.game.AddPlace();
  world.game.PlayRound();
  // The mark is tied to the round: once one has been played, the place counts as not attacked.
  EXPECT_FALSE(Fights().HasAttacked(world.target.tid));
}

}  // namespace
