#include "framework/assets/template_pool.h"

#include "engine/scene/resources.h"
#include "engine/scene/template.h"

using engine::SceneObject;
using engine::Template;

TemplatePool::TemplatePool() {
  pool_.SetDefault([this](const std::string& path, SceneObject* parent) -> SceneObject* {
    const auto original = engine::Resources::Load<Template>(std::string(Prefix) + path);
    RegisterTemplate(path, original);  // so that it is read once
    return original ? original->Make(parent) : nullptr;
  });
  pool_.onTake = [](SceneObject& object) {
    if (IPoolable* poolable = object.Get<IPoolable>()) poolable->OnTakenFromPool();
  };
  pool_.onReturn = [](SceneObject& object) {
    if (IPoolable* poolable = object.Get<IPoolable>()) poolable->OnReturnedToPool();
  };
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
  return pool_.Take(path, parent);
}
