// Groups of the developers' interface that end with the block they stand in:
//
//   VerticalScope column;
//   if (engine::DebugGui::Button("Clear")) items.clear();
#pragma once

#include "engine/ui/debug_gui.h"

class HorizontalScope {
 public:
  explicit HorizontalScope(const engine::GuiOptions& options = {}) {
    engine::DebugGui::BeginHorizontal(options);
  }
  ~HorizontalScope() { engine::DebugGui::EndHorizontal(); }
  HorizontalScope(const HorizontalScope&) = delete;
  HorizontalScope& operator=(const HorizontalScope&) = delete;
};

class VerticalScope {
 public:
  explicit VerticalScope(const engine::GuiOptions& options = {}) {
    engine::DebugGui::BeginVertical(options);
  }
  explicit VerticalScope(const engine::GuiStyle& style) { engine::DebugGui::BeginVertical(style); }
  ~VerticalScope() { engine::DebugGui::EndVertical(); }
  VerticalScope(const VerticalScope&) = delete;
  VerticalScope& operator=(const VerticalScope&) = delete;
};
