// A record's numbers by name, in the order in which they were added.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class AttrMap {
 public:
  const int32_t* Find(std::string_view key) const;
  void Set(std::string_view key, int32_t value);
  bool Remove(std::string_view key);
  void Clear() { entries_.clear(); }

  bool Empty() const { return entries_.empty(); }
  size_t Count() const { return entries_.size(); }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }

 private:
  std::vector<std::pair<std::string, int32_t>> entries_;  // a few dozen at most
};
