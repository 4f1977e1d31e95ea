// The registering half of type_info.h: turns members into accessors over values.
#pragma once

#include <stdexcept>
#include <utility>

#include "engine/core/convert.h"
#include "engine/core/delegate.h"
#include "engine/core/numbers.h"
#include "engine/core/text_map.h"
#include "engine/core/type_info.h"

namespace engine {

// ---- how C++ types travel through values ----

template <>
struct ValueTraits<Value> {
  // A Value passes through unchanged, so such a member accepts whatever it is given.
  static ValueType Type() { return {ValueType::Kind::Any, typeid(Value)}; }
  static Value From(const Value& v) { return v; }
  static Value To(const Value& v) { return v; }
};

template <>
struct ValueTraits<bool> {
  static ValueType Type() { return {ValueType::Kind::Bool, typeid(bool)}; }
  static Value From(bool v) { return v; }
  static bool To(const Value& v) { return ToBool(v); }
};

template <class T>
struct ValueTraits<T, std::enable_if_t<std::is_integral_v<T> && !std::is_same_v<T, bool>>> {
  static ValueType Type() {
    // The kind goes by size alone; the type index still tells a short from an unsigned int.
    return {sizeof(T) > 4 ? ValueType::Kind::Long : ValueType::Kind::Int, typeid(T)};
  }
  static Value From(T v) { return v; }
  static T To(const Value& v) {
    const int64_t number = sizeof(T) > 4 ? ToLong(v) : ToInt(v);
    // in_range compares by value across signedness, so -1 or 300 for a uint8_t throws instead of
    // wrapping.
    if (!std::in_range<T>(number)) throw std::overflow_error("the number is out of range");
    return static_cast<T>(number);
  }
};

// An enum leaves as its number and comes in as a number or as one of its registered names.
template <class T>
struct ValueTraits<T, std::enable_if_t<std::is_enum_v<T>>> {
  static ValueType Type() { return {ValueType::Kind::Enum, typeid(T)}; }
  static Value From(T v) { return static_cast<int64_t>(v); }
  static T To(const Value& v) {
    if (v.IsText()) {
      if (const int64_t* number = EnumNames::Find(typeid(T), v.AsText())) {
        return static_cast<T>(*number);
      }
      // Text that is no known name but reads as a number, such as "2", goes on to ToInt, and so
      // does empty text. Any other word throws, so a misspelt name is not taken for a number.
      if (!ParseLong(v.AsText()) && !v.AsText().empty()) {
        throw std::invalid_argument("unknown word " + std::string(v.AsText()));
      }
    }
    return static_cast<T>(ToInt(v));
  }
};

template <class T>
struct ValueTraits<T, std::enable_if_t<std::is_floating_point_v<T>>> {
  static ValueType Type() {
    return {sizeof(T) > 4 ? ValueType::Kind::Double : ValueType::Kind::Float, typeid(T)};
  }
  static Value From(T v) { return v; }
  static T To(const Value& v) { return static_cast<T>(sizeof(T) > 4 ? ToDouble(v) : ToFloat(v)); }
};

template <>
struct ValueTraits<std::string> {
  static ValueType Type() { return {ValueType::Kind::Text, typeid(std::string)}; }
  static Value From(const std::string& v) { return v; }
  static std::string To(const Value& v) { return ToText(v); }
};

template <>
struct ValueTraits<EventCallback> {
  static ValueType Type() { return {ValueType::Kind::Callback, typeid(EventCallback)}; }
  static Value From(const EventCallback& v) { return v; }
  static EventCallback To(const Value& v) { return v.AsCallback(); }
};

// What Ref, Weak and plain pointers to T have in common. They differ in the C++ type they pass to
// Type and in how they hold the pointer that To returns.
template <class T>
struct ObjectTraits {
  static ValueType Type(std::type_index cpp) {
    // The function lets code that knows only the ValueType ask whether an object is a T; derived
    // classes pass too.
    return {ValueType::Kind::Object, cpp, nullptr, typeid(T), [](const Object& object) {
              return std::is_same_v<T, Object> || dynamic_cast<const T*>(&object) != nullptr;
            }};
  }
  static T* To(const Value& v) {
    T* object = v.As<T>();
    // An object of the wrong class throws, while none, or a value that holds no object, gives
    // null.
    if (!object && !v.IsNone() && v.As<Object>()) {
      throw std::invalid_argument("the value is an object of another class");
    }
    return object;
  }
};

template <class T>
struct ValueTraits<Ref<T>> {
  static ValueType Type() { return ObjectTraits<T>::Type(typeid(Ref<T>)); }
  static Value From(const Ref<T>& v) { return v; }
  // The Ref built from the pointer adds a share of its own, so the object stays after the value is
  // gone.
  static Ref<T> To(const Value& v) { return ObjectTraits<T>::To(v); }
};

template <class T>
struct ValueTraits<Weak<T>> {
  static ValueType Type() { return ObjectTraits<T>::Type(typeid(Weak<T>)); }
  static Value From(const Weak<T>& v) { return v; }
  static Weak<T> To(const Value& v) { return ObjectTraits<T>::To(v); }
};

// A plain pointer takes no share, so what To returns is good only while somebody else owns the
// object.
template <class T>
struct ValueTraits<T*, std::enable_if_t<std::is_base_of_v<Object, T>>> {
  static ValueType Type() { return ObjectTraits<T>::Type(typeid(T*)); }
  static Value From(T* v) { return static_cast<const Object*>(v); }
  static T* To(const Value& v) { return ObjectTraits<T>::To(v); }
};

// A list is copied item by item in both directions, so later changes to one side don't reach the
// other. Items use their own traits, which makes vectors of vectors work.
template <class T>
struct ValueTraits<std::vector<T>> {
  static ValueType Type() {
    return {ValueType::Kind::List, typeid(std::vector<T>), &ValueTypeOf<T>()};
  }
  static Value From(const std::vector<T>& items) {
    const Ref<List> list = Make<List>();
    for (const T& item : items) list->items.push_back(ValueTraits<T>::From(item));
    return list;
  }
  static std::vector<T> To(const Value& v) {
    std::vector<T> items;
    // None reads as an empty vector; a value that is neither none nor a list throws.
    if (v.IsNone()) return items;
    const List* list = v.As<List>();
    if (!list) throw std::invalid_argument("the value is no list");
    for (const Value& item : list->items) items.push_back(ValueTraits<T>::To(item));
    return items;
  }
};

// Works as for vectors, with text keys: the entries are copied, none reads as an empty map, and
// what is no map throws.
template <class T>
struct ValueTraits<TextMap<T>> {
  static ValueType Type() { return {ValueType::Kind::Map, typeid(TextMap<T>), &ValueTypeOf<T>()}; }
  static Value From(const TextMap<T>& entries) {
    const Ref<Map> map = Make<Map>();
    for (const auto& [key, value] : entries) map->Set(key, ValueTraits<T>::From(value));
    return map;
  }
  static TextMap<T> To(const Value& v) {
    TextMap<T> entries;
    if (v.IsNone()) return entries;
    const Map* map = v.As<Map>();
    if (!map) throw std::invalid_argument("the value is no map");
    for (const auto& [key, value] : *map) entries.Set(key.View(), ValueTraits<T>::To(value));
    return entries;
  }
};

// One description for each type, built at the first call. It lives until the program ends, so the
// descriptions of lists and maps can point at that of their items.
template <class T>
const ValueType& ValueTypeOf() {
  static const ValueType type = ValueTraits<T>::Type();
  return type;
}
// void has no ValueTraits, so methods without a result need this form. It must be declared before
// a use would instantiate the general one.
template <>
inline const ValueType& ValueTypeOf<void>() {
  static const ValueType type{ValueType::Kind::Void, typeid(void)};
  return type;
}

// ---- registration ----

// What a member is called in the code: "score" for &Rank::score. The compiler says it at the end of
// this function's own name.
template <auto member>
constexpr auto NameOf() {
  // For a text that ends in "&Rank::score]" the bracket goes and "score" is what follows the last
  // colon. The view points into a static array and stays valid.
  std::string_view name = __PRETTY_FUNCTION__;
  name.remove_suffix(1);  // "]"
  return name.substr(name.rfind(':') + 1);
}

// Adds a class to the type table and then, through chained calls, its members. Each member gets
// functions that take an Object*, cast it to T and convert through ValueTraits, so callers need
// neither T nor the member's type.
template <class T, class BaseClass>
class Registration {
 public:
  // The test goes by the object's dynamic type, so objects of derived classes pass as well.
  explicit Registration(std::string_view name)
      : type_(&TypeInfo::Add(name, typeid(T), typeid(BaseClass), Maker(), [](const Object& object) {
          return dynamic_cast<const T*>(&object) != nullptr;
        })) {}

