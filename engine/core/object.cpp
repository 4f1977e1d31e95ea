#include "engine/core/object.h"

#include "engine/core/type_info.h"

namespace engine {

Object::~Object() {
  MarkDestroyed();
  if (handle_ && --handle_->holders == 0) delete handle_;
}

uint64_t Object::InstanceId() const {
  static uint64_t last = 0;
  if (id_ == 0) id_ = ++last;
  return id_;
}

std::string Object::ToText() const { return std::string(TypeInfo::NameOf(*this)); }

WeakBlock* Object::WeakHandle() const {
  // A destroyed object gets a block that already reads as null.
  if (!handle_) handle_ = new WeakBlock{destroyed_ ? nullptr : const_cast<Object*>(this)};
  return handle_;
}

void Object::MarkDestroyed() {
  destroyed_ = true;
  if (handle_) handle_->object = nullptr;
}

}  // namespace engine
