/*
 * Checks a text with links and pictures in its markup. The fixture shows one such text in a
 * window, and tests press at the boxes which the text reports for its links and characters. The
 * view model's CmdOpen notes each pressed link in pressed, a global that the fixture's constructor
 * empties so that tests don't see each other's presses.
 */
#include "ui/framework/controls/link_image_text.h"

#include <filesystem>

#include "engine/core/register.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/binding/view_model_base.h"

namespace {

using engine::Area;
std::vector<std::string> pressed;

class VMLinks : public ViewModelBase {
 public:
  void CmdOpen(const std::string& name) { pressed.push_back(name); }
};
const auto modelType =
    engine::Register<VMLinks, ViewModelBase>("VMLinks").Methods<&VMLinks::CmdOpen>();

class LinkTextTest : public WindowTest {
 protected:
  LinkTextTest() {
    pressed.clear();
    AddWindow("UILinks", "script='UIWindow VMLinks'",
              "<LinkText name='text' anchor='center' size='300 200' valign='top' "
              "click='{CmdOpen}'/>");
    text = ui->Show("UILinks")->Get<LinkImageText>("text");
    Frames(1);
  }
  // The loader is static and a test's lambda refers to its local variables, so it must not outlast
  // the test.
  ~LinkTextTest() override { LinkImageText::funLoadSprite = {}; }

  void PressAt(const Area& box) {
    engine::Vec2 corners[4];
    text->GetRect().WorldCorners(corners);
    const Area own = text->GetRect().LocalArea();
    // Moves a box from the text's own space into the world: corners[0] is where own.min lies, so
    // the box's offset from own.min is added to it. This holds while the text is neither scaled
    // nor turned.
    const engine::Vec2 at = corners[0] + box.Center() - own.min;
    Press(at);
    Release(at);
  }

  Weak<LinkImageText> text;
};

TEST_F(LinkTextTest, ALinkTellsItsNameOnEveryLineThatItStandsOn) {
  text->SetText(
      "Ask <a href=gu>the old master who has gone fishing beyond the lake</a> or <a href=ferry>the "
      "ferry</a>.");
  ASSERT_EQ(text->Links().size(), 2u);
  const std::vector<Area> boxes = text->Boxes(text->Links()[0]);
  // The link has to wrap in the width of 300, or the test wouldn't reach its second line.
  ASSERT_GE(boxes.size(), 2u);
  for (const Area& box : boxes) PressAt(box);
  EXPECT_EQ(pressed, std::vector<std::string>(boxes.size(), "gu"));
  pressed.clear();
  PressAt(text->Boxes(text->Links()[1]).front());
  // Character 1 is the s of "Ask", ahead of the first link, so this press adds nothing.
  PressAt(text->CharacterBox(1));  // beside the links
  EXPECT_EQ(pressed, std::vector<std::string>{"ferry"});
}

TEST_F(LinkTextTest, OnlyATextWithLinksStopsThePointer) {
  text->SetText("nothing to press, <a href=>not even this</a>");
  EXPECT_FALSE(text->TakesHits());
  text->SetText("<a href=x>this</a>");
  EXPECT_TRUE(text->TakesHits());
}

TEST_F(LinkTextTest, PicturesStandWhereTheirTagsAre) {
  std::vector<std::string> asked;
  LinkImageText::funLoadSprite = [&asked](const std::string& name) {
    asked.push_back(name);
    return Ref<engine::Sprite>();
  };
  text->SetFontSize(20);
  text->SetText("Tea <quad name=tea size=12.5 width=1 /> and <quad name=salt size=150% width=1 />");
  const auto images = text->QuadImages();
  ASSERT_EQ(images.size(), 2u);
  EXPECT_EQ(images[0].box.Size(), (engine::Vec2{12.5f, 12.5f}));
  // A percentage is taken of the font size, 150% of 20 being 30, while a plain number such as 12.5
  // is used as it is.
  EXPECT_EQ(images[1].box.Size(), (engine::Vec2{30, 30}));
  // "Tea " fills characters 0 to 3, so the picture stands in for character 4.
  EXPECT_NEAR(images[0].box.min.x, text->CharacterBox(4).min.x, 0.01f);
  // Asking again for the same text must not call the loader again, even though it gave no sprite
  // the first time.
  text->QuadImages();
  EXPECT_EQ(asked, (std::vector<std::string>{"tea", "salt"}));  // once for each text
  text->SetText("Tea <quad name=tea size=12 width=1 />");
  EXPECT_EQ(text->QuadImages().size(), 1u);
}

// A text may come from anybody.
TEST_F(LinkTextTest, PicturesComeFromTheGameOnly) {
  const auto found = [this](const std::string& name) {
    text->SetText("<quad name=" + name + " size=20 width=1 />");
    // A name counts as found only if it yields a real sprite, so neither a null one nor the
    // placeholder will do.
    const auto images = text->QuadImages();
    return images.size() == 1 && images[0].sprite && !images[0].sprite->IsPlaceholder();
  };
  EXPECT_TRUE(found("broadsword"));
  EXPECT_TRUE(found("skin/knob"));
  const std::string outside = std::filesystem::absolute(BINARY_DIR "/assets/skin/knob.svg");
  // The full path and the one with dots name the same knob that was just found by its plain name,
  // yet both are turned down.
  EXPECT_FALSE(found(outside));
  EXPECT_FALSE(found("skin/../../assets/skin/knob"));
  EXPECT_FALSE(found("unheard-of"));
}

}  // namespace
