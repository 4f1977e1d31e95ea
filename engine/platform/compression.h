// Compressed byte arrays: a classic LZMA stream behind a 13-byte header.
#pragma once

#include <stdexcept>

#include "engine/core/bytes.h"

namespace engine {

class CompressionError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

Bytes Compress(BytesView plain);

// Throws for damaged bytes and for results of more than `limit` bytes.
Bytes Decompress(BytesView compressed, std::size_t limit = std::size_t{512} << 20);

}  // namespace engine
