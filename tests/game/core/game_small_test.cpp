/*
 * Plays short lives in a small test world and checks how rounds, saves, loads and endings fit
 * together. Many tests follow one path: play, take the save as text, damage or replace a stored
 * record, then reload and look at what survived. Save(…, true) also stores the text, while Save(…,
 * false) only returns it. Reload(false) takes up what the records hold and not the state in
 * memory, so a record must be in place before it is called.
 */
#include "game/core/game_small.h"

#include <gtest/gtest.h>

#include <regex>

#include "engine/platform/files.h"
#include "engine/platform/preferences.h"
#include "engine/scene/main_loop.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/storage/crypto_util.h"
#include "framework/storage/data_system.h"
#include "framework/storage/secure_prefs.h"
#include "game/core/downloaded_game.h"
#include "game/core/game_system.h"
#include "game/goals/inherit_system.h"
#include "game/log/event_log.h"
#include "game/places/place_members.h"
#include "game/places/place_self.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "tests/support/test_game.h"

namespace {

TEST(GameSmall, AYearOlderWhereThePlayerChoosesToGo) {
  TestGame game;
  const Place& place = game.AddPlace();
  const int32_t age = game.Player().growth->Age();
  // A round with "-1" counts as a round but adds no year. The one that names the place does, so
  // two rounds make the player one year older.
  game.PlayRound("-1");
  EXPECT_EQ(game.Player().growth->Age(), age);
  game.PlayRound(place.tid);
  EXPECT_EQ(game.Player().growth->Age(), age + 1);
  EXPECT_EQ(game->FindPlace(), &place);
  EXPECT_EQ(game->Round(), 2);
}

TEST(GameSmall, EasyYearsHaveFourRounds) {
  TestGame game;
  App::Data()->SetUserMode(1);
  while (game->Round() < 7) game.PlayRound();
  // With four rounds to a year, round 7 lies in year 7 / 4 = 1 with 3 of 4 rounds done, hence
  // 0.75, which a float holds exactly. Round 8 opens year 2.
  EXPECT_EQ(game->Year(), 1);
  EXPECT_FALSE(game->IsNewYear());
  EXPECT_EQ(game->RoundProg(), 0.75f);
  game.PlayRound();
  EXPECT_EQ(game->Year(), 2);
  EXPECT_TRUE(game->IsNewYear());
}

// How many frames a round takes, and with it the time of play, is up to the machine.
static std::string WithoutTime(const std::string& saved) {
  // Cuts from the key to the next comma or closing brace, so the value must contain neither. The
  // comma itself stays, which does no harm as the result is only compared and not parsed.
  return std::regex_replace(saved, std::regex(R"("time":[^,}]*)"), "");
}

TEST(GameSmall, GoesOnAfterALoadAsItWouldHaveWithoutOne) {
  TestGame game;
  game.AddPlace(R"({"people":500})");
  game.AddRole(R"({"level":5,"place":1})");
  game->SetStat("win", 3);
  game.PlayRound("1");

  // The same round is played twice from this state, once straight on and once after the load.
  // Whatever steers a round therefore has to come back with the record, or the two texts differ.
  const std::string saved = game->Save(0, true);
  game.PlayRound("1");
  const std::string next = game->Save(1, false);
  game.Reload(false);
  EXPECT_EQ(game->Save(0, false), saved);
  EXPECT_EQ(game->Stat("win"), 3);
  game.PlayRound("1");
  EXPECT_EQ(WithoutTime(game->Save(1, false)), WithoutTime(next));
}

TEST(GameSmall, WhatWasToldIsStillThereAfterALoad) {
  TestGame game;
  News::Log("The goose objected.");
  game.Frames(1);
  const std::string told = EventLog::Instance()->Text();
  // Without this check two logs that both lack the line would pass as equal below.
  ASSERT_NE(told.find("The goose objected."), told.npos);
  game.Reload();
  EXPECT_EQ(EventLog::Instance()->Text(), told);
}

TEST(GameSmall, WhatCannotBeReadIsKeptAndTheLastGoodGameGoesOn) {
  TestGame game;
  game.PlayRound();
  game.Reload();
  game.PlayRound();
  // The first 500 characters alone no longer make a readable record.
  const std::string broken = game->Save(0, true).substr(0, 500);
  GameSmall::SetRecord("rec0", broken);

  game.Reload(false);
  EXPECT_TRUE(game->Loaded());
  // Round 1 is what the earlier load had kept. Round 2 stood in the torn record, which is put
  // aside unchanged under rec_broken.
  EXPECT_EQ(game->Round(), 1);
  EXPECT_EQ(SecurePrefs::GetString("rec_broken"), broken);
  EXPECT_EQ(game.tips.size(), 1u);

  // This goes past SecurePrefs, straight under the hashed key, so that the stored form itself is
  // unreadable and not just the game in it.
  engine::Preferences::Shared().Set(CryptoUtil::Md5Hex("rec0"), "the disk bit into it");
  game.Reload(false);
  EXPECT_TRUE(game->Loaded());
  EXPECT_EQ(game.tips.size(), 2u);
}

TEST(GameSmall, ADamagedGameCostsMinutesAndNoEvening) {
  TestGame game;
  game.Reload();
  game.PlayRound();
  for (int i = 0; i < 10; ++i) {
    // The load above took place at round 0. Finding round 1 at the end shows that these saves
    // renew the spare copy too, not only a load.
    game->SaveByTheWay();
    game.Frames(10);
  }
  game.PlayRound();
  GameSmall::SetRecord("rec0", "torn");
  game.Reload(false);
  EXPECT_EQ(game->Round(), 1);
}

// One byte of the disk is wrong, and what is left is still a game, in which somebody is poorer.
TEST(GameSmall, AChangedByteTakesNothingAwayAsLongAsThereIsAWholeCopy) {
  TestGame game;
  game.Player().money->SetCount(987'654);
  game.Reload();
  game->Save(0, true);
  const auto damage = [](const char* key) {
    std::string stored = SecurePrefs::GetString(key);
    const size_t at = stored.find("987654");
    ASSERT_NE(at, stored.npos) << key;
    // Only the first digit changes: 987654 becomes 087654, which still reads as a number, 87654.
    SecurePrefs::SetString(key, stored.replace(at, 1, "0"));
  };
  damage("rec0");
  game.Reload(false);
  EXPECT_EQ(game.Player().money->Count(), 987'654);
  EXPECT_EQ(game.tips.size(), 1u);

  game->Save(0, true);
  damage("rec0");
  damage("rec_copy");
  // With the record and its copy damaged, this file would be the last whole game. Once it is gone
  // the damaged one is loaded after all, and the player has 87654.
  engine::Files::Delete(engine::Files::PersistentFolder() + "rec_good.save");
  game.Reload(false);
  EXPECT_TRUE(game->Loaded()) << "better than nothing";
  EXPECT_EQ(game.Player().money->Count(), 87'654);
  EXPECT_EQ(game.tips.size(), 2u);
}

// As the first versions stored it. It may hold anything, also what looks like a digest.
TEST(GameSmall, AGameWithoutADigestIsWhole) {
  TestGame game;
  game.PlayRound();
  std::string saved = game->Save(0, false);
  // Position 1 is just behind the opening brace. The made-up "sum" is a field like any other here
  // and must not be held against the text: the game loads without a tip.
  saved.insert(1, R"("note":"old","sum":"1",)");
  SecurePrefs::SetString("rec0", saved);
  game.Reload(false);
  EXPECT_TRUE(game->Loaded());
  EXPECT_EQ(game->Round(), 1);
  EXPECT_TRUE(game.tips.empty());
}

TEST(GameSmall, AFirstEveningOutlivesItsStore) {
  TestGame game;
  game.PlayRound();
  game->SaveByTheWay();
  game.Frames(10);
  // The store is closed first, so that nothing open holds on to the file. What is found afterwards
  // has to come from outside the store.
  engine::Preferences::CloseShared();
  engine::Files::Delete(engine::Files::PersistentFolder() + "preferences.db");
  EXPECT_TRUE(GameSmall::HasRecord());
  game.Reload(false);
  EXPECT_TRUE(game->Loaded());
  EXPECT_EQ(game->Round(), 1);
}

// On another device the other pace may be usual. Older games don't tell theirs.
TEST(GameSmall, ALifeKeepsItsPaceOnEveryDevice) {
  TestGame game;
  DataSystem& data = *App::Data();
  data.SetUserMode(1);
  const std::string saved = game->Save(0, false);
  const Ref<JsonObject> old = JsonParser::ParseAs<JsonObject>(saved);
  old->Remove("mode");
  // A record that tells its mode keeps 1, whether the device says 0 or -1. Without it the device
  // decides: 0 stays 0, and -1 turns into 1.
  const struct {
    std::string record;
    int32_t device, pace;
  } cases[] = {{saved, 0, 1}, {saved, -1, 1}, {old->ToText(), 0, 0}, {old->ToText(), -1, 1}};
  for (const auto& [record, device, pace] : cases) {
    data.SetUserMode(device);
    EXPECT_TRUE(GoOnWith(record));
    EXPECT_EQ(data.UserMode(), pace);
    EXPECT_EQ(game->GetVar("mode"), std::to_string(pace));
    EXPECT_EQ(game->Mode(), std::to_string(pace));  // whose best lives it is measured by
  }
}

TEST(GameSmall, WhatIsDamagedIsLeftOutAndTheRestIsLoaded) {
  TestGame game;
  Role& role = game.AddRole();
  role.money->SetCount(700);
  role.body->SetMorale(90);
  Relations().Get(role, game.Player()).SetFeel(90);
  std::string saved = game->Save(0, false);
  // Both numbers become values of another kind, an array and an object, but the text is still
  // valid JSON. So parsing succeeds and only these two fields fail, while the money of the same
  // role survives.
  for (const auto& [whole, torn] :
       {std::pair(R"("morale":90)", R"("morale":["torn"])"), {R"("feel":90)", R"("feel":{})"}}) {
    const size_t at = saved.find(whole);
    ASSERT_NE(at, saved.npos) << whole;
    saved.replace(at, std::string_view(whole).size(), torn);
  }
  GameSmall::SetRecord("rec0", saved);
  game.Reload(false);
  EXPECT_TRUE(game->Loaded());
  EXPECT_EQ(Role::Get("100001").money->Count(), 700);
}

// Nor does the program end with it.
TEST(GameSmall, AGameWithSomebodyWhoCannotBeMadeIsGivenUp) {
  TestGame game;
  game.AddPlace().self->GetRole();
  std::string saved = game->Save(0, false);
  // The search relies on place and level being written side by side. A torn morale costs one
  // field, but a torn place here costs the whole load, and a round must still be playable
  // afterwards.
  const std::string row = R"("place":-1,"level":1)";
  const size_t at = saved.find(row);
  ASSERT_NE(at, saved.npos);
  saved.replace(at, row.size(), R"("place":[],"level":1)");
  GameSmall::SetRecord("rec0", saved);
  game.Reload(false);
  EXPECT_FALSE(game->Loaded());
  game.PlayRound();
}

// A later version can do without somebody, or without a place.
TEST(GameSmall, WhomAndWhatTheTablesNoLongerHaveIsLeftOut) {
  TestGame game;
  game.AddRow("place_path", "1", R"({"src":"1","dest0":"2","dest1":"3"})");
  Place &home = game.AddPlace(R"({"type":1})"), &lost = game.AddPlace(R"({"type":1})");
  Role &lord = game.AddRole(R"({"place":1})"), &heir = game.AddRole(R"({"place":1})"),
       &guest = game.AddRole(R"({"place":1})"), &warden = game.AddRole(R"({"place":2})");
  Force& force = game.AddForce(lord, R"({"place":"1"})");
  home.members->Join({&lord, &heir, &guest});
  lost.members->Join({&warden});
  guest.location->SetPos(lost);
  game->FlyPlace(lost.tid);
  game->Save(0, true);
  // The ids are copied because everybody is looked up anew after the load; the references from
  // before it are not used again.
  const std::string gone = lord.tid, next = heir.tid, away = guest.tid, realm = force.tid;
  // The rows go only after the save, so the record names two people and a place that loading can
  // no longer find.
  for (const std::string& id : {gone, warden.tid}) App::Config()->GetJson("role")->Remove(id);
  App::Config()->GetJson("place")->Remove(lost.tid);

  game.Reload(false);
  ASSERT_TRUE(game->Loaded());
  EXPECT_EQ(Role::Find(gone), nullptr);
  // The force passes to the heir of its lost leader. The guest and the player, who were both in
  // the lost place, turn up in place 1.
  EXPECT_EQ(Force::Get(realm).LeaderId(), next);
  EXPECT_EQ(Role::Get(away).location->PosId(), "1");
  EXPECT_EQ(game->PlaceId(), "1");
  EXPECT_EQ(game.Player().location->PosId(), "1");
  game.PlayRound("1");
}

TEST(GameSmall, WithADamagedPlayerTheCopyBeforeItIsLoaded) {
  TestGame game;
  game.PlayRound();
  game.Reload();  // and kept apart
  game.PlayRound();
  std::string saved = game->Save(0, false);
  // The player's fields move under the key "torn" and the brackets still match, so the record
  // parses but has a 0 where the player belongs. This is not patched up: the game falls back to
  // round 1.
  const std::string record = R"("99998":{)";
  const size_t at = saved.find(record);
  ASSERT_NE(at, saved.npos);
  saved.replace(at, record.size(), R"("99998":0,"torn":{)");
  GameSmall::SetRecord("rec0", saved);
  game.Reload(false);
  EXPECT_TRUE(game->Loaded());
  EXPECT_EQ(game->Round(), 1);
  EXPECT_EQ(GameSmall::GetRecord("rec_broken"), saved);
}

TEST(GameSmall, ALostGameIsMadeUpForInANewLife) {
  TestGame game;
  const int32_t money = game.Player().money->Count();
  // The first text is no JSON at all. The second parses, but has version 99 and a number where the
  // roles belong.
  for (const char* record : {"no game at all", R"({"round":9,"version":99,"system":{"role":5}})"}) {
    game.questions.clear();
    // No copy from before may stand in for the lost game, or there would be nothing to make up
    // for.
    GameSmall::ClearRecord();
    GameSmall::SetRecord("rec0", record);
    game.Reload(false);
    EXPECT_FALSE(game->Loaded()) << record;
    EXPECT_EQ(game->Round(), 0) << record;
    // The bonus comes on top of the money of a fresh life, so the second pass expects the same sum
    // and not twice the bonus.
    EXPECT_EQ(game.Player().money->Count(), money + game->errorBonusMoney) << record;
    EXPECT_EQ(game.questions.size(), 1u) << record;
  }
}

TEST(GameSmall, ADownloadedGameIsLoadedOnceAndHarmsNothingWhenBroken) {
  TestGame game;
  game.PlayRound();
  const std::string cloud = game->Save(0, false);
  game.PlayRound();
  game->Save(0, true);

  // A torn download is passed over and the stored game of round 2 is loaded. The whole one takes
  // precedence over it and brings back round 1.
  GameSmall::SetRecord("rec_loading", "torn");
  game.Reload(false);
  EXPECT_EQ(game->Round(), 2);
  GameSmall::SetRecord("rec_loading", cloud);
  game.Reload(false);
  EXPECT_EQ(game->Round(), 1);
  // It is emptied once used, or each later load would go back to round 1 again.
  EXPECT_EQ(GameSmall::GetRecord("rec_loading"), "");
}

// A system whose round never ends.
class SleepySystem : public GameSystem {
 public:
  SleepySystem() : GameSystem("sleepy") {}
  Task<> UpdateRound() override {
    while (true) co_await NextFrame();
  }
};

TEST(GameSmall, AGameFromElsewhereGivesUpNoLife) {
  TestGame game;
  // The week is set before the save is taken and has to be the same after the load.
  Heirs().SetWeek(3);
  EXPECT_TRUE(GoOnWith(game->Save(0, false)));
  EXPECT_EQ(Heirs().Week(), 3);
}

TEST(GameSmall, IsSavedNowAndThenButNotInTheMiddleOfARound) {
  TestGame game;
  const auto passTime = [](int seconds) {
    for (int i = 0; i < seconds; ++i) engine::MainLoop::RunFrame(1);
  };
  GameSmall::ClearRecord();
  passTime(32);
  EXPECT_NE(GameSmall::GetRecord(0), "");

  GameSmall::ClearRecord();
  game->AddSystem(*game->Owner()->Add<SleepySystem>());
  game->NextRoundAsync("");
  // An open round puts the save off, but not for good: there is no record after 32 seconds, and
  // one after 44.
  passTime(32);
  EXPECT_EQ(GameSmall::GetRecord(0), "");
  passTime(12);  // he must be thinking about a question
  EXPECT_NE(GameSmall::GetRecord(0), "");

  passTime(18);  // once more it is about to be saved when the life ends
  game->GameOver("age");
  // With the 18 seconds before, 48 have passed since the last save was seen, more than the 32 that
  // were enough at first. A save still due would have shown by now.
  passTime(30);
  EXPECT_EQ(GameSmall::GetRecord(0), "");
}

TEST(GameSmall, ALifeEndsOnceAndIsNeverLoadedAgain) {
  TestGame game;
  int ends = 0;
  const EventCallback count([&ends](const Args&) { ++ends; });
  AppUtil::OnEvent("game_over", count);
  game->Save(0, true);
  game->GameOver("age");
  game->GameOver("fight");
  // The end takes effect only in a later frame. The second GameOver falls into that gap and has to
  // be dropped, so that the event is heard once.
  EXPECT_FALSE(game->Over());
  game.Frames(2);
  AppUtil::OffEvent("game_over", count);
  EXPECT_EQ(ends, 1);
  EXPECT_TRUE(game->Over());
  EXPECT_EQ(GameSmall::GetRecord(0), "");
  // The record went with the life, so this start finds nothing to load.
  game->StartGame();
  EXPECT_FALSE(game->Loaded());
}

TEST(GameSmall, ANewLifeInTheFrameOfADeathGoesOn) {
  TestGame game;
  game->GameOver("age");
  // The end is still pending when the new life starts, and the frames that follow must not stop
  // that one too.
  game->RestartGame();
  game.Frames(2);
  EXPECT_TRUE(game->Started());
}

// A delivery may save it in the middle of its first round.
TEST(GameSmall, AWorldThatHasNotBegunBeginsWhenItIsLoaded) {
  TestGame game;
  for (int i = 0; i < 20; ++i) game.AddPlace(R"({"type":1})");
  game->RestartGame();
  // The test means something only if the first round is still running when the game is saved.
  ASSERT_TRUE(game->IsInRound());
  game->SaveCurrent();
  const std::string placeId = game->PlaceId();
  int turns = 0;
  const EventCallback count([&turns](const Args&) { ++turns; });
  AppUtil::OnEvent(GameSystem::eUpdateRoundStart, count);
  game.Reload(false);
  AppUtil::OffEvent(GameSystem::eUpdateRoundStart, count);
  EXPECT_TRUE(game->Loaded());
  EXPECT_EQ(game->Round(), 0);
  // With twenty places and more to be in, finding the same one again is hardly chance.
  EXPECT_EQ(game->PlaceId(), placeId);
  // As many starts as there are systems means that one round was begun by the load, not none and
  // not two.
  EXPECT_EQ(turns, std::ssize(game->Systems()));
}

// Killed right after a save, the program finds the heirs and the game as they belong together.
TEST(GameSmall, WhatOutlivesAGameReachesTheDiskWithIt) {
  TestGame game;
  game->SaveCurrent();
  // A second connection sees what has reached the file, not what the shared store may still hold
  // back.
  engine::Preferences onDisk(engine::Files::PersistentFolder() + "preferences.db");
  for (const char* record : {"rec0", "inherit"}) {
    const std::string key = CryptoUtil::Md5Hex(record);
    EXPECT_FALSE(onDisk.Get(key).empty()) << record;
    EXPECT_EQ(onDisk.Get(key), engine::Preferences::Shared().Get(key)) << record;
  }
}

TEST(GameSmall, WhoWaitsForARoundGoesOnWhenTheGameEnds) {
  TestGame game;
  bool done = false, isNext = false;
  const EventCallback next([&isNext](const Args&) { isNext = true; });
  AppUtil::OnEvent("next_round", next);
  game->AddSystem(*game->Owner()->Add<SleepySystem>());
  game->NextRoundAsync("", VoidCallback([&done] { done = true; }));
  // Sixty frames show that the round is stuck, so the callback can only be released by the end of
  // the game. It is called then, but no next_round is told, as no round was completed.
  game.Frames(60);
  EXPECT_TRUE(game->IsInRound());
  game->GameOver("age");
  game.Frames(2);
  AppUtil::OffEvent("next_round", next);
  EXPECT_TRUE(done);
  EXPECT_FALSE(isNext);
}

TEST(GameSmall, ClosingTheProgramWithoutAGameKeepsTheSavedOne) {
  TestGame game;
  const std::string saved = game->Save(0, true);
  game->StopGame();
  // With the game stopped there is nothing to save, and the record must stay as it was, to the
  // letter.
  game->SaveCurrent();
  EXPECT_EQ(GameSmall::GetRecord(0), saved);
}

}  // namespace
