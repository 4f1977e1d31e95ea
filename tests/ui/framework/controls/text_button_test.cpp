/*
 * Presses a button through simulated pointer and key input and compares what was called, then
 * checks how a text control shortens and refreshes its text. Window methods, a page method and
 * event listeners all append to the one story, so a comparison also checks their order against
 * each other. Open has to come before Press and Release, because it empties the story, shows the
 * window and finds the button they aim at.
 */
#include "engine/core/register.h"
#include "engine/ui/label.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/page_base.h"

namespace {

std::vector<std::string> story;

class PressWindow : public UIWindow {
 public:
  void OnBtn() { story.push_back("OnBtn"); }
  void OnBtnDown() { story.push_back("OnBtnDown"); }
  void OnBtnUp() { story.push_back("OnBtnUp"); }
  void OnOK() override { story.push_back("OnOK"); }
};
// The button named Btn reaches these methods by name, so they have to be registered. OnOK is an
// override and works without an entry.
const auto pressType =
    engine::Register<PressWindow, UIWindow>("PressWindow")
        .Methods<&PressWindow::OnBtn, &PressWindow::OnBtnDown, &PressWindow::OnBtnUp>();
using Story = std::vector<std::string>;

class ButtonTest : public WindowTest {
 protected:
  // The attributes go last into the Button tag, so each case adds only what it is about. The
  // listeners are attached after the first frame, and nothing they hear can come from opening the
  // window.
  void Open(const std::string& attributes) {
    story.clear();
    AddWindow(
        "UIPress", "script=\"PressWindow\" closeWhenHide=\"true\"",
        "<Button name=\"Btn\" size=\"200 50\" text=\"Press\" soundId=\"0\" " + attributes + "/>");
    window_ = ui->Show("UIPress");
    Frames(1);
    button = window_->Get<ButtonCtrl>("Btn");
    button->OnEvent("down", {[](const Args&) { story.push_back("down"); }});
    button->OnEvent("up", {[](const Args&) { story.push_back("up"); }});
    button->OnEvent("cancel", {[](const Args&) { story.push_back("cancel"); }});
  }
  // Needed before a second Open in the same test, which adds and shows a window of the same name
  // again.
  void CloseWindow() {
    window_->Hide();
    Frames(1);
  }
  void Press() { UiTest::Press(At()); }
  void Release() { UiTest::Release(At()); }
  engine::Vec2 At() { return button->Owner()->GetRect()->WorldArea().Center(); }

  Weak<ButtonCtrl> button;

