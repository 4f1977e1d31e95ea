#include "framework/core/app.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register_geometry.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/resources.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/template.h"
#include "framework/core/app_util.h"
#include "framework/core/loading_scene.h"
#include "framework/core/start_fault.h"

using engine::SceneManager;
using engine::SceneObject;

namespace {

constexpr std::string_view kRootTemplate = "res://scenes/App";
constexpr std::string_view kLoadingSceneName = "loading";

const auto type =
    engine::Register<App, BaseScript>("App")
        .Fields<&App::designSize, &App::resolutionPolicy, &App::frameRate, &App::updateSceneName,
                &App::startSceneName, &App::waitStartSec, &App::testOpenScene, &App::testVersion>();

}  // namespace

// ---- launch ----

App* App::Launch() {
  if (instance_) {
    Log::Warning("app launched.");
    return instance_;
  }
  const FirstError reason;  // the systems read their settings while they are made
  launched_ = true;
  AppUtil::SetupDebug(true);
  Log::Info("app launching.");
  const Ref<engine::Template> root = engine::Resources::Load<engine::Template>(kRootTemplate);
  return root ? Launch(*root->Make()) : nullptr;
}

App* App::Launch(SceneObject& root) {
  launched_ = true;
  root.SetName("App");
  root.KeepAcrossScenes();
  instance_ = root.Get<App>();
  if (!instance_) {
    Log::Error("the root template has no App");
    return nullptr;
  }
  instance_->Begin();
  instance_->StartTask(instance_->Start());
  return instance_;
}

App* App::Instance() { return launched_ ? instance_.get() : Launch(); }

void App::Shutdown() {
  if (instance_) instance_->Owner()->Destroy();
  instance_ = nullptr;
  launched_ = false;
}

bool App::Started() {
  const App* app = Instance();
  return app && app->started_;
}

bool App::StartFailed() { return instance_ && instance_->startFailed_; }

bool App::Stopped() { return !instance_; }

Task<> App::WaitStart() {
  while (!Started()) co_await EndOfFrame();
}

void App::Begin() {
  engine::MainLoop::SetFrameRate(frameRate);
  AppUtil::Setup();
  for (SystemBase* system : Owner()->GetAll<SystemBase>()) AddSystem(*system);
  if (!testOpenScene && !updateSceneName.empty()) ChangeScene(updateSceneName);
  Log::Info("app inited.");
  EMIT("app_init");
}

Task<> App::Start() {
  if (waitStartSec > 0) {
    StartTask(CountAfterDelay());
  } else {
    AddStartSceneCount();
  }

  const FirstError reason;
  Task<bool> preparation = PrepareSystems();
  const bool prepared = co_await preparation;
  if (!prepared) {
    startFailed_ = true;
    ShowStartFault(reason.Text());
    co_return;
  }

  started_ = true;
  if (!testOpenScene && updateSceneName.empty()) AddStartSceneCount();
  Log::Info("app started.");
  EMIT("app_start");
}

Task<> App::CountAfterDelay() {
  co_await Seconds(waitStartSec);
  AddStartSceneCount();
}

// What a task throws is logged and doesn't reach whoever waits for it: a system that is not
// prepared after its task has failed.
Task<bool> App::PrepareSystems() {
  for (size_t i = 0; i < systems_.size(); ++i) {  // a system may add others
    const Ref<SystemBase> system(systems_[i].get());
    if (!system) continue;
    const std::string name = CommonUtil::ShortTypeName(*system);
    AppUtil::StartWatch("");
    Task<> preparation;
    engine::Guarded("preparing " + name, [&] { preparation = system->Prepare(); });
    co_await preparation;
    const double elapsed = AppUtil::StopWatch("", true);
    if (!system->Prepared()) {  // the systems after it rely on it
      Log::Error(name + " can't be prepared");
      co_return false;
    }
    Log::Info(name + " prepare ok in " + engine::FixedText(elapsed, 1) + " ms.");
  }
  co_return true;
}

// ---- systems ----

SystemBase* App::AddSystem(SystemBase& system, std::string name) {
  system.SetName(name.empty() ? CommonUtil::ShortTypeName(system) : std::move(name));
  systems_.push_back(&system);
  if (started_) {
    if (Task<> preparation = system.Prepare()) StartTask(std::move(preparation));
  }
  return &system;
}

SystemBase* App::GetSystem(std::string_view name) const {
  for (const Weak<SystemBase>& system : systems_) {
    if (system && system->Name() == name) return system;
  }
  return nullptr;
}

void App::RemoveSystem(SystemBase& system) {
  if (system.Prepared()) system.Unprepare();
  std::erase(systems_, Weak<SystemBase>(&system));
  system.RemoveScript();
}

// ---- scenes ----

void App::AddStartSceneCount() {
  App* app = Instance();
  if (!app || app->testOpenScene || app->startSceneName.empty()) return;
  if (++app->startSceneCount_ == 2) StartScene();
}

void App::StartScene() {
  const App* app = Instance();
  if (app && !app->testOpenScene && !app->startSceneName.empty()) ChangeScene(app->startSceneName);
}

bool App::BeginChange(const std::string& name) {
  if (name == pendingScene_) {
    Log::Info("the scene [" + name + "] has been changed before.");
    return false;
  }
  pendingScene_ = name;
  return true;
}

void App::ChangeScene(const std::string& name, bool loading) {
  App* app = Instance();
  if (!app) return;
  if (loading) LoadingScene::SetLoadingParam(name);
  const std::string scene = loading ? std::string(kLoadingSceneName) : name;
  if (!app->BeginChange(scene)) return;
  SceneManager::Open(scene);
  app->pendingScene_.clear();
}

Task<> App::ChangeSceneAsync(std::string name, bool loading) {
  App* app = Instance();
  if (!app) co_return;
  if (loading) LoadingScene::SetLoadingParam(name);
  Task<> load = app->LoadSceneAsync(loading ? std::string(kLoadingSceneName) : name);
  co_await load;
  if (!loading) co_return;
  Task<> behind = LoadingScene::WaitLoading();
  co_await behind;
}

// The task that loads a scene may be stopped on its way, with the script that asked for it.
struct App::PendingScene {
  ~PendingScene() {
    if (app && app->pendingScene_ == name) app->pendingScene_.clear();
  }
  Weak<App> app;
  std::string name;
};

Task<> App::LoadSceneAsync(std::string name) {
  if (!BeginChange(name)) co_return;
  const PendingScene pending{this, name};
  const Ref<engine::SceneLoad> load = SceneManager::OpenOverFrames(name);
  co_await Until([&load] { return load->IsDone(); });
}

// ---- frames ----

void App::UpdateLogic() { EMIT("update"); }

void App::FixedUpdateLogic() { EMIT("fixedUpdate"); }

void App::OnQuitting() { Log::Info("app ended."); }
