// Loads whatever the program needs by its address: built-in resources ("res://ui/UIBell"), files
// and bundles ("s://ab/ui.ab", "https://..."), single assets out of bundles. `App::Asset()` is the
// way to it.
//
//   App::Asset()->Load<Sprite>("res://icons/bell");
//   Task<LoadedAsset> load = App::Asset()->Fetch("s://ab/bells.ab", "old-bell");
//   const LoadedAsset bell = co_await load;
//
// Resources and bundles are loaded once and kept until they are unloaded.
//
// It also keeps the files that were downloaded, and renews them when the server has others.
#pragma once

#include <deque>
#include <optional>
#include <string>
#include <string_view>

#include "framework/assets/asset_request.h"
#include "framework/assets/file_manifest.h"
#include "framework/core/base_script.h"

// What is wanted of an address. None: the thing itself, of which a text or any other file is read
// through its request. An empty name: the bundle. Else: the asset of that name in the bundle.
using AssetName = std::optional<std::string>;

struct LoadedAsset {
  Ref<Object> object;         // null when it failed, and for files that are no assets
  Ref<AssetRequest> request;  // for text, bytes or error
};

enum class UpdateResult { OK, FileCacheDataNotFound, DownloadFileFailed, Exception };

class AssetSystem : public SystemBase {
 public:
  // Its own event when an update is over, with the UpdateResult and a message.
  static constexpr std::string_view EVENT_UPDATE_END = "update.end";

  static constexpr std::string_view BundleEnding = ".ab";

  // ---- settings ----
  std::string cacheDir = "Cache/";  // below the temporary folder, and below the shipped one
  std::string remoteUrl = "http://127.0.0.1/app/";
  bool useFileCache = true;

  // ---- at once ----

  // Null when it fails. A file that is no asset comes as its finished LoadWWW.
  Ref<Object> Load(std::string_view url, const AssetName& name = {}) {
    return LoadNow(url, name).object;
  }
  template <class T>
  Ref<T> Load(std::string_view url, const AssetName& name = {}) {
    const Ref<Object> loaded = Load(url, name);
    return Ref<T>(dynamic_cast<T*>(loaded.get()));
  }

  // ---- over frames ----

  // What is loaded already costs no frame.
  Task<LoadedAsset> Fetch(std::string url, AssetName name = {});

  // The same, with results in the order in which the loads end: after each load take exactly one.
  // Where loads overlap, that may be the result of another.
  Task<> LoadAsync(std::string url, AssetName name = {});
  Ref<Object> LoadedObject() { return TakeLoaded().object; }
  Ref<AssetRequest> LoadedLoader() { return TakeLoaded().request; }
  void ClearLoaded() { TakeLoaded(); }

  // ---- through the downloaded files ----

  // A relative name is looked for among them and the shipped ones; what is nowhere comes from the
  // server, and bundles are kept.
  Ref<Object> LoadCache(std::string_view url, const AssetName& name = {});
  Task<LoadedAsset> FetchCached(std::string url, AssetName name = {});
  Task<> LoadCacheAsync(std::string url, AssetName name = {});
  Task<> LoadCachePlatformAsync(std::string url, AssetName name = {});  // the platform's own file

  // Where a name is; empty when it is neither downloaded nor shipped.
  std::string GetCacheUrl(std::string_view name) const;
  void ClearCache() { fileCache_->Clear(); }

  // Brings a bundle of scenes, which App::ChangeScene can then open.
  Task<> LoadSceneAsync(std::string name);

  // ---- updates ----

  // Fetches the files that have changed on the server and emits EVENT_UPDATE_END.
  void UpdateAsset();
  bool UpdatingAsset() const { return updating_; }
  FileManifest& FileCache() { return *fileCache_; }

  // ---- letting go ----

  // With `unloadAll` also the objects that were taken out of a bundle.
  void UnloadAssetBundle(engine::Bundle* bundle, bool unloadAll);
  void UnloadAssetBundle(std::string_view url, bool unloadAll);
  void UnloadResource(const Object* asset);
  void UnloadResource(std::string_view url);
  void UnloadAllAssets();
  // What nobody uses any more. Costs next to nothing, so every round ends with it.
  void ClearUnused();

  Task<> Prepare() override;

 private:
  LoadedAsset LoadNow(std::string_view url, const AssetName& name);
  LoadedAsset TakeOut(const std::string& url, const AssetName& name, AssetRequest& from);
  Task<LoadedAsset> Download(std::string name, AssetName assetName);
  LoadedAsset TakeLoaded();

  Task<> InitFileCache();
  Task<> UpdateRoutine();
  Task<UpdateResult> DownloadUpdates();
  Task<bool> DownloadUpdate(Ref<FileEntry> entry);
  bool CheckName(std::string_view name) const;
  std::string RemoteAddress(std::string_view name) const;
  bool ForgetDamaged(std::string_view name);
  void KeepDownload(const std::string& name, const LoadedAsset& loaded);
  void KeepFile(const std::string& name, engine::BytesView bytes);
  void OnUpdateEnd(UpdateResult result, const std::string& message);

  Ref<AssetLoader> loader_ = Make<AssetLoader>();
  engine::TextMap<Ref<Object>> assetCache_;  // null: known to be missing
  std::deque<LoadedAsset> loaded_;           // that nobody has taken yet

  Ref<FileManifest> fileCache_ = Make<FileManifest>();
  bool updating_ = false;
  std::string failedFile_;  // that ended the update
};
