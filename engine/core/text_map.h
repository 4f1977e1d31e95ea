// A dictionary by text that is walked in the order of insertion, with constant-time look-up. For
// loosely typed values there is Map in value.h.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/value.h"

namespace engine {

template <class T>
class TextMap {
 public:
  struct Entry {
    std::string key;
    T value;
  };

  size_t Count() const { return entries_.size(); }
  bool Empty() const { return entries_.empty(); }
  bool Contains(std::string_view key) const { return IndexOf(key) != kNone; }

  // Null when the key is missing; valid until the next change of the map.
  const T* Find(std::string_view key) const {
    const size_t index = IndexOf(key);
    return index == kNone ? nullptr : &entries_[index].value;
  }
  T* Find(std::string_view key) { return const_cast<T*>(std::as_const(*this).Find(key)); }

  // The value of the key, or a default one.
  T Get(std::string_view key) const {
    const T* value = Find(key);
    return value ? *value : T();
  }
  // Adds a default value for a missing key.
  T& operator[](std::string_view key) {
    if (T* value = Find(key)) return *value;
    return Add(key, T());
  }
  void Set(std::string_view key, T value) {
    if (T* present = Find(key)) {
      *present = std::move(value);
    } else {
      Add(key, std::move(value));
    }
  }
  bool Remove(std::string_view key) {
    const size_t index = IndexOf(key);
    if (index == kNone) return false;
    entries_.erase(entries_.begin() + static_cast<ptrdiff_t>(index));
    Rehash();
    return true;
  }
  void Clear() {
    entries_.clear();
    slots_.clear();
  }

  // Entries in order. Their values may be changed; the map must not be.
  const Entry& At(size_t position) const { return entries_.at(position); }
  auto begin() { return entries_.begin(); }
  auto end() { return entries_.end(); }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }

 private:
  static constexpr size_t kNone = SIZE_MAX;
  static constexpr size_t kSmall = 8;  // up to here a walk over the entries beats hashing

  static size_t HashOf(std::string_view key) { return SharedText::HashOf(key); }

  size_t IndexOf(std::string_view key) const {
    if (slots_.empty()) {
      for (size_t i = 0; i < entries_.size(); ++i) {
        if (entries_[i].key == key) return i;
      }
      return kNone;
    }
    const size_t mask = slots_.size() - 1;
    for (size_t slot = HashOf(key) & mask; slots_[slot]; slot = (slot + 1) & mask) {
      if (entries_[slots_[slot] - 1].key == key) return slots_[slot] - 1;
    }
    return kNone;
  }

  T& Add(std::string_view key, T value) {
    entries_.push_back({std::string(key), std::move(value)});
    if (entries_.size() * 2 > slots_.size()) {
      Rehash();
    } else {
      FillSlot(entries_.size() - 1);
    }
    return entries_.back().value;
  }

  void FillSlot(size_t index) {
    const size_t mask = slots_.size() - 1;
    size_t slot = HashOf(entries_[index].key) & mask;
    while (slots_[slot]) slot = (slot + 1) & mask;
    slots_[slot] = static_cast<uint32_t>(index + 1);
  }

  void Rehash() {
    slots_.clear();
    if (entries_.size() <= kSmall) return;
    size_t size = 4 * kSmall;
    while (size < entries_.size() * 4) size *= 2;
    slots_.resize(size);
    for (size_t i = 0; i < entries_.size(); ++i) FillSlot(i);
  }

  std::vector<Entry> entries_;
  std::vector<uint32_t> slots_;  // open addressing: index + 1, 0 = empty; none for small maps
};

}  // namespace engine
