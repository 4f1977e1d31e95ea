// Start-up, events and the short ways to the engine of AppUtil.
#include "framework/core/app_util.h"

#include "engine/platform/compression.h"
#include "engine/render/window.h"
#include "engine/scene/camera.h"
#include "engine/scene/main_loop.h"
#include "engine/ui/layout.h"
#include "engine/ui/virtual_input.h"
#include "framework/assets/path_util.h"
#include "framework/assets/template_pool.h"
#include "framework/core/app.h"
#include "framework/core/event_bus.h"
#include "framework/debug/error_reports.h"

void AppUtil::Setup() {
  PathUtil::Init();
  if (const App* app = App::Instance()) ChooseLanguage(app->supportedLanguages);
}

// ---- events ----

void AppUtil::OnEvent(std::string_view name, const EventCallback& cb) {
  EventBus::Global().OnEvent(name, cb);
}

void AppUtil::OffEvent(std::string_view name, const EventCallback& cb) {
  EventBus::Global().OffEvent(name, cb);
}

void AppUtil::EmitEvent(std::string_view name, const Args& args) {
  EventBus::Global().EmitEvent(name, args);
}

bool AppUtil::IsOnEvent(std::string_view name) { return EventBus::Global().IsOnEvent(name); }

// ---- compressed bytes ----

engine::Bytes AppUtil::Compress(engine::BytesView bytes) { return engine::Compress(bytes); }

engine::Bytes AppUtil::Decompress(engine::BytesView bytes) { return engine::Decompress(bytes); }

// ---- the engine ----

namespace {

Task<> SaveScreenshot(std::string path, VoidCallback done) {
  engine::MainLoop::Redraw();
  co_await EndOfFrame();
  engine::Window::SavePicture(path);
  done();
}

}  // namespace

void AppUtil::CaptureScreenshot(std::string file, VoidCallback cb) {
  App* app = App::Instance();
  if (app) app->StartTask(SaveScreenshot(PathUtil::PersistentRoot() + file, std::move(cb)));
}

TemplatePool& AppUtil::Pool() {
  static TemplatePool pool;
  return pool;
}

void AppUtil::PoolRegisterTemplate(std::string_view path, engine::SceneObject* original) {
  Pool().RegisterTemplate(path, original);
}

engine::SceneObject* AppUtil::PoolSpawn(std::string_view path) { return Pool().Take(path); }

void AppUtil::PoolDespawn(engine::SceneObject* object) { Pool().Return(object); }

engine::Camera* AppUtil::MainCamera() { return engine::Camera::Main(); }

void AppUtil::RebuildLayout(engine::Rect& rect) { engine::Layout::RebuildNow(rect); }

float AppUtil::InputAxisX() { return engine::VirtualInput::Axis("Horizontal"); }

float AppUtil::InputAxisY() { return engine::VirtualInput::Axis("Vertical"); }

bool AppUtil::ButtonDown(std::string_view name) {
  return engine::VirtualInput::ButtonWentDown(name);
}

void AppUtil::SetupDebug(bool on) { ErrorReports::Setup(on); }
