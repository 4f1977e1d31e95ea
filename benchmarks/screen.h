// A screen to measure on: the renderer that players see, without a window.
#pragma once

#include <string>

#include "engine/render/window.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"

// A layer that fills the screen, for as long as the measurement takes.
class Screen {
 public:
  Screen() {
    engine::Window::Open({.offscreen = true});
    layer_ = engine::SceneObject::Create("layer");
    layer_->Add<engine::Canvas>();
    layer_->Add<engine::CanvasScaler>();
  }
  ~Screen() {
    engine::SceneManager::Clear();
    engine::Window::Close();
  }
  engine::SceneObject& Make(const std::string& xml) {
    engine::SceneObject* made = engine::Template::Read(xml, "benchmark")->Make(layer_);
    engine::MainLoop::RunFrames(3);
    return *made;
  }

 private:
  engine::SceneObject* layer_;
};
