/*
 * Works a text field through taps, keys, typed text and the events of an input method, and checks
 * its text, caret, selection and what it tells. The fixture makes a column with a field and a
 * button, the button being there to take the focus away. Typing needs the focus first, so the
 * tests tap or activate the field before they type. Indexes count characters and not bytes, but a
 * character such as 𠀀 counts as two.
 */
#include "engine/ui/input_field.h"

#include "engine/core/convert.h"
#include "engine/ui/button.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

class InputFieldTest : public ToolkitTest {
 protected:
  // Hands over the unfinished text of an input method; an empty text ends the composition.
  void Compose(std::string text, int caret) {
    Give({.kind = InputEvent::Kind::Composition, .text = std::move(text), .caret = caret});
  }
  // Must stand before field, as members are initialised in this order and Find needs the template
  // to be made.
  SceneObject& window = Make(R"(<Column size="300 200" gap="10">
      <Input name="field"/><Button name="ok" text="OK"/></Column>)");
  InputField& field = Find<InputField>("field");
};

TEST_F(InputFieldTest, TypedTextReplacesTheSelection) {
  field.SetText("Cloudrest");
  Type("ignored");  // it has no keys yet
  Tap("field");
  PressKey(Key::End);
  Type(" Hall");
  EXPECT_EQ(field.Text(), "Cloudrest Hall");
  // Shift with Left takes one more character into the selection each time, here the four of
  // "Hall".
  for (int i = 0; i < 4; ++i) PressKey(Key::Left, true);
  EXPECT_EQ(field.SelectedText(), "Hall");
  // One character takes the place of the selection. The first Backspace removes it whole, though
  // it has several bytes, and the second removes the space before it.
  Type("院");
  PressKey(Key::Backspace);
  PressKey(Key::Backspace);
  EXPECT_EQ(field.Text(), "Cloudrest");
  PressKey(Key::Home);
  PressKey(Key::Delete);
  EXPECT_EQ(field.Text(), "loudrest");
}

TEST_F(InputFieldTest, TextsKeepToTheLimitAndTheType) {
  struct Case {
    InputField::Content type;
    int limit;
    const char* typed;
    const char* result;
  };
  // A limit of 0 means none. A field of one line drops breaks and tabs, and Integer keeps digits
  // and a minus in front: of "-1-2.5x" the second minus, the point and the x go, which leaves
  // "-125".
  const Case cases[] = {
      {InputField::Content::Standard, 3, "abcdef", "abc"},
      {InputField::Content::Standard, 3, "ab𠀀", "ab"},  // it counts twice and is not split
      {InputField::Content::Standard, 0, "a\nb\tc", "abc"},
      {InputField::Content::Integer, 0, "-1-2.5x", "-125"},
      {InputField::Content::Integer, 3, "12345", "123"},
  };
  for (const Case& one : cases) {
    field.SetContentType(one.type);
    field.SetCharacterLimit(one.limit);
    field.SetText("");
    Tap("field");
    Type(one.typed);
    EXPECT_EQ(field.Text(), one.result);
    // The same text set from code has to pass the same filter as the typed one.
    field.SetText("");
    field.SetText(one.typed);
    EXPECT_EQ(field.Text(), one.result);
  }
  // Integer and the limit of 3 still hold from the last case. Two digits leave room for one more
  // character, so it is the place of the minus that rules it out.
  field.SetText("12");
  PressKey(Key::End);
  Type("-");  // only in front
  EXPECT_EQ(field.Text(), "12");
}

TEST_F(InputFieldTest, AnUnfinishedCompositionShowsInPlaceAndIsNoText) {
  field.SetText("云堂");
  Tap("field");
  field.Select(1, 1);
  std::vector<std::string> changes;
  field.onValueChanged.Add([&](const Args& args) { changes.push_back(ToText(args[0])); });
  Compose("qi", 2);
  PressKey(Key::Backspace);  // the input method's own
  Compose("qi'xi", 5);
  EXPECT_EQ(field.Text(), "云堂");
  Compose("", 0);
  Type("栖霞");
  EXPECT_EQ(field.Text(), "云栖霞堂");
  // A single change: the composition is not told while it lasts, and the two characters typed at
  // the end come as one. The caret moves from 1 to 3.
  EXPECT_EQ(changes, std::vector<std::string>{"云栖霞堂"});
  EXPECT_EQ(field.Caret(), 3);
}

