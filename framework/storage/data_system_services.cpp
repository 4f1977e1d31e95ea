// The running side of DataSystem: the start, the server's switches, the connection, adverts.
#include <utility>

#include "engine/platform/device.h"
#include "engine/platform/preferences.h"
#include "framework/assets/asset_request.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "framework/storage/secure_prefs.h"

namespace {

constexpr int32_t kTimesAtFirst = 3;      // adverts of a kind in a new game
constexpr int64_t kSecondsBetween = 60;   // two adverts of a kind
// With the game server at port 7000, the configuration is asked for at 7003.
constexpr int32_t kCommonConfigPort = 3;  // after the game server's

struct DayOffer {
  std::string_view id;
  AdKind kind;
  int32_t most;
};
// Offers "1" and "2" share a kind, and with it the time of the last advert: watching one makes the
// other wait too. Their counts are separate.
constexpr DayOffer kDayOffers[] = {
    {"0", AdKind::Inter, 9}, {"1", AdKind::Video, 9}, {"2", AdKind::Video, 3}};

const DayOffer& OfferOf(std::string_view id) {
  for (const DayOffer& offer : kDayOffers) {
    if (offer.id == id) return offer;
  }
  throw std::invalid_argument("no advert of the day: " + std::string(id));
}

// The kind's number ends the key: "ads_times1" for Inter, "ads_times2" for Video. Changing the
// numbers in AdKind would lose the stored values.
std::string KeyOf(std::string_view name, AdKind kind) {
  return std::string(name) + std::to_string(static_cast<int>(kind));
}

// The "_d" keeps offer "1" ("ads_times_d1") apart from the count of kind 1 ("ads_times1").
std::string DayKey(std::string_view id) { return "ads_times_d" + std::string(id); }

// In the player's words where they are known; the log has the system's.
std::string ReasonText(const std::string& reason) {
  // Parts of the system's message, each with the id of the text to show. They may stand anywhere
  // in the message, and the first match wins.
  static constexpr std::pair<std::string_view, int> kKnown[] = {
      {"Connect error", 77301},        {"Get host address error", 77301},
      {"closed by server", 77302},     {"Read error", 77302},
      {"Receive error", 88001},        {"Send error", 77302},
      {"Send BeginWrite error", 77302}};
  for (const auto& [part, text] : kKnown) {
    if (reason.find(part) != reason.npos) return GameConfig::Text(text);
  }
  return engine::text::Replace(reason, "\r\n", "");
}

}  // namespace

// ---- the start ----

void DataSystem::Active() {
  BaseDataSystem::Active();
  Handle("app_start", Hears(this, &DataSystem::CheckStore));
  const App& app = *App::Instance();
  // The network system may be absent; then nothing is bound to it. Otherwise "connecting" and
  // "send.ok" count an exchange up, "__msg" counts one down, and "connected" and "closed" start
  // the count afresh.
  if (SystemBase* net = app.GetSystem("NetSystem")) {
    Handle("connecting", Hears(this, &DataSystem::OnNetSending), net);
    Handle("connected", Hears(this, &DataSystem::OnNetConnected), net);
    Handle("closed", Hears(this, &DataSystem::OnNetClosed), net);
    Handle("__msg", Hears(this, &DataSystem::OnNetMessage), net);
  }
  Handle("send.ok", Hears(this, &DataSystem::OnNetSending));
  if (SystemBase* sdk = app.GetSystem("SDKSystem")) {
    Handle("acc_logout", Hears(this, &DataSystem::OnAccountLogout), sdk);
    Handle("acc_switch", Hears(this, &DataSystem::OnAccountSwitch), sdk);
  }
}

Task<> DataSystem::Prepare() {
  // A version that can't be read says nothing about the records: they stay.
  if (!engine::Guarded("the version", [] { SecurePrefs::GetInt("version"); })) {
    // Makes CheckUserVersion below find the current version, so that it returns without clearing.
    // This must therefore come before it.
    SetUserVersion(version);
  }
  engine::Guarded("damaged preferences", &SecurePrefs::ForgetDamaged);
  engine::Guarded("missing preferences", &SecurePrefs::TakeMissing);
  InitAdsCounts();
  CheckUserVersion(version);
  // Set before the request starts, because its answer may switch them off; set later, this could
  // overwrite what the server said.
  AdsEnabled = PayEnabled = true;
  StartTask(LoadCommonConfig());  // nobody waits for the server
  hooks.guide.init();
  return BaseDataSystem::Prepare();
}

