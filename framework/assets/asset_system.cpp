/*
 * Answers loads from a cache keyed by address and turns to the loader for the rest. LoadNow does
 * so at once, Fetch over frames; both then pick the named asset out of a bundle. LoadAsync queues
 * its results for TakeLoaded, oldest first. The unload methods take entries out of the cache, so
 * that the next load of the address starts afresh.
 */
#include "framework/assets/asset_system.h"

#include "engine/core/register.h"
#include "engine/scene/resources.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"

using engine::Bundle;
using engine::Resources;

namespace {

const auto type =
    engine::Register<AssetSystem, SystemBase>("AssetSystem")
        .Fields<&AssetSystem::cacheDir, &AssetSystem::remoteUrl, &AssetSystem::useFileCache>();

// The thing itself, or an asset within it.
Ref<Object> Pick(const Ref<Object>& thing, const AssetName& name) {
  // No name and an empty one both give the thing itself. A null thing stays null whatever the
  // name; only a real object that is no bundle throws.
  if (!thing || !name || name->empty()) return thing;
  auto* bundle = dynamic_cast<Bundle*>(thing.get());
  if (!bundle) throw std::invalid_argument("no bundle that could hold " + *name);
  return bundle->Load(*name);
}

LoadedAsset Picked(const Ref<Object>& thing, std::string_view url, const AssetName& name,
                   const Ref<LoadWWW>& request) {
  const Ref<Object> object = Pick(thing, name);
  // Writes into the request, so it has to be one that belongs to this caller alone.
  request->SetAsset(object);
  if (!object) {
    request->SetError(AppUtil::Format("load asset form ab failed: {0}, {1}",
                                      {std::string(url), name.value_or("")}));
  }
  return {object, request};
}

}  // namespace

AssetSystem* App::Asset() { return System<AssetSystem>(); }

Task<> AssetSystem::Prepare() {
  // Without the file cache the empty manifest made with the system stays in place.
  if (useFileCache) {
    Task<> init = InitFileCache();
    co_await init;
  }
  // Comes last: whoever checks Prepared() finds the file lists read.
  SetPrepared();
}

// ---- at once ----

LoadedAsset AssetSystem::LoadNow(std::string_view url, const AssetName& name) {
  // An entry that holds null counts as known and gives null without another search.
  if (const Ref<Object>* known = assetCache_.Find(url)) return {Pick(*known, name), nullptr};
  const Ref<Object> loaded = loader_->Load(url);
  // The loader returns a LoadWWW for files and web addresses, so a failed cast means a built-in
  // resource or a missing one.
  const Ref<LoadWWW> request(dynamic_cast<LoadWWW*>(loaded.get()));
  if (!request) {
    assetCache_.Set(url, loaded);  // a missing one too, so that nobody looks again
    return {loaded, nullptr};
  }
  // A failed file isn't entered in the cache, so the next call tries again.
  if (!request->Ok()) return {nullptr, request};
  if (!name) return {request, request};
  const Ref<Bundle> bundle = request->AssetBundle();
  if (bundle) assetCache_.Set(url, bundle);
  return {Pick(bundle, name), request};
}

// ---- over frames ----

Task<LoadedAsset> AssetSystem::Fetch(std::string url, AssetName name) {
  const Ref<AssetSystem> keep(this);
  if (const Ref<Object>* known = assetCache_.Find(url)) {
    // The new LoadWWW has no request behind it and so is done already. For an entry known to be
    // missing, Picked puts the error into it.
    co_return Picked(*known, url, name, Make<LoadWWW>());
  }
  Task<Ref<AssetRequest>> load = loader_->LoadAsync(url);
  const Ref<AssetRequest> request = co_await load;
  co_return request->Ok() ? TakeOut(url, name, *request) : LoadedAsset{nullptr, request};
}

LoadedAsset AssetSystem::TakeOut(const std::string& url, const AssetName& name,
                                 AssetRequest& from) {
  if (const auto* resource = dynamic_cast<ResourceAssetRequest*>(&from)) {
    if (name) throw std::invalid_argument("a built-in resource holds no assets: " + url);
    assetCache_.Set(url, resource->Asset());
    return {resource->Asset(), &from};
  }
  // The loader makes just two kinds of request, so what is no resource is a LoadWWW.
  const auto& answer = static_cast<const LoadWWW&>(from);
  // For "notes.txt" the object is null and the text is read through the request.
  if (!name) return {url.ends_with(BundleEnding) ? answer.AssetBundle() : nullptr, &from};
  const Ref<Bundle> bundle = answer.AssetBundle();
  if (bundle) assetCache_.Set(url, bundle);
  // Others may wait for the same answer, for another asset in it.
  return Picked(bundle, url, name, Make<LoadWWW>(answer));
}

Task<> AssetSystem::LoadAsync(std::string url, AssetName name) {
  const Ref<AssetSystem> keep(this);
  Task<LoadedAsset> load = Fetch(std::move(url), std::move(name));
  const LoadedAsset loaded = co_await load;
  // Queued when the load ends, not when it was asked for.
  loaded_.push_back(loaded);
}

LoadedAsset AssetSystem::TakeLoaded() {
  if (loaded_.empty()) {
    Log::Warning("loading not over, but you're trying to get.");
    // Both object and request are null here, so callers have to check before they use them.
    return {};
  }
  LoadedAsset oldest = std::move(loaded_.front());
  loaded_.pop_front();
  return oldest;
}

// ---- letting go ----

void AssetSystem::UnloadAssetBundle(Bundle* bundle, bool unloadAll) {
  if (bundle) bundle->Unload(unloadAll);
}

void AssetSystem::UnloadAssetBundle(std::string_view url, bool unloadAll) {
  // Holds the bundle past its removal from the cache, since Unload still has to be called on it.
  const Ref<Object> known = assetCache_.Get(url);
  assetCache_.Remove(url);
  UnloadAssetBundle(dynamic_cast<Bundle*>(known.get()), unloadAll);
}

void AssetSystem::UnloadResource(const Object* asset) { Resources::Unload(asset); }

void AssetSystem::UnloadResource(std::string_view url) {
  const Ref<Object> known = assetCache_.Get(url);
  assetCache_.Remove(url);
  UnloadResource(known);
}

void AssetSystem::UnloadAllAssets() {
  // Empties the cache before the first unload, so no entry is left that leads to an unloaded
  // asset.
  for (const auto& [url, asset] : std::exchange(assetCache_, {})) {
    if (auto* bundle = dynamic_cast<Bundle*>(asset.get())) {
      bundle->Unload(true);
    } else {
      UnloadResource(asset);
    }
  }
}

void AssetSystem::ClearUnused() { Resources::ReleaseUnused(); }
