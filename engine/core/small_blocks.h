// Memory for the many small pieces that values are made of. Freed blocks wait by size for the next
// taker; larger ones come from the heap.
#pragma once

#include <array>
#include <cstddef>
#include <new>

namespace engine {

class SmallBlocks {
 public:
#ifdef __SANITIZE_ADDRESS__  // which must see each block
  static void* Take(size_t size) { return ::operator new(size); }
  static void Give(void* block, size_t) { ::operator delete(block); }
#else
  static void* Take(size_t size) {
    if (size > kLargest) return ::operator new(size);
    Block*& first = free_[ClassOf(size)];
    if (!first) return Carve(ClassOf(size));
    Block* const block = first;
    first = block->next;
    return block;
  }
  static void Give(void* memory, size_t size) {
    if (size > kLargest) return ::operator delete(memory);
    Block*& first = free_[ClassOf(size)];
    first = new (memory) Block{first};
  }
#endif

 private:
  struct Block {
    Block* next;
  };
  static constexpr size_t kUnit = 16;
  static constexpr size_t kLargest = 512;

  static size_t ClassOf(size_t size) { return (size + kUnit - 1) / kUnit; }
  static void* Carve(size_t sizeClass);

  // Each thread has its own; a block may be given back to another one than it came from.
  static constinit thread_local std::array<Block*, kLargest / kUnit + 1> free_;
};

// For containers inside values.
template <class T>
struct SmallAllocator {
  using value_type = T;
  SmallAllocator() = default;
  template <class U>
  SmallAllocator(const SmallAllocator<U>&) {}

  T* allocate(size_t count) { return static_cast<T*>(SmallBlocks::Take(count * sizeof(T))); }
  void deallocate(T* memory, size_t count) { SmallBlocks::Give(memory, count * sizeof(T)); }
  friend bool operator==(SmallAllocator, SmallAllocator) { return true; }
};

}  // namespace engine
