/*
 * Checks how values and clicks travel between controls and the objects they are bound to, from
 * window templates with braces in their attributes down to direct SetBind calls. Sign plays the
 * control and VMGate the view model; both are registered at namespace scope, so templates can name
 * them as soon as a test runs. Window tests go through AddWindow and Show, while others build bare
 * scene objects and read the outcome back through Sign::Text. Reported faults gather in the
 * fixture's faults, which several tests compare word for word. The list test at the end needs no
 * window.
 */
#include "engine/core/register.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/panel.h"
#include "engine/ui/toggle.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/binding/data_context.h"
#include "ui/framework/binding/describe.h"
#include "ui/framework/binding/observable_list.h"
#include "ui/framework/binding/view_model_base.h"

namespace {

// A control with a text and a click.
class Sign : public BaseCtrl {
 public:
  // Counts calls of SetText, even those that bring the same text again, so a test can tell one
  // delivery from several that end alike.
  int writes = 0;
  std::string Text() const { return engine::ToText(GetProperty(*TextProperty)); }
  void SetText(const std::string& text) {
    ++writes;
    SetProperty(*TextProperty, text);
  }
  static const Ref<DependencyProperty> TextProperty;
  static const Ref<DependencyProperty> ClickProperty;
};
// Statics of one translation unit are initialised in the order of their definitions, so both
// descriptors exist by the time signType registers them.
const Ref<DependencyProperty> Sign::TextProperty = Describe<std::string>("Text");
const Ref<DependencyProperty> Sign::ClickProperty = Describe<void>("Click");
const auto signType = engine::Register<Sign, BaseCtrl>("Sign")
                          .Property<&Sign::Text, &Sign::SetText>()
                          .Static("TextProperty", &Sign::TextProperty)
                          .Static("ClickProperty", &Sign::ClickProperty);

class VMGate : public ViewModelBase {
 public:
  int rings = 0;
  std::string Title() const { return title_; }
  void SetTitle(const std::string& title) {
    title_ = title;
    // The text is stored before the change is announced, so whoever reads Title in answer already
    // gets the new one.
    PC("Title");
  }
  void CmdRing() { ++rings; }
  // Going through SetTitle announces the change, which lets a bound sign follow: Show("UIGate", 7)
  // ends in "shown with 7".
  void OnViewShow(const Value& param) override { SetTitle("shown with " + engine::ToText(param)); }

