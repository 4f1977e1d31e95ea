/*
 * Draws triangles, plain or with a texture, into a buffer of 32-bit pixels. Draw goes through the
 * batches in order, since later ones lie over earlier ones, and gives a Painter the page and the
 * clip of the batch. Two triangles that form an upright rectangle take a quick way, row by row:
 * PictureRows stretches pictures, DrawShades blends the colours of corners and LayPlainRow fills.
 * What DrawRectangle refuses goes to DrawTriangle, which tests and shades single pixels. Colours
 * are not multiplied by their alpha beforehand; that happens when a pixel is laid.
 */
#include "engine/render/software_renderer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "engine/render/draw_list.h"
#include "engine/render/texture_pages.h"

#pragma GCC optimize("O3")  // the loops over pixels are a third faster

namespace engine {

namespace {

using Corner = DrawList::Corner;
using Target = SoftwareRenderer::Target;

struct Box {  // whole pixels, the ends left out
  int left, top, right, bottom;
  int Width() const { return right - left; }
  int Height() const { return bottom - top; }
  bool IsEmpty() const { return right <= left || bottom <= top; }
  // Boxes that don't meet give one whose ends lie before its starts, so ask IsEmpty before using
  // the width or height.
  Box Cut(const Box& other) const {
    return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
            std::min(bottom, other.bottom)};
  }
};

// ---- single pixels ----

// A share of 255 as one of 256, so that dividing is a shift.
uint32_t Share(uint32_t byte) { return byte + (byte >> 7); }

// Works on two channels at once, with a gap of 8 bits above each. The shares add up to 256, so a
// channel reaches at most 255 * 256 = 65280, which fits into 16 bits and can't spill into its
// neighbour. The share has to be from 0 to 256.
uint32_t Mix(uint32_t from, uint32_t to, uint32_t share) {
  const uint32_t redBlue = (from & 0xFF00FF) * (256 - share) + (to & 0xFF00FF) * share;
  const uint32_t alphaGreen = (from >> 8 & 0xFF00FF) * (256 - share) + (to >> 8 & 0xFF00FF) * share;
  return (redBlue >> 8 & 0xFF00FF) | (alphaGreen & 0xFF00FF00);
}

struct Tint {
  explicit Tint(Color c) : r(Share(c.r)), g(Share(c.g)), b(Share(c.b)), a(Share(c.a)) {}
  // Share gives 256 for 255 and at most 255 for anything less, so bit 8 survives the "and" only if
  // all four are full.
  bool IsNone() const { return (r & g & b & a) == 256; }
  // A factor of 256 leaves a channel as it is: 255 * 256 >> 8 is 255. With 255 as the factor it
  // would drop to 254.
  uint32_t operator()(uint32_t pixel) const {
    return (pixel >> 24) * a >> 8 << 24 | (pixel >> 16 & 0xFF) * r >> 8 << 16 |
           (pixel >> 8 & 0xFF) * g >> 8 << 8 | (pixel & 0xFF) * b >> 8;
  }
  uint32_t r, g, b, a;
};

// The highest byte gets mixed as well and means nothing afterwards: alpha 128 over 255 leaves 191.
// Readers of the target have to ignore it.
void Lay(uint32_t pixel, uint32_t& on) {
  const uint32_t alpha = pixel >> 24;
  if (alpha == 0) return;
  on = alpha == 255 ? pixel : Mix(on, pixel, Share(alpha));
}

// ---- rows ----

void LayRow(const uint32_t* from, int count, const Tint& tint, uint32_t* on) {
  if (tint.IsNone()) {
    for (int i = 0; i < count; ++i) Lay(from[i], on[i]);
    return;
  }
  // Letters and icons are all white.
  const uint32_t white = tint(0xFFFFFF);
  // For white pixels the tinted colour is known beforehand, with alpha 0, and just the pixel's own
  // alpha has to be scaled and put in. Others go through the whole tint.
  for (int i = 0; i < count; ++i) {
    const uint32_t pixel = from[i];
    if (pixel >> 24 == 0) continue;
    const bool isWhite = (pixel & 0xFFFFFF) == 0xFFFFFF;
    Lay(isWhite ? white | (pixel >> 24) * tint.a >> 8 << 24 : tint(pixel), on[i]);
  }
}

void LayPlainRow(uint32_t pixel, int count, uint32_t* on) {
  const uint32_t alpha = pixel >> 24;
  if (alpha == 255) {
    std::fill(on, on + count, pixel);
  } else if (alpha > 0) {
    for (int i = 0; i < count; ++i) on[i] = Mix(on[i], pixel, Share(alpha));
  }
}

// ---- rectangles ----

// Where a pixel of a stretched picture comes from: between two of the original.
struct Between {
  int first, second;
  uint32_t share;  // of the second, of 256
  // Compares the middles of pixels, hence the halves. Stretching 2 pixels to 4 gives the places
  // -0.25, 0.25, 0.75 and 1.25. The outer two are held at the edge with share 0; the inner two mix
  // both pixels with shares 64 and 192.
  Between(int at, int length, int original) {
    const float place = (static_cast<float>(at) + 0.5f) * static_cast<float>(original) /
                            static_cast<float>(length) -
                        0.5f;
    const float whole = std::floor(place);
    first = std::clamp(static_cast<int>(whole), 0, original - 1);
    second = std::clamp(static_cast<int>(whole) + 1, 0, original - 1);
    share = first == second ? 0 : static_cast<uint32_t>((place - whole) * 256);
  }
};

// Stretches one part of a page to a rectangle, first downwards in Row, then across in Lay. It
// holds a reference to the page and reuses its buffers from row to row, so it is meant for one
// rectangle at a time.
class PictureRows {
 public:
  PictureRows(const TexturePages::Page& page, Box part, int width, int height)
      : page_(page), part_(part), width_(width), height_(height) {}

