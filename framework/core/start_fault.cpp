/*
 * Builds the failure screen and keeps the first error that the log reports. Each FirstError hooks
 * the same function into the log, and the instances share one text and one count of listeners
 * behind a mutex.
 */
#include "framework/core/start_fault.h"

#include <mutex>

#include "engine/core/log.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "engine/ui/rect.h"

using engine::SceneObject;

void ShowStartFault(const std::string& reason) {
  // The screen is created inactive and switched on at the end, once its parts are in place.
  SceneObject* screen = SceneObject::Create("StartFault", nullptr, false);
  screen->Add<engine::Canvas>()->SetSortingOrder(1'000'000);
  screen->Add<engine::CanvasScaler>();

  SceneObject* message = SceneObject::Create("message", screen);
  engine::Rect::Of(*message).Place({0, 0}, {1, 1}, {160, 80}, {-160, -80});
  engine::Label& label = *message->Add<engine::Label>();
  // The reason may hold characters that would read as markup; they are to appear as written.
  label.SetReadsMarkup(false);
  label.SetText("The game can't start.\n游戏无法启动。\n\n" + reason);
  screen->SetActive(true);
}

namespace {

std::mutex lock;  // any thread may log
std::string firstError;
int listeners = 0;

void Hear(const engine::LogLine& line) {
  if (line.level < engine::LogLevel::Error) return;
  const std::lock_guard guard(lock);
  if (firstError.empty()) firstError = line.text;
}

}  // namespace

FirstError::FirstError() : hook_(engine::Log::AddHook(&Hear)) {
  const std::lock_guard guard(lock);
  // Clearing here when others already listen would lose the error they have heard.
  if (listeners++ == 0) firstError.clear();
}

FirstError::~FirstError() {
  engine::Log::RemoveHook(hook_);
  const std::lock_guard guard(lock);
  --listeners;
}

std::string FirstError::Text() const {
  const std::lock_guard guard(lock);
  return firstError;
}
