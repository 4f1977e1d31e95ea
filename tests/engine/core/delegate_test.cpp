/*
 * Checks delegates and the list that calls them, above all when the list changes in the middle of
 * a walk. Each hearer adds its name to one shared string, so the order of calls can be compared as
 * text, and it can run one action from inside its call. A, B and C start in the list; D is made
 * but left out. Callbacks don't keep their target alive, so the fixture's map is what owns the
 * hearers.
 */
#include "engine/core/delegate.h"

#include <gtest/gtest.h>

#include <map>
#include <memory>

namespace engine {
namespace {

// Writes its name down when called, then does what the test wants.
class Hearer : public Object {
 public:
  Hearer(std::string name, std::string& heard) : name_(std::move(name)), heard_(heard) {}

  void Hear(const Args& args) {
    heard_ += name_;
    // The action is taken out before it runs. A nested walk that reaches this hearer again then
    // finds nothing to do, which keeps an action that emits from recursing forever.
    if (const auto action = std::exchange(then, nullptr)) action();
  }
  void Ignore(const Args& args) {}
  EventCallback Callback() { return {this, &Hearer::Hear}; }

  std::function<void()> then;  // once

 private:
  std::string name_;
  std::string& heard_;
};

class ListenersTest : public testing::Test {
 protected:
  void SetUp() override {
    for (const char* name : {"A", "B", "C", "D"}) hearers_[name] = Make<Hearer>(name, heard_);
    for (const char* name : {"A", "B", "C"}) list_->Add(On(name));
  }
  EventCallback On(const std::string& name) { return hearers_[name]->Callback(); }
  void When(const std::string& name, std::function<void()> then) { hearers_[name]->then = then; }
  // Touches only heard_ after the walk, since a hearer may have destroyed list_ by then.
  std::string Emit() {
    heard_.clear();
    list_->Emit({1, "x"});
    return heard_;
  }

  std::string heard_;
  std::map<std::string, Ref<Hearer>> hearers_;
  std::unique_ptr<Listeners> list_ = std::make_unique<Listeners>();
};

// A second B that equals the first isn't added, so one removal is enough to give "AC". Callbacks
// are equal if target and method are: the one with Ignore removes nothing.
TEST_F(ListenersTest, AFreshEqualCallbackRemovesTheFirst) {
  list_->Add(On("B"));
  list_->Remove(EventCallback(hearers_["B"], &Hearer::Ignore));
  EXPECT_EQ(Emit(), "ABC");
  list_->Remove(On("B"));
  EXPECT_EQ(Emit(), "AC");
}

TEST_F(ListenersTest, ALambdaIsRemovedByItsOwnDelegate) {
  // A lambda has no target and method to be compared by, so this delegate has to be kept for the
  // removal.
  const EventCallback lambda([this](const Args&) { heard_ += "L"; });
  list_->Add(lambda);
  EXPECT_EQ(Emit(), "ABCL");
  list_->Remove(lambda);
  EXPECT_EQ(Emit(), "ABC");
}

// The text in heard is from the walk in which the change happens, next from the one after it. When
// B removes A, the others move down a place, and the cursor has to follow or C would be skipped. C
// removed by A is no longer called, and D added by A is called in the same walk.
TEST_F(ListenersTest, ChangesDuringAWalkTakeEffectInIt) {
  const struct {
    const char* who;
    std::function<void()> does;
    const char* heard;
    const char* next;
  } cases[] = {
      {"B", [this] { list_->Remove(On("B")); }, "ABC", "AC"},
      {"B", [this] { list_->Remove(On("A")); }, "ABC", "BC"},
      {"A", [this] { list_->Remove(On("C")); }, "AB", "AB"},
      {"A", [this] { list_->Add(On("D")); }, "ABCD", "ABCD"},
      {"C", [this] { list_->Add(On("A")); }, "ABC", "ABC"},
      {"A", [this] { list_->Clear(); }, "A", ""},
      {"B", [this] { hearers_["B"] = nullptr; }, "ABC", "AC"},
      {"A", [this] { hearers_["B"] = nullptr; }, "AC", "AC"},
      // A nested walk, with a removal inside it that moves the outer one.
      {"B", [this] { list_->Emit({}); }, "ABABCC", "ABC"},
      {"B",
       [this] {
         // The outer walk calls A and B, the inner one A, B and C, then the outer one C. By then A
         // is gone, so the outer cursor must have moved back as well, or that last C would be
         // missing.
         When("C", [this] { list_->Remove(On("A")); });
         list_->Emit({});
       },
       "ABABCC", "BC"},
  };
  for (const auto& each : cases) {
    // Earlier cases emptied the list or destroyed hearers, so each one starts with new ones.
    list_ = std::make_unique<Listeners>();
    SetUp();
    When(each.who, each.does);
    EXPECT_EQ(Emit(), each.heard);
    EXPECT_EQ(list_->Cursor(), -1);
    EXPECT_EQ(Emit(), each.next);
  }
}

TEST_F(ListenersTest, TheListItselfMayGoDuringAWalk) {
  // The walk has to notice that its list is gone and stop without reading it again, so C isn't
  // called.
  When("B", [this] { list_ = nullptr; });
  EXPECT_EQ(Emit(), "AB");
}

TEST_F(ListenersTest, AnExceptionReachesTheEmitterAndEndsTheWalk) {
  When("B", [] { throw std::runtime_error("deaf"); });
  EXPECT_THROW(Emit(), std::runtime_error);
  EXPECT_EQ(heard_, "AB");
  // The cursor must be put back on an exception too; otherwise the next walk wouldn't be seen as a
  // fresh one.
  EXPECT_EQ(list_->Cursor(), -1);
  EXPECT_EQ(Emit(), "ABC");
}

TEST_F(ListenersTest, DeadTargetsDontCountAndDontPileUp) {
  hearers_.clear();
  EXPECT_TRUE(list_->Empty());
  // Each hearer dies at the end of this statement, so the list only ever gets dead targets and has
  // to drop them as it grows.
  for (int i = 0; i < 1000; ++i) list_->Add(Make<Hearer>("x", heard_)->Callback());
  EXPECT_LT(list_->Count(), 20u);
}

TEST(Delegate, IsTheSameThroughWhicheverClassItWasMade) {
  class KeenHearer : public Hearer {
    using Hearer::Hearer;
  };
  std::string heard;
  const Ref<KeenHearer> keen = Make<KeenHearer>("K", heard);
  EXPECT_TRUE(EventCallback(keen, &KeenHearer::Hear) == keen->Callback());
}

TEST(Delegate, StaysSilentOnceItsOwnerIsGone) {
  int calls = 0;
  Ref<Object> owner = Make<Object>();
  const Delegate<int(int)> add(owner.get(), [&calls](int more) { return calls += more; });
  EXPECT_EQ(add(2), 2);
  owner = nullptr;
  EXPECT_FALSE(add);
  EXPECT_EQ(add(2), 0);
  EXPECT_EQ(calls, 2);
}

TEST(Delegate, MayReplaceItselfWhileItRuns) {
  VoidCallback next;
  std::string done;
  const std::string text = "a captured text that outlives the delegate it came with";
  next = [&next, &done, text] {
    // This replaces the function that is running. The next line still reads the captured text, so
    // the call itself must keep the lambda alive until it returns.
    next = nullptr;
    done = text;
  };
  next();
  EXPECT_EQ(done, text);
}

}  // namespace
}  // namespace engine
