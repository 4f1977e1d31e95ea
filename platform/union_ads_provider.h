// The network that lives behind the device's plug-in.
#pragma once

#include "platform/ads_provider.h"

class UnionAdsProvider : public IAdsProvider {
 public:
  UnionAdsProvider() : IAdsProvider(AdNetwork::Union) {}

  void Init(const Ref<AdsConfig>& config) override;
  void Load(AdKind kind) override;
  bool IsReady(AdKind kind) const override;
  void Show(AdKind kind, bool show) override;

 private:
  struct Advert {
    std::string name;  // in the plug-in's methods
    std::string unit;
    bool ready = false;  // loaded and not yet shown
  };
  Advert* Find(AdKind kind);
  void OnAdsEventMessage(const Args& fields);

  Advert inter_{"Inter"};
  Advert video_{"Video"};
};
