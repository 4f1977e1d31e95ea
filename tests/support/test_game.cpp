#include "tests/support/test_game.h"

#include <filesystem>
#include <stdexcept>

#include "engine/platform/preferences.h"
#include "framework/core/settings.h"
#include "framework/storage/data_system.h"
#include "game/core/game_system.h"

namespace {

// They are changed by no test, but for the few that each test writes itself.
ConfigApp::Tables SmallWorld(const ConfigApp::Tables& given) {
  ConfigApp::Tables tables = TestGame::ShippedTables();
  for (const char* name : {"place", "force", "place_path", "relation", "event", "task"}) {
    tables[name] = "{}";
  }
  // The player, and the two from whom others are copied.
  tables["role"] = R"({"99998":{"id":99998,"level":1,"sex":0,"age":16,"life":80,"cmd":"55",)"
                   R"("force":"55","wisdom":"55","politics":"55","speed":55,"hit":95,"love":3},)"
                   R"("99995":{"id":99995,"place":-1,"level":1},"99996":{"id":99996,"level":1}})";
  tables["en_worlddist"] = R"({"l":{},"p":{}})";
  for (const auto& [name, text] : given) tables[name] = text;
  return tables;
}

}  // namespace

const ConfigApp::Tables& TestGame::ShippedTables() {
  static const ConfigApp::Tables shipped = [] {
    ConfigApp::Tables tables;
    const std::string folder = std::string(SOURCE_DIR) + "/assets/Config/";
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
      const std::string name = entry.path().stem();
      if (entry.path().extension() != ".json") continue;
      tables[name] = engine::Files::ReadText(entry.path());
    }
    return tables;
  }();
  return shipped;
}

TestGame::TestGame(const ConfigApp::Tables& tables) : app_(SmallWorld(tables)) {
  engine::Preferences::CloseShared();  // of another test
  Screen::hooks = {
      .tip = [this](const std::string& text) { tips.push_back(text); },
      .ask = [this](const Screen::Question& question) { questions.push_back(question); },
      .choose = [this](const Screen::Choice& choice) { choices.push_back(choice); },
      .show = [](const std::string&, const Args&) {},
      .hide = [](const std::string&) {}};
  GameSmall::firstSeed = 1;
  Settings::SetFile(std::string(SOURCE_DIR) + "/assets/settings.json");
  App::Instance()->AddSystem<DataSystem>();
  Start();
}

TestGame::~TestGame() {
  if (game_) game_->Owner()->Destroy();
  Screen::hooks = {};
  Settings::SetFile({});
  engine::Preferences::CloseShared();
}

void TestGame::Start() {
  game_ = engine::SceneObject::Create("game")->Add<GameSmall>();
  game_->StartGame();
  while (game_->IsInRound()) Frames(1);
}

Role& TestGame::Player() { return Role::Get(kPlayerId); }

// ---- furnishing the world ----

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

// ---- time ----

void TestGame::Reload(bool save) {
  if (save) game_->Save(0, true);
  game_->Owner()->Destroy();
  Frames(1);
  Start();
  if (save && !game_->Loaded()) throw std::runtime_error("the game can't be loaded");
}

void TestGame::PlayRound(const std::string& placeId) {
  game_->NextRoundAsync(placeId);
  while (game_->IsInRound()) {
    Frames(1);
    while (!questions.empty() || !choices.empty()) Answer();
  }
}

void TestGame::Frames(int count) { engine::MainLoop::RunFrames(count); }

void TestGame::Answer(int32_t option) {
  if (!choices.empty()) {
    const Screen::Choice choice = choices.front();
    choices.pop_front();
    return choice.onChosen(option);
  }
  const Screen::Question question = questions.at(0);
  questions.pop_front();
  option == 0 ? question.onYes() : question.onNo();
}
