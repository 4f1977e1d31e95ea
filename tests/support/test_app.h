// The running application for a test: the systems and tables that the test names, on folders of its
// own, so that nothing of one test is left for the next.
//
//   TestApp app({.tables = {{"thing", R"({"10": {"name": "7001"}})"}}});
//   TestApp app({.systems = "AssetSystem ConfigSystem UISystem", .shipped = true});
#pragma once

#include <map>
#include <string>

#include "engine/platform/files.h"
#include "engine/scene/scene_object.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "tests/support/temp_folder.h"

class TestApp {
 public:
  using Tables = std::map<std::string, std::string>;  // JSON texts by the tables' names

  struct Setup {
    std::string systems = "AssetSystem ConfigSystem";  // in the order in which they are prepared
    Tables tables;
    bool shipped = false;  // with all that the program ships; `tables` replace those of their names
    bool encoded = false;  // the tables are compressed and enciphered
    std::string scene;     // opens when all are prepared
    bool starts = true;
  };

  TestApp() : TestApp(Setup{}) {}
  explicit TestApp(const Setup& setup);
  ~TestApp();
  TestApp(const TestApp&) = delete;
  TestApp& operator=(const TestApp&) = delete;

  // For an application that doesn't start by itself, because its systems are to be set up before:
  // app.Get<NetSystem>().port = 9000. False when a system can't be prepared.
  template <class T>
  T& Get() const {
    return *root_->Get<T>();
  }
  bool Start();

  // A file in the folder of what is shipped.
  std::string operator/(const std::string& file) const { return folder_ / file; }

 private:
  void WriteTables(const Setup& setup);

  const engine::Files::Folders before_;
  TempFolder folder_;
  Ref<engine::SceneObject> root_;
};
