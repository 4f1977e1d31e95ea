/*
 * Fits root canvases to the screen, draws the active ones in order and finds what lies at a screen
 * point. All three start from one list of active canvases, which OnEnabled and OnDisabled keep.
 * Drawing and hit testing walk the same trees and leave out the same nested canvases, but in
 * opposite directions: drawing goes from back to front, hits from front to back. Groups and clips
 * are looked up through the rect of each object on the way, and a scaler has its canvas fitted
 * again when a setting changes.
 */
#include "engine/ui/canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/core/register.h"
#include "engine/core/register_geometry.h"
#include "engine/render/draw_list.h"
#include "engine/render/window.h"
#include "engine/scene/camera.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/graphic.h"
#include "engine/ui/picture.h"
#include "engine/ui/pointer.h"
#include "engine/ui/rect.h"

namespace engine {

// Stands before the registrations below: statics of one file are set up from top to bottom, so the
// names exist by the time properties of these enum types are registered.
static const auto names = [] {
  EnumNames::Add<RenderMode>({{"overlay", RenderMode::Overlay},
                              {"camera", RenderMode::Camera},
                              {"world", RenderMode::World}});
  EnumNames::Add<CanvasScaler::Fit>(
      {{"match", CanvasScaler::Fit::Match}, {"expand", CanvasScaler::Fit::Expand}});
  return true;
}();
static const auto canvasType =
    Register<Canvas, Script>("Canvas")
        .Property("mode", &Canvas::Mode, &Canvas::SetMode)
        .Property("overridesSorting", &Canvas::OverridesSorting, &Canvas::SetOverridesSorting)
        .Property("sortingOrder", &Canvas::SortingOrder, &Canvas::SetSortingOrder);
static const auto scalerType =
    Register<CanvasScaler, Script>("CanvasScaler")
        .Property("referenceSize", &CanvasScaler::ReferenceSize, &CanvasScaler::SetReferenceSize)
        .Property("matchHeight", &CanvasScaler::MatchHeight, &CanvasScaler::SetMatchHeight)
        .Property("fit", &CanvasScaler::FitMode, &CanvasScaler::SetFitMode);
static const auto groupType =
    Register<CanvasGroup, Script>("CanvasGroup")
        .Property("alpha", &CanvasGroup::Alpha, &CanvasGroup::SetAlpha)
        .Property("blocksHits", &CanvasGroup::BlocksHits, &CanvasGroup::SetBlocksHits);

// Made on first use, so it is there whenever the first canvas is enabled. The pointers own
// nothing: a canvas has to leave through OnDisabled before it dies.
static std::vector<Canvas*>& Active() {
  static std::vector<Canvas*> active;
  return active;
}

// ---- properties ----

int32_t Canvas::SortingOrder() const {
  // Goes up until a canvas overrides or has none above it. With 5 on the root and 9 on a nested
  // canvas, the nested one answers 5, and 9 once it overrides.
  const Canvas* above = overridesSorting_ ? nullptr : Above();
  return above ? above->SortingOrder() : order_;
}

void Canvas::SetSortingOrder(int32_t order) {
  order_ = order;
  MainLoop::Redraw();
}

void Canvas::SetOverridesSorting(bool on) {
  overridesSorting_ = on;
  MainLoop::Redraw();
}

void Canvas::SetMode(RenderMode mode) {
  mode_ = mode;
  // A change to World keeps the scale, size and position of the last fit, because Fit returns
  // early in that mode.
  Fit();
  MainLoop::Redraw();
}

Camera* Canvas::ViewCamera() const { return camera_ ? camera_.get() : Camera::Main(); }

void Canvas::SetViewCamera(Camera* camera) {
  camera_ = camera;
  MainLoop::Redraw();
}

// Starts at the parent's rect, so the canvas can't find itself. Null means that it counts as a
// root, both for Fit and for IsSeparate.
Canvas* Canvas::Above() const {
  const Rect* parent = Owner() ? Rect::Of(*Owner()).ParentRect() : nullptr;
  return parent ? parent->NearestCanvas() : nullptr;
}

void Canvas::OnAttached() {
  // Drawing and hit testing find the canvas through this pointer instead of searching the scripts
  // of each object.
  Rect::Of(*Owner()).parts.canvas = this;
  Fit();
}

void Canvas::OnEnabled() {
  Active().push_back(this);
  Fit();
}

void Canvas::OnDisabled() { std::erase(Active(), this); }

// ---- the screen ----

void Canvas::Fit() {
  // Nested canvases and those in the world keep the place they were given.
  if (!Owner() || mode_ == RenderMode::World || Above()) return;
  const CanvasScaler* scaler = Owner()->Get<CanvasScaler>();
  const Vec2 screen = Window::ScreenSize();
  const float scale = scaler ? scaler->ScaleFor(screen) : 1;
  Rect& rect = Rect::Of(*Owner());
  Owner()->SetLocalScale({scale, scale, scale});
  rect.SetPivot({0.5f, 0.5f});
  // The size is in design units: a screen of 1920x1080 with a reference of 1280x720 gives scale
  // 1.5 and size 1280x720. With the pivot in the middle, the position set below, (960, 540), is
  // the centre of the screen.
  rect.SetSize(screen * (1 / scale));
  Owner()->SetWorldPosition({screen.x / 2, screen.y / 2, 0});
}

void Canvas::FitToScreen() {
  static Vec2 last;
  // Costs one comparison while the size stays the same. Canvases enabled in between have been
  // fitted by OnEnabled.
  if (Window::ScreenSize() == last) return;
  last = Window::ScreenSize();
  for (Canvas* canvas : Active()) canvas->Fit();
}

Transform Canvas::ToScreen() const {
  const Canvas* root = this;
  while (const Canvas* above = root->Above()) root = above;
  // The root's mode decides; a nested canvas's own mode isn't asked. Without a camera, a world
  // canvas is treated like one on the screen.
  const Camera* camera = root->mode_ == RenderMode::World ? root->ViewCamera() : nullptr;
  return camera ? Picture::ToScreen(*camera) : Transform();
}

Vec2 Canvas::FromScreen(Vec2 point) const { return ToScreen().Inverse()(point); }

// ---- order ----

std::vector<Canvas*> Canvas::InDrawOrder() {
  struct Entry {
    bool inFront;  // of the world
    int32_t order;
    std::vector<int> place;  // in the tree
    Canvas* canvas;
  };
  std::vector<Entry> entries;
  for (Canvas* canvas : Active()) {
    // The others are drawn as a part of the canvas above them and must not get a second turn.
    if (!canvas->IsSeparate()) continue;
    Entry entry{canvas->mode_ != RenderMode::World, canvas->SortingOrder(), {}, canvas};
    // The path of sibling indexes is gathered from the canvas upward and then reversed, so that
    // comparison begins at the root. {0, 2} comes before {0, 2, 1}, and that before {0, 3}: a
    // canvas lies under those nested in it.
    for (const SceneObject* at = canvas->Owner(); at; at = at->Parent()) {
      entry.place.push_back(at->SiblingIndex());
    }
    std::reverse(entry.place.begin(), entry.place.end());
    entries.push_back(std::move(entry));
  }
  // False sorts before true, so world canvases come first and lie undermost, whatever their
  // sorting order. The place in the tree only settles equal orders.
  std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) {
    return std::tie(a.inFront, a.order, a.place) < std::tie(b.inFront, b.order, b.place);
  });
  std::vector<Canvas*> canvases;
  for (const Entry& entry : entries) canvases.push_back(entry.canvas);
  return canvases;
}

