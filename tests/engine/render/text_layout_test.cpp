/*
 * Most checks here measure a layout without drawing it: where lines break, which box a character
 * has, which gap is nearest to a point. At size 20 a Chinese character is 20 wide, which makes the
 * expected numbers easy to work out. Indices count UTF-16 units of the whole text, tags included.
 * Positions start at the top left corner and y falls from line to line, so points in the text have
 * a negative y.
 */
#include "engine/render/text_layout.h"

#include "engine/render/glyph_painter.h"
#include "tests/engine/render/painting_test.h"
#include "tests/support/temp_folder.h"

namespace engine {

class TextLayoutTest : public PaintingTest {
 protected:
  // A width of 0 sets no limit, and lines then end only at line breaks in the text.
  static TextLayout Make(std::string text, float width = 0, TextStyle style = {.size = 20}) {
    TextLayout layout;
    layout.SetStyle(style);
    layout.SetWidth(width);
    layout.SetText(std::move(text));
    return layout;
  }

  // The lines as they are broken, parted by "|".
  static std::string Lines(const TextLayout& layout) {
    std::string lines;
    for (int i = 0; i < layout.LineCount(); ++i) {
      const size_t start = static_cast<size_t>(layout.LineStart(i));
      // A line keeps the spaces at its end but not its line break, and a break at the end of the
      // text opens one more, empty line: "a\n\nb\n" gives "a||b|".
      lines += (i ? "|" : "") +
               text::Part(layout.Text(), start, static_cast<size_t>(layout.LineEnd(i)) - start);
    }
    return lines;
  }
};

TEST_F(TextLayoutTest, OnlySoundTagsAreMarkup) {
  const struct {
    std::string text, shown;
  } cases[] = {
      {"<color=red>a</color>", "a"},
      {"<color=#ff0000>a<b>b<i>c</i></b></color>", "abc"},
      {"<color=#ff000080>a</color>", "a"},
      {"<color=pink>a</color>", "<color=pink>a</color>"},
      {"<color=#ff00>a</color>", "<color=#ff00>a</color>"},
      {"<color=red>a", "<color=red>a"},
      {"a</b>", "a</b>"},
      {"<color=blue><b></color>", "<b>"},  // a player called "<b>"
      {"<color=blue>a<b</color>", "a<b"},
      {"<u>a</u> 1 < 2 > 0 <>", "<u>a</u> 1 < 2 > 0 <>"},
      {"<b>a\nb</b>", "a\nb"},
      {"<quad name=x size=2 width=a />", "<quad name=x size=2 width=a />"},
  };
  for (const auto& [text, shown] : cases) {
    // Equal widths show that exactly the sound tags were dropped: a tag wrongly kept or wrongly
    // removed would change the sum. This counts on bold and italic letters being as wide as plain
    // ones.
    EXPECT_FLOAT_EQ(Make(text, 0, {.size = 20}).PreferredSize().x,
                    Make(shown, 0, {.size = 20, .markup = false}).PreferredSize().x)
        << text;
  }
}

TEST_F(TextLayoutTest, BreaksLinesWhereEyesExpectIt) {
  // A width of 62 holds three Chinese characters. Seven of them would fall into 3, 3 and 1, so the
  // second line gives one up and they become 3, 2 and 2.
  const struct {
    std::string text;
    float width;
    std::string lines;
  } cases[] = {
      {"one two three", 90, "one two |three"},
      {"春江潮水连海平", 62, "春江潮|水连|海平"},  // no character is left alone at the end
      {"春江潮水连。", 82, "春江潮|水连。"},
      {"春江潮，水连", 62, "春江|潮，|水连"},  // no line begins with a comma
      {"春江（潮）水", 62, "春江|（潮）|水"},  // and none ends with a bracket
      {"剑 Sword 剑", 62, "剑 |Sword |剑"},
      {"abcdefghijklmnop", 62, ""},  // a word longer than the line is cut somewhere
      {"a\n\nb\n", 0, "a||b|"},
      {"falls by -4 or 12 %", 82, "falls |by -4 or |12 %"},
      {"春江潮+11", 82, "春|江潮+11"},  // a change stays with what changes
      {"春江潮1万", 72, "春江潮|1万"},  // and a number whole
      {"春江潮水12碗江", 102, "春江潮水|12碗江"},
      {"春江潮水1万碗江", 122, "春江潮水|1万碗江"},
      {"春江潮一封信", 82, "春江潮|一封信"},  // nor are counts in words torn apart
      {"春江潮三十碗汤", 102, "春江潮|三十碗汤"},
      {"春江潮水（潮+1）", 142, "春江潮水|（潮+1）"},  // and a short remark
      {"春江潮水（春江潮水连）", 142, "春江潮水（春江|潮水连）"},
      {"春江潮水连海平。（江）", 142, "春江潮水连|海平。（江）"},  // which leaves nobody behind
      {"", 50, ""},
  };
  for (const auto& [text, width, lines] : cases) {
    const TextLayout layout = Make(text, width);
    // An empty expectation leaves the place of the break open and only the width is checked,
    // except for the empty text, whose lines really are empty.
    if (!lines.empty() || text.empty()) {
      EXPECT_EQ(Lines(layout), lines);
    }
    if (width > 0) {
      EXPECT_LE(layout.Size().x, width) << text;
    }
  }
}

TEST_F(TextLayoutTest, PreferredSizeIsRightAtOnceAndForAnyWidth) {
  TextLayout layout = Make("春江潮水连海平");
  EXPECT_FLOAT_EQ(layout.PreferredSize().x, 140);
  const float line = layout.PreferredSize().y;
  EXPECT_FLOAT_EQ(layout.PreferredSize(62).y, 3 * line);
  // The size is asked for right after the text changed, with no frame between, so nothing measured
  // for the old text may be kept.
  layout.SetText("春");
  EXPECT_FLOAT_EQ(layout.PreferredSize().x, 20);
  EXPECT_FLOAT_EQ(layout.PreferredSize(62).y, line);
  layout.SetText("");
  EXPECT_FLOAT_EQ(layout.PreferredSize().y, line);  // an empty input field is one line high
}

TEST_F(TextLayoutTest, BoxesOfCharactersCountMarkup) {
  //                               0         11 13       21
  const TextLayout layout = Make("<color=red>春江</color>𠮷潮", 0);
  // The closing tag takes 13 to 20, the next character 21 and 22 as a surrogate pair, and the last
  // one 23. Units of a tag have an empty box where the following text starts, which is 40 for the
  // second tag.
  EXPECT_FLOAT_EQ(layout.CharacterBox(11).min.x, 0);
  EXPECT_FLOAT_EQ(layout.CharacterBox(12).min.x, 20);
  EXPECT_FLOAT_EQ(layout.CharacterBox(12).Size().x, 20);
  EXPECT_FLOAT_EQ(layout.CharacterBox(5).Size().x, 0);          // of the first tag
  EXPECT_FLOAT_EQ(layout.CharacterBox(15).min.x, 40);           // of the second
  EXPECT_EQ(layout.CharacterBox(21), layout.CharacterBox(22));  // two units, one character
  EXPECT_FLOAT_EQ(layout.CharacterBox(23).min.x, layout.CharacterBox(22).max.x);
  EXPECT_FLOAT_EQ(layout.Caret(24).x, layout.CharacterBox(23).max.x);  // the end
}

TEST_F(TextLayoutTest, QuadsKeepAFreeSquare) {
  // The square is 30 high and 30 * 2 = 60 wide. With a character of 20 on either side the line is
  // 100 wide.
  const TextLayout layout = Make("春<quad name=xb_a size=30 width=2 />江", 0);
  ASSERT_EQ(layout.Quads().size(), 1u);
  EXPECT_EQ(layout.Quads()[0].name, "xb_a");
  EXPECT_FLOAT_EQ(layout.Quads()[0].box.min.x, 20);
  EXPECT_FLOAT_EQ(layout.Quads()[0].box.Size().x, 60);
  EXPECT_FLOAT_EQ(layout.Quads()[0].box.Size().y, 30);
  EXPECT_FLOAT_EQ(layout.PreferredSize().x, 100);
  EXPECT_FLOAT_EQ(layout.PreferredSize().y, 30);  // the line makes room for it
}

TEST_F(TextLayoutTest, AlignsLinesInTheirBox) {
  // One character in a box of 100 starts at (100 - 20) / 2 = 40 when centred, and two on the right
  // start at 100 - 40 = 60. Without a width the longest line, 40, makes the box.
  EXPECT_FLOAT_EQ(Make("春\n春江", 100, {.size = 20, .align = Align::Center}).LineBox(0).min.x, 40);
  EXPECT_FLOAT_EQ(Make("春\n春江", 100, {.size = 20, .align = Align::Right}).LineBox(1).min.x, 60);
  EXPECT_FLOAT_EQ(Make("春\n春江", 0, {.size = 20, .align = Align::Right}).LineBox(0).min.x, 20);
}

// Editing keeps what stands before the change; the result must be that of a fresh text.
TEST_F(TextLayoutTest, TextThatChangesIsLaidOutLikeAFreshOne) {
  TextLayout edited = Make("", 150);
  // One layout goes through all versions. The tag opened in the second line is plain text until
  // its end arrives in the fourth version, so a change can alter lines that stand before it. Later
  // versions cut the text down to nothing and start again.
  const std::string versions[] = {
      "first line\n",
      "first line\n<b>second",
      "first line\n<b>second\n",
      "first line\n<b>second\nthird</b> end",
      "first line\n<quad name=a size=30 />\nlast 春江潮水连海平海上明月共潮生",
      "first line\n<quad name=a size=30 />\nlast",
      "first",
      "",
      "first\n\n"};
  for (const std::string& text : versions) {
    edited.SetText(text);
    const TextLayout fresh = Make(text, 150);
    ASSERT_EQ(Lines(edited), Lines(fresh));
    EXPECT_EQ(edited.Size(), fresh.Size()) << text;
    EXPECT_EQ(edited.PreferredSize(), fresh.PreferredSize()) << text;
    ASSERT_EQ(edited.Quads().size(), fresh.Quads().size());
    // The last index is the length itself, the place after the final character.
    for (int i = 0; i <= static_cast<int>(text::Length(text)); ++i) {
      ASSERT_EQ(edited.CharacterBox(i), fresh.CharacterBox(i)) << text << " at " << i;
    }
  }
}

TEST_F(TextLayoutTest, FindsTheGapNearestToAPoint) {
  const TextLayout layout = Make("春江潮水", 45);  // two lines of two
  // The first gap lies at x 0 and the next at 20, so 8 and 12 fall to different ones. Points
  // beside or below the text go to the nearest end of the nearest line.
  EXPECT_EQ(layout.IndexAt({8, -5}), 0);
  EXPECT_EQ(layout.IndexAt({12, -5}), 1);
  EXPECT_EQ(layout.IndexAt({-50, -30}), 2);
  EXPECT_EQ(layout.IndexAt({500, -300}), 4);
  // Index 2 is both the end of the first line and the start of the second; it counts as the
  // second.
  EXPECT_EQ(layout.LineAt(2), 1);
}

// The colours of a text: the middle of each full block is plain ink.
TEST_F(TextLayoutTest, DrawsPartsInTheirColours) {
  // The first tag takes 1 to 15, and the two tags between the blocks take 17 to 41, so the blocks
  // stand at 0, 16 and 42.
  const TextLayout layout =
      Make("█<color=#00ff00>█</color><color=#0000ff80>█</color>", 0, {.size = 40});
  layout.Draw(list, {100, 200}, kRed);
  const auto middle = [&layout](int index) {
    return layout.CharacterBox(index).Center() + Vec2{100, 200};
  };
  const auto colorOf = [&](int index) {
    const Vec2 at = middle(index);
    return At(static_cast<int>(at.x), static_cast<int>(at.y));
  };
  EXPECT_EQ(colorOf(0), kRed);
  EXPECT_EQ(colorOf(16), kGreen);
  EXPECT_NEAR(colorOf(42).b, 128, 3);
  list.Clear();
  // A colour tag replaces the red of the text but not its alpha: the green of 255 comes out as
  // 128.
  layout.Draw(list, {100, 200}, {255, 0, 0, 128});
  EXPECT_NEAR(colorOf(16).g, 128, 3);  // the whole text fades
}

TEST_F(TextLayoutTest, DrawsHugeLettersToo) {
  const TextLayout layout = Make("█", 0, {.size = 900});
  // The text hangs down from its position, so the pixel lies 200 to the right of the block's
  // corner and 500 below it.
  layout.Draw(list, {100, 800}, kRed);
  EXPECT_EQ(At(300, 300), kRed);
}

TEST_F(TextLayoutTest, AFontThatIsCutOffIsNamedAndNotUsed) {
  // The font must be read before SetFolders, after which the shipped folder is the temporary one.
  // The fixture of the next test sets the folders back.
  const Bytes font = Files::ReadBytes(Files::ShippedFolder() + "fonts/regular.ttf");
  const TempFolder folder;
  Files::MakeFolder(folder / "fonts");
  Files::Write(folder / "fonts/regular.ttf", BytesView(font).first(font.size() / 2));
  Files::SetFolders({.shipped = folder.Path()});
  GlyphPainter().Paint({U'A', 20 * 64, FontFace::Regular, false, 0});
  EXPECT_EQ(log, std::vector<std::string>{"Font can't be read: " + folder / "fonts/regular.ttf"});
}

}  // namespace engine