  // Row `y` of the stretched picture onto the pixels from `left` to `right`.
  void Lay(int y, int left, int right, const Tint& tint, uint32_t* on) {
    const uint32_t* row = Row(y);
    // Nothing shines through, is stretched across or tinted, so the pixels can be copied as they
    // are.
    if (page_.isOpaque && width_ == part_.Width() && tint.IsNone()) {
      std::copy(row + left, row + right, on);
      return;
    }
    if (width_ == part_.Width()) return LayRow(row + left, right - left, tint, on);
    // The stretched parts of panels are plain in this direction.
    const uint32_t first = row[0];
    if (std::all_of(row, row + part_.Width(), [first](uint32_t pixel) { return pixel == first; })) {
      return LayPlainRow(tint(first), right - left, on);
    }
    // Only the visible columns are made. Their places still count from the left end of the whole
    // picture, so a clip doesn't shift it.
    wide_.resize(static_cast<size_t>(right - left));
    for (int x = left; x < right; ++x) {
      const Between at(x, width_, part_.Width());
      wide_[x - left] = at.share ? Mix(row[at.first], row[at.second], at.share) : row[at.first];
    }
    LayRow(wide_.data(), right - left, tint, on);
  }

 private:
  const uint32_t* Original(int y) const { return page_.Row(part_.top + y) + part_.left; }

  // Gives a row of the page itself where no mixing is needed, otherwise the buffer row_, which
  // holds until the next call.
  const uint32_t* Row(int y) {
    if (height_ == part_.Height()) return Original(y);
    const Between at(y, height_, part_.Height());
    const uint32_t* const first = Original(at.first);
    const uint32_t* const second = Original(at.second);
    if (at.share == 0) return first;
    row_.resize(static_cast<size_t>(part_.Width()));
    for (size_t x = 0; x < row_.size(); ++x) {
      // Mixing two equal pixels would give the same pixel; the comparison only saves the work.
      row_[x] = first[x] == second[x] ? first[x] : Mix(first[x], second[x], at.share);
    }
    return row_.data();
  }

