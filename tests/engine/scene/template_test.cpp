/*
 * Checks how XML templates become scene objects: Read parses the text, and Make builds a new tree
 * from it each time it is called. Attributes are converted to the types of registered members, and
 * names in them are turned into references within the tree just made. Guest has one member for
 * each kind of value tested, and derives from Teller so that the story shows which guests were
 * activated. Faults go to the log with file and line, where the inherited errors list picks them
 * up, while Make still returns an object.
 */
#include "engine/scene/template.h"

#include "engine/core/convert.h"
#include "engine/core/register_geometry.h"
#include "tests/engine/scene/test_scene.h"

namespace engine {
namespace {

enum class Mood { Calm, Angry };
// The comma expression runs the registration during static initialisation and leaves true as the
// value to store.
const bool moods = (EnumNames::Add<Mood>({{"Calm", Mood::Calm}, {"Angry", Mood::Angry}}), true);

class Guest : public Teller {
 public:
  std::string title;
  int age = 0;
  bool invited = false;
  Mood mood = Mood::Calm;
  Vec2 seat;
  Weak<Guest> friendOf;
  Weak<SceneObject> chair;
  std::vector<Weak<Guest>> enemies;
  Ref<Template> row;
};

// Registered with Script as its base although it derives from Teller.
const auto guestType =
    Register<Guest, Script>("TestGuest")
        .Fields<&Guest::title, &Guest::age, &Guest::invited, &Guest::mood, &Guest::seat>()
        .Field("friend", &Guest::friendOf)
        .Fields<&Guest::chair, &Guest::enemies, &Guest::row>();

class Templates : public SceneTest {
 protected:
  // Returns null when the path leads nowhere.
  static Guest* GuestAt(const SceneObject* top, std::string_view path) {
    const SceneObject* object = top->FindPath(path);
    return object ? object->Get<Guest>() : nullptr;
  }
};

TEST_F(Templates, AttributesFillMembersAndNamesBecomeReferences) {
  // Li refers to Wu and to the stool, which come later in the text, so names can't be resolved
  // until the whole tree is there.
  const Ref<Template> feast = Template::Read(R"(
      <Object name="feast" tag="big" position="1 2 3">
        <TestGuest name="Li" title="Old Li" age="70" invited="true" mood="Angry" seat="12 -3.5"
                   friend="Wu" chair="stool" enemies="Wu Li"/>
        <Object name="hall" active="false">
          <TestGuest name="Wu" friend="Li"/>
          <Object name="stool" scale="2"/>
        </Object>
      </Object>)",
                                             "feast.xml");
  SceneObject* first = feast->Make();
  SceneObject* second = feast->Make();

  EXPECT_TRUE(errors.empty());
  EXPECT_EQ(first->Tag(), "big");
  EXPECT_EQ(first->LocalPosition(), (Vec3{1, 2, 3}));
  // A single number fills all three axes.
  EXPECT_EQ(first->FindPath("hall/stool")->LocalScale(), (Vec3{2, 2, 2}));
  const Guest* li = GuestAt(first, "Li");
  EXPECT_EQ(li->title, "Old Li");
  EXPECT_EQ(li->age, 70);
  EXPECT_TRUE(li->invited);
  EXPECT_EQ(li->mood, Mood::Angry);
  EXPECT_EQ(li->seat, (Vec2{12, -3.5f}));
  EXPECT_EQ(li->friendOf.get(), GuestAt(first, "hall/Wu"));
  EXPECT_EQ(li->chair.get(), first->FindPath("hall/stool"));
  // A list is split at spaces, and a guest may name itself.
  EXPECT_EQ(li->enemies[1].get(), li);
  // The second tree must link to its own Wu, not to the first tree's.
  EXPECT_EQ(GuestAt(second, "Li")->friendOf.get(), GuestAt(second, "hall/Wu"));
  // One pair for each Make. Wu tells nothing, as the hall above it is inactive.
  EXPECT_EQ(story, (Story{"Li created", "Li enabled", "Li created", "Li enabled"}));
}

TEST_F(Templates, MadeInactiveItWaitsForItsMaker) {
  const Ref<Template> guest = Template::Read("<TestGuest name='Li'/>", "guest.xml");
  SceneObject* object = guest->Make(nullptr, false);
  EXPECT_TRUE(story.empty());
  object->SetActive(true);
  EXPECT_EQ(story.size(), 2u);
  // The file's own active='false' also holds when Make is called without arguments.
  EXPECT_FALSE(Template::Read("<Object active='false'/>", "")->Make()->IsActive());
}

TEST_F(Templates, PartsOfAFileAreMadeOnDemandAndUsedWithOtherAttributes) {
  // Row is used before it is defined. Its Template element makes no object by itself, so the table
  // has two children, host and first.
  const Ref<Template> file = Template::Read(R"(
      <Object name="table">
        <TestGuest name="host" row="Row"/>
        <Use template="Row" name="first" age="9"/>
        <Template name="Row">
          <TestGuest title="row" age="1"><Object name="bowl"/></TestGuest>
        </Template>
      </Object>)",
                                            "table.xml");
  SceneObject* table = file->Make();
  EXPECT_EQ(table->ChildCount(), 2);
  EXPECT_EQ(GuestAt(table, "first")->title, "row");
  // The attribute on Use replaces the template's age of 1, while the title it doesn't mention
  // stays.
  EXPECT_EQ(GuestAt(table, "first")->age, 9);
  EXPECT_TRUE(table->FindPath("first/bowl"));

