#include "engine/platform/files.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

TEST_F(UiTest, DrawsAPageOfAllControls) {
  Window::Open({.offscreen = true});
  Make(Files::ReadText(SOURCE_DIR "/tests/engine/ui/controls.xml"));
  MainLoop::RunFrames(2);
  Window::SavePicture(BINARY_DIR "/controls.png");
  EXPECT_EQ(faults, std::vector<std::string>());
  Window::Close();
}

}  // namespace
}  // namespace engine
