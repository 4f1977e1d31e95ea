// The saved game: one JSON text that holds all that the systems know.
//
// What can't be read is never thrown away: it is set aside, and the last game that could be read
// takes its place.
#include "engine/core/random.h"
#include "engine/core/time.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/storage/crypto_util.h"
#include "framework/storage/data_system.h"
#include "framework/storage/secure_prefs.h"
#include "game/core/downloaded_game.h"
#include "game/core/game_small.h"
#include "game/core/game_system.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/goals/inherit_system.h"
#include "game/goals/life_story.h"
#include "game/log/chronicle.h"
#include "game/log/event_log.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/thing_factory.h"

using engine::Random;

namespace {

constexpr const char* kDownloaded = "rec_loading";  // of the cloud, to be loaded once
constexpr const char* kLastGood = "rec_good";       // of some minutes ago, in its own file
constexpr const char* kCopy = "rec_copy";           // as it was loaded last
constexpr const char* kReplaced = "rec_replaced";   // by a downloaded one, until that is loaded
constexpr const char* kBroken = "rec_broken";       // for whoever can mend it

constexpr int kSavesOfACopy = 10;
constexpr double kLongestRound = 10;  // seconds: then the player is being asked something

std::string SlotKey(int32_t slot) { return "rec" + std::to_string(slot); }

std::string RandomText() {
  const Random::State& state = Random::Game().GetState();
  const Ref<JsonObject> words = Make<JsonObject>();
  for (size_t i = 0; i < state.size(); ++i) {
    words->SetItem("s" + std::to_string(i), static_cast<int32_t>(state[i]));
  }
  return words->ToText();
}

void SetRandom(const std::string& text) {
  const Ref<JsonObject> words = JsonParser::ParseAs<JsonObject>(text);
  if (!words) throw std::invalid_argument("the random numbers' state is missing");
  Random::State state;
  for (size_t i = 0; i < state.size(); ++i) {
    state[i] = static_cast<uint32_t>(words->Int("s" + std::to_string(i)));
  }
  Random::Game().SetState(state);
}

// A single damaged byte can leave a text that is still JSON, but lacks somebody's things. So what
// is stored ends with the digest of all before it. Older versions wrote none.
constexpr std::string_view kSum = R"(,"sum":")";
constexpr size_t kSumLength = kSum.size() + 32 + 2;  // up to the last brace

std::string WithSum(const std::string& text) {
  if (!text.ends_with('}')) return text;
  const std::string_view body = std::string_view(text).substr(0, text.size() - 1);
  return std::string(body).append(kSum) + CryptoUtil::Md5Hex(body) + "\"}";
}

struct SavedText {
  std::string text;  // as it was before it was stored
  bool isWhole = true;
};

SavedText WithoutSum(std::string text) {
  const size_t end = text.size() - std::min(kSumLength, text.size());
  if (text.compare(end, kSum.size(), kSum) != 0) return {std::move(text)};
  const std::string_view body = std::string_view(text).substr(0, end);
  const bool isWhole = text.compare(end + kSum.size(), 32, CryptoUtil::Md5Hex(body)) == 0;
  text.resize(end);
  return {std::move(text) + "}", isWhole};
}

SavedText FindRecord(const std::string& key) {
  std::string text;
  if (key == kLastGood) {
    engine::Guarded("the last good game", [&text] { text = SecurePrefs::GetApart(kLastGood); });
    return WithoutSum(std::move(text));
  }
  const auto read = [&text, &key] { text = SecurePrefs::GetString(key); };
  if (!engine::Guarded("the record " + key, read)) return {SecurePrefs::GetDamaged(key), false};
  if (!text.empty()) return WithoutSum(std::move(text));
  const auto packed = SecurePrefs::GetBytes(key + "_b");  // as older versions kept it
  if (!packed || packed->empty()) return {};
  text = AppUtil::Utf8String(AppUtil::Decompress(*packed));
  if (!text.empty()) SecurePrefs::SetBytes(key + "_b", engine::Bytes());
  return {std::move(text)};
}

}  // namespace

// ---- the records ----

// The last good copy lies apart, and is there when the others' store was lost.
bool GameSmall::HasRecord() { return !GetRecord(0).empty() || !GetRecord(kLastGood).empty(); }

std::string GameSmall::GetRecord(int32_t slot) { return GetRecord(SlotKey(slot)); }

std::string GameSmall::GetRecord(const std::string& key) { return FindRecord(key).text; }

void GameSmall::SetRecord(const std::string& key, const std::string& text) {
  SecurePrefs::SetString(key, WithSum(text));
}

