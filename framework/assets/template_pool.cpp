#include "framework/assets/template_pool.h"

#include "engine/scene/scene_manager.h"
#include "engine/scene/template.h"
#include "framework/assets/asset_based_system.h"

using engine::SceneObject;
using engine::Template;

TemplatePool::TemplatePool() {
  pool_.SetDefault(
      [this](const std::string& path, SceneObject* parent) { return Make(path, parent); });
  pool_.onTake = [](SceneObject& object) {
    if (IPoolable* poolable = object.Get<IPoolable>()) poolable->OnTakenFromPool();
  };
  pool_.onReturn = [this](SceneObject& object) {
    if (IPoolable* poolable = object.Get<IPoolable>()) poolable->OnReturnedToPool();
    if (root) object.SetParent(root);
  };
}

SceneObject* TemplatePool::Make(const std::string& path, SceneObject* parent) {
  const Ref<Object> loaded = LoadTemplateAsset(PathUtil::SplitAssetPath(path, prefix));
  const Ref<Template> original(dynamic_cast<Template*>(loaded.get()));
  RegisterTemplate(path, original);  // so that it is read once
  return original ? original->Make(parent) : nullptr;
}

void TemplatePool::RegisterTemplate(std::string_view path, SceneObject* original) {
  if (original) pool_.Register(std::string(path), *original);
}

void TemplatePool::RegisterTemplate(std::string_view path, const Ref<Template>& original) {
  if (!original) return;
  pool_.Register(std::string(path), [original](const std::string&, SceneObject* parent) {
    return original->Make(parent);
  });
}

SceneObject* TemplatePool::Take(std::string_view path, SceneObject* parent) {
  // The root may well be inactive: what is in use leaves it.
  if (!parent && root) parent = &engine::SceneManager::Root();
  return pool_.Take(path, parent);
}
