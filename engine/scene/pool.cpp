/*
 * Keeps parked scene objects in one queue per name and hands them out again, calling a maker when
 * a queue holds no living one. Take names a new object after its key and Return files an object
 * under its current name, so both meet at the same queue. The queues hold weak references: a
 * parked object may be destroyed elsewhere, and Take and IdleCount then pass over it.
 */
#include "engine/scene/pool.h"

#include "engine/scene/tween.h"

namespace engine {

void ObjectPool::Register(std::string key, Maker maker) {
  makers_[std::move(key)] = std::move(maker);
}

void ObjectPool::Register(std::string key, SceneObject& original) {
  Register(std::move(key),
           [original = Weak<SceneObject>(&original)](const std::string&, SceneObject* parent)
               -> SceneObject* { return original ? original->Copy(parent) : nullptr; });
}

SceneObject* ObjectPool::Take(std::string_view key, SceneObject* parent) {
  std::deque<Weak<SceneObject>>& idle = idle_[std::string(key)];
  while (!idle.empty()) {
    const Weak<SceneObject> object = idle.front();
    idle.pop_front();
    if (!object) continue;  // destroyed meanwhile, by a change of scene for example
    // Moved before it is activated, so that its scripts wake at the new place. Without a parent it
    // stays where it was parked.
    if (parent) object->SetParent(parent);
    object->SetActive(true);
    if (onTake) onTake(*object);
    return object;
  }
  const auto maker = makers_.find(key);
  const Maker& make = maker == makers_.end() ? default_ : maker->second;
  SceneObject* made = make ? make(std::string(key), parent) : nullptr;
  if (!made) return nullptr;
  made->SetName(std::string(key));
  made->SetActive(true);
  return made;
}

void ObjectPool::Return(SceneObject* object) {
  if (!object || !object->IsAlive()) return;
  std::deque<Weak<SceneObject>>& idle = idle_[object->Name()];
  if (std::find(idle.begin(), idle.end(), object) != idle.end()) return;  // two would get it
  object->SetActive(false);
  Tween::StopAll(*object);
  if (onReturn) onReturn(*object);
  // Looked up anew, because onReturn may have renamed the object or cleared the pool.
  idle_[object->Name()].push_back(object);
}

int ObjectPool::IdleCount(std::string_view key) const {
  const auto idle = idle_.find(key);
  if (idle == idle_.end()) return 0;
  return static_cast<int>(std::count_if(idle->second.begin(), idle->second.end(),
                                        [](const auto& object) { return bool(object); }));
}

void ObjectPool::Clear() {
  // The queues are taken out first: code that runs during Destroy may call Return, which would
  // change the map under this loop.
  for (const auto& [key, objects] : std::exchange(idle_, {})) {
    for (const Weak<SceneObject>& object : objects) {
      if (object) object->Destroy();
    }
  }
}

}  // namespace engine
