// The application with the systems that talk to other companies' services, whose stand-ins the test
// tells what to do.
#pragma once

#include <string>
#include <vector>

#include "engine/core/convert.h"
#include "engine/platform/vendor.h"
#include "framework/core/app_util.h"
#include "framework/storage/data_system.h"
#include "platform/plugin_system.h"
#include "platform/sdk_system.h"
#include "tests/engine/scene/test_scene.h"
#include "tests/support/test_app.h"

// Tests prepare the simulated vendors first and then call Launch(), because the application is
// built without being started.
class PlatformTest : public engine::SceneTest {
 protected:
  PlatformTest() {
    hook_ = Log::AddHook([this](const engine::LogLine& line) { log.push_back(line.text); });
  }
  // Hook and vendors are reached through static calls and would otherwise outlast the test.
  ~PlatformTest() override {
    Log::RemoveHook(hook_);
    engine::Vendors::Reset();
  }

  void Launch() {
    app_.Get<DataSystem>().AdsEnabled = true;
    // A failed ASSERT leaves only Launch(), so the calling test still goes on.
    ASSERT_TRUE(app_.Start());
    engine::MainLoop::RunFrames(5, 0);
  }

  void Listen(std::initializer_list<std::string> names) {
    for (const std::string& name : names) {
      // The name is copied, as the list ends before the events come. An event is noted as its name
      // and arguments with spaces between, such as "ads_closed 2".
      AppUtil::OnEvent(name, [this, name](const Args& args) {
        std::string event = name;
        for (const Value& arg : args) event += " " + engine::ToText(arg);
        events.push_back(event);
      });
    }
  }
  static void Pass(double seconds) {
    constexpr double step = 0.25;
    // Quarters are exact in binary, so no error adds up: 1.5 seconds are six frames. Other values
    // are rounded up, 0.3 to two frames.
    for (; seconds > 0; seconds -= step) engine::MainLoop::RunFrame(step);
  }

  std::vector<std::string> events, log;

 private:
  TestApp app_{{.systems = "PluginSystem SDKSystem DataSystem", .starts = false}};
  int hook_;
};
