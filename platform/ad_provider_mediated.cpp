/*
 * Offers interstitials and videos of the mediated network through the common provider interface.
 * Settings name one scene for each kind, and loading, readiness and showing all go by these
 * scenes. News comes back through a callback and is turned into the global advert event; for
 * clicks and closings the kind is the one remembered from the last Show.
 */
#include "platform/ad_provider_mediated.h"

#include "framework/data/settings.h"

using Format = engine::AdNetwork::Format;
using Happening = engine::AdNetwork::Happening;

namespace {

engine::AdNetwork& Service() { return *engine::Vendors::Get().mediatedAds; }

}  // namespace

// The config is not used; app and scenes come from the settings.
void AdProviderMediated::Init(const Ref<AdsConfig>&) {
  interScene_ = Settings::Text("ads.mediated.inter");
  videoScene_ = Settings::Text("ads.mediated.video");
  // The callback holds the provider weakly, so news that arrives after its end is dropped.
  Service().Start(Settings::Text("ads.mediated.app"),
                  [self = Weak<AdProviderMediated>(this)](const engine::AdNetwork::News& news) {
                    if (self) self->OnNews(news);
                  });
}

// Loads all there is, whatever is asked for.
void AdProviderMediated::Load(AdKind kind) {
  if (kind == AdKind::Banner) return;
  Service().Load(Format::Interstitial, interScene_);
  Service().Load(Format::Video, videoScene_);
}

// A banner is never ready here.
bool AdProviderMediated::IsReady(AdKind kind) const {
  if (kind == AdKind::Inter) return Service().IsReady(Format::Interstitial, interScene_);
  return kind == AdKind::Video && Service().IsReady(Format::Video, videoScene_);
}

void AdProviderMediated::Show(AdKind kind, bool show) {
  if (kind != AdKind::Inter && kind != AdKind::Video) return;
  // Set before the call, so that news told during Show already finds the right kind.
  lastShown_ = kind;
  const bool isVideo = kind == AdKind::Video;
  Service().Show(isVideo ? Format::Video : Format::Interstitial,
                 isVideo ? videoScene_ : interScene_);
}

void AdProviderMediated::OnNews(const engine::AdNetwork::News& news) const {
  // Relies on the network's formats having the same numbers as AdKind.
  const AdKind kind = static_cast<AdKind>(news.format);
  switch (news.happening) {
    case Happening::Loaded:
      return EmitAdsEvent(kind, AdEvent::Loaded, news.unit, "");
    case Happening::FailedToLoad:
      return EmitAdsEvent(kind, AdEvent::FailedToLoad, news.unit, "");
    case Happening::Closed:
      return OnClosed(news);
    case Happening::Clicked:
      // Clicks are passed on for interstitials and dropped for videos.
      if (lastShown_ == AdKind::Inter) {
        EmitAdsEvent(AdKind::Inter, AdEvent::Clicked, news.unit, news.text);
      }
      return;
    case Happening::Rewarded:  // told again when the video closes
      return;
  }
}

void AdProviderMediated::OnClosed(const engine::AdNetwork::News& news) const {
  // A closed video gives Rewarded if news.rewarded is set and Closed if not. With nothing shown
  // yet, the event is Unknown and the kind None.
  AdEvent event = AdEvent::Unknown;
  if (lastShown_ != AdKind::None) event = AdEvent::Closed;
  if (lastShown_ == AdKind::Video && news.rewarded) event = AdEvent::Rewarded;
  EmitAdsEvent(lastShown_, event, news.unit, news.text);
}
