/*
 * Loads the target scene behind a progress bar. SetLoadingParam stores the name in static state,
 * OnStarted begins the load and holds it back, and the fixed step releases it once ready, which
 * also ends WaitLoading.
 */
#include "framework/core/loading_scene.h"

#include "engine/core/register.h"
#include "engine/ui/image.h"

namespace {

const auto type = engine::Register<LoadingScene, engine::Script>("LoadingScene")
                      .Fields<&LoadingScene::progressbar>();

constexpr float kHeldProgress = 0.9f;  // where a load stops until its scene may take over

}  // namespace

void LoadingScene::SetLoadingParam(std::string name) {
  targetScene_ = std::move(name);
  // Clears the result of an earlier load, or WaitLoading would return at once.
  loaded_ = false;
}

Task<> LoadingScene::WaitLoading() {
  while (!loaded_) co_await NextFrame();
}

void LoadingScene::OnStarted() {
  Show(0);
  if (targetScene_.empty()) return;
  operation_ = engine::SceneManager::OpenOverFrames(targetScene_);
  operation_->HoldActivation(true);
}

void LoadingScene::OnFixedStep() {
  const float progress = operation_ ? operation_->Progress() : 0;
  const bool ready = progress >= kHeldProgress;
  // A held load stops at 0.9, so that is shown as a full bar; 0.45 is shown as it is.
  Show(ready ? 1 : progress);
  if (!ready) return;
  operation_->HoldActivation(false);
  loaded_ = true;
}

void LoadingScene::Show(float progress) {
  if (progressbar) progressbar->SetFillAmount(progress);
}
