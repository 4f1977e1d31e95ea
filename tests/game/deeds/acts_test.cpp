/*
 * Plays out what people do to one another: gifts, nights, bonds, teams, meetings, talk and
 * entering or leaving a house. A TestGame comes first, since Relations() and the other global
 * systems are used on the world it sets up; its roles and places are numbered in the order they
 * are added. Relations().Get(a, b) holds what a feels for b and a's side of their bond. PlayerActs
 * keeps to limits per round through Relations().marks, and clearing those marks stands for a new
 * round. Where chance decides, a test repeats the act or sets feelings to an extreme.
 */
#include "game/deeds/acts.h"

#include <gtest/gtest.h>

#include <tuple>

#include "game/battle/fight_system.h"
#include "game/battle/marry_contest.h"
#include "game/battle/siege.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/deeds/player_acts.h"
#include "game/events/game_event_system.h"
#include "game/log/event_log.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/places/place_self.h"
#include "game/relations/feelings.h"
#include "game/relations/loyalty.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/relations/round_marks.h"
#include "game/roles/random_roles.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/talent_thing.h"
#include "game/things/upgradable_thing.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "tests/support/test_game.h"

namespace {

// The key may be kMoneyId, the id of a kind of thing, or the Key of one particular piece.
CountList Gift(std::string_view key, int32_t count) {
  CountList gift;
  gift.Set(key, count);
  return gift;
}

TEST(Gifts, OnlyWhatIsThereCountsAndChildrenAndThePlayerKeepIt) {
  TestGame game;
  Role &giver = game.AddRole(), &receiver = game.AddRole(R"({"like":"5001-3"})");
  giver.money->SetCount(100);

  // He offers 500 but has 100, so 100 count, and the 3 in the receiver's like row makes them 100 *
  // 3 = 300. With true as the last argument the gift is merely weighed, which is why his 100 coins
  // are still there on the next line.
  EXPECT_EQ(Acts::GiveThing(giver, Gift(kMoneyId, 500), receiver, true).liked, 300);
  EXPECT_EQ(giver.money->Count(), 100);
  // This gift is real and costs the giver 60, yet an ordinary receiver does not put the money in
  // his own purse. The giver has 40 left for the next gift.
  EXPECT_EQ(Acts::GiveThing(giver, Gift(kMoneyId, 60), receiver).price, 60);
  EXPECT_EQ(receiver.money->Count(), 0);

  // The parent's record towards the child carries kRelativeParent. With that bond set the receiver
  // keeps what he gets, and of the 500 offered the 40 that are left change hands.
  Relations().Get(giver, receiver).SetKind(kRelative | kRelativeParent);
  Acts::GiveThing(giver, Gift(kMoneyId, 500), receiver);
  EXPECT_EQ(giver.money->Count(), 0);
  EXPECT_EQ(receiver.money->Count(), 40);

  Role& player = game.Player();
  const int32_t before = player.money->Count();
  receiver.money->SetCount(30);
  Acts::GiveThing(receiver, Gift(kMoneyId, 30), player);
  EXPECT_EQ(player.money->Count(), before + 30) << "he is no lord who lives on presents";
}

TEST(Gifts, APieceThatIsHandedOnIsInOneBag) {
  TestGame game;
  Role &parent = game.AddRole(), &child = game.AddRole();
  Relations().Get(parent, child).SetKind(kRelative | kRelativeParent);
  parent.things->Add("2001");
  parent.things->Add("2001");
  const Ref<Thing> second = parent.things->OfId("2001").back();

  // Both pieces share the id 2001, so the gift names the second one by its Key. Had it stayed in
  // the parent's bag as well, the parent would still count two.
  Acts::GiveThing(parent, Gift(second->Key(), 1), child);

  EXPECT_EQ(parent.things->Count("2001"), 1);
  EXPECT_EQ(child.things->Count("2001"), 1);
}

TEST(Gifts, ASkillComesAsGoodAsItIsAndMakesNoneWorse) {
  TestGame game;
  Role &parent = game.AddRole(), &child = game.AddRole();
  Relations().Get(parent, child).SetKind(kRelative | kRelativeParent);
  // The entry reads id, count, level and star: two copies of 1101 at level 5 with one star, one
  // for each of the two gifts below.
  parent.things->AddList("1101-2-5-1");
  Acts::GiveThing(parent, Gift("1101", 1), child);
  auto* skill = dynamic_cast<UpgradableThing*>(child.things->Find("1101"));
  ASSERT_TRUE(skill);
  EXPECT_EQ(skill->Level(), 5);
  EXPECT_EQ(skill->Star(), 1);

  // The child's own skill is now better than the copy still to come, level 9 against 5 and two
  // stars against one. The second gift must leave the higher values standing.
  skill->SetLevel(9);
  skill->SetStar(2);
  Acts::GiveThing(parent, Gift("1101", 1), child);
  EXPECT_EQ(skill->Level(), 9);
  EXPECT_EQ(skill->Star(), 2);
}

TEST(Gifts, GainNoMoreThanTheRoundAllows) {
  TestGame game;
  Role& role = game.AddRole(R"({"feel_ratio":10})");
  game.Player().money->SetCount(1000000000);
  // Read before the first gift, because giving uses this allowance up.
  const int32_t most = Relations().marks->GiftFeelLeft(role);
  // The first gift of 100000000 already fills the allowance, so the two after it are turned down
  // before payment: 1000000000 - 100000000 = 900000000.
  for (int i = 0; i < 3; ++i) PlayerActs::Give(game.Player(), Gift(kMoneyId, 100000000), role);

  EXPECT_EQ(Relations().Feel(role, game.Player()), most);
  EXPECT_EQ(game.Player().money->Count(), 900000000);  // the later ones weren't taken
}

TEST(Gifts, WhoLeadsNobodyAnyMoreIsNoCheaperThanOthers) {
  TestGame game;
  // Neither of them has been given a force, so a feel_ratio of 12 must make the price no different
  // from a feel_ratio of 1.
  const Role &fallen = game.AddRole(R"({"feel_ratio":12})"),
             &other = game.AddRole(R"({"feel_ratio":1})");
  const Role& player = game.Player();
  EXPECT_EQ(Feelings::Cost(player, 100, fallen), Feelings::Cost(player, 100, other));
}

TEST(Gifts, PleaseMoreWithATalentAndALordLess) {
  TestGame game;
  Role &player = game.Player(), &lord = game.AddRole(R"({"feel_ratio":1})"),
       &vassal = game.AddRole();
  const float before = Feelings::Gain(player, 1000, lord);
  // The talent's value counts in thousandths on top of the plain gain: 200 makes it 1 + 0.2, that
  // is 1.2 times as much.
  player.things->FindOrAddTalent("8221")->SetValue(200);
  EXPECT_FLOAT_EQ(Feelings::Gain(player, 1000, lord), before * 1.2f);
  // The vassal has to be in the lord's place when the force is made, so that the lord has people
  // who count. The drop must outweigh the talent, since the last gain is compared with the one
  // measured without it.
  game.AddPlace(R"({"type":1})").members->Join({&lord, &vassal});
  game.AddForce(lord, R"({"place":"1"})");
  EXPECT_LT(Feelings::Gain(player, 1000, lord), before);  // for all his people count
}

TEST(Invitations, OneARoundAndWhoComesStaysWhereHeStands) {
  TestGame game;
  Role &player = game.Player(), &guest = game.AddRole(), &second = game.AddRole();
  const Force& force = game.AddForce(player);
  const Place& inn = game.AddPlace();
  for (Role* role : {&guest, &second}) {
    // Both stand in the same inn with the highest feeling for the player, so the second has no
    // reason of his own to refuse. What keeps him out is that the round's one invitation is spent.
    role->location->SetPos(inn);
    Relations().Get(*role, player).SetFeel(Feelings::Max());
  }

  PlayerActs::InviteToForce(guest);
  PlayerActs::InviteToForce(second);

  EXPECT_TRUE(force.members->Has(guest));
  EXPECT_TRUE(player.team->Has(guest));
  // Joining the team does not move an invited guest to the player, unlike a companion won through
  // AddTeamMember.
  EXPECT_EQ(guest.location->PosId(), inn.tid);
  EXPECT_FALSE(force.members->Has(second));
}

TEST(Love, AChildHasTheNameOfItsParentAndBothForParents) {
  TestGame game;
  // This row has a name of its own, Old Oak, but the child must be named after the father: Robin,
  // the family part of Robin Hood.
  game.AddRow("role", "100900", R"({"place":1,"power":100,"name":"Old Oak","icon":"1"})");
  Role& partner = game.AddRole(R"({"sex":1,"power":100,"age":60})");
  Role& father = game.AddRole(R"({"sex":0,"power":100,"age":20,"name":"Robin Hood"})");
  // Nights cost mind and a child comes by chance, so the loop below needs mind for many tries and
  // a willing partner. It calls Acts and not PlayerActs, which would allow one night a round.
  father.mind->SetTotal(1000000);
  Relations().Get(partner, father).SetFeel(Feelings::Max());
  while (Relations().ChildCount() == 0) Acts::MakeLoveWith(father, partner);

  // Asks for those to whom the father is a parent, so the result is his children and not his own
  // parents.
  const Ids children = Relations().RoleIds(father, kRelativeParent);
  ASSERT_EQ(children.size(), 1u);
  Role& child = Role::Get(children[0]);
  EXPECT_EQ(RandomRoles::FamilyOf(child.ConfigName()), "Robin");
  EXPECT_TRUE(Relations().IsParent(partner, child));
  EXPECT_EQ(Relations().Feel(child, father), Feelings::Max() / 2);
  // Speed follows from the two other traits, two tenths from wisdom and eight from strength. With
  // wisdom 50 and strength 100 it would be (100 + 800) / 10 = 90.
  EXPECT_EQ(child.traits->Speed(),
            (child.traits->Wisdom() * 2 + child.traits->Strength() * 8) / 10);
}

TEST(Love, AChildLivesWithItsParentAndGrowsUp) {
  TestGame game;
  Place &town = game.AddPlace(R"({"type":1})"), &seat = game.AddPlace(R"({"type":1})");
  // The row puts its role in place 2, the lord's seat, while the player lives in place 1. The
  // child must be found in the town with its parent, whatever the row says.
  game.AddRow("role", "100900", R"({"place":2,"home":2,"power":100,"name":"Old Oak","icon":"1"})");
  Role &lord = game.AddRole(), &partner = game.AddRole(R"({"sex":1,"power":100,"age":20})");
  Force& force = game.AddForce(lord);
  force.places->Join(town);
  force.places->Join(seat);
  seat.members->Join(lord);
  Role& player = game.Player();
  town.members->Join(player);
  player.mind->SetTotal(1000000);
  Relations().Get(partner, player).SetFeel(Feelings::Max());
  while (Relations().ChildCount() == 0) Acts::MakeLoveWith(player, partner);

  const Role& child = Role::Get(Relations().RoleIds(player, kRelativeParent).at(0));
  EXPECT_TRUE(town.members->Has(child));
  EXPECT_EQ(child.location->PosId(), town.tid);
  EXPECT_TRUE(Relations().IsHeir(child));

  // Years are counted on the player, so the test does not depend on how many rounds a year has. A
  // child born at 0 must be 3 when he is three years older.
  const int32_t age = player.growth->Age();
  while (player.growth->Age() < age + 3) game.PlayRound(town.tid);
  EXPECT_EQ(child.growth->Age(), 3);
}

// The player, and a woman who loves him.
struct Couple {
  Couple() {
    game.AddRow("role", "100900", R"({"place":1,"power":100,"name":"Old Oak","icon":"1"})");
    Relations().Get(partner, player).SetFeel(Feelings::Max());
    player.mind->SetTotal(1000000);
  }
  // The count is the total to be reached, not a number to add. It must not exceed six, for from
  // then on nights no longer take place and the loop would not end.
  void HaveChildren(int32_t count) {
    while (Relations().ChildCount() < count) Acts::MakeLoveWith(player, partner);
  }

