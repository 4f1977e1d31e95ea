// Loads in progress: of files and web addresses, and of built-in resources.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/text_map.h"
#include "engine/platform/http.h"
#include "engine/scene/bundle.h"
#include "framework/core/types.h"

class AssetRequest : public Object {
 public:
  virtual float Progress() const = 0;  // 0 to 1
  virtual bool IsDone() const = 0;
  virtual bool Ok() const = 0;                  // it has brought what was asked for
  virtual bool Usable() const { return Ok(); }  // or something else of use
  virtual Task<> Load() = 0;                    // waits until it is done
};

// Of a file or a web address. It runs from the start; a file has been read when the constructor
// returns.
class LoadWWW : public AssetRequest {
 public:
  using Form = engine::HttpRequest::Form;  // is posted when there is one

  LoadWWW() = default;  // stands for what needed no load
  explicit LoadWWW(std::string_view url, const std::optional<Form>& form = {});

  // Done on return. A web address holds the whole program up, so this is for files, tests and
  // tools.
  static Ref<LoadWWW> LoadSync(std::string_view url, const std::optional<Form>& form = {});

  float Progress() const override;
  bool IsDone() const override;
  bool Ok() const override { return Error().empty(); }
  bool Usable() const override { return Ok() || AssetBundle(); }
  Task<> Load() override;

  const std::string& Error() const;
  void SetError(std::string error) { error_ = std::move(error); }

  // An asset that was taken out of the answer, or found without one.
  const Ref<Object>& Asset() const { return asset_; }
  void SetAsset(Ref<Object> asset) { asset_ = std::move(asset); }

  // Of the asset when it is a text, else of the answer.
  engine::BytesView Bytes() const;
  std::string_view Text() const { return engine::AsText(Bytes()); }
  engine::BytesView RawBytes() const;  // always of the answer

  // The answer as a bundle; null when it is none.
  Ref<engine::Bundle> AssetBundle() const;

 private:
  void LogError(std::string_view operation) const;

  std::shared_ptr<engine::HttpRequest> request_;
  std::string error_;  // goes before the request's own
  Ref<Object> asset_;
  mutable Ref<engine::Bundle> bundle_;
};

// Of a built-in resource, by its path with or without "res://".
class ResourceAssetRequest : public AssetRequest {
 public:
  static constexpr std::string_view Prefix = "res://";

  explicit ResourceAssetRequest(std::string_view path);
  static Ref<Object> LoadSync(std::string_view path);

  float Progress() const override { return IsDone() ? 1 : 0; }
  bool IsDone() const override { return load_.IsDone(); }
  bool Ok() const override { return Asset(); }
  Task<> Load() override;

  Ref<Object> Asset() const { return IsDone() ? load_.Result() : nullptr; }

 private:
  engine::TaskOwner owner_;
  Task<Ref<Object>> load_;
};

// Loads by address. Who asks for an address that is being loaded shares the request.
class AssetLoader : public Object {
 public:
  // A resource itself, null when it is missing; for all others the finished request.
  Ref<Object> Load(std::string_view url);

  using AssetLoadedCallback = std::function<void(AssetRequest&)>;
  Task<Ref<AssetRequest>> LoadAsync(std::string url, AssetLoadedCallback done = {});

 private:
  struct Flight;
  engine::TextMap<Ref<AssetRequest>> inFlight_;
};
