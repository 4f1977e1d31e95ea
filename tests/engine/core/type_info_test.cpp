/*
 * Registers a small family of classes during static initialisation and then reaches their members
 * through TypeInfo by name alone. Register lists fields, properties and methods; a Member then
 * turns Get and Set into a read, a write or a call, with Value carrying the data. The tests cover
 * the order of the listing, conversions, refused values, the lookup of a type from an object, and
 * making objects by name. EnumNames supplies the names by which enum fields can be set.
 */
#include "engine/core/type_info.h"

#include <gtest/gtest.h>

#include "engine/core/register.h"

namespace engine {
namespace {

enum class Season { Spring, Winter = 3 };

class TestHouse : public Object {
 public:
  int rooms = 4;
  int8_t floors = 2;
  Season season = Season::Spring;
  std::vector<std::string> guests;
  Weak<TestHouse> neighbour;
  static inline int built = 7;

  const std::string& Title() const { return title_; }
  void SetTitle(const std::string& title) { title_ = "House of " + title; }
  int Doors() const { return 3; }
  int Count() { return rooms + floors; }
  void Burn() { rooms = 0; }
  void Extend(int more) { rooms += more; }

 private:
  std::string title_;
};

class TestPalace : public TestHouse {
 public:
  int towers = 2;
  // Hides the field of TestHouse, so that one object has two members of this name.
  int rooms = 100;
};
class TestRuin : public TestPalace {};
class TestIdea : public Object {
  virtual void Think() = 0;
};

// Registered before its base, as may happen with files in any order.
const auto palace =
    Register<TestPalace, TestHouse>("TestPalace").Fields<&TestPalace::towers, &TestPalace::rooms>();
const auto house = Register<TestHouse>("TestHouse")
                       .Fields<&TestHouse::rooms, &TestHouse::floors>()
                       .Static("built", &TestHouse::built)
                       .Fields<&TestHouse::season, &TestHouse::guests, &TestHouse::neighbour>()
                       .Property<&TestHouse::Title, &TestHouse::SetTitle>()
                       .Properties<&TestHouse::Doors>()
                       .Methods<&TestHouse::Count, &TestHouse::Burn>()
                       .Methods<&TestHouse::Extend>();
const auto idea = Register<TestIdea>("TestIdea");
// The comma expression gives the constant a value, so that Add runs before the tests do.
const bool named =
    (EnumNames::Add<Season>({{"spring", Season::Spring}, {"winter", Season::Winter}}), true);

// The name must be registered: Find gives null for an unknown one, and the result is dereferenced
// at once.
const Member& Of(const Object& object, std::string_view name) {
  return *TypeInfo::Of(object)->Find(name);
}

TEST(TypeInfo, ListsOwnMembersThenInheritedOnesThatAreNotStatic) {
  std::string names;
  for (const Member* member : TypeInfo::ByName("TestPalace")->Members()) {
    names += member->name + " ";
  }
  // Own fields come first, then those of the base in the order of registration. The static built
  // is missing between floors and season.
  EXPECT_EQ(names,
            "towers rooms rooms floors season guests neighbour Title Doors Count Burn Extend ");
  TestPalace palace;
  EXPECT_EQ(Of(palace, "rooms").Get(&palace).AsInt(), 100);  // the first of a double name
  EXPECT_EQ(TypeInfo::Of(palace)->Find("Towers"), nullptr);  // case counts
}

TEST(TypeInfo, ReadsWritesAndCallsMembersByName) {
  TestHouse house;
  TestPalace palace;
  Of(house, "Title").Set(&house, "Ink");
  EXPECT_EQ(Of(house, "Title").Get(&house).AsText(), "House of Ink");
  // Set on a method with one parameter calls it, here with the text turned into 3. That makes 7
  // rooms, and with 2 floors Count gives 9.
  Of(house, "Extend").Set(&house, "3");
  EXPECT_EQ(Of(house, "Count").Get(&house).AsInt(), 9);
  EXPECT_TRUE(Of(house, "Burn").Get(&house).IsNoResult());
  EXPECT_EQ(house.rooms, 0);
  Of(house, "Doors").Set(&house, 9);  // cannot be written
  EXPECT_EQ(house.Doors(), 3);
  Of(house, "season").Set(&house, "winter");
  EXPECT_EQ(house.season, Season::Winter);
  Of(house, "neighbour").Set(&house, &palace);
  EXPECT_EQ(house.neighbour.get(), &palace);
  Of(house, "guests").Set(&house, Make<List>(Args{"Li", 7}));
  EXPECT_EQ(house.guests, (std::vector<std::string>{"Li", "7"}));
  EXPECT_EQ(Of(house, "built").Get(nullptr).AsInt(), 7);
}

TEST(TypeInfo, RefusesWhatDoesNotFit) {
  TestHouse house;
  Object other;
  // An int8_t ends at 127, and the refused write leaves the 2 in place.
  EXPECT_THROW(Of(house, "floors").Set(&house, 200), std::overflow_error);
  EXPECT_THROW(Of(house, "neighbour").Set(&house, &other), std::invalid_argument);
  EXPECT_THROW(Of(house, "guests").Set(&house, "Li"), std::invalid_argument);
  EXPECT_THROW(Of(house, "rooms").Get(&other), std::invalid_argument);
  EXPECT_TRUE(Of(house, "rooms").Get(nullptr).IsNone());
  EXPECT_EQ(house.floors, 2);
}

// TestRuin is not registered, so its type is that of TestPalace, though ToText still gives its own
// name.
TEST(TypeInfo, FindsTheNearestRegisteredBaseOfAnObject) {
  const TestRuin ruin;
  const Object plain;
  EXPECT_EQ(TypeInfo::Of(ruin), TypeInfo::ByName("TestPalace"));
  EXPECT_EQ(TypeInfo::Of(plain), nullptr);
  EXPECT_EQ(ruin.ToText(), "TestRuin");
}

TEST(TypeInfo, MakesObjectsByName) {
  EXPECT_NE(TypeInfo::CreateAs<TestHouse>("TestPalace"), nullptr);
  EXPECT_EQ(TypeInfo::CreateAs<TestPalace>("TestHouse"), nullptr);
  EXPECT_EQ(TypeInfo::CreateAs<Object>("TestIdea"), nullptr);
  EXPECT_EQ(TypeInfo::CreateAs<Object>("Nothing"), nullptr);
  // The list holds TestHouse itself too; TestIdea is no descendant of it.
  const auto houses = TypeInfo::Derived(*TypeInfo::Of<TestHouse>());
  ASSERT_EQ(houses.size(), 2u);
  EXPECT_EQ(houses[1]->Name(), "TestPalace");
}

TEST(EnumNames, GoBothWays) {
  EXPECT_EQ(EnumNames::NameOf(typeid(Season), 3), "winter");
  EXPECT_EQ(EnumNames::NameOf(typeid(Season), 2), "");
  EXPECT_EQ(EnumNames::Find(typeid(Season), "autumn"), nullptr);
}

}  // namespace
}  // namespace engine
