#include "tests/support/test_game.h"

#include <filesystem>

#include "engine/core/random.h"
#include "game/core/game_system.h"
#include "game/core/systems.h"

namespace {

const std::string kConfig = std::string(SOURCE_DIR) + "/assets/Config/";

// Read once: most tests want nearly all of them.
const ConfigApp::Tables& ShippedTables() {
  static const ConfigApp::Tables shipped = [] {
    ConfigApp::Tables tables;
    for (const auto& entry : std::filesystem::directory_iterator(kConfig)) {
      const std::string name = entry.path().stem();
      if (entry.path().extension() != ".json" || name.starts_with("__")) continue;
      tables[name] = engine::Files::ReadText(entry.path());
    }
    return tables;
  }();
  return shipped;
}

ConfigApp::Tables SmallWorld(const ConfigApp::Tables& given) {
  ConfigApp::Tables tables = ShippedTables();
  for (const char* name : {"place", "force", "place_path", "relation", "event", "task"}) {
    tables[name] = "{}";
  }
  tables["role"] = R"({"99998":{"id":99998,"level":1,"sex":0,"age":16,"life":80,"cmd":"55",)"
                   R"("force":"55","wisdom":"55","politics":"55","speed":55,"hit":95,"love":3}})";
  tables["en_worlddist"] = R"({"l":{},"p":{}})";
  for (const auto& [name, text] : given) tables[name] = text;
  return tables;
}

}  // namespace

TestGame::TestGame(const ConfigApp::Tables& tables) : app_(SmallWorld(tables)) {
  engine::Random::Game().Seed(1);
  game_ = engine::SceneObject::Create("game")->Add<GameSmall>();
  game_->InitGame();
  for (const auto& system : game_->Systems()) system->Start();
}

TestGame::~TestGame() {
  if (game_) game_->Owner()->Destroy();
}

Role& TestGame::Player() { return Role::Get(kPlayerId); }

void TestGame::AddRow(const std::string& table, const std::string& id, const std::string& columns) {
  const Ref<JsonObject> row = JsonParser::ParseAs<JsonObject>(columns);
  if (!row->ContainsKey("id")) row->SetItem("id", id);
  app_->GetJson(table)->SetItem(id, row);
}

Role& TestGame::AddRole(const std::string& columns) {
  const std::string id = std::to_string(++lastRole_);
  AddRow("role", id, columns);
  return Role::Get(id);
}

Place& TestGame::AddPlace(const std::string& columns) {
  const std::string id = std::to_string(++lastPlace_);
  AddRow("place", id, columns);
  return Place::Get(id);
}

Force& TestGame::AddForce(Role& leader, const std::string& columns) {
  const std::string id = std::to_string(++lastForce_);
  AddRow("force", id, columns);
  app_->GetJson("force", id)->SetItem("leader", leader.tid);
  return Force::Get(id);
}
