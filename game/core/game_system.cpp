/*
 * Keeps the list that Find searches, which a system joins in Init and leaves in Remove, and gives
 * the saved fields their beginnings both at Init and at Stop.
 */
#include "game/core/game_system.h"

#include "game/core/saved.h"

void GameSystem::Stop() {
  started_ = false;
  // Tasks end before the fields are reset, so that none still at work writes into the fresh
  // values.
  StopTasks();
  Saved::Begin(*this, nullptr);
}

void GameSystem::Fields(Saved& saved) {
  for (const auto& part : parts_) part->Fields(saved);
}

void GameSystem::Init() {
  BaseScript::Init();
  Saved::Begin(*this, nullptr);
  running_.push_back(this);
}

void GameSystem::Remove() {
  std::erase(running_, this);
  BaseScript::Remove();
}

void GameSystem::ReportProgress(float progress, const std::string& text) {
  EMIT(eUpdateRoundUpdate, {this, text, progress});
}
