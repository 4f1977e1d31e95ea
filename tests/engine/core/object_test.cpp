/*
 * Checks that a Ref keeps its object alive and that a Weak reads as null once the object is marked
 * destroyed, even while owners remain. A Weak still keeps its identity after that, so it can serve
 * as a key.
 */
#include "engine/core/object.h"

#include <gtest/gtest.h>

#include <unordered_map>

namespace engine {
namespace {

class Lamp : public Object {
 public:
  explicit Lamp(int* lit = nullptr) : lit_(lit) {}
  ~Lamp() override {
    // The last owner is already gone here. Taking and dropping another Ref must not start the
    // destruction again, which would count twice in lit_.
    const Ref<Lamp> again(this);  // as code does that the destructor calls
    if (lit_) ++*lit_;
  }
  using Object::MarkDestroyed;

 private:
  int* lit_;
};

TEST(Object, LivesAsLongAsItsLastOwner) {
  int destroyed = 0;
  Ref<Lamp> first = Make<Lamp>(&destroyed);
  Ref<Object> second = first;
  first = nullptr;
  EXPECT_EQ(destroyed, 0);
  second = nullptr;
  EXPECT_EQ(destroyed, 1);
}

TEST(Object, HandlesReadAsNullFromTheDestroyCallOn) {
  const Ref<Lamp> lamp = Make<Lamp>();
  const Weak<Lamp> before(lamp);
  lamp->MarkDestroyed();
  EXPECT_EQ(before.get(), nullptr);
  EXPECT_TRUE(before.Expired());
  { const Weak<Lamp> after(lamp); }  // its memory is there until the frame ends
  const Weak<Lamp> last(lamp);
  EXPECT_TRUE(last.Expired());
}

TEST(Object, HandlesStayKeysAfterTheObjectsDeath) {
  std::unordered_map<Weak<Object>, int> rooms;
  Ref<Lamp> lamp = Make<Lamp>();
  const Weak<Lamp> dead(lamp);
  rooms[lamp.get()] = 7;
  // The new lamp is made before the old one dies, and it must get an entry of its own.
  lamp = Make<Lamp>();
  rooms[lamp.get()] = 8;
  EXPECT_EQ(rooms.at(dead), 7);
  EXPECT_EQ(rooms.at(lamp.get()), 8);
}

}  // namespace
}  // namespace engine
