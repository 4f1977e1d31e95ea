#include "framework/assets/asset_request.h"

#include <stdexcept>

#include "engine/scene/resources.h"
#include "framework/assets/path_util.h"

using engine::Bundle;
using engine::HttpRequest;
using engine::Resources;

namespace {

constexpr double kLongestHold = 10;  // seconds that a synchronous load may take

std::shared_ptr<HttpRequest> Start(std::string_view url, const std::optional<LoadWWW::Form>& form) {
  const std::string address = PathUtil::Resolve(url, true);
  return form ? HttpRequest::Post(address, *form) : HttpRequest::Get(address);
}

}  // namespace

// ---- files and web addresses ----

LoadWWW::LoadWWW(std::string_view url, const std::optional<Form>& form)
    : request_(Start(url, form)) {}

Ref<LoadWWW> LoadWWW::LoadSync(std::string_view url, const std::optional<Form>& form) {
  const Ref<LoadWWW> load = Make<LoadWWW>(url, form);
  load->request_->Wait(kLongestHold);
  load->LogError("LoadSync");
  return load;
}

// Without a request, or once an asset is set, there is nothing to wait for: it counts as complete.
float LoadWWW::Progress() const { return asset_ || !request_ ? 1 : request_->Progress(); }

bool LoadWWW::IsDone() const { return asset_ || !request_ || request_->Done(); }

Task<> LoadWWW::Load() {
  // Keeps the request alive while the coroutine is suspended, even if its last outside holder lets
  // go.
  const Ref<LoadWWW> keep(this);
  co_await Until([this] { return IsDone(); });
  LogError("Load");
}

void LoadWWW::LogError(std::string_view operation) const {
  if (Ok()) return;
  const std::string url = request_ ? request_->Url() : std::string();
  Log::Warning("LoadWWW." + std::string(operation) + " [" + url + "] error: " + Error());
}

const std::string& LoadWWW::Error() const {
  // With neither a request nor a set error this is empty, so a default LoadWWW is Ok.
  return error_.empty() && request_ ? request_->Error() : error_;
}

engine::BytesView LoadWWW::Bytes() const {
  const auto* text = dynamic_cast<const engine::TextAsset*>(asset_.get());
  // An asset that is no text, such as one picked from a bundle, falls back to the answer.
  return text ? engine::AsBytes(text->text) : RawBytes();
}

engine::BytesView LoadWWW::RawBytes() const {
  return request_ ? engine::BytesView(request_->Data()) : engine::BytesView();
}

Ref<Bundle> LoadWWW::AssetBundle() const {
  // Looks at the request's own error, not at one from SetError. So an answer whose bundle is fine
  // but lacks the wanted asset is not Ok, yet still Usable.
  if (bundle_ || !request_ || !request_->Done() || !request_->Error().empty()) return bundle_;
  try {
    // Kept in bundle_, so later calls return the same bundle instead of reading the data again.
    bundle_ = Bundle::Read(request_->Data());
  } catch (const std::runtime_error&) {  // anything else that an address may hold
  }
  return bundle_;
}

// ---- built-in resources ----

ResourceAssetRequest::ResourceAssetRequest(std::string_view path)
    : load_(owner_.StartTask(Resources::LoadOverFrames(std::string(path)))) {}

Ref<Object> ResourceAssetRequest::LoadSync(std::string_view path) { return Resources::Load(path); }

Task<> ResourceAssetRequest::Load() {
  const Ref<ResourceAssetRequest> keep(this);
  co_await load_;
}

// ---- either by its address ----

Ref<Object> AssetLoader::Load(std::string_view url) {
  if (url.starts_with(ResourceAssetRequest::Prefix)) return ResourceAssetRequest::LoadSync(url);
  return LoadWWW::LoadSync(url);
}

// Over as soon as the first who waits for it goes on, or gives up.
struct AssetLoader::Flight {
  Ref<AssetLoader> loader;
  std::string url;
  Ref<AssetRequest> request;
  ~Flight() {
    // Compares first: by the time a slower waiter ends, a newer request may stand under this
    // address, and that one must stay.
    if (loader->inFlight_.Get(url) == request) loader->inFlight_.Remove(url);
  }
};

Task<Ref<AssetRequest>> AssetLoader::LoadAsync(std::string url, AssetLoadedCallback done) {
  // Made before the first wait, so the entry also goes when this coroutine is destroyed halfway.
  Flight flight{this, url, inFlight_.Get(url)};
  if (!flight.request) {
    if (url.starts_with(ResourceAssetRequest::Prefix)) {
      flight.request = Make<ResourceAssetRequest>(url);
    } else {
      flight.request = Make<LoadWWW>(url);
    }
    // Listed before the wait below, so a second caller for the address finds it and joins.
    inFlight_.Set(url, flight.request);
  }
  Task<> load = flight.request->Load();
  co_await load;
  if (done) done(*flight.request);
  co_return flight.request;
}
