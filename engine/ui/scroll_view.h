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

  // What is moved: a child of the viewport, the first one when none is set.
  Rect* Content() const;
  void SetContent(Rect* content);
  // What the content is seen through: the own rectangle when none is set.
  Rect* Viewport() const;
  void SetViewport(Rect* viewport);

  bool Horizontal() const { return horizontal_; }
  void SetHorizontal(bool on) { horizontal_ = on; }
  bool Vertical() const { return vertical_; }
  void SetVertical(bool on) { vertical_ = on; }
  bool HasInertia() const { return inertia_; }
  void SetInertia(bool on) { inertia_ = on; }
  bool IsElastic() const { return elastic_; }  // can be pulled past its ends, and springs back
  void SetElastic(bool on) { elastic_ = on; }
  bool ShowsBars() const { return showsBars_; }
  void SetShowsBars(bool on) { showsBars_ = on; }

  // x from 0 at the left to 1 at the right, y from 1 at the top to 0 at the bottom; beyond that
  // while it is pulled past an end. A direction in which the content fits reads 0.
  Vec2 NormalizedPosition() const;
  void SetNormalizedPosition(Vec2 position);
  void ScrollTo(const Rect& item);  // the shortest way that shows it

  TemplateEvent onValueChanged;  // when the content has moved; with the normalised x and y

  // A derived class can replace these, to hand a drag to an enclosing control.
  void OnInitializePotentialDrag(PointerData& data) override;
  void OnBeginDrag(PointerData& data) override;
  void OnDrag(PointerData& data) override;
  void OnEndDrag(PointerData& data) override;
  void OnScroll(PointerData& data) override;

  static void RunFrame();  // the frame loop's part: follows what the layout has changed

 protected:
  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Area ContentArea() const;   // in the viewport's space
  Vec2 Gap(Vec2 move) const;  // what a move would leave free between content and viewport
  void MoveContent(Vec2 move);
  void MoveWithinEnds(Vec2 move);
  Task<> Glide();  // after the hand has let go, and while it measures how fast it moves
  void Follow();
  ScrollBar* Bar(bool vertical) const;

  Weak<Rect> content_;
  Weak<Rect> viewport_;
  bool horizontal_ = false;
  bool vertical_ = true;
  bool inertia_ = true;
  bool elastic_ = true;
  bool showsBars_ = true;

  bool dragging_ = false;
  Vec2 velocity_;      // design units a second
  Vec2 dragStart_;     // in the viewport's space
  Vec2 contentStart_;  // the content's corner then
  Vec2 lastSizes_[2];  // of viewport and content
  Vec2 lastCorner_;
};

// Shows where a scroll view stands, and can be dragged.
class ScrollBar : public Script, public EventReceiver {
 public:
  ScrollBar();

  bool isVertical = true;
  void Show(const ScrollView& view, float visibleShare);  // all visible hides the bar

  void OnInitializePotentialDrag(PointerData& data) override;
  void OnBeginDrag(PointerData& data) override;
  void OnDrag(PointerData& data) override;

 private:
  float grab_ = 0;  // how far from the bar's low end it was taken, in screen pixels
};

}  // namespace engine
