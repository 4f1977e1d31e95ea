/*
 * Connects the engine's mobile advert service to the common provider interface. Init starts the
 * service with the app id from the config, and later calls pick the unit for their kind from that
 * same config. News returns through a weakly held callback and goes on as the global advert event.
 */
#include "platform/mobile_ads_provider.h"

#include "framework/core/app.h"
#include "platform/sdk_system.h"

using Format = engine::AdNetwork::Format;

namespace {

engine::AdNetwork& Service() { return *engine::Vendors::Get().mobileAds; }

}  // namespace

void MobileAdsProvider::Init(const Ref<AdsConfig>& config) {
  // With null the config at hand stays, at first the empty one, so config_ is never null in the
  // other methods.
  if (config) config_ = config;
  Service().Start(config_->appid,
                  [self = Weak<MobileAdsProvider>(this)](const engine::AdNetwork::News& news) {
                    if (self) self->OnNews(news);
                  });
}

// Nothing is loaded ahead for a banner.
void MobileAdsProvider::Load(AdKind kind) {
  if (kind == AdKind::Video) Service().Load(Format::Video, config_->video);
  if (kind == AdKind::Inter) Service().Load(Format::Interstitial, config_->inter);
}

bool MobileAdsProvider::IsReady(AdKind kind) const {
  if (kind == AdKind::Video) return Service().IsReady(Format::Video, config_->video);
  if (kind == AdKind::Inter) return Service().IsReady(Format::Interstitial, config_->inter);
  // Other kinds, banners among them, count as ready without asking the service.
  return true;
}

void MobileAdsProvider::Show(AdKind kind, bool show) {
  if (kind == AdKind::Video) Service().Show(Format::Video, config_->video);
  if (kind == AdKind::Inter) Service().Show(Format::Interstitial, config_->inter);
  if (kind != AdKind::Banner) return;
  if (show) {
    // The position is read anew at each showing, so a change to bannerPos takes effect with the
    // next one.
    Service().ShowBanner(config_->banner, App::SDK()->bannerPos == BannerPosition::Top);
  } else {
    Service().HideBanner(config_->banner);
  }
}

// Formats and happenings have the numbers of our kinds and events.
void MobileAdsProvider::OnNews(const engine::AdNetwork::News& news) const {
  EmitAdsEvent(static_cast<AdKind>(news.format), static_cast<AdEvent>(news.happening), news.text,
               news.unit);
}