// Whoever plays for hours without knowing that nothing is kept won't play again.
void DataSystem::CheckStore() {
  const engine::Preferences& store = engine::Preferences::Shared();
  if (!store.IsPersistent()) hooks.windows.tell(GameConfig::Text(89001));
  if (!store.SetAside().empty()) hooks.windows.tell(GameConfig::Format(88000, {store.SetAside()}));
  // The function captures nothing and reaches the windows through static hooks, so it doesn't
  // depend on this object's life. The first refusal in a row shows a tip, the second opens a
  // window, and later ones are silent.
  engine::Preferences::onRefusal = [](int inARow) {
    if (inARow == 1) hooks.windows.showTip(GameConfig::Text(89002));
    // Where nothing could be written from the start on, he knows.
    const bool isNews = engine::Preferences::Shared().IsPersistent();
    if (inARow == 2 && isNews) hooks.windows.tell(GameConfig::Text(89001));
  };
}

// Every offer has a stored count from the first start on.
void DataSystem::InitAdsCounts() {
  interTimes_ = SecurePrefs::GetInt(KeyOf("ads_times", AdKind::Inter), kTimesAtFirst);
  videoTimes_ = SecurePrefs::GetInt(KeyOf("ads_times", AdKind::Video), kTimesAtFirst);
  for (const DayOffer& offer : kDayOffers) {
    // Reads with the full count as fallback and writes the result back: a used offer keeps what is
    // left, a new one such as "2" starts at 3. IsAdsDayReady relies on this, as it takes a missing
    // count for 0.
    SetAdsTimesDay(offer.id, SecurePrefs::GetInt(DayKey(offer.id), offer.most));
  }
}

// ---- the server's switches ----

Task<> DataSystem::LoadCommonConfig() {
  if (!hooks.server.host) co_return;  // the program runs without a connection
  const std::string address =
      hooks.server.host() + ":" + std::to_string(hooks.server.port() + kCommonConfigPort);
  const LoadWWW::Form form{{"platform", AppUtil::PlatformName()},
                           {"channel", AppUtil::DistributionChannel()},
                           {"app_id", AppUtil::AppId()}};
  const Ref<LoadWWW> request = Make<LoadWWW>("http://" + address + "/config/common/", form);
  co_await Until([&request] { return request->IsDone(); });
  if (!request->Ok()) {
    Log::Warning("GetConfigCommon error: " + request->Error());
    // Both switches stay on as Prepare left them.
    co_return;
  }
  Log::Info("GetConfigCommon: " + std::string(request->Text()));
  ApplyCommonConfig(JsonParser::ParseAs<JsonObject>(request->Text()));
}

void DataSystem::ApplyCommonConfig(const JsonObject* config) {
  if (!config) throw std::invalid_argument("the common configuration is no object");
  // A missing entry leaves its switch alone; a present one switches on only with 1.
  if (config->ContainsKey("ads")) AdsEnabled = config->Int("ads") == 1;
  if (config->ContainsKey("pay")) PayEnabled = config->Int("pay") == 1;
  announcement_ = engine::text::Replace(config->Text("app"), "<", "‹");  // no markup from outside
  announcementUrl_ = config->Text("app_url");
  // Both sides have had their "<" replaced, since Announce stores the text in that form. Comparing
  // the raw text would announce such a message at each start.
  const bool isNew =
      !announcement_.empty() && announcement_ != SecurePrefs::GetString("config_app");
  if (isNew) ON("game_start", {this, &DataSystem::Announce});
}

// Once on each device, when the next game begins.
void DataSystem::Announce(const Args&) {
  // Taken off first, so that later games in the same run don't ask again.
  OFF("game_start", {this, &DataSystem::Announce});
  const VoidCallback open(this, [url = announcementUrl_] { engine::Device::OpenUrl(url); });
  hooks.windows.ask(announcement_, open);
  // Remembered once it is shown, whether or not the player opens the page.
  SecurePrefs::SetString("config_app", announcement_);
}

// ---- the connection ----

void DataSystem::SetNetMsgRef(RefCounter counter) {
  // Changes of the count go through here, so that the waiting window always agrees with it.
  netMsgRef_ = counter;
  hooks.windows.showLoading(netMsgRef_.IsActive());
}

void DataSystem::OnNetSending() { SetNetMsgRef(netMsgRef_.Increment()); }

