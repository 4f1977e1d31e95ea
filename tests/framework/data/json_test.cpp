/*
 * Checks the JSON parser, the writer and the node classes. Many tests parse a text, write it again
 * and compare, which covers both directions at once. The parser is lenient about commas and
 * trailing text but strict about broken values, and both sides must end with an error on nesting
 * that is too deep. The last tests cover the order of members, copies, and members whose digits
 * are hidden by a substitution.
 */
#include "framework/data/json.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "framework/data/digit_substitution.h"

namespace {

// The result has no spaces and shows each number in the writer's own form.
std::string Rewritten(const std::string& text) {
  return JsonParser::ToJson(JsonParser::Parse(text));
}

Ref<JsonObject> ObjectOf(const std::string& text) { return JsonParser::ParseAs(text); }

// Hides digits as letters while it lives.
class HiddenDigits {
 public:
  // The substitution is set for all objects at once and only its address is passed. The destructor
  // must take it back, or later tests would use a destroyed object.
  HiddenDigits() { JsonObject::SetSubstitution(&digits_); }
  ~HiddenDigits() { JsonObject::SetSubstitution(nullptr); }

 private:
  DigitSubstitution digits_{"0123456789", "abcdefghij"};
};

}  // namespace

TEST(Json, AFaultInAFileIsToldWithItsLine) {
  // Gives the message of the fault, or an empty text when the content is accepted.
  const auto faultOf = [](const char* content) -> std::string {
    try {
      JsonParser::ParseFile(content);
      return "";
    } catch (const std::invalid_argument& error) {
      return error.what();
    }
  };
  EXPECT_EQ(faultOf("{\"a\": 1,\n\"b\": [2,\n3x]}"), "line 3: Invalid JSON string");
  EXPECT_EQ(faultOf("{\"a\": 1,\n"), "line 2: Invalid JSON string");
  EXPECT_EQ(faultOf("{\n}"), "");
}

TEST(Json, ReadsAndWrites) {
  // A minus sign may also follow the digits: "12-" is read as -12. Exponents are written with a
  // capital E, a sign and at least two digits, so 1e-7 becomes 1E-07.
  const struct {
    const char* text;
    const char* rewritten;
  } cases[] = {
      {R"({"a":1,"b":[true,false,null,"x"],"c":{}})",
       R"({"a":1,"b":[true,false,null,"x"],"c":{}})"},
      // Numbers keep their kind and, as doubles, their digits.
      {"[1, 2.5, 1e3, -0, 2.0, 0.1, 1e20, -7]", "[1,2.5,1000,0,2,0.1,1E+20,-7]"},
      {"[9223372036854775807,-9223372036854775808]", "[9223372036854775807,-9223372036854775808]"},
      {"[12-, -.5, 5., 1e-7]", "[-12,-0.5,5,1E-07]"},
      // Commas are free.
      {R"({,,"a":1,,})", R"({"a":1})"},
      {R"({"a":1 "b":2})", R"({"a":1,"b":2})"},
      {"[1,,2,]", "[1,2]"},
      // What follows the value is not looked at; a word ends where it ends.
      {"{} rest", "{}"},
      {"trueish", "true"},
      // A repeated name replaces the earlier value in its place.
      {R"({"a":1,"b":2,"a":3})", R"({"a":3,"b":2})"},
      {R"({"a":1,"b":2,"c":3,"d":4,"e":5,"f":6,"g":7,"h":8,"i":9,"b":10})",
       R"({"a":1,"b":10,"c":3,"d":4,"e":5,"f":6,"g":7,"h":8,"i":9})"},
      // Escapes: the unknown ones are dropped, and few are written.
      {R"(["a\"b\\c\/d\n\t","\u00e9\ud83d\ude00","x\qy"])",
       "[\"a\\\"b\\\\c/d\\n\\t\",\"é😀\",\"xy\"]"},
      {"\"\x01 a long text without any escape, 中文\"",
       "\"\x01 a long text without any escape, 中文\""},
  };
  for (const auto& c : cases) EXPECT_EQ(Rewritten(c.text), c.rewritten) << c.text;
}

TEST(Json, RefusesBrokenTexts) {
  // Both ways of parsing must agree on each text: TryParse returns false where Parse throws. Among
  // them are a number beyond 64 bits, escapes that break off, and a first half of a surrogate pair
  // without its second.
  for (const char* text :
       {"",          "  ",          "{",           "[1",          R"({"a")",
        R"({"a":})", R"({"a" 1})",  "\"open",      "\"open\\",    "tru",
        "nul",       "}",           ",1",          "1.2.3",       "1-2",
        "--1",       "+5",          ".5",          "1e",          "99999999999999999999",
        R"("\u12")", R"("\u12g4")", R"("\ud83d")", R"("\ud83dx")"}) {
    Value value;
    EXPECT_FALSE(JsonParser::TryParse(text, value)) << text;
    EXPECT_THROW(JsonParser::Parse(text), std::invalid_argument) << text;
  }
  // A second half that stands alone is refused too, but with another type of exception.
  EXPECT_THROW(JsonParser::Parse(R"("\ude00")"), std::out_of_range);
}

