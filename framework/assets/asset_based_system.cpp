/*
 * Fetches template objects through the asset system: at once with Load, which passes the
 * downloaded files by, or over frames with FetchCached, which consults them first.
 */
#include "framework/assets/asset_based_system.h"

#include "framework/assets/asset_system.h"
#include "framework/core/app.h"

Ref<Object> LoadTemplateAsset(const PathUtil::AssetPath& path) {
  return App::Asset()->Load(path.url, path.assetName);
}

Task<Ref<Object>> LoadTemplateAssetAsync(PathUtil::AssetPath path) {
  Task<LoadedAsset> load = App::Asset()->FetchCached(path.url, path.assetName);
  const LoadedAsset loaded = co_await load;
  co_return loaded.object;
}
