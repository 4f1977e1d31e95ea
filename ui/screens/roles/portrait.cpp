/*
 * Puts portraits together as SVG text out of the parts in skin/face.svg and makes sprites of them.
 * Portrait::Of looks in its store first and has a Drawing made only for a person and crop it
 * doesn't know yet. Drawing copies the parts in painting order, adds letter and frame, and lets
 * Recolor exchange color words for the person's own colors. What varies from one person to the
 * next beyond the given traits comes from the id through ShareOf, so the same person always gets
 * the same picture.
 */
#include "ui/screens/roles/portrait.h"

#include <array>
#include <cmath>
#include <map>
#include <pugixml.hpp>
#include <sstream>
#include <string>

#include "engine/core/text.h"
#include "engine/platform/files.h"
#include "engine/render/font.h"

using engine::Color;
using Palette = std::map<std::string, std::string, std::less<>>;

namespace {

// In the order of the temper's number, 15 points to a name. With "-f" or "-m" behind it, each name
// is the id of a group in the drawing, so renaming one here needs the same there.
constexpr const char* kTempers[] = {"patient", "kind",  "merry",    "curious", "restless",
                                    "hot",     "proud", "grudging", "cold",    "solemn"};

struct ElementLook {
  const char* pattern;
  Color ground, robe, robeLight;
};
// Indexed by the value of FiveElement, so the order of the rows must follow that of the enum.
constexpr ElementLook kElements[] = {{"metal", {112, 128, 146}, {58, 68, 82}, {176, 190, 204}},
                                     {"water", {52, 104, 150}, {24, 50, 84}, {120, 172, 214}},
                                     {"wood", {78, 122, 70}, {34, 62, 38}, {150, 186, 120}},
                                     {"fire", {168, 78, 48}, {96, 30, 22}, {232, 150, 96}},
                                     {"earth", {160, 126, 66}, {88, 62, 30}, {222, 190, 120}}};

// A share of 0 gives a and a share of 1 gives b: 100 and 200 at 0.25 make 125. Shares outside that
// range could leave the byte. The result is always opaque.
Color Mixed(Color a, Color b, float share) {
  const auto mix = [share](uint8_t x, uint8_t y) {
    return static_cast<uint8_t>(std::lround(
        static_cast<float>(x) + (static_cast<float>(y) - static_cast<float>(x)) * share));
  };
  return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), 255};
}

std::string Written(Color color) {
  // Room for the sign, six digits and the closing zero, and no more.
  char text[8];
  std::snprintf(text, sizeof text, "#%02x%02x%02x", color.r, color.g, color.b);
  return text;
}

// A share from 0 to 1 that belongs to a person.
float ShareOf(int64_t id, uint64_t trait) {
  // Unsigned, so the overflow merely wraps around. The trait number gives one person independent
  // shares for hair, skin or cut; changing a trait's number or a factor here changes everybody's
  // looks.
  const uint64_t mixed = (static_cast<uint64_t>(id) * 2 + trait * 7919 + 1) * 0x9E3779B97F4A7C15u;
  // The upper 24 bits remain, which a float holds exactly, and the result stays below 1. Hence a
  // share times 3, cut off, is at most 2.
  return static_cast<float>(mixed >> 40) / static_cast<float>(1 << 24);
}

Color HairOf(int age, int64_t id) {
  const Color young = Mixed({22, 16, 13}, {58, 36, 22}, ShareOf(id, 1));
  if (age < 42) return young;
  // Grey comes in evenly over 24 years: at 54 it is 12 / 24, half of the way. From 66 on the young
  // color no longer matters, and another trait picks the shade of white.
  if (age < 66) return Mixed(young, {168, 162, 152}, static_cast<float>(age - 42) / 24);
  return Mixed({196, 190, 180}, {236, 232, 224}, ShareOf(id, 2));
}

Palette ColorsOf(const Portrait::Person& person) {
  const ElementLook& look = kElements[static_cast<size_t>(person.element)];
  // One trait decides whether the element's ground leans to the dark or to the light tone, another
  // how far, at most 28 percent. The element stays recognizable that way.
  const Color ground =
      Mixed(look.ground, ShareOf(person.id, 3) < 0.5f ? Color{30, 24, 30} : Color{214, 190, 150},
            0.28f * ShareOf(person.id, 4));
  const Color skin = Mixed({246, 220, 170}, {226, 186, 134}, ShareOf(person.id, 5));
  // The keys are words that stand in the drawing in place of colors. A word without an entry here
  // is left as it is by Recolor.
  return {
      {"ground", Written(ground)},
      {"ground-dark", Written(Mixed(ground, {14, 11, 10}, 0.72f))},
      {"robe", Written(look.robe)},
      {"robe-light", Written(look.robeLight)},
      {"skin", Written(skin)},
      {"skin-dark", Written(Mixed(skin, {120, 70, 36}, 0.42f))},
      {"hair", Written(HairOf(person.age, person.id))},
      {"brow", Written(person.age < 60 ? HairOf(person.age, person.id)
                                       : Mixed(HairOf(person.age, person.id), {96, 72, 54}, 0.5f))},
      {"trim", person.age < 66 ? "#d9a94e" : "#b9873a"}};
}

