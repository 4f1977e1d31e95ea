// What a scene for developers has on it: the window that it names, and the console, where the
// scripts under test report.
#include <string>

#include "engine/core/register.h"
#include "framework/core/app.h"
#include "ui/framework/windows/ui_debug.h"
#include "ui/framework/windows/ui_system.h"

namespace {

class TestScene : public BaseScript {
 public:
  std::string window;
  bool console = false;

  void Init() override {  // before the scripts below it say anything
    BaseScript::Init();
    if (console) UIDebug::ShowDebug(true);
  }
  void Active() override {
    if (!window.empty()) App::UI()->Show(window);
  }
  void Remove() override {
    BaseScript::Remove();
    if (console && !App::Stopped()) UIDebug::ShowDebug(false);
  }
};

const auto type = engine::Register<TestScene, BaseScript>("TestScene")
                      .Fields<&TestScene::window, &TestScene::console>();

}  // namespace
