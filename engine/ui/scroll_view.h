// A window on a larger content, moved by dragging, by the wheel and by its scroll bars.
#pragma once

#include "engine/scene/script.h"
#include "engine/ui/pointer.h"
#include "engine/ui/template_event.h"

namespace engine {

class Rect;
class ScrollBar;

class ScrollView : public Script, public EventReceiver {
 public:
  ScrollView();

  Rect* Content() const;
  void SetContent(Rect* content);
  Rect* Viewport() const;  // what the content is seen through; the own rectangle when not set
  void SetViewport(Rect* viewport);
  void SetScrollBars(ScrollBar* horizontal, ScrollBar* vertical);

  bool Horizontal() const { return horizontal_; }
  bool Vertical() const { return vertical_; }
  void SetDirections(bool horizontal, bool vertical);
  bool HasInertia() const { return inertia_; }
  void SetInertia(bool on) { inertia_ = on; }
  bool IsElastic() const { return elastic_; }  // can be pulled past its ends, and springs back
  void SetElastic(bool on) { elastic_ = on; }

  // x from 0 at the left to 1 at the right, y from 1 at the top to 0 at the bottom. A content that
  // fits reads (0, 1).
  Vec2 NormalizedPosition() const;
  void SetNormalizedPosition(Vec2 position);
  Vec2 Velocity() const { return velocity_; }
  void StopMovement() { velocity_ = {}; }
  void ScrollTo(const Rect& item);  // the shortest way that shows it

  TemplateEvent onValueChanged;  // whenever the content has moved

  // A derived class can replace these, to hand a drag to an enclosing control.
  void OnInitializePotentialDrag(PointerData& data) override;
  void OnBeginDrag(PointerData& data) override;
  void OnDrag(PointerData& data) override;
  void OnEndDrag(PointerData& data) override;
  void OnScroll(PointerData& data) override;

 protected:
  void OnAttached() override;
  void OnDisabled() override;
  void OnAfterFrame() override;

 private:
  Vec2 Overshoot(Vec2 move) const;  // how far the content would leave a gap
  void MoveContent(Vec2 position);

  Weak<Rect> content_;
  Weak<Rect> viewport_;
  Weak<ScrollBar> horizontalBar_;
  Weak<ScrollBar> verticalBar_;
  bool horizontal_ = true;
  bool vertical_ = true;
  bool inertia_ = true;
  bool elastic_ = true;
  bool dragging_ = false;
  Vec2 velocity_;  // units a second
  Vec2 dragStart_;
  Vec2 contentStart_;
  Vec2 lastPosition_;
};

// Shows where a scroll view stands, and can be dragged.
class ScrollBar : public Script, public EventReceiver {
 public:
  ScrollBar();

  void SetView(ScrollView* view, bool vertical);
  void Show(float position, float visibleShare);  // both 0 to 1; all visible hides the bar

  void OnPointerDown(PointerData& data) override;
  void OnInitializePotentialDrag(PointerData& data) override;
  void OnDrag(PointerData& data) override;

 private:
  Weak<ScrollView> view_;
  bool vertical_ = true;
  float grab_ = 0;
};

}  // namespace engine
