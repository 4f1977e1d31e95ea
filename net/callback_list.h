// Callbacks that are told of one kind of happening, in the order in which they were added.
#pragma once

#include <algorithm>
#include <vector>

#include "framework/core/types.h"

template <class... Arguments>
class CallbackList {
 public:
  using Callback = engine::Delegate<void(Arguments...)>;

  void Add(const Callback& callback) { list_.push_back(callback); }
  void Remove(const Callback& callback) {
    const auto found = std::find(list_.begin(), list_.end(), callback);
    if (found != list_.end()) list_.erase(found);
  }

  // Those that are in the list now: a callback may change it, or end its owner.
  void operator()(Arguments... arguments) const {
    for (const Callback& callback : std::vector<Callback>(list_)) callback(arguments...);
  }

 private:
  std::vector<Callback> list_;
};
