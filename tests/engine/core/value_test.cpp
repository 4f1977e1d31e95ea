/*
 * Checks Value, which holds a number, a text or an object, together with Map and the hashing of
 * SharedText. Value tells identity (IsSame) from equality, and equality does not cross kinds. Map
 * is walked by place, and a removal leaves a place that a later key fills. The last test runs
 * random changes against a simple model to confirm that order.
 */
#include "engine/core/value.h"

#include <gtest/gtest.h>

#include "engine/core/delegate.h"
#include "engine/core/random.h"

namespace engine {
namespace {

TEST(Value, ACopyIsTheSameAndANewEqualOneIsNot) {
  const Ref<List> list = Make<List>();
  for (const Value& value : Args{true, 7, 0.5f, 0.5, "ink"}) {
    Value copy = value;
    EXPECT_TRUE(copy.IsSame(value));
  }
  EXPECT_FALSE(Value(7).IsSame(7));
  EXPECT_FALSE(Value("ink").IsSame("ink"));
  EXPECT_TRUE(Value(list).IsSame(list));
  EXPECT_FALSE(Value(list).IsSame(Make<List>()));
}

TEST(Value, KindsAreNeverEqualToEachOther) {
  // A plain literal ends at its first null character, so both sides are the text a; the string
  // with a given length keeps all three.
  EXPECT_EQ(Value("a\0b"), Value("a"));
  EXPECT_EQ(Value(std::string("a\0b", 3)).AsText().size(), 3u);
  EXPECT_FALSE(Value(2) == Value(2.0));
  EXPECT_FALSE(Value(2.0f) == Value(2.0));
  EXPECT_FALSE(Value() == Value(0));
}

TEST(Value, GivesTheObjectWhenItIsOfTheClass) {
  class Readable {
   public:
    virtual ~Readable() = default;
  };
  class Ledger : public Map, public Readable {};
  const Value ledger = Make<Ledger>();
  EXPECT_NE(ledger.As<Ledger>(), nullptr);
  EXPECT_NE(ledger.As<Map>(), nullptr);
  // Readable and Map are unrelated bases, so this needs a cast across the class and not just down.
  EXPECT_NE(ledger.As<Readable>(), nullptr);
  EXPECT_EQ(ledger.As<List>(), nullptr);
  EXPECT_EQ(Value("text").As<Object>(), nullptr);
}

std::string Text(const Map& map) {
  std::string text;
  for (const auto& [key, value] : map) text += std::string(key.View()) + " ";
  return text;
}

TEST(Map, ANewKeyTakesThePlaceThatWasFreedLast) {
  Map map;
  for (const char* key : {"a", "b", "c", "d"}) map.Set(key, 1);
  map.Remove("a");
  map.Remove("c");
  map.Set("b", 2);  // stays where it is
  EXPECT_EQ(Text(map), "b d ");
  EXPECT_EQ(map.At(1)->key.View(), "d");
  EXPECT_EQ(map.At(2), nullptr);
  // Places 0 and then 2 were freed, so e takes 2, f takes 0, and g finds none left and goes to the
  // end.
  map.Set("e", 1);
  map.Set("f", 1);
  map.Set("g", 1);
  EXPECT_EQ(Text(map), "f b e d g ");
}

// A file from elsewhere could else be written so that all its keys share one slot: these two differ
// in bits that cancel out in any plain mix of words.
TEST(SharedText, NobodyKnowsWhichTextsShareAHash) {
  std::string text = "0123456789abcdef", other = text;
  for (const int place : {7, 11, 15}) other[place] = static_cast<char>(other[place] ^ 0x80);
  EXPECT_NE(SharedText::HashOf(text), SharedText::HashOf(other));
}

// Against a plain list of places, so that every growth and every leftover is met.
TEST(Map, KeepsEveryEntryThroughManyChanges) {
  Random random(5);
  Map map;
  std::vector<std::pair<std::string, int>> places;
  std::vector<size_t> freed;
  for (int step = 0; step < 20000; ++step) {
    // Phases of 2000 steps take turns: many keys make the map grow, a few keep freeing and filling
    // the same places.
    const std::string key = "key" + std::to_string(random.Range(0, step % 4000 < 2000 ? 300 : 12));
    const auto place = std::find_if(places.begin(), places.end(),
                                    [&key](const auto& entry) { return entry.first == key; });
    if (random.Range(0, 3) == 0) {
      EXPECT_EQ(map.Remove(key), place != places.end());
      if (place == places.end()) continue;
      // An empty key marks a freed place, which works because real keys begin with the word key.
      place->first.clear();
      freed.push_back(place - places.begin());
    } else {
      map.Set(key, step);
      if (place != places.end()) {
        place->second = step;
      } else if (freed.empty()) {
        places.emplace_back(key, step);
      } else {
        places[freed.back()] = {key, step};
        freed.pop_back();
      }
    }
  }
  auto entry = map.begin();
  for (const auto& [key, value] : places) {
    if (key.empty()) continue;
    ASSERT_EQ(entry->key.View(), key);
    ASSERT_EQ(map.Get(key).AsInt(), value);
    ++entry;
  }
  EXPECT_EQ(entry, map.end());
  EXPECT_EQ(map.Count(), places.size() - freed.size());
}

}  // namespace
}  // namespace engine
