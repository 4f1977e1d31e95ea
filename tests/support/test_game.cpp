/*
 * Runs the real game on a nearly empty world and lets a test fill it, answer for the player and
 * pass time. The application starts first, then the screen hooks are set, the random numbers are
 * made repeatable and the game begins. What the game asks is kept in two queues, which Answer
 * empties; PlayRound does so by itself after each frame. The Add methods write a row into the
 * loaded tables and then fetch the object made from it.
 */
#include "tests/support/test_game.h"

#include <stdexcept>

#include "engine/core/random.h"
#include "engine/scene/main_loop.h"
#include "game/battle/battle_system.h"
#include "game/core/game_system.h"

namespace {

// Nobody lives in it but the player.
TestApp::Tables SmallWorld(const TestApp::Tables& given) {
  TestApp::Tables tables = given;
  // emplace leaves a table alone that is already there, so what the test gives wins over the empty
  // one.
  for (const char* name : {"place", "force", "place_path", "relation", "event", "task"}) {
    tables.emplace(name, "{}");
  }
  // The player, and the two from whom others are copied.
  tables.emplace("role",
                 R"({"99998":{"id":99998,"level":1,"sex":0,"age":18,"life":80,"cmd":"55",)"
                 R"("force":"55","wisdom":"55","politics":"55","speed":55,"hit":95,"love":3},)"
                 R"("99995":{"id":99995,"place":-1,"level":1},"99996":{"id":99996,"level":1}})");
  tables.emplace("en_worlddist", R"({"l":{},"p":{}})");
  return tables;
}

}  // namespace

TestGame::TestGame(const TestApp::Tables& tables)
    : app_({.systems = "AssetSystem ConfigSystem DataSystem",
            .tables = SmallWorld(tables),
            .shipped = true}) {
  Screen::hooks = {
      .tip = [this](const std::string& text) { tips.push_back(text); },
      .ask = [this](const Screen::Question& question) { questions.push_back(question); },
      .choose = [this](const Screen::Choice& choice) { choices.push_back(choice); },
      .show = [](const std::string&, const Args&) {},
      .hide = [](const std::string&) {}};
  // Fixed before the first round, so that each test meets the same chances from the start.
  engine::Random::Repeat(1);
  Start();
}

TestGame::~TestGame() {
  // The game may be gone already, and the weak pointer is then empty. The hooks are cleared after
  // it, since they write into this object.
  if (game_) game_->Owner()->Destroy();
  Screen::hooks = {};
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
  // An id among the columns is kept, although the row still stands under the id given.
  if (!row->ContainsKey("id")) row->SetItem("id", id);
  App::Config()->GetJson(table)->SetItem(id, row);
}

Role& TestGame::AddRole(const std::string& columns) {
  const std::string id = std::to_string(++lastRole_);
  AddRow("role", id, columns);
  const Ref<JsonObject> row = App::Config()->GetJson("role", id);
  // Set before Role::Get, which is the first to ask for this row.
  if (!row->ContainsKey("age")) row->SetItem("age", 30);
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
  // Written after the columns, so a leader named in them is replaced by the given one.
  App::Config()->GetJson("force", id)->SetItem("leader", leader.tid);
  return Force::Get(id);
}

// ---- time ----

void TestGame::Reload(bool save) {
  if (save) game_->Save(0, true);
  // The old game is destroyed and a frame passes before the new one is made, so the two don't live
  // at once.
  game_->Owner()->Destroy();
  Frames(1);
  Start();
  // Without this, a failed load would go on as a new game, and the test would check the wrong one.
  if (save && !game_->Loaded()) throw std::runtime_error("the game can't be loaded");
}

void TestGame::PlayRound(const std::string& placeId) {
  game_->NextRoundAsync(placeId);
  while (game_->IsInRound()) {
    // An answer may raise the next question, so the inner loop goes on until both queues are
    // empty. A battle that is open is closed, or the round might wait for it.
    Frames(1);
    while (!questions.empty() || !choices.empty()) Answer();
    if (Battles().FindCurrent()) Battles().Close();
  }
}

void TestGame::Frames(int count) { engine::MainLoop::RunFrames(count); }

// Choices come before questions, whichever was asked first. For a question the option must be 0
// for yes, 1 for no or 2 for the third answer; for a choice it is handed on as it is.
void TestGame::Answer(int32_t option) {
  if (!choices.empty()) {
    // Copied before it is taken off the queue, since pop_front destroys it, and called last, since
    // the callback may add to the queues.
    const Screen::Choice choice = choices.front();
    choices.pop_front();
    return choice.onChosen(option);
  }
  // With nothing asked, at() throws, so a test that expects a question fails here.
  const Screen::Question question = questions.at(0);
  questions.pop_front();
  const VoidCallback* answers[] = {&question.onYes, &question.onNo, &question.onOther};
  (*answers[option])();
}
