// The base of systems that serve templates by name: windows, sounds. What was loaded over frames is
// kept here; what is asked for at once comes from the asset system each time.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/assets/path_util.h"
#include "framework/core/base_script.h"

// The object at an address, by way of the asset system. Null, with a log line, when there is none.
Ref<Object> LoadTemplateAsset(const PathUtil::AssetPath& path);
Task<Ref<Object>> LoadTemplateAssetAsync(PathUtil::AssetPath path);

template <class T>
class AssetBasedSystem : public SystemBase {
 public:
  std::string templateDir = "res://";  // a folder, or the address of one bundle
  std::vector<std::string> templateInitPreload;

  // The template of that name. With `load` one that isn't kept is loaded now.
  Ref<T> GetTemplate(std::string_view name, bool load) {
    if (const Ref<T>* known = templates_.Find(name)) return *known;
    return load ? LoadTemplate(name) : nullptr;
  }
  Ref<T> LoadTemplate(std::string_view name) { return As(LoadTemplateAsset(GetTemplateUrl(name))); }
  void AddTemplate(std::string_view name, Ref<T> original) {
    templates_.Set(name, std::move(original));
  }
  virtual PathUtil::AssetPath GetTemplateUrl(std::string_view name) {
    return PathUtil::SplitAssetPath(name, templateDir);
  }

  // Reads a template over frames; GetTemplateAsync keeps it as well.
  virtual Task<Ref<T>> LoadTemplateAsync(std::string name) {
    Task<Ref<Object>> load = LoadTemplateAssetAsync(GetTemplateUrl(name));
    const Ref<Object> asset = co_await load;
    co_return As(asset);
  }
  Task<Ref<T>> GetTemplateAsync(std::string name) {
    if (const Ref<T> known = GetTemplate(name, false)) co_return known;
    Task<Ref<T>> load = LoadTemplateAsync(name);
    const Ref<T> loaded = co_await load;
    if (loaded) {
      AddTemplate(name, loaded);
      OnTemplateLoaded(*loaded);
    }
    co_return loaded;
  }

  // Before the system is prepared the name only waits for LoadPendingRoutine, which the preparation
  // runs.
  Task<> PreloadTemplateAsync(std::string name) {
    if (!Prepared()) {
      pendingNames_.push_back(std::move(name));
      co_return;
    }
    Task<Ref<T>> load = GetTemplateAsync(std::move(name));
    co_await load;
  }
  Task<> LoadPendingRoutine() {
    for (size_t i = 0; i < pendingNames_.size(); ++i) {
      Task<Ref<T>> load = GetTemplateAsync(pendingNames_[i]);
      co_await load;
    }
    pendingNames_.clear();
  }

 protected:
  // Once for each template that GetTemplateAsync has loaded.
  virtual void OnTemplateLoaded(T& loaded) {}

 private:
  static Ref<T> As(const Ref<Object>& asset) { return Ref<T>(dynamic_cast<T*>(asset.get())); }

  engine::TextMap<Ref<T>> templates_;
  std::vector<std::string> pendingNames_;
};
