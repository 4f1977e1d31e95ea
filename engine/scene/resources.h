// Built-in resources by path: "res://ui/UIBell". Case and file ending don't matter.
//
// The ending of a file tells its kind: .xml object templates and scenes, .svg and .png pictures,
// .ogg and the like sounds; a folder is an atlas. All others are texts.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/bytes.h"
#include "engine/core/object.h"
#include "engine/core/task.h"

namespace engine {

// A text file, or any bytes of which nobody knows more.
class TextAsset : public Object {
 public:
  explicit TextAsset(std::string text) : text(std::move(text)) {}
  std::string text;
};

class Resources {
 public:
  static constexpr std::string_view Scheme = "res://";

  // Null, with a log line, when there is none. What is loaded is kept while anybody owns it, and
  // until ReleaseUnused after that.
  static Ref<Object> Load(std::string_view path);
  template <class T>
  static Ref<T> Load(std::string_view path) {
    const Ref<Object> asset = Load(path);
    return Ref<T>(dynamic_cast<T*>(asset.get()));
  }
  static bool Exists(std::string_view path);

  // Over frames: the file is read on another thread.
  static Task<Ref<Object>> LoadOverFrames(std::string path);

  // Forgets one, so that the next load reads it again; forgets all that nobody else owns.
  static void Unload(const Object* asset);
  static void ReleaseUnused();

  // The file behind a path below the shipped folder; empty when there is none.
  static std::string FileOf(std::string_view path);

  // How a kind is made: of the content of a file, which may come out of a bundle; or of a path
  // below the shipped folder, for kinds that read files their own way. Endings are lower case with
  // the dot; "" stands for folders.
  struct Kind {
    std::function<Ref<Object>(const std::string& name, Bytes content)> decode;
    std::function<Ref<Object>(const std::string& path)> load;
  };
  static void Register(std::vector<std::string> endings, Kind kind);
  static Ref<Object> Decode(const std::string& name, Bytes content);
};

}  // namespace engine
