/*
 * Checks how people enter the world, are found and leave it. Remove takes somebody out of the
 * living at once, but the object stays until the frame ends, which is why the tests run frames
 * before they look again and keep ids as strings rather than references. Guests of a fight, roles
 * made of several others, strangers drawn from a model, the reuse of ids and the choice of names
 * all rest on this. The last tests ask who is met at a place and who counts as being there.
 */
#include "game/roles/role_system.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "framework/core/app_util.h"
#include "game/roles/random_roles.h"
#include "game/roles/role_location.h"
#include "game/roles/role_power.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "tests/support/test_game.h"

namespace {

TEST(RoleSystem, KnowsSomebodyByTheIdThatOldSavesGiveHim) {
  TestGame game;
  const Role& role = game.AddRole();
  ASSERT_EQ(role.tid, "100001");

  // The short id of an old save and the full one lead to the same object: "1" stands for "100001".
  EXPECT_EQ(Role::Find("1"), &role);
}

TEST(RoleSystem, FindsNobodyUnderIdsThatNameNobody) {
  TestGame game;
  // Find must bear an empty text, a negative number and a word that is no number at all, and
  // answer null. Get throws instead.
  for (const char* id : {"", "0", "-1", "100999", "98000", "Wu"}) {
    EXPECT_EQ(Role::Find(id), nullptr) << id;
  }
  EXPECT_THROW(Role::Get("100999"), std::exception);
}

TEST(RoleSystem, WhoIsRemovedStaysUntilTheFrameEndsAndNeverComesBack) {
  TestGame game;
  Role &leader = game.AddRole(), &role = game.AddRole();
  const std::string id = role.tid;
  leader.team->Add(role);
  static int told;
  // A static outlives the test, so it is set back here in case the test runs more than once.
  told = 0;
  const EventCallback count = [](const Args&) { ++told; };
  AppUtil::OnEvent("role_remove", count);

  AllRoles().Remove(role);
  // The second call falls into the same frame and must neither fail nor tell the listeners again.
  AllRoles().Remove(role);
  EXPECT_FALSE(AllRoles().IsAlive(id));
  EXPECT_EQ(Role::FindMade(id), &role);
  game.Frames(1);

  EXPECT_EQ(told, 1);
  EXPECT_TRUE(leader.team->MemberIds().empty());
  EXPECT_EQ(Role::Find(id), nullptr);
  AppUtil::OffEvent("role_remove", count);
  // The removal has to be in the save as well, or the load would bring him back.
  game.Reload();
  EXPECT_EQ(Role::Find(id), nullptr);
}

TEST(RoleSystem, PeopleLeaveThoughSomebodyWhoHearsOfItFails) {
  TestGame game;
  const std::string first = game.AddRole().tid, second = game.AddRole().tid;
  const EventCallback fail = [](const Args&) { throw std::runtime_error("a listener fails"); };
  AppUtil::OnEvent("role_remove", fail);
  // The second removal shows that the exception of the first hasn't stopped the work of later
  // frames.
  for (const std::string& id : {first, second}) {
    AllRoles().Remove(id);
    game.Frames(1);
    EXPECT_EQ(Role::Find(id), nullptr);
  }
  AppUtil::OffEvent("role_remove", fail);
}

// The next life gives their ids to others.
TEST(RoleSystem, GuestsOfAFightThatNeverEndedTakeNobodyWithThem) {
  TestGame game;
  const Ref<JsonObject> row = Make<JsonObject>();
  const std::string guest = AllRoles().AddGuest(*row, {}).tid;
  // The game stops without RemoveGuests, so the list of guests has to be forgotten along with the
  // old life.
  game->StopGame();
  game->StartGame();

  const std::string id = AllRoles().rows->Copy(*row).tid;
  // Only with the same id does the test say anything: a list left over would now take the new
  // person away.
  ASSERT_EQ(id, guest);
  AllRoles().RemoveGuests();
  game.Frames(2);
  EXPECT_TRUE(AllRoles().IsAlive(id));
}

TEST(RoleSystem, GuestsLeaveAfterTheirFightAlsoWhenTheGameWasLeftDuringIt) {
  TestGame game;
  for (const bool isLeft : {false, true}) {
    const std::string guest = AllRoles().AddGuest(*Make<JsonObject>(), {}).tid;
    isLeft ? game.Reload() : AllRoles().RemoveGuests();
    game.Frames(2);
    EXPECT_EQ(Role::Find(guest), nullptr) << isLeft;
  }
}

TEST(TeamRole, LosesWhoLeavesTheWorld) {
  TestGame game;
  Role &one = game.AddRole(), &other = game.AddRole(), &both = game.AddRole(R"({"place":-2})");
  both.things->Add(one.tid);
  both.things->Add(other.tid);

  AllRoles().Remove(one);
  game.Frames(1);
  // The role with place -2 holds the others among its things, and whoever is removed from the
  // world must drop out there too.
  EXPECT_EQ(both.things->All(ThingKind::Role), ThingList{&other});
}

TEST(TeamRole, IsAsStrongAsAllAndAsGoodAsTheBest) {
  TestGame game;
  Role& one = game.AddRole(R"({"level":5,"atk":100})");
  Role& other = game.AddRole(R"({"level":9,"atk":300})");
  Role& both = game.AddRole(R"({"place":-2})");
  both.things->Add(one.tid);
  both.things->Add(other.tid);

  // Power is summed over the held roles, while an attribute such as attack is that of the best
  // one.
  EXPECT_EQ(both.Power(), one.Power() + other.Power());
  EXPECT_EQ(both.Atk(), std::max(one.Atk(), other.Atk()));
}

TEST(RandomRoles, AStrangerHasNothingThatNamesHisModel) {
  TestGame game;
  Role& model = game.AddRole(
      R"({"place":1,"power":900,"level":3,"name":"Old Oak","alias":"The Tree","desc":"A tree."})");

  // Asked for by power, the stranger gets no alias or description from the model, though the model
  // has both. Made from a given model, as in the last line, he keeps the description.
  const Role& stranger = Role::Get(AllRoles().random->Make(1800, "7").Text("id"));
  EXPECT_EQ(stranger.Alias(), "");
  EXPECT_EQ(stranger.ConfigDesc(), "");
  EXPECT_EQ(stranger.location->PosId(), "7");
  EXPECT_EQ(AllRoles().random->Make(model, 2).ConfigDesc(), "A tree.");
}

TEST(RandomRoles, FamiliesAreTheFirstWordOrTheFirstCharacter) {
  EXPECT_EQ(RandomRoles::FamilyOf("Robin Hood"), "Robin");
  EXPECT_EQ(RandomRoles::FamilyOf("Mira"), "Mira");
  // This character takes three bytes in UTF-8, so the family must be cut by characters and not by
  // bytes.
  EXPECT_EQ(RandomRoles::FamilyOf("铁南星"), "铁");
  EXPECT_EQ(RandomRoles::FamilyOf(""), "");
}

TEST(RandomRoles, TenAppearWhenThePlayerHasOutgrownAllOthers) {
  TestGame game;
  game.AddRole(R"({"place":1,"power":900,"level":3})");
  const size_t before = AllRoles().rows->All().size();
  // The player is still weak here, so the check must add nobody.
  AllRoles().random->CheckPlayerPower();
  EXPECT_EQ(AllRoles().rows->All().size(), before);

  game.Player().SetAttr("atk", 50000000);
  // SetAttr doesn't mark the power as changed. Without this call the old value would be read
  // below.
  game.Player().power->SetChanged();
  const int64_t power = game.Player().Power();
  ASSERT_GT(power, 5000000);
  game.PlayRound();

  EXPECT_EQ(AllRoles().rows->All().size(), before + 10);
  // The new limit is one and a half times the player's power, so 9000000 for 6000000, and the last
  // newcomer comes within 10 of it.
  EXPECT_EQ(AllRoles().random->MonsterMaxPower(), power * 3 / 2);
  EXPECT_NEAR(AllRoles().rows->All().back()->Long("power"), power * 1.5, 10);
}

TEST(RandomRoles, IdsOfTheDeadAreUsedAgainWhenNoneIsLeft) {
  TestGame game;
  // Copies are made until 90000 is taken. It is the last free id, so one more copy must throw.
  const Ref<JsonObject> row = Make<JsonObject>();
  while (!Role::Find("90000")) AllRoles().rows->Copy(*row);
  EXPECT_THROW(AllRoles().rows->Copy(*row), std::exception);

  AllRoles().Remove("95000");
  // The id becomes free when the frame ends, not already with Remove.
  game.Frames(1);
  EXPECT_EQ(AllRoles().rows->Copy(*row).tid, "95000");
}

TEST(RandomRoles, NobodyIsNamedAfterTheDead) {
  TestGame game;
  game.AddRole(R"({"place":1,"name":"Oak Robin"})");
  const std::string late = game.AddRole(R"({"place":1,"name":"Ash Wren"})").tid;
  const Role& guest = AllRoles().rows->Copy(*Role::RowOf("100001"));
  AllRoles().Remove(late);
  AllRoles().Remove(guest);  // of whom the original lives on
  game.Frames(1);
  game.Reload();
  // The copy bore the name "Oak Robin", which somebody alive still has, so it doesn't count among
  // the late.
  EXPECT_EQ(AllRoles().LateNames(), Ids{"Ash Wren"});
  for (int i = 0; i < 50; ++i) EXPECT_NE(AllRoles().random->Name(), "Ash Wren");
}

TEST(RandomRoles, NobodyIsNamedAfterTheLiving) {
  TestGame game;
  game.AddRole(R"({"place":1,"name":"Oak Robin"})");
  game.AddRole(R"({"place":1,"name":"Ash Wren"})");
  game.Player().SetConfigName("Oak Wren");
  // Two families and two given names make four names. Three are taken by the living, the player
  // among them, so each of the 50 draws has to give the fourth.
  for (int i = 0; i < 50; ++i) EXPECT_EQ(AllRoles().random->Name(), "Ash Robin");
}

TEST(RandomRoles, AStrangerIsAsStrongAsHeIsWanted) {
  TestGame game;
  Role& model = game.AddRole(R"({"place":1,"level":20,"force":"60","cmd":"60","wisdom":"60"})");
  EXPECT_NEAR(AllRoles().random->Make(model, 1).Power(), model.Power(), model.Power() * 0.05);
}

TEST(RoleRows, NoChildrenNorThoseFarAboveAreMetAndAllCanBeFoughtAgain) {
  TestGame game;
  const Place& here = game.AddPlace();
  game.AddRole(R"({"place":1,"age":9})");
  Role &known = game.AddRole(R"({"place":1})"), &hero = game.AddRole(R"({"place":2,"level":7})");
  // Makes sure that the hero isn't left out merely for having four times the player's power.
  ASSERT_LT(hero.Power(), 4 * game.Player().Power());
  game.Player().location->SetPos(here);
  known.SetFought(true);

  EXPECT_EQ(AllRoles().rows->DrawVisitors(here), RoleList{&known});
  // Drawing the visitors also clears the mark of an earlier fight.
  EXPECT_FALSE(known.HasFought());
}

TEST(RoleRows, AreAtAPlaceWhoLivesThereAndWhoHasCome) {
  TestGame game;
  Place &home = game.AddPlace(), &away = game.AddPlace();
  // Only the id is read from the row and no Role is asked for, so IdsAt must also find people who
  // exist as rows alone.
  const std::string unmade = AllRoles().random->Make(50, home.tid).Text("id");
  Role& guest = game.AddRole(R"({"place":2,"power":10})");
  Role& gone = game.AddRole(R"({"place":1,"power":10})");
  guest.location->SetPos(home);
  gone.location->SetPos(away);

  const Ids ids = AllRoles().rows->IdsAt(home.tid);
  const auto isThere = [&ids](std::string_view id) {
    // Counting instead of searching also catches an id that is listed twice.
    return std::count(ids.begin(), ids.end(), id);
  };
  EXPECT_EQ(isThere(unmade), 1);
  EXPECT_EQ(isThere(guest.tid), 1);
  EXPECT_EQ(isThere(gone.tid), 0);
}

}  // namespace
