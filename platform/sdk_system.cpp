/*
 * Drives two searches for adverts, one for interstitials and one for videos, over a shared list of
 * providers. Load asks the current provider; its answer, or a timeout in its place, arrives as
 * EVENT_ADS, and OnAdsEvent then keeps, advances or restarts the search. Static entry points such
 * as ShowAd reach this state through App::SDK(). Sharing and buying leave their callbacks under a
 * ticket, so that an answer from another thread brings back only a number. Init has to come before
 * Prepare, which hands the settings to the providers and begins both searches.
 */
#include "platform/sdk_system.h"

#include <map>

#include "engine/core/convert.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/platform/device.h"
#include "engine/platform/vendor.h"
#include "framework/assets/path_util.h"
#include "framework/core/app_util.h"
#include "framework/core/loom.h"
#include "framework/data/game_config.h"
#include "framework/data/json_mapper.h"
#include "framework/data/settings.h"
#include "framework/storage/data_system.h"
#include "framework/storage/secure_prefs.h"
#include "platform/plugin_system.h"

using engine::Vendors;

namespace {

// SocialShare hands this name to the screenshot and PathShareImage builds the shared path from it,
// so both have to use the same one.
constexpr const char* kShareImage = "_share.png";
constexpr float kRoundDelay = 10;  // seconds

// The four methods are those whose names inter_ and video_ hold as text for CallLater and
// CancelCalls; renaming one means changing that text too.
const auto type = engine::Register<SDKSystem, SystemBase>("SDKSystem")
                      .Fields<&SDKSystem::bannerPos>()
                      .Methods<&SDKSystem::LoadInter, &SDKSystem::LoadVideo,
                               &SDKSystem::InterLoadTimeout, &SDKSystem::VideoLoadTimeout>();

std::string KindName(AdKind kind) {
  switch (kind) {
    case AdKind::Banner:
      return "Banner";
    case AdKind::Inter:
      return "Inter";
    case AdKind::Video:
      return "Video";
    case AdKind::None:
      break;
  }
  return "None";
}

// A list in the program's settings; empty when it is missing.
template <class T>
std::vector<T> ListSetting(std::string_view name) {
  using List = std::vector<T>;
  const std::string text = Settings::Text(name);
  if (text.empty()) return {};
  return engine::ValueTraits<List>::To(
      JsonMapper::FromJsonValue(JsonParser::Parse(text), engine::ValueTypeOf<List>()));
}

void TellNotAvailable() { DataSystem::hooks.windows.showTip(GameConfig::Text(11)); }

}  // namespace

SDKSystem* App::SDK() { return System<SDKSystem>(); }

// ---- the start ----

void SDKSystem::Init() {
  SystemBase::Init();
  if (adsConfig.empty()) adsConfig = ListSetting<Ref<AdsConfig>>("ads.config");
  if (products.empty()) products = ListSetting<std::string>("pay.products");
  Handle(PluginSystem::EVENT_MSG, {this, &SDKSystem::OnPluginMsg});
  // The hook keeps no pointer to this system: ShowAd looks it up at each call and does nothing
  // when there is none.
  DataSystem::hooks.vendors.showInterAd = [] { ShowAd(AdKind::Inter, true); };
  DataSystem::hooks.vendors.reportScore = [](int64_t score, const std::string& board) {
    ReportScore(score, board);
  };
}

Task<> SDKSystem::Prepare() {
  App::Plugin()->ClassCallStatic("com.qm.test.Test", "init");
  App::Plugin()->SendMsg("test");
  InitAds();
  return SystemBase::Prepare();
}

void SDKSystem::InitAds() {
  // Better an advert too many than no game.
  engine::Guarded("the choice of adverts", [this] { noAds_ = SecurePrefs::GetInt("noads") == 1; });
  // Handled before any provider is started, so that an answer given during Init or Load is heard.
  Handle(IAdsProvider::EVENT_ADS, {this, &SDKSystem::OnAdsEvent});
  const std::vector<std::string> names{"union", "mobile"};
  Log::Info("init ads: [" + engine::text::Join(names, ",") + "]");
  // The order of the names is the order of asking. A name for which the factory gives null takes
  // no place, so a search's index counts only the providers that exist.
  for (const std::string& name : names) {
    if (Ref<IAdsProvider> provider = AdsProviderFactory::Create(name)) {
      adsProviders_.push_back(std::move(provider));
    }
  }
  // All are initialised before the first Load, because a failure can move a search on to the next
  // provider at once. The config they get is null when no entry is for Android.
  for (const Ref<IAdsProvider>& provider : adsProviders_) provider->Init(GetAdsConfig());
  LoadInter();
  LoadVideo();
}

