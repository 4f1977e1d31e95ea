// One frame as it is being put together: pictures, fills, meshes and texts, the first at the back.
// It is filled and shown within one frame.
//
// Positions are screen pixels from the bottom-left corner, or what the pushed transforms make of
// them. What shares a texture is drawn in one go; nearly everything does.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/text.h"
#include "engine/scene/geometry.h"

namespace engine {

class Sprite;

// Scales, turns and moves points of the plane.
struct Transform {
  Vec2 x{1, 0}, y{0, 1};  // where the axes go
  Vec2 origin;

  static Transform Of(Vec2 position, float degrees = 0, Vec2 scale = {1, 1});

  Vec2 operator()(Vec2 p) const { return origin + x * p.x + y * p.y; }
  friend Transform operator*(const Transform& outer, const Transform& inner) {
    return {outer(inner.x) - outer.origin, outer(inner.y) - outer.origin, outer(inner.origin)};
  }
  Transform Inverse() const;
  float Scale() const;  // of lengths, on average
};

struct Vertex {
  Vec2 position;
  Color color;
  Vec2 uv;  // within the sprite: 0, 0 bottom-left to 1, 1 top-right
};

class DrawList {
 public:
  void Clear();

  // ---- what holds for all that is drawn until it is popped ----
  void PushTransform(const Transform& local);  // within the present one
  void PopTransform();
  const Transform& Current() const { return transforms_.back(); }
  void PushClip(Area area);  // nothing shows outside; within the present clip
  void PopClip();
  bool IsVisible(Area area) const;  // whether the clip leaves anything of it
  void PushAlpha(float alpha);      // times the present one
  void PopAlpha();

  // ---- drawing ----
  void Fill(Area area, Color color);
  void Fill(Area area, Color top, Color bottom);
  void Line(Vec2 from, Vec2 to, float width, Color color);

  // Stretches the sprite over the area. Its slices keep their size, its bleed reaches outside.
  void Draw(const Sprite& sprite, Area area, Color tint = {});
  // Only a part of the stretched picture: fractions of the area from the bottom-left corner.
  void DrawPart(const Sprite& sprite, Area area, Area part, Color tint = {});
  // Repeats the sprite in its own size from the top-left corner.
  void Tile(const Sprite& sprite, Area area, Color tint = {});
  // Triangles by threes of indices. Without a sprite they are plain.
  void Mesh(const Sprite* sprite, std::span<const Vertex> vertices,
            std::span<const uint32_t> indices);

  // ---- for the renderer ----
  struct Corner {
    Vec2 position;  // from the top-left corner
    Color color;
    Vec2 uv;
  };
  struct Batch {
    int texture;
    uint32_t firstIndex;
    uint32_t indexCount;
  };
  const std::vector<Corner>& Corners() const { return corners_; }
  const std::vector<uint32_t>& Indices() const { return indices_; }
  const std::vector<Batch>& Batches() const { return batches_; }

 private:
  std::vector<Corner> corners_;
  std::vector<uint32_t> indices_;
  std::vector<Batch> batches_;
  std::vector<Transform> transforms_ = {Transform()};
  std::vector<Area> clips_;
  std::vector<float> alphas_ = {1};
};

}  // namespace engine
