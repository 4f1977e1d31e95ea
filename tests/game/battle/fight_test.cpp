/*
 * Drives single fights between two lined-up groups, either with Run or step by step, and looks at
 * who acts, what he chooses and whom he hits. A step is Pass to let time go by, FindTurn for
 * somebody who is ready, Decide for his action, Begin to settle its targets, Land for each target,
 * and End to finish his turn. Sides are numbered 0 and 1, and seats 0 to 5 within a side. Skills,
 * formations and stuns come from table rows that the tests add, so each case controls what its
 * fighters can do.
 */
#include "game/battle/fight.h"

#include <gtest/gtest.h>

#include "engine/core/random.h"
#include "framework/storage/data_system.h"
#include "game/battle/battle_record.h"
#include "game/roles/role_body.h"
#include "game/roles/role_buffers.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_things.h"
#include "game/things/buffer_state.h"
#include "game/things/skill_effect.h"
#include "game/things/special_skill.h"
#include "tests/support/test_game.h"

namespace {

// A row of the table "role" for somebody who can fight.
std::string FighterRow(int level, const std::string& more = "") {
  // The extra columns are put right behind the last value, so they have to begin with a comma; the
  // closing brace is added here.
  return R"({"level":)" + std::to_string(level) +
         R"(,"cmd":50,"force":60,"wisdom":40,"politics":40,"speed":50,"hit":95,"evd":10,"blk":8,)"
         R"("crit":15,"crit_times":100)" +
         more + "}";
}

// Each role is one level above the one before him, so six from level 10 have the levels 10 to 15.
// An empty last argument leaves them without any things.
Ref<BattleGroup> AddGroup(TestGame& game, int count, int level = 10,
                          const std::string& more = R"(,"thing":"+1001-1-10;+1101-1-10")") {
  RoleList roles;
  for (int i = 0; i < count; ++i) roles.push_back(&game.AddRole(FighterRow(level + i, more)));
  return Make<BattleGroup>(roles);
}

// Numbered, and everybody at his seat.
GroupList LineUp(GroupList groups) {
  // Takes the list by value, so it can be moved on while the list of the caller stays whole.
  return BattleGroup::LineUp(std::move(groups), BattleType::Default);
}

// Despite the name, a higher number means less hurt: it is the sp that each role has left. Side 0
// comes first, so with two on each side the entries 0 and 1 are his and 2 and 3 the other's.
std::vector<int32_t> Wounds(const GroupList& groups) {
  std::vector<int32_t> left;
  for (const Ref<BattleGroup>& group : groups) {
    for (const Ref<Role>& role : group->Roles()) left.push_back(role->body->Sp());
  }
  return left;
}

TEST(Fight, IsTheSameWhetherSomebodyStepsItOrNot) {
  std::vector<int32_t> atOnce, stepped;
  int32_t rounds = 0;
  // The fight that runs at once has to come first, as it sets the number of rounds with which the
  // stepped one is compared.
  for (const bool isStepped : {false, true}) {
    TestGame game;
    const GroupList groups = LineUp({AddGroup(game, 6), AddGroup(game, 8)});
    // Seeded after the roles are made, so both fights start from the same point of the random
    // sequence.
    engine::Random::Game().Seed(5);
    Fight fight(*groups[0], *groups[1]);
    if (!isStepped) {
      fight.Run();
      atOnce = Wounds(groups);
      rounds = fight.Round();
      continue;
    }
    for (int frame = 0; !fight.IsOver() && frame < 100000; ++frame) {
      // The frames have different lengths on purpose: the result mustn't depend on how the time is
      // cut up.
      fight.Pass(frame % 3 == 0 ? 0.016f : 0.05f);
      // Several fighters may become ready within one frame. The loop ends because End finishes
      // each turn, after which FindTurn looks for the next one.
      while (Fighter* fighter = fight.FindTurn()) {
        FightAction action = fight.Decide(*fighter);
        fight.Begin(action);
        for (const Ref<Fighter>& target : action.targets) fight.Land(action, *target);
        fight.End(action);
      }
    }
    stepped = Wounds(groups);
    EXPECT_EQ(fight.Round(), rounds);
  }
  EXPECT_EQ(atOnce, stepped);
  EXPECT_GT(rounds, 2);
}

TEST(Fight, WhoFallsIsReplacedUntilNobodyIsLeft) {
  TestGame game;
  const GroupList groups = LineUp({AddGroup(game, 1, 30), AddGroup(game, 8, 1)});
  Fight fight(*groups[0], *groups[1]);
  // The one against six who have seats; the remaining two of the eight come in as others fall,
  // which is why all eight are at 0 in the end.
  EXPECT_EQ(fight.Fighters().size(), 7u);  // two of them wait
  fight.Run();
  EXPECT_TRUE(groups[1]->IsDefeated());
  EXPECT_FALSE(groups[0]->IsDefeated());
  for (const Ref<Role>& role : groups[1]->Roles()) EXPECT_EQ(role->body->Sp(), 0);
}

TEST(Fight, NobodyWinsWhenNobodyCanMove) {
  TestGame game;
  game.AddRow("thing", "6999", R"({"type":6,"unique":1,"param0":5,"param1":0,"param2":"0;0"})");
  const GroupList groups = LineUp({AddGroup(game, 1), AddGroup(game, 1)});
  for (const Ref<BattleGroup>& group : groups) group->FindFirst()->things->Add("6999");
  Fight fight(*groups[0], *groups[1]);
  fight.Run();
  // A fight in which nobody can act ends with both sides defeated, so neither is the winner.
  EXPECT_TRUE(groups[0]->IsDefeated() && groups[1]->IsDefeated());
}

TEST(Fight, ATeamOpensWithTheSkillOfItsFormation) {
  TestGame game;
  game.AddRow("formation", "7", R"({"skill":"1021","auto_ratio":1,"link_ratio":1})");
  const GroupList groups = LineUp({AddGroup(game, 3), AddGroup(game, 3)});
  groups[1]->FindFirst()->formation->Set("7");
  Fight fight(*groups[0], *groups[1]);
  // No time has passed yet, so a turn can only come from the opening that the formation grants.
  // Side 0 has no such formation, and side 1 goes first.
  Fighter* fighter = fight.FindTurn();
  ASSERT_TRUE(fighter);
  EXPECT_EQ(fighter->Side(), 1);
  EXPECT_EQ(fight.Decide(*fighter).thing->tid, "1021");
}

TEST(Fight, ASorePointIsHitWheneverItFitsUnlessItsOwnerSaysLessOften) {
  // Counts how often the skill is chosen in 1000 frames of 0.05, and a negative ratio leaves the
  // skill as it is. The actions are ended without being landed, so nobody falls and the full time
  // counts.
  const auto countUses = [](float ratio) {
    TestGame game;
    const GroupList groups =
        LineUp({AddGroup(game, 1, 10, R"(,"thing":"+1013-1")"), AddGroup(game, 1, 10, "")});
    auto& skill = dynamic_cast<SpecialSkill&>(*groups[0]->FindFirst()->things->Find("1013"));
    if (ratio >= 0) skill.SetUseRatio(ratio);
    Fight fight(*groups[0], *groups[1]);
    int uses = 0;
    for (int frame = 0; frame < 1000; ++frame) {
      fight.Pass(0.05f);
      while (Fighter* fighter = fight.FindTurn()) {
        const FightAction action = fight.Decide(*fighter);
        if (action.thing == &skill) ++uses;
        fight.End(action);
      }
    }
    return uses;
  };
  constexpr float kUntouched = -1;
  EXPECT_GT(countUses(kUntouched), 2);
  // A skill that was never touched behaves as with ratio 1; at 0 it is never chosen.
  EXPECT_EQ(countUses(kUntouched), countUses(1));
  EXPECT_EQ(countUses(0), 0);
}

TEST(Fight, WallsStrikeFirst) {
  TestGame game;
  const GroupList groups = LineUp({AddGroup(game, 2), AddGroup(game, 2)});
  const std::vector<int32_t> before = Wounds(groups);
  // The 50 are the walls, which belong to the second group. They grant it an opening, so the first
  // side is hurt before anybody has had time to move, and the second side is unharmed.
  Fight fight(*groups[0], *groups[1], 50);
  Fighter* fighter = fight.FindTurn();
  ASSERT_TRUE(fighter);  // before anybody could have moved
  EXPECT_EQ(fighter->Side(), 1);
  FightAction action = fight.Decide(*fighter);
  fight.Begin(action);
  ASSERT_FALSE(action.targets.empty());
  for (const Ref<Fighter>& target : action.targets) fight.Land(action, *target);
  fight.End(action);
  const std::vector<int32_t> after = Wounds(groups);
  EXPECT_LT(after[0] + after[1], before[0] + before[1]);
  EXPECT_EQ(after[2] + after[3], before[2] + before[3]);
}

// However quick the others are. The first of them has two openings, and takes both.
TEST(Fight, TheFirstDefenderLeadsTheFormationAndTheWalls) {
  TestGame game;
  game.AddRow("formation", "7", R"({"skill":"1011","auto_ratio":1,"link_ratio":1})");
  Role& lord = game.AddRole(FighterRow(20));
  // Much faster than the lord, so that going by speed would let him act first.
  Role& servant = game.AddRole(R"({"level":1,"speed":99,"cmd":10,"force":10,"wisdom":10})");
  lord.formation->Set("7");
  const GroupList groups =
      LineUp({AddGroup(game, 1), Make<BattleGroup>(RoleList{&lord, &servant})});
  Fight fight(*groups[0], *groups[1], 50);
  // The formation comes before the walls. Its skill "1011" differs from the "1021" of the walls,
  // so the two openings can be told apart. After both have ended nobody is ready until time
  // passes.
  for (const char* skill : {"1011", "1021"}) {
    Fighter* fighter = fight.FindTurn();
    ASSERT_TRUE(fighter) << skill;
    EXPECT_EQ(&fighter->GetRole(), &lord);
    const FightAction action = fight.Decide(*fighter);
    ASSERT_TRUE(action.thing);
    EXPECT_EQ(action.thing->tid, skill);
    fight.End(action);
  }
  EXPECT_FALSE(fight.FindTurn());
}

TEST(Fight, WhoIsStunnedLosesThatMuchOfHisTime) {
  TestGame game;
  game.AddRow("thing", "6999", R"({"type":6,"unique":1,"param0":5,"param1":0,"param2":"1;0"})");
  const GroupList groups = LineUp({AddGroup(game, 1), AddGroup(game, 1)});
  groups[1]->FindFirst()->things->Add("6999");  // for a second, less than a beat
  Fight fight(*groups[0], *groups[1]);
  const Fighter &free = *fight.FindFighter(0, 1), &stunned = *fight.FindFighter(1, 1);
  // The stun must be over within the beat, or the share computed below wouldn't hold.
  ASSERT_GT(free.Interval(), 1);
  fight.Pass(free.Interval());
  EXPECT_EQ(fight.FindTurn(), &free);
  // He stands still for one second of his interval: if it were 2 seconds, he would be at 1 - 1 /
  // 2, half of the way, when the other is ready.
  EXPECT_NEAR(fight.Progress(stunned), 1 - 1 / stunned.Interval(), 0.01);
}

// Seats 0 to 2 stand in front, 3 to 5 behind them.
TEST(Fight, SkillsHitTheSeatsOfTheirPattern) {
  const struct {
    SkillEffect::Target type;
    std::vector<int32_t> seats;  // that are hit, when seat 1 is attacked
  } cases[] = {{SkillEffect::Target::Attack, {1}},
               {SkillEffect::Target::Horizontal, {0, 1, 2}},
               {SkillEffect::Target::Vertical, {1, 4}},
               {SkillEffect::Target::Back, {3, 4, 5}},
               {SkillEffect::Target::All, {0, 1, 2, 3, 4, 5}}};
  TestGame game;
  for (const auto& [type, seats] : cases) {
    // The ids are built from the number of the pattern, so each pattern has its own skill and
    // effect: number 3 gives "1993" and "19993".
    const std::string number = std::to_string(static_cast<int>(type));
    game.AddRow("thing", "199" + number,
                R"({"type":1,"use_battle":1,"use_effect":"1999)" + number + R"("})");
    game.AddRow("skill_effect", "1999" + number,
                R"({"target_type":)" + number + R"(,"trigger_effect":"11200"})");
    // Tried from both sides, since the seats of a pattern mustn't depend on which side is
    // attacked.
    for (const int32_t side : {0, 1}) {
      GroupList groups{AddGroup(game, 6), AddGroup(game, 6)};
      // One of the two full groups is replaced by a single attacker who knows the skill. This has
      // to be done before LineUp, which numbers the groups and gives out the seats.
      groups[side] = AddGroup(game, 1, 10, R"(,"thing":"+199)" + number + "\"");
      groups = LineUp(groups);
      Fight fight(*groups[0], *groups[1]);
      // The attacker sits alone at seat 1, so the nearest opponent is the one at seat 1 too, which
      // fixes the point from which each pattern spreads.
      fight.SetAim(Fight::Aim::Nearest);
      FightAction action = fight.Decide(*fight.FindFighter(side, 1));  // alone, in the middle
      fight.Begin(action);
      std::vector<int32_t> hit;
      for (const Ref<Fighter>& target : action.targets) hit.push_back(target->Seat());
      EXPECT_EQ(hit, seats) << number << " from side " << side;
    }
  }
}

