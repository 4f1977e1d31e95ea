/*
 * Checks dialogs, tips, bubbles, the backdrop and the loading window as a player meets them, by
 * presses at screen positions and by time that passes. Dialogs answer through callbacks and go;
 * tips wait in a queue that shows one after the other, and achievements share that queue under
 * rules of their own. The queue is static and outlives a test, so the fixture resets it first.
 * Time is advanced either by Frames, at a thirtieth of a second a step, or by RunFrame with a
 * length chosen for the case.
 */
#include "framework/storage/data_system.h"
#include "tests/support/eventually.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/windows/shared_windows.h"
#include "ui/framework/windows/ui_dialog.h"
#include "ui/framework/windows/ui_tip.h"

namespace {

class DialogTest : public WindowTest {
 protected:
  // Tips left over from an earlier test would otherwise be shown before those of this one.
  DialogTest() { TipWindow::Queue().Reset(); }
  // Presses where the button stands on the screen rather than calling it, so a window lying over
  // it would take the press. The place is read after the waiting, because it may differ while the
  // dialog pops in.
  void TapButton(UIDialog* dialog, const char* name) {
    Frames(10);  // until it has popped in
    const engine::Vec2 at = dialog->Owner()->FindChild(name, true)->GetRect()->WorldArea().Center();
    Press(at);
    Release(at);
  }
  // The names come in the fixed order negative, neutral, positive, whatever their places on the
  // screen.
  static std::vector<std::string> Buttons(const UIDialog& dialog) {
    std::vector<std::string> shown;
    for (const Weak<engine::SceneObject>& button :
         {dialog.btnNegative, dialog.btnNeutral, dialog.btnPositive}) {
      if (button->IsActive()) shown.push_back(button->Name());
    }
    return shown;
  }
};

TEST_F(DialogTest, EachCallMakesADialogThatAnswersOnceAndGoes) {
  std::string answers;
  const auto answer = [&answers](const char* text) {
    return VoidCallback([&answers, text] { answers += text; });
  };
  UIDialog* first = UIDialog::ShowDialog2("Leave the sect?", "", "Stay", answer("stay"), "Leave",
                                          answer("leave"), UILayer::Front1);
  // Held weakly, because its button destroys it and the test then asks whether it is gone.
  Weak<UIDialog> second =
      UIDialog::ShowDialog1("It is done.", "News", "", answer("seen"), UILayer::Front2);
  ASSERT_TRUE(first && second && first != second.get());
  EXPECT_EQ(Buttons(*first), (std::vector<std::string>{"BtnNegative", "BtnPositive"}));
  EXPECT_FALSE(first->HasCancel()) << "to stay is an answer";
  EXPECT_EQ(Buttons(*second), std::vector<std::string>{"BtnNeutral"});

  // The one in front has to be answered first; it lies in the higher layer.
  TapButton(second.get(), "BtnNeutral");
  Frames(2);
  EXPECT_FALSE(second);
  TapButton(first, "BtnPositive");
  // One answer from each dialog, in the order of the taps, and none from the button that wasn't
  // pressed.
  EXPECT_EQ(answers, "seenleave");
}

TEST_F(DialogTest, ANoticeHigherThanTheScreenScrollsBetweenTitleAndButton) {
  std::string lines;
  for (int i = 0; i < 40; ++i) lines += "The ferry leaves at dawn.\n";
  const UIDialog* dialog = UIDialog::ShowDialog1(lines, "News", "", {}, UILayer::Front1);
  Frames(10);
  // The screen is 720 high. The text alone is higher, yet button and title both have to stay
  // within it.
  EXPECT_GE(dialog->btnNeutral->GetRect()->WorldArea().min.y, 0);
  EXPECT_LE(dialog->textTitle->Owner()->GetRect()->WorldArea().max.y, 720);
  EXPECT_GT(dialog->textContent->Owner()->GetRect()->Height(), 720);
}

TEST_F(DialogTest, OnlyADialogThatAllowsItClosesByATouchOutside) {
  bool heard = false;
  Weak<UIDialog> dialog = UIDialog::ShowDialog1(0, 0, 0, {}, UILayer::Default);
  dialog->SetHideCallback({[&heard] { heard = true; }});
  Frames(10);
  Press({5, 5});
  Release({5, 5});
  // The same touch is tried twice, so that SetTouchHide alone makes the difference.
  ASSERT_TRUE(dialog && dialog->IsShowing());
  dialog->SetTouchHide(true);
  Press({5, 5});
  Release({5, 5});
  Frames(2);
  EXPECT_FALSE(dialog);
  EXPECT_TRUE(heard);
}

TEST_F(DialogTest, TipsAreShownOneAfterTheOtherUntilTheNextPress) {
  const auto seen = [this] {
    std::string texts;
    for (UIWindow* window : ui->ShowingWindows()) {
      // The cast to a reference throws if a showing window is no tip, so this serves while tips
      // alone are open.
      texts += dynamic_cast<const TipWindow&>(*window).text->Text() + ";";
    }
    return texts;
  };
  // The repeated \"one\" is dropped: after four seconds \"two\" is showing, where a second \"one\"
  // would still stand.
  for (const char* text : {"one", "one", "two", "three"}) UITip::ShowTip(text);
  Frames(60);
  EXPECT_EQ(seen(), "one;");
  Frames(60);
  EXPECT_EQ(seen(), "two;");
  // The press itself brings the next tip, before the release.
  Press({5, 5});
  EXPECT_EQ(seen(), "three;");
  Release({5, 5});
  // 80 frames are 2.7 seconds and 100 are 3.3; a tip's time runs out between the two.
  Frames(80);
  EXPECT_EQ(seen(), "three;");
  Frames(20);
  EXPECT_EQ(seen(), "");
  UITip::ShowTip("again");
  EXPECT_EQ(ui->ShowingWindows().front()->Owner()->Name(), "UITip");  // one of them, used again
}

TEST_F(DialogTest, ATipStandsAboveWhatThePageHasAtTheLowerEdge) {
  AddWindow("page", "tipHeight=\"80\"");
  AddWindow("window");
  ui->Show("page");
  UITip::ShowTip("Saved.");
  const auto* tip = dynamic_cast<const TipWindow*>(ui->ShowingWindows().back());
  const auto lowest = [tip] { return tip->bg->GetRect().WorldArea().min.y; };
  EXPECT_FLOAT_EQ(lowest(), 80);
  ui->Show("window");
  Frames(1);
  // The new page names no tipHeight, so a tip that is already showing sinks back to the edge.
  EXPECT_FLOAT_EQ(lowest(), 0);
}

TEST_F(DialogTest, ALongTipKeepsItsWordsWhole) {
  UITip::ShowTip(
      "The ferry leaves at dawn, and whoever misses it walks around the lake, which takes a day "
      "and goes through three markets, two of which are closed, and one of which is a goose.");
  engine::Label& text = *dynamic_cast<const TipWindow&>(*ui->ShowingWindows().front()).text;
  const engine::TextLayout& lines = text.Lines();
  ASSERT_EQ(lines.LineCount(), 2);
  // The second line has to start right after a space, which means that the break fell between
  // words. The line count is asserted first, since LineStart(1) needs a second line.
  EXPECT_EQ(text.Text()[static_cast<size_t>(lines.LineStart(1)) - 1], ' ');
}

TEST_F(DialogTest, WhatWasAchievedIsSeenByWhoeverGoesOnPressing) {
  UITipAchieve::ShowTip("Read by daylight");
  UITip::ShowTip("Saved.");
  const auto press = [this] {
    Press({5, 5});
    Release({5, 5});
  };
  press();
  // A plain tip would be gone with the press; this one still stands and goes within the following
  // second.
  EXPECT_TRUE(ui->IsShowing("UITipAchieve"));
  engine::MainLoop::RunFrame(1);
  EXPECT_FALSE(ui->IsShowing("UITipAchieve"));
  EXPECT_EQ(UITip::Queue().Text(), "Saved.");
}

TEST_F(DialogTest, WhatWasAchievedWaitsBehindOtherTipsWhileItIsHeld) {
  UITipAchieve::ShowTip("Read by daylight");
  UITipAchieve::ShowTip("Worth the crossing");
  UITip::ShowTip("Saved.");
  // Holding keeps back achievements that haven't begun. \"Saved.\" overtakes \"Worth the
  // crossing\", which then waits although nothing else is showing, and appears as soon as the hold
  // ends.
  UITipAchieve::SetHeld(true);
  EXPECT_EQ(UITip::Queue().Text(), "Read by daylight");  // has begun, and stays
  const auto next = [] {
    // 3.2 seconds in small steps, enough for one tip to run out and the next to begin.
    for (int i = 0; i < 32; ++i) engine::MainLoop::RunFrame(0.1f);
  };
  next();
  EXPECT_EQ(UITip::Queue().Text(), "Saved.");
  next();
  EXPECT_TRUE(ui->ShowingWindows().empty());
  UITipAchieve::SetHeld(false);
  EXPECT_EQ(UITip::Queue().Text(), "Worth the crossing");
}

TEST_F(DialogTest, ABubbleStaysOnTheScreen) {
  EXPECT_FALSE(UIPopupTip::IsShowing());
  Make(R"(<Group name="corner" anchor="top-left" size="40 40"/>)");
  UIPopupTip* bubble = UIPopupTip::Show("What this is for, in some words", RectOf("corner"));
  ASSERT_NE(bubble, nullptr);
  Frames(1);
  const engine::Area area = bubble->Owner()->GetRect()->WorldArea();
  EXPECT_GE(area.min.x, 0);
  EXPECT_LE(area.max.y, 720);
  // An area without size could pass the two checks above, so the bubble has to have a width too.
  EXPECT_GT(area.Size().x, 50);
  UIPopupTip::Hide();
  EXPECT_FALSE(UIPopupTip::IsShowing());
}

TEST_F(DialogTest, ABubbleStandsAboveWhatItExplains) {
  Make(
      "<Group name='page' anchor='fill'>"
      "<Group name='mark' anchor='center' margin='0 0 400 0' size='40 40'/></Group>");
  const UIPopupTip* bubble = UIPopupTip::Show("For bread", RectOf("page"), &RectOf("mark"));
  const engine::Area area = bubble->Owner()->GetRect()->WorldArea();
  const engine::Area mark = RectOf("mark").WorldArea();
  EXPECT_FLOAT_EQ(area.Center().x, mark.Center().x);
  EXPECT_GE(area.min.y, mark.max.y);
}

TEST_F(DialogTest, ABubbleGoesWithTheWindowThatHoldsIt) {
  AddWindow("window");
  UIWindow& window = *ui->Show("window");
  UIPopupTip::Show("What this is for", engine::Rect::Of(*window.Owner()));
  window.Hide();
  ui->Show("window");
  // Hiding the window ends the bubble for good; it doesn't return with the window, but a new one
  // can be shown there.
  EXPECT_FALSE(UIPopupTip::IsShowing());
  UIPopupTip::Show("What this is for", engine::Rect::Of(*window.Owner()));
  EXPECT_TRUE(UIPopupTip::IsShowing());
}

TEST_F(DialogTest, AWindowStaysAwayWhenItsPlaceGoesWhileItLoads) {
  engine::SceneObject* place = engine::SceneObject::Create("place", layer);
  ui->ShowAsync("UINumSelect", place, "", {});
  place->Destroy();
  // Waits until the template has really loaded. Without this the window would be missing merely
  // because loading hadn't finished.
  ASSERT_TRUE(Eventually([this] {
    Frames(1);
    return ui->GetTemplate("UINumSelect", false) != nullptr;
  }));
  Frames(5);
  EXPECT_FALSE(ui->IsShowing("UINumSelect"));
}

TEST_F(DialogTest, TheBackdropStaysWhileAScreenHoldsIt) {
  const UIWindow &screen = *ui->Show("UINumSelect"), &other = *ui->Show("UILoading");
  UIBackground::Display(screen, true);
  UIBackground::Display(screen, true);  // shown again, for somebody else
  UIBackground::Display(other, true);
  // Holders are counted by window and not by call: one false undoes both calls for screen, and
  // then other alone keeps the backdrop.
  UIBackground::Display(screen, false);
  EXPECT_TRUE(ui->IsShowing("UIBackground"));
  UIBackground::Display(other, false);
  EXPECT_FALSE(ui->IsShowing("UIBackground"));
}

TEST_F(DialogTest, AWaitThatTakesTooLongGivesUp) {
  const float patience = dynamic_cast<UILoading&>(*ui->Show("UILoading")).timeoutSec;
  ASSERT_GT(patience, 0);
  engine::MainLoop::RunFrame(patience / 2);
  EXPECT_TRUE(ui->IsShowing("UILoading"));
  ui->Hide("UILoading");
  ui->Show("UILoading");  // another wait
  // 0.5 + 0.75 of the patience is more than the whole, so the window survives only if the second
  // Show started the time anew.
  engine::MainLoop::RunFrame(patience * 0.75f);
  EXPECT_TRUE(ui->IsShowing("UILoading"));
  engine::MainLoop::RunFrame(patience);
  EXPECT_FALSE(ui->IsShowing("UILoading"));
}

TEST_F(DialogTest, ThePlayersDataCanTellWaitAndAsk) {
  // Code that handles data reaches the windows through these hooks; the test checks that they lead
  // to the tip queue, the loading window and a dialog.
  const PlayerHooks::Windows& windows = DataSystem::hooks.windows;
  windows.showTip("The connection was closed.");
  EXPECT_EQ(UITip::Queue().Text(), "The connection was closed.");
  windows.showLoading(true);
  EXPECT_TRUE(ui->IsShowing("UILoading"));
  windows.showLoading(false);
  EXPECT_FALSE(ui->IsShowing("UILoading"));
  bool agreed = false;
  windows.ask("There is a new version.", VoidCallback([&agreed] { agreed = true; }));
  TapButton(ui->GetWindow<UIDialog>(true), "BtnPositive");
  EXPECT_TRUE(agreed);
}

}  // namespace