void GameSmall::ClearRecord(int32_t slot) {
  SetRecord(SlotKey(slot), {});
  if (slot != 0) return;
  SetRecord(kCopy, {});  // a life that is over stays so
  SetLastGood({});
}

void GameSmall::SetLastGood(const std::string& text) {
  engine::Guarded("the last good game",
                  [&text] { SecurePrefs::SetApart(kLastGood, WithSum(text)); });
}

// ---- saving ----

std::string GameSmall::Save(int32_t slot, bool store) {
  const Ref<JsonObject> record = Make<JsonObject>(), systems = Make<JsonObject>(),
                        stats = Make<JsonObject>();
  record->Add("device", AppUtil::DeviceUniqueId());
  record->Add("version", App::Data()->UserVersion());
  record->Add("save_version", App::Data()->SaveVersion());
  record->Add("placeId", placeId_);
  record->Add("round", inRound_ && round_ == 0 ? -1 : round_);  // the world has yet to begin
  record->Add("mode", App::Data()->UserMode());
  record->Add("item", App::Data()->UserItem());
  record->Add("system", systems);
  for (auto system = systems_.rbegin(); system != systems_.rend(); ++system) {
    const Ref<JsonObject> saved = Make<JsonObject>();
    Saved::Write(**system, *saved);
    systems->Add((*system)->Name(), saved);
  }
  record->Add("stats", stats);
  if (EventLog* log = EventLog::Instance()) {
    const Ref<JsonObject> told = Make<JsonObject>();
    Saved::Write(log->Told(), *told);
    record->Add("told", told);
  }
  for (const auto& [name, value] : stats_) stats->Add(name, value);
  record->Add("thingUid", ThingFactory::InstanceCounter);
  record->Add("randomState", RandomText());

  std::string text = record->ToText();
  if (store) {
    SetRecord(SlotKey(slot), text);
    SecurePrefs::Save();
  }
  return text;
}

// A game that was never begun, or is over, leaves what is stored as it is. What outlives the game
// reaches the disk together with it: killed at any moment, the program finds both as they belong.
void GameSmall::SaveCurrent() {
  StopTask("save");
  if (Started() && !Ending()) SetRecord(SlotKey(0), Save(0, false));
  EMIT("save_current");
  SecurePrefs::Save();
}

void GameSmall::SaveByTheWay() {
  if (Started() && !Ending()) StartTask(SaveInSteps(), "save");
}

Task<> GameSmall::SaveInSteps() {
  const double latest = engine::Time::RealNow() + kLongestRound;
  const auto isQuiet = [=, this] { return !inRound_ || engine::Time::RealNow() > latest; };
  co_await Until(isQuiet);
  co_await EndOfFrame();  // before anything new begins
  const std::string text = Save(0, false);
  co_await Until(isQuiet);
  SetRecord(SlotKey(0), text);
  EMIT("save_current");
  co_await Until(isQuiet);
  SecurePrefs::Save();
  if (savesByTheWay_++ % kSavesOfACopy != 0) co_return;
  co_await Until(isQuiet);
  SetLastGood(text);  // should the other one be damaged, only minutes are lost
}

// ---- loading ----

bool GameSmall::Load(int32_t slot) {
  savesByTheWay_ = 0;
  const std::string keys[] = {kDownloaded, SlotKey(slot), kReplaced, kLastGood, kCopy};
  Reading worst = Reading::Good;
  std::vector<std::string> damaged;
  for (const std::string& key : keys) {
    const SavedText record = FindRecord(key);
    if (record.text.empty()) continue;
    if (key == kDownloaded) SetRecord(key, {});
    const Reading reading = record.isWhole ? Read(record.text) : Reading::Broken;
    if (reading == Reading::Good) {
      KeepCopies(record.text);
      if (worst == Reading::Broken && key != kReplaced) Screen::Tip(3489);
      return true;
    }
    if (reading == Reading::Broken && worst != Reading::Broken) {
      SetRecord(kBroken, record.text);  // the newest
    }
    if (!record.isWhole) damaged.push_back(record.text);
    worst = std::max(worst, reading);
  }
  for (const std::string& record : damaged) {  // nothing else is left
    if (Read(record) != Reading::Good) continue;
    KeepCopies(record);
    Screen::Tip(84401);
    return true;
  }
  if (worst == Reading::TooOld) Screen::Tip(3494);
  NewPlayer();
  if (worst == Reading::Broken) MakeUpForLoss();
  return false;
}

void GameSmall::KeepCopies(const std::string& text) {
  SetLastGood(text);
  SetRecord(kCopy, text);
}

