// Runs of bytes: what files, sockets, ciphers and compression take and give.
#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

using Bytes = std::vector<std::uint8_t>;
using BytesView = std::span<const std::uint8_t>;

inline BytesView AsBytes(std::string_view text) {
  return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string_view AsText(BytesView bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}
inline Bytes CopyBytes(std::string_view text) { return Bytes(text.begin(), text.end()); }

enum class ByteOrder { LittleEndian, BigEndian };

// Integers to and from bytes. Reading takes the first bytes and throws when there are too few.
template <std::integral Int>
Bytes IntToBytes(Int value, ByteOrder order) {
  Bytes bytes(sizeof(Int));
  for (std::size_t i = 0; i < sizeof(Int); ++i) {
    const std::size_t place = order == ByteOrder::LittleEndian ? i : sizeof(Int) - 1 - i;
    bytes[place] = static_cast<std::uint8_t>(static_cast<std::uint64_t>(value) >> (8 * i));
  }
  return bytes;
}

template <std::integral Int>
Int BytesToInt(BytesView bytes, ByteOrder order) {
  if (bytes.size() < sizeof(Int)) throw std::out_of_range("too few bytes for a number");
  std::uint64_t value = 0;
  for (std::size_t i = 0; i < sizeof(Int); ++i) {
    const std::size_t place = order == ByteOrder::LittleEndian ? i : sizeof(Int) - 1 - i;
    value |= static_cast<std::uint64_t>(bytes[place]) << (8 * i);
  }
  return static_cast<Int>(value);
}

}  // namespace engine
