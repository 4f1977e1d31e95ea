// Named events: how the parts of the program talk sideways. Every callback registered under a name
// receives what is emitted under it, in order of registration.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "framework/core/types.h"

// Whatever carries a table of named events: the global bus, every script, every data context.
class IEventSource {
 public:
  virtual ~IEventSource() = default;

  virtual void OnEvent(std::string_view name, const EventCallback& cb) = 0;  // equal ones once
  virtual void OffEvent(std::string_view name, const EventCallback& cb) = 0;
  virtual void EmitEvent(std::string_view name, const Args& args = {}) = 0;
  virtual bool IsOnEvent(std::string_view name) const = 0;
};

// A table of its own, and the global one. Callbacks may be added and removed while their name is
// emitted: new ones are still called, removed ones are not, none is skipped. What a callback throws
// reaches the emitter.
class EventBus : public IEventSource {
 public:
  static EventBus& Global();

  void OnEvent(std::string_view name, const EventCallback& cb) override;
  void OffEvent(std::string_view name, const EventCallback& cb) override;
  void EmitEvent(std::string_view name, const Args& args = {}) override;
  bool IsOnEvent(std::string_view name) const override;

  // The index of the callback that runs now, -1 when the name is not being emitted.
  int GetCursor(std::string_view name) const;

  // Forgets every callback, between tests.
  void Clear();

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  // Emptied lists stay: a callback may be running on them.
  std::unordered_map<std::string, engine::Listeners, Hash, std::equal_to<>> events_;
};

// A handle to an object by one of its interfaces; reads as null once the object is destroyed. What
// is no object, as the global bus, lives on.
template <class Face>
class WeakFace {
 public:
  WeakFace(Face* face = nullptr) : face_(face), object_(dynamic_cast<Object*>(face)) {}
  Face* get() const { return object_.Expired() ? nullptr : face_; }
  Face* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }
  friend bool operator==(const WeakFace& a, const Face* b) { return a.get() == b; }

 private:
  Face* face_;
  Weak<Object> object_;
};
