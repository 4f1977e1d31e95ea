/*
 * Checks records that belong to a row of a configuration table: ConfigObject, which holds the id
 * and reads the row, and VarObject, which adds attributes that can change. Boat is a small record
 * class made for these tests, with a table of its own. The tests follow a record from its row
 * through changes, saving and loading, and then check the values and texts worked out from its
 * attributes.
 */
#include <gtest/gtest.h>

#include "engine/core/register.h"
#include "framework/data/config_text.h"
#include "framework/data/var_object.h"
#include "tests/support/test_app.h"

namespace {

class Boat : public VarObject {
 public:
  // Adds to atk on reading only. The stored attribute stays as it is, which lets the power test
  // tell the two apart.
  int32_t GetAttr(std::string_view key) const override {
    return VarObject::GetAttr(key) + (key == "atk" ? bonus : 0);
  }
  int32_t bonus = 0;

 protected:
  // Attributes that a loaded record takes from its row in addition to the fighting values. The
  // table has no draught, so that one stays absent.
  std::span<const std::string_view> RowAttrs() const override {
    static constexpr std::string_view keys[] = {"speed", "draught"};
    return keys;
  }
};
const auto boat = engine::Register<Boat, ConfigObject>("Boat");

// The name "2" is the id of a text in lang, while "Swan" stands for itself. The row mixes
// positive, zero and negative values and a number written as text. The numbers in global are the
// weights used for the power.
const TestApp::Tables kTables{
    {"boat",
     R"({"1":{"name":"2","desc":"Leaks.","icon":"boat","atk":120,"def":0,"speed":9,"crit":-4,"hit":"30"},
         "2":{"name":"Swan"}})"},
    {"lang", R"({"2":{"10":"Otter"},"2073":{"10":"Health"},"3954":{"10":" in percent"},
                 "4173":{"10":"value "},"5455":{"10":"walls {0}"}})"},
    {"global",
     R"({"1":{"name":"atk","value":1},"2":{"name":"def","value":0.5},"3":{"name":"hit","value":2}})"}};

std::string Saved(Boat& boat) { return boat.Serialize(); }

}  // namespace

TEST(ConfigObject, ReadsItsRowWhenFirstNeeded) {
  const TestApp app({.tables = kTables});
  const Ref<Boat> boat = ConfigObject::Create<Boat>("1");
  EXPECT_TRUE(boat->Inited());
  // The row is shared and not copied, so a change to it would reach everyone who reads the table.
  EXPECT_EQ(boat->Row(), App::Config()->GetJson("boat", 1));  // the table's own
  EXPECT_EQ(boat->Name(), "Otter");
  EXPECT_EQ(boat->Desc(), "Leaks.");
  EXPECT_EQ(boat->IconName(), "boat");
  EXPECT_EQ(boat->ToText(), "1");
  EXPECT_EQ(ConfigObject::Create<Boat>("2")->Name(), "Swan");
  EXPECT_EQ(ConfigObject::Create<Boat>("3")->Name(), "");
}

TEST(ConfigObject, SavesIntoAnObjectOrAsText) {
  ConfigObject record;
  record.tid = "7";
  EXPECT_EQ(record.Serialize(), R"({"tid":"7"})");
  const Ref<JsonObject> object = Make<JsonObject>();
  // Given an object, the record writes into it and returns no text.
  EXPECT_EQ(record.Serialize(object), "");
  EXPECT_EQ(object->ToText(), R"({"tid":"7"})");

  // A text that cannot be parsed must leave the record as it was.
  EXPECT_THROW(record.Deserialize("{"), std::exception);
  EXPECT_EQ(record.tid, "7");
  record.Deserialize(R"({"tid":8})");
  EXPECT_EQ(record.tid, "8");
  // An object without a tid clears the id; the old one is not kept.
  record.Deserialize("", Make<JsonObject>());
  EXPECT_EQ(record.tid, "");
}

TEST(VarObject, BeginsWithThePositiveFightingValuesOfItsRow) {
  const TestApp app({.tables = kTables});
  const Ref<Boat> boat = ConfigObject::Create<Boat>("1");
  EXPECT_EQ(boat->Atk(), 120);
  EXPECT_EQ(boat->Hit(), 30);
  // def is 0 and crit is negative, so neither is taken over. speed is positive but no fighting
  // value. All three are absent and give the fallback.
  for (const char* key : {"def", "speed", "crit"}) EXPECT_EQ(boat->GetAttrOr(key, -1), -1) << key;
}

