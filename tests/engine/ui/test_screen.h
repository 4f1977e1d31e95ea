// An interface to test: a layer in design units on a screen of 1280 x 720, and a hand with a mouse
// and a keyboard. Frames are stepped one by one.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/core/log.h"
#include "engine/core/time.h"
#include "engine/render/window.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/template.h"
#include "engine/scene/template_maker.h"
#include "engine/ui/canvas.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "engine/ui/rect.h"

namespace engine {

class UiTest : public testing::Test {
 protected:
  UiTest() {
    Window::Resize(1280, 720);
    hook_ = Log::AddHook([this](const LogLine& line) {
      if (line.level != LogLevel::Info) faults.push_back(line.text);
    });
    SceneObject::Create("events")->Add<EventSystem>()->SetDragThreshold(5);
    layer = SceneObject::Create("layer");
    layer->Add<Canvas>();
    layer->Add<CanvasScaler>();
  }
  ~UiTest() override {
    SceneManager::Clear();
    Input::Reset();
    Time::Reset();
    Log::RemoveHook(hook_);
  }

  // Builds a template below the layer and lays it out.
  SceneObject& Make(std::string_view xml) {
    SceneObject* made = Template::Read(xml, "test")->Make(layer);
    MainLoop::RunFrame();
    return *made;
  }
  template <class T>
  T& Find(std::string_view name) {
    SceneObject* object = layer->FindChild(name, true);
    T* script = object ? object->Get<T>() : nullptr;
    if (!script) throw std::runtime_error("nothing of that kind is named " + std::string(name));
    return *script;
  }
  Rect& RectOf(std::string_view name) { return Find<Rect>(name); }
  Vec2 MiddleOf(std::string_view name) { return RectOf(name).WorldArea().Center(); }

  // ---- the hand: each call is a frame ----
  void Move(Vec2 to) { Give({.kind = InputEvent::Kind::PointerMove, .position = to}); }
  void Press(Vec2 at) { Give({.kind = InputEvent::Kind::PointerDown, .position = at}); }
  void Release(Vec2 at) { Give({.kind = InputEvent::Kind::PointerUp, .position = at}); }
  void Tap(std::string_view name) {
    Press(MiddleOf(name));
    Release(MiddleOf(name));
  }
  void Type(std::string text) { Give({.kind = InputEvent::Kind::Text, .text = std::move(text)}); }
  void PressKey(Key key, bool shift = false, bool control = false) {
    Give({.kind = InputEvent::Kind::KeyDown, .key = key, .shift = shift, .control = control});
    Give({.kind = InputEvent::Kind::KeyUp, .key = key});
  }
  void Give(InputEvent event) {
    Window::Inject(std::move(event));
    MainLoop::RunFrame();
  }

  SceneObject* layer;
  std::vector<std::string> faults;  // what was logged as wrong

 private:
  int hook_;
};

// For the toolkit itself: its elements without what higher rooms add to them.
class ToolkitTest : public UiTest {
 protected:
  ~ToolkitTest() override { TemplateRules::All().extensions = extensions_; }

 private:
  decltype(TemplateRules::extensions) extensions_ =
      std::exchange(TemplateRules::All().extensions, {});
};

}  // namespace engine