 private:
  Weak<UIWindow> window_;
};

TEST_F(ButtonTest, ATapActivatesOnReleaseAndTellsTheWindow) {
  Open("isOK=\"true\" notifyUpDown=\"true\"");
  Press();
  EXPECT_EQ(story, (Story{"OnBtnDown", "down"}));
  Release();
  // The release runs from the general to the particular: OnOK from isOK, then the click, then the
  // window's up method, and the listener last.
  EXPECT_EQ(story, (Story{"OnBtnDown", "down", "OnOK", "OnBtn", "OnBtnUp", "up"}));
}

TEST_F(ButtonTest, EnterPressesTheSelectedOne) {
  Open("");
  // Enter goes to the selected object, so no pointer is involved.
  engine::EventSystem::Current()->SetSelected(button->Owner());
  PressKey(engine::Key::Enter);
  EXPECT_EQ(story, Story{"OnBtn"});
}

class PressPage : public PageBase {
 public:
  void OnBtn() { story.push_back("page"); }
};
const auto pageType =
    engine::Register<PressPage, PageBase>("PressPage").Methods<&PressPage::OnBtn>();

TEST_F(ButtonTest, ThePageOfAButtonHearsItInPlaceOfTheWindow) {
  story.clear();
  AddWindow("UIPages", "script=\"PressWindow\"",
            "<Group script='PressPage'><Group><Button name='Btn' size='200 50'/></Group></Group>");
  UIWindow* window = ui->Show("UIPages");
  // The page sits two levels above the button. PressWindow has an OnBtn too, but the nearer page
  // takes the call and the window hears nothing.
  window->Get<ButtonCtrl>("Btn")->Activate();
  EXPECT_EQ(story, Story{"page"});
}

TEST_F(ButtonTest, APressThatEndsElsewhereIsForgotten) {
  Open("notifyUpDown=\"true\"");
  Press();
  // Leaving the button ends the press at once: the window still gets OnBtnUp, while listeners hear
  // cancel in place of up and no click follows.
  Move({5, 5});
  EXPECT_EQ(story, (Story{"OnBtnDown", "down", "OnBtnUp", "cancel"}));
  UiTest::Release({5, 5});
  Move(At());
  Move({5, 5});  // leaving again reports nothing
  EXPECT_EQ(story.size(), 4u);
  EXPECT_FALSE(button->Down());
}

TEST_F(ButtonTest, HoldingRepeatsOrIsNeeded) {
  Open("activateWhenUp=\"false\" activateInterval=\"0.2\"");
  Press();
  for (int i = 0; i < 5; ++i) engine::MainLoop::RunFrame(0.1f);
  Release();
  // Half a second would hold two more intervals, so a repeat that outlived the release would show
  // up here.
  engine::MainLoop::RunFrame(0.5f);
  EXPECT_EQ(story, (Story{"OnBtn", "OnBtn", "OnBtn"}));  // at 0, 0.2 and 0.4 seconds
  CloseWindow();

  // A press of 0.2 seconds is shorter than the required 0.5 and does nothing, while one of 0.7
  // seconds clicks on release.
  Open("checkClickTime=\"0.5\"");
  Press();
  engine::MainLoop::RunFrame(0.2f);
  Release();
  EXPECT_EQ(story, Story());
  Press();
  engine::MainLoop::RunFrame(0.7f);
  Release();
  EXPECT_EQ(story, Story{"OnBtn"});
}

TEST_F(ButtonTest, ListenersOfTheTemplateReplaceTheWindowsMethod) {
  // With onClick in the template, the click hides the window and OnBtn is not called, although the
  // window still has it.
  Open("onClick=\"Hide\"");
  Press();
  Release();
  EXPECT_EQ(story, Story());
  EXPECT_FALSE(ui->IsShowing("UIPress"));
}

TEST_F(ButtonTest, SwitchedOffItDoesNothing) {
  Open("");
  button->SetInteractable(false);
  Press();
  Release();
  EXPECT_EQ(story, Story());
}

class TextTest : public WindowTest {
 protected:
  TextCtrl& Text(const std::string& attributes) {
    return *Make("<Text " + attributes + "/>").Get<TextCtrl>();
  }
  static std::string Shown(const TextCtrl& text) { return text.Label()->Text(); }
};

TEST_F(TextTest, LongTextsAreCutByCharacters) {
  struct Case {
    int maxChar;
    const char* text;
    const char* shown;
  };
  // The three dots count towards the limit: 8 leaves five letters and the dots, and 12 letters fit
  // into 12 uncut. The Chinese text has eight characters but three times as many bytes, so 5 must
  // leave two whole characters. A limit of 2 still shows all three dots.
  for (const Case& one :
       {Case{8, "cloudberries", "cloud..."}, Case{12, "cloudberries", "cloudberries"},
        Case{5, "云栖堂三十二弟子", "云栖..."}, Case{2, "cloud", "..."}}) {
    TextCtrl& text = Text("maxChar=\"" + std::to_string(one.maxChar) + "\"");
    text.SetTextRaw(one.text);
    EXPECT_EQ(Shown(text), one.shown);
  }
}

TEST_F(TextTest, OnlyTextsOfTheTablesFollowTheLanguage) {
  TextCtrl& byId = Text("text=\"#2001\"");
  EXPECT_EQ(Shown(byId), "Missing String2001");
  TextCtrl& format = Text("textId=\"2002\"");
  format.SetTextFormat({3, 5});
  TextCtrl& plain = Text("textId=\"2003\"");
  plain.SetTextRaw("Bai Lu");
  // Writing to the labels directly goes past the controls, so a label that reads otherwise after
  // the event was refreshed by it. The raw text has taken the place of id 2003, so that one stays
  // stale.
  for (TextCtrl* text : {&byId, &format, &plain}) text->Label()->SetText("stale");
  BaseScript::EMIT("config.lang.change");
  EXPECT_EQ(Shown(byId), "Missing String2001");
  EXPECT_EQ(Shown(format), "Missing String2002");
  EXPECT_EQ(Shown(plain), "stale");
}

}  // namespace
