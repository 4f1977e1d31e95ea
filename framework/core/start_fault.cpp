#include "framework/core/start_fault.h"

#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "engine/ui/rect.h"

using engine::SceneObject;

void ShowStartFault(const std::string& reason) {
  SceneObject* screen = SceneObject::Create("StartFault", nullptr, false);
  screen->Add<engine::Canvas>()->SetSortingOrder(1'000'000);
  screen->Add<engine::CanvasScaler>();

  SceneObject* message = SceneObject::Create("message", screen);
  engine::Rect::Of(*message).Place({0, 0}, {1, 1}, {160, 80}, {-160, -80});
  engine::Label& label = *message->Add<engine::Label>();
  label.SetReadsMarkup(false);
  label.SetText("The game can't start.\n游戏无法启动。\n\n" + reason);
  screen->SetActive(true);
}