  const TexturePages::Page& page_;
  Box part_;
  int width_, height_;
  std::vector<uint32_t> row_, wide_;
};

uint32_t ToPixel(Color c) {
  return static_cast<uint32_t>(c.a) << 24 | static_cast<uint32_t>(c.r) << 16 |
         static_cast<uint32_t>(c.g) << 8 | c.b;
}

// Halves go up: 10.5 becomes 11 and -0.5 becomes 0. Rectangles with a common edge round it alike,
// so neither a gap nor an overlap appears between them.
int ToWhole(float pixels) { return static_cast<int>(std::floor(pixels + 0.5f)); }

class Painter {
 public:
  // The clip is cut to the target here, which keeps all later writes inside the buffer. The target
  // and the page are not copied and have to outlive the painter.
  Painter(const Target& target, const TexturePages::Page* page, Box clip)
      : target_(target), page_(page), clip_(clip.Cut({0, 0, target.width, target.height})) {}

  // Two triangles that are an upright rectangle, as nearly all are: a picture or plain, of one
  // colour, or plain and shaded.
  bool DrawRectangle(const Corner& a, const Corner& b, const Corner& c, const Corner& d) const {
    const bool isUpright = a.position.y == b.position.y && c.position.y == d.position.y &&
                           a.position.x == d.position.x && b.position.x == c.position.x &&
                           a.position.x < b.position.x && a.position.y < c.position.y;
    const bool isShaded = a.color != b.color || a.color != c.color || a.color != d.color;
    if (!isUpright || (isShaded && page_)) return false;
    const Box box{ToWhole(a.position.x), ToWhole(a.position.y), ToWhole(c.position.x),
                  ToWhole(c.position.y)};
    const Box shown = box.Cut(clip_);
    if (shown.IsEmpty()) return true;
    if (isShaded) {
      DrawShades(box, shown, {a.color, b.color, c.color, d.color});
      return true;
    }
    if (!page_) {
      for (int y = shown.top; y < shown.bottom; ++y) {
        LayPlainRow(ToPixel(a.color), shown.Width(), At(shown.left, y));
      }
      return true;
    }
    const float width = static_cast<float>(page_->width),
                height = static_cast<float>(page_->height);
    const Box part{ToWhole(a.uv.x * width), ToWhole(a.uv.y * height), ToWhole(c.uv.x * width),
                   ToWhole(c.uv.y * height)};
    // The ends lie before the starts, or the part rounds to nothing; PictureRows needs at least
    // one pixel in both directions.
    if (part.IsEmpty()) return false;  // mirrored
    PictureRows rows(*page_, part, box.Width(), box.Height());
    const Tint tint(a.color);
    for (int y = shown.top; y < shown.bottom; ++y) {
      // Rows and columns count from the box and not from its visible part, so the picture stays in
      // place under a clip.
      rows.Lay(y - box.top, shown.left - box.left, shown.right - box.left, tint, At(shown.left, y));
    }
    return true;
  }

