// Shows either the developer's or the published layout of a scene.
#pragma once

#include <vector>

#include "framework/core/base_script.h"

class PublishCtrl : public BaseScript {
 public:
  std::vector<Weak<engine::SceneObject>> debugShowObjects;
  std::vector<Weak<engine::SceneObject>> publishShowObjects;

  // Switched off, it leaves the scene as it was built.
  void Init() override;
};
