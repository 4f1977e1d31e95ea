#include "engine/ui/navigation.h"

#include <algorithm>

#include "engine/scene/scene_manager.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/rect.h"
#include "engine/ui/scroll_view.h"

namespace engine {

static Vec2 MiddleOf(const SceneObject& object) { return object.GetRect()->WorldArea().Center(); }

// The scroll view above the object that keeps it out of sight; null when none does.
static const ScrollView* HidingView(const SceneObject& object) {
  for (const SceneObject* at = object.Parent(); at; at = at->Parent()) {
    const ScrollView* view = at->Get<ScrollView>();
    if (view && !view->Viewport()->Contains(MiddleOf(object))) return view;
  }
  return nullptr;
}

// Selects the control and scrolls it into sight. False, and nothing happens, when it is switched
// off or something lies above it.
static bool Select(const Control& control) {
  EventSystem* events = EventSystem::Current();
  if (!events || !control.IsInteractable() || !control.IsActiveAndEnabled()) return false;
  const ScrollView* hiding = HidingView(*control.Owner());
  const SceneObject& shown = hiding ? *hiding->Viewport()->Owner() : *control.Owner();
  const std::vector<SceneObject*> hits = Canvas::HitTest(MiddleOf(shown));
  if (hits.empty() || !hits.front()->IsBelow(shown)) return false;

  for (SceneObject* at = control.Owner()->Parent(); at; at = at->Parent()) {
    if (ScrollView* view = at->Get<ScrollView>()) view->ScrollTo(*control.Owner()->GetRect());
  }
  events->SetSelected(control.Owner());
  return true;
}

static std::vector<Control*> AllControls() {
  std::vector<Control*> controls = SceneManager::FindAll<Control>();
  std::erase_if(controls, [](const Control* control) { return !control->Owner()->GetRect(); });
  return controls;
}

void Navigation::SelectNext(bool backwards) {
  const EventSystem* events = EventSystem::Current();
  if (!events) return;
  std::vector<Control*> controls = AllControls();
  if (backwards) std::reverse(controls.begin(), controls.end());
  const auto selected = std::find_if(controls.begin(), controls.end(), [&](const Control* control) {
    return control->Owner() == events->Selected();
  });
  // What follows the selected one comes first.
  if (selected != controls.end()) std::rotate(controls.begin(), selected + 1, controls.end());
  for (const Control* control : controls) {
    if (Select(*control)) return;
  }
}

void Navigation::SelectToward(const Control& from, Vec2 direction) {
  std::vector<std::pair<float, Control*>> candidates;
  for (Control* control : AllControls()) {
    const Vec2 way = MiddleOf(*control->Owner()) - MiddleOf(*from.Owner());
    const float along = way.x * direction.x + way.y * direction.y;
    // What lies ahead, the nearer and the straighter the better.
    if (along > 0.5f) candidates.emplace_back((way.x * way.x + way.y * way.y) / along, control);
  }
  std::stable_sort(candidates.begin(), candidates.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  for (const auto& [distance, control] : candidates) {
    // What is out of sight lies somewhere else for all who are not in the same list.
    const ScrollView* hiding = HidingView(*control->Owner());
    const bool isElsewhere = hiding && !from.Owner()->IsBelow(*hiding->Owner());
    if (!isElsewhere && Select(*control)) return;
  }
}

}  // namespace engine
