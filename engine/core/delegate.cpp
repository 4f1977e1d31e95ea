/*
 * Keeps callbacks in a list that may change while it is walked. Each running Emit links a Walk
 * from its own stack into the list, and RemoveAt corrects the index of each linked walk. So a
 * handler may add, remove, emit again or even destroy the list.
 */
#include "engine/core/delegate.h"

#include <algorithm>

namespace engine {

Listeners::~Listeners() {
  for (Walk* walk = walks_; walk; walk = walk->outer) walk->list = nullptr;
}

void Listeners::Add(const EventCallback& callback) {
  if (!callback) return;
  if (std::find(list_.begin(), list_.end(), callback) != list_.end()) return;
  // Dead callbacks are swept out just before the vector would have to grow.
  if (list_.size() == list_.capacity()) RemoveDead();
  list_.push_back(callback);
}

void Listeners::RemoveDead() {
  for (int i = static_cast<int>(list_.size()) - 1; i >= 0; --i) {
    if (!list_[i].CanCall()) RemoveAt(i);
  }
}

void Listeners::Remove(const EventCallback& callback) {
  const auto found = std::find(list_.begin(), list_.end(), callback);
  if (found != list_.end()) RemoveAt(static_cast<int>(found - list_.begin()));
}

void Listeners::RemoveAt(int index) {
  list_.erase(list_.begin() + index);
  for (Walk* walk = walks_; walk; walk = walk->outer) {
    // With the walk at 2, removing 0 or 2 puts it at 1, and the step in Emit then reaches the
    // callback that moved up. Removing 3 leaves it alone.
    if (index <= walk->index) --walk->index;
  }
}

void Listeners::Clear() {
  while (!list_.empty()) RemoveAt(static_cast<int>(list_.size()) - 1);
}

bool Listeners::Empty() const {
  return std::none_of(list_.begin(), list_.end(), [](const auto& cb) { return cb.CanCall(); });
}

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdangling-pointer"  // the destructor takes the address back
Listeners::Walk::Walk(Listeners& list) : list(&list), index(0), outer(list.walks_) {
  list.walks_ = this;
}
#pragma GCC diagnostic pop

Listeners::Walk::~Walk() {
  if (list) list->walks_ = outer;
}

void Listeners::Emit(const Args& args) {
  if (list_.empty()) return;
  for (Walk walk(*this); walk.list && walk.index < static_cast<int>(list_.size()); ++walk.index) {
    if (list_[walk.index].CanCall()) {
      list_[walk.index](args);
    } else {
      RemoveAt(walk.index);  // its target is gone
    }
  }
}

}  // namespace engine
