// What others refer to: an intrusive count for owners, and handles that read as null from the
// moment the object is destroyed. Main thread only.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace engine {

class Object;

// Outlives its object for as long as somebody still holds a handle to it.
struct WeakBlock {
  Object* object = nullptr;  // null once the object is destroyed
  uint32_t holders = 1;      // the handles, and the object itself until its memory goes
};

class Object {
 public:
  Object() = default;
  Object(const Object&) {}  // a copy is an object of its own
  Object& operator=(const Object&) { return *this; }
  virtual ~Object();

  // Never reused while the program runs.
  uint64_t InstanceId() const;

  // False from the destroy call on, though the memory stays valid while an owner is left.
  bool IsAlive() const { return !destroyed_; }

  // The text form in logs and conversions: the type's name, unless a class says more.
  virtual std::string ToText() const;

  // Whether somebody else owns the object too; for caches, which let go of the rest.
  bool IsShared() const { return owners_ > 1; }
  void AddOwner() const { ++owners_; }
  void DropOwner() const {
    if (--owners_ != 0) return;
    owners_ = 1;  // what the destructor calls may still hold and drop a share
    delete this;
  }
  WeakBlock* WeakHandle() const;

 protected:
  // From now on all handles read as null.
  void MarkDestroyed();
  static void MarkDestroyed(Object& made) { made.MarkDestroyed(); }  // by its maker

 private:
  mutable uint32_t owners_ = 1;  // the maker's share, which Make hands on
  bool destroyed_ = false;
  mutable WeakBlock* handle_ = nullptr;
  mutable uint64_t id_ = 0;
};

// Owns a share of the object.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* object) : object_(object) {
    if (object_) object_->AddOwner();
  }
  Ref(const Ref& other) : Ref(other.object_) {}
  Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(other.get()) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(Ref<U>&& other)
  noexcept : object_(other.Release()) {}
  ~Ref() {
    if (object_) object_->DropOwner();
  }
  Ref& operator=(Ref other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  T* get() const { return object_; }
  T* operator->() const { return object_; }
  T& operator*() const { return *object_; }
  explicit operator bool() const { return object_ != nullptr; }
  operator T*() const { return object_; }

  // Takes over a share that is counted already, and hands one over.
  static Ref Adopt(T* object) {
    Ref ref;
    ref.object_ = object;
    return ref;
  }
  T* Release() { return std::exchange(object_, nullptr); }

 private:
  T* object_ = nullptr;
};

// The way to make an object on the heap. One on the stack belongs to its block and is never deleted
// by a Ref.
template <class T, class... Arguments>
Ref<T> Make(Arguments&&... arguments) {
  return Ref<T>::Adopt(new T(std::forward<Arguments>(arguments)...));
}

// Refers without owning; reads as null once the object is destroyed. Two handles to one object are
// equal and hash alike, also after its death, so handles serve as keys.
template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(std::nullptr_t) {}
  Weak(T* object) : object_(object), block_(object ? object->WeakHandle() : nullptr) { Hold(); }
  Weak(const Ref<T>& object) : Weak(object.get()) {}
  Weak(const Weak& other) : object_(other.object_), block_(other.block_) { Hold(); }
  Weak(Weak&& other) noexcept
      : object_(std::exchange(other.object_, nullptr)),
        block_(std::exchange(other.block_, nullptr)) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Weak(const Weak<U>& other)
      : object_(other.object_), block_(other.block_) {
    Hold();
  }
  ~Weak() { Drop(); }
  Weak& operator=(Weak other) noexcept {
    std::swap(object_, other.object_);
    std::swap(block_, other.block_);
    return *this;
  }

  T* get() const { return block_ && block_->object ? object_ : nullptr; }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (T* object = get()) return *object;
    throw std::logic_error(std::string("a handle to nothing was used: ") + typeid(T).name());
  }
  explicit operator bool() const { return get() != nullptr; }
  operator T*() const { return get(); }

  // Was a handle to an object that is gone by now.
  bool Expired() const { return block_ && !block_->object; }

  const void* Key() const { return block_; }
  friend bool operator==(const Weak& a, const Weak& b) { return a.block_ == b.block_; }
  friend bool operator==(const Weak& a, T* b) { return a.get() == b; }
  friend bool operator==(const Weak& a, std::nullptr_t) { return a.get() == nullptr; }

 private:
  template <class>
  friend class Weak;

  void Hold() {
    if (block_) ++block_->holders;
  }
  void Drop() {
    if (block_ && --block_->holders == 0) delete block_;
  }

  T* object_ = nullptr;
  WeakBlock* block_ = nullptr;
};

}  // namespace engine

template <class T>
struct std::hash<engine::Weak<T>> {
  size_t operator()(const engine::Weak<T>& handle) const {
    return std::hash<const void*>()(handle.Key());
  }
};
