// A bundle: named assets and scenes in one file (".ab"), as downloads bring them.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/bytes.h"
#include "engine/core/object.h"

namespace engine {

class Bundle : public Object {
 public:
  // Throw when the bytes are no sound bundle. Nothing is trusted: they may come from anywhere.
  static Ref<Bundle> Read(Bytes content);
  static Ref<Bundle> Open(const std::string& path);

  // A bundle's bytes from files by name. Scenes are files named "scenes/NAME.xml". After the mark
  // come for each file the lengths of name and content (32 and 64 bits, little-endian) and both.
  static constexpr std::string_view Mark = "BUNDLE1\n";
  static Bytes Pack(const std::vector<std::pair<std::string, Bytes>>& files);

  std::vector<std::string> Names() const;

  // The asset of that name, without regard to case, folder or ending; null when it has none. It is
  // made once.
  Ref<Object> Load(std::string_view name);
  template <class T>
  Ref<T> LoadAs(std::string_view name) {
    const Ref<Object> asset = Load(name);
    return Ref<T>(dynamic_cast<T*>(asset.get()));
  }

  // Its scenes can't be opened any more and it gives no further assets. With `objectsToo` those
  // that were taken out are destroyed: handles to them read as null.
  void Unload(bool objectsToo);

 private:
  struct Entry {
    std::string name;
    Bytes content;
    Ref<Object> asset;
  };

  std::vector<Entry> entries_;
};

}  // namespace engine
