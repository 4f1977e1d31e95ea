/*
 * Checks how things are told apart by id, created, saved, loaded and worn. The larger part is
 * about saves: a thing must come back the same, and one whose row has gone from the tables must
 * drop out without stopping the game. For that, rows are removed only after they have been used
 * and saved. Small tests cover keys, the change of weapons and the lowest count.
 */
#include "game/things/thing.h"

#include <gtest/gtest.h>

#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "game/buildings/building.h"
#include "game/places/place_members.h"
#include "game/places/place_self.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"
#include "tests/support/test_game.h"

TEST(ThingId, TellsKindAndTable) {
  // The last rows are the edges: 499 is still a pet while 500 is not, and 0, an empty id or one
  // that is no number has no kind and falls to the place table.
  const struct {
    const char* id;
    ThingKind kind;
    const char* table;
  } cases[] = {{"1001", ThingKind::Skill, "thing"},     {"2001", ThingKind::Equipment, "thing"},
               {"3405", ThingKind::Item, "thing"},      {"5001", ThingKind::Special, "thing"},
               {"6001", ThingKind::RoleState, "thing"}, {"8001", ThingKind::Talent, "thing"},
               {"9001", ThingKind::Building, "thing"},  {"90000", ThingKind::Role, "role"},
               {"499", ThingKind::Pet, "place"},        {"500", ThingKind::Special, "thing"},
               {"0", ThingKind::None, "place"},         {"", ThingKind::None, "place"},
               {"x1", ThingKind::None, "place"}};
  for (const auto& [id, kind, table] : cases) {
    EXPECT_EQ(ThingId::Kind(id), kind) << id;
    EXPECT_STREQ(ThingId::Table(id), table) << id;
  }
}

TEST(ThingFactory, UniqueThingsGetKeysOfTheirOwn) {
  TestGame game;
  // The counter is static and may have moved on in earlier tests, so it is set back for the keys
  // below to be known.
  ThingFactory::InstanceCounter = 0;

  EXPECT_EQ(ThingFactory::Create("2001")->Key(), "-1");
  // A thing that is not unique has its id as key and uses up no number, so the next unique one
  // gets -2.
  EXPECT_EQ(ThingFactory::Create("3001")->Key(), "3001");
  EXPECT_EQ(ThingFactory::Create("2001")->Key(), "-2");
  EXPECT_FALSE(ThingFactory::Create("3999"));
}

TEST(Thing, AllKindsOutliveASave) {
  TestGame game;
  Role& role = game.Player();
  for (const char* id : {"1001", "1013", "2006", "2281", "3071", "4001", "5007", "6205", "8101"}) {
    const Ref<Thing> thing = role.things->Add(id, 2);
    ASSERT_TRUE(thing) << id;
    const Ref<JsonObject> saved = Make<JsonObject>();
    thing->Write(*saved);

    // Loading takes two steps: MakeSaved makes a thing of the right kind, and Read then fills it.
    const Ref<Thing> loaded = Thing::MakeSaved(*saved);
    ASSERT_TRUE(loaded) << id;
    loaded->Read(*saved);

    EXPECT_EQ(loaded->Serialize(), thing->Serialize()) << id;
    EXPECT_EQ(loaded->Key(), thing->Key()) << id;
    // The same text is not enough: the attributes that the loaded thing works out have to match as
    // well.
    for (const char* key : {"atk", "def", "crit", "hit", "v", "def_p"}) {
      EXPECT_EQ(loaded->GetAttr(key), thing->GetAttr(key)) << id << " " << key;
    }
  }
}

TEST(Thing, OneThatNoTableKnowsIsLeftOutOfTheSave) {
  TestGame game;
  game.AddRow("thing", "3999", R"({"type":3,"price":5})");
  game.Player().things->Add("3999", 2);
  game.Player().things->Add("3001", 4);
  const Ref<JsonObject> saved = Make<JsonObject>();
  game.Player().Write(*saved);
  // The row goes only now, after the save has been written, so that the save names an id that no
  // table has.
  App::Config()->GetJson("thing")->Remove("3999");

  int warnings = 0;
  const int hook = Log::AddHook([&](const engine::LogLine& line) {
    warnings += line.text.find("3999") != std::string::npos;
  });
  game.Player().Read(*saved);
  // The hook refers to a local counter, so it must be gone before the test ends.
  Log::RemoveHook(hook);

  EXPECT_EQ(game.Player().things->Count("3999"), 0);
  EXPECT_EQ(game.Player().things->Count("3001"), 4);
  // The loss is told once, not for each time the id is met.
  EXPECT_EQ(warnings, 1);
}

TEST(Thing, AGameGoesOnWithoutWhatTheTablesHaveDropped) {
  // Each new id takes over the row of the existing one beside it, so that all five kinds are real
  // things until their rows go.
  const std::pair<const char*, const char*> dropped[] = {
      {"1999", "1101"}, {"2999", "2001"}, {"3999", "3001"}, {"6999", "6201"}, {"8999", "8101"}};
  TestGame game;
  for (const auto& [id, like] : dropped) {
    game.AddRow("thing", id, App::Config()->GetJson("thing", like)->ToText());
  }
  Place& place = game.AddPlace(R"({"type":1,"people":1000,"item":"9005;9007","skill":"1999"})");
  place.members->Add(game.Player(), PlaceMemberType::Leader);
  // They are worn by the player, by another role and by the place's own role, so that each of them
  // loses something in use.
  for (Role* role : {&game.Player(), &game.AddRole(), &place.self->GetRole()}) {
    for (const auto& [id, like] : dropped) role->things->Add(id)->SetEquipped(true);
  }
  for (Building* building : place.self->Buildings()) {
    building->SetParam1(building->tid == "9005" ? "3999-2" : "3999;0;5;3;1");
  }
  // The first reload still has the rows. Then they are removed, and the second has to manage
  // without them.
  game.Reload();
  for (const auto& [id, like] : dropped) App::Config()->GetJson("thing")->Remove(id);

  game.Reload(false);

  ASSERT_TRUE(game->Loaded());
  // Some traces might only be followed while playing, so a few rounds are run after loading.
  for (int round = 0; round < 3; ++round) game.PlayRound("1");
  for (const auto& [id, like] : dropped) EXPECT_EQ(game.Player().things->Count(id), 0) << id;
}

TEST(Thing, PuttingOnAWeaponTakesOffTheOther) {
  TestGame game;
  Role& role = game.Player();
  const Ref<Thing> old = role.things->Add("2001"), fresh = role.things->Add("2002");
  const Ref<Thing> hat = role.things->Add("2021");
  hat->SetEquipped(true);
  old->SetEquipped(true);
  std::vector<Thing*> heard;
  const EventCallback hear = [&](const Args& args) { heard.push_back(args[0].As<Thing>()); };
  // Listening starts after the hat and the old weapon are on, so only the exchange is heard.
  AppUtil::OnEvent("equip", hear);

  fresh->SetEquipped(true);
  AppUtil::OffEvent("equip", hear);

  EXPECT_FALSE(old->Equipped());
  EXPECT_TRUE(hat->Equipped());
  // The old weapon is taken off before the event for the new one is sent. The hat belongs
  // elsewhere and is not touched.
  EXPECT_EQ(heard, (std::vector<Thing*>{old, fresh}));
}

TEST(Thing, DebtsHaveABottom) {
  TestGame game;
  const Ref<Thing> money = ThingFactory::Create("5001");
  // This number still fits 32 bits, so it is the floor of minus one billion that stops it and not
  // an overflow.
  money->SetCount(-2'000'000'000);
  EXPECT_EQ(money->Count(), -1'000'000'000);
}
