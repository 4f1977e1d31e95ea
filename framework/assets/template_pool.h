// Scene objects that are used again: each is made from the template of its path, and its name is
// that path.
#pragma once

#include <string>
#include <string_view>

#include "engine/scene/pool.h"
#include "framework/core/types.h"

namespace engine {
class Template;
}

// A script that wants to know when its object is taken from a pool and given back. A new object is
// not told of its first use.
class IPoolable {
 public:
  virtual ~IPoolable() = default;
  virtual void OnTakenFromPool() = 0;
  virtual void OnReturnedToPool() = 0;
};

class TemplatePool {
 public:
  static constexpr std::string_view Prefix = "res://";

  TemplatePool();

  // Without a registered template, the built-in one of the path is used.
  void RegisterTemplate(std::string_view path, engine::SceneObject* original);
  void RegisterTemplate(std::string_view path, const Ref<engine::Template>& original);

  // An active object; null when the path has no template.
  engine::SceneObject* Take(std::string_view path, engine::SceneObject* parent = nullptr);
  // Under the name that the object has now.
  void Return(engine::SceneObject* object) { pool_.Return(object); }
  void Clear() { pool_.Clear(); }

 private:
  engine::ObjectPool pool_;
};
