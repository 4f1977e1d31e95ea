/*
 * Switches two lists of scene objects once, at Init: the debug ones off, the published ones on.
 */
#include "framework/core/publish_ctrl.h"

#include "engine/core/register.h"

namespace {

const auto type = engine::Register<PublishCtrl, BaseScript>("PublishCtrl")
                      .Fields<&PublishCtrl::debugShowObjects, &PublishCtrl::publishShowObjects>();

void SetActive(const std::vector<Weak<engine::SceneObject>>& objects, bool active) {
  for (const Weak<engine::SceneObject>& object : objects) {
    if (object) object->SetActive(active);
  }
}

}  // namespace

void PublishCtrl::Init() {
  BaseScript::Init();
  if (!IsEnabled()) return;
  SetActive(debugShowObjects, false);
  // Comes second, so an object in both lists ends up active.
  SetActive(publishShowObjects, true);
}
