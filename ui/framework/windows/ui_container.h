// One layer of windows: a canvas, drawn in the order of its level.
#pragma once

#include <string>

#include "engine/ui/canvas.h"
#include "framework/core/base_script.h"
#include "ui/framework/windows/ui_layer.h"

class UIContainer : public BaseScript {
 public:
  static constexpr int levelSpan = 1000;  // sorting orders from one level to the next

  engine::RenderMode renderMode = engine::RenderMode::Camera;
  Weak<engine::Camera> renderCamera;  // none: the main one
  bool dontDestroy = false;           // survives changes of the scene

  int Level() const;
  void SetLevel(int level);
  engine::Canvas* Canvas() const;
  engine::RenderMode RenderMode() const { return renderMode; }
  void SetRenderMode(engine::RenderMode mode);
  std::string Layer() const;
  void SetLayer(std::string name);
  bool NeedCamera() const { return renderMode != engine::RenderMode::Overlay; }

  void HideAll();
  UIWindow* GetTopWindow() const;
  void Clear();  // destroys everything in it
  void InitResolution();

  void Init() override;
  void Active() override;
  void Remove() override;

  // The level of the container that is being made now.
  static inline int currentContainerLevel = 0;

 private:
  void UpdateLogic() override;

  bool resolutionInited_ = false;
};
