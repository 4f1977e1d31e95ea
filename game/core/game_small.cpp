/*
 * Carries one game through its life: it gathers the systems, loads or begins a life, updates the
 * systems each frame, saves along the way and takes everything down at the end. The order of
 * systems_ is the order in which they start, update and hear of the end; they stop in reverse. The
 * calendar is worked out from round_ alone together with the mode. The player's name, sex, icon
 * and the record for others are not kept here but read from and written to the player's role and
 * its table rows.
 */
#include "game/core/game_small.h"

#include <algorithm>

#include "engine/audio/audio_source.h"
#include "engine/core/random.h"
#include "engine/core/register.h"
#include "engine/ui/input.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/data/value_convert.h"
#include "framework/sound/sound_system.h"
#include "framework/storage/data_system.h"
#include "game/core/game_system.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/core/systems.h"
#include "game/goals/life_story.h"
#include "game/log/event_log.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_visitors.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/thing_factory.h"
#include "platform/sdk_system.h"

namespace {

// The strings "SaveByTheWay" and "PlayMusic" are also what CallRepeatedly, CallLater and
// CancelCalls get below, so a rename has to change both places.
const auto type = engine::Register<GameSmall, GameBase>("GameSmall")
                      .Field("errorBonusMoney", &GameSmall::errorBonusMoney)
                      .Method("SaveCurrent", &GameSmall::SaveCurrent)
                      .Method("SaveByTheWay", &GameSmall::SaveByTheWay)
                      .Method("PlayMusic", &GameSmall::PlayMusic);

constexpr float kSaveSeconds = 30;

}  // namespace

// Casting null gives null, so no running game and one of another class look the same to the
// caller.
GameSmall* FindGame() { return dynamic_cast<GameSmall*>(GameBase::Running()); }

GameSmall& Game() {
  if (GameSmall* game = FindGame()) return *game;
  throw std::logic_error("no game runs");
}

// ---- the life of a game ----

void GameSmall::Init() {
  GameBase::Init();
  ListenToEvents();
  FillHooks();
}

// Lets the data system reach into the game through functions. They may be called before a player
// exists or the game has started, so gifts and money are then dropped and the score is nullopt
// rather than 0.
void GameSmall::FillHooks() {
  PlayerHooks::Game& hooks = DataSystem::hooks.game;
  hooks.giveThings = {this, [this](const std::string& things) {
                        // Has to stay a named local: it lives until the lambda ends and so spans
                        // the AddList call.
                        const News::Page page;
                        if (Role* player = FindPlayer()) player->things->AddList(things);
                      }};
  hooks.importMoney = {this, [this](int32_t money) {
                         if (Role* player = FindPlayer()) ImportMoney(*player, 1, money);
                       }};
  hooks.levelScore = {this, [this] { return Started() ? std::optional(Score()) : std::nullopt; }};
  hooks.savedRecord = {this, [] { return GetRecord(0); }};
  hooks.runningRecord = {this, [this] { return Save(0, false); }};
}

void GameSmall::OnGameInit() {
  Owner()->GetOrAdd<EventLog>();
  systems_ = AddSystems(*Owner());
}

void GameSmall::OnGameStart() {
  // Comes before Load, so that it can't wipe what loading puts there.
  stats_.Clear();
  loaded_ = Load(0);
  if (loaded_) App::Data()->SetUserSex(PlayerSex());  // the game may come from another device
  SetPlayerName(App::Data()->UserName());
  SetPlayerIcon(App::Data()->UserIcon());
  // Starts the systems only after loading and after the name and icon are set, and before a first
  // round can call on them.
  for (const Weak<GameSystem>& system : systems_) system->Start();
  const bool hasBegun = loaded_ && round_ >= 0;  // none that was saved in its first round has
  if (!hasBegun) NextRoundAsync("");
  CallRepeatedly("SaveByTheWay", kSaveSeconds, kSaveSeconds);
  PlayMusic();
  SDKSystem::Stat(StatKind::StartLevel, {"game"});
}