// A skill that brings one change to whom the columns say, and one turn in which it is used.
void AddSkill(TestGame& game, const std::string& change, const std::string& columns,
              const std::string& price = "") {
  // Three rows form a chain: the thing "1990" uses the effect "19990", and that one brings the
  // change "1999". The price lands inside the thing's row and has to begin with a comma, the
  // columns must not, and the change is a complete row.
  game.AddRow("thing", "1990", R"({"type":1,"use_battle":1,"use_effect":"19990")" + price + "}");
  game.AddRow("skill_effect", "19990", R"({"trigger_effect":"1999",)" + columns + "}");
  game.AddRow("effect_type", "1999", change);
}
constexpr const char* kKnowsIt = R"(,"thing":"+1990")";

// Plays a turn without asking whether it is the fighter's, so no time needs to pass and he can act
// many times in a row.
void Act(Fight& fight, Fighter& fighter) {
  FightAction action = fight.Decide(fighter);
  fight.Begin(action);
  for (const Ref<Fighter>& target : action.targets) fight.Land(action, *target);
  fight.End(action);
}

TEST(Fight, ASkillCostsForceAndTakesItsTimeToComeBack) {
  TestGame game;
  AddSkill(game, R"({"type":0})", R"("target_type":0)", R"(,"use_fp":10,"use_cd":3000)");
  const GroupList groups = LineUp({AddGroup(game, 1, 10, kKnowsIt), AddGroup(game, 1, 10, "")});
  RoleBody& body = *groups[0]->FindFirst()->body;
  body.SetFpMax(100);
  body.SetFp(15);
  Fight fight(*groups[0], *groups[1]);
  Fighter& fighter = *fight.FindFighter(0, 1);
  const SkillRecord& skill = *fighter.Skills().at(0);
  const float left = skill.CooldownLeft();
  // At the start the skill is still coming back, so he has to do without it although he could pay
  // for it.
  EXPECT_FALSE(fight.Decide(fighter).thing);
  fight.Pass(fighter.Interval());
  EXPECT_FLOAT_EQ(skill.CooldownLeft(), left - fighter.Interval());
  EXPECT_EQ(fight.Decide(fighter).thing, &skill);
  // Decide itself takes the price, 15 - 10 = 5, and starts the wait again: a use_cd of 3000 is 3
  // seconds.
  EXPECT_EQ(body.Fp(), 5);
  EXPECT_FLOAT_EQ(skill.CooldownLeft(), 3);
}

