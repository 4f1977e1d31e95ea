// The stored values of DataSystem.
#include "framework/storage/data_system.h"

#include <stdexcept>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/data/count_list.h"
#include "framework/storage/secure_prefs.h"

namespace {

const auto type =
    engine::Register<DataSystem, BaseDataSystem>("DataSystem")
        .Fields<&DataSystem::version, &DataSystem::achieveVersion, &DataSystem::rankVersion,
                &DataSystem::moneyBuy, &DataSystem::maxAdsScore>();

constexpr std::string_view kMainMode = "0";  // the one whose high score belongs to the account

// Switches are stored as numbers, and only 1 counts as on. The fallback becomes 0 or 1 on its way
// in.
bool GetBool(std::string_view key, bool fallback) {
  return SecurePrefs::GetInt(key, fallback) == 1;
}

// The place in the enum is part of the key: Age is "user_stat0", Author "user_stat11". Inserting
// or reordering entries would attach stored texts to other statistics.
std::string StatKey(UserStat stat) { return "user_stat" + std::to_string(static_cast<int>(stat)); }

}  // namespace

DataSystem* App::Data() { return System<DataSystem>(); }

// ---- the account ----

int32_t DataSystem::Money() { return SecurePrefs::GetInt("money"); }
void DataSystem::SetMoney(int32_t money) { SecurePrefs::SetInt("money", money); }

std::string DataSystem::UserItem() const { return SecurePrefs::GetString("item"); }

void DataSystem::SetUserItem(const std::string& items) {
  const std::string old = UserItem();
  // An unchanged list is neither written nor given again.
  if (items == old) return;
  SecurePrefs::SetString("item", items);
  const std::string gain = SubItem(items, old);
  // The test is needed because UserAddItem takes an empty text for the whole stored list: a mere
  // removal would otherwise give the character everything that is left.
  if (!gain.empty()) UserAddItem(gain);
}

int32_t DataSystem::GetItem(std::string_view id) const {
  return ParseCountList(UserItem()).Get(id);
}

// Goes through SetUserItem, so that a rise also reaches the running game. With "5006-3" stored, a
// count of 5 stores "5006-5" and gives "5006-2".
void DataSystem::SetItem(std::string_view id, int32_t count) {
  CountList items = ParseCountList(UserItem());
  items.Set(id, count);
  SetUserItem(FormatCountList(items));
}

void DataSystem::AddItem(std::string_view id, int32_t count) {
  // Added in 64 bits, since 2'147'483'647 + 1 would overflow in 32 before Saturate could narrow
  // it.
  SetItem(id, engine::Saturate(int64_t{GetItem(id)} + count));
}

void DataSystem::UserAddItem(const std::string& items) const {
  hooks.game.giveThings(items.empty() ? UserItem() : items);
}

std::string DataSystem::SubItem(const std::string& items, const std::string& old) {
  CountList gain = ParseCountList(items);
  const CountList before = ParseCountList(old);
  // Only ids of the new list are visited, so a thing that has vanished from it doesn't turn up in
  // the result.
  for (auto& [id, count] : gain) count = engine::Saturate(int64_t{count} - before.Get(id));
  return FormatCountList(gain);
}

bool DataSystem::UserVip() const { return GetBool("vip", false); }

void DataSystem::SetUserVip(bool vip) {
  // Without this, each repeated confirmation of the same status would bring the money again.
  if (vip == UserVip()) return;
  SecurePrefs::SetInt("vip", vip);
  if (vip) hooks.game.importMoney(moneyBuy);
}

std::string DataSystem::Rid() const { return SecurePrefs::GetString("acc_rid"); }
void DataSystem::SetRid(const std::string& rid) { SecurePrefs::SetString("acc_rid", rid); }

std::string DataSystem::Pwd() const { return SecurePrefs::GetString("acc_pwd"); }
void DataSystem::SetPwd(const std::string& pwd) { SecurePrefs::SetString("acc_pwd", pwd); }

bool DataSystem::AutoLogin() const { return GetBool("acc_autologin", true); }
void DataSystem::SetAutoLogin(bool on) { SecurePrefs::SetInt("acc_autologin", on); }

int32_t DataSystem::UserRecTimes() const { return SecurePrefs::GetInt("rec_times"); }
void DataSystem::SetUserRecTimes(int32_t times) {
  SecurePrefs::SetInt("rec_times", times);
  // Sent after the write, so a listener that asks UserRecTimes gets the new number.
  EMIT("user_rec_times", {times});
}

bool DataSystem::HasLogin() const { return !token.empty() && hooks.server.isConnected(); }

void DataSystem::ClearUser() {
  Log::Info("clear user");
  SetMoney(0);
  SetUserVip(false);
  // An empty list holds no gain, so the running character is given nothing here. The account's id,
  // password and automatic login aren't touched by ClearUser.
  SetUserItem({});
  ClearRecords();
}

