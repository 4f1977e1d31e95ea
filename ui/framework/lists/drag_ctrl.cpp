/*
 * Lets objects be moved by the pointer, in two classes that share a name but not their code.
 * Framework::DragCtrl moves its own object from where it was pressed, and keeps the button on it
 * switched off until the release is over. The global DragCtrl moves a target that the pointer
 * looks through meanwhile, and puts it back at the end unless Dropped was set.
 */
#include "ui/framework/lists/drag_ctrl.h"

#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/pointer_events.h"

using engine::PointerData;
using engine::Vec2;
using engine::Vec3;

static const auto buttonType =
    engine::Register<Framework::DragCtrl, BaseCtrl>("Framework.DragCtrl");
static const auto type =
    engine::Register<DragCtrl, BaseCtrl>("DragCtrl").Fields<&DragCtrl::target, &DragCtrl::onDrop>();

// ---- a button that moves ----

namespace Framework {

void DragCtrl::Init() {
  BaseCtrl::Init();
  EventTriggerListener& pointer = EventTriggerListener::Get(*Owner(), false);
  pointer.onPointerDown = [this](PointerData& data) { OnPointerDown(data); };
  pointer.onPointerUp = [this](PointerData& data) { OnPointerUp(data); };
  pointer.onDrag = [this](PointerData& data) { OnDrag(data); };
}

// Local positions count in the parent's space, so the pointer has to be brought there before the
// two are combined. The object needs a parent.
static std::optional<Vec2> InParent(const engine::SceneObject& object, Vec2 point) {
  const engine::Rect* parent = object.Parent()->GetRect();
  return parent ? parent->ToLocal(point) : std::nullopt;
}

void DragCtrl::OnPointerDown(PointerData& data) {
  downPosition_ = Owner()->LocalPosition();
  downPointer_ = InParent(*Owner(), data.position).value_or(Vec2());
}

void DragCtrl::OnDrag(PointerData& data) {
  moved_ = true;
  if (const std::optional<Vec2> pointer = InParent(*Owner(), data.position)) {
    // Measured from the press, not from the last event, so no error adds up: pressed at (10, 10)
    // and now at (25, 5), an object from (100, 50) stands at (115, 45).
    const Vec2 way = *pointer - downPointer_;
    Owner()->SetLocalPosition(downPosition_ + Vec3{way.x, way.y, 0});
  }
  // The release would click.
  if (ButtonCtrl* button = Owner()->Get<ButtonCtrl>()) button->LetGo();
  engine::Button* button = Owner()->Get<engine::Button>();
  // A button that was off before the drag is not marked, so RestoreButton won't switch it on.
  if (!button || !button->IsInteractable()) return;
  button->SetInteractable(false);
  buttonIsOff_ = true;
}

void DragCtrl::OnPointerUp(PointerData& data) {
  // A press without a drag has switched nothing off. After a drag the button stays off to the end
  // of the frame, so that this release can't click it.
  if (std::exchange(moved_, false)) StartTask(RestoreButtonCo());
}

Task<> DragCtrl::RestoreButtonCo() {
  co_await EndOfFrame();
  RestoreButton();
}

// Called by the task and by Exit; the flag is cleared by whichever comes first, and the other does
// nothing.
void DragCtrl::RestoreButton() {
  engine::Button* button = Owner() ? Owner()->Get<engine::Button>() : nullptr;
  if (std::exchange(buttonIsOff_, false) && button) button->SetInteractable(true);
}

}  // namespace Framework

// ---- drag and drop ----

void DragCtrl::Init() {
  BaseCtrl::Init();
  if (!target) target = Owner();
  EventTriggerListener& pointer = EventTriggerListener::Get(*Owner(), false);
  pointer.onBeginDrag = [this](PointerData& data) { OnBeginDrag(data); };
  pointer.onDrag = [this](PointerData& data) { OnDrag(data); };
  pointer.onEndDrag = [this](PointerData& data) { OnEndDrag(data); };
  pointer.onDrop = [this](PointerData& data) { OnDrop(data); };
}

bool DragCtrl::BlocksRaycasts() const {
  // Without a group nothing has been switched off, so the target blocks.
  const engine::CanvasGroup* group = target ? target->Get<engine::CanvasGroup>() : nullptr;
  return !group || group->BlocksHits();
}

void DragCtrl::SetBlocksRaycasts(bool blocks) {
  if (target) target->GetOrAdd<engine::CanvasGroup>()->SetBlocksHits(blocks);
}

// What lies below the dragged object gets the drop.
void DragCtrl::OnBeginDrag(PointerData& data) {
  Log::Info("OnBeginDrag");
  if (!target) return;
  // The place that OnEndDrag goes back to.
  dragPos_ = target->WorldPosition();
  SetBlocksRaycasts(false);
  target->MoveToFront();
}

void DragCtrl::OnDrag(PointerData& data) {
  Log::Info("OnDrag");
  if (target) target->SetWorldPosition(target->WorldPosition() + Vec3{data.delta.x, data.delta.y});
}

void DragCtrl::OnEndDrag(PointerData& data) {
  Log::Info("OnEndDrag");
  // Dropped has to be set before this runs. Reading clears it, so that the next drag starts
  // without it.
  if (!std::exchange(dropped_, false) && target) target->SetWorldPosition(dragPos_);
  SetBlocksRaycasts(true);
}

// Runs on the control that was dropped on, not on the dragged one. Its listeners get the dragged
// object and can set Dropped there.
void DragCtrl::OnDrop(PointerData& data) {
  Log::Info("OnDrop:" + (target ? target->Name() : std::string()));
  if (data.dragObject) onDrop.Invoke(Owner(), {data.dragObject});
}
