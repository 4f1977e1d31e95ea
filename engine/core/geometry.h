// Points, sizes, rectangles and colours. Interface coordinates grow upwards from the bottom-left
// corner.
#pragma once

#include <algorithm>
#include <cstdint>

namespace engine {

struct Vec2 {
  float x = 0, y = 0;
  friend bool operator==(const Vec2&, const Vec2&) = default;
  friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
  friend Vec2 operator*(Vec2 a, float k) { return {a.x * k, a.y * k}; }
  // Multiplies x and y separately: (2, 3) times (4, 5) is (8, 15).
  friend Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
};

struct Vec3 {
  float x = 0, y = 0, z = 0;
  friend bool operator==(const Vec3&, const Vec3&) = default;
  friend Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  friend Vec3 operator*(Vec3 a, float k) { return {a.x * k, a.y * k, a.z * k}; }
};

struct Area {
  Vec2 min, max;
  Vec2 Size() const { return max - min; }
  Vec2 Center() const { return (min + max) * 0.5f; }
  // The lower edges belong to the area, the upper ones don't, so of two areas side by side only
  // one contains a point on the shared edge.
  bool Contains(Vec2 p) const { return p.x >= min.x && p.x < max.x && p.y >= min.y && p.y < max.y; }
  bool IsEmpty() const { return max.x <= min.x || max.y <= min.y; }
  // The common part. Areas that lie apart give a max below min: 0 to 10 cut with 20 to 30 gives 20
  // to 10. Ask IsEmpty before using Size, which would be -10 here.
  Area Cut(const Area& other) const {
    return {{std::max(min.x, other.min.x), std::max(min.y, other.min.y)},
            {std::min(max.x, other.max.x), std::min(max.y, other.max.y)}};
  }
  friend bool operator==(const Area&, const Area&) = default;
};

// Distances from the four edges of a rectangle.
struct Edges {
  float left = 0, top = 0, right = 0, bottom = 0;
  bool IsZero() const { return left == 0 && top == 0 && right == 0 && bottom == 0; }
  friend bool operator==(const Edges&, const Edges&) = default;
};

// Opaque white unless set otherwise.
struct Color {
  uint8_t r = 255, g = 255, b = 255, a = 255;
  friend bool operator==(const Color&, const Color&) = default;
};

}  // namespace engine