bool GoOnWith(const std::string& text) {
  bool isGame = false;
  engine::Guarded("a game from elsewhere", [&] {
    const Ref<JsonObject> record = JsonParser::ParseAs<JsonObject>(text);
    isGame = record && record->Child("system") && App::Data()->CheckVersion(record->Int("version"));
  });
  if (!isGame) return false;
  GameSmall::SetRecord(kDownloaded, text);
  GameSmall* game = FindGame();
  if (!game || !game->Started()) return true;  // the next one begins with it
  if (!game->Ending()) GameSmall::SetRecord(kReplaced, game->Save(0, false));
  const int32_t week = Heirs().Week();
  game->RestartGame();
  GameSmall::SetRecord(kReplaced, {});
  const bool isLoaded = GameSmall::GetRecord(kCopy) == text;
  if (isLoaded) Heirs().SetWeek(week);  // no life was given up for it
  return isLoaded;
}

GameSmall::Reading GameSmall::Read(const std::string& text) {
  Reading reading = Reading::Broken;
  engine::Guarded("loading the game", [&] {
    const Ref<JsonObject> record = JsonParser::ParseAs<JsonObject>(text);
    if (!record) throw std::invalid_argument("the saved game is no object");
    round_ = record->Int("round");
    if (!App::Data()->CheckVersion(record->Int("version"))) {
      reading = Reading::TooOld;
      return;
    }
    ReadAll(*record);
    reading = Reading::Good;
  });
  if (reading == Reading::Broken) ForgetWorld();
  return reading;
}

void GameSmall::ReadAll(const JsonObject& record) {
  App::Data()->LastVersion = record.Long("save_version");
  ThingFactory::InstanceCounter = record.Int("thingUid");  // what loading makes is new
  const JsonObject* systems = record.Child("system");
  if (!systems) throw std::invalid_argument("the saved game has no world");
  for (const Weak<GameSystem>& system : systems_) {
    if (const JsonObject* saved = systems->Child(system->Name())) Saved::Read(*system, *saved);
  }
  if (!FindPlayer()) throw std::invalid_argument("the saved game has no player");
  KeepPace(record);
  for (const Weak<GameSystem>& system : systems_) system->AfterLoad();

  placeId_ = record.Text("placeId");
  if (!placeId_.empty() && !FindPlace()) placeId_ = FindPlayer()->location->PosId();
  stats_.Clear();
  if (const JsonObject* stats = record.Child("stats")) {
    for (const auto& [name, value] : *stats) stats_.Set(name.View(), ValueConvert::ToInt(value));
  }
  EventLog* log = EventLog::Instance();
  if (const JsonObject* told = record.Child("told"); told && log) Saved::Read(log->Told(), *told);
  SetRandom(record.Text("randomState"));
  if (record.ContainsKey("item")) {  // what the account has got since belongs to this life, too
    const DataSystem& data = *App::Data();
    FindPlayer()->things->AddList(data.SubItem(data.UserItem(), record.Text("item")));
  }
}

// A life keeps its pace on every device, and counts among the best ones of that pace. Older games
// don't tell theirs: then it is the device's, or the slow one.
void GameSmall::KeepPace(const JsonObject& record) {
  const int32_t stored = App::Data()->UserMode(), known = stored < 0 ? kEasyMode : stored;
  const int32_t pace = record.ContainsKey("mode") ? record.Int("mode") : known;
  if (pace != stored) App::Data()->SetUserMode(pace);
  SetMode(std::to_string(pace));
}

// Half a world is none.
void GameSmall::ForgetWorld() {
  StopSystems();
  stats_.Clear();
  placeId_.clear();
  round_ = -1;
  ThingFactory::InstanceCounter = 0;
}

// ---- a new life ----

void GameSmall::NewPlayer() {
  Random::Game().Seed(Random::NewSeed());
  Role& player = Role::Get(kPlayerId);
  DataSystem& data = *App::Data();
  SetPlayerSex(data.UserSex());
  for (const AdKind kind : {AdKind::Inter, AdKind::Video}) data.SetAdsTimes(kind, 3);
  if (data.UserVip()) ImportMoney(player, 1, data.moneyBuy);
  if (!data.UserItem().empty()) data.UserAddItem();
  EMIT("game_player_init");
}

void GameSmall::MakeUpForLoss() {
  Screen::Ask({.text = GameConfig::Format(2057, {errorBonusMoney})});
  ImportMoney(Player::Get(), 0, errorBonusMoney);
}

void GameSmall::ImportMoney(Role& player, int32_t source, int32_t money) {
  Story().Log(MoneyLogKind::MoneyImport, source, money, 0);
  player.money->Add(money);
}
