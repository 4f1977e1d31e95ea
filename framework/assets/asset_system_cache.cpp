// The downloaded files of AssetSystem and their updates.
#include "engine/core/numbers.h"
#include "engine/platform/files.h"
#include "framework/assets/asset_system.h"
#include "framework/assets/path_util.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"

using engine::BytesView;

namespace {

constexpr int kMostTries = 3;  // what can't be read now may be readable the next moment

bool IsAddress(std::string_view url) { return url.find("://") != url.npos; }

std::string OfPlatform(const std::string& name) {
  return std::string(AppUtil::Platform) + "/" + name;
}

std::string NameOf(UpdateResult result) {
  // In the order of UpdateResult, whose value is the index; a new result needs its name at the
  // same place.
  constexpr const char* names[] = {"OK", "FileCacheDataNotFound", "DownloadFileFailed",
                                   "Exception"};
  return names[static_cast<size_t>(result)];
}

}  // namespace

// ---- the list of files ----

Task<> AssetSystem::InitFileCache() {
  App::Config()->Setup();  // its cipher is the lists' too, and it is prepared later
  const std::string folder = PathUtil::TempRoot() + cacheDir;
  // Replaced before the first wait. It belongs to the download folder but is filled from the
  // shipped list, so later downloads join the shipped entries.
  fileCache_ = Make<FileManifest>(folder);
  const std::string shipped = PathUtil::StreamingRoot() + cacheDir;
  Task<> loadShipped = fileCache_->Load(PathUtil::Combine(shipped, FileManifest::FileName));
  co_await loadShipped;
  if (!fileCache_->Loaded) Log::Warning("FileCache: local data file not found.");

  const Ref<FileManifest> downloaded = Make<FileManifest>(folder);
  Task<> loadDownloaded = downloaded->Load({}, true);
  co_await loadDownloaded;
  // Nothing downloaded yet: the shipped list stays in use.
  if (!downloaded->Loaded) co_return;
  // On equal versions the downloaded list wins. Only when the shipped one is ahead are the
  // downloads cleared.
  if (fileCache_->CompareVersion(*downloaded) <= 0) {
    fileCache_ = downloaded;
    Log::Info("FileCache: temp cache data [" + folder + std::string(FileManifest::FileName) +
              "] loaded.");
  } else {
    fileCache_->Clear();
    Log::Info("FileCache: temp cache data out of date, cleared");
  }
}

std::string AssetSystem::GetCacheUrl(std::string_view name) const {
  const std::string path = fileCache_->PathOf(name);
  return path.empty() || IsAddress(path) ? path : "s://" + cacheDir + path;
}

// Names come from servers too, and none may leave the folder.
bool AssetSystem::CheckName(std::string_view name) const {
  const bool isPlain = !name.starts_with('/') && !IsAddress(name) &&
                       engine::Files::IsInside(PathUtil::TempRoot() + cacheDir, std::string(name));
  if (!isPlain) Log::Warning("FileCache: no name of a file: " + std::string(name));
  return isPlain;
}

std::string AssetSystem::RemoteAddress(std::string_view name) const {
  return PathUtil::Combine(remoteUrl, engine::HttpRequest::Escaped(name, "/"));
}

// Whether a downloaded file is lost or not what it was. Then it is as if it had never been fetched.
bool AssetSystem::ForgetDamaged(std::string_view name) {
  const Ref<FileEntry> entry = fileCache_->Get(name);
  // Shipped files have no full address in the list and aren't forgotten.
  if (!entry || !IsAddress(entry->path)) return false;
  const std::string file = PathUtil::Resolve(entry->path);
  // A file that is there and matches its entry failed for another reason. False tells the callers
  // not to fetch it again.
  if (PathUtil::FileExists(file) && entry->Matches(PathUtil::ReadBytes(file))) return false;
  Log::Warning("FileCache: " + file + " is lost or damaged.");
  fileCache_->RemoveFile(name);
  // Saved at once, so the entry doesn't come back at the next start.
  fileCache_->Save();
  return true;
}

void AssetSystem::KeepDownload(const std::string& name, const LoadedAsset& loaded) {
  if (!useFileCache) return;
  const auto* answer = dynamic_cast<const LoadWWW*>(loaded.request.get());
  // An asset that came from memory has a request without raw bytes, or none at all, and there is
  // nothing to write.
  if (!loaded.object || !answer || !answer->Ok() || answer->RawBytes().empty()) return;
  engine::Guarded("keeping " + name, [&] { KeepFile(name, answer->RawBytes()); });
  Log::Info("add file to cache: " + name);
}

