/*
 * Checks the buttons and axes that code can set by name, and the back key. A press set between
 * frames has to show as going down in exactly one frame, whether the frames are run by hand or by
 * the real loop. Axes take their value from code or from the arrow keys.
 */
#include <thread>

#include "engine/core/main_queue.h"
#include "engine/ui/virtual_input.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

class VirtualInputTest : public ToolkitTest {
 protected:
  // VirtualInput is shared by all tests, so what an earlier one left pressed or registered has to
  // go.
  VirtualInputTest() { VirtualInput::Reset(); }
};

TEST_F(VirtualInputTest, APressIsSeenInExactlyOneFrame) {
  std::string seen;
  // Writes one sign per frame, x where the press is seen, so the text shows both how often and
  // when.
  const auto look = [&seen](int frames) {
    for (int i = 0; i < frames; ++i) {
      MainLoop::RunFrame();
      seen += VirtualInput::ButtonWentDown("jump") ? 'x' : '.';
    }
  };
  VirtualInput::SetButtonDown("jump");
  look(3);
  VirtualInput::SetButtonUp("jump");
  VirtualInput::SetButtonDown("jump");  // at once: a new press
  look(3);
  EXPECT_EQ(seen, "x..x..");
  EXPECT_TRUE(VirtualInput::IsButtonDown("jump"));
}

TEST_F(VirtualInputTest, APressIsSeenOnceHoweverLongTheLoopSlept) {
  struct Watcher : Script {
    int seen = 0;
    void OnFrame() override { seen += VirtualInput::ButtonWentDown("jump"); }
  };
  const Watcher* watcher = SceneObject::Create("it")->Add<Watcher>();
  Window::Open({.width = 64, .height = 36, .offscreen = true});
  // The thread doesn't touch the input itself but posts to the main queue. Between press and Quit
  // lie 250 milliseconds, time enough for further frames that must not count the press again.
  std::thread hand([] {
    const auto wait = [] { std::this_thread::sleep_for(std::chrono::milliseconds(250)); };
    wait();
    MainQueue::Post([] { VirtualInput::SetButtonDown("jump"); });
    wait();
    MainQueue::Post([] { MainLoop::Quit(); });
  });
  MainLoop::Run();
  hand.join();
  EXPECT_EQ(watcher->seen, 1);
  Window::Close();
}

TEST_F(VirtualInputTest, AxesComeFromPadsAndKeys) {
  VirtualInput::SetAxis("Horizontal", 0.5f);  // not registered yet
  EXPECT_EQ(VirtualInput::Axis("Horizontal"), 0);
  VirtualInput::RegisterAxis("Horizontal");
  VirtualInput::SetAxis("Horizontal", 0.5f);
  EXPECT_EQ(VirtualInput::Axis("Horizontal"), 0.5f);
  // A held key goes before the value set from code: 1 and not 0.5.
  Give({.kind = InputEvent::Kind::KeyDown, .key = Key::Right});
  EXPECT_EQ(VirtualInput::Axis("Horizontal"), 1);
  VirtualInput::UnregisterAxis("Horizontal");
  Give({.kind = InputEvent::Kind::KeyUp, .key = Key::Right});
  EXPECT_EQ(VirtualInput::Axis("Horizontal"), 0);
}

TEST_F(VirtualInputTest, EscapeIsTheBackKeyOnceAPress) {
  Give({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
  EXPECT_TRUE(Input::BackWentDown());
  // Repeats that come while the key is held are no new press.
  Give({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape, .repeated = true});
  EXPECT_FALSE(Input::BackWentDown());
}

}  // namespace
}  // namespace engine