// Only the main mode's score goes; those of other modes stay. The loop covers 0 to 11, as Max is
// one past Author, so a statistic added at the end must move Max along.
void DataSystem::ClearRecords() {
  SetScore(0, kMainMode);
  for (int i = 0; i < static_cast<int>(UserStat::Max); ++i) SetUserStat(UserStat(i), {});
}

// ---- the profile and the options ----

std::string DataSystem::UserName() const { return SecurePrefs::GetString("name"); }
void DataSystem::SetUserName(const std::string& name) { SecurePrefs::SetString("name", name); }

int32_t DataSystem::UserSex() const { return SecurePrefs::GetInt("sex"); }
void DataSystem::SetUserSex(int32_t sex) { SecurePrefs::SetInt("sex", sex); }

std::string DataSystem::UserIcon() const { return SecurePrefs::GetString("icon"); }
void DataSystem::SetUserIcon(const std::string& icon) { SecurePrefs::SetString("icon", icon); }

int32_t DataSystem::UserMode() const { return SecurePrefs::GetInt("mode", -1); }
// Emits even when the mode is the same as before.
void DataSystem::SetUserMode(int32_t mode) {
  SecurePrefs::SetInt("mode", mode);
  EMIT("user_mode", {mode});
}

bool DataSystem::HidesNews() const { return GetBool("hide_news", false); }
void DataSystem::SetHidesNews(bool on) { SecurePrefs::SetInt("hide_news", on); }
bool DataSystem::AutoBattle() const { return GetBool("battle_auto", false); }
void DataSystem::SetAutoBattle(bool on) { SecurePrefs::SetInt("battle_auto", on); }

float DataSystem::BattleSpeed() const { return SecurePrefs::GetFloat("battle_speed", 1); }
void DataSystem::SetBattleSpeed(float speed) { SecurePrefs::SetFloat("battle_speed", speed); }

bool DataSystem::ShowBattle() const { return GetBool("opt_battle", true); }
void DataSystem::SetShowBattle(bool on) { SecurePrefs::SetInt("opt_battle", on); }

float DataSystem::AutoCureHpRatio() const {
  return SecurePrefs::GetFloat("opt_auto_cure_hp", 0.5f);
}
void DataSystem::SetAutoCureHpRatio(float ratio) {
  SecurePrefs::SetFloat("opt_auto_cure_hp", ratio);
}

std::string DataSystem::GetUserStat(UserStat stat, std::string_view fallback) const {
  return SecurePrefs::GetString(StatKey(stat), fallback);
}

void DataSystem::SetUserStat(UserStat stat, std::string_view text) {
  SecurePrefs::SetString(StatKey(stat), text);
}

// ---- versions ----

int32_t DataSystem::UserVersion() const { return SecurePrefs::GetInt("version"); }
void DataSystem::SetUserVersion(int32_t version) { SecurePrefs::SetInt("version", version); }

// With 1 stored and 2 asked for, the records are cleared and 2 is stored; a second call then
// returns at once. The version is written last, so that a failure while clearing leaves the old
// one and the next check tries again.
void DataSystem::CheckUserVersion(int32_t version) {
  if (UserVersion() >= version) return;
  ClearRecords();
  SetUserVersion(version);
}

void DataSystem::SetSaveVersion(int64_t version) {
  // Held in memory only, and set before the event, whose listeners may ask for it.
  saveVersion_ = version;
  EmitEvent(EVENT_START_CHECK, {true});
}

std::string DataSystem::GetNetApiVersion(std::string_view name) const {
  const App* app = App::Instance();
  // With the default rankVersion and the name "x" this gives ".1.1.1x", or ".test.1.1.1x" for a
  // test version. Without an App the plain form is used.
  const std::string_view test = app && app->testVersion ? ".test" : "";
  return std::string(test) + rankVersion + std::string(name);
}

// ---- the new player's guide ----

int32_t DataSystem::GuideStep() const { return SecurePrefs::GetInt("guide", 1); }
void DataSystem::SetGuideStep(int32_t step) { SecurePrefs::SetInt("guide", step); }

// Doesn't move the stored step: that takes a call of SetGuideStep.
bool DataSystem::GuideStart(int32_t step) {
  if (step != GuideStep()) return false;
  hooks.guide.start(step);
  return true;
}

void DataSystem::GuideStarts(const std::vector<int32_t>& steps) {
  for (const int32_t step : steps) {
    // Leaving at once matters if the hook moves the step on: with steps 1 and 2, both could start
    // in one call.
    if (GuideStart(step)) return;
  }
}

void DataSystem::GuideEnd(int32_t step) {
  if (step == GuideStep()) hooks.guide.end(step);
}

// ---- for error reports ----

std::string DataSystem::GetErrorRec() const {
  // A hook that isn't set counts as no running game, and is tested because it can't be called
  // then.
  if (!hooks.game.savedRecord) throw std::runtime_error("no game is running");
  return hooks.game.savedRecord();
}

std::string DataSystem::GetErrorData() const {
  if (!hooks.game.runningRecord) throw std::runtime_error("no game is running");
  return hooks.game.runningRecord();
}
