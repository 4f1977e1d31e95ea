/*
 * Gathers the buttons, labels, sliders and group boxes asked for during a frame as flat pieces,
 * and draws those of the last finished frame. BeginFrame has to come first, as it empties the
 * collection and notes where a press starts. Controls placed by the layout then take room in the
 * innermost open group, answer from the pointer's present state and add their pieces. EndFrame
 * makes the collection the shown one, asking for a redraw only if something differs. Draw and
 * TakesPress read the shown pieces alone, so neither meets a half-built frame.
 */
#include "engine/ui/debug_gui.h"

#include <algorithm>
#include <string>
#include <vector>

#include "engine/render/draw_list.h"
#include "engine/render/text_layout.h"
#include "engine/render/window.h"
#include "engine/scene/main_loop.h"
#include "engine/ui/input.h"

namespace engine {

namespace {

constexpr Color kPlate{58, 47, 37, 235};
constexpr Color kPressed{201, 161, 90, 235};
constexpr Vec2 kInside{12, 7};  // from a button's edge to its text

// What is seen: a filled area with a text in it. Areas count downwards from the top.
struct Piece {
  Area area;
  Color fill;
  std::string text;
  float fontSize = 15;
  Color color;
  bool centered = false;
  bool takesPress = false;
  friend bool operator==(const Piece&, const Piece&) = default;
};

struct Group {
  bool horizontal = false;
  GuiStyle style;
  GuiOptions options;
  Vec2 start;   // of the group with its padding
  Vec2 next;    // where the next control goes
  Vec2 extent;  // the farthest corner so far
  // An index into coming, not a pointer, since coming may move its pieces as it grows.
  size_t background = 0;
};

std::vector<Piece> coming;  // of this frame
std::vector<Piece> shown;   // of the last whole one
std::vector<Group> groups;
// In design units from the top left; {-1, -1} stands for no press.
Vec2 pressStart{-1, -1};

// Turns y to count downwards and divides by the scale: at a screen height of 1080 and a scale of
// 2, {200, 1000} becomes {100, 40}.
Vec2 Pointer() {
  const Vec2 screen = Window::ScreenSize();
  const Vec2 position = Input::PointerPosition();
  return Vec2{position.x, screen.y - position.y} * (1 / Window::Scale());
}

Group& Current() {
  if (groups.empty()) groups.push_back({.start = {10, 10}, .next = {10, 10}, .extent = {10, 10}});
  return groups.back();
}

Vec2 SizeOf(std::string_view text, float fontSize) {
  static TextLayout layout;
  layout.SetStyle({.size = fontSize, .markup = false});
  layout.SetText(std::string(text));
  return layout.PreferredSize();
}

// Makes room in the present group.
Area Take(Vec2 size, const GuiOptions& options) {
  Group& group = Current();
  if (options.width > 0) size.x = options.width;
  if (options.height > 0) size.y = options.height;
  const Area area{group.next, group.next + size};
  // The extent leaves out the spacing that next gets, so a group's box ends at its last control.
  // In a column with spacing 6, a control of 100 by 30 at {10, 10} takes the extent to {110, 40}
  // and next.y to 46.
  group.extent = {std::max(group.extent.x, area.max.x), std::max(group.extent.y, area.max.y)};
  (group.horizontal ? group.next.x : group.next.y) +=
      (group.horizontal ? size.x : size.y) + group.style.spacing;
  return area;
}

void Show(Area area, std::string_view text, Color fill, bool isControl) {
  const GuiStyle& style = Current().style;
  coming.push_back(
      {area, fill, std::string(text), style.fontSize, style.text, isControl, isControl});
}

bool IsHeld(Area area) { return area.Contains(pressStart) && area.Contains(Pointer()); }

}  // namespace

// ---- controls ----

bool DebugGui::Button(Area area, std::string_view text) {
  const bool held = IsHeld(area);
  Show(area, text, held && Input::IsPressed() ? kPressed : kPlate, true);
  // In the frame of the release pressStart still holds, because EndFrame clears it only after the
  // controls have answered.
  return held && Input::PressWentUp();
}

void DebugGui::Label(Area area, std::string_view text) { Show(area, text, {0, 0, 0, 0}, false); }

bool DebugGui::Button(std::string_view text, const GuiOptions& options) {
  return Button(Take(SizeOf(text, Current().style.fontSize) + kInside * 2, options), text);
}

void DebugGui::Label(std::string_view text, const GuiOptions& options) {
  Label(Take(SizeOf(text, Current().style.fontSize), options), text);
}

bool DebugGui::Toggle(bool on, std::string_view text, const GuiOptions& options) {
  return Button((on ? "[x] " : "[  ] ") + std::string(text), options) ? !on : on;
}

float DebugGui::Slider(float value, float min, float max, const GuiOptions& options) {
  const Area area = Take({160, 20}, options);
  const float width = std::max(1.0f, area.Size().x);
  // Only the start has to lie inside, so a drag goes on when the pointer leaves the bar. With the
  // bar from 10 to 170, a range of 0 to 8 and the pointer at 50, the share is 0.25 and the value
  // 2.
  if (area.Contains(pressStart) && Input::IsPressed()) {
    value = min + std::clamp((Pointer().x - area.min.x) / width, 0.0f, 1.0f) * (max - min);
  }
  // An empty range shows an empty bar instead of dividing by zero.
  const float share = max > min ? std::clamp((value - min) / (max - min), 0.0f, 1.0f) : 0;
  Show(area, "", kPlate, true);
  Show({area.min, {area.min.x + share * width, area.max.y}}, "", kPressed, true);
  return value;
}

void DebugGui::Space(float length) {
  Group& group = Current();
  (group.horizontal ? group.next.x : group.next.y) += length;
}

// ---- groups ----

// The style around it, but for what belongs to the outer group's own box.
static GuiStyle InnerStyle() {
  GuiStyle style = Current().style;
  style.background.a = 0;
  style.padding = 0;
  return style;
}

void DebugGui::BeginHorizontal(const GuiOptions& options) { Begin(true, InnerStyle(), options); }
void DebugGui::BeginHorizontal(const GuiStyle& style, const GuiOptions& options) {
  Begin(true, style, options);
}
void DebugGui::BeginVertical(const GuiOptions& options) { Begin(false, InnerStyle(), options); }
void DebugGui::BeginVertical(const GuiStyle& style, const GuiOptions& options) {
  Begin(false, style, options);
}

void DebugGui::Begin(bool horizontal, const GuiStyle& style, const GuiOptions& options) {
  const Vec2 start = Current().next;
  const Vec2 inside = start + Vec2{style.padding, style.padding};
  // coming.size() is the index that the background gets on the next line. It goes in ahead of the
  // group's content and so is drawn behind it.
  groups.push_back({horizontal, style, options, start, inside, inside, coming.size()});
  coming.push_back({{start, start}, style.background});  // gets its size at the end
}

void DebugGui::End() {
  if (groups.size() < 2) return;  // there was no begin
  const Group group = groups.back();
  groups.pop_back();
  const Vec2 size = group.extent - group.start + Vec2{group.style.padding, group.style.padding};
  // The outer group's next has not moved since Begin, so the box lands around its content. With
  // start {10, 10}, padding 8 and one control of 100 by 30, the extent is {118, 48} and the size
  // {116, 46}.
  coming[group.background].area = Take(size, group.options);
}

// ---- the frame ----

bool DebugGui::TakesPress(Vec2 screenPoint) {
  const Vec2 point =
      Vec2{screenPoint.x, Window::ScreenSize().y - screenPoint.y} * (1 / Window::Scale());
  return std::any_of(shown.begin(), shown.end(), [point](const Piece& piece) {
    return piece.takesPress && piece.area.Contains(point);
  });
}

void DebugGui::BeginFrame() {
  coming.clear();
  groups.clear();
  if (Input::PressWentDown()) pressStart = Pointer();
}

void DebugGui::EndFrame() {
  if (!Input::IsPressed()) pressStart = {-1, -1};
  if (coming == shown) return;
  shown = coming;
  MainLoop::Redraw();
}

void DebugGui::Draw(DrawList& list) {
  static std::vector<TextLayout> texts;  // one a piece, so that what stays is not laid out again
  if (texts.size() < shown.size()) texts.resize(shown.size());
  const float scale = Window::Scale();
  list.PushTransform(Transform::Of({0, Window::ScreenSize().y}, 0, {scale, scale}), true);
  for (size_t i = 0; i < shown.size(); ++i) {
    const Piece& piece = shown[i];
    // The transform puts the origin at the screen's top left with y upwards, so a piece's y is
    // negated and its top and bottom change places.
    const Area area{{piece.area.min.x, -piece.area.max.y}, {piece.area.max.x, -piece.area.min.y}};
    if (piece.fill.a > 0) list.Fill(area, piece.fill);
    if (piece.text.empty()) continue;
    texts[i].SetStyle({.size = piece.fontSize, .markup = false});
    texts[i].SetText(piece.text);
    const Vec2 left = area.Size() - texts[i].PreferredSize();
    const Vec2 inset = piece.centered ? left * 0.5f : Vec2();
    texts[i].Draw(list, {area.min.x + inset.x, area.max.y - inset.y}, piece.color);
  }
  list.PopTransform();
}

}  // namespace engine
