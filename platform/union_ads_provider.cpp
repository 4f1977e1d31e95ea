/*
 * Turns requests for adverts into static calls of the plug-in and keeps a ready flag for each
 * kind. The outcome comes back through SDKSystem as "ads_event", sets the flag and goes on to the
 * search by EmitAdsEvent. Show uses the flag up, so another Load has to succeed before the next
 * Show.
 */
#include "platform/union_ads_provider.h"

#include "framework/data/settings.h"
#include "framework/data/value_convert.h"
#include "platform/plugin_system.h"
#include "platform/sdk_system.h"

namespace {

void CallPlugin(const std::string& method, const std::vector<std::string>& args = {}) {
  App::Plugin()->ClassCallStatic("com.qm.sdk.api", method, args);
}

}  // namespace

void UnionAdsProvider::Init(const Ref<AdsConfig>&) {
  inter_.unit = Settings::Text("ads.union.inter");
  video_.unit = Settings::Text("ads.union.video");
  App::SDK()->OnEvent("ads_event", {this, &UnionAdsProvider::OnAdsEventMessage});
}

UnionAdsProvider::Advert* UnionAdsProvider::Find(AdKind kind) {
  if (kind == AdKind::Inter) return &inter_;
  return kind == AdKind::Video ? &video_ : nullptr;
}

void UnionAdsProvider::Load(AdKind kind) {
  const Advert* advert = Find(kind);
  // Gives "unionLoadInter", for example. A ready advert is not asked for again and no event is
  // sent; SDKSystem's timeout then finds it ready and reports it as loaded.
  if (advert && !advert->ready) CallPlugin("unionLoad" + advert->name, {advert->unit});
}

bool UnionAdsProvider::IsReady(AdKind kind) const {
  return kind == AdKind::Inter ? inter_.ready : kind == AdKind::Video && video_.ready;
}

void UnionAdsProvider::Show(AdKind kind, bool show) {
  Advert* advert = Find(kind);
  if (!advert || !advert->ready) return;
  // Cleared before the call, so that a message arriving during it isn't overwritten.
  advert->ready = false;
  CallPlugin("unionShow" + advert->name);
}

// Network, kind, event and two texts. The plug-in speaks for other networks too.
void UnionAdsProvider::OnAdsEventMessage(const Args& fields) {
  if (fields.size() < 5 || ValueConvert::ToInt(fields[0]) != static_cast<int>(Network())) return;
  const auto kind = static_cast<AdKind>(ValueConvert::ToInt(fields[1]));
  const auto event = static_cast<AdEvent>(ValueConvert::ToInt(fields[2]));
  Advert* advert = Find(kind);
  // Other events, such as Closed, leave the flag alone but are still passed on.
  if (advert && (event == AdEvent::Loaded || event == AdEvent::FailedToLoad)) {
    advert->ready = event == AdEvent::Loaded;
  }
  EmitAdsEvent(kind, event, ValueConvert::ToString(fields[3]), ValueConvert::ToString(fields[4]));
}
