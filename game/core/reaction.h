// Makes a listener out of a system's member function, which takes what the event carries by its
// real types: numbers, texts, and records, also where the event only names their id. It isn't
// called for somebody who is gone.
#pragma once

#include <string>
#include <tuple>
#include <type_traits>
#include <utility>

#include "framework/core/types.h"
#include "framework/data/value_convert.h"
#include "game/core/game_system.h"

struct Reaction {
  const char* event;
  void (*hear)(const Args& args);
};

template <class T>
struct Heard {
  explicit Heard(const Value& value) {
    if constexpr (std::is_integral_v<T>)
      held = static_cast<T>(ValueConvert::ToLong(value));
    else
      held = ValueConvert::ToString(value);
  }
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

template <class System, class... T, size_t... I>
void Tell(void (System::*method)(T...), const Args& args, std::index_sequence<I...>) {
  const std::tuple heard{Heard<std::remove_cvref_t<T>>(I < args.size() ? args[I] : Value())...};
  System* system = GameSystem::Find<System>();  // null: no game runs
  if (system && (std::get<I>(heard) && ...)) (system->*method)(*std::get<I>(heard)...);
}

template <auto Method>
void Hear(const Args& args) {
  [&args]<class System, class... T>(void (System::*method)(T...)) {
    Tell(method, args, std::index_sequence_for<T...>());
  }(Method);
}