// A late one, for which nobody waits any more, doesn't end the next wait.
void DataSystem::OnNetMessage() {
  if (netMsgRef_.IsActive()) SetNetMsgRef(netMsgRef_.Decrement());
}

void DataSystem::OnNetConnected() {
  wasConnected_ = true;
  SetNetMsgRef({});
  EmitEvent(EVENT_CONNECT, {true});
}

// Attempts that nobody has asked for fail without a word.
void DataSystem::OnNetClosed(const std::string& reason) {
  // The flag is cleared and the count read before the reset below. A second close in a row finds
  // neither and shows no tip, though the event still goes out.
  const bool concernsPlayer = std::exchange(wasConnected_, false) || netMsgRef_.IsActive();
  SetNetMsgRef({});
  if (concernsPlayer && !reason.empty()) {
    hooks.windows.showTip(GameConfig::Format(3123, {ReasonText(reason)}));
  }
  EmitEvent(EVENT_CONNECT, {false});
}

void DataSystem::OnAccountLogout() {
  SetRid({});
  SetPwd({});
  token.clear();
  // Sent last, so that listeners find id, password and token already gone.
  EMIT("acc_logout");
}

void DataSystem::OnAccountSwitch() {
  // Asked before the token is cleared, as HasLogin is false without one. Only a player who was
  // logged in has to do it again.
  const bool hadLogin = HasLogin();
  token.clear();
  if (hadLogin) hooks.windows.requireLogin();
}

// ---- adverts ----

int32_t DataSystem::GetAdsTimes(AdKind kind) const {
  return kind == AdKind::Inter ? interTimes_ : videoTimes_;
}

void DataSystem::SetAdsTimes(AdKind kind, int32_t times) {
  (kind == AdKind::Inter ? interTimes_ : videoTimes_) = times;
  // The member and the stored count change together; InitAdsCounts reads the stored one at the
  // next start.
  SecurePrefs::SetInt(KeyOf("ads_times", kind), times);
}

int64_t DataSystem::GetAdsTime(AdKind kind) const {
  return SecurePrefs::GetLong(KeyOf("ads_time", kind));
}

void DataSystem::SetAdsTime(AdKind kind, int64_t seconds) {
  SecurePrefs::SetLong(KeyOf("ads_time", kind), seconds);
}

int32_t DataSystem::GetAdsTimesDay(std::string_view id, int32_t fallback) const {
  return SecurePrefs::GetInt(DayKey(id), fallback);
}

void DataSystem::SetAdsTimesDay(std::string_view id, int32_t times) {
  SecurePrefs::SetInt(DayKey(id), times);
}

int32_t DataSystem::GetAdsDayMax(std::string_view id) { return OfferOf(id).most; }

std::string DataSystem::IsAdsDayReady(std::string_view id) const {
  if (!HasAdsDay(id, 0)) return GameConfig::Text(4116);
  const int64_t elapsed = AppUtil::NowSeconds() - GetAdsTime(OfferOf(id).kind);
  const bool isReady = elapsed < 0 || elapsed >= kSecondsBetween;  // below 0: the clock went wrong
  // After 45 seconds the text names the remaining 15; from 60 on the offer is ready and the answer
  // is empty.
  return isReady ? "" : GameConfig::Format(5418, {kSecondsBetween - elapsed});
}

int64_t DataSystem::LoginTime() const { return SecurePrefs::GetLong("login_time"); }

void DataSystem::SetLoginTime(int64_t seconds) {
  // Read before the new time replaces it, since the days are compared afterwards.
  const int64_t before = LoginTime();
  if (seconds == before) return;
  SecurePrefs::SetLong("login_time", seconds);
  if (DateTime::Local(before).dayOfYear != DateTime::Local(seconds).dayOfYear) ResetAdsDay();
}

// Whatever is left is replaced, not added to: the counts become 9, 9 and 3.
void DataSystem::ResetAdsDay() {
  for (const DayOffer& offer : kDayOffers) SetAdsTimesDay(offer.id, offer.most);
}

void DataSystem::ShowInterAd() {
  const std::optional<int64_t> score = hooks.game.levelScore();
  // Without a score the advert may come; with one, 9'999 holds it back and 10'000 lets it through
  // at the default limit. The base class still checks the time since the last advert, and a
  // held-back call doesn't start that wait.
  if (!score || *score >= maxAdsScore) BaseDataSystem::ShowInterAd();
}
