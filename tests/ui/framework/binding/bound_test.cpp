/*
 * Checks that assigning to a Bound field tells the listeners of its view model and updates the
 * text bound to it, and that such a field can also be set by its name.
 */
#include "ui/framework/binding/bound.h"

#include "engine/ui/label.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/controls/text_ctrl.h"

namespace {
class VMHall : public ViewModelBase {
 public:
  Bound<std::string> Title{*this, "Title"};
  Bound<int> Tab{*this, "Tab", 1};
};
const auto type =
    engine::Register<VMHall, ViewModelBase>("VMHall").Fields<&VMHall::Title, &VMHall::Tab>();

class BoundTest : public WindowTest {};
TEST_F(BoundTest, ShowsEachChangeOnce) {
  AddWindow("UIHall", "script=\"UIWindow VMHall\"", "<Text name='t' text='{Title}'/>");
  UIWindow* window = ui->Show("UIHall");
  VMHall* vm = window->Owner()->Get<VMHall>();
  int told = 0;
  vm->ON_PC(EventCallback([&told](const Args&) { ++told; }));
  vm->Title = "Cloudrest Hall";
  // The same text again is no change, so told stays at 1.
  vm->Title = "Cloudrest Hall";
  Frames(1);
  EXPECT_EQ(told, 1);
  EXPECT_EQ(window->Get<engine::Label>("t")->Text(), "Cloudrest Hall");
  // The text "3" is converted to the field's own type, int.
  vm->Set("Tab", "3", true);
  EXPECT_EQ(vm->Tab(), 3);
}
}  // namespace
