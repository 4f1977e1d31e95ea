/*
 * Looks up registered members by name or descriptor, then reads, writes or calls them. Access by
 * name goes through the type's member table first; access by descriptor skips that lookup. An
 * unregistered class is treated like one without members.
 */
#include "framework/core/reflection.h"

using engine::Member;
using engine::TypeInfo;

const Member* TypeMemberCache::GetMember(const Object& object, std::string_view name) {
  const TypeInfo* type = Get(object);
  return type ? type->Find(name) : nullptr;
}

Value ReflectionUtil::GetMemberValue(Object* object, std::string_view name) {
  // A null object ends here as a missing member, so static members can't be reached by name this
  // way, only by descriptor or GetFieldValue.
  const Member* member = object ? TypeMemberCache::GetMember(*object, name) : nullptr;
  return member ? member->Get(object) : Value();
}

void ReflectionUtil::SetMemberValue(Object* object, std::string_view name, const Value& value) {
  const Member* member = object ? TypeMemberCache::GetMember(*object, name) : nullptr;
  if (member) member->Set(object, value);
}

Value ReflectionUtil::GetMemberValueOf(const Member& member, Object* target) {
  // Reading a method would call it. A void one is run for its effect, so it gives the marker
  // instead, unlike GetMemberValue, which does call it.
  const bool isCommand =
      member.kind == Member::Kind::Method && member.type.kind == engine::ValueType::Kind::Void;
  return isCommand ? Value::NoResult() : member.Get(target);
}

void ReflectionUtil::SetMemberValueOf(const Member& member, const Value& value, Object* target) {
  member.Set(target, value);
}

Value ReflectionUtil::GetFieldValue(const TypeInfo& type, std::string_view name, Object* object) {
  const Member* field = type.Find(name);
  // A property or method of that name reads as an empty value, just as a missing one does.
  return field && IsField(*field) ? field->Get(object) : Value();
}

std::vector<const Member*> ReflectionUtil::FieldsOf(const Object& object, std::type_index type) {
  std::vector<const Member*> fields;
  const TypeInfo* info = TypeMemberCache::Get(object);
  if (!info) return fields;
  for (const Member* member : info->Members()) {
    // Compares the declared types for equality, so a field declared as a class derived from the
    // wanted one is left out.
    if (IsField(*member) && member->type.cpp == type) fields.push_back(member);
  }
  return fields;
}
