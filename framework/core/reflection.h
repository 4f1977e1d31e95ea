// Members by name, as bindings, templates and messages reach them. One rule for all: a field or
// property is read and assigned, a method is called.
#pragma once

#include <string_view>
#include <vector>

#include "engine/core/type_info.h"
#include "framework/core/types.h"

class TypeMemberCache {
 public:
  // The class of the object; null when neither it nor a base of it is registered.
  static const engine::TypeInfo* Get(const Object& object) { return engine::TypeInfo::Of(object); }
  template <class T>
  static const engine::TypeInfo* Get() {
    return engine::TypeInfo::Of<T>();
  }
  // The member of that exact name, null when there is none.
  static const engine::Member* GetMember(const Object& object, std::string_view name);
};

class ReflectionUtil {
 public:
  // By name. Reading calls a method without arguments, and a method without result gives the
  // no-result marker. A missing member reads as none and is not written.
  static Value GetMemberValue(Object* object, std::string_view name);
  static void SetMemberValue(Object* object, std::string_view name, const Value& value);

  // By descriptor; a null target means a static member. A method without result is not called.
  static Value GetMemberValueOf(const engine::Member& member, Object* target);
  static void SetMemberValueOf(const engine::Member& member, const Value& value, Object* target);

  static const engine::ValueType& GetMemberType(const engine::Member& member) {
    return member.type;
  }
  static bool IsField(const engine::Member& member) {
    return member.kind == engine::Member::Kind::Field;
  }
  static bool IsProperty(const engine::Member& member) {
    return member.kind == engine::Member::Kind::Property;
  }

  // A field of the class: on the object, or the static one without it.
  static Value GetFieldValue(const engine::TypeInfo& type, std::string_view name, Object* object);

  // The object's fields that are declared as exactly T, and their values.
  template <class T>
  static std::vector<const engine::Member*> GetTypeFields(const Object& object) {
    return FieldsOf(object, typeid(T));
  }

 private:
  static std::vector<const engine::Member*> FieldsOf(const Object& object, std::type_index type);
};
