#include "engine/core/small_blocks.h"

namespace engine {

constinit thread_local std::array<SmallBlocks::Block*,
                                  SmallBlocks::kLargest / SmallBlocks::kUnit + 1>
    SmallBlocks::free_{};

// Cuts a piece of heap into blocks of one size. It is never given back: the next save or the next
// round needs as many again.
void* SmallBlocks::Carve(size_t sizeClass) {
  const size_t size = sizeClass * kUnit;
  const size_t count = 32 * 1024 / size;
  char* const piece = static_cast<char*>(::operator new(count* size, std::align_val_t(64)));
  for (size_t i = count - 1; i > 0; --i) {
    free_[sizeClass] = new (piece + i * size) Block{free_[sizeClass]};
  }
  return piece;
}

}  // namespace engine