  // Members under their own names: .Fields<&Rank::type, &Rank::score>().
  template <auto... fields>
  Registration& Fields() {
    (Field(NameOf<fields>(), fields), ...);
    return *this;
  }
  template <auto... getters>
  Registration& Properties() {  // that are only read
    (Property(NameOf<getters>(), getters), ...);
    return *this;
  }
  // The name comes from the getter; the setter's own name is not used.
  template <auto getter, auto setter>
  Registration& Property() {
    return Property(NameOf<getter>(), getter, setter);
  }
  template <auto... methods>
  Registration& Methods() {
    (Method(NameOf<methods>(), methods), ...);
    return *this;
  }

  // And under names of their own.
  template <class Type, class Owner>
  Registration& Field(std::string_view name, Type Owner::*field) {
    // Owner is deduced apart from T because a pointer to an inherited field has the type of the
    // base class that declares it.
    Member& member = type_->AddMember(name, Member::Kind::Field, ValueTypeOf<Type>());
    member.get = [field](Object* o) { return ValueTraits<Type>::From(Cast(o)->*field); };
    // The conversion comes before the assignment, so a value that does not fit throws and leaves
    // the field as it was.
    member.set = [field](Object* o, const Value& v) { Cast(o)->*field = ValueTraits<Type>::To(v); };
    return *this;
  }

