// UTF-8 texts whose lengths and positions count UTF-16 units, as limits and wrap widths do. No cut
// ever splits a character.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/core/value.h"

namespace engine {

namespace text {

size_t Length(std::string_view text);                  // in UTF-16 units
size_t VisibleLength(std::string_view text);           // without its tags
std::string WithoutTags(std::string_view text);        // a tag runs from "<" to the next ">"
size_t EndOfTag(std::string_view text, size_t start);  // the text's own end when nothing closes it

// A piece by UTF-16 positions, clamped to the text. A position inside a character counts as its
// beginning.
std::string Part(std::string_view text, size_t start, size_t length = SIZE_MAX);
size_t ByteOffset(std::string_view text, size_t position);

// Reads the character at a byte offset and moves past it; broken bytes read as U+FFFD, one at a
// time.
char32_t Next(std::string_view text, size_t& offset);
void Append(std::string& text, char32_t character);
std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view text);

int LineAt(std::string_view text, size_t offset);  // counted from 1, for messages about files
std::vector<std::string> Split(std::string_view text, char separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string_view Trim(std::string_view text);
std::string Replace(std::string text, std::string_view from, std::string_view to);
std::string Lower(std::string_view text);  // only A to Z change: for names and file endings

// The order of sort keys, -1, 0 or 1: the same on every machine, capitals beside small letters.
int Compare(std::string_view a, std::string_view b);

// Composite formatting: {0}, {1:0.00}, {0:f2}, {{ and }}. Unused arguments are fine; a placeholder
// without an argument or a stray brace stays visible, and `complete` tells so.
std::string Format(std::string_view format, const Args& args, bool* complete = nullptr);

// A number by such a pattern: "0.00", "#,##0", "f2". Other values give their plain text.
std::string NumberText(const Value& value, std::string_view pattern);

// #RRGGBB and #RRGGBBAA, with or without "#"; false leaves the colour unchanged.
bool ParseColor(std::string_view text, Color& color);
std::string ColorText(Color color, bool withAlpha = false);  // without "#"

}  // namespace text
}  // namespace engine
