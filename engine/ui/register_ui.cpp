/*
 * Converts edge distances between text and numbers for registered members, in the order left, top,
 * right, bottom.
 */
#include "engine/ui/register_ui.h"

#include <stdexcept>

#include "engine/core/numbers.h"

namespace engine {

Edges ReadEdges(std::string_view text) {
  float number[4] = {};
  int count = 0;
  for (const std::string& part : text::Split(text, ' ')) {
    // Doubled spaces give empty parts, which are skipped. Whatever follows a fourth number is
    // dropped unread, so it can't throw.
    if (count == 4 || part.empty()) continue;
    const std::optional<double> read = ParseDouble(part);
    if (!read) throw std::invalid_argument("no number: " + part);
    number[count++] = static_cast<float>(*read);
  }
  if (count == 1) return {number[0], number[0], number[0], number[0]};
  if (count == 2) return {number[0], number[1], number[0], number[1]};
  return {number[0], number[1], number[2], number[3]};
}

std::string WriteEdges(const Edges& edges) {
  const float numbers[] = {edges.left, edges.top, edges.right, edges.bottom};
  return WriteNumbers(numbers, 4);
}

}  // namespace engine
