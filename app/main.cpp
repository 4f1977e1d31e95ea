// The program: reads its command line, opens the window and runs the application in it.
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>

#include "app/options.h"
#include "app/walk_steps.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/render/window.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_manager.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/debug/walk_through.h"
#include "game/core/game_small.h"

using engine::MainLoop;
using engine::Window;

namespace {

void UseDataFolder(const std::string& folder) {
  const std::string path = std::filesystem::absolute(folder).string() + "/";
  try {
    engine::Files::SetFolders({.persistent = path, .cache = path + "cache/"});
  } catch (const std::filesystem::filesystem_error& fault) {
    throw UsageError("--data can't use " + folder + ": " + fault.code().message());
  }
}

void OpenWindow(const Options& options) {
  try {
    Window::Open({.title = engine::Device::GetProgram().name,
                  .width = options.width,
                  .height = options.height,
                  .offscreen = options.offscreen});
  } catch (const std::runtime_error& fault) {
    throw UsageError(std::string(fault.what()) + " (--offscreen runs without one)");
  }
}

void Launch(const Options& options) {
  if (options.seed) engine::Random::Game().Seed(*options.seed);
  GameSmall::firstSeed = options.seed;
  App* app = App::Launch();
  if (!app) throw std::runtime_error("the program's assets are missing");
  if (options.language) AppUtil::SetLanguage(*options.language);
  if (!options.scene.empty()) app->startSceneName = options.scene;
}

// The program's exit code.
int Run(const Options& options) {
  bool passed = true;
  if (!options.walk.empty()) {
    AddWalkSteps();
    passed = WalkThrough::Run(options.walk);
  } else if (options.frames > 0) {
    for (int i = 0; i < options.frames && !MainLoop::IsQuitting(); ++i) MainLoop::RunFrame();
  } else {
    MainLoop::Run();
  }
  if (!options.picture.empty()) {
    passed &= engine::Guarded("the picture", [&] { Window::SavePicture(options.picture); });
  }
  MainLoop::End();  // saves
  return passed ? EXIT_SUCCESS : EXIT_FAILURE;
}

}  // namespace

int main(int count, char** arguments) {
  try {
    const Options options = ReadOptions(count, arguments);
    if (options.help) {
      std::printf("%s", HelpText().c_str());
      return EXIT_SUCCESS;
    }
    if (!options.data.empty()) UseDataFolder(options.data);
    if (!options.scene.empty() && !engine::SceneManager::Exists(options.scene)) {
      throw UsageError("--scene finds no scene " + options.scene);
    }
    OpenWindow(options);
    Launch(options);
    const int code = Run(options);
    Window::Close();
    return code;
  } catch (const UsageError& fault) {
    std::fprintf(stderr, "quillmere: %s\n", fault.what());
    return 2;
  } catch (const std::exception& fault) {
    std::fprintf(stderr, "quillmere: %s\n", fault.what());
    return EXIT_FAILURE;
  }
}