  // Members are initialised in the order of their declaration and before the constructor's body
  // runs, so the game has to stand above the two people taken from it.
  TestGame game;
  Role& player = game.Player();
  Role& partner = game.AddRole(R"({"sex":1,"power":100,"age":20})");
};

TEST(Love, AChildMayHaveTheTalentsOfBoth) {
  Couple couple;
  // The text is left open on purpose: each row below adds param4 and param5 and the closing brace.
  // The two rows differ in which of these holds 1000, and each parent has one of the two talents.
  // A single child must come out with both, at the parents' level 3.
  const std::string talent = R"({"type":8,"param0":20,"param3":"10;1;10",)";
  couple.game.AddRow("thing", "8901", talent + R"("param4":0,"param5":1000})");
  couple.game.AddRow("thing", "8902", talent + R"("param4":1000,"param5":0})");
  couple.player.things->FindOrAddTalent("8901")->SetLevel(3);
  couple.partner.things->FindOrAddTalent("8902")->SetLevel(3);
  couple.HaveChildren(1);

  const Role& child = Role::Get(Relations().RoleIds(couple.player, kRelativeParent).at(0));
  for (const char* id : {"8901", "8902"}) {
    const auto* theirs = dynamic_cast<const TalentThing*>(child.things->Find(id));
    ASSERT_TRUE(theirs) << id;
    EXPECT_EQ(theirs->Level(), 3);
  }
}

TEST(Love, SixChildrenAreEnough) {
  Couple couple;
  // Sets the number alone, without making any children. At six there is no price to quote, and the
  // mind left untouched by 20 tries shows that the refusal does not depend on luck.
  Relations().SetChildCount(6);
  EXPECT_FALSE(Acts::PriceOfNight(couple.player, couple.partner));
  for (int i = 0; i < 20; ++i) Acts::MakeLoveWith(couple.player, couple.partner);
  EXPECT_EQ(couple.player.mind->Total(), 1000000);
}

TEST(Love, ANightIsSpentOnceARoundAndChildrenMakeThemRarer) {
  Couple couple;
  // Twenty tries in one round amount to one night at the most, hence no more than one child.
  for (int i = 0; i < 20; ++i) PlayerActs::MakeLoveWith(couple.partner);
  EXPECT_LE(Relations().ChildCount(), 1);
  // Taken with no child or one, so it lies before the two children that the next line brings
  // about, and the later chance must be strictly lower.
  const float chance = Acts::ChanceOfNight(couple.player, couple.partner);
  couple.HaveChildren(2);
  EXPECT_LT(Acts::ChanceOfNight(couple.player, couple.partner), chance);
}

TEST(Love, ANightTakesWhatWasSaid) {
  for (const char* partnerRow : {R"({"sex":0,"power":9000,"age":20})",  //
                                 R"({"sex":1,"power":9000,"age":20})"}) {
    TestGame game;
    game.AddRow("role", "100900", R"({"place":1,"power":100,"name":"Old Oak","icon":"1"})");
    Role &role = game.AddRole(R"({"sex":0,"power":100,"age":20})"),
         &partner = game.AddRole(partnerRow);
    // One point of mind does not pay for a night with this partner, so no price is given. An empty
    // result means that the night cannot be had, not that it is free.
    role.mind->SetTotal(1);
    EXPECT_FALSE(Acts::PriceOfNight(role, partner));
    role.mind->SetTotal(1000000);
    role.money->SetCount(20);
    Relations().Get(partner, role).SetFeel(Feelings::Max());
    // A try may come to nothing without costing anything, so the loop below goes on until the mind
    // first falls. Exactly one night has then been paid for, and what is missing must match this
    // price, which is why it is read beforehand.
    const std::optional<Acts::NightPrice> price = Acts::PriceOfNight(role, partner);
    ASSERT_TRUE(price);

    while (role.mind->Total() == 1000000) Acts::MakeLoveWith(role, partner);
    EXPECT_EQ(role.mind->Total(), 1000000 - price->mind);
    EXPECT_EQ(role.money->Count(), 20 - price->money);
  }
}

TEST(Love, IsNeverAskedOfTheNearestNorOfTheYoung) {
  struct Case {
    int32_t age, ours, theirs;  // his age, and what each is to the other
    bool isAsked;
  };
  constexpr int32_t kParent = kRelativeParent, kChild = kRelativeChild, kBro = kRelativeBro;
  // Ages 18 and 17 mark the border on either side. In the last case the bond stands in the other's
  // record alone, and that must be enough for a refusal: both directions have to be looked at.
  for (const Case& now : {Case{18, kFriend, 0, true}, Case{17, kFriend, 0, false},
                          Case{30, kParent, kChild, false}, Case{30, kChild, kParent, false},
                          Case{30, kBro, kBro, false}, Case{30, 0, kChild, false}}) {
    TestGame game;
    Role &player = game.Player(), &other = game.AddRole();
    player.growth->SetAge(40);
    other.growth->SetAge(now.age);
    // This is the token for a lover's bond, so when the request fails it is the age or the kinship
    // that stops it, not a poor gift. It is used up when the request succeeds and kept when it
    // does not.
    player.things->Add("3405");
    Relations().Get(player, other).SetKind(now.ours);
    Relations().Get(other, player).SetKind(now.theirs);

    PlayerActs::CreateRelation(player, kLover, Gift("3405", 1), other);

    EXPECT_EQ((Relations().KindOf(player, other) & kLover) != 0, now.isAsked) << now.ours;
    EXPECT_EQ(player.things->Count("3405"), now.isAsked ? 0 : 1);  // nothing changes hands

    // Nor do they spend a night, whatever an older game has made of them.
    Relations().Get(player, other).SetKind(now.ours | kLover);
    Relations().Get(other, player).SetFeel(Feelings::Max());
    player.mind->SetTotal(1000000);
    const int64_t mind = player.mind->Total();
    // One success in 20 tries is enough to lower the mind, so an unchanged total means that the
    // night was refused outright. The kLover bond set above must not open the way to it.
    for (int i = 0; i < 20; ++i) Acts::MakeLoveWith(player, other);
    EXPECT_EQ(player.mind->Total() < mind, now.isAsked) << now.ours;
  }
}

TEST(Love, WhoIsTooTiredHearsThatAndMayAskAgain) {
  TestGame game;
  Role &player = game.Player(), &partner = game.AddRole(R"({"sex":1,"power":9000,"age":20})");
  player.growth->SetAge(20);
  player.mind->SetTotal(0);
  PlayerActs::MakeLoveWith(partner);
  EventLog::Print();
  const std::string told = EventLog::Instance()->Text();
  EXPECT_NE(told.find("More mind is needed"), std::string::npos) << told;
  // A refusal for want of mind must leave no mark, or he could not ask again in this round once he
  // has the mind for it.
  EXPECT_FALSE(Relations().marks->Has(RoundMark::MakeLove, partner));
}

TEST(Love, NeitherAStoryNorAContestNorALikenessLeadsToTheYoung) {
  // The event names 100002, the second role added below, who is the young one. The fight names the
  // first, 100001.
  TestGame game(TestApp::Tables{
      {"event", R"({"901":{"id":"901","type":5,"param0":"0","param1":"100002","param3":"4"}})"},
      {"fight", R"({"41":{"id":"41","type":2,"role":"100001"}})"}});
  game.AddPlace();
  game.AddRole(R"({"sex":1,"place":1,"power":100})");
  Role& young = game.AddRole(R"({"sex":0,"place":1,"power":100,"marry":1,"age":17})");
  while (!Fights().contest->IsOn()) game.PlayRound();
  // The same contest and the same event are run at 17 and then at 18. The young case has to come
  // first, because the bond made in the other would still be there.
  for (const bool isAdult : {false, true}) {
    if (isAdult) young.growth->SetAge(18);
    Fights().contest->Appoint(false);
    Events().Run("901");
    EXPECT_EQ(Fights().contest->WinnerId(), isAdult ? young.tid : "");
    EXPECT_EQ(Relations().KindOf(game.Player(), young), isAdult ? kLover : kNoRelation);
  }
  // A role made in the likeness of one whose row is too young is lifted to 18, so this way does
  // not get round the age either.
  EXPECT_EQ(AllRoles().random->Make(young, 1).growth->Age(), 18);  // whose row says 17
}

TEST(Love, IsNothingBetweenTheChildrenOfOneParent) {
  TestGame game;
  Role &parent = game.AddRole(), &first = game.AddRole(R"({"age":20})"),
       &second = game.AddRole(R"({"age":20})");
  // Shows that nothing else stands between the two. No record is set from one to the other later
  // on, so the refusal at the end must be found through the parent they share.
  ASSERT_TRUE(Acts::CanBeLovers(first, second));
  for (const Role* child : {&first, &second}) {
    Relations().Get(parent, *child).SetKind(kRelative | kRelativeParent);
    Relations().Get(*child, parent).SetKind(kRelative | kRelativeChild);
  }
  EXPECT_FALSE(Acts::CanBeLovers(first, second));
}

TEST(Bonds, ATokenSettlesItAndIsUsedUp) {
  TestGame game;
  Role &pupil = game.Player(), &master = game.AddRole(R"({"level":9})");
  pupil.things->Add("3406");
  master.traits->SetSame(10);
  // The check answers with the objection as text, and an empty text means that the request is
  // heard. There has to be an objection without a gift, or the token would prove nothing.
  ASSERT_NE(Acts::CheckCreateRelation(pupil, kMaster, {}, master), "");

  Acts::CreateRelation(pupil, kMaster, Gift("3406", 1), master);

  EXPECT_EQ(Relations().KindOf(pupil, master) & kMaster, kMaster);
  // The token does more than settle the bond: it lifts the master's feeling to the highest there
  // is.
  EXPECT_EQ(Relations().Feel(master, pupil), Feelings::Max());
  EXPECT_EQ(pupil.things->Count("3406"), 0);
}

TEST(Bonds, TheGiftOnTheTableIsNamedBesideWhatIsExpected) {
  TestGame game;
  Role &pupil = game.Player(), &master = game.AddRole(R"({"level":9})");
  pupil.money->SetCount(1000);
  const std::string bare = Acts::CheckCreateRelation(pupil, kMaster, {}, master);
  const std::string told = Acts::CheckCreateRelation(pupil, kMaster, Gift(kMoneyId, 100), master);
  // The objection stays the same word for word, and the worth of the gift is added behind it. 100
  // coins are worth 100 here.
  EXPECT_EQ(told, bare + " This one is worth 100.");
}

TEST(Bonds, ANoSaysWhetherMoreWouldHaveHelped) {
  constexpr int32_t kMost = 25000;  // that counts
  for (const int32_t coin : {100, kMost}) {
    TestGame game;
    Role &player = game.Player(), &other = game.AddRole(R"({"feel_ratio":1})");
    player.growth->SetLevel(20);
    player.money->SetCount(coin);
    // The lowest feeling holds the chance at 0% even for the largest gift that counts, so the
    // answer is a certain no for both sums.
    Relations().Get(other, player).SetFeel(-Feelings::Max());
    Acts::CreateRelation(player, kRelative, Gift(kMoneyId, coin), other);
    EventLog::Print();
    const std::string no = EventLog::Instance()->Text();
    EXPECT_NE(no.find("The chance was 0%"), std::string::npos) << no;
    const std::string more = "up to " + GameText::BigNumber(kMost);
    // After 100 coins a larger gift could still have counted, so the answer names the limit. After
    // 25000 nothing more would count, and the hint must be missing.
    EXPECT_EQ(no.find(more) != std::string::npos, coin < kMost) << no;
    EXPECT_GT(Relations().Feel(other, player), -Feelings::Max());  // the gift has pleased him
  }
}

TEST(Bonds, AreRefusedToTheFarWeakerAndNobodyIsLoverAndRelative) {
  constexpr int32_t kNone = 0;
  // The columns are the bond asked for, the one already there, the other's level and whether the
  // request is heard. Both tokens are offered in each case, so a refusal comes from the present
  // bond or from the level. For a master level 12 is still heard, while 40 is too far above.
  for (const auto& [kind, present, theirLevel, isHeard] : {std::tuple{kLover, kNone, 1, true},
                                                           {kLover, int{kRelative}, 1, false},
                                                           {kRelative, kNone, 1, true},
                                                           {kRelative, int{kLover}, 1, false},
                                                           {kLover, kNone, 40, false},
                                                           {kRelative, kNone, 40, false},
                                                           {kMaster, kNone, 12, true},
                                                           {kMaster, kNone, 40, false}}) {
    TestGame game;
    Role &player = game.Player(), &other = game.AddRole();
    player.growth->SetAge(20);
    other.growth->SetLevel(theirLevel);
    player.things->Add("3405");
    player.things->Add("3406");
    Relations().Get(player, other).SetKind(present);
    const CountList gift = ParseCountList("3405;3406");
    EXPECT_EQ(Acts::CheckCreateRelation(player, kind, gift, other).empty(), isHeard)
        << kind << " " << present << " " << theirLevel;
  }
}

TEST(Bonds, AMasterOfTheSameHouseIsWonSooner) {
  TestGame game;
  Role &player = game.Player(), &master = game.AddRole();
  Place &house = game.AddPlace(R"({"type":1})"), &other = game.AddPlace(R"({"type":1})");
  Relations().Get(master, player).SetFeel(2000);
  house.members->Join(master);
  // He begins in another house, so moving him into the master's is the one thing that changes
  // between the two chances. Joining a second house takes him over from the first.
  other.members->Join(player);
  const float chance = Acts::ChanceOfRelation(player, kMaster, {}, master);
  house.members->Join(player);
  EXPECT_GT(Acts::ChanceOfRelation(player, kMaster, {}, master), chance);
}

TEST(Bonds, OneAsksOnceARound) {
  TestGame game;
  Role &player = game.Player(), &other = game.AddRole();
  // With this feeling the request is refused, but the gift is gone all the same. Three tries cost
  // a single gift, 1000 - 100 = 900, since the later two are stopped before anything is taken.
  Relations().Get(other, player).SetFeel(-Feelings::Max());
  player.money->SetCount(1000);
  for (int i = 0; i < 3; ++i)
    PlayerActs::CreateRelation(player, kRelative, Gift(kMoneyId, 100), other);
  EXPECT_EQ(player.money->Count(), 900);
}

TEST(Bonds, TheStrongerOneTeachesWhoeverAsks) {
  TestGame game;
  Role &player = game.Player(), &other = game.AddRole();
  // He asks for a master but is the stronger, level 20 against 12, so the parts are exchanged and
  // he becomes the teacher.
  player.growth->SetLevel(20);
  other.growth->SetLevel(12);
  player.things->Add("3406");
  Relations().Get(other, player).SetFeel(100);
  Acts::CreateRelation(player, kMaster, Gift("3406", 1), other);
  other.growth->SetLevel(40);  // who has outgrown him remains his pupil

  // kMaster stands in the pupil's record towards the master, not in the master's own. This is the
  // reverse of kRelativeParent, which the parent's record carries, so mind the order of the
  // arguments. Asking for kMasterOrPupil finds the bond from either end.
  EXPECT_EQ(Relations().KindOf(player, other) & kMaster, kNoRelation);
  EXPECT_EQ(Relations().KindOf(other, player) & kMaster, kMaster);
  EXPECT_EQ(Relations().RoleIds(player, kMasterOrPupil), Ids{other.tid});
  EXPECT_TRUE(Acts::IsMasterOf(player, other));

  const int32_t before = Relations().Feel(other, player);
  // The teacher ends it, though the bond is written in the pupil's record, so that side must be
  // cleared too. With no gift to soften it, the pupil's feeling drops.
  Acts::BreakRelation(player, kMaster, {}, other);
  EXPECT_EQ(Relations().KindOf(other, player) & kMaster, kNoRelation);
  EXPECT_EQ(Relations().RoleIds(player, kMasterOrPupil), Ids{});
  EXPECT_LT(Relations().Feel(other, player), before);
}

TEST(Bonds, WhoWasNotHeardMayAskBetterInTheSameRound) {
  TestGame game;
  Role &pupil = game.Player(), &master = game.AddRole(R"({"level":9})");
  pupil.things->Add("3406");
  // Without a gift the request meets an objection and is not put to the master at all, so the
  // round's one chance to ask is kept for the next line. A request that is heard and then declined
  // does use it up.
  PlayerActs::CreateRelation(pupil, kMaster, {}, master);
  PlayerActs::CreateRelation(pupil, kMaster, Gift("3406", 1), master);
  EXPECT_EQ(Relations().KindOf(pupil, master) & kMaster, kMaster);
}

TEST(Bonds, ARichGiftEndsThemWithoutAGrudge) {
  for (const int32_t money : {0, 1000000}) {
    TestGame game;
    Role& other = game.AddRole();
    game.Player().money->SetCount(money);
    Relations().Get(game.Player(), other).SetFeel(1000);
    Relations().Get(game.Player(), other).AddKind(kLover);
    // The bond ends in both cases; what the gift changes is the feeling left behind, which falls
    // below 0 when nothing is paid. With 0 the gift holds no coins.
    Acts::BreakRelation(game.Player(), kLover, Gift(kMoneyId, money), other);
    EXPECT_FALSE(Relations().Get(game.Player(), other).Has(kLover));
    EXPECT_EQ(Relations().Feel(other, game.Player()) < 0, money == 0);
  }
}

TEST(Teams, TakeFiveBesidesTheLeader) {
  TestGame game;
  std::vector<Role*> roles;
  for (int i = 0; i < 6; ++i) {
    roles.push_back(&game.AddRole());
    PlayerActs::AddTeamMember(game.Player(), *roles.back());
  }
  // The sixth finds no room. The leader is not among the members' ids, so five is the number
  // beside him.
  EXPECT_EQ(game.Player().team->MemberIds().size(), 5u);
  EXPECT_FALSE(PlayerActs::RemoveTeamMember(game.Player(), *roles[0]));  // he has just come
  // Opens a new round, after which the first member no longer counts as just arrived.
  Relations().marks->Clear();
  EXPECT_TRUE(PlayerActs::RemoveTeamMember(game.Player(), *roles[0]));
}

TEST(Teams, AFriendWhoComesStaysForYearsAndAsLongAsHeIsOne) {
  TestGame game;
  Role &player = game.Player(), &companion = game.AddRole();
  game.AddForce(player);
  const Ref<RelationRecord> bond(&Relations().Get(player, companion));
  RelationRecord& feels = Relations().Get(companion, player);
  // A loyalty below 100 means that another could win him over.
  const auto isWonOver = [&companion] { return Loyalty::Of(companion) < 100; };
  feels.SetFeel(3000);
  companion.location->SetPos(game.AddPlace());
  Acts::AddTeamMember(player, companion);
  EXPECT_EQ(companion.location->PosId(), player.location->PosId());
  EXPECT_FALSE(isWonOver());
  // Having just come protects him, but not once he dislikes the player: at -500 he can be won over
  // at once.
  feels.SetFeel(-500);
  EXPECT_TRUE(isWonOver());
  // At 1900 he is no longer a friend, so what keeps him loyal now is that he came a short while
  // ago. That wears off within the five years below, and then friendship alone can hold him, which
  // 3000 brings back.
  feels.SetFeel(1900);
  EXPECT_FALSE(bond->Has(kFriend));
  EXPECT_FALSE(isWonOver());
  for (const int year = game->Year(); game->Year() < year + 5;) game.PlayRound();
  EXPECT_TRUE(isWonOver());
  feels.SetFeel(3000);
  EXPECT_FALSE(isWonOver());
}

// What the player is told about it, his place must be able to rely on.
TEST(Teams, WhoIsSentHomeIsThereToDefendIt) {
  TestGame game;
  Role &player = game.Player(), &companion = game.AddRole();
  Place &home = game.AddPlace(), &away = game.AddPlace();
  game.AddForce(player, R"({"place":"1"})");
  home.members->Join({&player, &companion});
  Acts::AddTeamMember(player, companion);
  // The companion moves along with the player, so although both belong to the home, nobody is
  // there to defend it.
  player.team->MoveTo(away);
  EXPECT_EQ(Siege::DefendingPower(home, nullptr), 0);

  Acts::RemoveTeamMember(player, companion);
  EXPECT_EQ(companion.location->PosId(), home.tid);
  // The player is still away, so the defence is exactly the companion's own power. It would stay 0
  // if he were sent home in name but left standing elsewhere.
  EXPECT_EQ(Siege::DefendingPower(home, nullptr), companion.Power());
}

TEST(Teams, FollowWhoIsFreeToAndNotBelowThem) {
  TestGame game;
  Role &player = game.Player(), &lord = game.AddRole(), &host = game.AddRole(),
       &rival = game.AddRole(), &prisoner = game.AddRole(), &guest = game.AddRole(),
       &child = game.AddRole(R"({"age":9})");
  Place &town = game.AddPlace(R"({"type":1})"), &seat = game.AddPlace(R"({"type":1})");
  game.AddForce(lord, R"({"place":"1"})");
  const Force& theirs = game.AddForce(rival, R"({"place":"2"})");
  // Whoever joins first leads the place, so the host ranks above the player, and the guest does
  // not.
  town.members->Join({&host, &player, &guest, &child});
  seat.members->Join({&rival, &prisoner});
  seat.prison->Add(prisoner);

  // Four refusals for four reasons: the host leads the player's own town, the rival rules a force,
  // the prisoner is not free and the child is too young.
  for (Role* role : {&host, &rival, &prisoner, &child}) {
    PlayerActs::AddTeamMember(player, *role);
    EXPECT_FALSE(player.team->Has(*role)) << role->tid;
  }
  // A refused request must not have pulled the rival out of his own force.
  EXPECT_TRUE(theirs.members->Has(rival));

  // Friendship makes up for the difference in rank, so the host now comes along. The guest, who is
  // no leader, needs no such bond.
  Relations().Get(player, host).AddKind(kFriend);
  for (Role* role : {&host, &guest}) {
    PlayerActs::AddTeamMember(player, *role);
    EXPECT_TRUE(player.team->Has(*role)) << role->tid;
  }
}

TEST(Meetings, ADayOutPleasesOnceARound) {
  TestGame game;
  Role &player = game.Player(), &partner = game.AddRole(R"({"level":30})");
  player.money->SetCount(100000);
  PlayerActs::PlayWith(partner);
  const int32_t feel = Relations().Feel(partner, player), money = player.money->Count();
  EXPECT_GT(feel, 0);
  EXPECT_LT(money, 100000);
  // The second outing in a round must neither please nor cost anything, so both values are
  // compared with those after the first.
  PlayerActs::PlayWith(partner);
  EXPECT_EQ(Relations().Feel(partner, player), feel);
  EXPECT_EQ(player.money->Count(), money);
}

TEST(Meetings, ADayOutTeachesWhatBothCan) {
  TestGame game;
  game.AddRow("thing", "1900", R"({"type":1,"param3":"40;10;4","drop_old":100})");
  Role &player = game.Player(), &partner = game.AddRole();
  player.money->SetCount(100000);
  for (Role* role : {&player, &partner}) {
    // The cast to a reference throws if the thing cannot be upgraded, so a wrong row ends the test
    // here.
    dynamic_cast<UpgradableThing&>(*role->things->Add("1900")).SetLevel(1);
  }
  Acts::PlayWith(player, partner);
  // The one who asks for the day gains a copy of the skill they share. The partner keeps his and
  // gains none.
  EXPECT_EQ(player.things->Count("1900"), 2);
  EXPECT_EQ(partner.things->Count("1900"), 1);
}

TEST(Meetings, AnAttackOnTheGoodIsResentedAndMakesBad) {
  TestGame game;
  Role &player = game.Player(), &good = game.AddRole(R"({"good":50})");
  // Five of them leave one to be found for the second attack even if the first uses one up.
  player.things->Add("2281", 5);
  PlayerActs::Attack(good, *player.things->Find("2281"));
  const int32_t feel = Relations().Feel(good, player), conscience = player.traits->Good();
  EXPECT_LT(feel, 0);
  EXPECT_LT(conscience, 0);
  // A second attack in the same round changes neither the victim's feeling nor the player's
  // conscience.
  PlayerActs::Attack(good, *player.things->Find("2281"));  // he is on his guard now
  EXPECT_EQ(Relations().Feel(good, player), feel);
  EXPECT_EQ(player.traits->Good(), conscience);
}

// Whatever is divided or multiplied here may be nothing, or more than a number holds.
TEST(Acts, HoldBetweenThoseWhoHaveNothingAndThoseWhoHaveAll) {
  TestGame game;
  // One of the two has next to nothing, the other has values at or near the limit of a 32-bit
  // number. Every act is tried in both directions, so each extreme is met as giver and as
  // receiver.
  const RoleList people{&game.AddRole(R"({"age":20})"),
                        &game.AddRole(R"({"sex":1,"age":20,"level":500,"atk":2000000000,
      "def":2000000000,"force":2000000000,"politics":2000000000,"fame":2000000000,"good":-2000000000,
      "money":2147483647,"feel_ratio":1000000,"exp":2147483647,"same":2000000000})")};
  for (Role* role : people) {
    role->things->Add("2001");
    role->things->Add("1101");
    for (Role* other : people) {
      if (role == other) continue;
      // INT32_MIN lies far below the lowest feeling in ordinary use and has no positive
      // counterpart in 32 bits, so turning its sign round there would overflow.
      for (const int64_t feel : {int64_t{Feelings::Max()}, int64_t{INT32_MIN}}) {
        const CountList gift = Gift(kMoneyId, INT32_MAX);
        Relations().Get(*other, *role).SetFeel(feel);
        Acts::Answer(*other);
        Acts::PlayWith(*role, *other);
        for (const Ref<Thing>& thing : role->things->All()) Acts::Attack(*role, *other, *thing);
        Acts::MakeLoveWith(*role, *other);
        for (const RelationKind kind : {kMaster, kLover, kRelative}) {
          Acts::CreateRelation(*role, kind, gift, *other);
          // The request above may have been refused, so the bond is set by hand. BreakRelation
          // then has something to end in each case.
          Relations().Get(*role, *other).AddKind(kind, INT32_MAX);
          Acts::BreakRelation(*role, kind, gift, *other);
        }
        Acts::GiveGift(*role, gift, *other);
        role->team->Add(*other);
        role->team->SetMindTotal(INT32_MAX);
        role->team->SetMindTotal(INT32_MIN);
        Relations().Fade(INT32_MAX);
      }
      // Most of the test is that the calls above return at all. What is checked afterwards is that
      // the feeling has not gone past its limit and the mind has not fallen below nothing.
      EXPECT_LE(Relations().Feel(*role, *other), Feelings::Max());
      EXPECT_GE(role->mind->Total(), 0);
    }
  }
}

// ---- talk ----

TEST(Talk, HasSaidAllAfterThreeTimesARound) {
  TestGame game;
  Role &one = game.AddRole(), &other = game.AddRole();
  // Five talks are tried with each of them, one alone and one through TalkToAll. Both ways must
  // stop counting after the third, which leaves 3 * kAnswerFeel.
  for (int i = 0; i < 5; ++i) {
    PlayerActs::Talk(one);
    PlayerActs::TalkToAll({&other});
  }
  for (const Role* role : {&one, &other}) {
    EXPECT_EQ(Relations().Feel(*role, game.Player()), 3 * Acts::kAnswerFeel);
  }
}

TEST(Talk, OverDrinksBringsMoreOrNothingAndIsPaidForInAnyCase) {
  TestGame game;
  int wasted = 0;
  for (int i = 0; i < 40; ++i) {
    // A new role for each try starts with no feeling and has not yet talked this round, so the
    // feeling afterwards is what this one talk brought.
    Role& role = game.AddRole();
    game.Player().money->SetCount(1000);
    PlayerActs::Talk(role, true);
    EXPECT_LT(game.Player().money->Count(), 1000);
    const int32_t feel = Relations().Feel(role, game.Player());
    EXPECT_TRUE(feel == 0 || feel > Acts::kAnswerFeel) << feel;
    wasted += feel == 0;
  }
  // Luck decides, so both outcomes have to turn up among the 40 tries: at least one wasted and at
  // least one that pleased.
  EXPECT_GT(wasted, 0);
  EXPECT_LT(wasted, 40);
}

TEST(Talk, SaysSomethingElseEachTime) {
  TestGame game;
  // The answer reaches the screen with the next frame, so the text is read after Frames and before
  // Answer closes the question.
  const auto talk = [&game](Role& role) {
    Acts::Answer(role);
    game.Frames(1);
    const std::string said = game.questions.back().text;
    game.Answer();
    return said;
  };
  // No relation, then single bits of the kind one after another, then a parent, since what is said
  // depends on how the two stand.
  for (const int32_t kind : {0, 1, 2, 4, 8, 16, kRelative | kRelativeParent}) {
    Role& role = game.AddRole(R"({"talk":"Own."})");
    Relations().Get(game.Player(), role).SetKind(kind);
    std::string last;
    for (int i = 0; i < 20; ++i) {
      const std::string said = talk(role);
      EXPECT_NE(said, last) << "relation " << kind;
      // The bar separates the lines in a talk row, so it must not appear in what is said.
      EXPECT_EQ(said.find('|'), said.npos);
      last = said;
    }
  }

  Role &first = game.AddRole(R"({"talk":"First."})"),
       &second = game.AddRole(R"({"talk":"Second."})");
  EXPECT_TRUE(talk(first).find("First.") != std::string::npos);
  EXPECT_TRUE(talk(second).find("Second.") != std::string::npos);
  EXPECT_NE(talk(first), talk(second));

  Role& deaf = game.AddRole(R"({"talk":"PARDON?|NO."})");
  // Two talks are thrown away; the third must bring the part before the bar.
  talk(deaf), talk(deaf);
  EXPECT_TRUE(talk(deaf).find("PARDON?") != std::string::npos);
}

TEST(Talk, WithManyIsToldInALine) {
  TestGame game;
  RoleList friends;
  for (int i = 0; i < 20; ++i) friends.push_back(&game.AddRole());
  PlayerActs::TalkToAll(friends);
  game.Frames(1);
  const std::string told = game.questions.back().text;
  // Three are named and the rest are counted, 20 - 3 = 17.
  EXPECT_TRUE(told.find(" and 17 others") != std::string::npos) << told;
}

// ---- sects ----

struct Entry {
  // A piece of a row without braces, to be set into the place's row below; the role's row is
  // complete.
  const char* place;
  const char* role;
  bool enters;
};

TEST(ClassEntry, OpensTheDoorToThoseWhoFit) {
  for (const Entry& entry : {
           Entry{R"("enter_power":1)", "{}", true},
           {R"("enter_power":1,"enter_sex":1)", R"({"sex":0})", false},
           {R"("enter_power":1,"enter_sex":1)", R"({"sex":1})", true},
           {R"("enter_power":1,"good":1)", R"({"good":500})", false},
           {R"("enter_power":1,"good":2)", R"({"good":500})", true},
           {R"("enter_power":2000000000)", "{}", false},
       }) {
    TestGame game;
    // An entry may name enter_sex again, and then the later value must win: with -1 still in force
    // the role of sex 0 would be let in.
    Place& place = game.AddPlace(R"({"type":1,"enter_sex":-1,"enter_lover":-1,)" +
                                 std::string(entry.place) + "}");
    Role& role = game.AddRole(entry.role);
    Acts::EnterClass(role, place);
    EXPECT_EQ(place.members->Has(role), entry.enters) << entry.place << " " << entry.role;
  }
}

TEST(ClassEntry, AFriendInsideOpensTheDoorAndTheHouseShutsItOnItsEnemy) {
  for (const auto& [isInside, toHouse, enters] :
       {std::tuple{true, 0, true}, {false, 0, false}, {true, int{kHatred}, false}}) {
    TestGame game;
    const std::string row = R"({"type":1,"enter_sex":-1,"enter_lover":-1,"enter_friends":1})";
    Place &place = game.AddPlace(row), &inn = game.AddPlace(row);
    Role &player = game.Player(), &friendly = game.AddRole();
    (isInside ? place : inn).members->Join(friendly);
    Relations().Get(player, friendly).SetKind(kFriend);
    // A house has a role of its own, and the player's hatred is aimed at that one. It shuts the
    // door although the friend is inside. In the second case the friend sits in the inn and is of
    // no help here.
    Relations().Get(player, place.self->GetRole()).SetKind(toHouse);
    Acts::EnterClass(player, place);
    EXPECT_EQ(place.members->Has(player), enters) << isInside << " " << toHouse;
  }
}

TEST(ClassEntry, WhoComesIsPaidAndLikedAndWhoGoesIsResented) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"enter_sex":-1,"enter_lover":-1,"enter_power":1})");
  Role &player = game.Player(), &host = game.AddRole();
  // Raises his power above what the door asks, so that entry does not hang on luck.
  player.growth->SetLevel(30);
  place.members->Join(host);
  PlayerActs::EnterClass(place);
  ASSERT_TRUE(place.members->Has(player));
  EXPECT_GT(place.members->Find(player)->Pay(), 0);
  EXPECT_GT(Relations().Feel(host, player), 0);

  PlayerActs::LeaveClass(place);  // not in the round in which he has come
  EXPECT_TRUE(place.members->Has(player));
  // With the marks of his arrival gone he may leave, and the host's liking turns to dislike.
  Relations().marks->Clear();
  PlayerActs::LeaveClass(place);
  EXPECT_FALSE(place.members->Has(player));
  EXPECT_LT(Relations().Feel(host, player), 0);
}