// ---- drawing ----

static Transform Place(const SceneObject& object) {
  const Vec3 position = object.LocalPosition();
  const Vec3 scale = object.LocalScale();
  return Transform::Of({position.x, position.y}, object.Rotation(), {scale.x, scale.y});
}

static Transform DrawnPlace(const SceneObject& object) {
  const Rect* rect = object.GetRect();
  if (!rect || rect->drawScale == 1) return Place(object);
  const float share = rect->drawScale;
  // The shift keeps the centre where it is: with a centre at 50 and a share of 0.9 it is 5, and 5
  // + 0.9 * 50 is 50 again.
  return Place(object) * Transform::Of(rect->LocalArea().Center() * (1 - share), 0, {share, share});
}

// What an object does to all below it: moves, fades and cuts it. Lasts as long as this does.
namespace {
class Surroundings {
 public:
  Surroundings(const SceneObject& object, DrawList& list) : list_(list) {
    // Comes before the clip, whose window is in this object's own space.
    list_.PushTransform(DrawnPlace(object));
    const Rect* rect = object.GetRect();
    const CanvasGroup* group = rect ? rect->parts.group.get() : nullptr;
    const Clip* clip = rect ? rect->parts.clip.get() : nullptr;
    fades_ = group && group->IsEnabled();
    clips_ = clip && clip->IsEnabled();
    visible_ = !fades_ || group->Alpha() > 0;
    if (fades_) list_.PushAlpha(group->Alpha());
    if (clips_) list_.PushClip(clip->Window());
  }
  // Pops in the reverse order of the pushes. The flags were noted at construction, so the pops
  // match the pushes even if a group or clip is switched in the meantime.
  ~Surroundings() {
    if (clips_) list_.PopClip();
    if (fades_) list_.PopAlpha();
    list_.PopTransform();
  }
  // A copy would pop everything a second time.
  Surroundings(const Surroundings&) = delete;
  Surroundings& operator=(const Surroundings&) = delete;
  bool IsVisible() const { return visible_; }

