/*
 * Draws a window with two long lists to a picture meant to be looked at, and itself checks only
 * that no faults were reported. The window opens offscreen before anything is shown and closes
 * after the picture is saved.
 */
#include "engine/core/register.h"
#include "engine/platform/files.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"

namespace {

class PageRow : public ListCtrlItem {
 public:
  void OnInit() override {
    // Chinese and Latin names take turns, so the picture shows both scripts.
    GetChild<TextCtrl>("name")->SetTextRaw(Index() % 2 ? "Shen Mulan" : "沈木兰");
    GetChild<TextCtrl>("count")->SetTextRaw(engine::ToText(data));
    // Rows are used again, so the mark is also switched off, not just on.
    Owner()->FindChild("sel")->SetActive(Index() == 2);
  }
};
const auto rowType = engine::Register<PageRow, ListCtrlItem>("PageRow");

class LookTest : public WindowTest {};

TEST_F(LookTest, DrawsAPageOfLists) {
  engine::Window::Open({.offscreen = true});
  ui->AddTemplate(
      "UIListPage",
      engine::Template::Read(
          engine::Files::ReadText(SOURCE_DIR "/tests/ui/framework/lists/page.xml"), "page.xml"));
  const UIWindow* window = ui->Show("UIListPage");
  window->Get<ListCtrl>("people")->UpdateData(std::vector<int>(1000, 320));
  // Two hundred zeros, as only the count is given.
  window->Get<ListCtrl>("things")->UpdateData(std::vector<int>(200));
  Frames(2);
  engine::Window::SavePicture(BINARY_DIR "/lists.png");
  EXPECT_EQ(faults, std::vector<std::string>());
  engine::Window::Close();
}

}  // namespace
