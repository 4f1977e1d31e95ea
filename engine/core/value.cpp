/*
 * Implements shared texts, loosely typed values and the insertion-ordered map built from both. A
 * value keeps numbers in its payload and counts itself as an owner of a text or object; callbacks
 * travel boxed as objects. The map stores entries in a vector and finds them by a short walk or,
 * once it has more than eight places, through a hash index built on demand. Removal leaves a
 * NoResult marker in the place, which look-ups skip and a later Add may reuse, so the marker can't
 * be stored as an ordinary value.
 */
#include "engine/core/value.h"

#include <cstring>
#include <new>
#include <random>

#include "engine/core/delegate.h"

namespace engine {
namespace {

// Carries a callback inside a value.
class CallbackBox : public Object {
 public:
  explicit CallbackBox(const EventCallback& callback) : callback(callback) {}
  EventCallback callback;
};

// Copying the bytes allows reads at any alignment, which a cast of the pointer would not.
template <class Word>
Word Load(const char* at) {
  Word word;
  std::memcpy(&word, at, sizeof(word));
  return word;
}

using Product = unsigned __int128;

uint64_t Draw() {
  std::random_device device;
  return uint64_t{device()} << 32 | device();
}

constexpr size_t kSmallMap = 8;  // up to here a walk over the entries beats hashing

}  // namespace

SharedText::SharedText(std::string_view text, uint32_t hash) {
  // One allocation holds the header and the characters; the count starts at 1 for this owner.
  body_ = new (::operator new(sizeof(Body) + text.size())) Body{1, hash, text.size()};
  if (!text.empty()) std::memcpy(body_->Characters(), text.data(), text.size());
}

// The seed is drawn once per run, so hashes must not be saved or compared between runs.
uint32_t SharedText::HashOf(std::string_view text) {
  // Secret, so that nobody can write a file whose keys all fall into one slot.
  static const struct { uint64_t start = Draw(), factor = Draw() | 1; } secret;

  const char* at = text.data();
  const size_t size = text.size();
  uint64_t hash = secret.start ^ size;
  const auto mix = [&hash](uint64_t word) {
    // Folding the upper half of the 128-bit product into the lower keeps what a 64-bit
    // multiplication would lose.
    const Product product = Product{hash ^ word} * secret.factor;
    hash = static_cast<uint64_t>(product) ^ static_cast<uint64_t>(product >> 64);
  };
  // Whole words, the last one overlapping: keys are short, and a loop over bytes would cost more
  // than all the rest of a look-up.
  if (size >= 8) {
    // For 11 bytes the loop reads bytes 0 to 7 and the last step 3 to 10; for exactly 8 only the
    // last step runs.
    for (size_t i = 0; i + 8 < size; i += 8) mix(Load<uint64_t>(at + i));
    mix(Load<uint64_t>(at + size - 8));
  } else if (size >= 4) {
    mix(uint64_t{Load<uint32_t>(at)} << 32 | Load<uint32_t>(at + size - 4));
  } else if (size > 0) {
    // One to three bytes: first, middle and last. Short texts repeat a byte, but the size in the
    // starting hash tells them apart.
    mix(Load<uint8_t>(at) | Load<uint8_t>(at + size / 2) << 8 | Load<uint8_t>(at + size - 1) << 16);
  }
  // The lowest bits know little of the text's upper ones yet, and tables go by them.
  const auto result = static_cast<uint32_t>((hash * 0xC4CEB9FE1A85EC53u) >> 32);
  return result ? result : 1;
}

// A text without a body gets an empty one, because Hold and Drop follow the pointer unchecked. The
// exchange takes over the argument's ownership, so the count stays as it is.
Value::Value(SharedText text) : kind_(Kind::Text), identity_(NewIdentity()) {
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
  // Release hands the box's ownership to this value, and Drop gives it back.
  payload_.object = Make<CallbackBox>(callback).Release();
}

// Only for texts, objects and callbacks: whatever is not a text is taken for an object pointer.
// The same holds for Drop.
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

EventCallback Value::AsCallback() const {
  if (kind_ != Kind::Callback) return nullptr;
  return static_cast<const CallbackBox*>(payload_.object)->callback;
}

// Relies on the order of the kinds: those up to NoResult carry nothing, those from Object on
// compare by pointer. Two separate boxes of one callback are therefore equal but not the same.
bool Value::IsSame(const Value& other) const {
  if (kind_ != other.kind_) return false;
  if (kind_ <= Kind::NoResult) return true;
  if (kind_ >= Kind::Object) return payload_.object == other.payload_.object;
  return identity_ == other.identity_ && *this == other;
}

bool operator==(const Value& a, const Value& b) {
  // Nothing is converted, so an Int 1 differs from a Float 1.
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

namespace {

// The top six bits pick one of 64 bits, while slots go by the low ones: hash 0x08000000 gives bit
// 2.
uint64_t BitOf(uint32_t hash) { return uint64_t{1} << (hash >> 26); }

}  // namespace

const Value* Map::Find(std::string_view key) const {
  const size_t place = PlaceOf(key, SharedText::HashOf(key));
  return place == kNone ? nullptr : &entries_[place].value;
}

Value* Map::Find(std::string_view key) {
  return const_cast<Value*>(static_cast<const Map*>(this)->Find(key));
}

Value Map::Get(std::string_view key) const {
  const Value* value = Find(key);
  return value ? *value : Value();
}

Value& Map::operator[](const SharedText& key) {
  const size_t place = PlaceOf(key.View(), key.Hash());
  return place == kNone ? Add(key) : entries_[place].value;
}

// NoResult is stored as an empty value, since inside the map it marks a removed entry.
void Map::Set(std::string_view key, Value value) {
  Value* present = Find(key);
  (present ? *present : Add(SharedText(key))) = value.IsNoResult() ? Value() : std::move(value);
}

void Map::Set(const SharedText& key, Value value) {
  (*this)[key] = value.IsNoResult() ? Value() : std::move(value);
}

size_t Map::PlaceOf(std::string_view key, uint32_t hash) const {
  // A clear bit proves the key absent without touching the entries. A set bit proves nothing, as
  // removal doesn't clear it.
  if (!(hashBits_ & BitOf(hash))) return kNone;
  const auto matches = [&](const Entry& entry) {
    return entry.key.Hash() == hash && !entry.value.IsNoResult() && entry.key.View() == key;
  };
  if (entries_.size() <= kSmallMap) {
    for (size_t i = 0; i < entries_.size(); ++i) {
      if (matches(entries_[i])) return i;
    }
    return kNone;
  }
  // The slots are missing until the first look-up in a large map, and again after Append.
  if (!index_ || index_->slots.empty()) Rehash();
  const std::vector<Slot>& slots = index_->slots;
  const size_t mask = slots.size() - 1;
  // The walk ends at an empty slot, and there is one because at most half of them are filled.
  for (size_t at = hash & mask; slots[at].next; at = (at + 1) & mask) {
    const Slot& slot = slots[at];
    if (slot.hash == hash && matches(entries_[slot.next - 1])) return slot.next - 1;
  }
  return kNone;
}

// The key must not be present yet. A reused place gives the new key the removed entry's position
// in the walk, not the last one.
Value& Map::Add(const SharedText& key) {
  hashBits_ |= BitOf(key.Hash());
  ++used_;
  size_t place = entries_.size();
  if (index_ && !index_->freePlaces.empty()) {
    place = index_->freePlaces.back();
    index_->freePlaces.pop_back();
    entries_[place] = {key, Value()};
  } else {
    if (entries_.capacity() == 0) entries_.reserve(4);
    entries_.push_back({key, Value()});
  }
  if (index_ && !index_->slots.empty()) {
    // With 32 slots the seventeenth filling triggers a rehash. Slots left by former keys count
    // too, and the rehash drops them; it also covers the new entry, which is already in place.
    if ((index_->filledSlots + 1) * 2 > index_->slots.size()) {
      Rehash();
    } else {
      FillSlot(place);
    }
  }
  return entries_[place].value;
}

// Doesn't look the keys up: they must be distinct and new to the map, and no value may be
// NoResult, as each entry counts as used. The given entries are moved from.
void Map::Append(std::span<Entry> entries) {
  entries_.reserve(entries_.size() + entries.size());
  for (Entry& entry : entries) {
    hashBits_ |= BitOf(entry.key.Hash());
    entries_.push_back(std::move(entry));
  }
  used_ += static_cast<uint32_t>(entries.size());
  if (index_) index_->slots.clear();
}

Map::Index& Map::MakeIndex() const {
  if (!index_) index_ = std::make_unique<Index>();
  return *index_;
}

// The slot of a reused place's former key stays filled; look-ups compare the key and walk on.
void Map::FillSlot(size_t place) const {
  std::vector<Slot>& slots = index_->slots;
  const size_t mask = slots.size() - 1;
  const uint32_t hash = entries_[place].key.Hash();
  size_t at = hash & mask;
  while (slots[at].next) at = (at + 1) & mask;
  slots[at] = {hash, static_cast<uint32_t>(place + 1)};
  ++index_->filledSlots;
}

// The size stays a power of two, as the masks need, and at least four times the places: 9 entries
// get 64 slots.
void Map::Rehash() const {
  size_t size = 32;
  while (size < entries_.size() * 4) size *= 2;
  MakeIndex().slots.assign(size, {});
  index_->filledSlots = 0;
  for (size_t i = 0; i < entries_.size(); ++i) {
    if (!entries_[i].value.IsNoResult()) FillSlot(i);
  }
}

bool Map::Remove(std::string_view key) {
  const size_t place = PlaceOf(key, SharedText::HashOf(key));
  if (place == kNone) return false;
  // The key stays for the slots' sake: a look-up must walk past this place.
  const Value removed = std::exchange(entries_[place].value, Value::NoResult());
  MakeIndex().freePlaces.push_back(static_cast<uint32_t>(place));
  --used_;
  return true;
}

void Map::Clear() {
  const auto removed = std::move(entries_);
  entries_.clear();
  index_.reset();
  hashBits_ = 0;
  used_ = 0;
}

void Map::Reserve(size_t count) { entries_.reserve(count); }

// Direct only while no place is vacant; otherwise it steps from the beginning, so a loop over At
// gets slow after removals.
const Map::Entry* Map::At(size_t position) const {
  if (position >= used_) return nullptr;
  if (used_ == entries_.size()) return &entries_[position];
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