TEST(Fight, ASkillHealsTheWoundedOfItsOwnSide) {
  TestGame game;
  AddSkill(game, R"({"type":2,"value_init":100})",
           R"("trigger_type":1,"target_group":1,"target_type":3)");
  const GroupList groups = LineUp({AddGroup(game, 2, 10, kKnowsIt), AddGroup(game, 1)});
  Role &healer = *groups[0]->Roles()[0], &comrade = *groups[0]->Roles()[1];
  Role& enemy = *groups[1]->FindFirst();
  comrade.body->SetSp(20);
  // As low as the comrade, so healing that reached the wrong side would show.
  enemy.body->SetSp(20);
  const int32_t own = healer.body->Sp();
  Fight fight(*groups[0], *groups[1]);
  Act(fight, *fight.FindFighter(0, groups[0]->Seat(healer)));
  // A value_init of 100 heals a tenth of the healer's attack, in whole numbers. The healer himself
  // isn't wounded and gains nothing.
  EXPECT_EQ(comrade.body->Sp(), 20 + healer.Atk() / 10);
  EXPECT_EQ(enemy.body->Sp(), 20);
  EXPECT_EQ(healer.body->Sp(), own);
}

TEST(Fight, ASkillHoldsUpWhomItHits) {
  TestGame game;
  game.AddRow("thing", "6999", R"({"type":6,"unique":1,"param0":5,"param1":0,"param2":"1;0"})");
  AddSkill(game, R"({"type":3,"param0":"6999"})", R"("target_type":0)");
  const GroupList groups = LineUp({AddGroup(game, 1, 10, kKnowsIt), AddGroup(game, 1)});
  Fight fight(*groups[0], *groups[1]);
  Act(fight, *fight.FindFighter(0, 1));
  EXPECT_TRUE(groups[0]->FindFirst()->buffers->CanOperate());
  EXPECT_FALSE(groups[1]->FindFirst()->buffers->CanOperate());
}