Ref<AdsConfig> SDKSystem::GetAdsConfig(int index) const {
  if (index >= 0) {
    // The sign is tested before the cast, as a negative index would turn into a huge one. With two
    // entries, index 2 gives null.
    return static_cast<size_t>(index) < adsConfig.size() ? adsConfig[index] : nullptr;
  }
  const auto found = std::ranges::find(adsConfig, AdPlatform::Android, &AdsConfig::platform);
  return found == adsConfig.end() ? nullptr : *found;
}

void SDKSystem::OnPaused(bool paused) {
  for (const Ref<IAdsProvider>& provider : adsProviders_) provider->OnPause(paused);
}

// ---- looking for adverts ----

IAdsProvider* SDKSystem::Current(const Search& search) const {
  // OnFailed keeps the index inside the list, so null means that there are no providers.
  return search.index < adsProviders_.size() ? adsProviders_[search.index].get() : nullptr;
}

// Banners have no search: null tells the callers to go without one.
SDKSystem::Search* SDKSystem::Find(AdKind kind) {
  if (kind == AdKind::Inter) return &inter_;
  return kind == AdKind::Video ? &video_ : nullptr;
}

void SDKSystem::Load(Search& search) {
  IAdsProvider* provider = Current(search);
  if (!provider) return;
  // Leaves one timeout per search at most, and gives the provider asked now its full patience. The
  // timer is set before the request, since a provider may answer inside Load; set afterwards, it
  // would outlive that answer.
  CancelCalls(search.timeout);
  CallLater(search.timeout, search.patience, true);
  provider->Load(search.kind);
}

// The network has not answered: what it has counts.
void SDKSystem::LoadTimeout(const Search& search) {
  // Not null here: Load sets this timer only after it has found a provider.
  const IAdsProvider* provider = Current(search);
  const AdEvent event = provider->IsReady(search.kind) ? AdEvent::Loaded : AdEvent::FailedToLoad;
  // The answer made up here takes the same way as a real one, so OnAdsEvent needs no separate case
  // for a timeout.
  AppUtil::EmitEvent(IAdsProvider::EVENT_ADS,
                     {search.kind, event, provider->Network(), "timeout", ""});
}

void SDKSystem::OnFailed(Search& search) {
  // With two providers, a failure at index 0 asks index 1 at once. A failure there resets the
  // index to 0 and makes the round 1, so the next try waits 10 seconds; after another full round
  // it waits 20.
  if (++search.index < adsProviders_.size()) return Load(search);
  search.index = 0;
  ++search.round;
  CallLater(search.load, static_cast<float>(search.round) * kRoundDelay, true);
}

void SDKSystem::OnAdsEvent(const Args& args) {
  // Logged before the switch, because LogAdsEvent judges by the index and round at which the
  // failure happened, and OnFailed moves both.
  LogAdsEvent(args);
  AppUtil::EmitEvent(eAdsEvent, {args[0], args[1], args[2], args[3]});
  const auto kind = static_cast<AdKind>(args[0].AsInt());
  Search* search = Find(kind);
  if (!search) return;
  switch (static_cast<AdEvent>(args[1].AsInt())) {
    case AdEvent::Loaded:
      CancelCalls(search->timeout);
      // The index stays as it is: ShowAd has to ask the very provider that holds the advert.
      search->round = 0;
      break;
    case AdEvent::FailedToLoad:
      // Without this the timer could fire during the wait between two rounds and count a second
      // failure.
      CancelCalls(search->timeout);
      OnFailed(*search);
      break;
    case AdEvent::Closed:
      // Asks for the next advert at once, beginning with the provider that has just shown one.
      Load(*search);
      Log::Info("ads closed: " + KindName(kind));
      AppUtil::EmitEvent("ads_closed", {kind});
      break;
    case AdEvent::Clicked:
      Log::Info("ads clicked: " + KindName(kind));
      AppUtil::EmitEvent("ads_clicked", {kind});
      break;
    case AdEvent::Rewarded:
      if (kind != AdKind::Video) break;
      Log::Info("ads rewarded: " + engine::ToText(args[3]));
      AppUtil::EmitEvent("ads_rewarded");
      break;
    case AdEvent::Unknown:
      break;
  }
}

