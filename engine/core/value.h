// The loosely typed value of events, bindings and JSON.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/core/object.h"

namespace engine {

class Value;
class List;
class Map;
template <class Signature>
class Delegate;

// What an event hands to each of its listeners.
using Args = std::vector<Value>;
using EventCallback = Delegate<void(const Args&)>;

// An unchangeable text, shared by everybody who holds a copy of it.
class SharedText {
 public:
  SharedText() = default;
  explicit SharedText(std::string_view text, uint32_t hash = 0);  // the hash when it is known
  SharedText(const SharedText& other) : body_(other.body_) {
    if (body_) ++body_->owners;
  }
  SharedText(SharedText&& other) noexcept : body_(std::exchange(other.body_, nullptr)) {}
  ~SharedText() {
    if (body_ && --body_->owners == 0) Free(body_);
  }
  SharedText& operator=(SharedText other) noexcept {
    std::swap(body_, other.body_);
    return *this;
  }

  std::string_view View() const {
    return body_ ? std::string_view(body_->Characters(), body_->size) : std::string_view();
  }
  uint32_t Hash() const {
    if (!body_) return HashOf({});
    if (!body_->hash) body_->hash = HashOf(View());
    return body_->hash;
  }
  static uint32_t HashOf(std::string_view text);  // never 0; another one in each run

  // Fetches it from memory while something else is done.
  void Prefetch() const { __builtin_prefetch(body_); }

  // The same text object, not merely an equal one.
  bool IsSame(const SharedText& other) const { return body_ == other.body_; }
  friend bool operator==(const SharedText& a, const SharedText& b) {
    return a.body_ == b.body_ || (a.Hash() == b.Hash() && a.View() == b.View());
  }

 private:
  friend class Value;
  struct Body {
    uint32_t owners;
    uint32_t hash;  // 0 until somebody asks for it
    size_t size;
    char* Characters() { return reinterpret_cast<char*>(this + 1); }
  };
  static void Free(Body* body) { ::operator delete(body); }

  Body* body_ = nullptr;
};

class Value {
 public:
  // Int is a 64-bit integer; Float and Double are kept apart, since they print differently.
  // NoResult stands for the result of a method that has none.
  enum class Kind : uint8_t { None, NoResult, Bool, Int, Float, Double, Text, Object, Callback };

  Value() : payload_{.integer = 0} {}
  Value(std::nullptr_t) : Value() {}
  Value(bool v) : kind_(Kind::Bool), identity_(NewIdentity()), payload_{.integer = v} {}
  template <class T>
  requires(std::is_integral_v<T> || std::is_enum_v<T>) Value(T v)
      : kind_(Kind::Int), identity_(NewIdentity()), payload_{.integer = static_cast<int64_t>(v)} {}
  Value(float v) : kind_(Kind::Float), identity_(NewIdentity()), payload_{.single = v} {}
  Value(double v) : kind_(Kind::Double), identity_(NewIdentity()), payload_{.real = v} {}
  Value(const char* text) : Value(std::string_view(text)) {}
  Value(const std::string& text) : Value(std::string_view(text)) {}
  Value(std::string_view text) : Value(SharedText(text)) {}
  Value(SharedText text);
  Value(const Object* object);  // null gives None
  template <class T>
  requires std::is_base_of_v<Object, T> Value(const Ref<T>& object)
      : Value(static_cast<const Object*>(object.get())) {}
  template <class T>
  requires std::is_base_of_v<Object, T> Value(const Weak<T>& object)
      : Value(static_cast<const Object*>(object.get())) {}
  Value(const EventCallback& callback);
  template <class T>
  requires(!std::is_base_of_v<Object, T>) Value(const T*)
  = delete;  // would read as a bool

  static Value NoResult() {
    Value value;
    value.kind_ = Kind::NoResult;
    return value;
  }

  Value(const Value& other)
      : kind_(other.kind_), identity_(other.identity_), payload_(other.payload_) {
    if (IsShared()) Hold();
  }
  Value(Value&& other) noexcept
      : kind_(std::exchange(other.kind_, Kind::None)),
        identity_(other.identity_),
        payload_(other.payload_) {}
  ~Value() {
    if (IsShared()) Drop();
  }
  Value& operator=(Value other) noexcept {
    std::swap(kind_, other.kind_);
    std::swap(identity_, other.identity_);
    std::swap(payload_, other.payload_);
    return *this;
  }

  Kind GetKind() const { return kind_; }
  bool IsNone() const { return kind_ == Kind::None; }
  bool IsNoResult() const { return kind_ == Kind::NoResult; }
  bool IsBool() const { return kind_ == Kind::Bool; }
  bool IsInt() const { return kind_ == Kind::Int; }
  bool IsText() const { return kind_ == Kind::Text; }
  bool IsNumber() const {
    return kind_ == Kind::Int || kind_ == Kind::Float || kind_ == Kind::Double;
  }

