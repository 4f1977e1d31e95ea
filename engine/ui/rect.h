// The rectangle of an interface object. It hangs by its anchors in the rectangle of its parent, so
// that it follows when that one changes. Units are the canvas's design units, growing right and up.
//
// Everything read here is up to date at once: no frame has to pass after a change.
#pragma once

#include <optional>
#include <string_view>

#include "engine/core/geometry.h"
#include "engine/scene/script.h"

namespace engine {

class Canvas;
class CanvasGroup;
class Clip;
class ContentSizeFitter;
class Graphic;
class LayoutElement;
class LayoutGroup;

class Rect : public Script {
 public:
  static Rect& Of(SceneObject& object);  // adds one to an object without

  // ---- how it hangs ----
  // Anchors are shares of the parent's rectangle: (0, 0) its bottom-left corner, (1, 1) its
  // top-right one. Offsets are the distances from the anchors to the own corners.
  void SetAnchors(Vec2 min, Vec2 max);
  Vec2 OffsetMin() const { return position_ - sizeDelta_ * pivot_; }
  Vec2 OffsetMax() const { return position_ + sizeDelta_ * (Vec2{1, 1} - pivot_); }

  // The point that the object's position stands for and that it scales and turns around, as a share
  // of the own rectangle. Setting it moves the rectangle, not the position.
  void SetPivot(Vec2 pivot);

  // The pivot's distance from its place between the anchors. SceneObject::SetLocalPosition changes
  // it too.
  Vec2 AnchoredPosition() const { return position_; }
  void SetAnchoredPosition(Vec2 position);

  // What the own size is above the distance between the anchors; the size itself when they meet.
  Vec2 SizeDelta() const { return sizeDelta_; }
  void SetSizeDelta(Vec2 delta);

  // All at once; cheaper than one after the other.
  void Place(Vec2 anchorMin, Vec2 anchorMax, Vec2 offsetMin, Vec2 offsetMax);
  void Fill() { Place({0, 0}, {1, 1}, {0, 0}, {0, 0}); }  // covers the parent

  // ---- the outcome ----
  Vec2 Size() const { return size_; }
  float Width() const { return size_.x; }
  float Height() const { return size_.y; }
  void SetSize(Vec2 size);  // whatever the anchors are

  Area LocalArea() const;                       // around the pivot
  Area CanvasArea() const;                      // measured in the nearest canvas, without scale
  Area WorldArea() const;                       // screen pixels: what encloses the four corners
  void WorldCorners(Vec2 (&corners)[4]) const;  // from the bottom-left one, clockwise
  bool Contains(Vec2 screenPoint) const;
  // A point of the screen measured from the pivot; empty when the rectangle is scaled to nothing.
  std::optional<Vec2> ToLocal(Vec2 screenPoint) const;

  // Moves and sizes this rectangle so that it covers another one, wherever that is in the tree.
  void Match(const Rect& other);

  // The rectangle above it; null when the parent has none.
  Rect* ParentRect() const;
  Canvas* NearestCanvas() const;

  // ---- for templates ----
  // Hangs at a side or corner of the parent, or fills it: "top", "bottom-right", "center", "fill".
  // A length of 0 runs along the whole side, or follows the content where there is none. Margins
  // count from what the parent's frame leaves free (see SetInset).
  void Hang(std::string_view place, const Edges& margin, Vec2 size = {});
  // What a frame of its own takes of this rectangle: a title bar, a border.
  void SetInset(const Edges& inset) { inset_ = inset; }

  // Scales the picture only, around the middle: pressed buttons give way. Layout and hits don't
  // notice.
  float drawScale = 1;

  // ---- what the scene tells it ----
  void ObjectMoved();      // the object's local position was set
  void ParentChanged();    // it hangs in another rectangle now
  void ChildrenChanged();  // one came, went, moved among them, or was switched on or off

  // ---- what else stands on the object, for the toolkit: found without a search ----
  struct Parts {
    Weak<Graphic> graphic;
    Weak<Canvas> canvas;
    Weak<CanvasGroup> group;
    Weak<Clip> clip;
    Weak<LayoutGroup> layout;
    Weak<LayoutElement> element;
    Weak<ContentSizeFitter> fitter;
  };
  Parts parts;

 protected:
  void OnAttached() override;
  void CopyFrom(const Script& original) override;

 private:
  friend class LayoutRun;
  Vec2 PivotPlace() const;  // where position (0, 0) is, from the parent's pivot
  void Update();            // works out size and place, and passes a new size on to the children

  Vec2 anchorMin_{0.5f, 0.5f};
  Vec2 anchorMax_{0.5f, 0.5f};
  Vec2 pivot_{0.5f, 0.5f};
  Vec2 position_;
  Vec2 sizeDelta_{100, 100};
  Vec2 size_{100, 100};
  Edges inset_;
  bool placing_ = false;      // sets the object's position itself
  bool layoutIsDue_ = false;  // waits for the next layout
  Vec2 wish_{-1, -1};         // the preferred size that the layout above it counted with
};

}  // namespace engine