  // Pixels on an edge that two triangles share belong to one of them.
  void DrawTriangle(const Corner* a, const Corner* b, const Corner* c) const {
    // Side is positive for corners that run clockwise on the screen, where y points down. Swapping
    // two corners turns the others round, so that inside is positive for all three edges below.
    if (Side(*a, *b, c->position) < 0) std::swap(b, c);
    // Twice the area. Corners on one line give 0 and leave nothing to fill, nor anything to divide
    // by.
    const float size = Side(*a, *b, c->position);
    if (size <= 0) return;
    const auto [left, right] = std::minmax({a->position.x, b->position.x, c->position.x});
    const auto [top, bottom] = std::minmax({a->position.y, b->position.y, c->position.y});
    // One pixel wider on all sides, because rounding could cut off pixels at the rim; the test of
    // the edges decides.
    const Box box =
        Box{ToWhole(left) - 1, ToWhole(top) - 1, ToWhole(right) + 1, ToWhole(bottom) + 1}.Cut(
            clip_);
    for (int y = box.top; y < box.bottom; ++y) {
      for (int x = box.left; x < box.right; ++x) {
        const Vec2 p{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
        // Each is twice the area of the triangle between the point and the edge opposite that
        // corner. Divided by the size, they are the shares of the corners and add up to 1.
        const float nearA = Side(*b, *c, p), nearB = Side(*c, *a, p), nearC = Side(*a, *b, p);
        if (!Owns(nearA, *b, *c) || !Owns(nearB, *c, *a) || !Owns(nearC, *a, *b)) continue;
        Lay(Shade(*a, *b, *c, nearA / size, nearB / size, nearC / size), *At(x, y));
      }
    }
  }

 private:
  // The colours of the corners, clockwise from the top left, run into each other.
  void DrawShades(Box box, Box shown, std::array<Color, 4> colors) const {
    using Shade = std::array<float, 4>;
    const auto mixed = [](Color from, Color to, float share) {
      const auto mix = [share](uint8_t x, uint8_t y) {
        return static_cast<float>(x) + (static_cast<float>(y) - static_cast<float>(x)) * share;
      };
      // Alpha comes first, then red, green and blue: the loop below pushes the channels into the
      // pixel in this order.
      return Shade{mix(from.a, to.a), mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b)};
    };
    // Colours run across in fixed point with 16 bits of fraction, so a pixel costs one addition
    // per channel. Cutting the step off loses less than 1/65536 per pixel, which is under 1/16 of
    // a level after 4096 pixels.
    constexpr float kOne = 1 << 16;
    for (int y = shown.top; y < shown.bottom; ++y) {
      const float down =
          (static_cast<float>(y - box.top) + 0.5f) / static_cast<float>(box.Height());
      const Shade left = mixed(colors[0], colors[3], down),
                  right = mixed(colors[1], colors[2], down);
      std::array<int32_t, 4> value, step;  // of 65536
      for (size_t i = 0; i < value.size(); ++i) {
        // The slope comes from the whole box and the start from the visible part. From 0 to 100
        // over 10 pixels the slope is 10; the first pixel gets 0 + 10 * 0.5 + 0.5 = 5.5, cut to 5,
        // and the next 15.
        const float slope = (right[i] - left[i]) / static_cast<float>(box.Width());
        const float start = static_cast<float>(shown.left - box.left) + 0.5f;
        step[i] = static_cast<int32_t>(slope * kOne);
        value[i] = static_cast<int32_t>((left[i] + slope * start + 0.5f) * kOne);
      }
      uint32_t* on = At(shown.left, y);
      for (int x = shown.left; x < shown.right; ++x, ++on) {
        uint32_t pixel = 0;
        for (size_t i = 0; i < value.size(); ++i) {
          pixel = pixel << 8 | static_cast<uint32_t>(value[i] >> 16);
          value[i] += step[i];
        }
        Lay(pixel, *on);
      }
    }
  }

  // The cross product: positive if the point lies to the right of the way, seen along it, 0 if on
  // it. For the way from (0, 0) to (10, 0) and the point (10, 10) it is 100.
  static float Side(const Corner& from, const Corner& to, Vec2 p) {
    const Vec2 way = to.position - from.position, at = p - from.position;
    return way.x * at.y - way.y * at.x;
  }
  static bool Owns(float side, const Corner& from, const Corner& to) {
    // A point exactly on an edge belongs to the triangle if the edge goes up or straight to the
    // right, which are the left and top edges of a clockwise one. The neighbour runs along the
    // same edge the other way, so just one of the two owns it.
    if (side != 0) return side > 0;
    const Vec2 way = to.position - from.position;
    return way.y < 0 || (way.y == 0 && way.x > 0);
  }

