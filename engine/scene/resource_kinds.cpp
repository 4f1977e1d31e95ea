// What the program can load by path, by the endings of files.
#include "engine/audio/audio.h"
#include "engine/platform/files.h"
#include "engine/render/sprite.h"
#include "engine/scene/resources.h"
#include "engine/scene/template.h"

namespace engine {

// Pictures know each other by their path below the shipped folder.
static std::string ShortPath(const std::string& path) {
  // With a shipped folder of "assets/", "assets/ui/a.png" becomes "ui/a.png". A path that doesn't
  // start with the folder, such as one already shortened, comes back as it is.
  const std::string& folder = Files::ShippedFolder();
  return path.starts_with(folder) ? path.substr(folder.size()) : path;
}

// The constant gives the initialiser a place to run, so the kinds are known before any code asks
// for a resource after startup.
static const bool added = [] {
  Resources::Register({".xml"}, {.decode = [](const std::string& name, Bytes content) {
                        return Ref<Object>(Template::Read(AsText(content), ShortPath(name)));
                      }});
  // Pictures have both ways: LoadFile prefers load, while a direct call of Resources::Decode uses
  // decode.
  Resources::Register(
      {".svg", ".png"},
      {.decode =
           [](const std::string& name, Bytes content) {
             return Ref<Object>(Sprite::FromBytes(name, std::move(content)));
           },
       .load = [](const std::string& path) { return Ref<Object>(Sprite::Load(ShortPath(path))); }});
  Resources::Register({".ogg", ".wav", ".flac", ".mp3"},
                      {.decode = [](const std::string& name, Bytes content) {
                        return Ref<Object>(AudioClip::Read(content, name));
                      }});
  // A folder has no single content to decode, so its kind has just load.
  Resources::Register({""}, {.load = [](const std::string& path) {
                        return Ref<Object>(SpriteAtlas::Load(ShortPath(path)));
                      }});
  return true;
}();

}  // namespace engine
