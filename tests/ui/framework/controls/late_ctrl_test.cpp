#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/controls/button_ctrl.h"

namespace {

class LateTest : public WindowTest {
 protected:
  // Whether a press counts that comes some frames after the one that brought its window.
  bool Counts(engine::Vec2 first, int frames) {
    AddWindow("UILate", "script=\"UIWindow\" closeWhenHide=\"true\"",
              "<Button name=\"Btn\" script=\"LateCtrl\" anchor=\"center\" size=\"200 50\" "
              "text=\"Press\" soundId=\"0\" notifyUpDown=\"true\"/>");
    Press(first);
    Release(first);
    UIWindow* window = ui->Show("UILate");
    Frames(frames);
    bool counts = false;
    window->Get<ButtonCtrl>("Btn")->OnEvent("down", {[&counts](const Args&) { counts = true; }});
    Press({640, 360});
    Release({640, 360});
    window->Hide();
    Frames(30);
    return counts;
  }
};

TEST_F(LateTest, OnlyADoubleClickIsKeptFromWhatHasJustComeToTheFront) {
  EXPECT_FALSE(Counts({640, 360}, 3));
  EXPECT_FALSE(Counts({650, 355}, 3));
  EXPECT_TRUE(Counts({640, 360}, 30));
  EXPECT_TRUE(Counts({740, 360}, 3));  // another finger, which knows the way
}

}  // namespace
