// The start of AppUtil, its pool and its screenshots.
#include "engine/render/window.h"
#include "engine/scene/main_loop.h"
#include "framework/assets/path_util.h"
#include "framework/assets/template_pool.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"

void AppUtil::Setup() {
  // Paths need no app; the choice of language does, and is left out when there is none.
  PathUtil::Init();
  if (const App* app = App::Instance()) ChooseLanguage(app->supportedLanguages);
}

namespace {

// Takes its parameters by value, because the coroutine outlives the call that started it.
Task<> SaveScreenshot(std::string path, VoidCallback done) {
  // Asks for a redraw and waits for the frame's end, so the picture is of a finished frame.
  engine::MainLoop::Redraw();
  co_await EndOfFrame();
  engine::Window::SavePicture(path);
  done();
}

}  // namespace

void AppUtil::CaptureScreenshot(std::string file, VoidCallback cb) {
  App* app = App::Instance();
  // Without an app nothing is saved and `cb` isn't called.
  if (app) app->StartTask(SaveScreenshot(PathUtil::PersistentRoot() + file, std::move(cb)));
}

TemplatePool& AppUtil::Pool() {
  // Built at first use; the three functions below share it.
  static TemplatePool pool;
  return pool;
}

void AppUtil::PoolRegisterTemplate(std::string_view path, engine::SceneObject* original) {
  Pool().RegisterTemplate(path, original);
}

engine::SceneObject* AppUtil::PoolSpawn(std::string_view path) { return Pool().Take(path); }

void AppUtil::PoolDespawn(engine::SceneObject* object) { Pool().Return(object); }
