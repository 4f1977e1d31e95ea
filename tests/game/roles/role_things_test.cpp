/*
 * Checks how a role gains, merges, hands over and loses things, and how its talents, skills,
 * formation and worn gear change costs, chances and combat power. Each test builds its own
 * TestGame and works through the parts that hang on a Role, such as things, money and gear.
 * GainListener steps into a gain while it is under way, so the outcome is read from the stock
 * afterwards. Forge makes swords with a single attribute, which lets the power tests trace a
 * result back to one number.
 */
#include "game/roles/role_things.h"

#include <gtest/gtest.h>

#include "framework/core/app_util.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_traits.h"
#include "game/things/equip_thing.h"
#include "game/things/skill_record.h"
#include "game/things/talent_thing.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"
#include "tests/support/test_game.h"

namespace {

constexpr const char* kSword = "2003";  // each is a thing of its own
constexpr const char* kFood = "3304";

// Who hears of a gain for as long as it lives.
class GainListener {
 public:
  // The callback is kept as a member because OffEvent in the destructor has to be given the same
  // one that was registered here.
  explicit GainListener(EventCallback hear) : hear_(std::move(hear)) {
    AppUtil::OnEvent("role_add_thing", hear_);
  }
  // Ending the scope ends the listening. A test can thus put one listener in a block of its own
  // and start another after it without both answering the same gain.
  ~GainListener() { AppUtil::OffEvent("role_add_thing", hear_); }

 private:
  EventCallback hear_;
};

// A sword that is good for one thing alone.
Ref<EquipThing> Forge(Role& smith, const char* key, int32_t value) {
  auto* piece = dynamic_cast<EquipThing*>(smith.things->Add(kSword).get());
  // Clears the main and the sub attributes before the wanted one is set. The other way round, a
  // key that stands in either list would be wiped again.
  for (const auto& keys : {VarObject::MainAttrs(), VarObject::SubAttrs()}) {
    for (const std::string& other : keys) piece->SetAttr(other, 0);
  }
  piece->SetAttr(key, value);
  return Ref(piece);
}

}  // namespace

// The same call gives three entries to an ordinary role and one entry with a count of 3 to a role
// of scope Class. The scope is set before anything is added.
TEST(RoleThings, UniqueOnesAreKeptApartButForAPlace) {
  TestGame game;
  Role &role = game.AddRole(), &store = game.AddRole();
  ASSERT_TRUE(ThingId::IsSeparate(kSword));
  store.SetScope(RoleScope::Class);

  role.things->Add(kSword, 3);
  store.things->Add(kSword, 3);

  EXPECT_EQ(role.things->OfId(kSword).size(), 3u);
  EXPECT_EQ(store.things->OfId(kSword).size(), 1u);
  EXPECT_EQ(store.things->FindByKey(kSword)->Count(), 3);
}

TEST(RoleThings, AListenerMayRefuseOrChangeAGain) {
  TestGame game;
  Role& role = game.AddRole();
  // Set while nobody listens, so this gain is not cut down to 40 itself.
  role.money->SetCount(1000);
  {
    const GainListener some([&](const Args&) { role.things->ReplaceGain(40); });
    EXPECT_EQ(role.things->Add(kFood, 100)->Count(), 40);
    // From 1000 to 1500 is a gain of 500. The listener turns it into 40, which leaves 1040 and not
    // 1500.
    role.money->SetCount(1500);
    EXPECT_EQ(role.money->Count(), 1040);
    role.money->SetCount(900);  // losses can't be refused
    EXPECT_EQ(role.money->Count(), 900);
  }
  const GainListener none([&](const Args&) { role.things->BlockGain(); });
  // A blocked gain gives back an empty Ref, so a caller of Add must be ready for one.
  EXPECT_FALSE(role.things->Add(kFood, 100));
  role.money->Add(100);
  EXPECT_EQ(role.money->Count(), 900);
}

TEST(RoleThings, ReadsListsAsTablesWriteThem) {
  TestGame game;
  Role& role = game.AddRole();
  // Entries are parted by semicolons, and the empty one is skipped. The factor 2 applies to the
  // counts alone: 500 becomes 1000, 1 becomes 2, and 3304 without a number counts as one and
  // becomes 2. In 3.5 the whole part is the level and the rest the progress, and the plus sign has
  // the skill equipped.
  const CountList added = role.things->AddList("5001-500;+1002-1-3.5;;3304", 2);
  EXPECT_EQ(FormatCountList(added), "5001-1000;1002-2;3304-2");
  EXPECT_EQ(role.money->Count(), 1000);
  const auto* skill = dynamic_cast<const UpgradableThing*>(role.things->Find("1002"));
  ASSERT_TRUE(skill);
  EXPECT_EQ(skill->Level(), 3);
  EXPECT_FLOAT_EQ(skill->Progress(), 0.5f);
  EXPECT_TRUE(skill->Equipped());
}

