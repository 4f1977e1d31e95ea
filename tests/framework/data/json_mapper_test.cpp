/*
 * Checks how registered classes are turned into JSON and back, and how loose values are converted
 * on the way. Plank and Raft are registered with their fields, and the mapper works from that
 * list. The later tests cover saving a map as a plain object, number and text conversion, and
 * comparing rows by id.
 */
#include "framework/data/json_mapper.h"

#include <gtest/gtest.h>

#include "framework/data/serializable.h"
#include "framework/data/value_convert.h"

namespace {

enum class Wood { Oak, Ash };

// The defaults are not zero, so a written plank shows that default values are saved as well.
struct Plank : Object {
  int length = 1;
  float width = 0.5f;
};

// Has one member of each kind the mapper must handle: text, large number, enum, list, map and
// nested object.
class Raft : public SerializableObject {
 public:
  std::string name;
  int64_t weight = 0;
  Wood wood = Wood::Oak;
  std::vector<std::string> crew;
  engine::TextMap<Ref<Plank>> planks;
  Ref<Plank> mast;
  static inline int built = 7;
};

// Registration happens while these constants are initialised, before the tests run. The order of
// the fields here is the order in the JSON text.
const auto plank = engine::Register<Plank>("TestPlank").Fields<&Plank::length, &Plank::width>();
const auto raft =
    engine::Register<Raft>("TestRaft")
        .Fields<&Raft::name, &Raft::weight, &Raft::wood, &Raft::crew, &Raft::planks, &Raft::mast>()
        .Static("built", &Raft::built);

}  // namespace

TEST(JsonMapper, WritesMembersInOrderAndReadsThemBack) {
  const Ref<Raft> made = Make<Raft>();
  made->name = "Otter";
  // Too large for 32 bits, so a narrowing on either way would show.
  made->weight = 5000000000;
  made->wood = Wood::Ash;
  made->crew = {"Li", "Bo"};
  made->planks.Set("left", Make<Plank>());
  const std::string text = made->Serialize();
  // The enum is saved as its number, and an empty reference is written as null, not left out.
  EXPECT_EQ(text, R"({"name":"Otter","weight":5000000000,"wood":1,"crew":["Li","Bo"],)"
                  R"("planks":{"left":{"length":1,"width":0.5}},"mast":null})");

  const Ref<Raft> read = JsonMapper::FromText<Raft>(text);
  EXPECT_EQ(read->name, "Otter");
  EXPECT_EQ(read->weight, 5000000000);
  EXPECT_EQ(read->wood, Wood::Ash);
  EXPECT_EQ(read->crew, made->crew);
  EXPECT_EQ(read->planks.Get("left")->width, 0.5f);
}

TEST(JsonMapper, ConvertsBetweenTextsAndNumbers) {
  const Ref<Raft> read = JsonMapper::FromText<Raft>(R"({"name":12,"weight":"34"})");
  EXPECT_EQ(read->name, "12");
  EXPECT_EQ(read->weight, 34);
}

TEST(JsonMapper, RefusesWhatDoesNotFit) {
  // In turn: an unknown member, an object for a list, a list for a map, three values that are no
  // number, and an unknown member one level down.
  for (const char* text :
       {R"({"colour":1})", R"({"crew":{}})", R"({"planks":[]})", R"({"weight":"heavy"})",
        R"({"weight":null})", R"({"weight":{}})", R"({"mast":{"height":1}})"}) {
    EXPECT_THROW(JsonMapper::FromText<Raft>(text), std::exception) << text;
  }
}

TEST(SerializableObject, AnEmptyTextChangesNothing) {
  Raft raft;
  raft.name = "Otter";
  raft.Deserialize("");
  EXPECT_EQ(raft.name, "Otter");
}

TEST(SerializableMap, IsSavedAsOneObject) {
  SerializableMap<Ref<Plank>> planks;
  planks.Set("a", Make<Plank>());
  planks.Set("b", Make<Plank>());
  planks.Remove("a");
  // Removing a key that is not there does nothing.
  planks.Remove("missing");
  EXPECT_EQ(planks.Get("a"), nullptr);
  EXPECT_EQ(planks.Serialize(), R"({"b":{"length":1,"width":0.5}})");

  // Reading replaces the whole content: b is gone, it is not merged with c.
  planks.Deserialize(R"({"c":{"length":9}})");
  EXPECT_EQ(planks.Get("b"), nullptr);
  EXPECT_EQ(planks.Get("c")->length, 9);
}

TEST(ValueConvert, ReadsLooseValues) {
  EXPECT_EQ(ValueConvert::ToInt(" 12 "), 12);
  // A text must hold a whole number, otherwise the result is 0; it is not cut to 1.
  EXPECT_EQ(ValueConvert::ToInt("1.5"), 0);
  // Halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4.
  EXPECT_EQ(ValueConvert::ToInt(2.5), 2);
  EXPECT_EQ(ValueConvert::ToInt(3.5), 4);
  EXPECT_EQ(ValueConvert::ToInt(nullptr), 0);
  // A number too large for int throws, unlike a text that cannot be read.
  EXPECT_THROW(ValueConvert::ToInt(5000000000), std::exception);
  EXPECT_THROW(ValueConvert::ToInt(Make<JsonObject>()), std::exception);
  EXPECT_EQ(ValueConvert::ToString(true), "True");
  EXPECT_EQ(ValueConvert::ToString(Make<JsonArray>()), "[]");
  EXPECT_EQ(ValueConvert::ConvertToT<int>(""), 0);
  EXPECT_EQ(ValueConvert::ConvertToT<int>("abc"), 0);
}

TEST(JsonIdComparer, TakesNumbersAndTextsForEqual) {
  const Ref<JsonObject> text = JsonParser::ParseAs<JsonObject>(R"({"id":"7"})");
  const Ref<JsonObject> number = JsonParser::ParseAs<JsonObject>(R"({"id":7,"name":"x"})");
  const JsonIdComparer compare;
  EXPECT_TRUE(compare(text, number));
  // Equal ids need equal hashes, or a hash container would keep "7" and 7 apart. The other members
  // play no part.
  EXPECT_EQ(compare(text), compare(number));
  EXPECT_FALSE(compare(text, nullptr));
  EXPECT_TRUE(compare(nullptr, nullptr));
}
