// The shell of a game that is started, paused, lost and started again: its parameter, its score,
// and the scene objects that it makes from templates.
#pragma once

#include <string>
#include <vector>

#include "framework/assets/template_pool.h"
#include "framework/core/base_script.h"

class GameBase : public BaseScript {
 public:
  static GameBase* Running() { return running_.get(); }
  static bool GameStarted() { return running_ && running_->Started(); }

  // ---- settings, from the scene ----
  std::vector<Weak<engine::SceneObject>> templates;
  std::string templateDir = "res://game/";
  std::vector<Weak<engine::SceneObject>> positions;
  Weak<engine::SceneObject> objs;  // holds the pooled entities
  bool pauseWhenAppPaused = true;
  std::string bgmId;

  // ---- a game's life ----
  void InitGame();
  void StartGame();
  void StopGame();
  void RestartGame();
  void ResetGame();
  void PauseGame(bool paused);
  void GameOver(const std::string& reason);  // the game stops a frame later; once
  void RemoveGame();

  // Level and mode of the next start: "3;1".
  void SetStartParam(const std::string& id, const std::string& mode);
  const std::string& Id() const { return id_; }
  const std::string& Mode() const { return mode_; }
  const std::string& Result() const { return result_; }  // of the last game
  void SetResult(std::string result) { result_ = std::move(result); }
  bool Started() const { return started_; }
  bool Over() const { return !started_; }  // also before the first game
  // The game is over, but stops only at the end of this frame.
  bool Ending() const { return ending_; }
  bool Paused() const { return paused_; }

  // ---- the score; each mode keeps its highest ----
  int64_t Score() const { return score_; }
  void SetCurScore(int64_t score);
  void AddCurScore(int32_t points);
  static int64_t GetScore(const std::string& mode);
  static void SetScore(int64_t score, const std::string& mode);

  // ---- entities ----
  engine::SceneObject* CreateEntity(std::string_view name);
  void DestroyEntity(engine::SceneObject* entity);
  void AddEntity(engine::SceneObject* entity);
  void RemoveEntity(engine::SceneObject* entity);
  engine::SceneObject* GetEntity(std::string_view name) const;
  void ClearEntities();
  engine::SceneObject* GetPosition(std::string_view name) const;
  engine::SceneObject* GetPosition(size_t index) const;
  void PlayBgm();

  void Init() override;
  void Remove() override;

 protected:
  virtual void OnGameInit() {}
  virtual void OnGameStart();
  virtual void OnGameOver(const std::string& reason);
  virtual void OnGameStop() {}
  virtual void OnGameReset();
  virtual void OnGamePause();
  virtual void OnGameResume();
  virtual void OnGameRemove() {}
  virtual engine::SceneObject* CreateLevel(const std::string& name);
  virtual void SetupTemplates();
  void OnPaused(bool paused) override;
  void SetMode(const std::string& mode);  // of a loaded game, and of the next start

 private:
  Task<> StopAfterFrame();

  static inline Weak<GameBase> running_;

  std::string startParam_, id_, mode_, result_;
  int64_t score_ = 0;
  bool inited_ = false, started_ = false, paused_ = false, ending_ = false;
  TemplatePool pool_;
  std::vector<Weak<engine::SceneObject>> entities_;
};