  // The held value, or the zero of its kind when another kind is held. For conversions between
  // kinds see convert.h.
  bool AsBool() const { return kind_ == Kind::Bool && payload_.integer != 0; }
  int64_t AsInt() const { return kind_ == Kind::Int ? payload_.integer : 0; }
  float AsFloat() const { return kind_ == Kind::Float ? payload_.single : 0; }
  double AsDouble() const { return kind_ == Kind::Double ? payload_.real : 0; }
  std::string_view AsText() const {
    if (kind_ != Kind::Text) return {};
    return {payload_.text->Characters(), payload_.text->size};
  }
  EventCallback AsCallback() const;

  // The held object when it is alive and a T, else null. T may be an interface as well.
  template <class T = Object>
  T* As() const {
    Object* object = LiveObject();
    if constexpr (std::is_same_v<T, Object>) return object;
    if constexpr (std::is_base_of_v<Object, T>) {  // the usual case, and faster than a cast
      if (object && typeid(*object) == typeid(T)) return static_cast<T*>(object);
    }
    return dynamic_cast<T*>(object);
  }

  void Prefetch() const {
    if (IsShared()) __builtin_prefetch(payload_.text);
  }

  // The very same value: a copy is, a newly made equal number or text is not.
  bool IsSame(const Value& other) const;

  // Equal in kind and content; objects are equal only to themselves.
  friend bool operator==(const Value& a, const Value& b);

 private:
  static uint32_t NewIdentity() { return ++lastIdentity_; }
  bool IsShared() const { return kind_ >= Kind::Text; }
  void Hold() const;
  void Drop();
  Object* LiveObject() const {
    const bool isLive = kind_ == Kind::Object && payload_.object->IsAlive();
    return isLive ? const_cast<Object*>(payload_.object) : nullptr;
  }

  static inline uint32_t lastIdentity_ = 0;

  Kind kind_ = Kind::None;
  uint32_t identity_ = 0;  // tells numbers apart that were made separately
  union Payload {
    int64_t integer;
    float single;
    double real;
    SharedText::Body* text;
    const Object* object;
  } payload_;
};

// An ordered list of values, shared by reference.
class List : public Object {
 public:
  List() = default;
  explicit List(std::vector<Value> items) : items(std::move(items)) {}
  std::vector<Value> items;
};

// Values by text key, in insertion order, with constant-time look-up, shared by reference. A
// removed entry leaves its place to the next new key.
class Map : public Object {
 public:
  struct Entry {
    SharedText key;
    Value value;
  };

  size_t Count() const { return used_; }
  bool Contains(std::string_view key) const { return Find(key) != nullptr; }
  // Null when the key is missing; valid until the next change of the map.
  const Value* Find(std::string_view key) const;
  Value* Find(std::string_view key);
  Value Get(std::string_view key) const;

  // The value of the key, none when it is new; valid until the next change of the map.
  Value& operator[](const SharedText& key);

  void Set(std::string_view key, Value value);  // replaces in place
  void Set(const SharedText& key, Value value);
  // Takes over entries whose keys differ and are not in the map yet.
  void Append(std::span<Entry> entries);
  bool Remove(std::string_view key);
  void Clear();
  void Reserve(size_t count);

  // The entry at a position in iteration order; null outside.
  const Entry* At(size_t position) const;

  // Walks the entries in order. The map must not change meanwhile: walk Keys() when it does.
  class Iterator {
   public:
    Iterator(const Entry* at, const Entry* end) : at_(at), end_(end) { SkipFree(); }
    const Entry& operator*() const { return *at_; }
    const Entry* operator->() const { return at_; }
    Iterator& operator++() {
      ++at_;
      SkipFree();
      return *this;
    }
    bool operator==(const Iterator& other) const { return at_ == other.at_; }

   private:
    void SkipFree() {
      while (at_ != end_ && at_->value.IsNoResult()) ++at_;
    }
    const Entry* at_;
    const Entry* end_;
  };
  Iterator begin() const { return {entries_.data(), entries_.data() + entries_.size()}; }
  Iterator end() const {
    const Entry* end = entries_.data() + entries_.size();
    return {end, end};
  }
  std::vector<SharedText> Keys() const;

  void Prefetch() const { __builtin_prefetch(entries_.data()); }

 private:
  static constexpr size_t kNone = SIZE_MAX;

  // Hash slots and gaps. Only large maps have slots, from the first look-up on: many are just read
  // and written.
  struct Slot {
    uint32_t hash = 0;
    uint32_t next = 0;  // the place after the entry's, 0 when the slot is empty
  };
  struct Index {
    std::vector<Slot> slots;  // open addressing
    size_t filledSlots = 0;
    std::vector<uint32_t> freePlaces;
  };

  size_t PlaceOf(std::string_view key, uint32_t hash) const;
  Value& Add(const SharedText& key);
  void FillSlot(size_t place) const;
  void Rehash() const;
  Index& MakeIndex() const;

  // A free place holds the no-result marker, which no map stores as a value.
  std::vector<Entry> entries_;
  mutable std::unique_ptr<Index> index_;
  uint64_t hashBits_ = 0;  // one bit for each key: tells at once of most keys that they are missing
  uint32_t used_ = 0;
};

}  // namespace engine
