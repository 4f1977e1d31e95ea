// A network for adverts on phones, which the engine reaches directly.
#pragma once

#include "engine/platform/vendor.h"
#include "platform/ads_provider.h"

class MobileAdsProvider : public IAdsProvider {
 public:
  MobileAdsProvider() : IAdsProvider(AdNetwork::Mobile) {}

  void Init(const Ref<AdsConfig>& config) override;
  void Load(AdKind kind) override;
  bool IsReady(AdKind kind) const override;
  void Show(AdKind kind, bool show) override;

 private:
  void OnNews(const engine::AdNetwork::News& news) const;

  Ref<AdsConfig> config_ = Make<AdsConfig>();  // without one there are no adverts to ask for
};
