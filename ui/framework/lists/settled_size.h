// Sizes for code that can't wait for the frame's layout.
#pragma once

#include "engine/ui/layout.h"
#include "engine/ui/rect.h"

// The size of a rectangle when the groups around it have placed it: a window asks while it opens.
inline engine::Vec2 SettledSize(engine::Rect& rect) {
  engine::Rect* outermost = nullptr;
  for (engine::Rect* at = rect.ParentRect(); at; at = at->ParentRect()) {
    if (at->parts.layout || at->parts.fitter) outermost = at;
  }
  if (outermost) engine::Layout::RebuildNow(*outermost);
  return rect.Size();
}
