/*
 * Registers the advert config with its fields, sends the providers' news out as one global event,
 * and makes a provider from its name.
 */
#include "platform/ads_provider.h"

#include "engine/core/register.h"
#include "framework/core/app_util.h"
#include "platform/ad_provider_mediated.h"
#include "platform/mobile_ads_provider.h"
#include "platform/union_ads_provider.h"

namespace {

const auto type = engine::Register<AdsConfig>("AdsConfig")
                      .Fields<&AdsConfig::platform, &AdsConfig::banner, &AdsConfig::inter,
                              &AdsConfig::video, &AdsConfig::appid>();

}  // namespace

void IAdsProvider::EmitAdsEvent(AdKind kind, AdEvent event, const std::string& message,
                                const std::string& detail) const {
  // The order of these values is what listeners go by; the network is the one given to the
  // constructor.
  AppUtil::EmitEvent(EVENT_ADS, {kind, event, network_, message, detail});
}

Ref<IAdsProvider> AdsProviderFactory::Create(std::string_view name) {
  if (name == "union") return Make<UnionAdsProvider>();
  if (name == "mobile") return Make<MobileAdsProvider>();
  if (name == "mediated") return Make<AdProviderMediated>();
  // Names must match exactly, case included, and callers have to handle the null.
  Log::Error("ads [" + std::string(name) + "] not supported!");
  return nullptr;
}
