// One frame as it is being put together: pictures, fills, meshes and texts, the first at the back.
// It is filled and shown within one frame.
//
// Positions are screen pixels from the bottom-left corner, or what the pushed transforms make of
// them. What shares a texture is drawn in one go; nearly everything does.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/geometry.h"

namespace engine {

class Sprite;
struct TexturePart;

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
  DrawList() { Clear(); }
  void Clear();

  // ---- what holds for all that is drawn until it is popped ----
  // Transforms work within the present one. Pictures and glyphs are made for the scale at which
  // things rest, and stretched while it is left for a while, as by a window that pops in. The
  // screen's scale is such a scale; a camera brings its own.
  void PushTransform(const Transform& local, bool rests = false);
  void PopTransform();
  const Transform& Current() const { return places_.back().transform; }
  void PushClip(Area area);  // nothing shows outside; within the present clip
  void PopClip();
  bool IsVisible(Area area) const;  // whether the clip leaves anything of it
  void PushAlpha(float alpha);      // times the present one
  void PopAlpha();

  // ---- drawing ----
  void Fill(Area area, Color color);
  void Fill(Area area, Color top, Color bottom);

  // Stretches the sprite over the area. Its slices keep their size, its bleed reaches outside.
  void Draw(const Sprite& sprite, Area area, Color tint = {});
  // Only a part of the stretched picture: fractions of the area from the bottom-left corner.
  void DrawPart(const Sprite& sprite, Area area, Area part, Color tint = {});
  // Triangles by threes of indices. Without a sprite they are plain.
  void Mesh(const Sprite* sprite, std::span<const Vertex> vertices,
            std::span<const uint32_t> indices);

  // ---- for those who bring textures of their own ----
  float RestScale() const;          // pixels a unit to make them for
  bool IsAtRest() const;            // upright, and at just that scale
  Vec2 ToPixels(Vec2 local) const;  // which count from the top-left corner
  void Draw(const TexturePart& part, Area area, Color color);
  void DrawPixels(const TexturePart& part, Vec2 topLeft, Color color);  // one to one

  // ---- for the window ----
  struct Corner {
    Vec2 position;
    Color color;
    Vec2 uv;
  };
  struct Batch {
    int page;   // of the texture pages, -1 for plain colour
    Area clip;  // empty when everything lies inside the clip anyway
    uint32_t firstIndex;
    uint32_t indexCount;
  };
  const std::vector<Corner>& Corners() const { return corners_; }
  const std::vector<int>& Indices() const { return indices_; }
  const std::vector<Batch>& Batches() const { return batches_; }

 private:
  struct Place {
    Transform transform;
    float restScale;
  };
  bool IsUpright() const;
  Area ToPixels(Area local) const;  // the smallest upright area around it
  Color WithAlpha(Color color) const;
  void Begin(int page, Area pixels);
  void AddCorners(Vec2 a, Vec2 b, Vec2 c, Vec2 d, Vec2 from, Vec2 to, Color color);
  void AddCell(const TexturePart& part, Area local, Area pixels, Color color);

  std::vector<Corner> corners_;
  std::vector<int> indices_;
  std::vector<Batch> batches_;
  std::vector<Place> places_;
  std::vector<Area> clips_;  // in pixels from the top-left corner
  std::vector<float> alphas_;
  float height_ = 0;  // of the screen
};

}  // namespace engine
