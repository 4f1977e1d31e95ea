// What floats over the figures of a map: names, numbers and bars. They follow their figure on the
// screen, and nearer ones lie on top.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/geometry.h"
#include "framework/core/base_script.h"

class Progressbar;
class TextCtrl;

// Stays where its target is on the screen.
class ScreenFollowWorld : public BaseScript {
 public:
  enum class FollowType { ScreenOverlay, ScreenCamera };  // in screen units, or the world's

  FollowType followType = FollowType::ScreenOverlay;
  Weak<engine::SceneObject> target;
  engine::Vec3 offset{0, 1, 0};
  engine::Vec3 lastPosition;

  void UpdateTarget();

 private:
  void AfterUpdateLogic() override { UpdateTarget(); }
};

class HudMgr : public BaseScript {
 public:
  static HudMgr* Current() { return current_; }  // the last one

  Weak<engine::SceneObject> hudPointTemplate, bloodBarTemplate;
  std::vector<Weak<engine::SceneObject>> textTemplates;  // by kind

  struct Layer {
    Weak<engine::SceneObject> root;
    std::vector<Weak<engine::SceneObject>> items;
    std::unordered_map<const engine::SceneObject*, Weak<engine::SceneObject>> byTarget;
  };
  // Bars lie in the first layer, texts in the second. One layer is added when the index is beyond
  // them.
  Layer& GetLayer(size_t index);
  size_t LayerCount() const { return layers_.size(); }
  void RemoveLayer(size_t index);
  void ClearLayer(size_t index);
  void ClearLayers();

  engine::SceneObject* GetTargetHud(engine::SceneObject& target, size_t layer);
  void RemoveTargetHuds(const engine::SceneObject& target);

  TextCtrl* AddText(engine::SceneObject& target, const std::string& text, size_t kind = 0);
  TextCtrl* AddNum(engine::SceneObject& target, int32_t value,
                   size_t kind = 0);  // pops up and fades
  Progressbar* AddBloodBar(engine::SceneObject& target);

  void Init() override;

 private:
  void AfterUpdateLogic() override;

  static inline Weak<HudMgr> current_;

  std::vector<Layer> layers_;
  Weak<engine::SceneObject> objsRoot_;
};

// Keeps a camera over its target.
class CameraFollow : public BaseScript {
 public:
  static CameraFollow* Current() { return current_; }

  Weak<engine::SceneObject> target;

  void Enter() override { current_ = this; }

 private:
  void AfterUpdateLogic() override;

  static inline Weak<CameraFollow> current_;
};
