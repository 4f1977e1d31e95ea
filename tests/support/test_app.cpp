/*
 * Builds a folder that looks like an installed program, points the engine at it and starts the
 * application there. The constructor remembers the engine's folders, fills its own with links or
 * with the bare settings, writes the tables, makes the root object from a template and then,
 * unless told otherwise, calls Start. The destructor undoes this in turn and gives the former
 * folders back. Folders, settings and the event bus are shared by the whole process, so two of
 * these can't be in use side by side.
 */
#include "tests/support/test_app.h"

#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "engine/platform/preferences.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/resources.h"
#include "engine/scene/template.h"
#include "framework/assets/asset_system.h"
#include "framework/core/event_bus.h"
#include "framework/data/settings.h"
#include "framework/storage/data_system.h"
#include "tests/support/eventually.h"

using engine::Files;

namespace fs = std::filesystem;

namespace {

constexpr const char* kShipped = BINARY_DIR "/assets";

// A link to each thing in one folder, put into another.
void LinkAll(const fs::path& from, const fs::path& to) {
  // Made absolute, since a relative target would be looked up from the folder of the link.
  for (const auto& entry : fs::directory_iterator(fs::absolute(from))) {
    fs::create_symlink(entry.path(), to / entry.path().filename());
  }
}

}  // namespace

TestApp::TestApp(const Setup& setup)
    : before_{Files::DataFolder(), Files::ShippedFolder(), Files::PersistentFolder(),
              Files::CacheFolder()} {
  // Closed before the folders change, so that preferences opened under the old folder aren't
  // carried over.
  engine::Preferences::CloseShared();
  const std::string saves = folder_ / "saves/";
  Files::SetFolders({.shipped = folder_.Path(), .persistent = saves, .cache = saves + "cache/"});
  if (setup.shipped) {
    LinkAll(kShipped, folder_.Path());
    // Takes away the link to the shipped folder, so that a real one can stand here. Through the
    // link, the tables written below would land in the shipped ones.
    fs::remove(folder_ / "Config");
  } else {
    fs::copy_file(SOURCE_DIR "/assets/settings.json", folder_ / "settings.json");
  }
  Settings::SetFile(folder_ / "settings.json");
  Files::MakeFolder(folder_ / "Config");
  WriteTables(setup);

  const std::string root = "<App script=\"" + setup.systems + "\"/>";
  // Made inactive: the flags below, and those a test sets through Get, have to be in place before
  // Start activates it.
  root_ = engine::Template::Read(root, "the application")->Make(nullptr, false);
  root_->Get<App>()->testOpenScene = setup.scene.empty();
  root_->Get<App>()->startSceneName = setup.scene;
  if (AssetSystem* assets = root_->Get<AssetSystem>()) assets->useFileCache = false;
  if (ConfigSystem* config = root_->Get<ConfigSystem>()) config->encoded = setup.encoded;
  if (setup.starts && !Start()) throw std::runtime_error("the application doesn't start");
}

void TestApp::WriteTables(const Setup& setup) {
  const Ref<JsonArray> names = Make<JsonArray>();
  if (setup.shipped) {
    LinkAll(fs::path(kShipped) / "Config", folder_ / "Config");
    const std::string index = folder_ / "Config/__index.json";
    const Ref<JsonObject> shipped = JsonParser::ParseAs(Files::ReadText(index));
    // Names that the test replaces are left out here, because the loop over its tables adds them
    // and they would be listed twice.
    for (const Value& name : shipped->Array("names")->items) {
      if (!setup.tables.contains(std::string(name.AsText()))) names->Add(name);
    }
    // Only the link goes; a new index is written at the end.
    Files::Delete(index);
  }
  const TableCodec codec("aes-256-cbc", Settings::Text("config.encodePwd"), setup.encoded);
  const auto write = [&](const std::string& name, const std::string& text) {
    const std::string path = folder_ / ("Config/" + name + ".json");
    // The path may be a link to a shipped table, and opening it for writing would overwrite that
    // table.
    Files::Delete(path);
    const engine::Bytes bytes = codec.EncodeFile(path, engine::AsBytes(text));
    std::ofstream(path, std::ios::binary) << engine::AsText(bytes);  // needn't survive a crash
  };
  for (const auto& [name, text] : setup.tables) {
    write(name, text);
    // Tables whose names begin with "__" or "en_" are written but not listed in the index.
    if (!name.starts_with("__") && !name.starts_with("en_")) names->Add(name);
  }
  // An index given by the test stands as it is, even if it leaves out tables that were written.
  if (setup.tables.contains("__index")) return;
  const Ref<JsonObject> index = Make<JsonObject>();
  index->SetItem("names", names);
  write("__index", index->ToText());
}

TestApp::~TestApp() {
  // The systems end first, and a frame runs while the folders and settings are still there. The
  // folders are restored last, and the temporary one is deleted after this body, as a member.
  App::Shutdown();
  engine::MainLoop::RunFrame(0);
  EventBus::Global().Clear();
  DataSystem::hooks = {};
  engine::Preferences::CloseShared();
  engine::Resources::ReleaseUnused();
  Settings::SetFile({});
  Files::SetFolders(before_);
}

bool TestApp::Start() {
  root_->SetActive(true);
  App::Launch(*root_);
  AppUtil::SetLanguage(LanguageCode::English);
  return Eventually([] {
           // A frame runs only while the outcome is open. Failure ends the waiting too, so a
           // broken start is told at once, and the last check tells it from success.
           if (!App::Started() && !App::StartFailed()) engine::MainLoop::RunFrame(0);
           return App::Started() || App::StartFailed();
         }) &&
         App::Started();
}