  // The object passed to the accessors is ignored and may be null. A const variable is described
  // without its const and gets no `set`.
  template <class Type>
  Registration& Static(std::string_view name, Type* field) {
    Member& member =
        type_->AddMember(name, Member::Kind::Field, ValueTypeOf<std::remove_const_t<Type>>());
    member.isStatic = true;
    member.get = [field](Object*) { return ValueTraits<std::remove_const_t<Type>>::From(*field); };
    if constexpr (!std::is_const_v<Type>) {
      member.set = [field](Object*, const Value& v) { *field = ValueTraits<Type>::To(v); };
    }
    return *this;
  }

  // The getter may be anything that std::invoke can call with a T&, such as a method or a free
  // function. Its result type is decayed, so a getter that returns const std::string& counts as
  // text.
  template <class Getter>
  Registration& Property(std::string_view name, Getter getter) {
    using Type = std::decay_t<std::invoke_result_t<Getter, T&>>;
    Member& member = type_->AddMember(name, Member::Kind::Property, ValueTypeOf<Type>());
    member.get = [getter](Object* o) {
      return ValueTraits<Type>::From(std::invoke(getter, *Cast(o)));
    };
    return *this;
  }
  template <class Getter, class Setter>
  Registration& Property(std::string_view name, Getter getter, Setter setter) {
    using Type = std::decay_t<std::invoke_result_t<Getter, T&>>;
    Property(name, getter);
    // The call above has just added the member at the end, so nothing may be added between these
    // two lines.
    type_->own_.back()->set = [setter](Object* o, const Value& v) {
      std::invoke(setter, *Cast(o), ValueTraits<Type>::To(v));
    };
    return *this;
  }

  // A method with no parameter, or with one.
  template <class Result, class Owner>
  Registration& Method(std::string_view name, Result (Owner::*method)()) {
    Member& member =
        type_->AddMember(name, Member::Kind::Method, ValueTypeOf<std::decay_t<Result>>());
    // Both accessors run the method: `get` hands back its result, while `set` ignores the value
    // and drops the result.
    member.get = [method](Object* o) { return Call(method, *Cast(o)); };
    member.set = [method](Object* o, const Value&) { Call(method, *Cast(o)); };
    return *this;
  }
  template <class Result, class Owner, class Parameter>
  Registration& Method(std::string_view name, Result (Owner::*method)(Parameter)) {
    Member& member =
        type_->AddMember(name, Member::Kind::Method, ValueTypeOf<std::decay_t<Result>>());
    // There is no `get` here, since a read would have no argument to pass.
    member.hasParameter = true;
    member.set = [method](Object* o, const Value& v) {
      // The parameter type is decayed for the conversion: for const std::string& a temporary
      // string is made, which lives until the call returns.
      Call(method, *Cast(o), ValueTraits<std::decay_t<Parameter>>::To(v));
    };
    return *this;
  }

 private:
  // dynamic_cast gives null for a null pointer too, so a missing object throws just like one of
  // another class.
  static T* Cast(Object* object) {
    if (T* target = dynamic_cast<T*>(object)) return target;
    throw std::invalid_argument("the member belongs to another class");
  }

  template <class Method, class... Arguments>
  static Value Call(Method method, T& target, Arguments&&... arguments) {
    using Result = std::invoke_result_t<Method, T&, Arguments...>;
    if constexpr (std::is_void_v<Result>) {
      std::invoke(method, target, std::forward<Arguments>(arguments)...);
      // A void result can't be passed to From, so NoResult takes its place.
      return Value::NoResult();
    } else {
      return ValueTraits<std::decay_t<Result>>::From(
          std::invoke(method, target, std::forward<Arguments>(arguments)...));
    }
  }

  // An abstract class, or one without a default constructor, gets an empty function, which must be
  // tested before it is called. Otherwise the new object is returned as a Ref<Object>, so T has to
  // derive from Object.
  static std::function<Ref<Object>()> Maker() {
    if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
      return [] { return Ref<Object>(Make<T>()); };
    } else {
      return {};
    }
  }

  TypeInfo* type_;
};

// The result may go at the end of the statement: the accessors capture the member pointers and not
// the Registration.
template <class T, class BaseClass = Object>
Registration<T, BaseClass> Register(std::string_view name) {
  return Registration<T, BaseClass>(name);
}

}  // namespace engine