TEST(Fight, AThrownWeaponHoldsUpWhomItHits) {
  TestGame game;
  const GroupList groups = LineUp({AddGroup(game, 1, 10, ""), AddGroup(game, 1, 10, "")});
  Role &thrower = *groups[0]->FindFirst(), &target = *groups[1]->FindFirst();
  const Ref<Thing> weapon = thrower.things->Add("2281");
  weapon->SetEquipped(true);
  Fight fight(*groups[0], *groups[1]);
  // Names the weapon instead of leaving the choice to Decide, which might take something else.
  FightAction action = fight.Use(*fight.FindFighter(0, 1), weapon.get());
  fight.Begin(action);
  for (int i = 0; i < 5; ++i) fight.Land(action, *fight.FindFighter(1, 1));  // one may miss
  EXPECT_TRUE(thrower.buffers->All().empty());
  EXPECT_FALSE(target.buffers->All().empty());
}

TEST(Fight, ForceIsTakenFromTheOtherAsFarAsThereIsRoom) {
  const struct {
    const char* change;
    // He starts with before, and gain is what he may win in all. In the first case 500 are
    // offered, but from 900 there is room for just 100 up to his maximum. In the second he is full
    // and still gets the 30 of value_init1, and no more in sixty turns.
    int32_t before, gain;
  } cases[] = {
      {R"({"type":9,"value_init2":500})", 900, 100},
      {R"({"type":9,"value_init":500,"value_init1":30})", 1000, 30}};  // he learns to hold more
  for (const auto& [change, before, gain] : cases) {
    TestGame game;
    AddSkill(game, change, R"("target_type":0)");
    const GroupList groups = LineUp({AddGroup(game, 1, 10, kKnowsIt), AddGroup(game, 1)});
    RoleBody &thief = *groups[0]->FindFirst()->body, &other = *groups[1]->FindFirst()->body;
    thief.SetFpLimit(1000);
    for (RoleBody* body : {&thief, &other}) {
      body->SetFpMax(1000);
      body->SetFp(1000);
    }
    thief.SetFp(before);
    Fight fight(*groups[0], *groups[1]);
    // With one chance in four, sixty failures in a row are practically ruled out.
    for (int i = 0; i < 60; ++i) Act(fight, *fight.FindFighter(0, 1));  // three of four fail
    EXPECT_EQ(thief.Fp(), before + gain);
    // What the one gains the other loses, so he is left with 900 and 970, not with 500.
    EXPECT_EQ(other.Fp(), 1000 - gain);
  }
}