TEST(ClassEntry, LuckAndInvitationsAreTriedOnceARound) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"enter_sex":-1,"enter_lover":-1})");
  Role &player = game.Player(), &leader = game.AddRole(), &guest = game.AddRole();
  place.members->Join(leader);
  place.members->SetLeader(place.members->Find(leader));
  // Both tries are made while nobody has been given a liking for anybody. They fail and use up
  // this round's chance.
  PlayerActs::EnterClass(place);
  PlayerActs::InviteToClass(place, guest, false);
  Relations().Get(place.self->GetRole(), player).SetFeel(Feelings::Max());
  Relations().Get(player, place.self->GetRole()).SetKind(0);  // its liking is enough
  Relations().Get(guest, leader).SetFeel(Feelings::Max());
  for (const bool isNext : {false, true}) {  // now everybody would say yes
    // The first pass leaves the marks as they are, so both stay outside in spite of the highest
    // feelings. The second pass clears them, and the same calls succeed.
    if (isNext) Relations().marks->Clear();
    PlayerActs::EnterClass(place);
    PlayerActs::InviteToClass(place, guest, false);
    EXPECT_EQ(place.members->Has(player), isNext);
    EXPECT_EQ(place.members->Has(guest), isNext);
  }
  PlayerActs::RemoveFromClass(place, guest);  // nor is he sent away at once
  EXPECT_TRUE(place.members->Has(guest));
}