TEST_F(InputFieldTest, TheEndOfTheEditComesBeforeTheClickThatTookTheFocus) {
  std::vector<std::string> story;
  field.onEndEdit.Add([&](const Args& args) { story.push_back("end " + ToText(args[0])); });
  Find<Button>("ok").onClick.Add([&](const Args&) { story.push_back("click"); });
  Tap("field");
  Type("name");
  field.SetText("other");  // from code: the edit goes on
  EXPECT_TRUE(field.IsEditing());
  Tap("ok");
  EXPECT_EQ(story, (std::vector<std::string>{"end other", "click"}));

  Tap("field");
  // Enter ends the edit but leaves the field selected, so the next Enter starts a new one.
  PressKey(Key::Enter);
  EXPECT_FALSE(field.IsEditing());
  PressKey(Key::Enter);
  EXPECT_TRUE(field.IsEditing());
  Type("thrown away");
  Give({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
  EXPECT_FALSE(Input::BackWentDown());  // the field has used it
  // Escape puts back the text from before this edit.
  EXPECT_EQ(field.Text(), "other");
  // To the first two come the end by Enter and the end by Escape.
  EXPECT_EQ(story.size(), 4u);

  field.ActivateInputField();
  Give({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
  EXPECT_TRUE(Input::BackWentDown());  // nothing was typed: it means the window
  EXPECT_FALSE(field.IsEditing());
}

TEST_F(InputFieldTest, TheCaretMovesByLinesAndWords) {
  field.SetMultiLine(true);
  Tap("field");
  Type("one two");
  PressKey(Key::Enter);
  Type("three 𠀀");
  EXPECT_EQ(field.Text(), "one two\nthree 𠀀");
  struct Case {
    Key key;
    bool control;
    int caret;
  };
  // Each case starts where the one before it left the caret, at first 16, so their order matters.
  // The first line ends at 7, the second starts at 8, and the last character reaches from 14 to
  // 16, which Left crosses in one step. With Control, Left and Right go by words, Home and End to
  // the ends of the whole text.
  const Case cases[] = {{Key::Left, false, 14}, {Key::Left, true, 8}, {Key::Up, false, 0},
                        {Key::Right, true, 4},  {Key::End, false, 7}, {Key::Home, true, 0},
                        {Key::Down, false, 8},  {Key::End, true, 16}, {Key::Home, false, 8},
                        {Key::Right, true, 14}};
  for (const Case& one : cases) {
    PressKey(one.key, false, one.control);
    EXPECT_EQ(field.Caret(), one.caret) << static_cast<int>(one.key);
  }
}

TEST_F(InputFieldTest, CutsCopiesAndPastes) {
  field.SetText("one two");
  Tap("field");
  // Takes "one " with its space, which is why the pasted text ends in one.
  field.Select(0, 4);
  PressKey(Key('X'), false, true);
  EXPECT_EQ(field.Text(), "two");
  PressKey(Key::End);
  PressKey(Key('V'), false, true);
  EXPECT_EQ(field.Text(), "twoone ");
  field.SetReadOnly(true);
  PressKey(Key('A'), false, true);
  PressKey(Key('V'), false, true);
  Type("x");
  EXPECT_EQ(field.Text(), "twoone ");
}

TEST_F(InputFieldTest, TheFirstPressSelectsTheNextPutsTheCaretThereAndADragSelects) {
  field.SetText("Old Oak");
  Tap("field");
  Type("abcd");  // in its place
  // The field is still being edited, so this tap selects nothing and puts the caret behind the
  // short text; "efgh" is added and replaces nothing.
  Tap("field");
  Type("efgh");
  EXPECT_EQ(field.Text(), "abcdefgh");
  MainLoop::RunFrame();
  const Area area = RectOf("field").WorldArea();
  Press({area.min.x + 13, area.Center().y});
  EXPECT_EQ(field.Caret(), 0);
  Move({area.max.x - 1, area.Center().y});
  Release({area.max.x - 1, area.Center().y});
  EXPECT_EQ(field.SelectedText(), "abcdefgh");
}

}  // namespace
}  // namespace engine
