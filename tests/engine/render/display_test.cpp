// The window on a real display, which a virtual X server stands in for.
#include <signal.h>
#include <unistd.h>

#include <cstdio>

#include "engine/core/time.h"
#include "tests/engine/render/painting_test.h"
#include "tests/support/temp_folder.h"

namespace engine {

class DisplayTest : public PaintingTest {
 protected:
  void SetUp() override {
    out_ = popen(
        "command -v Xvfb >/dev/null || exit; Xvfb -displayfd 1 -screen 0 1600x1000x24 2>/dev/null "
        "& echo $!; wait",
        "r");
    if (fscanf(out_, "%d %d", &server_, &number_) != 2) GTEST_SKIP() << "there is no Xvfb";
  }
  void TearDown() override {
    if (server_ > 0) kill(server_, SIGTERM);
    pclose(out_);
  }

  // In the child: what the X libraries leave behind must not reach other tests.
  void OpenWindow() {
    setenv("DISPLAY", (":" + std::to_string(number_)).c_str(), 1);
    Window::Open({.title = "test"});
    list.Clear();
    list.Fill({{0, 0}, {1280, 720}}, kRed);
    Window::Draw(list);
  }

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

  pid_t server_ = 0;

 private:
  FILE* out_ = nullptr;
  int number_ = 0;
};

TEST_F(DisplayTest, ShowsFramesAndFollowsItsSize) {
  TempFolder folder;
  const auto run = [&] {
    OpenWindow();
    Window::SavePicture(folder / "frame.png");
    Window::Resize(1000, 1000);
    const bool isResized =
        Comes(InputEvent::Kind::Resized) && Window::ScreenSize() == Vec2{1000, 563};
    Window::Close();
    _exit(isResized ? 0 : 1);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
  EXPECT_TRUE(Files::Exists(folder / "frame.png"));
}

TEST_F(DisplayTest, ALostDisplayAsksToCloseAndDoesNotEndTheProgram) {
  const auto run = [&] {
    OpenWindow();
    Window::TakeEvents();
    kill(server_, SIGTERM);
    const bool isAsked = Comes(InputEvent::Kind::Close);
    Window::Close();
    _exit(isAsked ? 0 : 1);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(0), "The display is lost");
}

}  // namespace engine
