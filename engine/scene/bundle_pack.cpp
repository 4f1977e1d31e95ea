// By itself, since the build packs bundles with it before there is an engine.
#include "engine/scene/bundle.h"

namespace engine {

Bytes Bundle::Pack(const std::vector<std::pair<std::string, Bytes>>& files) {
  Bytes packed = CopyBytes(Mark);
  const auto add = [&packed](const auto& bytes) {
    packed.insert(packed.end(), bytes.begin(), bytes.end());
  };
  for (const auto& [name, content] : files) {
    add(IntToBytes(static_cast<uint32_t>(name.size()), ByteOrder::LittleEndian));
    add(IntToBytes(static_cast<uint64_t>(content.size()), ByteOrder::LittleEndian));
    add(name);
    add(content);
  }
  return packed;
}

}  // namespace engine
