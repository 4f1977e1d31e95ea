/*
 * Runs the errands of one force against its neighbour and checks what is left of them: soldiers,
 * places, prisoners, feelings, loot and news. Tests build a Neighbours world, in which an envoy
 * sets out from home, is put down in the target place and executes his command at once, without
 * travelling. Arrive ends a command that reports itself done; one that doesn't stays with the
 * force, to be looked up, or cleared with EndAll before he is sent again. Where chance has a say,
 * a test raises a trait or a feeling, or repeats the errand.
 */
#include <gtest/gtest.h>

#include "framework/core/app.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/ai/force_strategy.h"
#include "game/ai/place_ai.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/log/event_log.h"
#include "game/places/place_commands.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_people.h"
#include "game/places/place_prison.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_location.h"
#include "game/roles/role_power.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/thing.h"
#include "game/world/force_commands.h"
#include "game/world/force_places.h"
#include "game/world/place_cmd.h"
#include "tests/support/roads.h"
#include "tests/support/test_game.h"

namespace {

constexpr const char* kAble =
    R"({"level":20,"cmd":95,"force":95,"wisdom":95,"politics":95,"speed":90,"hit":95})";

// Two neighbours, each with a lord. The third place is made where a test needs it.
struct Neighbours {
  Neighbours()
      : game(Roads("1-2:1 2-3:1")),
        lord(game.AddRole(kAble)),
        envoy(game.AddRole(kAble)),
        other(game.AddRole(
            R"({"level":1,"cmd":10,"force":10,"wisdom":10,"politics":10,"feel_ratio":1})")),
        home(game.AddPlace(R"({"type":1,"support":500})")),
        target(game.AddPlace(R"({"type":1,"support":500})")),
        ours(game.AddForce(lord)),
        theirs(game.AddForce(other)) {
    // Nothing names the envoy a servant of ours: he is tied to the force through the place it
    // holds, in which he is settled below.
    ours.places->Join(home);
    theirs.places->Join(target);
    Settle(lord, home);
    Settle(envoy, home);
    Settle(other, target);
  }
  // Membership and whereabouts are kept apart, so both must be set: Join makes him one of the
  // place's people, SetPos puts him there.
  static void Settle(Role& role, Place& place) {
    place.members->Join(role);
    role.location->SetPos(place);
  }
  // As if he had just arrived.
  bool Arrive(PlaceCmdType type, const std::string& target, const std::string& param = {}) {
    // The Ref keeps the command alive until the end of the call, even if the force drops it while
    // it executes.
    const Ref<PlaceCmd> command = ours.commands->Send(home, type, {&envoy}, target, param);
    // The parameter hides the member called target, so the place is fetched by its id. He stands
    // in place 2 whatever the errand is aimed at.
    envoy.location->SetPos(Place::Get("2"));
    // False doesn't mean that nothing happened: a place may be taken, or the command turned round
    // for home. It is then left as Execute leaves it, for the test to look at.
    const bool isDone = command->Execute();
    if (isDone) ours.commands->End(*command);
    return isDone;
  }