// A search that finds nothing goes on for ever: it says so in its first round.
void SDKSystem::LogAdsEvent(const Args& args) const {
  const bool hasFailed = static_cast<AdEvent>(args[1].AsInt()) == AdEvent::FailedToLoad;
  const Search& search = static_cast<AdKind>(args[0].AsInt()) == AdKind::Video ? video_ : inter_;
  // With two providers, a failure at index 0 is silent and one at index 1 is logged if the round
  // is still 0. Later rounds are silent until a success sets the round back.
  if (hasFailed && (search.round > 0 || search.index + 1 < adsProviders_.size())) return;
  Log::Info(AppUtil::Format("ads type = {0}, event = {1}, sdk = {2}, msg = {3}, detail = {4}",
                            {args[0], args[1], args[2], args[3], args.size() > 4 ? args[4] : ""}));
}

// ---- showing them ----

void SDKSystem::ShowAd(AdKind kind, bool show) {
  // While noAds_ is set, even a request to hide a banner ends here; videos pass.
  if ((kind != AdKind::Video && noAds_) || !App::Data() || !App::Data()->AdsEnabled) return;
  if (!App::SDK()) return;
  SDKSystem& sdk = *App::SDK();
  if (kind == AdKind::Banner) {
    if (!sdk.adsProviders_.empty()) sdk.adsProviders_.front()->Show(kind, show);
    return;
  }
  Search* search = sdk.Find(kind);
  if (!search) return;
  // Nothing is shown later when the advert has loaded: the caller has to ask again. If one is
  // ready, Current can't be null, as IsAdsReady has found it.
  if (IsAdsReady(kind)) {
    sdk.Current(*search)->Show(kind, true);
  } else {
    sdk.Load(*search);
  }
}

bool SDKSystem::IsAdsReady(AdKind kind) {
  SDKSystem* sdk = App::SDK();
  if (!sdk || sdk->adsProviders_.empty()) return false;
  const Search* search = sdk->Find(kind);
  // A kind without a search, such as a banner, is answered by the first provider, the same one
  // that ShowAd uses for it.
  return (search ? sdk->Current(*search) : sdk->adsProviders_.front().get())->IsReady(kind);
}

void SDKSystem::SetNoAds(bool on) {
  if (on) {
    // Has to come before noAds_ is set below, or ShowAd would refuse to hide the banner.
    ShowAd(AdKind::Banner, false);
    SecurePrefs::SetInt("noads", 1);
  }
  noAds_ = on;
}

// ---- statistics and leaderboards ----

void SDKSystem::Stat(StatKind kind, const Args& args) {
  engine::Analytics& analytics = *Vendors::Get().analytics;
  switch (kind) {
    case StatKind::Event:
      return analytics.Event(engine::ToText(args.at(0)));
    case StatKind::Pay:
      return analytics.Paid(engine::ToDouble(args.at(0)), engine::ToInt(args.at(1)),
                            engine::ToDouble(args.at(2)));
    case StatKind::Bonus:
      return analytics.Given(engine::ToDouble(args.at(0)), engine::ToInt(args.at(1)));
    case StatKind::StartLevel:
      return analytics.LevelStarted(engine::ToText(args.at(0)));
    case StatKind::FinishLevel:
      return analytics.LevelFinished(engine::ToText(args.at(0)));
  }
}

void SDKSystem::ShowRank() { TellNotAvailable(); }

void SDKSystem::ReportRank() { AppUtil::EmitEvent("sdk_rank_report"); }

// ---- sharing ----

