/*
 * Checks how a bar of tabs chooses, reports and switches pages, and how tabs can open whole
 * windows instead. TabTest opens a bar with three pages and reads back which of them are active;
 * TabWindow writes the reports that reach the window into story, which Open clears. A bar whose
 * template names a listener for onSelectChanged leaves the pages to the window, so the tests use
 * both kinds. WindowTabTest runs TabUICtrl, whose tabs show other windows inside the outer one,
 * some of them loading over several frames.
 */
#include "ui/framework/lists/tab_ctrl.h"

#include "engine/core/register.h"
#include "engine/ui/toggle.h"
#include "tests/ui/framework/windows/test_windows.h"

namespace {

using Story = std::vector<std::string>;
Story story;

class TabWindow : public UIWindow {
 public:
  void OnTab(int index) {
    // The index alone doesn't tell whether the tab went on or off; the static currentValue has to
    // be read during the call.
    story.push_back((TabCtrl::currentValue ? "on " : "off ") + std::to_string(index));
  }
};
const auto windowType =
    engine::Register<TabWindow, UIWindow>("TabWindow").Methods<&TabWindow::OnTab>();

class TabTest : public WindowTest {
 protected:
  TabCtrl& Open(const std::string& attributes, const std::string& tabs) {
    story.clear();
    AddWindow("UITabs", "script='TabWindow' closeWhenHide='true'",
              "<Tabs name='bar' anchor='top' pages='p0 p1 p2' " + attributes + ">" + tabs +
                  "</Tabs> <Group name='p0' active='false'/> <Group name='p1' active='false'/>"
                  "<Group name='p2' active='false'/>");
    window = ui->Show("UITabs");
    Frames(1);
    return *window->Get<TabCtrl>("bar");
  }
  // Joins the names of the active pages, so two pages shown at once would give \"p0p2\" and fail a
  // comparison with one name.
  std::string Pages() const {
    std::string shown;
    for (const char* name : {"p0", "p1", "p2"}) {
      if (window->Owner()->FindChild(name)->IsActive()) shown += name;
    }
    return shown;
  }
  static constexpr const char* kTabs = "<Tab text='a'/> <Tab text='b'/> <Tab text='c'/>";