  // Must stay the first member: the references below are initialised in the order of their
  // declaration, from what the game hands out.
  TestGame game;
  Role &lord, &envoy, &other;
  Place &home, &target;
  Force &ours, &theirs;
};

TEST(CommandEffects, SoldiersAreDeliveredOnce) {
  Neighbours world;
  // The place changes hands first, so the soldiers come to a friendly place. The next test leaves
  // this out.
  world.ours.places->Join(world.target);
  const int32_t before = world.target.people->Soldier(), hp = world.envoy.body->Hp();
  EXPECT_TRUE(world.Arrive(PlaceCmdType::FightTransport, world.target.tid, "300"));
  EXPECT_EQ(world.target.people->Soldier(), before + 300);
  EXPECT_EQ(world.envoy.body->Hp(), hp);
  EXPECT_TRUE(world.target.members->Has(world.envoy));
}

TEST(CommandEffects, SoldiersComeHomeFromALostPlace) {
  Neighbours world;
  // The target still belongs to the others, so the command isn't done. It lives on with home as
  // its target and the same 300 soldiers on board.
  EXPECT_FALSE(world.Arrive(PlaceCmdType::FightTransport, world.target.tid, "300"));
  const PlaceCmd* command = world.ours.commands->FindOf(world.envoy);
  ASSERT_TRUE(command);
  EXPECT_EQ(command->FindTarget(), &world.home);
  EXPECT_EQ(command->param2, "300");
}

TEST(CommandEffects, WhoTakesAPlaceStaysThere) {
  Neighbours world;
  // Arrive doesn't end a command that returns false, so if none is found for the envoy below,
  // Execute itself has disposed of it.
  EXPECT_FALSE(world.Arrive(PlaceCmdType::FightPlace, world.target.tid));
  EXPECT_EQ(Force::Of(world.target), &world.ours);
  EXPECT_TRUE(world.target.members->Has(world.envoy));
  EXPECT_FALSE(world.ours.commands->FindOf(world.envoy));
}

TEST(CommandEffects, AnArmyTurnsBackFromAHouseInPeace) {
  Neighbours world;
  // Peace is begun by the side under attack; ours does nothing for it, and still its army has to
  // turn back.
  world.theirs.strategy->BeginPeace();
  EXPECT_FALSE(world.Arrive(PlaceCmdType::FightPlace, world.target.tid));
  EXPECT_EQ(Force::Of(world.target), &world.theirs);
  EXPECT_TRUE(world.ours.commands->All(PlaceCmdType::FightPlace).empty());
}

TEST(CommandEffects, WhoTakesNothingIsOnTheWayHome) {
  Neighbours world;
  world.home.members->Add(world.game.Player(), PlaceMemberType::Leader);  // who has sent them
  // A second, able defender stands beside the weak lord, and the envoy comes with a single hp, so
  // that he loses.
  Neighbours::Settle(world.game.AddRole(kAble), world.target);
  world.envoy.body->SetHp(1);
  EventLog::SetDlgDisabled(true);  // as while a round runs
  world.Arrive(PlaceCmdType::FightPlace, world.target.tid);
  EventLog::SetDlgDisabled(false);
  // Counted after dialogs are allowed again: the news of the defeat must have outlived the ban,
  // and come once.
  ASSERT_EQ(world.game.questions.size(), 1u);
  const std::string& news = world.game.questions[0].text;
  EXPECT_NE(news.find(GameText::Several(86293, 1)), news.npos) << news;
}

TEST(CommandEffects, APrisonerIsHandedOverAndFree) {
  Neighbours world;
  Role& captive = world.game.AddRole(kAble);
  // He is one of ours, held in the neighbour's prison; that he belongs to home is what brings him
  // back to ours at the end.
  Neighbours::Settle(captive, world.home);
  world.target.prison->Add(captive);
  // How the gaoler's lord feels about the lord who asks, not the other way round.
  Relations().Get(world.other, world.lord).SetFeel(9000);
  // Even a well-liked envoy can be refused, so he tries up to 50 times and stops as soon as the
  // captive is out.
  for (int i = 0; i < 50 && captive.location->IsInPrison(); ++i) {
    world.Arrive(PlaceCmdType::ForceReturn, captive.tid);
    // A refused errand may still be listed; it is cleared before the same envoy is sent again.
    world.ours.commands->EndAll();
  }
  EXPECT_FALSE(captive.location->IsInPrison());
  EXPECT_TRUE(world.target.prison->IsEmpty());
  EXPECT_EQ(Force::Of(captive), &world.ours);
}

TEST(CommandEffects, WhoIsWonOverLeavesHisCell) {
  Neighbours world;
  Role& captive = world.game.AddRole();
  // He serves the other force but sits in our prison, so winning him over has to change his force
  // and open his cell as well.
  Neighbours::Settle(captive, world.target);
  world.home.prison->Add(captive);
  world.envoy.traits->SetPolitics(1000);  // he can't fail
  world.Arrive(PlaceCmdType::RoleInvite, captive.tid);
  EXPECT_EQ(Force::Of(captive), &world.ours);
  EXPECT_FALSE(captive.location->IsInPrison());
}

TEST(CommandEffects, ThePlayerHearsOfTheRansomThatHisGaolerTook) {
  Neighbours world;
  Role& captive = world.game.AddRole(kAble);
  Neighbours::Settle(captive, world.home);
  Force& players = world.game.AddForce(world.game.Player());
  // The target passes from the neighbour to the player, which makes the player the gaoler whom the
  // envoy has to ask.
  players.places->Join(world.target);
  Neighbours::Settle(world.game.Player(), world.target);
  world.target.prison->Add(captive);
  Relations().Get(world.game.Player(), world.lord).SetFeel(-90000);  // he gives them nothing
  EventLog::SetDlgDisabled(true);                                    // as while a round runs
  world.Arrive(PlaceCmdType::ForceReturn, captive.tid);
  EventLog::SetDlgDisabled(false);
  EXPECT_TRUE(captive.location->IsInPrison());
  ASSERT_EQ(world.game.questions.size(), 1u);
  // The ransom is reckoned from the captive's own scaled power, so the expected text follows from
  // whoever was made here, not from a fixed sum.
  const std::string ransom = GameText::BigNumber(captive.power->Scaled());
  EXPECT_NE(world.game.questions[0].text.find("Coin +" + ransom), std::string::npos);
}

TEST(CommandEffects, ALordHearsWhoHasLeftHim) {
  Neighbours world;
  Role &player = world.game.Player(), &servant = world.game.AddRole();
  world.game.AddForce(player).places->Join(world.target);
  Neighbours::Settle(servant, world.target);
  // Cold towards his lord, warm towards both the envoy and the one who sends him: this makes it
  // likely that he goes within the 50 tries.
  Relations().Get(servant, player).SetFeel(-9000);
  for (Role* role : {&world.lord, &world.envoy}) Relations().Get(servant, *role).SetFeel(9000);
  EventLog::SetDlgDisabled(true);  // as while a round runs
  for (int i = 0; i < 50 && Player::InForce(servant); ++i) {
    world.Arrive(PlaceCmdType::RoleInvite, servant.tid);
    world.ours.commands->EndAll();
  }
  // A frame passes while dialogs are still barred; the question counted below must survive that.
  world.game.Frames(1);
  EventLog::SetDlgDisabled(false);
  EXPECT_EQ(Force::Of(servant), &world.ours);
  ASSERT_EQ(world.game.questions.size(), 1u);
  EXPECT_NE(world.game.questions[0].text.find(servant.Name()), std::string::npos);
  const std::string log = EventLog::Instance()->Text(false);  // without others' news
  EXPECT_NE(log.find(GameConfig::Text(2076)), std::string::npos) << log;
}

TEST(CommandEffects, TricksWorkAgainstTheOtherSide) {
  Neighbours world;
  world.envoy.traits->SetWisdom(1000);  // he can't fail
  Role &general = world.game.AddRole(), &third = world.game.AddRole();
  Neighbours::Settle(general, world.target);
  const Force& against = world.game.AddForce(third);
  // A trick is tried once and then cleared away, so that the envoy is free for the next one.
  const auto send = [&world](PlaceCmdType type, const std::string& target,
                             const std::string& param = {}) {
    world.Arrive(type, target, param);
    world.ours.commands->EndAll();
  };

  const int32_t loyalty = Loyalty::Of(general), feel = Relations().Feel(world.other, third);
  send(PlaceCmdType::SkillAlienate, general.tid);
  EXPECT_LT(Loyalty::Of(general), loyalty);
  // The first id is the force that is talked to, the second the force it is turned against: its
  // leader's feeling for the third lord must sink.
  send(PlaceCmdType::SkillWords, world.theirs.tid, against.tid);
  EXPECT_LT(Relations().Feel(world.other, third), feel);

  // A lie needs an army on the march to call back, so the general is sent against home first.
  world.target.commands->FightPlace({&general}, world.home);
  // Without this check the empty list below would prove nothing, as it might have been empty from
  // the start.
  ASSERT_EQ(world.theirs.commands->All(PlaceCmdType::FightPlace).size(), 1u);
  send(PlaceCmdType::SkillLie, general.tid);
  EXPECT_TRUE(world.theirs.commands->All(PlaceCmdType::FightPlace).empty());
}

TEST(CommandEffects, WhoGivesInServesWhoeverAskedHimTo) {
  Neighbours world;
  world.envoy.traits->SetPolitics(1000);  // he can't fail
  world.ours.SetFame(9000);
  world.Arrive(PlaceCmdType::ForceSurrender, world.theirs.tid);
  // The whole house goes over, its place and its former lord, while the leader of ours stays who
  // he was.
  EXPECT_EQ(Force::Of(world.target), &world.ours);
  EXPECT_EQ(Force::Of(world.other), &world.ours);
  EXPECT_EQ(world.ours.FindLeader(), &world.lord);
}

TEST(CommandEffects, AFriendWhoWasAskedForHelpMarchesAndIsLikedForIt) {
  Neighbours world;
  const Place& enemy = world.game.AddPlace();
  world.envoy.traits->SetPolitics(1000);  // he can't fail
  // Two directions of feeling are in play: the friend's liking for the lord wins his consent, the
  // lord's liking for the friend is what grows by it.
  Relations().Get(world.other, world.lord).SetFeel(9000);
  const int32_t feel = Relations().Feel(world.lord, world.other);
  world.Arrive(PlaceCmdType::ForceHelp, world.theirs.tid, enemy.tid);
  EXPECT_GT(Relations().Feel(world.lord, world.other), feel);
  // The promise turns into a target of his place when his strategy next plans a round.
  world.theirs.strategy->UpdateRound();
  EXPECT_EQ(world.target.ai->Target(), enemy.tid);
}

TEST(CommandEffects, OnlyThoseWhomThePlayerSendsFindHimAnything) {
  for (const bool isSent : {true, false}) {
    Neighbours world;
    App::Data()->SetGuideStep(601);  // before, nothing befalls anybody
    // With a chance of 100, the condition on v.sent decides alone: the errand's parameter "1" must
    // reach the event as sent=1, and without it nothing is found.
    world.game.AddRow("event", "901",
                      R"({"trigger_type":4,"cond":"v.sent=1","chance":"100","type":1,)"
                      R"("param0":"3001,1","param1":"99998","sid":"0"})");
    world.Arrive(PlaceCmdType::RoleExplore, world.home.tid, isSent ? "1" : "");
    EXPECT_EQ(world.game.Player().things->Count("3001") > 0, isSent);
  }
}

TEST(CommandEffects, RaidersFindNoMoreThanThereIs) {
  Neighbours world;
  world.lord.money->SetCount(0);
  world.other.money->SetCount(700);
  world.other.food->SetCount(70);
  for (int i = 0; i < 20; ++i) {
    // Ten burnings and ten robberies in turn, far more than the stock can bear.
    world.Arrive(i % 2 ? PlaceCmdType::SkillRob : PlaceCmdType::SkillBurn, world.target.tid);
    world.ours.commands->EndAll();
  }
  EXPECT_EQ(world.other.money->Count(), 0);
  // Exactly the 700 that the other lord had: what is robbed moves over, and later raids on an
  // empty purse add nothing.
  EXPECT_EQ(world.lord.money->Count(), 700);
  EXPECT_EQ(world.other.food->Count(), 0);
}

// Who serves hears of his lord's envoys as of strangers.
TEST(CommandEffects, ErrandsArePlayersWhereHeCommands) {
  Neighbours world;
  Role& player = world.game.Player();
  Neighbours::Settle(player, world.home);
  // Sends the same harmless errand, lets a frame pass and tells whether the log has changed.
  const auto isTold = [&world] {
    const std::string before = EventLog::Instance()->Text();
    world.Arrive(PlaceCmdType::RoleMove, world.home.tid);
    world.game.Frames(1);
    return EventLog::Instance()->Text() != before;
  };
  world.game->SetPlaceId("");
  EXPECT_FALSE(isTold());
  // The errand and the people are the same as before; his rank in the place is the one thing that
  // changes.
  world.home.members->Find(player)->SetType(PlaceMemberType::Officer);
  EXPECT_TRUE(isTold());
}

TEST(CommandEffects, GiftsLeaveWithTheEnvoyAndNoMoreThanThereAre) {
  Neighbours world;
  const Ref<Thing> sword = world.lord.things->Add("2001");
  world.lord.money->SetCount(300);
  const int32_t before = world.envoy.money->Count();
  CountList gifts;
  // The key picks out this very sword, where an id would mean any of its kind.
  gifts.Set(sword->Key(), 1);
  gifts.Set(kMoneyId, 500);
  // The command isn't executed here, so what the envoy holds below was handed over when he was
  // sent. Of the 500 coin asked for, the 300 that exist go with him.
  world.home.commands->ForceGive({&world.envoy}, world.theirs, gifts);
  EXPECT_EQ(world.envoy.things->FindByKey(sword->Key()), sword.get());
  EXPECT_EQ(world.envoy.money->Count(), before + 300);
  EXPECT_EQ(world.lord.money->Count(), 0);
}

// Who rules can't bring it himself.
TEST(CommandEffects, ThePlayerIsLikedForWhatHisEnvoyGives) {
  Neighbours world;
  Role& player = world.game.Player();
  world.ours.SetLeader(player);
  Neighbours::Settle(player, world.home);
  player.money->SetCount(5000);
  CountList gift;
  gift.Set(kMoneyId, 5000);
  world.home.commands->ForceGive({&world.envoy}, world.theirs, gift);
  // Taken after the gift has left and before it arrives, so the rise must come from the delivery.
  const int32_t feel = Relations().Feel(world.other, player);
  world.envoy.location->SetPos(world.target);
  world.ours.commands->FindOf(world.envoy)->Execute();
  EXPECT_GT(Relations().Feel(world.other, player), feel);
}

TEST(CommandEffects, WhoRefusesIsFlatteredAllTheSame) {
  Neighbours world;
  Role& guest = world.game.AddRole();
  Neighbours::Settle(guest, world.target);
  Relations().Get(guest, world.other).SetFeel(9000);  // his lord: nobody wins him over
  // With a second argument this is his loyalty towards the lord who invites him, not towards the
  // one he serves.
  const int32_t loyalty = Loyalty::Of(guest, world.lord);
  world.Arrive(PlaceCmdType::RoleInvite, guest.tid);
  EXPECT_EQ(Force::Of(guest), &world.theirs);
  EXPECT_GT(Loyalty::Of(guest, world.lord), loyalty);
}

TEST(CommandEffects, AnArmyFightsAsItWasDrawnUp) {
  Neighbours world;
  Role &second = world.game.AddRole(kAble), &third = world.game.AddRole(kAble);
  const RoleList army{&world.envoy, &second, &third};
  for (Role* role : army) Neighbours::Settle(*role, world.home);
  for (int i = 0; i < 3; ++i) Neighbours::Settle(world.game.AddRole(kAble), world.target);
  // Sent directly, because Arrive takes nobody but the envoy along.
  const Ref<PlaceCmd> command =
      world.ours.commands->Send(world.home, PlaceCmdType::FightPlace, army, world.target.tid);
  RoleFormation& formation = *world.envoy.formation;
  // Seats 5, 4 and 3 are given in the order of the army. They are kept by the formation of the
  // envoy, who is first in the list.
  for (int32_t seat = 5; Role * role : army) {
    formation.SetSeat(*role, seat--);
    role->body->SetHp(1);  // they will lose, and go home together
  }

  command->Execute();

  // If they won, the way home would not be tested, so the defeat is made sure of first.
  ASSERT_EQ(Force::Of(world.target), &world.theirs);
  EXPECT_EQ(formation.Seats().Get(world.envoy.tid), 5);
  EXPECT_EQ(formation.Seats().Get(second.tid), 4);
  EXPECT_EQ(formation.Seats().Get(third.tid), 3);
}

}  // namespace