namespace {

// The answers of services may come on any thread, where no callback may be touched: it waits here,
// and the answer brings its ticket.
template <class Callback>
class Waiting {
 public:
  // Tickets count up from 1 and are not used again, so a late answer can't reach the callback of
  // another request.
  int Put(Callback callback) {
    callbacks_.emplace(++last_, std::move(callback));
    return last_;
  }
  // Hands a callback out once: a second Take with the same ticket gives an empty one.
  Callback Take(int ticket) {
    auto node = callbacks_.extract(ticket);
    return node ? std::move(node.mapped()) : Callback();
  }

 private:
  std::map<int, Callback> callbacks_;
  int last_ = 0;
};

// Each counts for itself, so ticket 1 may exist in both and means something only to the one that
// gave it.
Waiting<SDKSystem::ShareCallback> sharers;
Waiting<SDKSystem::BuyCallback> buyers;

void Share(const engine::Sharing::Post& post, int ticket) {
  Vendors::Get().sharing->Share(post, [ticket](int platform, int code, const std::string& message) {
    // The inner lambda copies the message, which is only a reference here and may be gone when the
    // main thread gets to it.
    Loom::QueueOnMainThread([=] { sharers.Take(ticket)(platform, code, message); });
  });
}

void FinishBuying(int ticket, const std::string& error) {
  if (!error.empty()) TellNotAvailable();
  buyers.Take(ticket)(error);
}

void Open(const std::string& page) {
  const std::string site = Settings::Text("site");
  if (site.empty() || !engine::Device::OpenUrl(site + page)) TellNotAvailable();
}

}  // namespace

void SDKSystem::SocialShare(std::string text, std::string url, std::string image, std::string title,
                            ShareCallback cb) {
  const int ticket = sharers.Put(std::move(cb));
  const engine::Sharing::Post post{
      .platforms = {2, 3, 0, 4},
      .text = std::move(text),
      .title = title.empty() ? engine::Device::GetProgram().name : std::move(title),
      .url = url.empty() ? UrlApp() : std::move(url),
      .image = image.empty() ? PathShareImage() : image};
  // The image is tested again here, which is why the post took a copy of it while the other texts
  // were moved.
  if (!image.empty()) return Share(post, ticket);
  // The post is captured by value, since the picture may be finished after this method has
  // returned.
  AppUtil::CaptureScreenshot(kShareImage, [post, ticket] { Share(post, ticket); });
}

std::string SDKSystem::PathShareImage() { return PathUtil::PersistentRoot() + kShareImage; }

void SDKSystem::ShowShare(const std::string&, const std::string&, const std::string&,
                          const VoidCallback& cb) {
  shareCallback_ = cb;
  TellNotAvailable();
}

// ---- payment ----

bool SDKSystem::HasStore() {
  return App::Data()->PayEnabled && !Vendors::Get().payment->Products().empty();
}

void SDKSystem::Buy(int position, BuyCallback cb) {
  const int ticket = buyers.Put(std::move(cb));
  // A bad position ends the same way as a refused payment, so the callback hears of it and its
  // ticket is taken out. With three products, 0 to 2 are valid.
  if (position < 0 || static_cast<size_t>(position) >= products.size()) {
    return FinishBuying(ticket, "no such product");
  }
  Vendors::Get().payment->Buy(products[position], [ticket](const std::string& error) {
    Loom::QueueOnMainThread([=] { FinishBuying(ticket, error); });
  });
}

// ---- web pages ----

std::string SDKSystem::PathApp() { return "/app/detail?id=" + AppUtil::AppId(); }

std::string SDKSystem::UrlApp() { return Settings::Text("site") + PathApp(); }

void SDKSystem::ShowComment() { Open(PathApp() + "&comment=1"); }

void SDKSystem::ShowGame() { Open("/app/home/"); }

// ---- the device's plug-in ----

void SDKSystem::OnPluginMsg(const Args& args) {
  const std::vector<std::string> fields = engine::text::Split(engine::ToText(args.at(0)), ';');
  const std::string& name = fields.front();
  // Emitted by this system and not globally: "ads_event;1;2" becomes the event "ads_event" with
  // the arguments "1" and "2", for those who listen with App::SDK()->OnEvent.
  EmitEvent(name, Args(fields.begin() + 1, fields.end()));
  if (name == "__share_ok") shareCallback_();
}
