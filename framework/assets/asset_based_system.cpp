#include "framework/assets/asset_based_system.h"

#include "engine/scene/bundle.h"
#include "engine/scene/resources.h"

using engine::Resources;

namespace {

Ref<Object> LoadFromBundle(const PathUtil::AssetPath& path) {
  Ref<Object> asset;
  engine::Guarded("loading " + path.url, [&] {
    asset = engine::Bundle::Open(PathUtil::Resolve(path.url))->Load(path.assetName);
  });
  return asset;
}

}  // namespace

Ref<Object> LoadTemplateAsset(const PathUtil::AssetPath& path) {
  return path.assetName.empty() ? Resources::Load(path.url) : LoadFromBundle(path);
}

Task<Ref<Object>> LoadTemplateAssetAsync(PathUtil::AssetPath path) {
  if (!path.assetName.empty()) co_return LoadFromBundle(path);
  Task<Ref<Object>> load = Resources::LoadOverFrames(path.url);
  const Ref<Object> asset = co_await load;
  co_return asset;
}