void AssetSystem::KeepFile(const std::string& name, BytesView bytes) {
  // The file goes first: if writing it throws, the list doesn't name a file that isn't there.
  PathUtil::WriteFile(PathUtil::Combine(fileCache_->CacheDir, name), bytes);
  fileCache_->Add(name, "t://" + cacheDir + name, bytes);
  fileCache_->Save();
}

// ---- loading through it ----

Ref<Object> AssetSystem::LoadCache(std::string_view url, const AssetName& name) {
  const std::string copy = GetCacheUrl(url);
  // A full address that isn't in the list is loaded directly and not kept.
  if (copy.empty() && IsAddress(url)) return Load(url, name);
  if (copy.empty()) {
    if (!CheckName(url)) return nullptr;
    // Only a name that passed the check becomes part of the server's address.
    const LoadedAsset loaded = LoadNow(RemoteAddress(url), name);
    KeepDownload(std::string(url), loaded);
    return loaded.object;
  }
  Ref<Object> object;
  // Failed files don't enter the asset cache, so each try really reads again.
  for (int i = 0; i < kMostTries && !object; ++i) object = Load(copy, name);
  // Calls itself only after the damaged entry is gone, so the second pass goes to the server
  // rather than to the same copy.
  return !object && ForgetDamaged(url) ? LoadCache(url, name) : object;
}

Task<LoadedAsset> AssetSystem::FetchCached(std::string url, AssetName name) {
  const Ref<AssetSystem> keep(this);
  const std::string copy = GetCacheUrl(url);
  if (copy.empty()) {
    // As in LoadCache, only relative names are downloaded and kept.
    Task<LoadedAsset> load = IsAddress(url) ? Fetch(url, name) : Download(url, name);
    co_return co_await load;
  }
  LoadedAsset loaded;
  for (int i = 0; i < kMostTries; ++i) {
    Task<LoadedAsset> load = Fetch(copy, name);
    loaded = co_await load;
    // A plain file has no object, so an Ok request counts as success too.
    if (loaded.object || loaded.request->Ok()) break;
    Log::Warning("load from cache url failed: " + url + ", " + name.value_or("") + ", " + copy);
    if (loaded.request->Usable()) break;  // only the asset in it is missing
  }
  // An Ok answer for "notes.txt" is whole without an object. For "ui.ab" it means that the data
  // was no bundle, and the copy on disk is checked.
  const bool isWhole = loaded.object || (loaded.request->Ok() && !url.ends_with(BundleEnding));
  // A copy that still matches its entry is not fetched anew; the failed result goes back with its
  // error.
  if (isWhole || !ForgetDamaged(url)) co_return loaded;
  Task<LoadedAsset> again = Download(url, name);
  co_return co_await again;
}

Task<LoadedAsset> AssetSystem::Download(std::string name, AssetName assetName) {
  if (!CheckName(name)) {
    // A request that carries the error, not null: FetchCached and its callers read the request
    // without asking whether there is one.
    const Ref<LoadWWW> refused = Make<LoadWWW>();
    refused->SetError("no name of a file: " + name);
    co_return LoadedAsset{nullptr, refused};
  }
  Task<LoadedAsset> load = Fetch(RemoteAddress(name), assetName);
  const LoadedAsset loaded = co_await load;
  // Asks for no particular success: KeepDownload itself passes over failed answers.
  KeepDownload(name, loaded);
  co_return loaded;
}

Task<> AssetSystem::LoadCacheAsync(std::string url, AssetName name) {
  const Ref<AssetSystem> keep(this);
  Task<LoadedAsset> load = FetchCached(std::move(url), std::move(name));
  const LoadedAsset loaded = co_await load;
  // Joins the same queue that LoadAsync fills, so results of both come out in the order in which
  // they end.
  loaded_.push_back(loaded);
}

Task<> AssetSystem::LoadCachePlatformAsync(std::string url, AssetName name) {
  return LoadCacheAsync(OfPlatform(url), std::move(name));
}

