/*
 * Finds and walks scene nodes, measures and resizes interface rectangles, and takes names apart.
 * Functions that take a node or rectangle by pointer answer null with an empty result, so callers
 * needn't check first. Those that take a reference need a living object. No state is kept between
 * calls.
 */
#include "framework/core/common_util.h"

#include <stdexcept>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/ui/rect.h"
#include "engine/ui/scroll_view.h"

using engine::Rect;
using engine::Vec2;

CommonUtil::Node* CommonUtil::GetChild(const Node* node, std::string_view name, bool deep) {
  if (!node) return nullptr;
  // With `deep` a match on the node itself wins over one below it.
  if (deep && node->Name() == name) return const_cast<Node*>(node);
  return node->FindChild(name, deep);
}

bool CommonUtil::Walk(Node& node, const Visitor& visitor) {
  if (visitor && !visitor(node)) return false;
  for (Node* child : node.Children()) {
    // A false from any depth is passed up through each level and so ends the whole walk, siblings
    // included.
    if (!Walk(*child, visitor)) return false;
  }
  return true;
}

std::vector<CommonUtil::Node*> CommonUtil::Children(const Node* node) {
  return node ? node->Children() : std::vector<Node*>();
}

void CommonUtil::DestroyChildren(Node* node) {
  // Iterates over a list of its own, so that destroying a child can't disturb the loop.
  const std::vector<Node*> children = Children(node);
  for (auto child = children.rbegin(); child != children.rend(); ++child) (*child)->Destroy();
}

bool CommonUtil::IsAncestor(const Node* a, const Node* b) { return a && b && b->IsBelow(*a); }

std::string CommonUtil::PathOf(const Node* node) { return node ? node->Path() : std::string(); }

engine::Area CommonUtil::CanvasRect(const Rect* rect) {
  return rect ? rect->CanvasArea() : engine::Area();
}

Vec2 CommonUtil::RectSize(const Rect* rect) { return CanvasRect(rect).Size(); }

void CommonUtil::FitRectSize(Rect& rect, Vec2 size) {
  // Changes the delta by what the size lacks: with a delta of 100, a size of 300 and a wanted 250,
  // it becomes 50.
  rect.SetSizeDelta(rect.SizeDelta() + size - RectSize(&rect));
}

void CommonUtil::ScrollToStart(engine::ScrollView& view) { view.SetNormalizedPosition({0, 0}); }

std::string CommonUtil::ShortTypeName(const Object& object) {
  const std::string_view name = engine::TypeInfo::NameOf(object);
  return std::string(name.substr(name.rfind('.') + 1));  // all of it without a "."
}

int CommonUtil::ParseSuffixInt(std::string_view text, std::string_view prefix) {
  const size_t length = engine::text::Length(text);
  // Only the length of the prefix counts. "Cell12" with "Cell" starts at 4 and gives 12; without a
  // prefix it starts at 5 and gives 2.
  const size_t start =
      prefix.empty() ? length - std::min<size_t>(length, 1) : engine::text::Length(prefix);
  const std::string digits = engine::text::Part(text, start);
  const std::optional<int64_t> number = engine::ParseLong(digits);
  if (!number) throw std::invalid_argument("no number at the end of " + std::string(text));
  return engine::Saturate(*number);
}
