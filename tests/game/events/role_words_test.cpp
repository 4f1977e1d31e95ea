// What event scripts can ask of a person, and tell it.
#include <gtest/gtest.h>

#include "game/core/game_small.h"
#include "game/events/game_event_system.h"
#include "game/places/place_prison.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "tests/support/test_game.h"

TEST(RoleWords, AnswerQuestions) {
  TestGame game;
  Place& sect = game.AddPlace(R"({"type":1,"enter_lover":2})");
  Role& lord = game.AddRole(R"({"place":1,"age":70,"life":80,"sex":1})");
  Role& friendly = game.AddRole();
  game.AddForce(lord, R"({"place":"1"})");
  lord.money->SetCount(70);
  // Id, count and level, the last of which comes back as the answer to t_lv1002.
  lord.things->AddList("1002-1-3");
  lord.team->Add(friendly);
  Relations().Get(lord, friendly).SetKind(kFriend);
  Relations().Get(lord, friendly).SetFeel(500);
  // With no id after it, the question about feelings means those for the player, hence 300 and not
  // 500.
  Relations().Get(lord, game.Player()).SetFeel(300);

  // Many words carry their argument directly behind them, such as an id, a kind or an index. The
  // lord is the first of his own team and is counted in it; an index past its end gives an empty
  // text, not an error.
  const std::pair<std::string, std::string> cases[] = {
      {"id", lord.tid},
      {"t5001", "70"},
      {"t_lv1002", "3"},
      {"m", "70"},
      {"sex", "1"},  // no word of its own: a plain value
      {"dying", "1"},
      {"r" + friendly.tid, "16"},
      {"f" + friendly.tid, "500"},
      {"f", "300"},
      {"feel", "300"},
      {"n16", "1"},
      {"n4", "0"},
      {"team" + friendly.tid, "1"},
      {"team_m0", lord.tid},
      {"team_m1", friendly.tid},
      {"team_m2", ""},
      {"team_n", "2"},
      {"own" + sect.tid, "1"},
      {"own" + friendly.tid, "0"},
      {"force_leader", lord.tid},
      {"class0", sect.tid},
      {"class1", "2"},
      {"class", ""},
  };
  for (const auto& [question, answer] : cases) EXPECT_EQ(lord.GetVar(question), answer) << question;
  // Somebody without a force gets an empty answer about owning, not the 0 that the lord gets for
  // what isn't his.
  EXPECT_EQ(friendly.GetVar("own1"), "");
  EXPECT_EQ(friendly.GetVar("class1"), "999");
}

TEST(RoleWords, KnowWhoCanTurnUpInAStory) {
  TestGame game;
  Role& role = game.AddRole();
  // The id is copied, so that the question can still be asked once the role is removed.
  const auto canTurnUp = [id = role.tid] { return Game().GetVar("role_alive" + id); };
  EXPECT_EQ(canTurnUp(), "1");
  Place& place = game.AddPlace();
  place.prison->Add(role);
  EXPECT_EQ(canTurnUp(), "0") << "in a cell";
  place.prison->Remove(role);
  EXPECT_EQ(canTurnUp(), "1");
  AllRoles().Remove(role);
  EXPECT_EQ(canTurnUp(), "0");
}

TEST(RoleWords, KnowWhoIsMissedAndWhoHasGrown) {
  TestGame game;
  const Place &home = game.AddPlace(), &inn = game.AddPlace();
  Role &role = game.AddRole(), &lover = game.AddRole(), &child = game.AddRole();
  Relations().Get(role, lover).SetKind(kLover);
  Relations().Get(role, child).SetKind(kRelative | kRelativeParent);
  role.location->SetPos(home);
  // Moves the lover first and then asks, so each check below sets the place anew.
  const auto isMissed = [&](const Place& place) {
    lover.location->SetPos(place);
    return role.GetVar("away4");
  };
  EXPECT_EQ(isMissed(home), "0");
  EXPECT_EQ(isMissed(inn), "1");
  // Whoever travels along is not away, wherever his own position says he is.
  role.team->Add(lover);
  EXPECT_EQ(isMissed(inn), "0");
  role.team->Remove(lover);
  // A prisoner is missed even with his position set to the home: the cell outweighs it.
  game.AddPlace().prison->Add(lover);
  EXPECT_EQ(isMissed(home), "1") << "in the cells there";

  child.growth->SetAge(7);
  EXPECT_EQ(role.GetVar("child8"), "0");
  // The age in the question is included, so a child of exactly 8 counts.
  child.growth->SetAge(8);
  EXPECT_EQ(role.GetVar("child8"), "1");
}

TEST(RoleWords, GiveOrders) {
  TestGame game;
  game.AddPlace(R"({"type":1})");
  Role& lord = game.AddRole(R"({"place":1})");
  Role &first = game.AddRole(), &second = game.AddRole();
  Force& force = game.AddForce(lord, R"({"place":"1"})");

  // Several things can be given at once, and 5001 goes to the purse as coin.
  lord.SetVar("thing", "5001-30;3304-2");
  EXPECT_EQ(lord.money->Count(), 30);

  // Ids are joined by an underscore here, unlike in the lists of things.
  lord.SetVar("add_role", first.tid + "_" + second.tid);
  EXPECT_TRUE(force.members->Has(first));
  EXPECT_TRUE(force.members->Has(second));
  lord.SetVar("rm_role", first.tid);
  EXPECT_FALSE(force.members->Has(first));

  // The feeling is the other's for the lord, while the hatred is set from the lord's side. The
  // order to clear it has to reach that other side too, and brings the feeling to 0.
  Relations().Get(first, lord).SetFeel(-9000);
  Relations().Get(lord, first).SetKind(kHatred);
  // The number in the word names the variable that receives the id of whoever is found.
  lord.SetVar("get_role1", "5 of them");
  EXPECT_EQ(Events().VarText("1"), first.tid);
  lord.SetVar("clear_hatred", "");
  EXPECT_EQ(Relations().Feel(first, lord), 0);

  lord.SetVar("luck", "12");  // no order: a plain value
  EXPECT_EQ(lord.GetAttr("luck"), 12);
}
