// Callbacks with an identity: two are equal when target and function are equal, so that a fresh
// equal one removes the first. They go silent when their target dies.
#pragma once

#include <cstring>
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

#include "engine/core/object.h"
#include "engine/core/value.h"

namespace engine {

template <class Signature>
class Delegate;

template <class Result, class... Arguments>
class Delegate<Result(Arguments...)> {
 public:
  Delegate() = default;
  Delegate(std::nullptr_t) {}

  // A member function of a live object.
  template <class T, class Base>
  requires std::is_base_of_v<Base, T> Delegate(T* target, Result (Base::*method)(Arguments...)) {
    Bind<Base>(static_cast<Object*>(target), method);
  }
  template <class T, class Base>
  requires std::is_base_of_v<Base, T> Delegate(const Ref<T>& target,
                                               Result (Base::*method)(Arguments...))
      : Delegate(target.get(), method) {}

  // A free or static function.
  Delegate(Result (*function)(Arguments...)) {
    static_assert(sizeof(function) <= sizeof(function_));
    std::memcpy(function_, &function, sizeof(function));
    call_ = [](const Delegate& self, Arguments... arguments) -> Result {
      Result (*target)(Arguments...);
      std::memcpy(&target, self.function_, sizeof(target));
      return target(std::forward<Arguments>(arguments)...);
    };
  }

  // A lambda is equal only to copies of the same delegate. With an owner it dies with the owner.
  template <class Body>
  requires(std::is_invocable_v<Body&, Arguments...> &&
           !std::is_same_v<std::decay_t<Body>, Delegate>) Delegate(Body body) {
    BindBody(std::move(body));
  }
  template <class Body>
  requires std::is_invocable_v<Body&, Arguments...> Delegate(Object* owner, Body body)
      : target_(owner), hasTarget_(true) {
    BindBody(std::move(body));
  }

  // Does nothing (and gives a default result) without a function or when the target is gone. The
  // target stays alive until the call returns; the delegate itself may go during the call.
  Result operator()(Arguments... arguments) const {
    if (!CanCall()) return Result();
    return call_(*this, std::forward<Arguments>(arguments)...);
  }

  bool CanCall() const { return call_ && (!hasTarget_ || target_); }
  explicit operator bool() const { return CanCall(); }
  Object* Target() const { return target_.get(); }

  friend bool operator==(const Delegate& a, const Delegate& b) {
    return a.call_ == b.call_ && a.target_ == b.target_ && a.body_ == b.body_ &&
           std::memcmp(a.function_, b.function_, sizeof(a.function_)) == 0;
  }

 private:
  template <class Base>
  void Bind(Object* target, Result (Base::*method)(Arguments...)) {
    static_assert(sizeof(method) <= sizeof(function_));
    target_ = target;
    hasTarget_ = true;
    std::memcpy(function_, &method, sizeof(method));
    call_ = [](const Delegate& self, Arguments... arguments) -> Result {
      Result (Base::*method)(Arguments...);
      std::memcpy(&method, self.function_, sizeof(method));
      const Ref<Base> target(static_cast<Base*>(self.target_.get()));
      return (target.get()->*method)(std::forward<Arguments>(arguments)...);
    };
  }
  template <class Body>
  void BindBody(Body body) {
    body_ = std::make_shared<std::function<Result(Arguments...)>>(std::move(body));
    call_ = [](const Delegate& self, Arguments... arguments) -> Result {
      const auto body = self.body_;
      const Ref<Object> owner(self.target_.get());
      return (*body)(std::forward<Arguments>(arguments)...);
    };
  }

  Weak<Object> target_;
  bool hasTarget_ = false;
  alignas(void*) unsigned char function_[2 * sizeof(void*)] = {};
  Result (*call_)(const Delegate&, Arguments...) = nullptr;
  std::shared_ptr<std::function<Result(Arguments...)>> body_;
};

using VoidCallback = Delegate<void()>;

// Callbacks in order of registration. Emitting walks the live list: a callback added during the
// walk is still called, a removed one is not, none is skipped or called twice, also when walks are
// nested.
class Listeners {
 public:
  Listeners() = default;
  Listeners(const Listeners& other) : list_(other.list_) {}
  ~Listeners();
  Listeners& operator=(const Listeners& other) {
    list_ = other.list_;
    return *this;
  }

  void Add(const EventCallback& callback);  // nothing when an equal one is there
  void Remove(const EventCallback& callback);
  void Clear();
  bool Empty() const;  // callbacks of dead targets don't count
  size_t Count() const { return list_.size(); }

  // What a handler throws leaves the walk and reaches the caller.
  void Emit(const Args& args);

  // The index that the innermost running walk is at, -1 when none runs.
  int Cursor() const { return walks_ ? walks_->index : -1; }

 private:
  struct Walk {
    Listeners* list;  // null when a handler has destroyed it
    int index;
    Walk* outer;

    explicit Walk(Listeners& list);
    ~Walk();
    Walk(const Walk&) = delete;
  };
  void RemoveAt(int index);
  void RemoveDead();

  std::vector<EventCallback> list_;
  Walk* walks_ = nullptr;  // the running walks, innermost first
};

}  // namespace engine
