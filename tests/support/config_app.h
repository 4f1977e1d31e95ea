// The application with nothing but its assets and configuration tables, which the test writes as
// JSON texts.
#pragma once

#include <fstream>
#include <map>
#include <string>

#include "engine/platform/files.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"
#include "framework/assets/asset_system.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "tests/support/temp_folder.h"

class ConfigApp {
 public:
  using Tables = std::map<std::string, std::string>;

  explicit ConfigApp(const Tables& tables, bool encoded = false) {
    engine::Files::SetFolders({.shipped = folder_.Path(), .persistent = folder_ / "saves/"});
    engine::Files::Write(folder_ / "settings.json", R"({"config.encodePwd":"moonlight"})");
    engine::Files::MakeFolder(folder_ / "Config");
    const TableCodec codec("aes-256-cbc", "moonlight", encoded);
    std::string names;
    const auto write = [&](const std::string& name, const std::string& text) {
      const std::string path = folder_ / ("Config/" + name + ".json");
      const engine::Bytes bytes = codec.EncodeFile(path, engine::AsBytes(text));
      std::ofstream(path, std::ios::binary) << engine::AsText(bytes);  // needn't survive a crash
    };
    for (const auto& [name, text] : tables) {
      write(name, text);
      if (!name.starts_with("__") && !name.starts_with("en_")) {
        names += (names.empty() ? "\"" : ",\"") + name + "\"";
      }
    }
    if (!tables.contains("__index")) write("__index", "{\"names\":[" + names + "]}");

    engine::SceneObject* root = engine::SceneObject::Create("App", nullptr, false);
    root->Add<App>()->testOpenScene = true;
    root->Add<AssetSystem>()->useFileCache = false;
    root->Add<ConfigSystem>()->encoded = encoded;
    root->SetActive(true);
    App::Launch(*root);
    AppUtil::SetLanguage(LanguageCode::English);
  }
  ~ConfigApp() {
    App::Shutdown();
    engine::MainLoop::RunFrame();
    engine::Files::SetFolders(before_);
  }

  ConfigSystem* operator->() const { return App::Config(); }
  std::string operator/(const std::string& file) const { return folder_ / file; }

 private:
  const engine::Files::Folders before_{engine::Files::DataFolder(), engine::Files::ShippedFolder(),
                                       engine::Files::PersistentFolder(),
                                       engine::Files::CacheFolder()};
  TempFolder folder_;
};
