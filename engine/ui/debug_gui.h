// An immediate-mode interface for developers: what is to be seen is called anew in every frame, and
// a button answers whether it was pressed.
//
//   void OnFrame() override {
//     if (DebugGui::Button("Clear")) items.clear();
//   }
//
// Lengths are design units, places count from the top-left corner of the screen.
#pragma once

#include <string_view>

#include "engine/core/geometry.h"
#include "engine/core/text.h"

namespace engine {

class DrawList;

struct GuiOptions {
  float width = 0, height = 0;  // 0: as the content needs
};

struct GuiStyle {
  float fontSize = 15;
  Color text{239, 230, 210};
  Color background{0, 0, 0, 0};
  float padding = 0;
  float spacing = 6;
};

class DebugGui {
 public:
  // At a fixed place.
  static bool Button(Area area, std::string_view text);
  static void Label(Area area, std::string_view text);

  // In the present group, which is a column at the screen's top left until one is begun.
  static bool Button(std::string_view text, const GuiOptions& options = {});
  static void Label(std::string_view text, const GuiOptions& options = {});
  static bool Toggle(bool on, std::string_view text, const GuiOptions& options = {});
  static float Slider(float value, float min, float max, const GuiOptions& options = {});
  static void Space(float length);

  // Groups nest, and what follows a group's end goes on beside it. Without a style they take the
  // one of the group around them.
  static void BeginHorizontal(const GuiOptions& options = {});
  static void BeginHorizontal(const GuiStyle& style, const GuiOptions& options = {});
  static void EndHorizontal() { End(); }
  static void BeginVertical(const GuiOptions& options = {});
  static void BeginVertical(const GuiStyle& style, const GuiOptions& options = {});
  static void EndVertical() { End(); }

  // ---- the frame loop's part ----
  static bool TakesPress(Vec2 screenPoint);  // a press there is not for the interface below
  static void BeginFrame();
  static void EndFrame();
  static void Draw(DrawList& list);

 private:
  static void Begin(bool horizontal, const GuiStyle& style, const GuiOptions& options);
  static void End();
};

}  // namespace engine