TEST(ClassEntry, WhoDeclinesTheFeeIsAskedAgain) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"enter_sex":-1,"enter_lover":-1,"enter_money":500})");
  game.Player().money->SetCount(600);
  // The place of the refusal among the answers; Answer without a number says yes.
  constexpr int32_t kNo = 1;
  PlayerActs::EnterClass(place);
  game.Answer(kNo);
  EXPECT_FALSE(place.members->Has(game.Player()));
  // Saying no to the fee must not count as the round's try. The second question is accepted and
  // paid for, 600 - 500 = 100.
  PlayerActs::EnterClass(place);
  game.Answer();
  EXPECT_TRUE(place.members->Has(game.Player()));
  EXPECT_EQ(game.Player().money->Count(), 100);
}

TEST(ClassEntry, AFeeIsPaidOnlyWhenItIsStillThere) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1,"enter_sex":-1,"enter_lover":-1,"enter_money":500})");
  Role& role = game.AddRole();
  // Static, so that the lambda can fill it without capturing anything. The question is kept and
  // answered by hand later, which lets the purse change in between.
  static Screen::Question question;
  Screen::hooks.ask = [](const Screen::Question& asked) { question = asked; };
  role.money->SetCount(600);
  Acts::EnterClass(role, place);
  // He could pay when he was asked but is one coin short when he says yes. The fee must be checked
  // again at the answer, and nothing may be taken if it fails.
  role.money->SetCount(499);
  question.onYes();
  EXPECT_FALSE(place.members->Has(role));
  EXPECT_EQ(role.money->Count(), 499);

  role.money->SetCount(600);
  question.onYes();
  EXPECT_TRUE(place.members->Has(role));
  EXPECT_EQ(role.money->Count(), 100);
  // Both outlive the test. The stored answer refers to a role and a place of this game, and a hook
  // left in place would catch the questions of later tests.
  question = {};
  Screen::hooks = {};
}

