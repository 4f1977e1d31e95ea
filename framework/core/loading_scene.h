// The loading scene's script: shows how far the next scene is while that one loads behind it.
#pragma once

#include <string>

#include "engine/scene/scene_manager.h"
#include "framework/core/types.h"

namespace engine {
class Image;
}

class LoadingScene : public engine::Script {
 public:
  // Called before the loading scene is opened.
  static void SetLoadingParam(std::string name);
  // Until the next scene is ready to take over.
  static Task<> WaitLoading();

  Weak<engine::Image> progressbar;  // its fill amount shows the progress

 protected:
  void OnStarted() override;
  void OnFixedStep() override;

 private:
  void Show(float progress);

  static inline std::string targetScene_;
  static inline bool loaded_ = false;

  Ref<engine::SceneLoad> operation_;
};