TEST(Json, DeepNestingFailsInsteadOfOverflowing) {
  Value value;
  // 500 levels must still work, while a million must be refused before the stack runs out.
  EXPECT_TRUE(JsonParser::TryParse(std::string(500, '[') + std::string(500, ']'), value));
  EXPECT_FALSE(JsonParser::TryParse(std::string(1000000, '['), value));

  const Ref<JsonArray> circle = Make<JsonArray>();
  circle->Add(circle);
  EXPECT_THROW(JsonParser::ToJson(circle), std::invalid_argument);
  // An array that holds a reference to itself would never be freed, so the circle is broken by
  // hand.
  circle->items.clear();
}

// Half a saved game, or none, must not replace the whole one before.
TEST(Json, AValueThatCannotBeWrittenIsNamed) {
  const Ref<JsonObject> game = JsonParser::ParseAs(R"({"role":{"100001":{"things":[1]}}})");
  JsonArray* things = game->Child("role")->Child("100001")->Array("things");
  // The list already holds one element, so the callback is at position 1, the last part of the
  // path in the message.
  things->Add(EventCallback([](const Args&) {}));
  try {
    JsonParser::ToJson(game);
    FAIL() << "wrote a callback";
  } catch (const std::invalid_argument& fault) {
    EXPECT_STREQ(fault.what(), "can't write JSON: /role/100001/things/1 is no JSON value");
  }
}

// One such number in a saved game must not lose the game.
TEST(Json, NumbersThatAreNotFiniteComeBack) {
  const Ref<JsonArray> numbers = Make<JsonArray>();
  // Standard JSON has no form for these three, so writer and reader must agree on the words.
  numbers->Add(std::numeric_limits<double>::infinity());
  numbers->Add(-std::numeric_limits<double>::infinity());
  numbers->Add(std::numeric_limits<double>::quiet_NaN());
  const std::string text = numbers->ToText();
  EXPECT_EQ(text, "[Infinity,-Infinity,NaN]");

  const Ref<JsonArray> read = JsonParser::ParseAs<JsonArray>(text);
  EXPECT_EQ(read->items[0].AsDouble(), std::numeric_limits<double>::infinity());
  EXPECT_EQ(read->items[1].AsDouble(), -std::numeric_limits<double>::infinity());
  // NaN is not equal to itself and cannot be checked with EXPECT_EQ.
  EXPECT_TRUE(std::isnan(read->items[2].AsDouble()));
}

TEST(Json, TypedReadWantsANode) {
  // Null and a node of the other kind both give a null reference; a plain value throws.
  EXPECT_EQ(ObjectOf("null"), nullptr);
  EXPECT_EQ(ObjectOf("[1]"), nullptr);
  EXPECT_THROW(ObjectOf("5"), std::invalid_argument);
  EXPECT_THROW(ObjectOf("\"a\""), std::invalid_argument);
}

TEST(Json, LongTextsAreWrittenWhole) {
  const Ref<JsonObject> object = Make<JsonObject>();
  for (int i = 0; i < 3000; ++i) {
    // The lengths run from 0 to 89, so that the ends of the writer's buffer fall on many different
    // places in a member.
    object->SetItem("key" + std::to_string(i), std::string(i % 90, 'x'));
  }
  // Each line break is written as two characters, so this one text takes 400000.
  object->SetItem("log", std::string(200000, '\n'));
  const std::string text = object->ToText();
  EXPECT_EQ(Rewritten(text), text);
  EXPECT_EQ(ObjectOf(text)->Text("log"), std::string(200000, '\n'));
  for (const size_t length : {3998, 3999, 4000, 7998}) {  // the ends of the writer's buffer
    // Each quote also becomes two characters, and such a pair must survive when the buffer ends
    // near or inside it.
    const std::string quotes(length, '"');
    const Ref<JsonArray> array = Make<JsonArray>();
    array->Add("x");
    array->Add(quotes);
    EXPECT_EQ(JsonParser::ParseAs<JsonArray>(array->ToText())->items[1].AsText(), quotes);
  }
}

TEST(Json, WhatHasNoJsonFormIsNotWritten) {
  const Ref<JsonObject> object = Make<JsonObject>();
  object->SetItem("cb", EventCallback([](const Args&) {}));
  EXPECT_THROW(object->ToText(), std::invalid_argument);
}