TEST(ClassEntry, WhoLeftBelongsNowhereAndMayComeBack) {
  TestGame game;
  Place& place = game.AddPlace(R"({"type":1})");
  Role& role = game.AddRole(R"({"place":1})");
  ASSERT_EQ(role.location->ClassId(), place.tid);
  Acts::LeaveClass(role, place);
  // Belonging to a house and standing at it are kept apart: leaving clears the first and does not
  // touch the second.
  EXPECT_EQ(role.location->ClassId(), "");
  EXPECT_EQ(role.location->PosId(), place.tid);  // he still stands before the door
  Acts::JoinClass(role, place);
  EXPECT_TRUE(place.members->Has(role));
}

TEST(ClassEntry, OneServesOneLord) {
  TestGame game;
  Role &player = game.Player(), &guest = game.AddRole(), &first = game.AddRole(),
       &second = game.AddRole();
  Place &fallen = game.AddPlace(R"({"type":1})"), &place = game.AddPlace(R"({"type":1})");
  Force& old = game.AddForce(first, R"({"place":"1"})");
  const Force& force = game.AddForce(second, R"({"place":"2"})");
  place.members->Join(second);
  // The player belongs to the first lord's force without living in any of its places, while the
  // guest gets there through a house. Joining the other lord must release both from the old force.
  old.members->AddWanderer(player);
  Loyalty::Raise({&player});
  fallen.members->Join(guest);
  Relations().Get(guest, second).SetFeel(Feelings::Max());
  Relations().Get(first, second).SetFeel(Feelings::Max());

  Acts::JoinClass(player, place);
  EXPECT_TRUE(PlayerActs::InviteToClass(place, guest, false).joined);
  // He likes the second lord as much as anybody can, yet the chance is 0, so the feeling is not
  // what decides it for a ruler.
  EXPECT_EQ(PlayerActs::TermsOfClass(place, first, true).chance, 0);  // he has a chair of his own
  for (const Role* role : {&player, &guest}) {
    EXPECT_EQ(Force::Of(*role), &force);
    EXPECT_FALSE(old.members->Has(*role));
  }
  EXPECT_EQ(Relations().Feel(player, first), 0);  // no ally of his, when he rules himself
}

