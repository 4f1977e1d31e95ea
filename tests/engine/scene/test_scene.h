// An empty scene for each test, and a script that writes down what happens to it.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/core/log.h"
#include "engine/core/time.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/timed_calls.h"
#include "engine/scene/tween.h"

namespace engine {

// Being inline, it is one list shared by the test files that include this header.
inline std::vector<std::string> story;  // "name hook", in order

// A subclass that overrides a hook must call Teller's version to keep that line in the story.
class Teller : public Script {
 public:
  void Tell(const std::string& what) { story.push_back(Owner()->Name() + " " + what); }

 protected:
  void OnCreated() override { Tell("created"); }
  void OnEnabled() override { Tell("enabled"); }
  void OnStarted() override { Tell("started"); }
  void OnDisabled() override { Tell("disabled"); }
  void OnDestroyed() override { Tell("destroyed"); }
};

class SceneTest : public testing::Test {
 protected:
  SceneTest() {
    // The list outlives a test, and clearing the previous scene may have added lines to it.
    story.clear();
    hook_ = Log::AddHook([this](const LogLine& line) {
      if (line.level >= LogLevel::Error) errors.push_back(line.text);
    });
  }
  // The log hook goes last, so errors raised by the clean-up are still collected. It captures this
  // and mustn't outlive the fixture.
  ~SceneTest() override {
    SceneManager::Clear();
    Tween::Clear();
    TimedCalls::Clear();
    Time::Reset();
    Log::RemoveHook(hook_);
  }

  std::vector<std::string> errors;

 private:
  int hook_;
};

using Story = std::vector<std::string>;

}  // namespace engine
