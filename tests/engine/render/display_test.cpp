// The window on a real display, which a virtual X server stands in for.
#include <unistd.h>

#include "engine/core/time.h"
#include "tests/engine/render/painting_test.h"
#include "tests/support/temp_folder.h"
#include "tests/support/virtual_display.h"

namespace engine {

// Each test opens its window in a child process and reports through the exit code, as the parent
// can't see the child's memory.
class DisplayTest : public PaintingTest {
 protected:
  void SetUp() override {
    if (!display_) GTEST_SKIP() << "there is no Xvfb";
  }

  // In the child: what the X libraries leave behind must not reach other tests.
  void OpenWindow() {
    setenv("DISPLAY", display_.Name().c_str(), 1);
    Window::Open({.title = "test"});
    list.Clear();
    list.Fill({{0, 0}, {1280, 720}}, kRed);
    Window::Draw(list);
  }

  // Looks for an event for up to ten seconds of real time and keeps drawing meanwhile. Events of
  // other kinds taken on the way are lost.
  bool Comes(InputEvent::Kind kind) {
    for (const double end = Time::Real() + 10; Time::Real() < end;) {
      for (const InputEvent& event : Window::TakeEvents()) {
        if (event.kind == kind) return true;
      }
      Window::Draw(list);
      Window::WaitForEvents(0.05f);
    }
    return false;
  }

  VirtualDisplay display_;
};

TEST_F(DisplayTest, ShowsFramesAndFollowsItsSize) {
  TempFolder folder;
  const auto run = [&] {
    OpenWindow();
    Window::SavePicture(folder / "frame.png");
    Window::Resize(1000, 1000);
    // The window keeps the shape of 1280 to 720: a width of 1000 gives 562.5, rounded up to 563.
    const bool isResized =
        Comes(InputEvent::Kind::Resized) && Window::ScreenSize() == Vec2{1000, 563};
    Window::Close();
    _exit(isResized ? 0 : 1);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
  // The picture was written by the child and is found through the shared folder.
  EXPECT_TRUE(Files::Exists(folder / "frame.png"));
}

TEST_F(DisplayTest, ALostDisplayAsksToCloseAndDoesNotEndTheProgram) {
  const auto run = [&] {
    OpenWindow();
    // Takes away the events of the opening, so that only a Close after the loss counts.
    Window::TakeEvents();
    display_.End();
    const bool isAsked = Comes(InputEvent::Kind::Close);
    Window::Close();
    _exit(isAsked ? 0 : 1);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(0), "The display is lost");
}

}  // namespace engine
