/*
 * Splits a bundle's bytes into named entries and keeps them in memory. Scenes are handed to
 * SceneManager as soon as the bundle is read, while other assets are decoded at their first Load
 * and kept in their entry. Unload empties the entries and takes the scenes back.
 */
#include "engine/scene/bundle.h"

#include <filesystem>
#include <stdexcept>

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "engine/scene/resources.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/template.h"

namespace engine {
namespace {

class BundleReader {
 public:
  explicit BundleReader(BytesView content) : rest_(content) {}
  bool IsAtEnd() const { return rest_.empty(); }

  // The length is checked before anything is cut or copied, so an entry claiming more bytes than
  // remain throws here.
  BytesView Take(uint64_t count) {
    if (count > rest_.size()) throw std::runtime_error("the bundle is cut off");
    const BytesView taken = rest_.first(count);
    rest_ = rest_.subspan(count);
    return taken;
  }
  template <class Int>
  Int TakeInt() {
    return BytesToInt<Int>(Take(sizeof(Int)), ByteOrder::LittleEndian);
  }

 private:
  BytesView rest_;
};

// "art/Hero.PNG" becomes "hero", so entries that differ only in folder, case or ending share one
// name, and Load finds the first.
std::string Plain(std::string_view name) {
  return text::Lower(std::filesystem::path(name).stem().string());
}

bool IsScene(const std::string& name) {
  return name.starts_with("scenes/") && name.ends_with(".xml");
}
std::string SceneName(const std::string& name) { return std::filesystem::path(name).stem(); }

}  // namespace

Ref<Bundle> Bundle::Read(Bytes content) {
  BundleReader reader(content);
  if (AsText(reader.Take(Bundle::Mark.size())) != Bundle::Mark) {
    throw std::runtime_error("this is no bundle");
  }
  const Ref<Bundle> bundle = Make<Bundle>();
  while (!reader.IsAtEnd()) {
    const auto nameLength = reader.TakeInt<uint32_t>();
    const auto contentLength = reader.TakeInt<uint64_t>();
    const std::string name(AsText(reader.Take(nameLength)));
    const BytesView file = reader.Take(contentLength);
    // Copied, because the view points into `content`, which ends with this call.
    bundle->entries_.push_back({name, Bytes(file.begin(), file.end()), nullptr});
  }
  // Runs after all entries are read, so a bundle that is cut off adds no scene.
  for (const Entry& entry : bundle->entries_) {
    if (!IsScene(entry.name)) continue;
    SceneManager::AddScene(SceneName(entry.name),
                           Template::Read(AsText(entry.content), entry.name));
  }
  return bundle;
}

Ref<Bundle> Bundle::Open(const std::string& path) { return Read(Files::ReadBytes(path)); }

std::vector<std::string> Bundle::Names() const {
  std::vector<std::string> names;
  for (const Entry& entry : entries_) names.push_back(entry.name);
  return names;
}

// When decoding fails, the asset stays null, so null is returned and the next call tries again.
Ref<Object> Bundle::Load(std::string_view name) {
  const std::string wanted = Plain(name);
  for (Entry& entry : entries_) {
    if (Plain(entry.name) != wanted) continue;
    if (!entry.asset) {
      Guarded("loading " + entry.name,
              [&] { entry.asset = Resources::Decode(entry.name, entry.content); });
    }
    return entry.asset;
  }
  Log::Error("the bundle has no asset " + std::string(name));
  return nullptr;
}

// The entries are moved out first, so a second call finds nothing to do.
void Bundle::Unload(bool objectsToo) {
  for (const Entry& entry : std::exchange(entries_, {})) {
    if (IsScene(entry.name)) SceneManager::RemoveScene(SceneName(entry.name));
    if (objectsToo && entry.asset) MarkDestroyed(*entry.asset);
  }
}

}  // namespace engine
