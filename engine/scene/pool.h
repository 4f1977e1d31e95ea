// Scene objects that are used again instead of made anew, by the path of their template.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "engine/scene/scene_object.h"

namespace engine {

// An object's key is its name: one that is renamed goes back under its new name.
class ObjectPool {
 public:
  // Makes a fresh object for a key below the parent, or null.
  using Maker = std::function<SceneObject*(const std::string& key, SceneObject* parent)>;
  void Register(std::string key, Maker maker);
  void Register(std::string key, SceneObject& original);         // which is copied
  void SetDefault(Maker maker) { default_ = std::move(maker); }  // for keys without their own

  // The object that was given back first, activated; else a new one, which gets no onTake. Null
  // when nothing makes such objects.
  SceneObject* Take(std::string_view key, SceneObject* parent = nullptr);

  // Parks the object: inactive, its tweens ended.
  void Return(SceneObject* object);

  int IdleCount(std::string_view key) const;
  void Clear();  // destroys the parked objects

  std::function<void(SceneObject&)> onTake;
  std::function<void(SceneObject&)> onReturn;

 private:
  std::map<std::string, Maker, std::less<>> makers_;
  std::map<std::string, std::deque<Weak<SceneObject>>, std::less<>> idle_;
  Maker default_;
};

}  // namespace engine
