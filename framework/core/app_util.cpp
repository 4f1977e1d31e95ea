// Events and the short ways to the engine of AppUtil.
#include "framework/core/app_util.h"

#include "engine/platform/compression.h"
#include "engine/scene/camera.h"
#include "engine/ui/layout.h"
#include "engine/ui/virtual_input.h"
#include "framework/core/event_bus.h"

// ---- events ----

void AppUtil::OnEvent(std::string_view name, const EventCallback& cb) {
  // Subscribes on the one global bus, so the callback also hears events that other code emits on
  // EventBus::Global() directly.
  EventBus::Global().OnEvent(name, cb);
}

// Needs the name and callback that were given to OnEvent. Subscriptions made on another event
// source stay, since only the global bus is asked.
void AppUtil::OffEvent(std::string_view name, const EventCallback& cb) {
  EventBus::Global().OffEvent(name, cb);
}

void AppUtil::EmitEvent(std::string_view name, const Args& args) {
  EventBus::Global().EmitEvent(name, args);
}

bool AppUtil::IsOnEvent(std::string_view name) { return EventBus::Global().IsOnEvent(name); }

// ---- compressed bytes ----

engine::Bytes AppUtil::Compress(engine::BytesView bytes) { return engine::Compress(bytes); }

engine::Bytes AppUtil::Decompress(engine::BytesView bytes) { return engine::Decompress(bytes); }

// ---- the engine ----

engine::Camera* AppUtil::MainCamera() { return engine::Camera::Main(); }

void AppUtil::RebuildLayout(engine::Rect& rect) { engine::Layout::RebuildNow(rect); }

// The axis is found by this literal name, so whatever feeds the virtual input must spell it the
// same way.
float AppUtil::InputAxisX() { return engine::VirtualInput::Axis("Horizontal"); }

float AppUtil::InputAxisY() { return engine::VirtualInput::Axis("Vertical"); }

// True only in the frame of the press. A button that is merely held gives false, so callers have
// to ask in each frame.
bool AppUtil::ButtonDown(std::string_view name) {
  return engine::VirtualInput::ButtonWentDown(name);
}
