/*
 * Checks how an EventBus calls its listeners, above all when they change the bus during a call.
 * Each listener adds its letter to a shared string and then runs an optional action, so the string
 * shows who was called and in what order. Emit() clears that string, emits "ring" and returns what
 * was noted.
 */
#include "framework/core/event_bus.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

class EventBusTest : public testing::Test {
 protected:
  // A listener that notes its name and may do something to the bus.
  class Listener : public Object {
   public:
    Listener(std::string& calls, char name) : calls_(calls), name_(name) {}
    EventCallback Callback() { return {this, &Listener::Hear}; }  // equal each time
    // Runs inside the emit, after the letter is noted. Tests set it to change the bus in the
    // middle of a walk.
    std::function<void()> then;

   private:
    void Hear(const Args&) {
      calls_ += name_;
      if (then) then();
    }
    // Refers to the fixture's string, which is declared before the listeners and so outlives them.
    std::string& calls_;
    char name_;
  };

  std::string Emit() {
    calls_.clear();
    bus_.EmitEvent("ring");
    // Outside an emit the cursor must be back at -1; each call of this helper checks that.
    EXPECT_EQ(bus_.GetCursor("ring"), -1);
    return calls_;
  }
  void On(const Ref<Listener>& listener) { bus_.OnEvent("ring", listener->Callback()); }
  void Off(const Ref<Listener>& listener) { bus_.OffEvent("ring", listener->Callback()); }

  EventBus bus_;
  std::string calls_;
  Ref<Listener> a_ = Make<Listener>(calls_, 'a');
  Ref<Listener> b_ = Make<Listener>(calls_, 'b');
  Ref<Listener> c_ = Make<Listener>(calls_, 'c');
  Ref<Listener> d_ = Make<Listener>(calls_, 'd');
};

TEST_F(EventBusTest, EqualCallbacksCountOnceAndAFreshOneRemovesThem) {
  On(a_);
  On(a_);
  EXPECT_EQ(Emit(), "a");
  Off(a_);
  EXPECT_EQ(Emit(), "");
  EXPECT_FALSE(bus_.IsOnEvent("ring"));
  EXPECT_FALSE(bus_.IsOnEvent("never heard of"));
}

TEST_F(EventBusTest, ListenersMayComeAndGoWhileTheyAreCalled) {
  for (const Ref<Listener>& listener : {a_, b_, c_}) On(listener);

  // Removing itself moves the later listeners up, yet c must still be called in this same round.
  b_->then = [&] { Off(b_); };
  EXPECT_EQ(Emit(), "abc");
  EXPECT_EQ(Emit(), "ac");

  // c is removed before its turn and is not called any more; b has been gone since the first
  // round.
  a_->then = [&] { Off(c_); };
  EXPECT_EQ(Emit(), "a");

  // A listener added during the emit is still reached by it.
  a_->then = [&] { On(d_); };
  EXPECT_EQ(Emit(), "ad");
}

TEST_F(EventBusTest, ANestedEmitDoesNotDisturbTheOuterOne) {
  for (const Ref<Listener>& listener : {a_, b_, c_, d_}) On(listener);
  bool nested = false;
  // The outer walk calls a and b, the nested one a, b, c and d, then the outer one goes on with c
  // and d: "ab" + "abcd" + "cd".
  b_->then = [&] {
    // The nested emit calls b again; without this stop it would recurse forever.
    if (std::exchange(nested, true)) return;
    bus_.EmitEvent("ring");
    Off(a_);  // the outer walk must not skip c for it
  };
  EXPECT_EQ(Emit(), "ababcdcd");
}

TEST_F(EventBusTest, AnExceptionReachesTheEmitterAndLeavesTheBusUsable) {
  On(a_);
  On(b_);
  // The exception ends the walk, so b is not called this time. The next Emit() must reach both
  // again.
  a_->then = [] { throw std::runtime_error("no"); };
  EXPECT_THROW(bus_.EmitEvent("ring"), std::runtime_error);
  EXPECT_EQ(calls_, "a");
  a_->then = nullptr;
  EXPECT_EQ(Emit(), "ab");
}

TEST_F(EventBusTest, ADeadListenerIsSilent) {
  On(a_);
  On(b_);
  // Gives up the listener without OffEvent. The bus must neither keep it alive nor call it.
  a_ = nullptr;
  EXPECT_EQ(Emit(), "b");
}

TEST_F(EventBusTest, AListenerMayAddNamesWhileItsOwnIsEmitted) {
  On(a_);
  On(b_);
  a_->then = [&] {
    // So many new names may make the bus's storage grow during the walk, and b must still be
    // reached afterwards.
    for (int i = 0; i < 100; ++i) bus_.OnEvent("name " + std::to_string(i), c_->Callback());
  };
  EXPECT_EQ(Emit(), "ab");
}

}  // namespace