 private:
  DrawList& list_;
  bool fades_, clips_, visible_;
};
}  // namespace

// Canvases with an order of their own are drawn at their own turn.
static bool HasOwnTurn(const SceneObject& object) {
  const Rect* rect = object.GetRect();
  const Canvas* canvas = rect ? rect->parts.canvas.get() : nullptr;
  return canvas && canvas->IsEnabled() && canvas->OverridesSorting();
}

// The object's own graphic comes first, so children lie above it. The object passed in isn't
// checked for a turn of its own, since Canvas::Draw starts with just such a canvas.
static void DrawTree(const SceneObject& object, DrawList& list) {
  const Surroundings surroundings(object, list);
  if (!surroundings.IsVisible()) return;
  Graphic* graphic = object.GetRect() ? object.GetRect()->parts.graphic.get() : nullptr;
  // A graphic with alpha 0 is left out alone and its children are still drawn, whereas a group at
  // 0 hides the whole subtree.
  if (graphic && graphic->IsEnabled() && graphic->GetColor().a > 0) graphic->Draw(list);
  object.EachChild([&list](const SceneObject& child) {
    if (child.IsActive() && !HasOwnTurn(child)) DrawTree(child, list);
  });
}

// Draws an object inside of all that surrounds it, from the root down.
static void DrawWithin(const std::vector<const SceneObject*>& outer, size_t at, DrawList& list) {
  // outer[0] is the canvas's object and the last entry is the root. Recursion keeps the
  // surroundings of each level alive until the canvas is drawn; the graphics of those levels
  // aren't drawn here.
  if (at == 0) return DrawTree(*outer[0], list);
  const Surroundings surroundings(*outer[at], list);
  if (surroundings.IsVisible()) DrawWithin(outer, at - 1, list);
}

void Canvas::Draw(DrawList& list) const {
  std::vector<const SceneObject*> outer;
  for (const SceneObject* at = Owner(); at; at = at->Parent()) outer.push_back(at);
  list.PushTransform(ToScreen(), true);
  // Needs an owner, since the index would wrap around with an empty list.
  DrawWithin(outer, outer.size() - 1, list);
  list.PopTransform();
}

void Canvas::DrawAll(DrawList& list) {
  for (const Canvas* canvas : InDrawOrder()) canvas->Draw(list);
}

// ---- hits ----

static bool LetsHitsThrough(const Rect& rect, Vec2 point) {
  const CanvasGroup* group = rect.parts.group;
  // The caller returns before it looks at the children, so this lets hits through the whole
  // subtree, and a group further down can't block them again.
  if (group && group->IsEnabled() && (!group->BlocksHits() || group->Alpha() <= 0)) return true;
  const Clip* clip = rect.parts.clip;
  return clip && clip->IsEnabled() && !clip->Window().Contains(point);
}

// The point is in the parent's space.
static void CollectHits(SceneObject& object, Vec2 point, std::vector<SceneObject*>& hits) {
  const Vec3 scale = object.LocalScale();
  // A place with a zero scale has no inverse, and nothing of it can be seen.
  if (scale.x == 0 || scale.y == 0) return;
  // Uses Place and not DrawnPlace, so the area that takes hits stays the same when a look changes
  // drawScale.
  const Vec2 local = Place(object).Inverse()(point);
  Rect* rect = object.GetRect();
  if (rect && LetsHitsThrough(*rect, local)) return;

  std::vector<SceneObject*> children;
  object.EachChild([&children](SceneObject& child) {
    if (child.IsActive() && !HasOwnTurn(child)) children.push_back(&child);
  });
  // Later siblings are drawn above earlier ones and so are asked first. The object itself follows
  // after its children, which keeps the hits front to back.
  for (auto child = children.rbegin(); child != children.rend(); ++child) {
    CollectHits(**child, local, hits);
  }
  const Graphic* graphic = rect ? rect->parts.graphic.get() : nullptr;
  // The area limits only this object's own hit; children that reach beyond it have been asked
  // already. The colour's alpha isn't looked at, so an invisible graphic can still stop the
  // pointer.
  if (graphic && graphic->IsEnabled() && graphic->TakesHits() &&
      rect->LocalArea().Contains(local)) {
    hits.push_back(&object);
  }
}

