// Advertising networks behind one face. What happens to their adverts they tell as the global event
// "__ads": kind, event, network, and two texts in the network's own words.
#pragma once

#include <string>
#include <string_view>

#include "framework/core/types.h"
#include "framework/storage/ad_kind.h"

enum class AdEvent { Unknown, Loaded, FailedToLoad, Closed, Clicked, Rewarded };

// The numbers that servers and the plug-in know them by.
enum class AdNetwork { Mobile = 0, Mediated = 6, Union = 7 };

enum class BannerPosition { Top = 2, Bottom = 8 };

enum class AdPlatform { None, IOS, Android };

// What a network calls us and our adverts.
class AdsConfig : public Object {
 public:
  AdPlatform platform = AdPlatform::None;
  std::string banner;
  std::string inter;
  std::string video;
  std::string appid;
};

class IAdsProvider : public Object {
 public:
  static constexpr std::string_view EVENT_ADS = "__ads";

  explicit IAdsProvider(AdNetwork network) : network_(network) {}
  AdNetwork Network() const { return network_; }

  virtual void Init(const Ref<AdsConfig>& config) = 0;  // null when there is none
  virtual void Load(AdKind kind) = 0;
  virtual bool IsReady(AdKind kind) const = 0;
  virtual void Show(AdKind kind, bool show) = 0;  // false hides a banner
  virtual void OnPause(bool paused) {}

 protected:
  void EmitAdsEvent(AdKind kind, AdEvent event, const std::string& message,
                    const std::string& detail) const;

 private:
  AdNetwork network_;
};

class AdsProviderFactory {
 public:
  // "union", "mobile" or "mediated"; null, with an error in the log, for any other name.
  static Ref<IAdsProvider> Create(std::string_view name);
};