TEST(VarObject, SavesWhatDiffersFromTheRow) {
  const TestApp app({.tables = kTables});
  const Ref<Boat> boat = ConfigObject::Create<Boat>("1");
  EXPECT_FALSE(boat->NeedSerialize());
  EXPECT_EQ(Saved(*boat), R"({"tid":"1"})");

  boat->AddAttr("atk", 5);
  boat->SetAttr("speed", 9);  // as in the row, though it was not loaded from there
  // The row has no luck, so it is saved, as the number 0 because "x" is none.
  boat->SetVar("luck", "x");
  EXPECT_TRUE(boat->NeedSerialize());
  EXPECT_EQ(Saved(*boat), R"({"tid":"1","prop":{"atk":125,"luck":0}})");

  // Made without an id; the id and then the row come from the saved text. hit and speed were not
  // saved and are filled from the row.
  const Ref<Boat> loaded = Make<Boat>();
  loaded->Deserialize(Saved(*boat));
  EXPECT_EQ(loaded->Atk(), 125);
  EXPECT_EQ(loaded->Hit(), 30);
  EXPECT_EQ(loaded->GetAttrOr("speed", -1), 9);
  EXPECT_EQ(loaded->GetAttrOr("draught", -1), -1);
  EXPECT_FALSE(loaded->NeedSerialize());
  EXPECT_THROW(loaded->Deserialize(R"({"tid":"1","prop":[1]})"), std::exception);

  // atk is back at the 120 of the row, but luck still differs. Clearing the flag therefore does
  // not hold once a new check is asked for.
  boat->AddAttr("atk", -5);
  boat->SetNeedSerialize(false);
  boat->SetNeedCheck(true);
  EXPECT_TRUE(boat->NeedSerialize());  // compares anew
}

TEST(VarObject, Power) {
  const TestApp app({.tables = kTables});
  const Ref<Boat> boat = ConfigObject::Create<Boat>("1");
  boat->SetAttr("def", 10);
  // The exact value is 132.5, given as 132.
  EXPECT_EQ(boat->Power(), 132);  // (120 + 10 / 2) * (1 + 0.001 * 2 * 30)
  boat->bonus = 100;
  // (220 + 5) * 1.06 = 238.5, given as 238.
  EXPECT_EQ(boat->Power(), 238);
  EXPECT_EQ(boat->ThingPower(), 132);  // without the bonus

  boat->SetAttr("atk", 2000000000);
  boat->SetAttr("hit", 2000000000);
  // The product is far beyond 32 bits and must stop at the largest value instead of wrapping
  // round.
  EXPECT_EQ(boat->Power(), std::numeric_limits<int32_t>::max());
}

TEST(VarObject, TextsOfAttributes) {
  const TestApp app({.tables = kTables});
  EXPECT_EQ(VarObject::AttrDisplayName("hp"), "Health");
  // The ending _p is cut off, and a second text is added to the name of the attribute.
  EXPECT_EQ(VarObject::AttrDisplayName("hp_p"), "Health in percent");
  EXPECT_EQ(VarObject::AttrDisplayName("xyz"), "value xyz");
  EXPECT_EQ(VarObject::FormatPlaceAttr("durable", 255), "walls 35");
  EXPECT_EQ(VarObject::FormatPlaceAttr("durable", -5), "walls 10");
  // Not every attribute has a text for places; without one the result is empty.
  EXPECT_EQ(VarObject::FormatPlaceAttr("atk", 1), "");

  const Ref<Boat> boat = ConfigObject::Create<Boat>("1");
  EXPECT_EQ(boat->GetVar(""), "Otter");
  EXPECT_EQ(boat->GetVar("desc"), "Leaks.");
  EXPECT_EQ(boat->GetVar("atk"), "120");
}

TEST(VarObject, ActionInterval) {
  VarObject record;
  EXPECT_FLOAT_EQ(record.ActionInterval(), 100 / 33.0f);
  // Raises the divisor from 33 to 300, so the interval falls from about 3.03 to 0.33.
  record.SetAttr("asp", 87066);
  EXPECT_FLOAT_EQ(record.ActionInterval(), 100 / 300.0f);
}

TEST(ConfigText, SpecialPlaces) {
  // Being negative is not enough: -4 lies between two special places and is none itself.
  const std::pair<int, bool> cases[] = {{-1, true},  {-3, true}, {-5, true},
                                        {-4, false}, {0, false}, {3, false}};
  for (const auto& [place, special] : cases) {
    const Ref<JsonObject> row = Make<JsonObject>();
    row->SetItem("place", place);
    EXPECT_EQ(ConfigText::IsSpecialPlace(row), special) << place;
  }
}
