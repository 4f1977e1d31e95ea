/*
 * Turns a theme file into tables by name and answers lookups from them. ThemeReader takes the
 * elements in the order of the file, so a colour, font, picture or base style has to stand before
 * whatever refers to it. A style is first merged as plain text with its base, then worked out into
 * 16 looks, one for each combination of the four states, so that drawing merely picks one. Faults
 * are logged and leave a default. The theme in use is a single static object, read on first access
 * and overwritten in place by Theme::Use.
 */
#include "engine/render/theme.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <pugixml.hpp>
#include <set>
#include <sstream>

#include "engine/core/log.h"
#include "engine/core/register_geometry.h"
#include "engine/platform/files.h"

namespace engine {

namespace {

// The index of a name is the bit of its ControlState: "Pressed" is at 2, and 1 << 2 is 4. Both
// orders must stay the same, or ControlStyle::In returns the look of another state.
constexpr std::string_view kStates[] = {"Hover", "Selected", "Pressed", "Disabled"};

// Finds without building a std::string, thanks to std::less<> in the maps. The pointer holds until
// the entry is removed or the map goes.
template <class Map>
auto* FindIn(Map& map, std::string_view name) {
  const auto found = map.find(name);
  return found == map.end() ? nullptr : &found->second;
}

void ComplainOnce(std::string_view kind, std::string_view name) {
  // Lookups can be repeated for every frame, so each message is remembered for the rest of the
  // program and logged once.
  static std::set<std::string> known;
  const std::string text =
      "The theme has no " + std::string(kind) + " \"" + std::string(name) + "\"";
  if (known.insert(text).second) Log::Warning(text);
}

}  // namespace

// Reads a theme file. Styles are kept as they are written until all of their bases are known.
class ThemeReader {
 public:
  ThemeReader(Theme& theme, const std::string& path) : theme_(theme), path_(path) {}

  void Read() {
    // Kept as a member, since Complain needs it to turn a byte offset into a line.
    text_ = Files::ReadText(path_);
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_string(text_.c_str());
    // Reading goes on after a fault in the XML: pugixml keeps the elements it parsed before it,
    // and those still reach the theme.
    if (!result) Complain(result.offset, result.description());
    for (const pugi::xml_node node : document.child("Theme").children()) ReadNode(node);
  }

 private:
  using Attributes = std::map<std::string, std::string, std::less<>>;
  struct Source {  // of a style: its own attributes and those of its states
    Attributes plain;
    std::array<Attributes, 4> states;
  };

  void ReadNode(const pugi::xml_node& node) {
    node_ = node;
    const std::string_view kind = node.name();
    const std::string name = node.attribute("name").value();
    const char* const value = node.attribute("value").value();
    if (name.empty()) {
      Complain("an element without name");
    } else if (kind == "Color") {
      // A later element of the same kind and name replaces the earlier one. What was already
      // worked out from the earlier one keeps its value.
      theme_.colors_[name] = ReadColor(value);
    } else if (kind == "Markup") {
      theme_.markup_[name] = ReadColor(value);
    } else if (kind == "Size") {
      theme_.lengths_[name] = Numbers(value, 1)[0];
    } else if (kind == "Font") {
      theme_.fonts_[name] = {node.attribute("size").as_float(18),
                             ReadColor(node.attribute("color").value()),
                             ReadColor(node.attribute("shadow").as_string("#00000000"))};
    } else if (kind == "Picture") {
      ReadPicture(name);
    } else if (kind == "Style") {
      ReadStyle(name);
    } else if (kind != "Animation") {  // which are read where they are played
      Complain("unknown element " + std::string(kind));
    }
  }

  void ReadPicture(const std::string& name) {
    const std::string file = node_.attribute("file").as_string((name + ".svg").c_str());
    // Pictures are looked for beside the theme file: "skin/theme.xml" gives "skin/". Without a
    // slash, rfind returns npos, which plus 1 is 0, and the folder is empty.
    const std::string folder = path_.substr(0, path_.rfind('/') + 1);
    const Ref<Sprite> sprite = Sprite::Load(folder + file);
    sprite->slice = ReadEdges(node_.attribute("slice").value());
    sprite->bleed = ReadEdges(node_.attribute("bleed").value());
    theme_.pictures_[name] = sprite;
  }

