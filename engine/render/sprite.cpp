/*
 * Makes sprites from PNG and SVG files or from bytes, and atlases from folders of such files. Only
 * the size is read here; the content is kept as it is for whoever draws it. Sprite::Load shares
 * sprites by path and leaves the rest to FromBytes, which turns whatever can't be used into a
 * placeholder. An atlas lists its files first and loads a sprite when Find asks for its name. At
 * the start of the program the loaders are registered with Resources by extension.
 */
#include "engine/render/sprite.h"

#include <algorithm>
#include <filesystem>
#include <pugixml.hpp>
#include <unordered_map>

#include "engine/core/log.h"
#include "engine/core/register_geometry.h"
#include "engine/platform/files.h"
#include "engine/scene/resources.h"

namespace engine {

namespace {

constexpr Vec2 kPlaceholderSize{64, 64};

// Puts no separator between the two, so the folder has to end with its own.
std::string InShippedFolder(const std::string& path) {
  return path.starts_with('/') ? path : Files::ShippedFolder() + path;
}

bool IsPng(BytesView content) {
  constexpr uint8_t signature[] = {0x89, 'P', 'N', 'G'};
  // PngSize reads up to byte 24, so anything shorter must not count as PNG.
  return content.size() >= 24 &&
         std::equal(std::begin(signature), std::end(signature), content.begin());
}

// A PNG starts with 8 bytes of signature and 8 of chunk length and name; width and height follow
// at 16 and 20, highest byte first.
Vec2 PngSize(BytesView content) {
  return {static_cast<float>(BytesToInt<uint32_t>(content.subspan(16, 4), ByteOrder::BigEndian)),
          static_cast<float>(BytesToInt<uint32_t>(content.subspan(20, 4), ByteOrder::BigEndian))};
}

// Throws what is wrong, with the line.
Vec2 SvgSize(BytesView content) {
  pugi::xml_document document;
  const pugi::xml_parse_result result = document.load_buffer(content.data(), content.size());
  if (!result) {
    const int line = text::LineAt(AsText(content), result.offset);
    throw std::runtime_error("line " + std::to_string(line) + ": " + result.description());
  }
  const pugi::xml_node svg = document.child("svg");
  if (!svg) throw std::runtime_error("is neither PNG nor SVG");
  // Takes the leading number and ignores a unit: "32px" is 32. A missing attribute gives 0 and
  // leads on to the viewBox.
  Vec2 size{svg.attribute("width").as_float(), svg.attribute("height").as_float()};
  if (size.x > 0 && size.y > 0) return size;
  float left = 0, top = 0;
  const char* const box = svg.attribute("viewBox").value();
  // The separators are skipped without being counted, so 4 means that all numbers were there: "0 0
  // 24 24" gives 24 x 24. A missing viewBox is an empty text and fails here.
  if (std::sscanf(box, "%f%*[ ,]%f%*[ ,]%f%*[ ,]%f", &left, &top, &size.x, &size.y) != 4 ||
      size.x <= 0 || size.y <= 0) {
    throw std::runtime_error("line 1: the picture has no size");
  }
  return size;
}

// Weak, so the list keeps no sprite alive: one that nobody holds is loaded anew next time.
std::unordered_map<std::string, Weak<Sprite>>& Loaded() {
  static std::unordered_map<std::string, Weak<Sprite>> sprites;
  return sprites;
}

}  // namespace

static const auto type =
    Register<Sprite>("Sprite").Property("name", &Sprite::Name).Property("size", &Sprite::Size);
static const auto atlasType = Register<SpriteAtlas>("SpriteAtlas");

// The value serves only to run the registration before main. Paths without an extension are taken
// for folders, thus atlases.
static const bool added = [] {
  Resources::Register(
      {".svg", ".png"},
      {.decode = [](const std::string& name, Bytes content) -> Ref<Object> {
         return Sprite::FromBytes(name, std::move(content));
       },
       .load = [](const std::string& path) -> Ref<Object> { return Sprite::Load(path); }});
  Resources::Register({""}, {.load = [](const std::string& path) -> Ref<Object> {
                        return SpriteAtlas::Load(path);
                      }});
  return true;
}();

Ref<Sprite> Sprite::Load(const std::string& path) {
  Weak<Sprite>& known = Loaded()[path];
  if (known) return Ref<Sprite>(known.get());
  // Stays empty if the file can't be read, which FromBytes turns into a placeholder. That is
  // remembered too, so the file isn't tried again while somebody holds the sprite.
  Bytes content;
  try {
    content = Files::ReadBytes(InShippedFolder(path));
  } catch (const std::filesystem::filesystem_error& error) {
    Log::Error(std::string("Picture missing: ") + error.what());
  }
  const Ref<Sprite> sprite = FromBytes(path, std::move(content));
  known = sprite;
  return sprite;
}

Ref<Sprite> Sprite::FromBytes(std::string name, Bytes content) {
  const Ref<Sprite> sprite = Make<Sprite>();
  sprite->name_ = std::move(name);
  try {
    sprite->vector_ = !IsPng(content);
    if (!content.empty()) sprite->size_ = sprite->vector_ ? SvgSize(content) : PngSize(content);
  } catch (const std::runtime_error& error) {
    Log::Error("Picture " + sprite->name_ + ", " + error.what());
  }
  // Reached after errors as well: the size is then still unset. Content is stored only for usable
  // pictures, so drawing code has to check placeholder_ before it decodes.
  sprite->placeholder_ = sprite->size_.x <= 0 || sprite->size_.y <= 0;
  if (sprite->placeholder_) {
    sprite->size_ = kPlaceholderSize;
  } else {
    sprite->content_ = std::move(content);
  }
  return sprite;
}

// ---- atlases ----

SpriteAtlas* SpriteAtlas::Load(const std::string& path) {
  // Holds the atlases until the program ends, so the plain pointer that is returned stays valid.
  static std::unordered_map<std::string, Ref<SpriteAtlas>> atlases;
  Ref<SpriteAtlas>& atlas = atlases[path];
  if (atlas) return atlas;
  const std::string folder = InShippedFolder(path);
  if (!Files::FolderExists(folder)) {
    Log::Error("Atlas missing: " + path);
    // The entry stays null, so a later call looks for the folder again.
    return nullptr;
  }
  atlas = Make<SpriteAtlas>();
  for (const std::string& file : Files::List(folder)) {
    const std::filesystem::path name = file;
    // Capital letters count: ".PNG" is passed over.
    if (name.extension() != ".svg" && name.extension() != ".png") continue;
    // The path is kept without the shipped folder, so a sprite of the atlas and one loaded
    // directly by the same path are shared.
    atlas->entries_.emplace(name.stem().string(), Entry{path + "/" + file, nullptr});
  }
  return atlas;
}

// Null for an unknown name; a file that has since gone still gives a placeholder.
Ref<Sprite> SpriteAtlas::Find(std::string_view name) {
  const auto found = entries_.find(name);
  if (found == entries_.end()) return nullptr;
  Entry& entry = found->second;
  if (!entry.sprite) entry.sprite = Sprite::Load(entry.path);
  return entry.sprite;
}

std::vector<std::string> SpriteAtlas::Names() const {
  std::vector<std::string> names;
  for (const auto& [name, entry] : entries_) names.push_back(name);
  return names;
}

}  // namespace engine
