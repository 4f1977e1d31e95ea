/*
 * Maps each event name to its list of listeners and passes calls on to that list. Removing from or
 * emitting an unknown name does nothing.
 */
#include "framework/core/event_bus.h"

EventBus& EventBus::Global() {
  static EventBus& bus = *new EventBus;  // outlives every listener
  return bus;
}

void EventBus::OnEvent(std::string_view name, const EventCallback& cb) {
  auto found = events_.find(name);
  // The name is copied into a string only when it is new. Adding one leaves existing lists in
  // place in memory, so a callback may register new names while its own list is running.
  if (found == events_.end()) found = events_.try_emplace(std::string(name)).first;
  found->second.Add(cb);
}

void EventBus::OffEvent(std::string_view name, const EventCallback& cb) {
  const auto found = events_.find(name);
  if (found != events_.end()) found->second.Remove(cb);
}

void EventBus::EmitEvent(std::string_view name, const Args& args) {
  const auto found = events_.find(name);
  if (found != events_.end()) found->second.Emit(args);
}

bool EventBus::IsOnEvent(std::string_view name) const {
  const auto found = events_.find(name);
  return found != events_.end() && !found->second.Empty();
}

int EventBus::GetCursor(std::string_view name) const {
  const auto found = events_.find(name);
  return found == events_.end() ? -1 : found->second.Cursor();
}

void EventBus::Clear() {
  for (auto& [name, listeners] : events_) listeners.Clear();
}
