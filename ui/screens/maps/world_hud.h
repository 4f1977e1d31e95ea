// What floats over the figures of a map: names, numbers and bars. Each follows its figure on the
// screen, and those of nearer figures lie on top.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "framework/core/base_script.h"

class Progressbar;
class TextCtrl;

class HudMgr : public BaseScript {
 public:
  static HudMgr* Current() { return current_; }  // the last one

  Weak<engine::SceneObject> hudPointTemplate, bloodBarTemplate;
  std::vector<Weak<engine::SceneObject>> textTemplates;  // 0 plain, 1 of an enemy, or strong

  // Names and numbers. A strong number is twice as large; all fade away by themselves.
  TextCtrl* AddText(engine::SceneObject& target, const std::string& text, size_t kind = 0);
  TextCtrl* AddNum(engine::SceneObject& target, int32_t value, size_t kind = 0);
  Progressbar* AddBloodBar(engine::SceneObject& target);

  void RemoveTargetHuds(const engine::SceneObject& target);
  void ClearHudLayers();

  void Init() override;

 private:
  static constexpr size_t kBars = 0, kTexts = 1;  // the layers, from below

  struct Layer {
    Weak<engine::SceneObject> root;
    std::unordered_map<const engine::SceneObject*, Weak<engine::SceneObject>> points;
  };
  engine::SceneObject* PointOf(engine::SceneObject& target, size_t layer);
  engine::SceneObject* AddCopy(engine::SceneObject& target, size_t layer,
                               const Weak<engine::SceneObject>& original);
  void AfterUpdateLogic() override;

  static inline Weak<HudMgr> current_;

  Layer layers_[2];
};
