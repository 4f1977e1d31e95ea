// The program: reads its command line, opens the window and runs the application in it.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <thread>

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
#include "framework/core/start_fault.h"
#include "framework/debug/walk_through.h"
#include "framework/storage/secure_prefs.h"

using engine::MainLoop;
using engine::Window;

namespace {

// A relative folder is made absolute here, so it means the same place later on. The cache lies
// inside the data folder: --data saves, started in /tmp, gives /tmp/saves/ and /tmp/saves/cache/.
void UseDataFolder(const std::string& folder) {
  const std::string path = std::filesystem::absolute(folder).string() + "/";
  try {
    engine::Files::SetFolders({.persistent = path, .cache = path + "cache/"});
  } catch (const std::filesystem::filesystem_error& fault) {
    throw UsageError("--data can't use " + folder + ": " + fault.code().message());
  }
}

// A window that can't be opened counts as a usage error, so main prints it with the hint and
// returns 2 instead of 1.
void OpenWindow(const Options& options) {
  try {
    Window::Open({.title = engine::Device::GetProgram().name,
                  .icon = engine::Files::ShippedFolder() + "skin/program.svg",
                  .width = options.width,
                  .height = options.height,
                  .offscreen = options.offscreen});
  } catch (const std::runtime_error& fault) {
    throw UsageError(std::string(fault.what()) + " (--offscreen runs without one)");
  }
}

void Launch(const Options& options) {
  // The seed goes in before App::Launch, so random numbers drawn during the launch already follow
  // it.
  if (options.seed) engine::Random::Repeat(*options.seed);
  App* app = App::Launch();
  if (!app) throw std::runtime_error("the program's assets are missing");
  if (options.language) {
    AppUtil::SetLanguage(*options.language);
    engine::Guarded("keeping the language", [&] {  // for the next start
      SecurePrefs::SetInt("lang", static_cast<int32_t>(*options.language));
    });
  }
  if (!options.scene.empty()) app->startSceneName = options.scene;
}

// They count from the start on: without a display frames take no time, but files do.
void RunFrames(int count) {
  // These frames aren't counted. A failed start or a quit ends the wait too, else a program that
  // doesn't get to its start would hang here.
  while (!App::Started() && !App::StartFailed() && !MainLoop::IsQuitting()) {
    MainLoop::RunFrame();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  for (int i = 0; i < count && !MainLoop::IsQuitting(); ++i) MainLoop::RunFrame();
}

// The program's exit code.
int Run(const Options& options) {
  bool passed = true;
  // A walk goes before a frame count: with both --walk and --frames the count is ignored.
  if (!options.walk.empty()) {
    AddWalkSteps();
    passed = WalkThrough::Run(options.walk);
  } else if (options.frames > 0) {
    RunFrames(options.frames);
  } else {
    MainLoop::Run();
  }
  // Taken after the last frame and before End. A failed picture changes the exit code, but not
  // what End does.
  if (!options.picture.empty()) {
    passed &= engine::Guarded("the picture", [&] { Window::SavePicture(options.picture); });
  }
  MainLoop::End();  // saves
  return passed ? EXIT_SUCCESS : EXIT_FAILURE;
}

// Two programs on the same saves would overwrite each other's.
int TellThatItRuns(const Options& options) {
  std::fprintf(stderr, "quillmere: the game is already running\n");
  // Nobody would see a message offscreen, so the line on stderr must do. Otherwise the window
  // stays until it is closed; End isn't called, because it saves.
  if (options.offscreen) return 2;
  OpenWindow(options);
  ShowStartFault("It is already running.\n它已经在运行。");
  MainLoop::Run();
  Window::Close();
  return 2;
}

}  // namespace

// The data folder is set before TakeFolder claims it, so a second program with another --data can
// run beside the first. Returns 0 after a good run or --help, 1 for a failure, and 2 for a bad
// command line or a folder already taken. UsageError is caught first, since std::exception would
// catch it as well.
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
    if (!engine::Files::TakeFolder(engine::Files::PersistentFolder())) {
      return TellThatItRuns(options);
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
