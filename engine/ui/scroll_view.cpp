/*
 * Moves a content rectangle behind a viewport by shifting the content's local position. Drags, the
 * wheel, ScrollTo and the bars all end in MoveContent; moves that must respect the ends first
 * subtract what Gap measures. The start of a drag also starts the Glide task, which measures the
 * hand's speed while dragging_ is set and afterwards springs back or coasts until it rests. Once a
 * frame, RunFrame lets the enabled views compare sizes and corner with those last seen, so that
 * bars and onValueChanged follow whatever moved the content.
 */
#include "engine/ui/scroll_view.h"

#include <algorithm>
#include <cmath>

#include "engine/core/time.h"
#include "engine/ui/graphic.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"

namespace engine {

static const auto viewType =
    Register<ScrollView, Script>("ScrollView")
        .Fields<&ScrollView::onValueChanged>()
        .Property("content", &ScrollView::Content, &ScrollView::SetContent)
        .Property("viewport", &ScrollView::Viewport, &ScrollView::SetViewport)
        .Property("horizontal", &ScrollView::Horizontal, &ScrollView::SetHorizontal)
        .Property("vertical", &ScrollView::Vertical, &ScrollView::SetVertical)
        .Property("inertia", &ScrollView::HasInertia, &ScrollView::SetInertia)
        .Property("elastic", &ScrollView::IsElastic, &ScrollView::SetElastic)
        .Property("bars", &ScrollView::ShowsBars, &ScrollView::SetShowsBars);
static const auto barType =
    Register<ScrollBar, Script>("ScrollBar").Field("vertical", &ScrollBar::isVertical);

// The enabled views: OnEnabled adds, OnDisabled removes. As a local static the list is built at
// its first use, whatever order other statics start in.
static std::vector<ScrollView*>& Active() {
  static std::vector<ScrollView*> active;
  return active;
}

static constexpr float kWheelStep = 60;    // design units a notch
// Applied as a power of the elapsed seconds: after half a second about 0.37 of the speed is left.
static constexpr float kSlowing = 0.135f;  // what is left of the speed after a second
static constexpr float kSpringBack = 12;   // share of the way back, a second
static constexpr float kRest = 2;          // design units a second that count as none

ScrollView::ScrollView()
    : EventReceiver({EventKind::PotentialDrag, EventKind::BeginDrag, EventKind::Drag,
                     EventKind::EndDrag, EventKind::Scroll}) {}

void ScrollView::OnCreated() {
  if (!Rect::Of(*Owner()).parts.graphic) Owner()->Add<HitArea>();
  SceneObject& view = *Viewport()->Owner();
  if (!Viewport()->parts.clip) view.Add<Clip>();
  for (const bool vertical : {false, true}) {
    // Bars are found by name below the viewport, so one that is already there isn't added twice.
    if (!showsBars_ || !(vertical ? vertical_ : horizontal_) || Bar(vertical)) continue;
    SceneObject* bar = SceneObject::Create(vertical ? "_vertical" : "_horizontal", &view);
    bar->Add<Image>()->SetStyle("scroll");
    bar->Add<ScrollBar>()->isVertical = vertical;
    // Show places the bar by its anchors, so a layout must leave it alone.
    bar->Add<LayoutElement>()->SetIgnoresLayout(true);
  }
}

void ScrollView::OnEnabled() { Active().push_back(this); }

void ScrollView::OnDisabled() {
  std::erase(Active(), this);
  dragging_ = false;
  velocity_ = {};
}

void ScrollView::SetContent(Rect* content) { content_ = content; }
void ScrollView::SetViewport(Rect* viewport) { viewport_ = viewport; }

Rect* ScrollView::Viewport() const {
  return viewport_ ? viewport_.get() : Owner() ? Owner()->GetRect() : nullptr;
}

Rect* ScrollView::Content() const {
  if (content_) return content_;
  const Rect* viewport = Viewport();
  Rect* first = nullptr;
  if (!viewport) return nullptr;
  // The bars are children of the viewport too and must not be taken for the content.
  viewport->Owner()->EachChild([&first](SceneObject& child) {
    if (!first && child.GetRect() && !child.Get<ScrollBar>()) first = child.GetRect();
  });
  return first;
}

ScrollBar* ScrollView::Bar(bool vertical) const {
  SceneObject* bar = Viewport()->Owner()->FindChild(vertical ? "_vertical" : "_horizontal");
  return bar ? bar->Get<ScrollBar>() : nullptr;
}

// ---- where the content is ----

Area ScrollView::ContentArea() const {
  const Rect* content = Content();
  if (!content) return {};
  // Position and scale of the content alone lead into the viewport's space, which holds for a
  // direct child of the viewport. Rotation isn't counted.
  const Vec3 place = content->Owner()->LocalPosition();
  const Vec3 scale = content->Owner()->LocalScale();
  const Area area = content->LocalArea();
  const Vec2 corner{place.x, place.y};
  return {corner + area.min * Vec2{scale.x, scale.y}, corner + area.max * Vec2{scale.x, scale.y}};
}

Vec2 ScrollView::NormalizedPosition() const {
  const Vec2 content = ContentArea().Size();
  const Vec2 view = Viewport()->Size();
  // How much of the content lies below or left of the view. With a view 100 high, a content 300
  // high and 50 of it hidden below, y is 50 / (300 - 100) = 0.25.
  const Vec2 hidden = Viewport()->LocalArea().min - ContentArea().min;
  const Vec2 way = content - view;
  return {way.x > 0.01f ? hidden.x / way.x : 0, way.y > 0.01f ? hidden.y / way.y : 0};
}

// Solves NormalizedPosition for the content's corner. The position isn't clamped, so values
// outside 0 to 1 go past an end. A direction in which the content fits stays as it is.
void ScrollView::SetNormalizedPosition(Vec2 position) {
  const Area content = ContentArea();
  const Area view = Viewport()->LocalArea();
  const Vec2 way = content.Size() - view.Size();
  Vec2 move;
  if (way.x > 0) move.x = view.min.x - position.x * way.x - content.min.x;
  if (way.y > 0) move.y = view.min.y - position.y * way.y - content.min.y;
  velocity_ = {};
  MoveContent(move);
}

void ScrollView::ScrollTo(const Rect& item) {
  const Area target = item.WorldArea();
  const std::optional<Vec2> low = Viewport()->ToLocal(target.min);
  const std::optional<Vec2> high = Viewport()->ToLocal(target.max);
  // Without a usable local point, as in a viewport scaled to nothing, there is no way to work out.
  if (!low || !high) return;
  const Area view = Viewport()->LocalArea();
  const auto way = [](float low, float high, float from, float to) {
    // The high end is tested first, so an item too large for the view shows its top or right end.
    // In a view from 0 to 100, an item from 120 to 140 asks for a move of -40.
    return high > to ? to - high : low < from ? from - low : 0;
  };
  velocity_ = {};
  MoveWithinEnds(
      {way(low->x, high->x, view.min.x, view.max.x), way(low->y, high->y, view.min.y, view.max.y)});
}

// Signed, so that subtracting it from the move lands on the end. With a view from 0 to 100 and a
// content from -200 to 100, a move of -30 puts the high edge at 70; the gap is -30 and the
// corrected move 0.
Vec2 ScrollView::Gap(Vec2 move) const {
  const Area content = ContentArea();
  const Area view = Viewport()->LocalArea();
  // A content that is smaller than the view keeps to the left and to the top.
  const auto gap = [](float low, float high, float from, float to, bool keepsHigh) {
    if (high - low <= to - from) return keepsHigh ? high - to : low - from;
    return low > from ? low - from : high < to ? high - to : 0;
  };
  return {gap(content.min.x + move.x, content.max.x + move.x, view.min.x, view.max.x, false),
          gap(content.min.y + move.y, content.max.y + move.y, view.min.y, view.max.y, true)};
}

void ScrollView::MoveContent(Vec2 move) {
  // Directions switched off are dropped here, so callers can pass both.
  if (!horizontal_) move.x = 0;
  if (!vertical_) move.y = 0;
  if (move == Vec2() || !Content()) return;
  SceneObject& content = *Content()->Owner();
  content.SetLocalPosition(content.LocalPosition() + Vec3{move.x, move.y, 0});
}

void ScrollView::MoveWithinEnds(Vec2 move) { MoveContent(move - Gap(move)); }

// ---- the hand ----

void ScrollView::OnInitializePotentialDrag(PointerData& data) { velocity_ = {}; }

void ScrollView::OnBeginDrag(PointerData& data) {
  const std::optional<Vec2> local = Viewport()->ToLocal(data.position);
  if (!local) return;
  dragging_ = true;
  dragStart_ = *local;
  contentStart_ = ContentArea().min;
  // The task runs during the drag as well, since the speed at release has to be measured before.
  StartTask(Glide(), "glide");
}

// The further it is pulled past an end, the harder it goes.
static float Stretched(float gap, float view) {
  if (gap == 0 || view <= 0) return 0;
  // Approaches the view's length but never reaches it: a pull as long as the view shows as about
  // 0.35 of it.
  return (1 - 1 / (std::abs(gap) * 0.55f / view + 1)) * view * (gap < 0 ? -1.0f : 1.0f);
}

void ScrollView::OnDrag(PointerData& data) {
  const std::optional<Vec2> local = Viewport()->ToLocal(data.position);
  if (!dragging_ || !local) return;
  // Counted from where the drag began, not from the last event, so the stretching of earlier
  // events doesn't add up. The result is the move from the present place to where the hand would
  // have the content if there were no ends.
  const Vec2 move = contentStart_ + *local - dragStart_ - ContentArea().min;
  const Vec2 gap = Gap(move);
  const Vec2 view = Viewport()->Size();
  const Vec2 stretched =
      elastic_ ? Vec2{Stretched(gap.x, view.x), Stretched(gap.y, view.y)} : Vec2();
  // Takes the full overshoot off and puts the softened one in its place. When not elastic that is
  // zero, and the content stops at the end.
  MoveContent(move - gap + stretched);
}

void ScrollView::OnEndDrag(PointerData& data) { dragging_ = false; }

void ScrollView::OnScroll(PointerData& data) {
  // A view that doesn't scroll vertically takes the ordinary wheel sideways: a scroll.y of -1
  // becomes an x of 1 and moves the content 60 units to the left.
  const Vec2 wheel = vertical_ ? data.scroll : Vec2{data.scroll.x - data.scroll.y, 0};
  velocity_ = {};
  MoveWithinEnds({-wheel.x * kWheelStep, -wheel.y * kWheelStep});
}

// ---- by itself ----

Task<> ScrollView::Glide() {
  Vec2 last = ContentArea().min;
  while (true) {
    co_await NextFrame();
    const float seconds = Time::RealDelta();
    if (!Content()) break;
    // The speed below divides by the time, so a frame without any is passed over.
    if (seconds <= 0) continue;
    if (dragging_) {
      const Vec2 speed = (ContentArea().min - last) * (1 / seconds);
      // Smooths out jumps between frames: at 0.02 seconds a fifth of the difference is taken over.
      // A hand that rests before letting go thus loses its speed.
      velocity_ = velocity_ + (speed - velocity_) * std::min(1.0f, seconds * 10);
      last = ContentArea().min;
      continue;
    }
    const Vec2 gap = Gap({});
    if (!inertia_) velocity_ = {};
    // Past an end, springing back replaces coasting, even without inertia.
    if (gap != Vec2()) {
      velocity_ = {};
      const bool isNear = std::abs(gap.x) < 0.5f && std::abs(gap.y) < 0.5f;
      // A share of the remaining gap alone would only creep nearer, so the last half unit is taken
      // in one step. At 0.02 seconds a step covers 0.24 of the gap.
      MoveContent(gap * (isNear ? -1 : -std::min(1.0f, seconds * kSpringBack)));
      continue;
    }
    velocity_ = velocity_ * std::pow(kSlowing, seconds);
    if (std::abs(velocity_.x) < kRest && std::abs(velocity_.y) < kRest) break;
    // Elastic views may coast past an end; the next round then finds a gap and springs back.
    elastic_ ? MoveContent(velocity_ * seconds) : MoveWithinEnds(velocity_ * seconds);
  }
  velocity_ = {};
}

void ScrollView::RunFrame() {
  // Follow calls handlers that may enable or disable views and so change the list; the loop walks
  // a copy.
  const std::vector<ScrollView*> views = Active();
  for (ScrollView* view : views) {
    if (view->IsActiveAndEnabled() && view->Content()) view->Follow();
  }
}

void ScrollView::Follow() {
  const Vec2 sizes[] = {Viewport()->Size(), ContentArea().Size()};
  const bool resized = sizes[0] != lastSizes_[0] || sizes[1] != lastSizes_[1];
  // A new size can leave the content beyond an end. This comes before the corner is read, so the
  // correction counts as a move in the same frame. During a drag OnDrag sets the place.
  if (resized && !dragging_) MoveWithinEnds({});
  const Vec2 corner = ContentArea().min;
  if (!resized && corner == lastCorner_) return;

  lastSizes_[0] = sizes[0];
  lastSizes_[1] = sizes[1];
  // Stores the new corner and compares the old one. A change of size alone updates the bars but
  // reports nothing.
  const bool moved = std::exchange(lastCorner_, corner) != corner;
  // The lower limit of 1 keeps an empty content from dividing by zero.
  if (ScrollBar* bar = Bar(false)) bar->Show(*this, sizes[0].x / std::max(1.0f, sizes[1].x));
  if (ScrollBar* bar = Bar(true)) bar->Show(*this, sizes[0].y / std::max(1.0f, sizes[1].y));
  const Vec2 position = NormalizedPosition();
  if (moved) onValueChanged.Invoke(Owner(), {position.x, position.y});
}

// ---- bars ----

ScrollBar::ScrollBar()
    : EventReceiver({EventKind::PotentialDrag, EventKind::BeginDrag, EventKind::Drag}) {}

void ScrollBar::Show(const ScrollView& view, float visibleShare) {
  Owner()->SetActive(visibleShare < 0.999f);
  const Vec2 position = view.NormalizedPosition();
  // Keeps the bar long enough to take hold of in a very long content.
  const float share = std::clamp(visibleShare, 0.08f, 1.0f);
  // The bar travels over what its own length leaves free: at a share of 0.25 and position 1 it
  // spans 0.75 to 1. Clamping keeps it on the track while the content is pulled past an end.
  const float low = std::clamp(isVertical ? position.y : position.x, 0.0f, 1.0f) * (1 - share);
  constexpr float kWidth = 6, kEdge = 2;
  Rect& rect = Rect::Of(*Owner());
  // The anchors carry place and length along the track; the offsets give the width and the
  // distance from the edge.
  if (isVertical) {
    rect.Place({1, low}, {1, low + share}, {-kEdge - kWidth, kEdge}, {-kEdge, -kEdge});
  } else {
    rect.Place({low, 0}, {low + share, 0}, {kEdge, kEdge}, {-kEdge, kEdge + kWidth});
  }
}

static float Along(bool vertical, Vec2 point) { return vertical ? point.y : point.x; }

void ScrollBar::OnInitializePotentialDrag(PointerData& data) { data.dragObject = Owner(); }

void ScrollBar::OnBeginDrag(PointerData& data) {
  // Taken from the point of the press, so the distance covered before the drag began isn't lost.
  grab_ = Along(isVertical, data.pressPosition - Rect::Of(*Owner()).WorldArea().min);
}

void ScrollBar::OnDrag(PointerData& data) {
  ScrollView* view = Owner()->GetAbove<ScrollView>();
  if (!view) return;
  const Area track = view->Viewport()->WorldArea();
  const float length = Along(isVertical, Rect::Of(*Owner()).WorldArea().Size());
  const float way = Along(isVertical, track.Size()) - length;
  if (way <= 0) return;
  // Turns the wanted low end back into a position: on a track of 200 pixels a bar of 50 has 150 to
  // travel, so a low end at 75 gives 0.5.
  const float low = Along(isVertical, data.position - track.min) - grab_;
  // Read first so that the other direction keeps its value.
  Vec2 position = view->NormalizedPosition();
  (isVertical ? position.y : position.x) = std::clamp(low / way, 0.0f, 1.0f);
  view->SetNormalizedPosition(position);
}

}  // namespace engine
