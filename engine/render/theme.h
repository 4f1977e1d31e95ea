// The look of all windows, read from one file: named colours, kinds of text, lengths, pictures and
// the styles of controls.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/core/text.h"
#include "engine/render/sprite.h"

namespace engine {

struct FontStyle {
  float size = 18;
  Color color;
  Color shadow{0, 0, 0, 0};  // one unit below the text
};

// How a control looks in one state.
struct Look {
  Ref<Sprite> picture;  // may be null
  Color tint;
  Ref<Sprite> over;  // laid on the picture
  Color overTint;
  Color color;  // of the text
  Color iconColor;
  float scale = 1;
};

enum class ControlState : uint8_t { Hover = 1, Selected = 2, Pressed = 4, Disabled = 8 };

class ControlStyle {
 public:
  FontStyle font;
  Vec2 size;      // when the template gives none; 0 follows the content
  Edges padding;  // from the control's box to its content
  float gap = 0;  // between the parts of the content

  // The look for a set of states, ControlState values added up.
  const Look& In(unsigned states) const { return looks_[states & 15]; }
  const Look& Plain() const { return looks_[0]; }

 private:
  friend class ThemeReader;
  Look looks_[16];
};

class Theme {
 public:
  Theme();  // only the colour names of markup

  // The theme in use. It is read from the shipped folder's skin when first asked for.
  static const Theme& Current();
  static void Use(Theme theme);
  // Faults are logged with file and line, and what they concern keeps its default.
  static Theme Read(const std::string& path);

  // Unknown names are logged once and read as a default.
  Color ColorOf(std::string_view name) const;  // a name of the theme, or #RRGGBB and #RRGGBBAA
  const FontStyle& Font(std::string_view name) const;
  float Length(std::string_view name) const;
  Ref<Sprite> Picture(std::string_view name) const;
  const ControlStyle& Style(std::string_view name) const;
  bool HasStyle(std::string_view name) const { return styles_.contains(name); }

  // What a colour name in markup looks like on our dark ground; null for no such name.
  const Color* MarkupColor(std::string_view name) const;

 private:
  friend class ThemeReader;
  std::map<std::string, Color, std::less<>> colors_;
  std::map<std::string, Color, std::less<>> markup_;
  std::map<std::string, FontStyle, std::less<>> fonts_;
  std::map<std::string, float, std::less<>> lengths_;
  std::map<std::string, Ref<Sprite>, std::less<>> pictures_;
  std::map<std::string, ControlStyle, std::less<>> styles_;
};

}  // namespace engine