  SceneObject* row = GuestAt(table, "host")->row->Make(table);
  EXPECT_EQ(row->Name(), "Row");
  // Still 1: the age given by Use changed that one object and not the template.
  EXPECT_EQ(row->Get<Guest>()->age, 1);
  EXPECT_TRUE(errors.empty());
}

TEST_F(Templates, FaultsNameTheirLineAndLeaveTheRestAlone) {
  const struct {
    const char* xml;
    const char* fault;
  } cases[] = {
      {"<Object>\n<Nonsense/></Object>", "a.xml:2: unknown element Nonsense"},
      {"<Object>\n\n<TestGuest agge='3'/></Object>", "a.xml:3: TestGuest has no attribute agge"},
      {"<Object>\n<TestGuest friend='Nobody'/></Object>",
       "a.xml:2: friend: nothing here is named Nobody"},
      {"<Object>\n<Use template='None'/></Object>", "a.xml:2: there is no such template"},
      {"<Object>\n<TestGuest script='None'/></Object>", "a.xml:2: there is no script class None"},
      {"<Object>\n<b></Object>", "a.xml:2: Start-end tags mismatch"},
      {"", "a.xml:1: No document element found"},
      {"<Template name='a'/>", ""},
  };
  for (const auto& row : cases) {
    errors.clear();
    SceneObject* made = Template::Read(row.xml, "a.xml")->Make();
    // Even unreadable or empty text has to give an object, so callers needn't expect null for such
    // faults.
    ASSERT_TRUE(made) << row.xml;
    // The row with an empty fault just checks that an object is made.
    if (*row.fault) {
      ASSERT_EQ(errors.size(), 1u) << row.xml;
      EXPECT_EQ(errors[0], row.fault);
    }
  }
}

TEST_F(Templates, ATemplateThatUsesItselfEnds) {
  const Ref<Template> endless = Template::Read(
      "<Object><Use template='A'/><Template name='A'><Object><Use template='A'/></Object>"
      "</Template></Object>",
      "endless.xml");
  // A contains a use of itself. Make has to break the circle, report it once and still return the
  // outer object.
  EXPECT_TRUE(endless->Make());
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(Templates, HigherRoomsAddElementsAttributesAndValueForms) {
  // One element can stand for several scripts, here two of the same class.
  template_rules::Element("TestChair", {"TestGuest", "TestGuest"});
  template_rules::Attribute(
      "test-shout",
      [](SceneObject& object, const std::string& value, const TemplateNode&) {
        story.push_back(value + " " + object.Get<Guest>()->title);
      },
      1);  // after the members
  // Takes values that begin with '~' before they are converted, so "~Age" isn't read as a number.
  // Returning true means the value is dealt with, even for x, which has no member behind it.
  template_rules::ValueForm('~', [](const template_rules::ValueTarget& target, const std::string&) {
    story.push_back("bound " + target.attribute + (target.member ? "" : " unknown"));
    return true;
  });
  SceneObject* chair =
      Template::Read("<TestChair active='false' test-shout='hey' title='you' age='~Age' x='~X'/>",
                     "chair.xml")
          ->Make();
  EXPECT_EQ(chair->Scripts().size(), 2u);
  // The title after "hey" is empty: the guest found by Get isn't the one that took title='you'.
  // Being inactive, the chair adds no lines of its own.
  EXPECT_EQ(story, (Story{"bound age", "bound x unknown", "hey "}));
  EXPECT_EQ(chair->Scripts()[1].get()->ToText(), "TestGuest");
  // Value forms outlive the test, so this one is replaced by one that declines.
  template_rules::ValueForm('~', [](const auto&, const std::string&) { return false; });
}

}  // namespace
}  // namespace engine