  void ReadStyle(const std::string& name) {
    Source source;
    if (const pugi::xml_attribute base = node_.attribute("base")) {
      const Source* const known = FindIn(sources_, base.value());
      // A copy, so that the attributes taken below replace the inherited ones of the same name and
      // leave the base as it was. The states of the base are inherited too.
      if (known) source = *known;
      if (!known) Complain(std::string("no style is called ") + base.value() + " so far");
    }
    // This also takes "name" and "base", which do no harm, because MakeStyle and Apply pick out
    // the attributes they know.
    Take(node_, source.plain);
    for (const pugi::xml_node state : node_.children()) {
      const auto found = std::find(std::begin(kStates), std::end(kStates), state.name());
      if (found == std::end(kStates)) {
        Complain(std::string("unknown state ") + state.name());
      } else {
        Take(state, source.states[found - std::begin(kStates)]);
      }
    }
    // Must come before the next line, which moves the source away. The source is kept for later
    // styles that name this one as their base.
    theme_.styles_[name] = MakeStyle(source);
    sources_[name] = std::move(source);
  }

  static void Take(const pugi::xml_node& node, Attributes& into) {
    for (const pugi::xml_attribute attribute : node.attributes()) {
      into[attribute.name()] = attribute.value();
    }
  }

  ControlStyle MakeStyle(const Source& source) {
    ControlStyle style;
    const Attributes& plain = source.plain;
    // The font has to be read before the looks, as each look starts with the font's colour for its
    // text and icon.
    if (const std::string* font = FindIn(plain, "font")) style.font = ReadFont(*font);
    if (const std::string* size = FindIn(plain, "size")) {
      const std::vector<float> sides = Numbers(*size, 2);
      style.size = {sides[0], sides[1]};
    }
    if (const std::string* padding = FindIn(plain, "padding")) style.padding = ReadEdges(*padding);
    if (const std::string* gap = FindIn(plain, "gap")) style.gap = Numbers(*gap, 1)[0];

    // The index is the set of states. For 5, Hover and Pressed, the plain attributes are applied
    // first, then those of Hover, then those of Pressed. A later state wins where both set the
    // same attribute, so Disabled goes above all others.
    for (unsigned states = 0; states < std::size(style.looks_); ++states) {
      Look& look = style.looks_[states];
      look.color = look.iconColor = style.font.color;
      Apply(plain, look);
      for (size_t state = 0; state < source.states.size(); ++state) {
        if (states & 1u << state) Apply(source.states[state], look);
      }
    }
    return style;
  }

  void Apply(const Attributes& attributes, Look& look) {
    // Attributes that are absent leave the look alone, so what earlier calls have set shows
    // through.
    for (const auto& [name, value] : attributes) {
      if (name == "picture") look.picture = ReadPictureName(value);
      if (name == "over") look.over = ReadPictureName(value);
      if (name == "tint") look.tint = ReadColor(value);
      if (name == "overTint") look.overTint = ReadColor(value);
      if (name == "color") look.color = look.iconColor = ReadColor(value);
      if (name == "scale") look.scale = Numbers(value, 1)[0];
    }
    // A colour of its own, even where the text's colour changes too.
    if (const std::string* color = FindIn(attributes, "iconColor")) {
      look.iconColor = ReadColor(*color);
    }
  }

  // ---- values ----

  Ref<Sprite> ReadPictureName(const std::string& name) {
    const Ref<Sprite>* const known = FindIn(theme_.pictures_, name);
    if (!known) Complain("no picture is called " + name);
    return known ? *known : nullptr;
  }

  FontStyle ReadFont(const std::string& name) {
    const FontStyle* const known = FindIn(theme_.fonts_, name);
    if (!known) Complain("no font is called " + name);
    return known ? *known : FontStyle();
  }

  Color ReadColor(const std::string& value) {
    // Names of the theme come first, and other values must begin with #. A misspelled name
    // therefore ends in a complaint and the default colour.
    if (const Color* const known = FindIn(theme_.colors_, value)) return *known;
    Color color;
    if (!value.starts_with('#') || !text::ParseColor(value, color)) {
      Complain("\"" + value + "\" is no colour");
    }
    return color;
  }

  // Missing ones are 0.
  std::vector<float> Numbers(const std::string& value, size_t most) {
    std::vector<float> numbers;
    std::istringstream words(value);
    // The classic locale reads "1.5" with a point, whatever the user's language is.
    words.imbue(std::locale::classic());
    for (float number; words >> number;) numbers.push_back(number);
    // The loop ends at the end of the text or at a word that is no number. Only the first sets
    // eof, so "4 x" is complained about and still yields the 4.
    if (!words.eof() || numbers.size() > most) Complain("\"" + value + "\" are no lengths");
    // Never shorter than `most`, so callers can index without checking: "4" read for two lengths
    // gives 4 and 0. Surplus numbers are kept but not used.
    numbers.resize(std::max(numbers.size(), most));
    return numbers;
  }