const pugi::xml_document& Parts() {
  // Read and parsed once, then kept until the program ends, as it is never deleted. Drawings copy
  // nodes out of it and must not change it.
  static const pugi::xml_document& parts = *[] {
    auto* document = new pugi::xml_document;
    document->load_string(
        engine::Files::ReadText(engine::Files::ShippedFolder() + "skin/face.svg").c_str());
    return document;
  }();
  return parts;
}

void Recolor(pugi::xml_node node, const Palette& colors) {
  for (pugi::xml_attribute attribute : node.attributes()) {
    // The whole value has to match, so "ground" doesn't touch "ground-dark". Attributes of every
    // name are looked at, not only fill.
    const auto found = colors.find(attribute.value());
    if (found != colors.end()) attribute.set_value(found->second.c_str());
  }
  for (const pugi::xml_node child : node.children()) Recolor(child, colors);
}

// The part of the drawing that shows, and the pixels that it is made for.
struct View {
  int left, top, width, pixels;
};
// In the order of Crop, whose value is the index. Views are square, so width serves as height too:
// Near shows 108 units of the drawing on 40 pixels.
constexpr View kViews[] = {{26, 20, 108, 40},
                           {12, -2, 136, 96},
                           {-4, -14, 168, 160},
                           {-4, -16, 168, 160},
                           {-14, -14, 188, 120}};

class Drawing {
 public:
  Drawing(const Portrait::Person& person, Portrait::Crop crop)
      : person_(person), crop_(crop), colors_(ColorsOf(person)) {}

  // Later parts cover earlier ones, so the order of the Add calls is the order of painting: hair
  // behind the head comes before the face, the frame comes last. It appends to the document, so a
  // Drawing can make only one picture.
  std::string Make() {
    svg_ = picture_.append_child("svg");
    const auto [left, top, width, pixels] = kViews[static_cast<size_t>(crop_)];
    svg_.append_attribute("xmlns") = "http://www.w3.org/2000/svg";
    svg_.append_attribute("width") = pixels;
    svg_.append_attribute("height") = pixels;
    svg_.append_attribute("viewBox") = (std::to_string(left) + " " + std::to_string(top) + " " +
                                        std::to_string(width) + " " + std::to_string(width))
                                           .c_str();
    // Parts may refer to what stands in defs, and such references are resolved within the new
    // document only.
    svg_.append_copy(Parts().child("svg").child("defs"));

    const bool isChild = person_.age < 16, isOld = person_.age >= 60;
    // One of three cuts, 0 to 2, fixed for the person: a share of 0.5 gives 1.
    int wears = static_cast<int>(ShareOf(person_.id, 6) * 3);
    if (person_.female && person_.age >= 40 && wears == 2) wears = 0;  // ribbons are for the young
    const std::string cut = "-" + std::to_string(wears);
    const std::string sex = person_.female ? "f" : "m";
    const bool isWalker = crop_ == Portrait::Crop::Walker;
    const bool isFigure = isWalker || crop_ == Portrait::Crop::Figure;
    // Figure and Walker get no ground, pattern or frame, and so stay transparent around the body.
    if (!isFigure) Add("ground");
    if (!isFigure) Add(kElements[static_cast<size_t>(person_.element)].pattern);
    // Men of 60 and more whose cut is 0, about a third of them. They lose the hair at the back and
    // wear "hair-old-m" instead of a cut.
    const bool isBald = isOld && !person_.female && cut == "-0";
    if (!isChild && !isBald) Add("back-" + sex);
    Add(isWalker ? "walker" : "robe");
    Add("face");
    if (isChild) Add("cheeks");
    if (isOld && !person_.female) Add("beard");
    AddLetter();
    if (isChild) Add(person_.female ? "hair-girl" : "hair-boy");
    if (!isChild) Add(isBald ? "hair-old-m" : "hair-" + sex + cut);
    // The clamp keeps a temper outside 0 to 149 within the ten names.
    Add(std::string(kTempers[std::clamp(person_.temper / 15, 0, 9)]) + "-" + sex);
    if (person_.age >= 70) Add("long-brows");
    if (!isFigure) AddFrame();
    // Comes after all parts are in, as it only reaches what already hangs below svg_.
    Recolor(svg_, colors_);

    std::ostringstream text;
    picture_.save(text, "", pugi::format_raw);
    return text.str();
  }

