// The toolkit's own kinds of registered members. Edges: "8", "16 12" (left and right, then top and
// bottom), "18 60 18 18". Template events: "Close", "ShowUI(UIRole 12)".
#pragma once

#include "engine/core/geometry.h"
#include "engine/core/register_geometry.h"
#include "engine/ui/template_event.h"

namespace engine {

Edges ReadEdges(std::string_view text);
std::string WriteEdges(const Edges& edges);

template <>
struct ValueTraits<Edges> {
  static ValueType Type() { return {ValueType::Kind::Text, typeid(Edges)}; }
  static Value From(const Edges& v) { return WriteEdges(v); }
  static Edges To(const Value& v) { return ReadEdges(ToText(v)); }
};

template <>
struct ValueTraits<TemplateEvent> {
  static ValueType Type() { return {ValueType::Kind::Text, typeid(TemplateEvent)}; }
  static Value From(const TemplateEvent& v) { return v.Call(); }
  static TemplateEvent To(const Value& v) {
    TemplateEvent event;
    event.SetCall(ToText(v));
    return event;
  }
};

}  // namespace engine