void GameSmall::OnGameOver(const std::string& reason) {
  // Each system has a guarded call of its own, labelled with its name, instead of one around the
  // whole loop.
  for (const Weak<GameSystem>& system : systems_) {
    engine::Guarded("over: " + system->Name(), [&] { system->Over(reason); });
  }
  // Told only after the systems have heard of the end, so that what they do in Over can still
  // count.
  SetResult(Story().ShortStory());
  Screen::HideDialogs();
  Screen::Hide("UIWorldMap");
  GameBase::OnGameOver(reason);
  // Stopped before the record is cleared, so that the task can't go on working on it afterwards.
  StopTask("save");
  ClearRecord();
  CancelCalls("SaveByTheWay");
  SaveCurrent();
  SDKSystem::Stat(StatKind::FinishLevel, {"game"});
}

void GameSmall::OnGameStop() {
  if (!Ending()) Screen::HideLife();  // another one takes its place
  // The round and the save task end before the systems stop. Stopping puts their fields back to
  // those of a new game, and a save still at work would write that empty world.
  AbortRound();
  StopTask("save");
  StopSystems();
  CancelCalls("PlayMusic");
  // The counter is static and outlives the game, so the next one would otherwise go on counting
  // from here.
  ThingFactory::InstanceCounter = 0;
}

void GameSmall::StopSystems() {
  // Backwards, so that a system that leans on an earlier one stops while the other still stands.
  for (auto system = systems_.rbegin(); system != systems_.rend(); ++system) {
    if (!*system) continue;  // the whole scene goes, and the world with it
    engine::Guarded("stopping " + (*system)->Name(), [&] { (*system)->Stop(); });
  }
}

void GameSmall::OnGameReset() {
  GameBase::OnGameReset();
  // -1 stands for "before the first round", and the empty place id makes FindPlace return null.
  round_ = -1;
  placeId_.clear();
  ClearRecord();
  CancelCalls("SaveByTheWay");
}

void GameSmall::UpdateLogic() {
  if (Started()) {
    for (const Weak<GameSystem>& system : systems_) system->Update();
  }
  if (engine::Input::BackWentDown()) Screen::GoBack();
}

// Losing the focus and being paused is one departure.
void GameSmall::OnPaused(bool paused) { SetAway(paused); }

void GameSmall::SetAway(bool away) {
  // The exchange comes first so that the new state is noted even when nothing is saved. Focus lost
  // and then paused: the first call finds false and saves, the second finds true and returns.
  // Coming back only clears the flag.
  if (std::exchange(isAway_, away) == away || !away || Over()) return;
  SaveCurrent();
  App::Data()->LastVersion = App::Data()->SaveVersion();
}

void GameSmall::PlayMusic() {
  constexpr int kFirstTrack = 101, kTracks = 6;
  constexpr float kSilence = 2;
  if (!App::Sound() || !App::Sound()->Enabled()) return;
  const engine::AudioSource* music =
      App::Sound()->PlayMusic(kFirstTrack + engine::Random::Shuffles().Range(0, kTracks), "bgm");
  if (!music) return;
  // Replaces a call that still waits, so that calling this directly doesn't leave two chains of
  // tracks. A clip of 90 seconds brings the next call after 92. The early returns above plan no
  // further call.
  CancelCalls("PlayMusic");
  CallLater("PlayMusic", music->ClipLength() + kSilence);
}

// ---- the calendar ----

bool GameSmall::IsEasyMode() { return App::Data()->UserMode() == kEasyMode; }
int32_t GameSmall::YearRound() const { return IsEasyMode() ? 4 : 1; }
// Integer division: round 9 is year 2 in easy mode, as 9 / 4 = 2, and year 9 otherwise. With one
// round to a year, each round is a new year.
int32_t GameSmall::Year() const { return round_ / YearRound(); }
bool GameSmall::IsNewYear() const { return round_ % YearRound() == 0; }
// Round 6 gives 6 % 4 = 2 and so 0.5; the value starts over at 0 after 0.75.
float GameSmall::RoundProg() const { return static_cast<float>(round_ % 4) * 0.25f; }