 private:
  void Add(const std::string& id) {
    // An id that the drawing doesn't have is passed over without a word, and the picture simply
    // lacks that part.
    const pugi::xml_node part = Parts().child("svg").find_child_by_attribute("g", "id", id.c_str());
    if (part) svg_.append_copy(part);
  }

  // Rounds the corners and draws the edge, as thick as the skin's other edges.
  void AddFrame() {
    const auto [left, top, width, pixels] = kViews[static_cast<size_t>(crop_)];
    // The size of one pixel in units of the drawing, so that the edge is equally thick in all
    // crops: for Head 136 / 96, about 1.42.
    const float unit = static_cast<float>(width) / static_cast<float>(pixels);
    const float x = static_cast<float>(left), y = static_cast<float>(top),
                w = static_cast<float>(width), r = 5 * unit;
    std::ostringstream corners;
    // Each entry is a corner and the direction from there into the picture. The path goes r along
    // the edge, bends back with the corner itself as control point and ends r along the other
    // edge, which fills just the tip outside the rounding.
    for (const auto& [cx, cy, dx, dy] :
         {std::array{x, y, r, r}, {x + w, y, -r, r}, {x, y + w, r, -r}, {x + w, y + w, -r, -r}}) {
      corners << "M" << cx << " " << cy << "h" << dx << "q" << -dx << " 0 " << -dx << " " << dy
              << "z";
    }
    pugi::xml_node corner = svg_.append_child("path");
    corner.append_attribute("d") = corners.str().c_str();
    corner.append_attribute("fill") = "#1c1713";
    pugi::xml_node edge = svg_.append_child("rect");
    // A stroke lies half on each side of its line; moved in by half a unit, it stays wholly inside
    // the view.
    edge.append_attribute("x") = x + unit / 2;
    edge.append_attribute("y") = y + unit / 2;
    edge.append_attribute("width") = w - unit;
    edge.append_attribute("height") = w - unit;
    edge.append_attribute("rx") = r;
    edge.append_attribute("fill") = "none";
    edge.append_attribute("stroke") = "#c9a15a";
    edge.append_attribute("stroke-opacity") = crop_ == Portrait::Crop::Near ? 0.55f : 0.8f;
    edge.append_attribute("stroke-width") = unit;
  }

  void AddLetter() {
    if (!person_.letter) return;
    const float size = crop_ == Portrait::Crop::Near ? 62 : 58;
    // The advance is a share of the letter's size. Half of the resulting width is taken from 80,
    // which centres the letter there: a width of 58 starts at 51.
    const float width = engine::Font::Advance(engine::FontFace::Bold, person_.letter) * size;
    std::ostringstream place;
    // In SVG y grows downwards, so the baseline goes 0.37 of the size below 90 to bring the
    // letter's middle near it. The outline is in thousandths of the size, hence the scale.
    place << "translate(" << 80 - width / 2 << " " << 90 + size * 0.37f << ") scale(" << size / 1000
          << ")";
    pugi::xml_node letter = svg_.append_child("path");
    letter.append_attribute("transform") = place.str().c_str();
    letter.append_attribute("fill") = "#2b1a12";
    letter.append_attribute("d") =
        engine::Font::Outline(engine::FontFace::Bold, person_.letter).c_str();
  }

  // Only a reference: the person must outlive the Drawing, as it does in Portrait::Of, where the
  // Drawing is a temporary.
  const Portrait::Person& person_;
  const Portrait::Crop crop_;
  const Palette colors_;
  pugi::xml_document picture_;
  pugi::xml_node svg_;
};

}  // namespace

Ref<engine::Sprite> Portrait::Of(const Person& person, Crop crop) {
  // The key must hold everything that the drawing depends on; a new field of Person that shows has
  // to be added here, or two looks would share one sprite. Temper enters in steps of 15, so 31 and
  // 44 share a picture, while each year of age makes a new one.
  const std::string name = std::to_string(person.letter) + "," + std::to_string(person.female) +
                           "," + std::to_string(person.age) + "," +
                           std::to_string(person.temper / 15) + "," +
                           std::to_string(static_cast<int>(person.element)) + "," +
                           std::to_string(person.id) + "," + std::to_string(static_cast<int>(crop));
  static std::map<std::string, Ref<engine::Sprite>> known;
  // An unknown key creates an empty entry, which is filled below through this reference. Nothing
  // is ever removed from the map.
  Ref<engine::Sprite>& sprite = known[name];
  if (!sprite) {
    const std::string svg = Drawing(person, crop).Make();
    sprite = engine::Sprite::FromBytes("portrait " + name, engine::Bytes(svg.begin(), svg.end()));
  }
  return sprite;
}
