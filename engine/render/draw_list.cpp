/*
 * Gathers one frame's drawing as corners, indices and batches, in the order of the calls. Clear
 * starts a frame and must run first, as it reads the screen's size and scale. Stacks of places,
 * clips and alphas apply to the next call, and the top entry of each already includes those below.
 * Local areas pass through the transform into pixels, then Begin picks a batch and the corners and
 * indices are appended.
 */
#include "engine/render/draw_list.h"

#include <cmath>

#include "engine/render/picture_cache.h"
#include "engine/render/sprite.h"
#include "engine/render/texture_pages.h"
#include "engine/render/window.h"

namespace engine {

namespace {

// Halves go up, also when a sum of floats has just missed them, so that equal lengths stay equal.
float ToWhole(float pixels) { return std::floor(pixels + 0.501f); }

int AtLeastOne(float pixels) { return std::max(1, static_cast<int>(ToWhole(pixels))); }

bool IsInside(const Area& inner, const Area& outer) {
  return inner.min.x >= outer.min.x && inner.min.y >= outer.min.y && inner.max.x <= outer.max.x &&
         inner.max.y <= outer.max.y;
}

Area Grown(const Area& area, const Edges& edges) {
  return {{area.min.x - edges.left, area.min.y - edges.bottom},
          {area.max.x + edges.right, area.max.y + edges.top}};
}

// Both borders keep their size unless the whole is too short for them.
void CutInThree(float from, float to, float first, float last, float (&cuts)[4]) {
  // Borders of 30 and 10 in a length of 20 make tooMuch 2, so they shrink to 15 and 5 and leave
  // the middle no width. The 0.001 avoids dividing by zero.
  const float tooMuch = (first + last) / std::max(to - from, 0.001f);
  if (tooMuch > 1) {
    first /= tooMuch;
    last /= tooMuch;
  }
  cuts[0] = from;
  cuts[1] = from + first;
  cuts[2] = to - last;
  cuts[3] = to;
}

}  // namespace

// 90 degrees sends x to about (0, 1), a turn to the left. IsUpright tests for exact zeros, so 360
// degrees, whose float sine misses zero, doesn't count as upright.
Transform Transform::Of(Vec2 position, float degrees, Vec2 scale) {
  const float angle = degrees * 3.14159265f / 180;
  const float c = degrees == 0 ? 1 : std::cos(angle);
  const float s = degrees == 0 ? 0 : std::sin(angle);
  return {Vec2{c, s} * scale.x, Vec2{-s, c} * scale.y, position};
}

Transform Transform::Inverse() const {
  const float size = x.x * y.y - x.y * y.x;
  if (size == 0) return {{0, 0}, {0, 0}, {0, 0}};
  // Undoes the axes, then takes away where the old origin lands. For scale 2 and origin (10, 0),
  // size is 4, the axes become 0.5 and the origin (-5, 0), so 10 returns to 0.
  const Transform turn{{y.y / size, -x.y / size}, {-y.x / size, x.x / size}, {0, 0}};
  return {turn.x, turn.y, turn(origin) * -1};
}

float Transform::Scale() const { return std::sqrt(std::abs(x.x * y.y - x.y * y.x)); }

// ---- what holds for all that is drawn ----

void DrawList::Clear() {
  corners_.clear();
  indices_.clear();
  batches_.clear();
  const Vec2 screen = Window::ScreenSize();
  height_ = screen.y;
  // Each stack starts with one entry that the Pop methods leave in place, so back() stays valid
  // even after a surplus pop.
  places_ = {{Transform(), Window::Scale()}};
  clips_ = {{{0, 0}, screen}};
  alphas_ = {1};
}

void DrawList::PushTransform(const Transform& local, bool rests) {
  const Transform whole = Current() * local;
  places_.push_back({whole, rests ? whole.Scale() : places_.back().restScale});
}

void DrawList::PopTransform() {
  if (places_.size() > 1) places_.pop_back();
}

void DrawList::PushClip(Area area) {
  const Area pixels = ToPixels(area);
  // Rounded like the corners in AddCell, so that clip and picture edges agree. A nested clip can
  // only shrink the present one. When turned, the clip is the upright box around the area.
  const Area whole{{ToWhole(pixels.min.x), ToWhole(pixels.min.y)},
                   {ToWhole(pixels.max.x), ToWhole(pixels.max.y)}};
  clips_.push_back(clips_.back().Cut(whole));
}

void DrawList::PopClip() {
  if (clips_.size() > 1) clips_.pop_back();
}

bool DrawList::IsVisible(Area area) const {
  return alphas_.back() > 0 && !clips_.back().Cut(ToPixels(area)).IsEmpty();
}

void DrawList::PushAlpha(float alpha) {
  alphas_.push_back(alphas_.back() * std::clamp(alpha, 0.0f, 1.0f));
}

void DrawList::PopAlpha() {
  if (alphas_.size() > 1) alphas_.pop_back();
}

float DrawList::RestScale() const {
  const Place& place = places_.back();
  const float scale = place.transform.Scale();
  const float ratio = scale / place.restScale;
  // Near the rest its pictures are simply stretched. Beyond, the ratio goes up to the next power
  // of the square root of 2: 0.6 gives 0.71 and 2.1 gives 2.83. The 0.01 keeps the logarithm
  // finite at scale 0.
  if (ratio > 0.7f && ratio < 1.3f) return place.restScale;
  // Far from the rest: a few sizes serve whatever grows or shrinks.
  return place.restScale * std::exp2(std::ceil(2 * std::log2(std::max(ratio, 0.01f))) / 2);
}

// ---- from units to pixels ----

bool DrawList::IsAtRest() const {
  // A product of scales may miss the rest by a trifle.
  const Transform& at = Current();
  const float scale = places_.back().restScale;
  return IsUpright() && std::abs(at.x.x - scale) < scale * 1e-4f &&
         std::abs(at.y.y - scale) < scale * 1e-4f;
}

bool DrawList::IsUpright() const { return Current().x.y == 0 && Current().y.x == 0; }

Vec2 DrawList::ToPixels(Vec2 local) const {
  const Vec2 p = Current()(local);
  return {p.x, height_ - p.y};
}

Area DrawList::ToPixels(Area local) const {
  const Vec2 corners[] = {ToPixels(local.min), ToPixels(local.max),
                          ToPixels(Vec2{local.min.x, local.max.y}),
                          ToPixels(Vec2{local.max.x, local.min.y})};
  Area around{corners[0], corners[0]};
  for (const Vec2 corner : corners) {
    around.min = {std::min(around.min.x, corner.x), std::min(around.min.y, corner.y)};
    around.max = {std::max(around.max.x, corner.x), std::max(around.max.y, corner.y)};
  }
  return around;
}

Color DrawList::WithAlpha(Color color) const {
  color.a = static_cast<uint8_t>(std::lround(static_cast<float>(color.a) * alphas_.back()));
  return color;
}

// ---- drawing ----

// What lies inside the clip can share a batch with anything; only what crosses it needs it.
void DrawList::Begin(int page, Area pixels) {
  const Area& clip = clips_.back();
  const bool needsClip = !IsInside(pixels, clip);
  if (!batches_.empty() && batches_.back().page == page) {
    const Area& present = batches_.back().clip;
    // Only the last batch is tried, as joining an earlier one would change what lies in front.
    // Pixels that cross the clip need the very same one; others fit a batch without a clip or with
    // one that holds them.
    if (needsClip ? present == clip : present.IsEmpty() || IsInside(pixels, present)) return;
  }
  // The batch starts at the present end of the indices, so callers must append theirs after Begin.
  batches_.push_back({page, needsClip ? clip : Area{}, static_cast<uint32_t>(indices_.size()), 0});
}

void DrawList::AddCorners(Vec2 a, Vec2 b, Vec2 c, Vec2 d, Vec2 from, Vec2 to, Color color) {
  // The corners run clockwise from the top left, with the triangles abc and acd. Begin must have
  // run before, as the count goes to the last batch.
  const int first = static_cast<int>(corners_.size());
  corners_.insert(
      corners_.end(),
      {{a, color, from}, {b, color, {to.x, from.y}}, {c, color, to}, {d, color, {from.x, to.y}}});
  indices_.insert(indices_.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
  batches_.back().indexCount += 6;
}

void DrawList::DrawPixels(const TexturePart& part, Vec2 topLeft, Color color) {
  const Area pixels{topLeft, topLeft + part.Size()};
  if (pixels.Cut(clips_.back()).IsEmpty()) return;
  Begin(part.page, pixels);
  AddCorners(pixels.min, {pixels.max.x, pixels.min.y}, pixels.max, {pixels.min.x, pixels.max.y},
             part.uv, part.uv + part.texel * part.Size(), WithAlpha(color));
}

void DrawList::Draw(const TexturePart& part, Area area, Color color) {
  if (IsVisible(area)) AddCell(part, area, {{0, 0}, part.Size()}, WithAlpha(color));
}

// A rectangle of the present units, which shows an area of the part's pixels.
void DrawList::AddCell(const TexturePart& part, Area local, Area pixels, Color color) {
  if (local.IsEmpty()) return;
  Vec2 corners[] = {ToPixels(Vec2{local.min.x, local.max.y}), ToPixels(local.max),
                    ToPixels(Vec2{local.max.x, local.min.y}), ToPixels(local.min)};
  if (IsUpright()) {
    // Cells that share an edge round it alike, 10.5 to 11 in both, so no gap shows. A cell whose
    // opposite edges round to the same pixel is dropped. Turned cells keep their fractions.
    for (Vec2& corner : corners) corner = {ToWhole(corner.x), ToWhole(corner.y)};
    if (corners[0].x == corners[2].x || corners[0].y == corners[2].y) return;
  }
  Begin(part.page, ToPixels(local));
  AddCorners(corners[0], corners[1], corners[2], corners[3], part.uv + part.texel * pixels.min,
             part.uv + part.texel * pixels.max, color);
}

void DrawList::Fill(Area area, Color color) { Fill(area, color, color); }

void DrawList::Fill(Area area, Color top, Color bottom) {
  if (!IsVisible(area)) return;
  const size_t first = corners_.size();
  AddCell(TexturePart(), area, {}, WithAlpha(top));
  // AddCell may have added nothing, and then no corners are there to recolour. Otherwise the third
  // and fourth are the bottom ones.
  if (corners_.size() == first || top == bottom) return;
  corners_[first + 2].color = corners_[first + 3].color = WithAlpha(bottom);
}

void DrawList::Draw(const Sprite& sprite, Area area, Color tint) {
  const Area box = Grown(area, sprite.bleed);
  if (box.IsEmpty() || tint.a == 0 || !IsVisible(box)) return;
  const float rest = RestScale();
  const Color color = WithAlpha(tint);

  if (sprite.slice.IsZero()) {
    Vec2 size = box.Size() * rest;
    if (IsAtRest()) {  // neighbours meet, so their widths can differ by one
      // Counts the pixels that AddCell will cover: 10.4 to 20.6 becomes 10 to 21, so 11 pixels,
      // though the width of 10.2 alone would round to 10.
      const Area pixels = ToPixels(box);
      size = {ToWhole(pixels.max.x) - ToWhole(pixels.min.x),
              ToWhole(pixels.max.y) - ToWhole(pixels.min.y)};
    }
    const TexturePart& part = PictureCache::Get(sprite, AtLeastOne(size.x), AtLeastOne(size.y));
    AddCell(part, box, {{0, 0}, part.Size()}, color);
    return;
  }

  // Made for the sprite's own size rather than the box, so that the borders aren't stretched along
  // with the middle.
  const TexturePart& part = PictureCache::Get(sprite, AtLeastOne(sprite.Size().x * rest),
                                              AtLeastOne(sprite.Size().y * rest));
  const Vec2 size = part.Size();
  const Vec2 detail = size * Vec2{1 / sprite.Size().x, 1 / sprite.Size().y};
  // Cuts fall on whole pixels of the picture. For a sprite 20 wide at rest 1.25, size is 25 and
  // detail 1.25; a slice of 5 is cut at 6 and takes 6 / 1.25 = 4.8 units of the box.
  const Edges slice{ToWhole(sprite.slice.left * detail.x), ToWhole(sprite.slice.top * detail.y),
                    ToWhole(sprite.slice.right * detail.x),
                    ToWhole(sprite.slice.bottom * detail.y)};
  float u[4], v[4], x[4], y[4];
  CutInThree(0, size.x, slice.left, slice.right, u);
  CutInThree(0, size.y, slice.top, slice.bottom, v);
  CutInThree(box.min.x, box.max.x, slice.left / rest, slice.right / rest, x);
  // y counts from the bottom and v from the top, so the two slices change places and row 0 takes
  // y[2] to y[3].
  CutInThree(box.min.y, box.max.y, slice.bottom / rest, slice.top / rest, y);
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      AddCell(part, {{x[column], y[2 - row]}, {x[column + 1], y[3 - row]}},
              {{u[column], v[row]}, {u[column + 1], v[row + 1]}}, color);
    }
  }
}