// A single filter that refuses, on the object or anywhere above it, is enough. Each is asked with
// the camera of the canvas nearest to the filter, not to the object hit.
static bool PassesFilters(const SceneObject& object, Vec2 screenPoint) {
  for (const SceneObject* at = &object; at; at = at->Parent()) {
    for (const Ref<Script>& script : at->Scripts()) {
      HitFilter* filter = dynamic_cast<HitFilter*>(script.get());
      if (!filter || !script->IsActiveAndEnabled()) continue;
      const Canvas* canvas = at->GetRect() ? at->GetRect()->NearestCanvas() : nullptr;
      Camera* camera = canvas ? canvas->ViewCamera() : nullptr;
      if (!filter->IsRaycastLocationValid(screenPoint, camera)) return false;
    }
  }
  return true;
}

std::vector<SceneObject*> Canvas::HitTest(Vec2 screenPoint) {
  std::vector<SceneObject*> hits;
  const std::vector<Canvas*> canvases = InDrawOrder();
  for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
    SceneObject& object = *(*canvas)->Owner();
    // What surrounds the canvas counts too.
    bool open = true;
    // CollectHits begins at the canvas, so groups and clips further up are checked here. A rect
    // that can't turn the point into a local one doesn't stop the search.
    for (const SceneObject* at = object.Parent(); at && open; at = at->Parent()) {
      const Rect* rect = at->GetRect();
      const std::optional<Vec2> local = rect ? rect->ToLocal(screenPoint) : std::nullopt;
      open = !local || !LetsHitsThrough(*rect, *local);
    }
    if (!open) continue;
    // From the screen to the canvas's space and on to the parent's, which is where CollectHits
    // expects the point.
    const Vec2 point = (*canvas)->FromScreen(screenPoint);
    const SceneObject* parent = object.Parent();
    const Vec3 inParent =
        parent ? parent->ToLocal({point.x, point.y, 0}) : Vec3{point.x, point.y, 0};
    CollectHits(object, {inParent.x, inParent.y}, hits);
  }
  // Removal keeps the order of the remaining hits.
  std::erase_if(hits,
                [screenPoint](SceneObject* hit) { return !PassesFilters(*hit, screenPoint); });
  return hits;
}

// ---- scaler ----

void CanvasScaler::SetReferenceSize(Vec2 size) {
  reference_ = size;
  OnEnabled();
}

void CanvasScaler::SetMatchHeight(float share) {
  matchHeight_ = share;
  OnEnabled();
}

void CanvasScaler::SetFitMode(Fit fit) {
  fit_ = fit;
  OnEnabled();
}

float CanvasScaler::ScaleFor(Vec2 screen) const {
  // The logarithm of 0 isn't finite, and Fit divides by the result, so unusable sizes count as
  // scale 1.
  if (reference_.x <= 0 || reference_.y <= 0 || screen.x <= 0 || screen.y <= 0) return 1;
  const float x = screen.x / reference_.x;
  const float y = screen.y / reference_.y;
  // The smaller ratio shows the whole reference: at 1920x1440 with 1280x720 the ratios are 1.5 and
  // 2, and 1.5 leaves 960 units of height.
  if (fit_ == Fit::Expand) return std::min(x, y);
  // A mean of the logarithms, so that doubling and halving cancel out. Ratios of 1 and 4 at a
  // share of 0.5 give 2, not 2.5.
  return std::exp2(std::log2(x) * (1 - matchHeight_) + std::log2(y) * matchHeight_);
}

// The setters call this too, as a way to fit the canvas again. It does nothing without an owner or
// a canvas beside it.
void CanvasScaler::OnEnabled() {
  if (Canvas* canvas = Owner() ? Owner()->Get<Canvas>() : nullptr) canvas->Fit();
}

// ---- group ----

void CanvasGroup::OnAttached() { Rect::Of(*Owner()).parts.group = this; }

// The value isn't clamped; 0 and below both hide the subtree and let hits through.
void CanvasGroup::SetAlpha(float alpha) {
  if (alpha == alpha_) return;
  alpha_ = alpha;
  MainLoop::Redraw();
}

}  // namespace engine
