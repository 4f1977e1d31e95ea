// A network that asks others in turn. It reports a video that was seen to its end as rewarded, and
// not as closed.
#pragma once

#include "engine/platform/vendor.h"
#include "platform/ads_provider.h"

class AdProviderMediated : public IAdsProvider {
 public:
  AdProviderMediated() : IAdsProvider(AdNetwork::Mediated) {}

  void Init(const Ref<AdsConfig>& config) override;
  void Load(AdKind kind) override;
  bool IsReady(AdKind kind) const override;
  void Show(AdKind kind, bool show) override;

 private:
  void OnNews(const engine::AdNetwork::News& news) const;
  void OnClosed(const engine::AdNetwork::News& news) const;

  std::string interScene_;
  std::string videoScene_;
  AdKind lastShown_ = AdKind::None;
};