  Weak<UIWindow> window;
};

TEST_F(TabTest, StartsWithTheFirstTabThatIsOn) {
  const TabCtrl& bar =
      Open("", "<Tab text='a'/> <Tab text='b' on='true'/> <Tab text='c' on='true'/>");
  EXPECT_EQ(bar.CurSel(), 1);
  // Two tabs are marked as on, but a bar without isMultiCheck keeps one, so the later is switched
  // off.
  EXPECT_FALSE(bar.IsOn(2));
  EXPECT_EQ(Pages(), "p1");
}

TEST_F(TabTest, ATapChangesThePage) {
  TabCtrl& bar = Open("", kTabs);
  EXPECT_EQ(Pages(), "p0");
  Press(bar.GetToggle(2)->Owner()->GetRect()->WorldArea().Center());
  Release(bar.GetToggle(2)->Owner()->GetRect()->WorldArea().Center());
  EXPECT_EQ(Pages(), "p2");
  EXPECT_EQ(bar.Value(), 2);
  // -1 selects no tab and hides the page that was shown.
  bar.SetCurSel(-1);
  EXPECT_EQ(Pages(), "");
  bar.SetValue(1);
  EXPECT_EQ(Pages(), "p1");
}

TEST_F(TabTest, ListenersOfCodeHearOfIt) {
  for (const char* attributes : {"", "onSelectChanged='OnTab'"}) {
    TabCtrl& bar = Open(attributes, kTabs);
    std::string heard;
    bar.onSelectChanged.Add(
        EventCallback([&](const Args& args) { heard += engine::ToText(args.at(0)) + Pages(); }));
    bar.SetCurSel(2);
    // An empty attribute string begins with the terminating zero and so counts as false. Without a
    // listener in the template the page is switched before the callback runs, hence \"2p2\"; with
    // one the bar switches no page.
    EXPECT_EQ(heard, *attributes ? "2" : "2p2") << "the page shows already";
    ui->Hide("UITabs");
  }
}

TEST_F(TabTest, BesideAHiddenTabTheOthersKeepTheirPages) {
  TabCtrl& bar = Open("", kTabs);
  engine::SceneObject* second = bar.GetToggle(1)->Owner();
  bar.GetToggle(0)->Owner()->SetActive(false);
  // The press below aims at the tab's place, which may change once its neighbour is gone.
  Frames(2);
  Press(second->GetRect()->WorldArea().Center());
  Release(second->GetRect()->WorldArea().Center());
  EXPECT_EQ(Pages(), "p1");
}

TEST_F(TabTest, ATabThatComesOrGoesLeavesTheSelectionAlone) {
  TabCtrl& bar = Open("onSelectChanged='OnTab'", kTabs);
  bar.SetCurSel(2);
  engine::SceneObject* first = bar.GetToggle(0)->Owner();
  first->SetActive(false);
  Frames(1);
  first->SetActive(true);
  Frames(1);
  EXPECT_EQ(bar.GetToggle(2)->Owner()->Name(), "2");
  story.clear();
  bar.SetCurSel(0);
  // One entry for one change: the tab that loses the selection isn't reported, unlike with
  // isMultiCheck.
  EXPECT_EQ(story, Story{"on 0"});  // and not by its number of before
  EXPECT_EQ(Pages(), "");           // the window's part now
}

TEST_F(TabTest, AnyNumberOfTicksCanBeSet) {
  TabCtrl& bar = Open("isMultiCheck='true' onSelectChanged='OnTab'", kTabs);
  // With isMultiCheck nothing is chosen at the start, so there is nothing to report either.
  EXPECT_EQ(story, Story());
  bar.GetToggle(0)->SetIsOn(true);
  bar.GetToggle(2)->SetIsOn(true);
  bar.GetToggle(0)->SetIsOn(false);
  EXPECT_EQ(story, (Story{"on 0", "on 2", "off 0"}));
  EXPECT_EQ(bar.ActiveToggles(), std::vector{bar.GetToggle(2)});
}

class WindowTabTest : public WindowTest {
 protected:
  WindowTabTest() {
    AddWindow("UIFirst");
    AddWindow("UISecond");
    AddWindow("UIOuter", "", "<Group name='tabs' script='TabUICtrl' uiNames='UIFirst UISecond'/>");
    window = ui->Show("UIOuter", "parameter");
    Frames(2);
  }
  Weak<UIWindow> window;
};

TEST_F(WindowTabTest, EachVisitStartsWithTheFirstWindow) {
  TabUICtrl& tabs = *window->Get<TabUICtrl>("tabs");
  ASSERT_TRUE(ui->IsShowing("UIFirst"));
  // The inner window gets the outer one's parameter and hangs below the outer window itself, not
  // below the tabs object.
  EXPECT_EQ(ui->GetWindow("UIFirst")->ParamString(), "parameter");
  EXPECT_EQ(ui->GetWindow("UIFirst")->Owner()->Parent(), window->Owner());
  tabs.CmdTab(1);
  Frames(2);
  EXPECT_FALSE(ui->IsShowing("UIFirst"));
  EXPECT_TRUE(ui->IsShowing("UISecond"));
  tabs.Owner()->SetActive(false);
  // Switching the tabs off hides their window at once, without a frame in between.
  EXPECT_FALSE(ui->IsShowing("UISecond"));
  tabs.Owner()->SetActive(true);
  Frames(2);
  EXPECT_TRUE(ui->IsShowing("UIFirst"));
}

TEST_F(WindowTabTest, AWindowThatLoadsTooLongDoesNotPopUpLater) {
  TabUICtrl& tabs = *window->Get<TabUICtrl>("tabs");
  tabs.uiNames = {"UIFirst", "UILoading", "UISecond"};
  tabs.CmdTab(1);
  // The test means something only while this template is still loading, so that the next choice
  // overtakes it.
  ASSERT_FALSE(ui->GetTemplate("UILoading", false));  // takes its time
  tabs.CmdTab(2);
  Frames(20);
  EXPECT_FALSE(ui->IsShowing("UILoading"));
  EXPECT_TRUE(ui->IsShowing("UISecond"));
  tabs.CmdTab(1);
  // The second way to lose interest: the tabs themselves go right after the choice.
  tabs.Owner()->SetActive(false);
  Frames(20);
  EXPECT_FALSE(ui->IsShowing("UILoading"));
  EXPECT_EQ(faults, std::vector<std::string>());
}

}  // namespace
