// Objects that a finger takes along. Templates name the first class "Framework.DragCtrl".
#pragma once

#include "engine/core/geometry.h"
#include "engine/ui/pointer.h"
#include "engine/ui/template_event.h"
#include "ui/framework/binding/base_ctrl.h"

namespace Framework {

// A button that can be moved about in its parent. Moving it is no click.
class DragCtrl : public BaseCtrl {
 public:
  void Init() override;
  void Exit() override { RestoreButton(); }

  void OnPointerDown(engine::PointerData& data);
  void OnDrag(engine::PointerData& data);
  void OnPointerUp(engine::PointerData& data);

 private:
  Task<> RestoreButtonCo();
  void RestoreButton();

  engine::Vec3 downPosition_;
  engine::Vec2 downPointer_;  // in the parent's space
  bool moved_ = false;
  bool buttonIsOff_ = false;
};

}  // namespace Framework

// Drag and drop: the object follows the pointer and goes back to its place, unless what it was
// dropped on has set Dropped.
class DragCtrl : public BaseCtrl {
 public:
  Weak<engine::SceneObject> target;  // what moves; none: the control's own object
  engine::TemplateEvent onDrop;      // something was dropped here; with its object

  bool Dropped() const { return dropped_; }
  void SetDropped(bool dropped) { dropped_ = dropped; }
  bool BlocksRaycasts() const;  // whether the pointer stops at what moves
  void SetBlocksRaycasts(bool blocks);

  void Init() override;
  void OnBeginDrag(engine::PointerData& data);
  void OnDrag(engine::PointerData& data);
  void OnEndDrag(engine::PointerData& data);
  void OnDrop(engine::PointerData& data);

 private:
  engine::Vec3 dragPos_;
  bool dropped_ = false;
};