TEST(Fight, WhoeverKnowsTheSkillOnHisSideStrikesAlong) {
  TestGame game;
  game.AddRow("thing", "1990", R"({"type":1,"use_battle":2,"auto_ratio":1000})");
  game.AddRow("formation", "7",
              R"({"auto_ratio":1,"link_ratio":99,"seat0":1,"seat1":1,"seat2":1})");
  const GroupList groups =
      LineUp({AddGroup(game, 3, 10, kKnowsIt), AddGroup(game, 2, 10, kKnowsIt)});
  for (const Ref<BattleGroup>& group : groups) {
    // The other side gets the same skill and formation, so only the check of sides can keep its
    // fighters from joining in.
    for (const Ref<Role>& role : group->Roles()) role->formation->Set("7");
  }
  Fight fight(*groups[0], *groups[1]);
  Fighter& fighter = *fight.FindFighter(0, 1);
  const FightAction action = fight.Decide(fighter);
  ASSERT_EQ(action.joiners.size(), 2u);
  for (const Ref<Fighter>& joiner : action.joiners) EXPECT_EQ(joiner->Side(), 0);
  // Two joiners and the fighter himself make 3, set as soon as Decide returns. DamageCalc
  // multiplies his next blow by it.
  EXPECT_EQ(fighter.GetRole().body->LinkRatio(), 3);
}

