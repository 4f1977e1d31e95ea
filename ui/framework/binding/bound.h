// A property of a view model or a row that tells of its changes under its own name.
//
//   Bound<std::string> Title{*this, "Title"};     // in the class
//   .Fields<&VMHall::Title>()                     // where the class is registered
//   Title = place.Name();                         // tells when it differs
#pragma once

#include <utility>

#include "engine/core/register.h"
#include "framework/core/data_context.h"

template <class T>
class Bound {
 public:
  Bound(IDataContext& owner, const char* name, T initial = {})
      : owner_(owner), name_(name), value_(std::move(initial)) {}
  Bound(const Bound&) = delete;

  const T& operator()() const { return value_; }
  operator const T&() const { return value_; }
  Bound& operator=(const T& value) {
    if (value == value_) return *this;
    value_ = value;
    owner_.PC(name_);
    return *this;
  }

 private:
  IDataContext& owner_;
  const char* name_;
  T value_;
};

template <class T>
struct engine::ValueTraits<Bound<T>> {
  static ValueType Type() { return ValueTypeOf<T>(); }
  static Value From(const Bound<T>& v) { return ValueTraits<T>::From(v()); }
  static T To(const Value& v) { return ValueTraits<T>::To(v); }
};
