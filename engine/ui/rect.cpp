/*
 * Works out each rectangle from its parent's. Anchors are fractions of the parent's size,
 * sizeDelta_ is added to the room between them, and position_ is how far the pivot lies from its
 * place between the anchors. Setters store these values and call Update, which moves the object
 * and, when the size has changed, goes on to the child rectangles. A move from outside takes the
 * other way, through ObjectMoved, which derives position_ from the object's place.
 */
#include "engine/ui/rect.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout.h"

namespace engine {

static const auto type = Register<Rect, Script>("Rect");

Rect& Rect::Of(SceneObject& object) {
  Rect* rect = object.GetRect();
  return rect ? *rect : *object.Add<Rect>();
}

void Rect::OnAttached() {
  SceneObject& object = *Owner();
  object.SetRect(this);
  const Vec3 place = object.LocalPosition();
  // Derived from where the object already is, so that getting a rectangle doesn't move it.
  position_ = Vec2{place.x, place.y} - PivotPlace();
  Update();
  // Until now the children had no parent rectangle to measure from.
  object.EachChild([](SceneObject& child) {
    if (Rect* rect = child.GetRect()) rect->Update();
  });
  if (Rect* parent = ParentRect()) parent->ChildrenChanged();
}

// The size isn't copied: Update works it out from the new object's own parent.
void Rect::CopyFrom(const Script& original) {
  const Rect& other = static_cast<const Rect&>(original);
  anchorMin_ = other.anchorMin_;
  anchorMax_ = other.anchorMax_;
  pivot_ = other.pivot_;
  position_ = other.position_;
  sizeDelta_ = other.sizeDelta_;
  inset_ = other.inset_;
  Update();
}

// ---- how it hangs ----

void Rect::SetAnchors(Vec2 min, Vec2 max) {
  if (min == anchorMin_ && max == anchorMax_) return;
  anchorMin_ = min;
  anchorMax_ = max;
  Update();
}

void Rect::SetPivot(Vec2 pivot) {
  if (pivot == pivot_) return;
  pivot_ = pivot;
  Update();
  // What lies below is placed around the pivot.
  Owner()->EachChild([](SceneObject& child) {
    if (Rect* rect = child.GetRect()) rect->Update();
  });
}

void Rect::SetAnchoredPosition(Vec2 position) {
  if (position == position_) return;
  position_ = position;
  Update();
}

void Rect::SetSizeDelta(Vec2 delta) {
  if (delta == sizeDelta_) return;
  sizeDelta_ = delta;
  Update();
}

void Rect::Place(Vec2 anchorMin, Vec2 anchorMax, Vec2 offsetMin, Vec2 offsetMax) {
  const Vec2 delta = offsetMax - offsetMin;
  // With offsets (10, 10) and (110, 50) and the pivot in the middle, the size part is (100, 40)
  // and the position (60, 30).
  const Vec2 position = offsetMin + delta * pivot_;
  if (anchorMin == anchorMin_ && anchorMax == anchorMax_ && delta == sizeDelta_ &&
      position == position_) {
    return;
  }
  anchorMin_ = anchorMin;
  anchorMax_ = anchorMax;
  sizeDelta_ = delta;
  position_ = position;
  Update();
}

void Rect::Hang(std::string_view place, const Edges& margin, Vec2 size) {
  const auto has = [place](std::string_view word) {
    return place == "fill" || place.find(word) != std::string_view::npos;
  };
  const Rect* parent = ParentRect();
  const Edges inset = parent ? parent->inset_ : Edges();

  // One direction: where the anchors are, and how far the two ends stay from them.
  struct Span {
    float anchorMin, anchorMax, pivot, min, max;
    bool followsContent;
  };
  // With a size of 100, a low margin of 8 gives 8 to 108 from the low edge, and a high one -108 to
  // -8 from the high edge. Centred, the margins shift by half their difference: 20 and 0 give -40
  // to 60. Named on both sides, it stretches and the size is ignored.
  const auto span = [](bool atLow, bool atHigh, bool along, float low, float high, float size) {
    if ((atLow && atHigh) || (along && size == 0)) return Span{0, 1, 0.5f, low, -high, false};
    if (atLow) return Span{0, 0, 0, low, low + size, size == 0};
    if (atHigh) return Span{1, 1, 1, -high - size, -high, size == 0};
    const float middle = (low - high) / 2;
    return Span{0.5f, 0.5f, 0.5f, middle - size / 2, middle + size / 2, size == 0};
  };
  const bool left = has("left"), right = has("right"), top = has("top"), bottom = has("bottom");
  // A place such as "top" runs along that edge: a width of 0 then stretches over all of it, where
  // "top-left" would follow its content.
  const Span x = span(left, right, (top || bottom) && !left && !right, inset.left + margin.left,
                      inset.right + margin.right, size.x);
  const Span y = span(bottom, top, (left || right) && !top && !bottom, inset.bottom + margin.bottom,
                      inset.top + margin.top, size.y);

  // Has to come before Place, which computes the position with the current pivot.
  SetPivot({x.pivot, y.pivot});  // what hangs there already moves along
  Place({x.anchorMin, y.anchorMin}, {x.anchorMax, y.anchorMax}, {x.min, y.min}, {x.max, y.max});
  if (x.followsContent || y.followsContent) {
    Owner()->GetOrAdd<ContentSizeFitter>()->SetFit(x.followsContent, y.followsContent);
  }
}

// ---- the outcome ----

void Rect::SetSize(Vec2 size) {
  const Rect* parent = ParentRect();
  const Vec2 room = parent ? parent->size_ : Vec2();
  // Update backwards: with anchors 0 and 1 in a parent 400 wide, a width of 300 needs a delta of
  // -100.
  SetSizeDelta(size - room * (anchorMax_ - anchorMin_));
}

Area Rect::LocalArea() const {
  // The pivot is the origin: a size of (100, 40) with pivot (0.5, 0) reaches from (-50, 0) to (50,
  // 40).
  const Vec2 min = Vec2() - size_ * pivot_;
  return {min, min + size_};
}

Area Rect::CanvasArea() const {
  const Rect* parent = ParentRect();
  if (parts.canvas) return LocalArea();
  if (!parent) return {};
  const Area above = parent->CanvasArea();
  const Vec2 min = above.min + parent->size_ * anchorMin_ + OffsetMin();
  return {min, min + size_};
}

void Rect::WorldCorners(Vec2 (&corners)[4]) const {
  const Area area = LocalArea();
  // Bottom-left, top-left, top-right, bottom-right. Match relies on 0 and 2 being opposite
  // corners.
  const Vec2 local[] = {area.min, {area.min.x, area.max.y}, area.max, {area.max.x, area.min.y}};
  for (int i = 0; i < 4; ++i) {
    const Vec3 world = Owner()->ToWorld({local[i].x, local[i].y, 0});
    corners[i] = {world.x, world.y};
  }
}

// The upright box around all four corners, so larger than the rectangle itself when that is
// turned.
Area Rect::WorldArea() const {
  Vec2 corners[4];
  WorldCorners(corners);
  Area area{corners[0], corners[0]};
  for (const Vec2& corner : corners) {
    area.min = {std::min(area.min.x, corner.x), std::min(area.min.y, corner.y)};
    area.max = {std::max(area.max.x, corner.x), std::max(area.max.y, corner.y)};
  }
  return area;
}

std::optional<Vec2> Rect::ToLocal(Vec2 screenPoint) const {
  const Vec3 scale = Owner()->WorldScale();
  // A scale of 0 can't be undone, so there is no local point and Contains says no.
  if (scale.x == 0 || scale.y == 0) return {};
  const Canvas* canvas = NearestCanvas();
  const Vec2 world = canvas ? canvas->FromScreen(screenPoint) : screenPoint;
  const Vec3 local = Owner()->ToLocal({world.x, world.y, 0});
  return Vec2{local.x, local.y};
}

bool Rect::Contains(Vec2 screenPoint) const {
  const std::optional<Vec2> local = ToLocal(screenPoint);
  return local && LocalArea().Contains(*local);
}

void Rect::Match(const Rect& other) {
  Vec2 corners[4];
  other.WorldCorners(corners);
  // The object must have a parent; this isn't checked.
  const SceneObject& parent = *Owner()->Parent();
  const Vec3 low = parent.ToLocal({corners[0].x, corners[0].y, 0});
  const Vec3 high = parent.ToLocal({corners[2].x, corners[2].y, 0});
  const Vec2 min{std::min(low.x, high.x), std::min(low.y, high.y)};
  const Vec2 size = Vec2{std::max(low.x, high.x), std::max(low.y, high.y)} - min;
  SetSize(size);
  const Vec2 place = min + size * pivot_;
  // Comes after SetSize, whose update places the object by its old position.
  Owner()->SetLocalPosition({place.x, place.y, Owner()->LocalPosition().z});
}

Rect* Rect::ParentRect() const {
  const SceneObject* parent = Owner() ? Owner()->Parent() : nullptr;
  return parent ? parent->GetRect() : nullptr;
}

Canvas* Rect::NearestCanvas() const {
  for (const Rect* at = this; at; at = at->ParentRect()) {
    if (at->parts.canvas) return at->parts.canvas;
  }
  return nullptr;
}

// ---- keeping up ----

void Rect::ObjectMoved() {
  // Update is setting the place itself, from a position_ that is already right.
  if (placing_) return;
  const Vec3 place = Owner()->LocalPosition();
  position_ = Vec2{place.x, place.y} - PivotPlace();
}

void Rect::ParentChanged() {
  Update();
  Layout::Changed(*this);
}

void Rect::ChildrenChanged() {
  if (parts.layout) Layout::Changed(*this);
}

Vec2 Rect::PivotPlace() const {
  const Rect* parent = ParentRect();
  if (!parent) return {};
  // Measured from the parent's pivot: in a parent 400 wide with pivot 0.5, both anchors at 1 give
  // 200, its right edge.
  return parent->size_ * (anchorMin_ + (anchorMax_ - anchorMin_) * pivot_ - parent->pivot_);
}

void Rect::Update() {
  if (!Owner()) return;
  const Rect* parent = ParentRect();
  const Vec2 room = parent ? parent->size_ : Vec2();
  const Vec2 size = room * (anchorMax_ - anchorMin_) + sizeDelta_;
  const Vec2 place = PivotPlace() + position_;

  placing_ = true;
  Owner()->SetLocalPosition({place.x, place.y, Owner()->LocalPosition().z});
  placing_ = false;

  // Children depend on the size and not on the place, so an unchanged size ends the work here. The
  // new size is stored before they update, because they read it.
  if (size == size_) return;
  size_ = size;
  MainLoop::Redraw();
  if (parts.layout) Layout::Changed(*this);
  Owner()->EachChild([](SceneObject& child) {
    if (Rect* rect = child.GetRect()) rect->Update();
  });
}

}  // namespace engine
