// TestApp with nothing but tables, for tests that are older than it.
#pragma once

#include "engine/platform/files.h"
#include "engine/scene/main_loop.h"
#include "tests/support/test_app.h"

class ConfigApp : public TestApp {
 public:
  explicit ConfigApp(const Tables& tables) : TestApp({.tables = tables}) {}
  ConfigSystem* operator->() const { return App::Config(); }
};