// ---- the player and where he is ----

Role* GameSmall::FindPlayer() const { return Role::FindMade(kPlayerId); }

void GameSmall::SetPlaceId(const std::string& id) {
  // The id is kept even if no place has it; then nobody is told. Otherwise the visitors are
  // refreshed before the event, so that its listeners find them up to date.
  placeId_ = id;
  Place* place = FindPlace();
  if (!place) return;
  place->visitors->Refresh();
  EMIT("place_set", {place});
}

Place* GameSmall::FindPlace() const { return placeId_.empty() ? nullptr : Place::Find(placeId_); }

void GameSmall::FlyPlace(const std::string& id) {
  SetPlaceId(id);
  if (Place* place = FindPlace()) Player::Get().team->MoveTo(*place);
  // Sent even when the place wasn't found, and after "place_set", when the team has already been
  // moved.
  EMIT("fly_place", {id});
}

std::string GameSmall::PlayerName() const { return Player::Get().ConfigName(); }

// The name is a text of the table, so that all who speak of the player know the new one.
void GameSmall::SetPlayerName(const std::string& name) {
  if (name.empty() || name == PlayerName()) return;
  const std::string textId = Player::Get().Row()->Text("name");
  if (!App::Config()->HasRow("lang", textId)) return;
  JsonObject& texts = *App::Config()->GetJson("lang", textId);
  // Writes the name into every column but "id" and "args", so that it stays the same in whichever
  // language is read. Only columns that exist are overwritten.
  for (const engine::SharedText& column : texts.Keys()) {
    if (column.View() != "id" && column.View() != "args") texts.SetItem(column, name);
  }
}

int32_t GameSmall::PlayerSex() const { return static_cast<int32_t>(Player::Get().traits->Sex()); }

void GameSmall::SetPlayerSex(int32_t sex) {
  if (sex != PlayerSex()) Player::Get().traits->SetSex(static_cast<RoleSex>(sex));
}

std::string GameSmall::PlayerIcon() const { return Player::Get().IconName(); }

void GameSmall::SetPlayerIcon(const std::string& icon) {
  // An empty icon leaves the present one as it is.
  if (!icon.empty() && icon != PlayerIcon()) Player::Get().Row()->SetItem("icon", icon);
}

// ---- the player for others ----

std::string GameSmall::GetPlayerRec(PlayerRecKind kind) const {
  const Role& player = Player::Get();
  const Ref<JsonObject> record = Make<JsonObject>();
  player.Write(*record);
  // Begins with the player alone. For a team, the power of each member who stays in the record is
  // added below.
  int64_t power = player.CombatPower();
  std::vector<std::string_view> dropped{"appoints", "fighted", "roundAppointValue", "roundTeamMind",
                                        "classId"};
  if (kind == PlayerRecKind::Single) {
    dropped.insert(dropped.end(), {"team", "seat"});
  } else if (JsonArray* team = record->Array("team")) {
    // The test also does work: it adds up power and clears seats, which relies on erase_if asking
    // once for each member. With a player of 500, a lasting member of 300 and a random one of 200,
    // the power is 800 and the random one is gone from both team and seat.
    std::erase_if(team->items, [&](const Value& member) {
      const std::string id = ValueConvert::ToString(member);
      if (!AllRoles().rows->IsRandom(id)) {
        power += Role::Get(id).CombatPower();
        return false;
      }
      if (JsonObject* seats = record->Child("seat")) seats->Remove(id);
      return true;
    });
  }
  // Set only now, since the loop over the team still adds to it.
  record->SetItem("_power", power);
  for (const std::string_view key : dropped) record->Remove(key);
  return record->ToText();
}