void DrawList::DrawPart(const Sprite& sprite, Area area, Area part, Color tint) {
  const Area box = Grown(area, sprite.bleed);
  const Vec2 size = area.Size();
  // The bleed belongs to the outermost parts.
  const Area shown{{part.min.x <= 0 ? box.min.x : area.min.x + size.x * part.min.x,
                    part.min.y <= 0 ? box.min.y : area.min.y + size.y * part.min.y},
                   {part.max.x >= 1 ? box.max.x : area.min.x + size.x * part.max.x,
                    part.max.y >= 1 ? box.max.y : area.min.y + size.y * part.max.y}};
  // The whole sprite is laid out and then clipped, so its slices stay in place. In an area from 0
  // to 100 with a right bleed of 4, a part up to 0.5 ends at 50, one up to 1 at 104.
  PushClip(shown);
  Draw(sprite, area, tint);
  PopClip();
}

void DrawList::Mesh(const Sprite* sprite, std::span<const Vertex> vertices,
                    std::span<const uint32_t> indices) {
  if (vertices.empty() || indices.empty()) return;
  Area around{vertices[0].position, vertices[0].position};
  for (const Vertex& vertex : vertices) {
    around.min = {std::min(around.min.x, vertex.position.x),
                  std::min(around.min.y, vertex.position.y)};
    around.max = {std::max(around.max.x, vertex.position.x),
                  std::max(around.max.y, vertex.position.y)};
  }
  if (!IsVisible(around)) return;

  TexturePart part;
  if (sprite) {
    const Vec2 pixels = sprite->Size() * RestScale();
    part = PictureCache::Get(*sprite, AtLeastOne(pixels.x), AtLeastOne(pixels.y));
  }
  // The picture's extent within its page. Vertices count v from the bottom and the page from the
  // top, hence the 1 - uv.y below.
  const Vec2 size = part.texel * part.Size();
  Begin(part.page, ToPixels(around));
  const int first = static_cast<int>(corners_.size());
  for (const Vertex& vertex : vertices) {
    corners_.push_back({ToPixels(vertex.position), WithAlpha(vertex.color),
                        part.uv + size * Vec2{vertex.uv.x, 1 - vertex.uv.y}});
  }
  // Left-over indices that make no whole triangle are dropped: 8 count as 6.
  const size_t count = indices.size() / 3 * 3;
  for (size_t i = 0; i < count; ++i) {
    // An index past the end becomes the last vertex, so it can't reach corners of another drawing.
    const uint32_t index =
        std::min<uint32_t>(indices[i], static_cast<uint32_t>(vertices.size() - 1));
    indices_.push_back(first + static_cast<int>(index));
  }
  batches_.back().indexCount += static_cast<uint32_t>(count);
}

}  // namespace engine
