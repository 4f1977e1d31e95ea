// An immediate-mode interface for developers: what is to be seen is called anew in every pass, and
// a button answers whether it was pressed.
//
//   void OnFrame() override {
//     if (DebugGui::Button("Clear")) items.clear();
//   }
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/core/text.h"
#include "engine/scene/geometry.h"

namespace engine {

class DrawList;

struct GuiOptions {
  std::optional<float> width, height;  // else as the content needs
  bool expand = false;                 // takes what its group leaves over
};

struct GuiStyle {
  float fontSize = 15;
  Color text{239, 230, 210};
  Color background{0, 0, 0, 0};
  float padding = 6;
  float spacing = 6;
};

class DebugGui {
 public:
  // At a fixed place, in design units from the top-left corner.
  static bool Button(Area area, std::string_view text);
  static void Label(Area area, std::string_view text);

  // In the present group.
  static bool Button(std::string_view text, const GuiOptions& options = {});
  static void Label(std::string_view text, const GuiOptions& options = {});
  static bool Toggle(bool on, std::string_view text, const GuiOptions& options = {});
  static float Slider(float value, float min, float max, const GuiOptions& options = {});
  static void Space(float length);

  // Groups nest. What follows a group's end goes on beside it.
  static void BeginHorizontal(const GuiOptions& options = {});
  static void BeginHorizontal(const GuiStyle& style, const GuiOptions& options = {});
  static void EndHorizontal();
  static void BeginVertical(const GuiOptions& options = {});
  static void BeginVertical(const GuiStyle& style, const GuiOptions& options = {});
  static void EndVertical();

  // ---- the frame loop's part ----
  static bool TakesPress(Vec2 screenPoint);  // a press there is not for the interface below
  static void BeginFrame();
  static void Draw(DrawList& list);
};

}  // namespace engine
