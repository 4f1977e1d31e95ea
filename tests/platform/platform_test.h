// The application with the systems that talk to other companies' services, whose stand-ins the test
// tells what to do.
#pragma once

#include <string>
#include <vector>

#include "engine/core/convert.h"
#include "engine/platform/vendor.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/storage/data_system.h"
#include "platform/plugin_system.h"
#include "platform/sdk_system.h"
#include "tests/engine/scene/test_scene.h"

class PlatformTest : public engine::SceneTest {
 protected:
  PlatformTest() {
    engine::Vendors::Reset();
    hook_ = Log::AddHook([this](const engine::LogLine& line) { log.push_back(line.text); });
  }
  ~PlatformTest() override {
    Log::RemoveHook(hook_);
    App::Shutdown();
    EventBus::Global().Clear();
    engine::Vendors::Reset();
  }

  void Launch() {
    engine::SceneObject* root = engine::SceneObject::Create("root", nullptr, false);
    root->Add<App>()->testOpenScene = true;
    root->Add<PluginSystem>();
    root->Add<SDKSystem>();
    root->Add<DataSystem>()->AdsEnabled = true;
    root->SetActive(true);
    App::Launch(*root);
    engine::MainLoop::RunFrames(5, 0);
    ASSERT_TRUE(App::Started());
  }

  void Listen(std::initializer_list<std::string> names) {
    for (const std::string& name : names) {
      AppUtil::OnEvent(name, [this, name](const Args& args) {
        std::string event = name;
        for (const Value& arg : args) event += " " + engine::ToText(arg);
        events.push_back(event);
      });
    }
  }
  static void Pass(double seconds) {
    constexpr double step = 0.25;
    for (; seconds > 0; seconds -= step) engine::MainLoop::RunFrame(step);
  }

  std::vector<std::string> events, log;

 private:
  int hook_;
};
