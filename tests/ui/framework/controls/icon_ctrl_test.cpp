/*
 * Checks what an icon shows for the thing it is given and what a press on it does. Thing is a
 * subject with a fixed quality and an optional rank, and the icon under test has text children for
 * its corners. Opening and creating go through the static hooks showThing and createThing, which
 * the tests replace to record the calls.
 */
#include "ui/framework/controls/icon_ctrl.h"

#include "engine/render/theme.h"
#include "engine/ui/label.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/controls/text_ctrl.h"

namespace {

struct Thing : Object, IIconSubject {
  explicit Thing(int quality, std::optional<Rank> rank = {}) : quality(quality), rank(rank) {}
  int quality;
  std::optional<Rank> rank;
  Ref<engine::Sprite> IconSprite() const override { return nullptr; }
  int IconQuality() const override { return quality; }
  std::optional<Rank> IconRank() const override { return rank; }
};

class IconTest : public WindowTest {
 protected:
  IconTest()
      : icon(*Make("<Button size='84 84' soundId='0' script='IconCtrl' up='up' down='down' "
                   "left='left'><Text name='up'/><Text name='down'/><Text name='left'/></Button>")
                  .Get<IconCtrl>()) {
    IconCtrl::showThing = [this](IIconSubject& thing) { opened.push_back(&thing); };
  }
  ~IconTest() override {
    // The hooks are static and outlive the fixture, while the lambda in showThing holds this; left
    // in place, a later icon would call into a destroyed test.
    IconCtrl::showThing = {};
    IconCtrl::createThing = {};
  }
  static std::string Shown(const Weak<TextCtrl>& text) {
    return text->Visible() ? text->Label()->Text() : "";
  }
  void Press() {
    const engine::Vec2 at = icon.Owner()->GetRect()->WorldArea().Center();
    // Qualified because this class's own Press hides the inherited one.
    UiTest::Press(at);
    Release(at);
  }

  IconCtrl& icon;
  std::vector<IIconSubject*> opened;
};

TEST_F(IconTest, LevelAndStarsShowWhenThereAreAny) {
  struct Case {
    IIconSubject::Rank rank;
    const char* down;
    const char* up;
  };
  // The first number of a rank goes to down, the second to up with a plus: {12, 2} gives "12" and
  // "+2".
  for (const Case& one :
       {Case{{12, 2}, "12", "+2"}, Case{{0, 0}, "", ""}, Case{{35, 0}, "35", ""}}) {
    const auto thing = engine::Make<Thing>(4, one.rank);
    icon.SetThing(thing.get());
    EXPECT_EQ(Shown(icon.down), one.down);
    EXPECT_EQ(Shown(icon.up), one.up);
    // The colour's name is built from the quality, here 4.
    EXPECT_EQ(icon.down->Label()->GetColor(), engine::Theme::Current().ColorOf("count-4"));
  }
}

TEST_F(IconTest, TheLastThingsRankGoesWithItButAScreensTextsStay) {
  const auto sword = engine::Make<Thing>(3, IIconSubject::Rank{7, 1});
  const auto herbs = engine::Make<Thing>(99);  // a quality that the tables got wrong
  icon.SetThing(sword.get());
  icon.SetThing(herbs.get());
  EXPECT_EQ(Shown(icon.down), "");
  EXPECT_EQ(Shown(icon.up), "");
  // Texts set directly belong to the screen, so a later thing without a rank must not wipe them as
  // it wipes the sword's.
  icon.SetDown(12);
  icon.SetUpString("new");
  const auto stones = engine::Make<Thing>(1);
  icon.SetThing(stones.get());
  EXPECT_EQ(Shown(icon.down), "12");
  EXPECT_EQ(Shown(icon.up), "new");
}

TEST_F(IconTest, AThingOpensOnceAndAPersonDoesNot) {
  const auto sword = engine::Make<Thing>(3), person = engine::Make<Thing>(0);
  icon.SetThing(sword.get());
  // Giving the same thing twice must not make one press open it twice.
  icon.SetThing(sword.get());
  Press();
  EXPECT_EQ(opened, std::vector<IIconSubject*>{sword.get()});
  icon.SetRole(person.get());
  Press();
  EXPECT_EQ(opened.size(), 1u);
}

TEST_F(IconTest, AThingIsMadeOfAnIdOnce) {
  int made = 0;
  IconCtrl::createThing = [&made](const std::string&) {
    ++made;
    return Ref<Object>(engine::Make<Thing>(1));
  };
  icon.SetThingId("3004");
  // The same id again keeps the thing already made instead of asking the hook anew.
  icon.SetThingId("3004");
  EXPECT_EQ(made, 1);
  Press();
  EXPECT_EQ(opened.size(), 1u);  // the icon keeps it
}

}  // namespace
