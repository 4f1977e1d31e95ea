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
  std::string prefix = "res://";   // of paths without a registered template: a folder or a bundle
  Weak<engine::SceneObject> root;  // holds the objects that nobody uses; none: they stay in place

  TemplatePool();
  TemplatePool(const TemplatePool&) = delete;

  // Without a registered template, the one behind `prefix` is used.
  void RegisterTemplate(std::string_view path, engine::SceneObject* original);
  void RegisterTemplate(std::string_view path, const Ref<engine::Template>& original);

  // An active object; null when the path has no template.
  engine::SceneObject* Take(std::string_view path, engine::SceneObject* parent = nullptr);
  // Under the name that the object has now.
  void Return(engine::SceneObject* object) { pool_.Return(object); }
  void Clear() { pool_.Clear(); }

 private:
  engine::SceneObject* Make(const std::string& path, engine::SceneObject* parent);

  engine::ObjectPool pool_;
};
