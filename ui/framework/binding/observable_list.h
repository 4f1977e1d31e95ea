// A list that tells of its changes, so that a list control can follow it. Notices come after the
// change.
#pragma once

#include <algorithm>
#include <vector>

#include "engine/core/register.h"
#include "framework/core/types.h"

// The list without its type, as controls see it.
class IObservableList : public Object {
 public:
  void OnItemAdded(const EventCallback& cb) { itemAdded_.Add(cb); }  // gets the item
  void OffItemAdded(const EventCallback& cb) { itemAdded_.Remove(cb); }
  void OnItemRemoved(const EventCallback& cb) { itemRemoved_.Add(cb); }  // gets the item
  void OffItemRemoved(const EventCallback& cb) { itemRemoved_.Remove(cb); }
  void OnItemInserted(const EventCallback& cb) { itemInserted_.Add(cb); }  // gets index and item
  void OffItemInserted(const EventCallback& cb) { itemInserted_.Remove(cb); }
  void OnCleared(const EventCallback& cb) { cleared_.Add(cb); }
  void OffCleared(const EventCallback& cb) { cleared_.Remove(cb); }

  virtual std::vector<Value> Items() const = 0;

 protected:
  engine::Listeners itemAdded_, itemRemoved_, itemInserted_, cleared_;
};

// T needs an engine::ValueTraits, as items go out to listeners as a Value, and an operator== where
// Remove is used.
template <class T>
class ObservableList : public IObservableList {
 public:
  ObservableList() = default;
  explicit ObservableList(const std::vector<T>& items) { AddRange(items); }

  int Count() const { return static_cast<int>(items_.size()); }
  // Throws std::out_of_range outside 0 to Count() - 1; a negative index turns into a huge unsigned
  // one and throws as well.
  const T& GetAt(int index) const { return items_.at(index); }
  auto begin() const { return items_.begin(); }
  auto end() const { return items_.end(); }

  void Add(const T& item) {
    items_.push_back(item);
    itemAdded_.Emit({ToValue(item)});
  }
  void AddRange(const std::vector<T>& items) {
    // Walks a copy, so a listener that changes the caller's vector while Add emits does not upset
    // the loop.
    for (const T& item : std::vector<T>(items)) Add(item);
  }
  void Remove(const T& item) {
    // Takes out the first equal item only: a, b, a without a leaves b, a. An item that is not in
    // the list gives no notice.
    const auto found = std::find(items_.begin(), items_.end(), item);
    if (found == items_.end()) return;
    // Converted before the erase, which invalidates found.
    const Value removed = ToValue(*found);
    items_.erase(found);
    itemRemoved_.Emit({removed});
  }
  void RemoveRange(const std::vector<T>& items) {
    for (const T& item : std::vector<T>(items)) Remove(item);
  }
  void Clear() {
    items_.clear();
    // One notice without arguments; itemRemoved_ stays silent about the items dropped.
    cleared_.Emit({});
  }

  std::vector<Value> Items() const override {
    std::vector<Value> values;
    values.reserve(items_.size());
    for (const T& item : items_) values.push_back(ToValue(item));
    return values;
  }

 private:
  // Notices and Items() convert alike, so a listener can find a removed item among the values it
  // took earlier, as DropdownCtrl does.
  static Value ToValue(const T& item) { return engine::ValueTraits<T>::From(item); }

  std::vector<T> items_;
};