TEST(Fight, WhatIsThrownBackHurtsWhoStruck) {
  TestGame game;
  const GroupList groups = LineUp({AddGroup(game, 1, 10, ""), AddGroup(game, 1, 10, "")});
  const RoleBody& body = *groups[0]->FindFirst()->body;
  const int32_t before = body.Sp();
  groups[1]->FindFirst()->SetAttr("dmg_back", 50);
  Fight fight(*groups[0], *groups[1]);
  // The other one never gets a turn, so whatever the striker loses has come back from his own
  // blows.
  for (int i = 0; i < 10; ++i) Act(fight, *fight.FindFighter(0, 1));  // some blows miss
  EXPECT_LT(body.Sp(), before);
}

TEST(Fight, ThePlayerChoosesAsSoonAsASkillIsReady) {
  TestGame game;
  AddSkill(game, R"({"type":0})", R"("target_type":0)", R"(,"use_cd":3000)");
  for (const char* id : {"1990", "2281"}) game.Player().things->Add(id)->SetEquipped(true);
  const GroupList groups =
      LineUp({Make<BattleGroup>(RoleList{&game.Player()}), AddGroup(game, 1, 10, kKnowsIt)});
  Fight fight(*groups[0], *groups[1]);
  const Fighter &player = *fight.FindFighter(0, 1), &enemy = *fight.FindFighter(1, 1);
  // At the start the skill isn't ready yet. After a beat it is, and he must choose; his enemy with
  // the same skill never has to, and neither does the player once the battle runs by itself.
  EXPECT_FALSE(fight.MustChoose(player));
  fight.Pass(enemy.Interval());
  EXPECT_TRUE(fight.MustChoose(player));
  EXPECT_FALSE(fight.MustChoose(enemy));
  EXPECT_EQ(fight.Choices(player).size(), 2u);  // the weapon that he throws, too
  App::Data()->SetAutoBattle(true);
  EXPECT_FALSE(fight.MustChoose(player));
}

TEST(Fight, ASkillCantBeEvadedAndStrikesAsHardAsItSays) {
  // Returns the sp lost in one turn. The skill's rows are added in any case, so only whether the
  // attacker knows it makes the difference between a skill and a blow.
  const auto wound = [](const char* known, const char* strength) {
    TestGame game;
    AddSkill(game, R"({"type":1,"value_init":)" + std::string(strength) + "}",
             R"("target_type":0)");
    const GroupList groups = LineUp({AddGroup(game, 1, 10, known), AddGroup(game, 1, 10, "")});
    Role& target = *groups[1]->FindFirst();
    // Enough to evade each plain blow, so a wound can only come from the skill.
    target.SetAttr("evd", 100);
    const int32_t before = target.body->Sp();
    Fight fight(*groups[0], *groups[1]);
    Act(fight, *fight.FindFighter(0, 1));
    return before - target.body->Sp();
  };
  EXPECT_EQ(wound("", "1000"), 0);  // a blow
  EXPECT_GT(wound(kKnowsIt, "1000"), 0);
  EXPECT_GT(wound(kKnowsIt, "2000"), wound(kKnowsIt, "1000"));
}

TEST(Fight, ASkillHitsNoMoreThanItSays) {
  // The limit of two has to hold among five enemies both when the targets are taken as they come
  // and when they are drawn by lot.
  for (const char* drawn : {"", R"(,"target_random":1)"}) {
    TestGame game;
    AddSkill(game, R"({"type":0})", R"("target_type":3,"target_num":2)" + std::string(drawn));
    const GroupList groups = LineUp({AddGroup(game, 1, 10, kKnowsIt), AddGroup(game, 5)});
    Fight fight(*groups[0], *groups[1]);
    FightAction action = fight.Decide(*fight.FindFighter(0, 1));
    fight.Begin(action);
    EXPECT_EQ(action.targets.size(), 2u);
  }
}

}  // namespace
