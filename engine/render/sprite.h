// A picture to draw. It is known by its file and drawn for the real size on the screen when first
// needed, so it is crisp at every window size.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/bytes.h"
#include "engine/core/geometry.h"
#include "engine/core/object.h"

namespace engine {

class Sprite : public Object {
 public:
  // From a PNG or SVG file; a relative path is meant from the shipped folder. Loaded once and kept
  // while anybody owns it. A missing or broken file is logged and gives a placeholder, never null.
  static Ref<Sprite> Load(const std::string& path);
  // From a file's content, for bundles.
  static Ref<Sprite> FromBytes(std::string name, Bytes content);

  const std::string& Name() const { return name_; }
  Vec2 Size() const { return size_; }  // in design units, which are the file's pixels
  bool IsPlaceholder() const { return placeholder_; }

  // The outer parts that keep their size when the picture is stretched, and how far shadow or glow
  // reach outside the area it is drawn into.
  Edges slice;
  Edges bleed;

  std::string ToText() const override { return name_; }

 private:
  friend class PictureCache;
  std::string name_;
  Bytes content_;
  Vec2 size_;
  bool vector_ = false;
  bool placeholder_ = false;
};

// Sprites of one kind under one path, found by name.
class SpriteAtlas : public Object {
 public:
  // The atlas of a folder of pictures, kept once loaded. Null when there is none.
  static SpriteAtlas* Load(const std::string& path);

  Ref<Sprite> Find(std::string_view name);  // null for an unknown name
  std::vector<std::string> Names() const;

 private:
  struct Entry {
    std::string path;
    Ref<Sprite> sprite;  // null until first asked for
  };
  std::map<std::string, Entry, std::less<>> entries_;
};

}  // namespace engine
