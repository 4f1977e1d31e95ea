#include "engine/ui/navigation.h"

#include <algorithm>

#include "engine/scene/scene_manager.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/rect.h"
#include "engine/ui/scroll_view.h"

namespace engine {

// Whether a press in its middle would reach it, or would once it is scrolled into sight.
static bool IsReachable(const SceneObject& object) {
  const SceneObject* shown = &object;
  for (const SceneObject* at = object.Parent(); at; at = at->Parent()) {
    const ScrollView* view = at->Get<ScrollView>();
    if (!view || !view->IsEnabled()) continue;
    const Rect& window = *view->Viewport();
    if (!window.Contains(shown->GetRect()->WorldArea().Center())) shown = window.Owner();
  }
  const std::vector<SceneObject*> hits = Canvas::HitTest(shown->GetRect()->WorldArea().Center());
  return !hits.empty() && hits.front()->IsBelow(*shown);
}

bool Navigation::Select(Control& control) {
  EventSystem* events = EventSystem::Current();
  SceneObject& object = *control.Owner();
  if (!events || !control.IsInteractable() || !control.IsActiveAndEnabled()) return false;
  if (!object.GetRect() || !IsReachable(object)) return false;
  for (SceneObject* at = object.Parent(); at; at = at->Parent()) {
    if (ScrollView* view = at->Get<ScrollView>()) view->ScrollTo(*object.GetRect());
  }
  events->SetSelected(&object);
  return true;
}

void Navigation::SelectNext(bool backwards) {
  const EventSystem* events = EventSystem::Current();
  std::vector<Control*> controls = SceneManager::FindAll<Control>();
  if (!events) return;
  if (backwards) std::reverse(controls.begin(), controls.end());
  const auto selected = std::find_if(controls.begin(), controls.end(), [&](const Control* control) {
    return control->Owner() == events->Selected();
  });
  // What follows the selected one comes first.
  if (selected != controls.end()) std::rotate(controls.begin(), selected + 1, controls.end());
  for (Control* control : controls) {
    if (Select(*control)) return;
  }
}

}  // namespace engine
