/*
 * Tests what people feel for each other, the bonds that follow from it, and how rounds, deaths and
 * defeats change both. A record holds the feeling of one person for another, so the two directions
 * are set and read separately; friendship and hatred towards the player follow from that number.
 * Many tests set a feeling, play a round and compare. Those that listen to events take their
 * listener off again before the variables it refers to are gone.
 */
#include "game/relations/relation_system.h"

#include <gtest/gtest.h>

#include "engine/scene/scene_object.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/duel.h"
#include "game/deeds/player_acts.h"
#include "game/log/event_log.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/relations/feelings.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/round_marks.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_body.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "game/world/force_members.h"
#include "tests/support/test_game.h"

namespace {

TEST(RelationRecord, WhoLikesThePlayerIsHisFriendAndWhoHatesHimIsHated) {
  TestGame game;
  Role& role = game.AddRole();
  RelationRecord& feels = Relations().Get(role, game.Player());
  const FeelBands& bands = RelationRecord::bands;
  // The cases run in order on one record, and each depends on the one before. Friendship begins at
  // the good band but ends only below half of it, so the same half that keeps a friend wouldn't
  // make one.
  for (const auto& [feel, kinds] : {std::pair{bands.good - 1, 0},
                                    {bands.good, int{kFriend}},
                                    {bands.good / 2, int{kFriend}},  // he stays one for long
                                    {bands.good / 2 - 1, 0},
                                    {bands.bad + 1, 0},
                                    {bands.bad, int{kHatred}},
                                    {bands.good, int{kFriend}}}) {
    feels.SetFeel(feel);
    EXPECT_EQ(Relations().KindOf(game.Player(), role), kinds) << feel;
  }
}

TEST(RelationRecord, FriendshipGoesWithoutSayingWhereThereIsMore) {
  TestGame game;
  game.AddForce(game.Player());
  Role &wife = game.AddRole(), &neighbour = game.AddRole();
  Relations().Get(game.Player(), wife).SetKind(kLover);
  // Sets the feeling and tells whether a message to the player came up within a frame. The message
  // is answered, so that the next call starts with none waiting.
  const auto isTold = [&game](const Role& role, int32_t feel) {
    Relations().Get(role, game.Player()).SetFeel(feel);
    game.Frames(1);
    const bool isTold = !game.questions.empty();
    if (isTold) game.Answer();
    return isTold;
  };
  // The first value begins the friendship and the second ends it. The neighbour is reported both
  // times, the wife neither time.
  for (const int32_t feel : {RelationRecord::bands.good, 0}) {
    EXPECT_FALSE(isTold(wife, feel)) << feel;
    EXPECT_TRUE(isTold(neighbour, feel)) << feel;
  }
}

TEST(RelationRecord, AttitudesGrowWithinTheirBands) {
  TestGame game;
  const FeelBands& bands = RelationRecord::bands;
  // The edge belongs to the band: a feeling equal to bad is already Bad, and one point more is
  // None.
  EXPECT_EQ(RelationRecord::AttitudeOf(bands.bad), RelationAttitude::Bad);
  EXPECT_EQ(RelationRecord::AttitudeOf(bands.bad + 1), RelationAttitude::None);
  EXPECT_EQ(RelationRecord::AttitudeOf(bands.good2), RelationAttitude::Good2);
  EXPECT_EQ(RelationRecord::AttitudeProgress(bands.good), 0);
  // Progress runs from 0 at the lower edge of a band to 1 at its end, so the middle between two
  // edges gives a half.
  EXPECT_EQ(RelationRecord::AttitudeProgress((bands.good + bands.good2) / 2), 0.5f);
  EXPECT_EQ(RelationRecord::AttitudeProgress(bands.max), 1);
}

TEST(RelationRecord, EachBondGivesAStateOfItsOwn) {
  TestGame game;
  Role &role = game.AddRole(), &first = game.AddRole(), &second = game.AddRole();
  Relations().Get(role, first).AddKind(kLover);
  Relations().Get(role, first).AddKind(kLover);  // they are already
  Relations().Get(role, second).AddKind(kLover, 500);
  // Adding the same bond twice gives one state, so two partners make two states and not three.
  EXPECT_EQ(role.things->OfId("6102").size(), 2u);
  // The amount passed along with the bond goes to what the other side feels for him.
  EXPECT_EQ(Relations().Feel(second, role), 500);

  Relations().Get(role, second).RemoveKind(kLover);
  ASSERT_EQ(role.things->OfId("6102").size(), 1u);
  // Each state names its partner, and that is how the right one is taken away when a single bond
  // ends.
  EXPECT_EQ(role.things->OfId("6102")[0]->Param1(), first.tid);

  // Nobody ends the bond by hand here: the death of the partner has to remove both the state and
  // the relation by the next frame.
  AllRoles().Remove(first);
  game.Frames(1);
  EXPECT_TRUE(role.things->OfId("6102").empty());
  EXPECT_EQ(Relations().RoleIds(role, kLover), Ids());
}

TEST(RelationSystem, FirstFeelingsComeFromTheTableOrAreForTheLord) {
  TestGame game;
  Role &lord = game.AddRole(), &vassal = game.AddRole(), &rebel = game.AddRole();
  Force& force = game.AddForce(lord);
  force.members->Join(vassal);
  force.members->Join(rebel);
  // A row lists pairs of id and feeling, separated by semicolons. The rebel's lord is in his list,
  // so -300 replaces the share of the maximum that the vassal feels for his lord.
  game.AddRow("relation", rebel.tid,
              R"({"a":")" + rebel.tid + R"(","b":"7=1;)" + lord.tid + R"(=-300"})");

  EXPECT_EQ(Relations().Feel(vassal, lord), Feelings::Max() * 45 / 100);
  EXPECT_EQ(Relations().Feel(rebel, lord), -300);
  EXPECT_EQ(Relations().Feel(lord, rebel), 0);
  EXPECT_EQ(Loyalty::Of(rebel), 47);
  // Somebody who serves no force has a loyalty of 70.
  EXPECT_EQ(Loyalty::Of(game.AddRole()), 70);
  EXPECT_EQ(Relations().Find(rebel, lord), nullptr);  // asking begins nothing
}

TEST(RelationSystem, BondsOfTheOtherSideCountWhenAskedFor) {
  TestGame game;
  Role &role = game.AddRole(), &other = game.AddRole();
  Relations().Get(role, other).SetFeel(1000);
  // Each pair has the bonds of the other side and the number of the global factor that applies to
  // them, with 0 for none. Hatred leaves the 1000 as it is, and a lover who is also a friend has a
  // factor of his own.
  for (const auto& [kinds, factor] :
       {std::pair{int{kHatred}, 0}, {int{kLover}, 69}, {kLover | kFriend, 67}}) {
    Relations().Get(other, role).SetKind(kinds);
    // The product is cut to a whole number below, as the expected value has to match exactly.
    const float expected = 1000 * (factor ? GameConfig::GlobalFloat(factor) : 1);
    EXPECT_EQ(Relations().Feel(role, other, true), static_cast<int>(expected)) << kinds;
  }
}

TEST(RelationSystem, OnlyGoodFeelingsFade) {
  TestGame game;
  Role &role = game.AddRole(), &other = game.AddRole(), &third = game.AddRole();
  Relations().Get(role, other).SetFeel(1);
  Relations().Get(other, role).SetFeel(-5);
  Relations().Get(third, role).SetFeel(300);

  // With a person given, just the feelings for him fade. The third one's 300 for somebody else
  // stay untouched here and lose 100 in the general fading below, which gives 200 and not 100.
  Relations().Fade(100, other);
  EXPECT_EQ(Relations().Feel(role, other), 0);  // and not beyond
  Relations().Fade(100);
  EXPECT_EQ(Relations().Feel(role, other), 0);
  // A bad feeling isn't drawn towards zero.
  EXPECT_EQ(Relations().Feel(other, role), -5);
  EXPECT_EQ(Relations().Feel(third, role), 200);
}

TEST(RelationSystem, WhoIsTendedLosesLessAndNobodyComesToHateByBeingLeftAlone) {
  TestGame game;
  Role& player = game.Player();
  Role &left = game.AddRole(), &talkedWith = game.AddRole(), &companion = game.AddRole(),
       &wife = game.AddRole();
  for (const Role* role : {&left, &talkedWith, &companion}) {
    Relations().Get(*role, player).SetFeel(3000);
  }
  Relations().Get(player, wife).AddKind(kLover);
  Relations().Get(wife, player).SetFeel(150);
  PlayerActs::Talk(talkedWith);
  player.team->Add(companion);
  game.PlayRound();

  // A round takes 300 from the one left alone and 100 from the companion, while the one talked
  // with ends just 50 lower.
  EXPECT_EQ(Relations().Feel(left, player), 2700);
  EXPECT_EQ(Relations().Feel(talkedWith, player), 2950);
  EXPECT_EQ(Relations().Feel(companion, player), 2900);
  // The wife has less to lose than a round would take, so she stops at 0 instead of going below
  // it.
  EXPECT_EQ(Relations().Feel(wife, player), 0);
}

TEST(RelationSystem, AFriendLeftAloneIsHeardOfBeforeHeIsLost) {
  TestGame game;
  Ref<EventLog> log = engine::SceneObject::Create("log")->Add<EventLog>();
  const Role& left = game.AddRole();
  Relations().Get(left, game.Player()).SetFeel(RelationRecord::bands.good);
  game.AddRow("lang", "86252", R"({"10":"{0} wonders"})");
  const std::string warning = left.Name() + " wonders";
  bool isWarned = false;
  // Remembers that the warning came in some round, and compares the whole name with the text after
  // it.
  const EventCallback onAdd{[&](const Args& told) {
    isWarned = isWarned || engine::ToText(told[0]).find(warning) != std::string::npos;
  }};
  AppUtil::OnEvent(EventLog::eAddLog, onAdd);
  for (bool isFriend = true; isFriend;) {
    // Taken before the round, because the warning has to come exactly one round ahead: he is still
    // a friend after the round that brings it and no longer one after the next.
    const bool wasWarned = isWarned;
    game.PlayRound();
    isFriend = Relations().KindOf(game.Player(), left) == kFriend;
    // Fails both when he is lost without a warning and when he stays a friend for a round longer
    // than the warning says.
    EXPECT_EQ(isFriend, !wasWarned);
  }
  AppUtil::OffEvent(EventLog::eAddLog, onAdd);
  log->Owner()->Destroy();
}

TEST(RelationSystem, WhoHadHisWordButIsHardlyAFriendAnyMoreIsHeardOf) {
  TestGame game;
  const Ref<EventLog> log = engine::SceneObject::Create("log")->Add<EventLog>();
  game.AddRow("lang", "86318", R"({"10":"Lukewarm: {0}."})");
  Role &late = game.AddRole(), &companion = game.AddRole();
  for (const Role* role : {&late, &companion}) {
    // He has to reach the good band once to become a friend. At 1250 he then remains one, though
    // that alone wouldn't have made him one.
    Relations().Get(*role, game.Player()).SetFeel(RelationRecord::bands.good);
    Relations().Get(*role, game.Player()).SetFeel(1250);
  }
  // This word counts for the first round alone. In the second he gets none, and that costs him the
  // friendship.
  Relations().marks->AddTalk(late);
  game.Player().team->Add(companion);
  std::string told;
  const EventCallback onAdd{[&](const Args& lines) { told += engine::ToText(lines[0]); }};
  AppUtil::OnEvent(EventLog::eAddLog, onAdd);
  // Without a word the one loses 300, the other 100.
  for (const Role* lukewarm : {&late, &companion}) {
    told.clear();
    game.PlayRound();
    EXPECT_NE(told.find("Lukewarm: " + lukewarm->Name() + "."), std::string::npos) << told;
  }
  EXPECT_EQ(Relations().KindOf(game.Player(), late), kNoRelation);
  told.clear();
  // A round takes 100 from a companion, so this gift evens out the next one and no warning is due.
  Relations().Get(companion, game.Player()).AddFeel(100);  // two words, which keep him as he is
  game.PlayRound();
  EXPECT_EQ(told.find("Lukewarm"), std::string::npos) << told;
  AppUtil::OffEvent(EventLog::eAddLog, onAdd);
  log->Owner()->Destroy();
}

TEST(RelationSystem, TimeTakesNobodysFirstRegardButEndsFriendships) {
  TestGame game;
  const Role& player = game.Player();
  Role &stranger = game.AddRole(), &known = game.AddRole(), &friendly = game.AddRole();
  for (const Role* role : {&stranger, &known, &friendly}) {
    // Gives each of the three a first regard of 1500 for the player, before any of them has a
    // record.
    game.AddRow("relation", role->tid, R"({"a":")" + role->tid + R"(","b":"99998=1500"})");
  }
  Relations().Get(known, player).SetFeel(1550);  // by a drink
  // First up to the good band, so that he becomes a friend, then down to where a round without a
  // word ends it.
  for (const int32_t feel : {RelationRecord::bands.good, 1050}) {
    Relations().Get(friendly, player).SetFeel(feel);
  }
  game.PlayRound();
  // The round takes back what the drink added, from 1550 to the 1500 he began with, and no more.
  // The stranger has just his row and serves as the measure.
  EXPECT_EQ(Relations().Feel(known, player), Relations().Feel(stranger, player));
  // A high first regard doesn't save the friendship itself.
  EXPECT_EQ(Relations().KindOf(player, friendly), kNoRelation);
}

TEST(RelationSystem, WhoServesThePlayerWantsToBeKept) {
  TestGame game;
  Role& servant = game.AddRole();
  game.AddForce(game.Player()).members->Join(servant);
  RelationRecord& regard = Relations().Get(servant, game.Player());
  // Below what would keep a friend, and still the feeling for the lord he serves goes on fading:
  // 900 - 100 = 800.
  regard.SetFeel(900);  // no friend any more
  Relations().Fade(100);
  EXPECT_EQ(regard.Feel(), 800);
}

// He stays a friend in any case.
TEST(RelationSystem, NobodyIsWarnedOfLosingALordWhoseFirstRegardLasts) {
  TestGame game;
  // One text is for a friend who is left alone, the other for one who had a word. Both read the
  // same here, so a single search finds either.
  for (const char* warning : {"86252", "86318"}) {
    game.AddRow("lang", warning, R"({"10":"Lukewarm."})");
  }
  Role& lord = game.AddRole();
  game.AddForce(lord).members->Join(game.Player());
  game.AddRow("relation", lord.tid, R"({"a":")" + lord.tid + R"(","b":"99998=1500"})");
  RelationRecord& regard = Relations().Get(lord, game.Player());
  // Once with a word and once without, since each case has a warning of its own.
  for (const bool isTalkedTo : {true, false}) {
    for (const int32_t feel : {RelationRecord::bands.good, 1150}) regard.SetFeel(feel);
    if (isTalkedTo) Relations().marks->AddTalk(lord);
    game.PlayRound();
    EventLog::Print();
    const std::string news = EventLog::Instance()->Text(false);
    EXPECT_EQ(news.find("Lukewarm"), news.npos) << news;
    EXPECT_EQ(Relations().KindOf(game.Player(), lord), kFriend);
  }
}

TEST(RelationSystem, ThievesTakeWhatThereIs) {
  TestGame game;
  Role& player = game.Player();
  player.money->SetCount(player.Power() / 10);  // more than one would take, less than four would
  const Role& thief = game.AddRole(R"({"level":1,"money":1000000})");
  int32_t before = player.money->Count();
  for (int round = 0; round < 30; ++round) {
    // Set anew in each round, because acting on a hatred may change it.
    Relations().Get(thief, player).SetFeel(-1400);
    game.PlayRound();
    const int32_t stolen = before - player.money->Count();
    // One theft takes at most 3 percent of the player's power. He starts with 10 percent, so after
    // three full thefts about 1 percent is left for a fourth, which must take that and not go
    // below zero.
    EXPECT_LE(stolen, player.Power() * 3 / 100);
    EXPECT_GE(player.money->Count(), 0);
    // An enemy may strike instead of stealing, so the player is healed between the rounds.
    player.body->Refill();
    before = player.money->Count();
  }
  // Thirty rounds are enough to empty his purse, in spite of those in which nothing is stolen.
  EXPECT_EQ(before, 0);
}

TEST(RelationSystem, OneChildIsTheHeir) {
  TestGame game;
  Role &first = game.AddRole(), &second = game.AddRole();
  Relations().SetHeir(first);
  // Naming another heir takes the title from the first, so the list holds a single id.
  Relations().SetHeir(second);
  EXPECT_EQ(Relations().RoleIds(game.Player(), kRelativeHeir), Ids{second.tid});
  Relations().SetHeir(second, false);
  EXPECT_FALSE(Relations().IsHeir(second));
}

TEST(RelationSystem, AnotherChildFollowsTheHeirWhoDied) {
  TestGame game;
  Role &first = game.AddRole(), &second = game.AddRole();
  for (const Role* child : {&first, &second}) {
    Relations().Get(game.Player(), *child).SetKind(kRelative | kRelativeParent);
  }
  Relations().SetHeir(second);
  // The heir is no longer among the relatives when he dies, and the title has to pass on all the
  // same.
  Relations().Get(game.Player(), second).RemoveKind(kRelative);  // they had fallen out
  Relations().OnRoleRemove(second);
  EXPECT_EQ(Relations().RoleIds(game.Player(), kRelativeHeir), Ids{first.tid});
  // The last child dies as heir, and nobody is left to follow.
  Relations().OnRoleRemove(first);
  EXPECT_TRUE(Relations().RoleIds(game.Player(), kRelativeHeir).empty());
}

TEST(RelationSystem, AtMostFiveOfThoseWhoHateThePlayerActInARound) {
  TestGame game;
  // Enough money that no theft is cut short, so each one takes the full 5.
  game.Player().things->Add(kMoneyId, 100000);
  std::vector<Role*> enemies;
  for (int i = 0; i < 8; ++i) {
    enemies.push_back(&game.AddRole(R"({"level":1,"power":100,"money":10})"));
    Relations().Get(*enemies.back(), game.Player()).SetFeel(-1400);  // too little for a challenge
  }
  // Static, so that the listener can use it without a capture. It is set to 0 separately because a
  // repeated run in the same process would find the old count.
  static int told;
  told = 0;
  const EventCallback count = [](const Args&) { ++told; };
  AppUtil::OnEvent("role_hit", count);
  const int32_t money = game.Player().things->Count(kMoneyId);
  game.PlayRound();
  // An enemy either strikes, which the event counts, or steals 5, which shows in the money.
  // Together they make the number of those who acted, and that must be 5 of the 8.
  const int32_t thefts = (money - game.Player().things->Count(kMoneyId)) / 5;
  AppUtil::OffEvent("role_hit", count);
  EXPECT_EQ(told + thefts, 5);
}

TEST(RelationSystem, WhoHatesThePlayerChallengesHimOnceWhenHeIsFree) {
  TestGame game;
  Place& place = game.AddPlace();
  Role &player = game.Player(), &enemy = game.AddRole(R"({"level":1,"power":100})");
  place.prison->Add(enemy);
  Relations().Get(enemy, player).SetFeel(-9000);
  // Counts the player's appointments without the standing ones, so what remains are the
  // challenges.
  const auto challenges = [&player] {
    return player.appoints->Except(AppointRecord::kStanding).size();
  };
  game.PlayRound();
  // His hatred is far beyond what a challenge needs, but he sits in a cell.
  EXPECT_EQ(challenges(), 0u);
  place.prison->Remove(enemy);
  game.PlayRound();
  EXPECT_EQ(challenges(), 1u);
  EXPECT_GT(Relations().Feel(enemy, player), -100);  // that has calmed him
}

TEST(RelationSystem, ADefeatIsResentedByTheNextInHisForceToo) {
  TestGame game;
  Place& hall = game.AddPlace();
  game.AddForce(game.AddRole(), R"({"place":1})");
  RoleList ranks;
  // Listed from the highest level to the lowest. The tests below rely on the positions: 1 is the
  // one beaten and 3 is the friend.
  for (const char* level : {"40", "30", "20", "15", "10", "5"}) {
    ranks.push_back(&game.AddRole(R"({"force":50,"cmd":50,"level":)" + std::string(level) + "}"));
    hall.members->Join(*ranks.back());
  }
  Relations().Get(game.Player(), *ranks[3]).AddKind(kFriend);
  // Makes the player's victory certain, which the result 0 stands for.
  for (const char* key : {"atk", "def", "def_m"}) game.Player().SetAttr(key, 500000000);
  ASSERT_EQ(Duel::Fight(game.Player(), *ranks[1], {}), 0);

  std::vector<int32_t> feels;
  for (const Role* role : ranks) feels.push_back(Relations().Feel(*role, game.Player()));
  // The beaten man loses 200 and the next below him 100. The friend after them bears no grudge,
  // the one after him a slight one of 19, and neither the one above nor the lowest is moved.
  EXPECT_EQ(feels, (std::vector<int32_t>{0, -200, -100, 0, -19, 0}));
}

TEST(RelationSystem, ALoadedGameKnowsWhatWasDoneInItsRoundAndNoMore) {
  TestGame game;
  Role& role = game.AddRole();
  const std::string id = role.tid;
  Relations().Get(role, game.Player()).SetFeel(700);
  Relations().marks->Add(RoundMark::Play, role);
  Relations().marks->AddTalk(role);
  const int32_t talks = Relations().marks->TalksLeft(role);
  game.Reload();
  // Done after the game was saved, so loading it again has to forget this mark while it keeps the
  // earlier one.
  Relations().marks->Add(RoundMark::Attack, Role::Get(id));
  game->Load(0);

  const Role& loaded = Role::Get(id);
  EXPECT_EQ(Relations().Feel(loaded, game.Player()), 700);
  EXPECT_TRUE(Relations().marks->Has(RoundMark::Play, loaded));
  EXPECT_FALSE(Relations().marks->Has(RoundMark::Attack, loaded));
  // The talks already used in the round must not be given back by a load.
  EXPECT_EQ(Relations().marks->TalksLeft(loaded), talks);
}

}  // namespace
