// Received bytes that wait until a whole message is there.
#pragma once

#include <cstddef>
#include <optional>

#include "engine/core/bytes.h"

class ByteQueue {
 public:
  void Append(engine::BytesView bytes);
  std::size_t Length() const { return bytes_.size() - taken_; }

  // Where the whole pattern stands first, at or after a position.
  std::optional<std::size_t> IndexOf(engine::BytesView pattern, std::size_t from = 0) const;

  // The first bytes, one at least; taking removes them. Throw std::out_of_range when fewer wait.
  engine::Bytes Peek(std::size_t count) const;
  engine::Bytes Take(std::size_t count);

  void Clear();

 private:
  engine::Bytes bytes_;
  std::size_t taken_ = 0;  // that many at the front are gone, and make room when more arrive
};