TEST(RoleThings, OneMoreOfASkillMakesItNoWorse) {
  TestGame game;
  Role& role = game.AddRole();
  role.things->AddList("1101-1-8-2");
  // After the id come count, level and star. The second copy has level 1 and star 1, so the count
  // rises to 2 while level 8 and star 2 stay.
  role.things->AddList("1101-1-1-1");
  const auto* skill = dynamic_cast<const UpgradableThing*>(role.things->Find("1101"));
  ASSERT_TRUE(skill);
  EXPECT_EQ(skill->Count(), 2);
  EXPECT_EQ(skill->Level(), 8);
  EXPECT_EQ(skill->Star(), 2);
}

TEST(RoleThings, HandsOverNoMoreThanThereIs) {
  TestGame game;
  Role &giver = game.AddRole(), &receiver = game.AddRole();
  giver.money->SetCount(100);
  const Ref<Thing> sword = giver.things->Add(kSword);
  sword->SetEquipped(true);

  // The sword goes by its Key(), since separate things can share an id. The list asks for 500
  // although the giver has 100.
  CountList gift = ParseCountList("5001-500;" + sword->Key() + "-1");
  giver.things->GiveTo(gift, receiver);
  // The second call finds nothing left to give, so the receiver stays at 100 and the giver at 0.
  giver.things->GiveTo(gift, receiver);

  EXPECT_EQ(giver.money->Count(), 0);
  EXPECT_EQ(receiver.money->Count(), 100);
  EXPECT_FALSE(giver.things->Find(kSword));
  // Compares the Refs, so it is the very same object that changes hands, and it is no longer worn
  // afterwards.
  EXPECT_EQ(receiver.things->Find(kSword), sword);
  EXPECT_EQ(sword->FindOwner(), &receiver);
  EXPECT_FALSE(sword->Equipped());
}

TEST(RoleThings, MoneyCanBeOwedAndGoodsCannot) {
  TestGame game;
  Role& role = game.AddRole();
  role.money->SetCount(100);
  // Holding a Ref keeps the food readable after the role has dropped its emptied entry.
  const Ref<Thing> food = role.things->Add(kFood, 3);

  role.money->Spend(150);
  role.things->Remove(kFood, 5);

  EXPECT_EQ(role.money->Count(), -50);
  EXPECT_EQ(food->Count(), 0);
  EXPECT_FALSE(role.things->Find(kFood));
}

TEST(RoleThings, ATalentMakesCheaper) {
  TestGame game;
  Role& role = game.AddRole();
  EXPECT_EQ(role.things->UseItemRatio(TalentKind::RoleLevel, true), 1);
  TalentThing* talent = nullptr;
  // Goes through the ids until one of them gives a talent of the wanted kind, and passes over ids
  // without a row. The loop ends right after that talent is added, so the pointer is left on it.
  for (int id = 8101; id < 8130 && !role.things->FindTalent(TalentKind::RoleLevel); ++id) {
    if (ThingId::Row(std::to_string(id))) {
      talent = role.things->FindOrAddTalent(std::to_string(id));
    }
  }
  ASSERT_TRUE(talent);
  talent->SetLevel(2);
  talent->SetValue(250);
  // The value counts in thousandths: 250 takes a quarter off and leaves 0.75.
  EXPECT_FLOAT_EQ(role.things->UseItemRatio(TalentKind::RoleLevel, true), 0.75f);

  const Ref<Thing> inherited = ThingFactory::Create(talent->tid);
  // The role's own talent has level 2. One of level 1 changes nothing, though its value of 400 is
  // higher, so the level decides. One of level 3 takes over and leaves 1 - 0.4 = 0.6.
  for (const auto& [level, left] : {std::pair{1, 0.75f}, {3, 0.6f}}) {  // the better one counts
    auto& other = dynamic_cast<TalentThing&>(*inherited);
    other.SetLevel(level);
    other.SetValue(400);
    role.things->AddTalent(other);
    EXPECT_FLOAT_EQ(role.things->UseItemRatio(TalentKind::RoleLevel, true), left);
  }
}

