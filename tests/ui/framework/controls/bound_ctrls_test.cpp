/*
 * Runs controls in a window bound to VMForm and checks that state passes between the engine's
 * widget, the control script beside it and the model. Open builds the window from a template,
 * fills the model from values, shows the window and runs a frame, so a test has to fill values
 * before calling it. At then finds a widget or script by the name of its element. One test creates
 * its window without Open, because it has to act before the first show.
 */
#include "engine/core/register.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "engine/ui/label.h"
#include "engine/ui/slider.h"
#include "engine/ui/toggle.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/choice_ctrls.h"
#include "ui/framework/controls/simple_ctrls.h"
#include "ui/framework/controls/text_ctrl.h"

namespace {

class VMForm : public ViewModelBase {
 public:
  // Orders hands out a bare pointer to this list; the model's Ref holds it for as long as the
  // model lives.
  Ref<ObservableList<std::string>> orders = ::Make<ObservableList<std::string>>();
  int sent = 0;
  void CmdSend() { ++sent; }
  std::vector<int> picked;
  void CmdPick(int number) { picked.push_back(number); }
  IObservableList* Orders() const { return orders.get(); }
};
const auto formType = engine::Register<VMForm, ViewModelBase>("VMForm")
                          .Methods<&VMForm::CmdSend, &VMForm::CmdPick>()
                          .Properties<&VMForm::Orders>();

// Values without a member of their own, as rows have them.
class BoundCtrlsTest : public WindowTest {
 protected:
  VMForm& Open(const std::string& content) {
    AddWindow("UIForm", "script=\"UIWindow VMForm\"", content);
    UIWindow* window = ui->CreateWindow("UIForm", nullptr, "");
    window->Owner()->SetActive(true);
    VMForm& model = *window->Owner()->Get<VMForm>();
    // The values go in by name before the window is shown, so a template can bind to names for
    // which VMForm declares nothing.
    for (const auto& [name, value] : values) model.Set(name, value);
    ui->Show(*window, {});
    Frames(1);
    return model;
  }
  std::vector<std::pair<std::string, Value>> values;
  template <class T>
  T& At(const char* name) {
    // Looks the element up anew on each call. Name and type must exist in UIForm, as the result is
    // dereferenced at once.
    return *ui->GetWindow("UIForm")->Owner()->FindChild(name, true)->Get<T>();
  }
};

TEST_F(BoundCtrlsTest, TicksAndSlidersCarryTheirStateBothWays) {
  // 0.25 and 0.5 are exact in binary, so the floats can be compared with EXPECT_EQ.
  values = {{"music", true}, {"volume", 0.25f}};
  VMForm& model = Open(R"(<Column anchor="center"><Check name="tick" value="{music}"/>
                          <Slider name="knob" value="{volume}"/></Column>)");
  EXPECT_TRUE(At<engine::Toggle>("tick").IsOn());
  EXPECT_EQ(At<engine::Slider>("knob").Value(), 0.25f);

  At<engine::Toggle>("tick").SetIsOn(false);
  At<engine::Slider>("knob").SetValue(0.5f);
  EXPECT_FALSE(engine::ToBool(model.Get("music")));
  EXPECT_EQ(engine::ToFloat(model.Get("volume")), 0.5f);
  model.Set("music", true);
  EXPECT_TRUE(At<engine::Toggle>("tick").IsOn());
}

TEST_F(BoundCtrlsTest, WhatIsSetBeforeTheFirstShowStays) {
  AddWindow("UIForm", "", R"(<Column anchor="center"><Check name="tick"/><Slider name="knob"/>
      <Input name="field" size="300 44"/><Dropdown name="drop" size="300 44"/>
      <Text name="text" text="red"/></Column>)");
  // The window is only created here, not shown, so the setters below act before the first show and
  // their values have to survive it.
  ui->CreateWindow("UIForm", nullptr, "");
  At<ToggleCtrl>("tick").SetOn(true);
  At<SliderCtrl>("knob").SetAmount(0.25f);
  At<InputFieldCtrl>("field").SetText("Old Oak");
  At<TextCtrl>("text").SetColor({255, 0, 0});
  const auto options = ::Make<ObservableList<std::string>>(std::vector<std::string>{"a", "b"});
  At<DropdownCtrl>("drop").SetItemsSource(options.get());
  // The index comes after the list it points into: 1 is "b", the second of two options.
  At<DropdownCtrl>("drop").SetIndex(1);
  ui->Show("UIForm");
  Frames(1);
  EXPECT_TRUE(At<engine::Toggle>("tick").IsOn() && At<ToggleCtrl>("tick").On());
  EXPECT_EQ(At<engine::Slider>("knob").Value(), 0.25f);
  EXPECT_EQ(At<engine::InputField>("field").Text(), "Old Oak");
  EXPECT_EQ(At<engine::Label>("text").GetColor(), (engine::Color{255, 0, 0}));
  EXPECT_EQ(At<engine::Dropdown>("drop").options.size(), 2u);
  EXPECT_EQ(At<engine::Dropdown>("drop").Value(), 1);
}

TEST_F(BoundCtrlsTest, AnEndedEditReachesTheModelBeforeTheCommand) {
  values = {{"name", "Old Oak"}};
  VMForm& model = Open(R"(<Input name="field" size="300 44" text="{name}" click="{CmdSend}"/>)");
  engine::InputField& field = At<engine::InputField>("field");
  EXPECT_EQ(field.Text(), "Old Oak");
  At<InputFieldCtrl>("field").EmitEvent("Activate");
  field.SetText("云栖堂");
  // Typing alone leaves the model as it was; ending the edit carries the text over.
  EXPECT_EQ(engine::ToText(model.Get("name")), "Old Oak");
  field.DeactivateInputField();
  EXPECT_EQ(engine::ToText(model.Get("name")), "云栖堂");
  // One run of the command for the whole edit, the Activate event included.
  EXPECT_EQ(model.sent, 1);
}

TEST_F(BoundCtrlsTest, ACommandWithAParameterRunsOnceWithIt) {
  VMForm& model =
      Open(R"(<Button name="third" size="200 44" click="{CmdPick}" staticClickParam="3"/>)");
  At<ButtonCtrl>("third").Activate();
  // The attribute's text arrives as the int that CmdPick takes. A single entry shows that the
  // click doesn't run the command a second time.
  EXPECT_EQ(model.picked, std::vector<int>{3});
}

TEST_F(BoundCtrlsTest, ADropdownFollowsItsList) {
  values = {{"order", 0}};
  VMForm& model = Open(R"(<Dropdown name="drop" size="300 44" items="{Orders}" value="{order}"/>)");
  // Puts a blank after each option, the last one too, which is why the expected texts end in one.
  const auto options = [this] {
    std::string texts;
    for (const auto& option : At<engine::Dropdown>("drop").options) texts += option.text + " ";
    return texts;
  };
  // The list is filled after the window is shown, so the options can only come from following its
  // changes.
  model.orders->AddRange({"power", "name", "age"});
  EXPECT_EQ(options(), "power name age ");
  At<engine::Dropdown>("drop").SetValue(2);
  EXPECT_EQ(engine::ToInt(model.Get("order")), 2);
  model.orders->Remove("power");
  EXPECT_EQ(options(), "name age ");

  const auto other = ::Make<ObservableList<std::string>>(std::vector<std::string>{"place"});
  At<DropdownCtrl>("drop").SetItemsSource(other.get());
  // The dropdown has moved to another list, so a change of the old one must leave its options
  // alone.
  model.orders->Add("unheard");
  EXPECT_EQ(options(), "place ");
}

TEST_F(BoundCtrlsTest, AGroupShowsOneOfItsElements) {
  Open(R"(<Group name="group" script="GroupCtrl" elements="a b c">
            <Group name="a" active="false"/><Group name="b"/><Group name="c" active="false"/></Group>)");
  GroupCtrl& group = At<GroupCtrl>("group");
  const auto shown = [&group] {
    std::string names;
    for (const auto& element : group.elements) names += element->IsActive() ? element->Name() : "";
    return names;
  };
  // Nobody has selected anything yet: 1 is worked out from the template, where b is the only
  // element left active.
  EXPECT_EQ(group.Selected(), 1);
  // The order matters: 5 lies past the three elements, and 0 after it must still bring back a.
  for (const auto& [index, names] :
       std::vector<std::pair<int, std::string>>{{2, "c"}, {5, ""}, {0, "a"}}) {
    group.SetSelected(index);
    EXPECT_EQ(shown(), names);
  }
}

TEST_F(BoundCtrlsTest, AMaskLetsThroughWhatIsInItsHole) {
  VMForm& model = Open(R"(<Group name="below" anchor="fill" script="HitArea"/>
      <Group name="hole" anchor="center" size="100 100"/>
      <Group name="mask" anchor="fill" script="HitArea MaskCtrl" raycastTransform="hole" click="{CmdSend}"/>)");
  const engine::Vec2 inside{640, 360}, outside{20, 20};
  // In the hole the hit test passes the mask by and finds below, yet the press still counts as the
  // mask's click. Outside, the mask takes the hit itself and sent stays at 1.
  Press(inside);
  EXPECT_EQ(engine::Canvas::HitTest(inside).front()->Name(), "below");
  Release(inside);
  EXPECT_EQ(model.sent, 1);
  EXPECT_EQ(engine::Canvas::HitTest(outside).front()->Name(), "mask");
  Press(outside);
  Release(outside);
  EXPECT_EQ(model.sent, 1);
}

}  // namespace