TEST(JsonObject, ANewKeyTakesTheFreedPlace) {
  const Ref<JsonObject> object = ObjectOf(R"({"a":1,"b":2,"c":3})");
  EXPECT_TRUE(object->Remove("a"));
  EXPECT_FALSE(object->Remove("a"));
  // Positions skip the place that was freed: b is now the first member.
  EXPECT_EQ(object->At(0), Value(2));
  // d takes the place that a left, in front of b. No place is free for e, so it goes to the end.
  object->SetItem("d", 4);
  object->SetItem("e", 5);
  EXPECT_EQ(object->ToText(), R"({"d":4,"b":2,"c":3,"e":5})");
}

TEST(JsonObject, Positions) {
  const Ref<JsonObject> object = ObjectOf(R"({"a":1,"b":2})");
  EXPECT_EQ(object->At(1), Value(2));
  // Position -1 gives an empty value, while a position past the end throws.
  EXPECT_TRUE(object->At(-1).IsNone());
  EXPECT_THROW(object->At(2), std::out_of_range);
  // Add refuses a name that exists; SetItem would replace its value.
  EXPECT_THROW(object->Add("a", 3), std::invalid_argument);
}

TEST(JsonObject, StaysRightThroughManyChanges) {
  const Ref<JsonObject> object = Make<JsonObject>();
  for (int round = 0; round < 3; ++round) {
    for (int i = 0; i < 500; ++i) object->SetItem(std::to_string(i), i + round);
    // Round 0 removes 0, 3, 6 and so on, round 1 starts at 1 and round 2 at 2. The next round sets
    // the removed keys again, so freed places are reused many times.
    for (int i = round; i < 500; i += 3) EXPECT_TRUE(object->Remove(std::to_string(i)));
  }
  for (int i = 0; i < 500; ++i) {
    // After the last round the keys with remainder 2 are missing, and the others hold i + 2 from
    // that round.
    const Value expected = i % 3 == 2 ? Value() : Value(i + 2);
    EXPECT_EQ(object->Item(std::to_string(i)), expected) << i;
  }
  size_t walked = 0;
  for ([[maybe_unused]] const auto& entry : *object) ++walked;
  // Walking must skip the freed places: 166 of the 500 keys are gone and 334 remain.
  EXPECT_EQ(walked, object->Count());
}

TEST(JsonObject, MembersBehindAHashAreHidden) {
  const HiddenDigits digits;
  // Read after the plain member they win, and the plain one is left alone.
  Ref<JsonObject> object = ObjectOf(R"({"a":1,"#a":"bc"})");
  // The letters b and c stand for 1 and 2. The value comes back as text, and Int turns it into a
  // number.
  EXPECT_EQ(object->Item("a"), Value("12"));
  EXPECT_EQ(object->Int("a"), 12);

  // Read before it they take its value.
  object = ObjectOf(R"({"#a":"x","a":305})");
  // 305 is stored as "daf" under the hidden name, and no plain member is made.
  EXPECT_EQ(object->ToText(), R"({"#a":"daf"})");
  EXPECT_FALSE(object->ContainsKey("a"));

  // Setting the plain name also writes to the hidden member once that exists: 77 becomes "hh".
  object->SetItem("a", 77);
  EXPECT_EQ(object->ToText(), R"({"#a":"hh"})");
  EXPECT_EQ(object->Clone()->Item("a"), Value("77"));
}

TEST(JsonObject, ACloneSharesNothing) {
  const Ref<JsonObject> object = ObjectOf(R"({"a":{"b":[1,{"c":2}]}})");
  const Ref<JsonObject> copy = object->Clone();
  // Changes a node three levels down, which a shallow copy would share with the original.
  copy->Child("a")->Array("b")->items[1].As<JsonObject>()->SetItem("c", 3);
  EXPECT_EQ(object->ToText(), R"({"a":{"b":[1,{"c":2}]}})");
  EXPECT_EQ(copy->ToText(), R"({"a":{"b":[1,{"c":3}]}})");
}

TEST(DigitSubstitution, ComesBack) {
  // Characters at the same position replace each other, so 5 becomes v and - becomes f. The second
  // list is one longer, which leaves its u without a partner.
  const DigitSubstitution digits{"0123456789,;-", "qzjxkvbpygwmfu"};
  const std::string hidden = digits.Encode("5001-300;7,x");
  EXPECT_EQ(hidden, "vqqzfxqqmpwx");
  // The last x is left off here: it passed through Encode unchanged, but Decode would read it as
  // 3.
  EXPECT_EQ(digits.Decode("vqqzfxqqmpw"), "5001-300;7,");
  EXPECT_EQ(digits.Decode("u?"), "u?");  // has no counterpart
}