TEST(RoleThings, AnAbilityGrowsWithItsTalent) {
  TestGame game;
  Role& role = game.AddRole();
  for (const auto& [id, ability] : {std::pair{"8210", "force"},
                                    {"8211", "wisdom"},
                                    {"8212", "cmd"},
                                    {"8213", "politics"},
                                    {"8214", "luck"}}) {
    const int32_t before = role.GetAttr(ability);
    // Here the value is added to the ability as it is, one for one, and not in thousandths.
    role.things->FindOrAddTalent(id)->SetValue(7);
    EXPECT_EQ(role.GetAttr(ability), before + 7) << ability;
  }
}

TEST(RoleGear, TheLikeMindedJoinInMoreOften) {
  TestGame game;
  Role &role = game.AddRole(R"({"same":10})"), &other = game.AddRole(R"({"same":10})");
  for (Role* each : {&role, &other}) each->things->Add("1001")->SetEquipped(true);
  const auto& skill = dynamic_cast<const SkillRecord&>(*other.things->Find("1001"));
  const float alike = role.gear->SkillLinkRatio(skill, 0);
  // Both began with 10. Only the other role's value moves, so the lower ratio comes from the
  // distance between the two.
  other.traits->SetSame(60);
  EXPECT_LT(role.gear->SkillLinkRatio(skill, 0), alike);
}

TEST(RoleGear, AFormationFavoursItsSkillsBySeat) {
  TestGame game;
  Role& role = game.AddRole();
  role.things->Add("1001")->SetEquipped(true);
  game.AddRow("formation", "7", R"({"skill_type":0,"auto_ratio":2,"seat0":1.5,"seat1":0.5})");
  game.AddRow("formation", "8", R"({"skill_type":1,"auto_ratio":2,"seat0":1.5})");
  // Measured before a formation is set, as the yardstick for the cases below.
  const float usual = role.gear->SkillAutoRatio("1001", 0);
  const struct {
    const char* form;
    int32_t seat;
    // The factor is auto_ratio times the value of the seat: 2 * 1.5 = 3 for seat 0 and 2 * 0.5 = 1
    // for seat 1. The 1 of formation 8 has another reason: its skill_type doesn't fit, so neither
    // number is applied.
    float factor;
  } cases[] = {{"7", 0, 3}, {"7", 1, 1}, {"8", 0, 1}};  // the last one is for another weapon
  for (const auto& [form, seat, factor] : cases) {
    role.formation->Set(form);
    EXPECT_FLOAT_EQ(role.gear->SkillAutoRatio("1001", seat), factor * usual) << form << " " << seat;
  }
}

TEST(RoleGear, ARateIsWorthMoreToTheStrong) {
  TestGame game;
  const Ref<EquipThing> blade = Forge(game.Player(), "atk", 5000);
  const Ref<EquipThing> charm = Forge(game.Player(), "crit", 100);
  Role &weak = game.AddRole(), &strong = game.AddRole();
  // Both roles weigh the same two pieces. With this much attack of his own, 5000 more matter less
  // to the strong one than the rate does.
  strong.SetAttr("atk", 100000);

  EXPECT_GT(weak.gear->PowerWith(*blade), weak.gear->PowerWith(*charm));
  EXPECT_LT(strong.gear->PowerWith(*blade), strong.gear->PowerWith(*charm));
}

TEST(RoleGear, GainsByWhatIsBetterWhenHeHasItsLevel) {
  TestGame game;
  Role& player = game.Player();
  const Ref<EquipThing> plain = Forge(player, "atk", 100), better = Forge(player, "atk", 5000);
  plain->SetEquipped(true);
  better->SetLevel(5);
  // The piece is better by far, but its level 5 is still out of the player's reach.
  EXPECT_FALSE(player.gear->GainsBy(*better));
  player.growth->SetLevel(5);
  EXPECT_TRUE(player.gear->GainsBy(*better));
  better->SetEquipped(true);
  EXPECT_FALSE(player.gear->GainsBy(*plain));
}

TEST(RoleGear, CountsWhatAStateMakesOfAPiece) {
  TestGame game;
  Role& player = game.Player();
  player.SetAttr("def_p", 250);
  for (const int32_t defence : {20000, 5000}) {
    const Ref<EquipThing> piece = Forge(player, "def", defence);
    // Told while the piece before it may still be worn: in the second round that is the one with
    // 20000. The forecast must therefore leave out what the new piece replaces.
    const int32_t told = player.gear->PowerWith(*piece);
    if (EquipThing* worn = player.gear->FindEquip(piece->Slot())) worn->SetEquipped(false);
    piece->SetEquipped(true);
    // Naming VarObject calls its version directly and passes over any override in Role.
    EXPECT_NEAR(player.VarObject::CombatPower(), told, 1);
  }
}
