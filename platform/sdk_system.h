// The services of other companies: adverts, sharing, statistics, payment, web pages, and the news
// of the device's plug-in. `App::SDK()` is the way to it.
//
// Adverts come from several networks. When one has none, the next is asked; when none has any, all
// are asked again after a while that grows.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/app.h"
#include "platform/ads_provider.h"

enum class StatKind { Event, Pay, Bonus, StartLevel, FinishLevel };

class SDKSystem : public SystemBase {
 public:
  // Global: kind, event, network and text of whatever happens to an advert.
  static constexpr std::string_view eAdsEvent = "eAdsEvent";

  // ---- settings ----
  std::vector<Ref<AdsConfig>> adsConfig;  // from the program's settings unless they are set
  std::vector<std::string> products;      // what can be bought; the same
  BannerPosition bannerPos = BannerPosition::Top;

  void Init() override;
  Task<> Prepare() override;

  // ---- adverts ----

  // Shows an advert that is ready, else asks for one. A banner is shown or hidden.
  static void ShowAd(AdKind kind, bool show);
  static void ShowAd(int kind, bool show) { ShowAd(static_cast<AdKind>(kind), show); }
  static bool IsAdsReady(AdKind kind);
  static bool IsVideoReady() { return IsAdsReady(AdKind::Video); }

  // The player has paid for it: only videos are left. Switching it off counts for this run.
  static bool NoAds() { return noAds_; }
  static void SetNoAds(bool on);

  const std::vector<Ref<IAdsProvider>>& AdsProviders() const { return adsProviders_; }
  IAdsProvider* CurrentInterProvider() const { return Current(inter_); }
  IAdsProvider* CurrentVideoProvider() const { return Current(video_); }
  Ref<AdsConfig> GetAdsConfig(int index = -1) const;  // -1: this platform's; null without one

  // ---- statistics ----

  // Event, StartLevel and FinishLevel take a name; Pay an amount, a source and what was bought;
  // Bonus an amount and a source.
  static void Stat(StatKind kind, const Args& args);

  // ---- leaderboards ----

  static void ShowRank();    // tells that there are none
  static void ReportRank();  // asks for the high scores
  // No platform of this build has leaderboards: these do nothing and call nobody back.
  using RankCallback = engine::Delegate<void(bool ok)>;
  static void InitRank(const RankCallback&) {}
  static void Login(const RankCallback&) {}
  static void ReportScore(int64_t score, const std::string& board, const RankCallback& = {}) {}

  // ---- sharing ----

  // The callback gets the platform, a code (200: shared) and a text.
  using ShareCallback = engine::Delegate<void(int platform, int code, const std::string& message)>;

  // Without an image the screen is shared, without an address the game's page.
  void SocialShare(std::string text, std::string url, std::string image, std::string title,
                   ShareCallback cb);
  // Waits for the plug-in to report a share; offers nothing itself.
  static void ShowShare(const std::string& text, const std::string& url, const std::string& image,
                        const VoidCallback& cb);
  static std::string PathShareImage();

  // ---- payment ----

  // Whether there is a shop for real money, and the account may use it.
  static bool HasStore();
  // Buys the product at a position. The callback gets the reason when it was not paid for, and the
  // player is told so.
  using BuyCallback = engine::Delegate<void(const std::string& error)>;
  void Buy(int position, BuyCallback cb);

  // ---- web pages; they open in the browser ----

  static std::string UrlApp();  // the game's own
  static void ShowComment();
  static void ShowGame();

  // ---- called when their time has come ----

  void LoadInter() { Load(inter_); }
  void LoadVideo() { Load(video_); }
  void InterLoadTimeout() { LoadTimeout(inter_); }
  void VideoLoadTimeout() { LoadTimeout(video_); }

 protected:
  void OnPaused(bool paused) override;

 private:
  // The search for an advert of one kind.
  struct Search {
    AdKind kind;
    std::string_view load;  // the timed calls
    std::string_view timeout;
    float patience;    // seconds
    size_t index = 0;  // the provider that is asked now
    int round = 0;     // how often all have failed since the last success
  };

  static std::string PathApp();
  void InitAds();
  IAdsProvider* Current(const Search& search) const;
  Search* Find(AdKind kind);
  void Load(Search& search);
  void LoadTimeout(const Search& search);
  void OnFailed(Search& search);
  void OnAdsEvent(const Args& args);
  void LogAdsEvent(const Args& args) const;
  void OnPluginMsg(const Args& args);

  static inline bool noAds_ = false;
  static inline VoidCallback shareCallback_;

  std::vector<Ref<IAdsProvider>> adsProviders_;
  Search inter_{AdKind::Inter, "LoadInter", "InterLoadTimeout", 25};
  Search video_{AdKind::Video, "LoadVideo", "VideoLoadTimeout", 50};
};
