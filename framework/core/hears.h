// Listeners take what an event carries by its real types: numbers, texts, and records, also where
// the event only names their id. They aren't called for somebody who is gone.
//
//   Handle("role_set_thing", Hears(this, &UIShop::OnRoleSetThing));
#pragma once

#include <functional>
#include <tuple>
#include <type_traits>
#include <utility>

#include "engine/core/register.h"
#include "framework/core/types.h"

template <class T>
struct Heard {
  explicit Heard(const Value& value) : held(engine::ValueTraits<T>::To(value)) {}
  explicit operator bool() const { return true; }
  const T& operator*() const { return held; }
  T held;
};
template <class T>
requires std::is_base_of_v<Object, T>
struct Heard<T> {
  explicit Heard(const Value& value) : held(value.As<T>()) {
    if constexpr (requires { T::Find(std::string_view()); }) {
      if (value.IsText()) held = T::Find(value.AsText());
    }
  }
  explicit operator bool() const { return static_cast<bool>(held); }
  T& operator*() const { return *held; }
  Ref<T> held;
};

// Calls `listener(T...)` with what `args` hold.
template <class... T, class Listener>
void Tell(const Listener& listener, const Args& args) {
  [&]<size_t... I>(std::index_sequence<I...>) {
    const std::tuple heard{Heard<std::remove_cvref_t<T>>(I < args.size() ? args[I] : Value())...};
    if ((std::get<I>(heard) && ...)) listener(*std::get<I>(heard)...);
  }
  (std::index_sequence_for<T...>());
}

// A member function, or a lambda, that is called as long as its owner lives.
template <class Owner, class Base, class... T>
EventCallback Hears(Owner* owner, void (Base::*method)(T...)) {
  return {owner, [listener = std::bind_front(method, owner)](const Args& args) {
            Tell<T...>(listener, args);
          }};
}
template <class Lambda>
EventCallback Hears(Object* owner, Lambda listener) {
  return [&]<class... T>(void (Lambda::*)(T...) const) -> EventCallback {
    return {owner, [listener](const Args& args) { Tell<T...>(listener, args); }};
  }(&Lambda::operator());
}
