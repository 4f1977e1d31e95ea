#include "engine/ui/virtual_input.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

class VirtualInputTest : public ToolkitTest {
 protected:
  VirtualInputTest() { VirtualInput::Reset(); }
};

TEST_F(VirtualInputTest, APressIsSeenInExactlyOneFrame) {
  std::string seen;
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

TEST_F(VirtualInputTest, AxesComeFromPadsAndKeys) {
  VirtualInput::SetAxis("Horizontal", 0.5f);  // not registered yet
  EXPECT_EQ(VirtualInput::Axis("Horizontal"), 0);
  VirtualInput::RegisterAxis("Horizontal");
  VirtualInput::SetAxis("Horizontal", 0.5f);
  EXPECT_EQ(VirtualInput::Axis("Horizontal"), 0.5f);
  Give({.kind = InputEvent::Kind::KeyDown, .key = Key::Right});
  EXPECT_EQ(VirtualInput::Axis("Horizontal"), 1);
  VirtualInput::UnregisterAxis("Horizontal");
  Give({.kind = InputEvent::Kind::KeyUp, .key = Key::Right});
  EXPECT_EQ(VirtualInput::Axis("Horizontal"), 0);
}

TEST_F(VirtualInputTest, EscapeIsTheBackKeyOnceAPress) {
  Give({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
  EXPECT_TRUE(Input::BackWentDown());
  Give({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape, .repeated = true});
  EXPECT_FALSE(Input::BackWentDown());
}

}  // namespace
}  // namespace engine