TEST(ClassEntry, LeavingTakesNoMoreThanThereIsAndEmptiesTheChair) {
  TestGame game;
  Role &player = game.Player(), &lord = game.AddRole(), &steward = game.AddRole();
  Place &place = game.AddPlace(R"({"type":1})"), &seat = game.AddPlace(R"({"type":1})");
  Force& force = game.AddForce(lord, R"({"place":"1;2"})");
  seat.members->Join(lord);
  // The player comes first in the list and so leads the place; the steward is next and takes over
  // when he goes.
  place.members->Join({&player, &steward});
  player.location->SetPos(place);
  steward.location->SetPos(place);
  player.team->Add(steward);
  force.positions->Set(11, player.tid);
  player.money->SetCount(1000);
  ASSERT_TRUE(PlaceMembers::IsLeader(player));
  // The price has to be above the 1000 he owns, or the purse at 0 below would not show that the
  // payment is cut down to what is there.
  ASSERT_GT(Acts::TermsOfLeaving(player, place).price, 1000);
  Loyalty::Raise({&player});
  ASSERT_GT(Relations().Feel(player, lord), 0);

  Acts::LeaveClass(player, place);
  EXPECT_EQ(Relations().Feel(player, lord), 0);  // else war on him costs fame
  EXPECT_EQ(player.money->Count(), 0);
  EXPECT_EQ(force.positions->HolderId(11), "");
  // The steward stays with the house that the player walks out of, so he cannot remain in his
  // team. The post in the force falls vacant as well.
  EXPECT_FALSE(player.team->Has(steward));
  EXPECT_TRUE(PlaceMembers::IsLeader(steward));

  Acts::LeaveClass(lord, seat);  // nobody walks out on his own force
  EXPECT_TRUE(seat.members->Has(lord));
}

}  // namespace