  uint32_t Shade(const Corner& a, const Corner& b, const Corner& c, float shareA, float shareB,
                 float shareC) const {
    const auto mean = [&](uint8_t Color::*channel) {
      return static_cast<uint8_t>(std::lrint(static_cast<float>(a.color.*channel) * shareA +
                                             static_cast<float>(b.color.*channel) * shareB +
                                             static_cast<float>(c.color.*channel) * shareC));
    };
    const Color color{mean(&Color::r), mean(&Color::g), mean(&Color::b), mean(&Color::a)};
    if (!page_) return ToPixel(color);
    const Vec2 uv = a.uv * shareA + b.uv * shareB + c.uv * shareC;
    // Sample counts from the middle of the first pixel, hence the half.
    return Tint(color)(Sample(uv.x * static_cast<float>(page_->width) - 0.5f,
                              uv.y * static_cast<float>(page_->height) - 0.5f));
  }

  uint32_t Sample(float x, float y) const {
    // Stops one before the last column, so that a right neighbour exists. On a page 8 wide, x =
    // 7.3 gives left 6, and the share, held at 1, takes column 7 alone. A page of one column or
    // row is its own neighbour.
    const int left = std::clamp(static_cast<int>(std::floor(x)), 0, std::max(page_->width - 2, 0));
    const int top = std::clamp(static_cast<int>(std::floor(y)), 0, std::max(page_->height - 2, 0));
    const int right = page_->width > 1 ? 1 : 0, below = page_->height > 1 ? page_->pitch : 0;
    const uint32_t shareX =
        static_cast<uint32_t>(std::clamp(x - static_cast<float>(left), 0.0f, 1.0f) * 256);
    const uint32_t shareY =
        static_cast<uint32_t>(std::clamp(y - static_cast<float>(top), 0.0f, 1.0f) * 256);
    const uint32_t* const at = page_->Row(top) + left;
    return Mix(Mix(at[0], at[right], shareX), Mix(at[below], at[below + right], shareX), shareY);
  }

  uint32_t* At(int x, int y) const {
    return target_.pixels + static_cast<ptrdiff_t>(y) * target_.pitch + x;
  }

  const Target& target_;
  const TexturePages::Page* page_;  // null for plain colours
  Box clip_;
};

}  // namespace

void SoftwareRenderer::Draw(const DrawList& frame, const Target& target) {
  const std::vector<Corner>& corners = frame.Corners();
  for (const DrawList::Batch& batch : frame.Batches()) {
    const TexturePages::Page* const page = TexturePages::Find(batch.page);
    // A negative page stands for plain colours; a batch whose page has gone is left out.
    if (batch.page >= 0 && !page) continue;
    Box clip{0, 0, target.width, target.height};
    // An empty clip means the whole target, not nothing.
    if (!batch.clip.IsEmpty()) {
      clip = {ToWhole(batch.clip.min.x), ToWhole(batch.clip.min.y), ToWhole(batch.clip.max.x),
              ToWhole(batch.clip.max.y)};
    }
    const Painter painter(target, page, clip);
    const int* index = &frame.Indices()[batch.firstIndex];
    const int* const end = index + batch.indexCount;
    // Reads three indices at a time, so a batch has to hold whole triangles.
    while (index < end) {
      const Corner* const a = &corners[index[0]];
      const Corner* const b = &corners[index[1]];
      const Corner* const c = &corners[index[2]];
      // Matches the order 0, 1, 2, 0, 2, 3, where the sixth index names the fourth corner. If
      // DrawRectangle refuses, only the first triangle is drawn here and the second has its turn
      // in the next round.
      const bool isQuad = end - index >= 6 && index[3] == index[0] && index[4] == index[2];
      if (isQuad && painter.DrawRectangle(*a, *b, *c, corners[index[5]])) {
        index += 6;
        continue;
      }
      painter.DrawTriangle(a, b, c);
      index += 3;
    }
  }
}

}  // namespace engine
