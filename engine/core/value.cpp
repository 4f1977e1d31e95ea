#include "engine/core/value.h"

#include <cstdlib>
#include <cstring>
#include <new>

#include "engine/core/delegate.h"

namespace engine {
namespace {

// Carries a callback inside a value.
class CallbackBox : public Object {
 public:
  explicit CallbackBox(const EventCallback& callback) : callback(callback) {}
  EventCallback callback;
};

template <class Word>
Word Load(const char* at) {
  Word word;
  std::memcpy(&word, at, sizeof(word));
  return word;
}

constexpr size_t kSmallMap = 8;  // up to here a walk over the entries beats hashing

}  // namespace

SharedText::SharedText(std::string_view text) {
  void* memory = std::malloc(sizeof(Body) + text.size());
  if (!memory) throw std::bad_alloc();
  body_ = new (memory) Body{1, HashOf(text), text.size()};
  if (!text.empty()) std::memcpy(body_->Characters(), text.data(), text.size());
}

void SharedText::Free(Body* body) { std::free(body); }

uint32_t SharedText::HashOf(std::string_view text) {
  const char* at = text.data();
  const size_t size = text.size();
  uint64_t hash = 0x9E3779B97F4A7C15u ^ size;
  const auto mix = [&hash](uint64_t word) {
    hash = (hash ^ word) * 0xFF51AFD7ED558CCDu;
    hash ^= hash >> 32;
  };
  // Whole words, the last one overlapping: keys are short, and a loop over bytes would cost more
  // than all the rest of a look-up.
  if (size >= 8) {
    for (size_t i = 0; i + 8 < size; i += 8) mix(Load<uint64_t>(at + i));
    mix(Load<uint64_t>(at + size - 8));
  } else if (size >= 4) {
    mix(uint64_t{Load<uint32_t>(at)} << 32 | Load<uint32_t>(at + size - 4));
  } else if (size > 0) {
    mix(Load<uint8_t>(at) | Load<uint8_t>(at + size / 2) << 8 | Load<uint8_t>(at + size - 1) << 16);
  }
  // The last character has only reached the upper bits so far, and tables go by the lower ones.
  return static_cast<uint32_t>((hash * 0xC4CEB9FE1A85EC53u) >> 32);
}

Value::Value(SharedText text) : kind_(Kind::Text) {
  if (!text.body_) text = SharedText(std::string_view());
  payload_.text = std::exchange(text.body_, nullptr);
}

Value::Value(const Object* object) : payload_{.integer = 0} {
  if (!object) return;
  kind_ = Kind::Object;
  payload_.object = object;
  object->AddOwner();
}

Value::Value(const EventCallback& callback) : kind_(Kind::Callback) {
  payload_.object = Make<CallbackBox>(callback).Release();
}

void Value::Hold() const {
  if (kind_ == Kind::Text) {
    ++payload_.text->owners;
  } else {
    payload_.object->AddOwner();
  }
}

void Value::Drop() {
  if (kind_ == Kind::Text) {
    if (--payload_.text->owners == 0) SharedText::Free(payload_.text);
  } else {
    payload_.object->DropOwner();
  }
}

std::string_view Value::AsText() const {
  if (kind_ != Kind::Text) return {};
  return {payload_.text->Characters(), payload_.text->size};
}

SharedText Value::AsSharedText() const {
  SharedText text;
  if (kind_ != Kind::Text) return text;
  text.body_ = payload_.text;
  ++text.body_->owners;
  return text;
}

EventCallback Value::AsCallback() const {
  if (kind_ != Kind::Callback) return nullptr;
  return static_cast<const CallbackBox*>(payload_.object)->callback;
}

bool Value::IsSame(const Value& other) const {
  if (kind_ != other.kind_) return false;
  if (kind_ <= Kind::NoResult) return true;
  if (IsShared()) return payload_.object == other.payload_.object;
  return identity_ == other.identity_ && *this == other;
}

bool operator==(const Value& a, const Value& b) {
  if (a.kind_ != b.kind_) return false;
  switch (a.kind_) {
    case Value::Kind::None:
    case Value::Kind::NoResult:
      return true;
    case Value::Kind::Bool:
    case Value::Kind::Int:
      return a.payload_.integer == b.payload_.integer;
    case Value::Kind::Float:
      return a.payload_.single == b.payload_.single;
    case Value::Kind::Double:
      return a.payload_.real == b.payload_.real;
    case Value::Kind::Text:
      return a.AsText() == b.AsText();
    case Value::Kind::Object:
      return a.payload_.object == b.payload_.object;
    case Value::Kind::Callback:
      return a.AsCallback() == b.AsCallback();
  }
  return false;
}

const Value* Map::Find(std::string_view key) const {
  const int64_t index = IndexOf(key, SharedText::HashOf(key));
  return index < 0 ? nullptr : &entries_[index].value;
}

Value* Map::Find(std::string_view key) {
  return const_cast<Value*>(static_cast<const Map*>(this)->Find(key));
}

Value Map::Get(std::string_view key) const {
  const Value* value = Find(key);
  return value ? *value : Value();
}

void Map::Set(std::string_view key, Value value) {
  if (Value* present = Find(key)) {
    *present = value.IsNoResult() ? Value() : std::move(value);
  } else {
    Add(SharedText(key), std::move(value));
  }
}

void Map::Set(const SharedText& key, Value value) {
  const int64_t index = IndexOf(key.View(), key.Hash());
  if (index < 0) {
    Add(key, std::move(value));
  } else {
    entries_[index].value = value.IsNoResult() ? Value() : std::move(value);
  }
}

int64_t Map::IndexOf(std::string_view key, uint32_t hash) const {
  const auto matches = [&](const Entry& entry) {
    return entry.key.Hash() == hash && !entry.value.IsNoResult() && entry.key.View() == key;
  };
  if (slots_.empty()) {
    for (size_t i = 0; i < entries_.size(); ++i) {
      if (matches(entries_[i])) return static_cast<int64_t>(i);
    }
    return -1;
  }
  const size_t mask = slots_.size() - 1;
  for (size_t at = hash & mask; slots_[at].next; at = (at + 1) & mask) {
    const Slot& slot = slots_[at];
    if (slot.hash == hash && matches(entries_[slot.next - 1])) return slot.next - 1;
  }
  return -1;
}

void Map::Add(const SharedText& key, Value value) {
  if (value.IsNoResult()) value = Value();
  size_t place = entries_.size();
  if (freePlaces_.empty()) {
    entries_.push_back({key, std::move(value)});
  } else {
    place = freePlaces_.back();
    freePlaces_.pop_back();
    entries_[place] = {key, std::move(value)};
  }
  ++used_;
  if (entries_.size() <= kSmallMap) return;
  if ((filledSlots_ + 1) * 2 > slots_.size()) {
    Rehash();
  } else {
    FillSlot(place);
  }
}

// The slot of a reused place's former key stays filled; look-ups compare the key and walk on.
void Map::FillSlot(size_t place) {
  const size_t mask = slots_.size() - 1;
  const uint32_t hash = entries_[place].key.Hash();
  size_t at = hash & mask;
  while (slots_[at].next) at = (at + 1) & mask;
  slots_[at] = {hash, static_cast<uint32_t>(place + 1)};
  ++filledSlots_;
}

void Map::Rehash() {
  size_t size = 32;
  while (size < entries_.size() * 4) size *= 2;
  slots_.assign(size, {});
  filledSlots_ = 0;
  for (size_t i = 0; i < entries_.size(); ++i) {
    if (!entries_[i].value.IsNoResult()) FillSlot(i);
  }
}

bool Map::Remove(std::string_view key) {
  const int64_t index = IndexOf(key, SharedText::HashOf(key));
  if (index < 0) return false;
  // The key stays for the slots' sake: a look-up must walk past this place.
  const Value removed = std::exchange(entries_[index].value, Value::NoResult());
  freePlaces_.push_back(static_cast<uint32_t>(index));
  --used_;
  return true;
}

void Map::Clear() {
  const std::vector<Entry> removed = std::move(entries_);
  entries_.clear();
  freePlaces_.clear();
  slots_.clear();
  filledSlots_ = 0;
  used_ = 0;
}

void Map::Reserve(size_t count) { entries_.reserve(count); }

const Map::Entry* Map::At(size_t position) const {
  if (position >= used_) return nullptr;
  if (freePlaces_.empty()) return &entries_[position];
  Iterator at = begin();
  while (position-- > 0) ++at;
  return &*at;
}

std::vector<SharedText> Map::Keys() const {
  std::vector<SharedText> keys;
  keys.reserve(used_);
  for (const Entry& entry : *this) keys.push_back(entry.key);
  return keys;
}

}  // namespace engine
