/*
 * Holds the process-wide tables of registered classes and enumeration names, and answers look-ups
 * by C++ type, by name and by live object. Registration fills the tables through Add and
 * AddMember; bases are kept as type indexes and resolved only when asked for, so a class may be
 * registered before its base. Member lists and the nearest registered class of an unregistered
 * type are worked out on first use and cached. The tables have no lock of their own, and even
 * const look-ups may write to these caches.
 */
#include "engine/core/type_info.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <map>
#include <unordered_map>

#include "engine/core/log.h"

namespace engine {
namespace {

struct Registry {
  std::vector<std::unique_ptr<TypeInfo>> all;
  std::unordered_map<std::type_index, TypeInfo*> byType;
  // The keys are views of each TypeInfo's own name_, which stays put because `all` holds the
  // objects by pointer.
  std::unordered_map<std::string_view, TypeInfo*> byName;
  // For classes that are not registered themselves: what was found for them.
  std::unordered_map<std::type_index, const TypeInfo*> nearest;
  std::unordered_map<std::type_index, std::string> plainNames;
};

// Never destroyed: objects ask for their type until the very end of the program.
Registry& All() {
  static Registry* registry = new Registry;
  return *registry;
}

// Cuts the namespace off but leaves template arguments whole: the search for the last colon stops
// at the first "<", so "engine::Box<game::Item>" becomes "Box<game::Item>". When demangling fails,
// the raw name from type_info is used.
std::string ShortName(std::type_index type) {
  int status = 0;
  const std::unique_ptr<char, decltype(&std::free)> full(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
  const std::string_view name = status == 0 ? full.get() : type.name();
  const size_t colon = name.substr(0, name.find('<')).rfind(':');
  return std::string(colon == name.npos ? name : name.substr(colon + 1));
}

int Depth(const TypeInfo* type) {
  int depth = 0;
  while ((type = type->Base())) ++depth;
  return depth;
}

struct Name {
  std::string text;
  int64_t value;
};

// A deque, because Find hands out pointers to the values, and push_back on a deque does not move
// the elements already there.
std::map<std::type_index, std::deque<Name>>& AllEnumNames() {
  static auto* names = new std::map<std::type_index, std::deque<Name>>;
  return *names;
}

}  // namespace

const TypeInfo* ValueType::ObjectType() const { return TypeInfo::Find(object); }

// ---- members ----

Value Member::Get(Object* target) const {
  // Without a getter, or without an object for a member that is not static, the result is an empty
  // value; Set ignores such calls in the same way.
  if (!get || (!target && !isStatic)) return {};
  return get(target);
}

void Member::Set(Object* target, const Value& value) const {
  if (set && (target || isStatic)) set(target, value);
}

// ---- types ----

TypeInfo& TypeInfo::Add(std::string_view name, std::type_index type, std::type_index base,
                        std::function<Ref<Object>()> create,
                        std::function<bool(const Object&)> isInstance) {
  Registry& registry = All();
  TypeInfo& added = *registry.all.emplace_back(new TypeInfo);
  added.name_ = name;
  added.type_ = type;
  added.baseType_ = base;
  added.create_ = std::move(create);
  added.isInstance_ = std::move(isInstance);
  // The new class may be a nearer base for types already looked up, so those answers are dropped.
  registry.nearest.clear();
  registry.byType.emplace(type, &added);
  // emplace keeps the first class under a doubled name; the second is still reachable by its type.
  if (!registry.byName.emplace(added.name_, &added).second) {
    Log::Error("two classes are registered as " + added.name_);
  }
  return added;
}

Member& TypeInfo::AddMember(std::string_view name, Member::Kind kind, const ValueType& type) {
  Member& member = *own_.emplace_back(new Member);
  member.name = name;
  member.kind = kind;
  member.type = type;
  member.owner = this;
  return member;
}

// A class registered with itself as base is a root. Null also comes back when the base is not
// registered.
const TypeInfo* TypeInfo::Base() const { return baseType_ == type_ ? nullptr : Find(baseType_); }

bool TypeInfo::Is(const TypeInfo& other) const {
  const TypeInfo* type = this;
  while (type && type != &other) type = type->Base();
  return type != nullptr;
}

// Register a class's members, and its base, before the first call: a list that is no longer empty
// is not built again. The base's list already holds its own inherited members, so one level of
// recursion collects the whole chain.
const std::vector<const Member*>& TypeInfo::Members() const {
  if (all_.empty()) {
    for (const auto& member : own_) all_.push_back(member.get());
    if (const TypeInfo* base = Base()) {
      for (const Member* member : base->Members()) {
        if (!member->isStatic) all_.push_back(member);
      }
    }
    // Own members come first and emplace ignores repeats, so a derived member hides an inherited
    // one of the same name.
    for (const Member* member : all_) byName_.emplace(member->name, member);
  }
  return all_;
}

const Member* TypeInfo::Find(std::string_view name) const {
  Members();
  const auto found = byName_.find(name);
  return found == byName_.end() ? nullptr : found->second;
}

Ref<Object> TypeInfo::Create() const { return create_ ? create_() : nullptr; }

const TypeInfo* TypeInfo::Find(std::type_index type) {
  const auto found = All().byType.find(type);
  return found == All().byType.end() ? nullptr : found->second;
}

const TypeInfo* TypeInfo::ByName(std::string_view name) {
  const auto found = All().byName.find(name);
  return found == All().byName.end() ? nullptr : found->second;
}

// Takes the deepest registered class that the object is an instance of. With a root, its child and
// its grandchild registered at depths 0, 1 and 2, an object of an unregistered class under the
// child gets the child. At equal depth the one registered first wins.
const TypeInfo* TypeInfo::Of(const Object& object) {
  const std::type_index type = typeid(object);
  if (const TypeInfo* exact = Find(type)) return exact;
  // The null entry goes in before the search, so a type without any registered base is remembered
  // too.
  const auto [known, isNew] = All().nearest.try_emplace(type, nullptr);
  if (!isNew) return known->second;
  int deepest = -1;
  for (const auto& candidate : All().all) {
    const int depth = Depth(candidate.get());
    // The depth is compared first, which spares the instance test for candidates that could not
    // win.
    if (depth <= deepest || !candidate->isInstance_(object)) continue;
    deepest = depth;
    known->second = candidate.get();
  }
  return known->second;
}

std::string_view TypeInfo::NameOf(const Object& object) {
  const std::type_index type = typeid(object);
  if (const TypeInfo* exact = Find(type)) return exact->Name();
  // The returned view points into this table, whose strings keep their addresses when it grows.
  std::string& name = All().plainNames[type];
  if (name.empty()) name = ShortName(type);
  return name;
}

std::vector<const TypeInfo*> TypeInfo::Derived(const TypeInfo& base) {
  std::vector<const TypeInfo*> found;
  for (const auto& type : All().all) {
    if (type->Is(base)) found.push_back(type.get());
  }
  std::sort(found.begin(), found.end(),
            [](const TypeInfo* a, const TypeInfo* b) { return a->name_ < b->name_; });
  return found;
}

// ---- enumerations ----

void EnumNames::Add(std::type_index type, std::string_view name, int64_t value) {
  AllEnumNames()[type].push_back({std::string(name), value});
}

// Null means an unknown type or name, which a plain number could not tell from a real value. Among
// equal names the first one added wins.
const int64_t* EnumNames::Find(std::type_index type, std::string_view name) {
  const auto names = AllEnumNames().find(type);
  if (names == AllEnumNames().end()) return nullptr;
  for (const Name& each : names->second) {
    if (each.text == name) return &each.value;
  }
  return nullptr;
}

std::string_view EnumNames::NameOf(std::type_index type, int64_t value) {
  const auto names = AllEnumNames().find(type);
  if (names == AllEnumNames().end()) return {};
  for (const Name& each : names->second) {
    if (each.value == value) return each.text;
  }
  return {};
}

}  // namespace engine
