// What is known of a class at run time: its name, its base and its public members, so that
// templates, bindings, scenes and JSON can reach them by name.
//
// Each class registers itself in its own .cpp (with register.h), members in the order that shows
// and is written:
//
//   static const auto type = engine::Register<UIBell, UIWindow>("UIBell")
//                                .Fields<&UIBell::content, &UIBell::rope>()
//                                .Property<&UIBell::Title, &UIBell::SetTitle>()
//                                .Methods<&UIBell::CmdRing>();
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/core/object.h"
#include "engine/core/value.h"

namespace engine {

class TypeInfo;

// The type of a member's value.
struct ValueType {
  enum class Kind {
    Void,  // a method without result; a property that carries no value
    Any,
    Bool,
    Int,  // 32 bits
    Long,
    Float,
    Double,
    Text,
    Enum,
    List,
    Map,
    Object,
    Callback
  };
  Kind kind = Kind::Any;
  std::type_index cpp = typeid(void);     // the exact C++ type
  const ValueType* element = nullptr;     // of lists and maps
  std::type_index object = typeid(void);  // the class behind an object reference
  bool (*isInstance)(const Object&) = nullptr;

  const TypeInfo* ObjectType() const;
  friend bool operator==(const ValueType& a, const ValueType& b) { return a.cpp == b.cpp; }
};

// How a C++ type travels through values; specialised in register.h.
template <class T, class = void>
struct ValueTraits;

template <class T>
const ValueType& ValueTypeOf();

class Member {
 public:
  enum class Kind { Field, Property, Method };

  std::string name;
  Kind kind = Kind::Field;
  bool isStatic = false;
  bool hasParameter = false;  // methods take none or one
  ValueType type;             // a method's result type
  const TypeInfo* owner = nullptr;

  // Reads a field or property; calls a method without parameter. A method without result gives the
  // no-result marker. A method that takes a parameter is not called by reading.
  Value Get(Object* target) const;
  // Assigns a field or property (the value is converted); calls a method with the value when it
  // takes one, else without.
  void Set(Object* target, const Value& value) const;

  std::function<Value(Object*)> get;
  std::function<void(Object*, const Value&)> set;  // empty for read-only properties
};

class TypeInfo {
 public:
  std::string_view Name() const { return name_; }
  const TypeInfo* Base() const;
  bool Is(const TypeInfo& other) const;  // this class or one derived from `other`

  // Own members in order of registration, then the inherited ones that are not static.
  const std::vector<const Member*>& Members() const;
  const Member* Find(std::string_view name) const;  // case counts; the first of a double name

  // A new object, null for a class that cannot be made by name.
  Ref<Object> Create() const;

  // The registered class of that name; of an object (its nearest registered base when it is not
  // registered itself); of a C++ class. Null when there is none.
  static const TypeInfo* Find(std::type_index type);
  static const TypeInfo* ByName(std::string_view name);
  static const TypeInfo* Of(const Object& object);
  template <class T>
  static const TypeInfo* Of() {
    return Find(typeid(T));
  }
  static std::string_view NameOf(const Object& object);

  // All classes under a base, the base included, in order of their names.
  static std::vector<const TypeInfo*> Derived(const TypeInfo& base);

  template <class T>
  static Ref<T> CreateAs(std::string_view name) {
    const TypeInfo* type = ByName(name);
    const Ref<Object> object = type ? type->Create() : Ref<Object>();
    return Ref<T>(dynamic_cast<T*>(object.get()));
  }

 private:
  template <class T, class BaseClass>
  friend class Registration;

  static TypeInfo& Add(std::string_view name, std::type_index type, std::type_index base,
                       std::function<Ref<Object>()> create,
                       std::function<bool(const Object&)> isInstance);
  Member& AddMember(std::string_view name, Member::Kind kind, const ValueType& type);

  std::string name_;
  std::type_index type_ = typeid(void);
  std::type_index baseType_ = typeid(void);
  std::function<Ref<Object>()> create_;
  std::function<bool(const Object&)> isInstance_;
  std::vector<std::unique_ptr<Member>> own_;
  mutable std::vector<const Member*> all_;  // made when first asked for, as is byName_
  mutable std::unordered_map<std::string_view, const Member*> byName_;
};

// Names of an enumeration's values, for templates and tables.
class EnumNames {
 public:
  template <class E>
  static void Add(std::initializer_list<std::pair<std::string_view, E>> names) {
    for (const auto& [name, value] : names) Add(typeid(E), name, static_cast<int64_t>(value));
  }
  static void Add(std::type_index type, std::string_view name, int64_t value);
  static const int64_t* Find(std::type_index type, std::string_view name);
  static std::string_view NameOf(std::type_index type, int64_t value);
};

}  // namespace engine