Task<> AssetSystem::LoadSceneAsync(std::string name) {
  // The empty name matters: it asks for the bundle itself, and Fetch enters that in the asset
  // cache, where it stays loaded. "town" becomes the platform's folder plus "/town.ab".
  Task<LoadedAsset> load = FetchCached(OfPlatform(name + std::string(BundleEnding)), "");
  co_await load;
}

// ---- updates ----

void AssetSystem::UpdateAsset() {
  // A call during an update changes nothing; the one end event serves both callers.
  if (updating_) return;
  updating_ = true;
  StartTask(UpdateRoutine());
}

Task<> AssetSystem::UpdateRoutine() {
  // Stands unless DownloadUpdates returns, so that a thrown exception is reported as such.
  UpdateResult result = UpdateResult::Exception;
  std::string message;
  try {
    Task<UpdateResult> download = DownloadUpdates();
    result = co_await download;
    // The file that failed, or empty; cleared here so that it doesn't show up in the next update.
    message = std::exchange(failedFile_, {});
  } catch (const std::exception& fault) {
    message = fault.what();
  }
  OnUpdateEnd(result, message);
}

Task<UpdateResult> AssetSystem::DownloadUpdates() {
  // Goes to the loader directly and past the asset cache, so each update asks the server for its
  // list.
  Task<Ref<AssetRequest>> loadList =
      loader_->LoadAsync(PathUtil::Combine(remoteUrl, FileManifest::FileName));
  const Ref<AssetRequest> list = co_await loadList;
  if (!list->Ok()) co_return UpdateResult::FileCacheDataNotFound;
  const Ref<FileManifest> remote = Make<FileManifest>();
  // An exception from here on ends in UpdateRoutine and becomes UpdateResult::Exception.
  remote->Deserialize(std::string(static_cast<const LoadWWW&>(*list).Text()));
  Log::Info("remote file cache data loaded.");

  const Ref<FileManifest> missing = fileCache_->Diff(*remote);
  // 1572864 bytes come out as 1.5.
  const double megabytes = static_cast<double>(missing->TotalSize()) / 1024 / 1024;
  Log::Info("start download: " + std::to_string(missing->Count()) + " file, " +
            engine::FixedText(megabytes, 3) + " mb");
  // Walks the list of differences, not fileCache_, because KeepFile adds to that one between the
  // waits. The files come one after another, and the first failure ends the update; those fetched
  // before it are already kept and listed.
  for (const auto& [name, entry] : missing->Entries()) {
    Task<bool> download = DownloadUpdate(entry);
    const bool isThere = co_await download;
    if (!isThere) {
      failedFile_ = entry->path;
      co_return UpdateResult::DownloadFileFailed;
    }
    Log::Info("download file [" + entry->path + "] ok.");
  }
  co_return UpdateResult::OK;
}

// The server's list says what the file must be. Nothing else is written: it would be loaded as part
// of the program.
Task<bool> AssetSystem::DownloadUpdate(Ref<FileEntry> entry) {
  // The name comes from the server's list, so it is checked before it takes part in an address or
  // a path.
  if (!CheckName(entry->path)) co_return false;
  Task<Ref<AssetRequest>> load = loader_->LoadAsync(RemoteAddress(entry->path));
  const Ref<AssetRequest> request = co_await load;
  if (!request->Ok()) co_return false;
  const auto& answer = static_cast<const LoadWWW&>(*request);
  // Compared as raw bytes, before anything tries to read them as a bundle.
  if (!entry->Matches(answer.RawBytes())) {
    Log::Warning("FileCache: " + entry->path + " is not the file that the list describes.");
    co_return false;
  }
  // Only bundles are accepted: an entry without the ".ab" ending, or data that can't be read as a
  // bundle, fails and so ends the update.
  if (!entry->path.ends_with(BundleEnding) || !answer.AssetBundle()) co_return false;
  KeepFile(entry->path, answer.RawBytes());
  co_return true;
}

void AssetSystem::OnUpdateEnd(UpdateResult result, const std::string& message) {
  // Lowered before the event goes out, so a listener may start the next update right away.
  updating_ = false;
  Log::Info("update end: " + NameOf(result) + ", " + message);
  // The result travels as a number: 0 for OK, 2 for DownloadFileFailed, whose message is the path
  // of the file.
  EmitEvent(EVENT_UPDATE_END, {static_cast<int>(result), message});
}
