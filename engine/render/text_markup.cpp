/*
 * Finds the tags in a text and returns, in order, those that take effect; whatever it leaves out
 * stays plain text. Each "<…>" is first read by itself, then matched with the tags still open, and
 * only pairs and quads are kept at the end. It also reports where the outermost tag still waiting
 * begins, which tells the caller how far the result holds if text is added.
 */
#include "engine/render/text_markup.h"

#include <algorithm>
#include <charconv>

#include "engine/render/theme.h"

namespace engine {

namespace {

// A name is looked up while reading and its colour copied, so the tag keeps the colour found then.
// An unknown name leaves `color` as it was.
bool ReadColor(std::string_view name, Color& color) {
  if (name.starts_with('#')) return text::ParseColor(name, color);
  const Color* const known = Theme::Current().MarkupColor(name);
  if (known) color = *known;
  return known;
}

// All of the digits must be used, so "12px" and an empty value fail. The range also turns away
// "nan" and "inf", which from_chars accepts.
bool ReadNumber(std::string_view digits, float& number) {
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  return error == std::errc() && end == digits.data() + digits.size() && number >= 0 &&
         number < 10000;
}

// A number, or a share as "120%".
bool ReadLength(std::string_view digits, float& number, bool& isShare) {
  isShare = digits.ends_with('%');
  if (isShare) digits.remove_suffix(1);
  if (!ReadNumber(digits, number)) return false;
  if (isShare) number /= 100;
  return true;
}

// name=… size=… width=…, each once, in any order.
bool ReadQuad(std::string_view attributes, MarkupTag& tag) {
  while (!(attributes = text::Trim(attributes)).empty()) {
    const size_t end = std::min(attributes.find(' '), attributes.size());
    const std::string_view attribute = attributes.substr(0, end);
    attributes.remove_prefix(end);
    const size_t equals = attribute.find('=');
    if (equals == std::string_view::npos) return false;
    const std::string_view key = attribute.substr(0, equals);
    const std::string_view value = attribute.substr(equals + 1);
    bool isShare = false;
    if (key == "name") {
      tag.name = value;
    } else if (key == "width") {
      // The width is a multiple of the size, so "50%" and "0.5" mean the same and `isShare` isn't
      // needed.
      if (!ReadLength(value, tag.width, isShare)) return false;
    } else {
      if (key != "size" || !ReadLength(value, tag.size, isShare)) return false;
      // The sign marks a share of the font size; it can't be mistaken, as ReadNumber takes no
      // negative numbers.
      if (isShare) tag.size = -tag.size;
    }
  }
  return !tag.name.empty();
}

// What stands between "<" and ">".
bool ReadTag(std::string_view inside, MarkupTag& tag) {
  using Kind = MarkupTag::Kind;
  tag.closes = inside.starts_with('/');
  if (tag.closes) inside.remove_prefix(1);
  // Color stands for everything that isn't "b" or "i" until the lines below have checked it.
  tag.kind = inside == "b" ? Kind::Bold : inside == "i" ? Kind::Italic : Kind::Color;
  if (tag.kind != Kind::Color) return true;
  if (tag.closes) return inside == "color";
  if (inside.starts_with("color=")) return ReadColor(inside.substr(6), tag.color);
  if (!inside.starts_with("quad ") || !inside.ends_with('/')) return false;
  tag.kind = Kind::Quad;
  // Takes off "quad " in front and "/" behind. The shortest that gets here, "quad /", leaves
  // nothing and fails for want of a name.
  return ReadQuad(inside.substr(5, inside.size() - 6), tag);
}

}  // namespace

std::vector<MarkupTag> ReadMarkup(std::string_view text, size_t* firstUnclosed) {
  std::vector<MarkupTag> tags;
  std::vector<bool> holds;
  std::vector<size_t> open;  // tags that wait for their end, innermost last
  for (size_t start = text.find('<'); start != std::string_view::npos;
       start = text.find('<', start + 1)) {
    const size_t end = text.find_first_of("<>\n", start + 1);
    if (end == std::string_view::npos) break;
    // Another "<" or a line break came first, so this one is text. In "a < b <b>" the search goes
    // on and finds the real tag; none reaches over a line.
    if (text[end] != '>') continue;
    MarkupTag tag;
    if (!ReadTag(text.substr(start + 1, end - start - 1), tag)) continue;
    tag.start = start;
    tag.end = end + 1;
    if (tag.closes) {
      // Ends the innermost one of its kind; those opened within it never end, so they are text.
      const auto partner = std::find_if(open.rbegin(), open.rend(),
                                        [&](size_t other) { return tags[other].kind == tag.kind; });
      if (partner == open.rend()) continue;
      holds[*partner] = true;
      // Drops the partner and all opened within it. In "<b><i>x</b>" the "<i>" stays unheld, and a
      // later "</i>" finds no partner.
      open.erase(partner.base() - 1, open.end());
    } else if (tag.kind != MarkupTag::Kind::Quad) {
      // The place this tag is about to get in `tags`; `holds` grows in step with it.
      open.push_back(tags.size());
    }
    holds.push_back(tag.closes || tag.kind == MarkupTag::Kind::Quad);
    tags.push_back(std::move(tag));
  }
  if (firstUnclosed) *firstUnclosed = open.empty() ? text.size() : tags[open.front()].start;
  size_t kept = 0;
  for (size_t i = 0; i < tags.size(); ++i) {
    if (!holds[i]) continue;
    if (kept != i) tags[kept] = std::move(tags[i]);
    ++kept;
  }
  tags.erase(tags.begin() + static_cast<ptrdiff_t>(kept), tags.end());
  return tags;
}

}  // namespace engine
