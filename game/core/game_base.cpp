/*
 * Runs a game from its first start to its end, with hooks where a subclass adds its own part and
 * events for other code. The flags decide what a call does: the first start initialises, later
 * ones reset, and stopping does nothing unless a game has started. Entities come by name from a
 * pool of templates; those added to the list can be found again and go back to the pool at a
 * reset.
 */
#include "game/core/game_base.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/time.h"
#include "engine/scene/scene_object.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/sound/sound_system.h"
#include "framework/storage/base_data_system.h"
#include "game/core/screen.h"

// ---- the script's life ----

void GameBase::Init() {
  BaseScript::Init();
  running_ = this;
  SetupTemplates();
  const engine::SceneObject* places = CommonUtil::GetChild(objs.get(), "pos");
  // Comes after SetupTemplates, which may be what finds objs; positions set in the scene win over
  // the children of "pos".
  if (positions.empty() && places) {
    for (engine::SceneObject* place : places->Children()) positions.push_back(place);
  }
}

void GameBase::Remove() {
  BaseScript::Remove();
  if (App::Stopped()) return;
  StopGame();
  RemoveGame();
}

void GameBase::OnPaused(bool paused) {
  // Sends an event but does not call PauseGame itself; coming back sends nothing.
  if (paused && pauseWhenAppPaused && GameStarted()) EMIT("game_pause");
}

// ---- a game's life ----

void GameBase::InitGame() {
  if (inited_) return;
  OnGameInit();
  // Set after the hook, so an OnGameInit that throws is tried again at the next start.
  inited_ = true;
}

void GameBase::StartGame() {
  if (started_) return;
  if (inited_) {
    ResetGame();
  } else {
    InitGame();
  }
  // Must be read before OnGameStart, which creates the level named by id_. A parameter without a
  // mode, such as "3", gives mode "0".
  const std::vector<std::string> parts = engine::text::Split(startParam_, ';');
  id_ = parts.empty() ? "0" : parts[0];
  mode_ = parts.size() < 2 ? "0" : parts[1];
  started_ = true;
  OnGameStart();
  PlayBgm();
  EMIT("game_start");
}

void GameBase::StopGame() {
  if (!started_) return;
  OnGameStop();
  if (App::Sound()) App::Sound()->StopMusic();
  // Clearing ending_ also tells a waiting StopAfterFrame that nothing is left to stop. OnGameStop
  // still sees the game as started, listeners of "game_stop" do not.
  started_ = ending_ = false;
  EMIT("game_stop");
}

void GameBase::RestartGame() {
  StopGame();
  StartGame();
}

void GameBase::ResetGame() {
  OnGameReset();
  EMIT("game_reset");
}

void GameBase::PauseGame(bool paused) {
  if (paused == paused_) return;
  if (paused) {
    OnGamePause();
  } else {
    OnGameResume();
  }
  paused_ = paused;
}

void GameBase::GameOver(const std::string& reason) {
  if (!started_ || ending_) return;
  // Set before the hook and the event, so a second GameOver from either is ignored and the first
  // reason stays.
  ending_ = true;
  result_ = reason;
  OnGameOver(reason);
  EMIT("game_over", {reason});
  StartTask(StopAfterFrame());
}

Task<> GameBase::StopAfterFrame() {
  co_await EndOfFrame();
  if (ending_) StopGame();  // else the next one has begun already
}

void GameBase::RemoveGame() {
  if (!inited_) return;
  OnGameRemove();
  // The next StartGame then runs OnGameInit again rather than a reset.
  inited_ = false;
}

void GameBase::SetStartParam(const std::string& id, const std::string& mode) {
  startParam_ = id + ";" + mode;
}

void GameBase::SetMode(const std::string& mode) {
  SetStartParam(id_, mode);
  mode_ = mode;
}

void GameBase::OnGameStart() {
  Log::Info(AppUtil::Format("game start: mode {0}, id {1}", {mode_, id_}));
  CreateLevel(id_);
}

void GameBase::OnGameOver(const std::string&) { Screen::Show("UIResult", {result_}); }

void GameBase::OnGameReset() {
  ClearEntities();
  SetCurScore(0);
}

void GameBase::OnGamePause() {
  engine::Time::SetScale(0);
  if (App::Sound()) App::Sound()->Pause();
}

void GameBase::OnGameResume() {
  engine::Time::SetScale(1);
  if (App::Sound()) App::Sound()->Resume();
}

void GameBase::PlayBgm() {
  if (!bgmId.empty() && App::Sound()) App::Sound()->PlayMusic(bgmId, "bgm");
}

// ---- the score ----

void GameBase::SetCurScore(int64_t score) {
  score_ = score;
  EMIT("game_score_set", {score});
}

void GameBase::AddCurScore(int32_t points) {
  // From 90, adding 10 sends this event while Score() is still 90, then the set event with 100.
  EMIT("game_score_add", {points});
  SetCurScore(engine::AddSaturated(score_, points));
}

int64_t GameBase::GetScore(const std::string& mode) { return BaseDataSystem::GetScore(mode); }
void GameBase::SetScore(int64_t score, const std::string& mode) {
  BaseDataSystem::SetScore(score, mode);
}

// ---- entities ----

void GameBase::SetupTemplates() {
  pool_.prefix = templateDir;
  if (templates.empty()) {
    for (engine::SceneObject* child : CommonUtil::Children(Owner()->FindChild("templates"))) {
      templates.push_back(child);
    }
  }
  for (const auto& original : templates) {
    if (original) pool_.RegisterTemplate(original->Name(), original.get());
  }
  if (!objs) objs = Owner()->FindChild("obj");
  if (!objs) return;
  objs->SetActive(false);
  pool_.root = objs;
}

engine::SceneObject* GameBase::CreateLevel(const std::string& name) { return CreateEntity(name); }
// The entity is not listed yet: without AddEntity, GetEntity and ClearEntities pass it by.
engine::SceneObject* GameBase::CreateEntity(std::string_view name) { return pool_.Take(name); }
void GameBase::DestroyEntity(engine::SceneObject* entity) { pool_.Return(entity); }

void GameBase::AddEntity(engine::SceneObject* entity) {
  if (std::ranges::count(entities_, Weak(entity)) == 0) entities_.push_back(entity);
}

void GameBase::RemoveEntity(engine::SceneObject* entity) {
  // Destroys a listed entity, while ClearEntities gives it back to the pool; one that isn't listed
  // is left alone.
  if (std::erase(entities_, entity) > 0 && entity) entity->Destroy();
}

engine::SceneObject* GameBase::GetEntity(std::string_view name) const {
  for (const auto& entity : entities_) {
    if (entity && entity->Name() == name) return entity.get();
  }
  return nullptr;
}

void GameBase::ClearEntities() {
  // The list is emptied before the loop, so a change to entities_ while one is returned can't
  // upset it.
  for (const auto& entity : std::exchange(entities_, {})) {
    if (entity) DestroyEntity(entity.get());
  }
}

engine::SceneObject* GameBase::GetPosition(std::string_view name) const {
  for (const auto& position : positions) {
    if (position && position->Name() == name) return position.get();
  }
  return nullptr;
}

engine::SceneObject* GameBase::GetPosition(size_t index) const {
  return index < positions.size() ? positions[index].get() : nullptr;
}
