/*
 * Small themes are written to a temporary folder and read back, and the tests then ask for the
 * styles, pictures and lengths in them. What goes wrong while reading ends up in the fixture's
 * log, so an empty log stands for a sound theme. The shipped theme is held to the same rule.
 */
#include "engine/render/theme.h"

#include "tests/engine/render/painting_test.h"
#include "tests/support/temp_folder.h"

namespace engine {

class ThemeTest : public PaintingTest {
 protected:
  // The pictures must lie beside the theme before it is read, since its entries name them.
  Theme Read(const std::string& content) {
    Files::Write(folder / "a.svg", "<svg width='4' height='4'/>");
    Files::Write(folder / "b.svg", "<svg width='4' height='4'/>");
    Files::Write(folder / "theme.xml", content);
    return Theme::Read(folder / "theme.xml");
  }
  TempFolder folder;
};

// The states are bits that can be joined, as in kHover | kPressed | kDisabled = 13, and must match
// those that ControlStyle::In takes.
constexpr unsigned kHover = 1, kSelected = 2, kPressed = 4, kDisabled = 8;

TEST_F(ThemeTest, StatesChangeWhatTheyNameAndTheLaterOneWins) {
  const Theme theme = Read(R"(<Theme>
      <Color name="ink" value="#102030"/>
      <Font name="body" size="18" color="ink"/>
      <Picture name="a"/>
      <Picture name="b" slice="1 2" bleed="3"/>
      <Style name="button" picture="a" font="body" padding="8 4">
        <Hover over="b"/>
        <Pressed tint="#808080" scale="0.5"/>
        <Disabled picture="b" color="#ff0000"/>
      </Style>
      <Style name="act" base="button" picture="b"><Pressed scale="0.9"/></Style>
    </Theme>)");
  // log[0] is only read when the check fails, and so only when there is a line.
  ASSERT_TRUE(log.empty()) << log[0];
  const ControlStyle& button = theme.Style("button");
  EXPECT_EQ(button.Plain().color, (Color{16, 32, 48}));
  EXPECT_EQ(button.padding, (Edges{8, 4, 8, 4}));
  EXPECT_EQ(button.In(kHover).over, theme.Picture("b"));
  EXPECT_EQ(button.In(kSelected).picture, theme.Picture("a"));
  // With three states at once the picture comes from Disabled, while the scale stays that of
  // Pressed, because Disabled names none.
  EXPECT_EQ(button.In(kHover | kPressed | kDisabled).picture, theme.Picture("b"));
  EXPECT_EQ(button.In(kHover | kPressed | kDisabled).scale, 0.5f);
  EXPECT_EQ(button.In(kDisabled).iconColor, kRed);
  EXPECT_EQ(theme.Picture("b")->slice, (Edges{1, 2, 1, 2}));

  // Styles are joined state by state: Pressed names only a scale here and keeps the tint of the
  // same state in "button".
  const ControlStyle& act = theme.Style("act");
  EXPECT_EQ(act.Plain().picture, theme.Picture("b"));
  EXPECT_EQ(act.In(kPressed).scale, 0.9f);
  EXPECT_EQ(act.In(kPressed).tint, (Color{128, 128, 128}));  // from its base
}

TEST_F(ThemeTest, FaultsAreNamedWithTheirLineAndTheRestIsRead) {
  const Theme theme = Read(R"(<Theme>
      <Color name="bad" value="#12"/>
      <Style name="x" picture="none"/>
      <Style name="y" base="none"/>
      <Nonsense name="z"/>
      <Size name="gap" value="12"/>
    </Theme>)");
  EXPECT_EQ(theme.Length("gap"), 12);
  EXPECT_TRUE(theme.HasStyle("x"));
  for (const std::string line : {":2: ", ":3: ", ":4: ", ":5: "}) {
    EXPECT_TRUE(std::any_of(log.begin(), log.end(), [&](const std::string& text) {
      return text.find("theme.xml" + line) != text.npos;
    })) << line;
  }
}

TEST_F(ThemeTest, TheShippedThemeIsSound) {
  const Theme theme = Theme::Read(Files::ShippedFolder() + "skin/theme.xml");
  EXPECT_TRUE(log.empty()) << log[0];
  EXPECT_TRUE(theme.HasStyle("window"));
}

TEST_F(ThemeTest, ColourNamesOfMarkupNeedNoTheme) {
  for (const char* name :
       {"red", "yellow", "white", "black", "magenta", "blue", "green", "cyan", "grey"}) {
    EXPECT_TRUE(Theme().MarkupColor(name)) << name;
  }
}

}  // namespace engine