 private:
  std::string title_ = "closed";
};
const auto gateType = engine::Register<VMGate, ViewModelBase>("VMGate")
                          .Property<&VMGate::Title, &VMGate::SetTitle>()
                          .Methods<&VMGate::CmdRing>();

class BindingTest : public WindowTest {};

TEST_F(BindingTest, AWindowShowsItsViewModelWhicheverScriptComesFirst) {
  // Both orders must work, as the window script may come up before the view model beside it or
  // after. Each round hides its window and runs a frame before the same name is added again.
  for (const char* scripts : {"UIWindow VMGate", "VMGate UIWindow"}) {
    AddWindow("UIGate", "script=\"" + std::string(scripts) + "\" closeWhenHide=\"true\"",
              "<Group><Sign name=\"title\" text=\"{Title}\" click=\"{CmdRing}\"/></Group>");
    UIWindow* window = ui->Show("UIGate", 7);
    Sign* sign = window->Get<Sign>("title");
    VMGate* model = window->Owner()->Get<VMGate>();
    EXPECT_EQ(sign->Text(), "shown with 7");
    model->SetTitle("open");
    EXPECT_EQ(sign->Text(), "open");
    EXPECT_EQ(model->rings, 0);
    // Announcing Click by hand stands for a press. The check for 0 before it shows that binding a
    // command doesn't already run it.
    sign->PC("Click");
    EXPECT_EQ(model->rings, 1);
    window->Hide();
    Frames(1);
  }
  EXPECT_EQ(faults, std::vector<std::string>());
}

TEST_F(BindingTest, BothSidesFollowEachOtherOnce) {
  Sign* sign = engine::SceneObject::Create("sign")->Add<Sign>();
  const Ref<DataContext> row = ::Make<DataContext>();
  row->Set("name", "Bai Lu");
  // In mode Both the bind itself brings the row's value to the sign at once, and from then on a
  // SetText on the sign is written back to the row.
  sign->SetBind(*Sign::TextProperty, row.get(), "name", BindInfo::Mode::Both);
  EXPECT_EQ(sign->Text(), "Bai Lu");
  sign->SetText("Gu Yan");
  EXPECT_EQ(engine::ToText(row->Get("name")), "Gu Yan");
  sign->writes = 0;
  row->Set("name", "Mo Wuchen");
  EXPECT_EQ(sign->Text(), "Mo Wuchen");
  // Two writes leave room for one echo of the value; two sides that kept answering each other
  // would go past that.
  EXPECT_LE(sign->writes, 2);

  // A property that is already bound takes no second binding: the call returns nullptr, even for
  // another path of the same context.
  EXPECT_EQ(sign->SetBind(*Sign::TextProperty, row.get(), "other", BindInfo::Mode::Both), nullptr);
  // Clearing cuts the link but leaves the last text standing, so "nobody" no longer arrives.
  sign->ClearBind();
  row->Set("name", "nobody");
  EXPECT_EQ(sign->Text(), "Mo Wuchen");
}

TEST_F(BindingTest, AContextThatComesLaterReachesEverythingBelow) {
  engine::SceneObject* top = engine::SceneObject::Create("top");
  Sign* outer = top->Add<Sign>();
  engine::SceneObject* middle = engine::SceneObject::Create("middle", top);
  middle->Add<Sign>();
  Sign* inner = engine::SceneObject::Create("inner", middle)->Add<Sign>();
  // With a null context the binding looks for one on the objects above. None has any yet, so a
  // fault names the full path, but the binding stays and waits for a context to come.
  inner->SetBind(*Sign::TextProperty, nullptr, "name", BindInfo::Mode::ViewModelToView);
  EXPECT_EQ(faults.back(), "SetBind: the data context of [top/middle/inner] not found.");

  const Ref<DataContext> first = ::Make<DataContext>(), second = ::Make<DataContext>();
  first->Set("name", "first");
  second->Set("name", "second");
  // This wakes the waiting binding two levels down, which had found nothing when it was made.
  outer->SetDataContext(first.get());
  EXPECT_EQ(inner->Text(), "first");
  inner->writes = 0;
  outer->SetDataContext(second.get());
  EXPECT_EQ(inner->Text(), "second");
  EXPECT_EQ(inner->writes, 1);  // told once, however deep it lies
  // After the change of context the binding must have let go of the first one, or "stale" would
  // overwrite "second".
  first->Set("name", "stale");
  EXPECT_EQ(inner->Text(), "second");
}

TEST_F(BindingTest, AContextServesTheScriptsBesideItsOwnerToo) {
  engine::SceneObject* row = engine::SceneObject::Create("row");
  Sign* owner = row->Add<Sign>();
  Sign* beside = row->Add<Sign>();
  const Ref<DataContext> first = ::Make<DataContext>(), second = ::Make<DataContext>();
  first->Set("name", "first");
  second->Set("name", "second");
  owner->SetDataContext(first.get());
  // The context belongs to owner, yet a binding without its own finds it through another script on
  // the same object, and it also follows when owner changes to the second.
  beside->SetBind(*Sign::TextProperty, nullptr, "name", BindInfo::Mode::ViewModelToView);
  EXPECT_EQ(beside->Text(), "first");
  owner->SetDataContext(second.get());
  EXPECT_EQ(beside->Text(), "second");
}

// Gives what it shows to an object elsewhere as its context, as a list does with its rows.
class Pointer : public Sign {
 public:
  // Held weakly, so the target may go first; OnPropertyChanged tests it before use. The context is
  // held by a Ref, as only a bare pointer is handed on.
  Weak<BindScript> target;
  Ref<::DataContext> context;
  void OnPropertyChanged(const Args& args) override {
    Sign::OnPropertyChanged(args);
    // Reacts to Text only and runs inside the announcement, so the target gets its context while
    // the one that changed the text may still be spreading.
    if (engine::ToText(args[0]) == "Text" && target) target->SetDataContext(context.get());
  }
};
const auto pointerType = engine::Register<Pointer, Sign>("Pointer");

TEST_F(BindingTest, AContextSetWhileAnotherSpreadsReachesEverythingBelowToo) {
  engine::SceneObject* row = engine::SceneObject::Create("row");
  Sign* name = engine::SceneObject::Create("name", row)->Add<Sign>();
  name->SetBind(*Sign::TextProperty, nullptr, "name", BindInfo::Mode::ViewModelToView);

  engine::SceneObject* top = engine::SceneObject::Create("top");
  Pointer* pointer = engine::SceneObject::Create("pointer", top)->Add<Pointer>();
  pointer->target = row->Add<Sign>();
  pointer->context = ::Make<DataContext>();
  pointer->context->Set("name", "Bai Lu");
  pointer->SetBind(*Sign::TextProperty, nullptr, "title", BindInfo::Mode::ViewModelToView);
  const Ref<DataContext> context = ::Make<DataContext>();
  // Spreading this context from top updates pointer's Text, which sets a second context on row
  // before the first call has returned. The inner spread must still reach name, which lies below
  // row.
  top->Add<Sign>()->SetDataContext(context.get());
  EXPECT_EQ(name->Text(), "Bai Lu");
}

TEST_F(BindingTest, AnyAttributeCanFollowAValue) {
  AddWindow("UIGate", "script=\"UIWindow VMGate\"",
            "<Panel name='panel' title='{Title}'/><Button name='button' text='{Title}'/>"
            "<Image name='image' color='{Title}'/><Tab name='tab' text='{Title}'/>"
            "<Group name='group' visible='{Title}'/>");
  UIWindow* window = ui->Show("UIGate");
  VMGate* model = window->Owner()->Get<VMGate>();
  // One text serves as title, caption and colour: as a colour, #123456 is read in pairs of hex
  // digits as 0x12, 0x34, 0x56, with full alpha.
  model->SetTitle("#123456");
  EXPECT_EQ(window->Get<engine::Panel>("panel")->Title(), "#123456");
  EXPECT_EQ(window->Get<engine::Button>("button")->Caption(), "#123456");
  EXPECT_EQ(window->Get<engine::Toggle>("tab")->Caption(), "#123456");
  EXPECT_EQ(window->Get<engine::Image>("image")->GetColor(),
            (engine::Color{0x12, 0x34, 0x56, 255}));
  model->SetTitle("");
  EXPECT_FALSE(window->Get<BaseCtrl>("group")->Visible());
}

TEST_F(BindingTest, AWordThatNobodyKnowsIsReported) {
  // Each case pairs an element with its one fault. A word with a dash is judged in parts, so
  // topp-left blames topp alone.
  const std::pair<const char*, const char*> cases[] = {
      {"<Sign text='{Title bohth}'/>", "text=\"{Title bohth}\": unknown word bohth"},
      {"<Sign nothing='{Title}'/>", "nothing=\"{Title}\": cannot be bound"},
      {"<Text align='middel'/>", "align=\"middel\": unknown word middel"},
      {"<Text anchor='topp-left'/>", "anchor=\"topp-left\": unknown word topp"},
      {"<Text anchor='top' size='12 4o'/>", "anchor=\"top\": no number: 4o"},
  };
  for (const auto& [element, fault] : cases) {
    faults.clear();
    // The line break puts the element on the second line of the template, hence "test:2:" in the
    // expected fault.
    Make("<Group>\n" + std::string(element) + "</Group>");
    EXPECT_EQ(faults, std::vector<std::string>{"test:2: " + std::string(fault)});
  }
}

TEST_F(BindingTest, AWrongPathNamesTemplateElementAndPath) {
  AddWindow("UIGate", "script=\"UIWindow VMGate\"", "<Sign name=\"title\" text=\"{Titel}\"/>");
  ui->Show("UIGate");
  // An ASSERT, since faults[0] on an empty vector would be undefined behaviour.
  ASSERT_EQ(faults.size(), 1u);
  EXPECT_EQ(faults[0], "UIGate:1 <Sign text> is bound to \"Titel\", which VMGate does not have");
}

TEST(ObservableList, TellsOfEachChangeAfterwards) {
  ObservableList<int> list({1, 2});
  std::vector<std::string> heard;
  const auto hear = [&](const std::string& what) {
    // Count is read when the callback runs, not when it is made, so the number in each entry shows
    // whether the list had already changed. The text is captured by value because the parameter is
    // gone by then.
    return EventCallback([&heard, &list, what](const Args& args) {
      heard.push_back(what + (args.empty() ? "" : " " + engine::ToText(args[0])) + " of " +
                      std::to_string(list.Count()));
    });
  };
  list.OnItemAdded(hear("added"));
  list.OnItemRemoved(hear("removed"));
  list.OnCleared(hear("cleared"));
  // A range is told item by item, with the list growing in between: 3 of 3, then 4 of 4.
  list.AddRange({3, 4});
  list.Remove(1);
  // 9 isn't in the list, so this removal is told to nobody.
  list.Remove(9);
  list.Clear();
  EXPECT_EQ(heard, (std::vector<std::string>{"added 3 of 3", "added 4 of 4", "removed 1 of 3",
                                             "cleared of 0"}));
  EXPECT_TRUE(list.Items().empty());
}

}  // namespace
