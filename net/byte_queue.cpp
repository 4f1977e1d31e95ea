/*
 * Collects bytes at the back and hands them out from the front. Take merely moves an offset, and
 * Append later clears away what lies before it, so positions count from the first waiting byte.
 */
#include "net/byte_queue.h"

#include <algorithm>
#include <stdexcept>

using engine::Bytes;
using engine::BytesView;

void ByteQueue::Append(BytesView bytes) {
  // Moving no more than was taken costs little, however many small messages arrive.
  if (taken_ >= Length()) {
    // Example: with 6 taken and 4 waiting, 4 bytes move; with 3 taken and 7 waiting, nothing moves
    // yet.
    bytes_.erase(bytes_.begin(), bytes_.begin() + static_cast<std::ptrdiff_t>(taken_));
    taken_ = 0;
  }
  bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
}

std::optional<std::size_t> ByteQueue::IndexOf(BytesView pattern, std::size_t from) const {
  if (pattern.empty() || from > Length()) return std::nullopt;
  const auto first = bytes_.begin() + static_cast<std::ptrdiff_t>(taken_);
  const auto found = std::search(first + static_cast<std::ptrdiff_t>(from), bytes_.end(),
                                 pattern.begin(), pattern.end());
  if (found == bytes_.end()) return std::nullopt;
  return static_cast<std::size_t>(found - first);
}

Bytes ByteQueue::Peek(std::size_t count) const {
  // A count of 0 is treated as 1, so an empty queue throws even then.
  count = std::max<std::size_t>(count, 1);
  if (count > Length()) throw std::out_of_range("count");
  const auto first = bytes_.begin() + static_cast<std::ptrdiff_t>(taken_);
  return {first, first + static_cast<std::ptrdiff_t>(count)};
}

Bytes ByteQueue::Take(std::size_t count) {
  // Throws before taken_ changes, so a failed Take leaves the queue as it was.
  Bytes bytes = Peek(count);
  taken_ += bytes.size();
  if (Length() == 0) Clear();
  return bytes;
}

void ByteQueue::Clear() {
  bytes_ = {};  // gives back the room that a long message took
  taken_ = 0;
}
