/*
 * Remembers for a net of points how clearly each was ever seen, and paints darkness from that.
 * When the target has moved by the end of a frame, its position becomes the eye and the points
 * within sight are raised in the memory. Drawing takes the clearer of present sight and thinned
 * memory at each point and lays one mesh over the visible area. Enabled objects enter themselves
 * in a shared list, which the static drawing call walks.
 */
#include "engine/map/fog_of_war.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/render/draw_list.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_object.h"

namespace engine {

static const auto type = Register<FogOfWar, Script>("FogOfWar")
                             .Fields<&FogOfWar::sight, &FogOfWar::softness, &FogOfWar::thinFog>()
                             .Property("target", &FogOfWar::Target, &FogOfWar::SetTarget)
                             .Methods<&FogOfWar::Initialize>();

constexpr float kNet = 0.5f;  // world units from point to point

static std::vector<FogOfWar*>& Shown() {
  static auto* shown = new std::vector<FogOfWar*>;
  return *shown;
}

// The cast keeps a negative x from spreading its sign bits over y: (-1, 2) has 2 in the upper half
// and 0xFFFFFFFF in the lower.
static int64_t KeyOf(Cell point) { return int64_t{point.y} << 32 | static_cast<uint32_t>(point.x); }

static Vec2 PlaceOf(Cell point) {
  return Vec2{static_cast<float>(point.x), static_cast<float>(point.y)} * kNet;
}

void FogOfWar::OnEnabled() { Shown().push_back(this); }
void FogOfWar::OnDisabled() { std::erase(Shown(), this); }

void FogOfWar::SetTarget(SceneObject* target) {
  target_ = target;
  // An empty eye equals no position, so the call below explores at once, even when the new target
  // stands where the old one did.
  eye_.reset();
  OnAfterFrame();
  MainLoop::Redraw();
}

void FogOfWar::Initialize() {
  explored_.clear();
  eye_.reset();
  OnAfterFrame();
  MainLoop::Redraw();
}

void FogOfWar::OnAfterFrame() {
  if (!target_) return;
  const Vec3 place = target_->WorldPosition();
  const Vec2 eye{place.x, place.y};
  if (eye_ == eye) return;
  eye_ = eye;
  Explore();
  MainLoop::Redraw();
}

// ---- what is seen ----

float FogOfWar::SeenNow(Vec2 world) const {
  if (!eye_ || !target_) return 0;
  const Vec2 way = world - *eye_;
  const float inside = sight - std::hypot(way.x, way.y);
  // With sight 3 and softness 1.2, a point 2.4 away gives 0.6 / 1.2 = 0.5, and up to 1.8 away it
  // gives 1. The lower bound on softness prevents a division by zero.
  const float share = std::clamp(inside / std::max(softness, 0.01f), 0.0f, 1.0f);
  return share * share * (3 - 2 * share);
}

float FogOfWar::SeenBefore(Cell point) const {
  const auto found = explored_.find(KeyOf(point));
  return found == explored_.end() ? 0 : found->second;
}

void FogOfWar::Explore() {
  const Cell from{Floor((eye_->x - sight) / kNet), Floor((eye_->y - sight) / kNet)};
  const Cell to{Ceil((eye_->x + sight) / kNet), Ceil((eye_->y + sight) / kNet)};
  for (int y = from.y; y <= to.y; ++y) {
    for (int x = from.x; x <= to.x; ++x) {
      const float seen = SeenNow(PlaceOf({x, y}));
      // Skipped before the look-up below, which would otherwise add an entry for each unseen
      // point.
      if (seen <= 0) continue;
      float& best = explored_[KeyOf({x, y})];
      best = std::max(best, seen);
    }
  }
}

float FogOfWar::DarknessAt(Vec2 world) const {
  const Cell nearest{Round(world.x / kNet), Round(world.y / kNet)};
  // A point once seen fully and now out of sight keeps 1 - 1 * (1 - 0.55) = 0.55 darkness.
  return 1 - std::max(SeenNow(world), SeenBefore(nearest) * (1 - thinFog));
}

// ---- drawing ----

void FogOfWar::Draw(DrawList& list, Area visible) const {
  const Cell from{Floor(visible.min.x / kNet), Floor(visible.min.y / kNet)};
  const Cell to{Ceil(visible.max.x / kNet), Ceil(visible.max.y / kNet)};
  const int columns = to.x - from.x + 1;
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
  for (int y = from.y; y <= to.y; ++y) {
    for (int x = from.x; x <= to.x; ++x) {
      const Vec2 place = PlaceOf({x, y});
      const uint8_t darkness = static_cast<uint8_t>(std::lround(DarknessAt(place) * 255));
      vertices.push_back({place, {10, 8, 7, darkness}});
      if (x == to.x || y == to.y) continue;
      // Vertices lie row by row: with 4 columns, column 2 of row 1 gives a = 6, b = 7, c = 10, d =
      // 11.
      const uint32_t a = static_cast<uint32_t>((y - from.y) * columns + x - from.x);
      const uint32_t b = a + 1, c = a + static_cast<uint32_t>(columns), d = c + 1;
      indices.insert(indices.end(), {c, d, b, c, b, a});  // as rectangles go, which are quick
    }
  }
  list.Mesh(nullptr, vertices, indices);
}

void FogOfWar::DrawAll(DrawList& list, Area visible) {
  for (const FogOfWar* fog : Shown()) {
    if (fog->IsAlive()) fog->Draw(list, visible);
  }
}

}  // namespace engine