  Edges ReadEdges(const std::string& value) {
    // Counts spaces, so values must be set apart by single ones. "6" gives 6 four times, "4 8"
    // gives 4, 8, 4, 8, and "4 8 2" gives 4, 8, 2, 0.
    const auto words = 1 + std::count(value.begin(), value.end(), ' ');
    const std::vector<float> n = Numbers(value, 4);
    if (words == 1) return {n[0], n[0], n[0], n[0]};
    if (words == 2) return {n[0], n[1], n[0], n[1]};
    return {n[0], n[1], n[2], n[3]};
  }

  void Complain(const std::string& what) {
    // The offset is negative when pugixml knows none, for instance for an empty node. Such
    // complaints point to the start of the text.
    Complain(static_cast<size_t>(std::max<ptrdiff_t>(node_.offset_debug(), 0)), what);
  }
  void Complain(size_t offset, const std::string& what) {
    const int line = text::LineAt(text_, offset);
    const std::string text = path_ + ":" + std::to_string(line) + ": " + what;
    // MakeStyle reads the same attribute again for each look it applies to, a plain one 16 times.
    // Without this set a single wrong name would fill the log.
    if (said_.insert(text).second) Log::Error(text);
  }

  Theme& theme_;
  std::string path_;
  std::string text_;
  pugi::xml_node node_;  // the one being read
  std::set<std::string> said_;
  std::map<std::string, Source, std::less<>> sources_;
};

// These names work before any file is read. A Markup element of the same name replaces its colour.
Theme::Theme()
    : markup_{{"red", {255, 90, 74}},     {"yellow", {249, 187, 24}},   {"white", {239, 230, 210}},
              {"black", {141, 125, 102}}, {"magenta", {255, 106, 230}}, {"blue", {78, 168, 255}},
              {"green", {4, 255, 89}},    {"cyan", {95, 214, 208}},     {"grey", {168, 151, 124}}} {
}

namespace {

Theme& InUse() {
  // Read on the first call, even if that comes from Theme::Use, which then overwrites it.
  static Theme theme = Theme::Read(Files::ShippedFolder() + "skin/theme.xml");
  return theme;
}

}  // namespace

const Theme& Theme::Current() { return InUse(); }

// The object stays where it is, so a reference from Current() remains valid and shows the new
// theme. References to its fonts and styles don't survive, since the old tables are destroyed.
void Theme::Use(Theme theme) { InUse() = std::move(theme); }

Theme Theme::Read(const std::string& path) {
  Theme theme;
  // The reader fills `theme` as it goes, so whatever it read before stopping early is part of the
  // result.
  Guarded("Reading the theme " + path, [&] { ThemeReader(theme, path).Read(); });
  return theme;
}

// Runs before main and merely stores the function. The theme itself isn't read until somebody asks
// for a named colour.
[[maybe_unused]] static const bool named = [] {
  namedColor = [](std::string_view name) { return Theme::Current().ColorOf(name); };
  return true;
}();

Color Theme::ColorOf(std::string_view name) const {
  if (const Color* known = FindIn(colors_, name)) return *known;
  Color color;
  if (!name.starts_with('#') || !text::ParseColor(name, color)) ComplainOnce("colour", name);
  return color;
}

const FontStyle& Theme::Font(std::string_view name) const {
  // Static, because a reference to it is returned. The same holds for the empty style in Style().
  static const FontStyle none;
  if (const FontStyle* known = FindIn(fonts_, name)) return *known;
  ComplainOnce("font", name);
  return none;
}

float Theme::Length(std::string_view name) const {
  if (const float* known = FindIn(lengths_, name)) return *known;
  ComplainOnce("length", name);
  return 0;
}

Ref<Sprite> Theme::Picture(std::string_view name) const {
  if (const Ref<Sprite>* known = FindIn(pictures_, name)) return *known;
  ComplainOnce("picture", name);
  return nullptr;
}

const ControlStyle& Theme::Style(std::string_view name) const {
  static const ControlStyle none;
  if (const ControlStyle* known = FindIn(styles_, name)) return *known;
  ComplainOnce("style", name);
  return none;
}

// Unlike the other lookups this one logs nothing, so callers can use it to test whether a name is
// a colour.
const Color* Theme::MarkupColor(std::string_view name) const { return FindIn(markup_, name); }

}  // namespace engine
