/*
 * Keeps a context's events and named values, and tells listeners when a stored value changes.
 * Reads and writes look for a registered member first if asked to, then fall back to a map that
 * the first write creates. Both go through the same lookup, so a name reaches the same place
 * either way.
 */
#include "framework/core/data_context.h"

#include "framework/core/reflection.h"

void DataContextBase::OnEvent(std::string_view name, const EventCallback& cb) {
  events_.OnEvent(name, cb);
}

void DataContextBase::OffEvent(std::string_view name, const EventCallback& cb) {
  events_.OffEvent(name, cb);
}

void DataContextBase::EmitEvent(std::string_view name, const Args& args) {
  events_.EmitEvent(name, args);
}

bool DataContextBase::IsOnEvent(std::string_view name) const { return events_.IsOnEvent(name); }

void DataContextBase::PC(std::string_view path) { EmitEvent(EVENT_DATA_CHANGE, {path}); }

void DataContextBase::ON_PC(const EventCallback& cb) { OnEvent(EVENT_DATA_CHANGE, cb); }

void DataContextBase::OFF_PC(const EventCallback& cb) { OffEvent(EVENT_DATA_CHANGE, cb); }

const engine::Member* DataContextBase::FindMember(std::string_view name) const {
  // The base isn't an Object itself, so this casts across to the Object side of the deriving
  // class; without one, there are no members.
  const Object* self = dynamic_cast<const Object*>(this);
  return self ? TypeMemberCache::GetMember(*self, name) : nullptr;
}

Value DataContextBase::Get(std::string_view name, bool checkMember) const {
  if (const engine::Member* member = checkMember ? FindMember(name) : nullptr) {
    return member->Get(dynamic_cast<Object*>(const_cast<DataContextBase*>(this)));
  }
  return values_ ? values_->Get(name) : Value();
}

void DataContextBase::Set(std::string_view name, const Value& value, bool checkMember) {
  const Value read = Get(name, checkMember);
  const Value current = read.IsNoResult() ? Value() : read;
  // An equal value ends here, with nothing written and no event. Null for a name that was never
  // stored counts as equal too.
  if (value.IsSame(current)) return;

  if (const engine::Member* member = checkMember ? FindMember(name) : nullptr) {
    member->Set(dynamic_cast<Object*>(this), value);
    // Returns without PC, since the member's setter tells of the change; a second event would
    // reach listeners twice.
    return;
  }
  if (!values_) values_ = Make<engine::Map>();
  values_->Set(name, value);
  PC(name);
}

void DataContextBase::ReleaseValues() {
  events_.Clear();
  data_ = {};
  values_ = nullptr;
}
