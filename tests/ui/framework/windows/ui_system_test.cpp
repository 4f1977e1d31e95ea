/*
 * Checks the life of windows in the window system: showing, reuse, hiding, closing, their order
 * within and across layers, and loading over frames. TellingWindow writes its steps with the
 * parameter it sees at that moment into story, which makes the order of calls visible; the fixture
 * clears story and registers three plain windows. A hidden window is normally kept and shown
 * again, while a closed one goes a little later, so several tests run frames between an action and
 * its check.
 */
#include "ui/framework/windows/ui_system.h"

#include "engine/core/register.h"
#include "engine/platform/files.h"
#include "tests/ui/framework/windows/test_windows.h"

namespace {

std::vector<std::string> story;

class TellingWindow : public UIWindow {
 public:
  void OnShowBefore() override { Tell("before"); }
  void OnShow() override { Tell("show"); }
  void OnHide() override { Tell("hide"); }
  void OnRemove() override { Tell("remove"); }
  // The base does its own part first; the entry is added once that has returned.
  void Active() override {
    UIWindow::Active();
    Tell("active");
  }

 private:
  void Tell(const std::string& what) { story.push_back(what + " " + ParamString()); }
};
const auto tellingType = engine::Register<TellingWindow, UIWindow>("TellingWindow");

std::vector<std::string> Names(const std::vector<UIWindow*>& windows) {
  std::vector<std::string> names;
  for (const UIWindow* window : windows) names.push_back(window->Name());
  return names;
}
using Texts = std::vector<std::string>;

class UISystemTest : public WindowTest {
 protected:
  UISystemTest() {
    story.clear();
    for (const char* name : {"UIA", "UIB", "UIC"}) AddWindow(name);
  }
  float Alpha(UIWindow* window) {
    const engine::CanvasGroup* group = window->Owner()->Get<engine::CanvasGroup>();
    // A window without a group has not been faded, so it counts as fully visible.
    return group ? group->Alpha() : 1;
  }
};

TEST_F(UISystemTest, AWindowIsReusedAndSeesItsLatestParameter) {
  AddWindow("UITell", "script=\"TellingWindow\"");
  UIWindow* window = ui->Show("UITell", 1);
  EXPECT_EQ(ui->Show("UITell", "two"), window);
  window->Hide();
  EXPECT_FALSE(window->Owner()->IsActive());
  EXPECT_EQ(ui->Show("UITell"), window);
  // Active comes once, at the first Show. Showing an open window again repeats before and show
  // without a hide, and a Show without a parameter clears the last one.
  EXPECT_EQ(story, (Texts{"before 1", "active 1", "show 1", "before two", "show two", "hide two",
                          "before ", "show "}));
}

TEST_F(UISystemTest, WhoeverNeverHeardOfAShowHearsOfNoHide) {
  class ShyWindow : public UIWindow {
    // Hides itself in the middle of being shown, before others have been told of it.
    void OnShow() override { Hide(); }
  };
  [[maybe_unused]] static const auto type = engine::Register<ShyWindow, UIWindow>("ShyWindow");
  AddWindow("UIShy", "script=\"ShyWindow\"");
  for (const auto event : {UIWindow::EVENT_SHOW, UIWindow::EVENT_HIDE}) {
    ui->OnEvent(event, EventCallback([event](const Args&) { story.emplace_back(event); }));
  }
  UIWindow* window = ui->Show("UIShy");
  EXPECT_FALSE(window->Owner()->IsActive());
  ui->Show("UIA")->Hide();
  EXPECT_EQ(story, (Texts{"show", "hide"})) << "those of the other window";
}

TEST_F(UISystemTest, AWindowMovesToTheLayerInWhichItIsShown) {
  UIWindow* window = ui->Show("UIA");
  engine::SceneObject* front = ui->GetContainer(UILayer::Front1)->Owner();
  // The open window is moved to the new parent; no second one is made.
  EXPECT_EQ(ui->Show("UIA", front, "", {}), window);
  EXPECT_EQ(window->Owner()->Parent(), front);
}

TEST_F(UISystemTest, AllButOneOfALayerCanBeHidden) {
  for (const char* name : {"UIA", "UIB", "UIC"}) ui->Show(name);
  ui->HideLevel("UIB", UILayer::Default);
  EXPECT_EQ(Names(ui->ShowingWindows()), Texts{"UIB"});
}

// An ordinary control inside the window, not its script, so the notice has to travel down to the
// controls.
class FrontCtrl : public BaseCtrl {
 public:
  void OnMoveFront() override { story.push_back(Window()->Name()); }
};
const auto frontType = engine::Register<FrontCtrl, BaseCtrl>("FrontCtrl");

TEST_F(UISystemTest, AWindowHearsWhenNothingLiesOverItAnyMore) {
  AddWindow("UIPage", "", "<Group script='FrontCtrl'/>");
  ui->Show("UIPage");
  ui->Show("UIA");
  // Opening the windows may leave entries too; the notice caused by hiding is the one wanted.
  story.clear();
  ui->Hide("UIA");
  EXPECT_EQ(story, Texts{"UIPage"});
}

TEST_F(UISystemTest, AMissingPartIsNamed) {
  try {
    ui->Show("UIA")->Get<engine::Canvas>("bell");
    FAIL();
  } catch (const std::logic_error& fault) {
    EXPECT_NE(std::string(fault.what()).find("UIA has no Canvas named bell"), std::string::npos)
        << fault.what();
  }
}

TEST_F(UISystemTest, WindowsAreOrderedByLayerAndPlace) {
  UIWindow* a = ui->Show("UIA");
  UIWindow* b = ui->Show("UIB");
  UIWindow* front = ui->Show("UIC", ui->GetContainer(UILayer::Front1)->Owner(), "", {});
  EXPECT_EQ(ui->TopWindow(), b) << "of the pages";
  // A name of its own makes this a second window from the same template instead of moving the
  // first.
  UIWindow* inner = ui->Show("UIC", b->Owner(), "inside", {});
  // Windows of a layer are ten apart and Front1 starts from 1000, so its first window gets 1010. A
  // window inside another goes in steps of two from its holder: 20 + 4 = 24.
  EXPECT_EQ(a->SortingOrder(), 10);
  EXPECT_EQ(b->SortingOrder(), 20);
  EXPECT_EQ(front->SortingOrder(), 1010);
  EXPECT_EQ(inner->SortingOrder(), 20 + 2 * 2);  // second among the windows of UIB's canvas
  EXPECT_EQ(ui->GetContainer(UILayer::Front1)->Owner()->Name(), "UIContainer1");
  EXPECT_EQ(ui->TopWindow(), b);

  ui->Show("UIA");  // comes to the front, but keeps its place in the list
  EXPECT_EQ(a->SortingOrder(), 20);
  EXPECT_EQ(Names(ui->ShowingWindows()), (Texts{"UIA", "UIB", "UIC", "inside"}));
}

TEST_F(UISystemTest, ATopWindowCoversItsLayerUntilItGoes) {
  AddWindow("UITop", "isTopWindow=\"true\"");
  AddWindow("UITop2", "isTopWindow=\"true\"");
  UIWindow* below = ui->Show("UIA");
  UIWindow* other = ui->Show("UIC", ui->GetContainer(UILayer::Front1)->Owner(), "", {});
  UIWindow* top = ui->Show("UITop");
  UIWindow* beside = ui->Show("UIB");
  UIWindow* second = ui->Show("UITop2");
  // The order is below, top, beside, second. The last covers everything under it in its layer, and
  // the window in Front1 isn't touched.
  EXPECT_EQ(Alpha(below), 0);
  EXPECT_EQ(Alpha(beside), 0);
  EXPECT_EQ(Alpha(other), 1);

  second->Close();  // without the steps of hiding
  Frames(1);
  // With second gone, top covers again only what was opened before it; beside came later and is
  // seen.
  EXPECT_EQ(Alpha(beside), 1);
  EXPECT_EQ(Alpha(top), 1);
  EXPECT_EQ(Alpha(below), 0);
  top->Hide();
  EXPECT_EQ(Alpha(below), 1);
}

TEST_F(UISystemTest, ATopWindowDoesNotCoverWhatItHolds) {
  AddWindow("UITop", "isTopWindow=\"true\"");
  UIWindow* top = ui->Show("UITop");
  UIWindow* page = ui->Show("UIA", top->Owner(), "", {});
  // Showing it again works out the covering anew, and the page it holds must not count as lying
  // below it.
  ui->Show("UITop", "another");
  EXPECT_EQ(Alpha(page), 1);
  EXPECT_EQ(Alpha(top), 1);
}

TEST_F(UISystemTest, AWindowShownAgainWhileItClosesStays) {
  AddWindow("UIPop",
            "script=\"TellingWindow Animator\" closeEffect=\"close\" closeWhenHide=\"true\"");
  Weak<UIWindow> window = ui->Show("UIPop", 1);
  window->Hide();
  Frames(1);
  EXPECT_TRUE(window->Owner()->IsActive());  // still on its way out
  // This has to call off the closing that is under way; otherwise closeWhenHide would destroy the
  // window when the effect ends.
  ui->Show("UIPop", 2);
  Frames(60);
  ASSERT_TRUE(window);
  EXPECT_TRUE(window->IsShowing());
  EXPECT_TRUE(window->Owner()->IsActive());
  // The effect was broken off on its way, and its scale and fading must not remain.
  EXPECT_EQ(window->Owner()->LocalScale().x, 1);
  EXPECT_EQ(Alpha(window.get()), 1);

  window->Hide();
  Frames(60);
  EXPECT_FALSE(window);
  EXPECT_EQ(std::count(story.begin(), story.end(), "hide 2"), 1);
  EXPECT_EQ(ui->GetWindow("UIPop"), nullptr);
}

TEST_F(UISystemTest, AClosedWindowDoesNotTakeItsSuccessorOffTheList) {
  UIWindow* old = ui->Show("UIA");
  old->Close();
  // The closed window isn't gone until a later frame, so for a moment two have the same name. When
  // the old one leaves, it may take only itself off the list.
  UIWindow* fresh = ui->Show("UIA");
  EXPECT_NE(fresh, old);
  Frames(2);
  EXPECT_EQ(ui->GetWindow("UIA"), fresh);
  EXPECT_TRUE(fresh->IsShowing());
}

TEST_F(UISystemTest, WindowsLoadedOverFramesGetTheirOwnParameters) {
  // Both requests are under way at the same time, so the parameter has to stay with its own
  // request.
  ui->ShowAsync("UIA", "a");
  ui->ShowAsync("UIB", "b");
  Frames(5);
  ASSERT_TRUE(ui->IsShowing("UIA") && ui->IsShowing("UIB"));
  EXPECT_EQ(ui->GetWindow("UIA")->ParamString(), "a");
  EXPECT_EQ(ui->GetWindow("UIB")->ParamString(), "b");
}

TEST_F(UISystemTest, ButtonsOpenWindowsByText) {
  struct Case {
    const char* command;
    bool staysOpen;
    const char* parameter;
  };
  // The text is split at semicolons: the name, then whether the opener closes, where 0 keeps it
  // open and a missing field closes it. What follows the third field is the parameter, with its
  // own semicolons kept: \"1001;2\".
  for (const Case& one : {Case{"UIB", false, ""}, Case{"UIB;0", true, ""},
                          Case{"UIB;1;1", false, ""}, Case{"UIB;0;0;1001;2", true, "1001;2"}}) {
    UIWindow* from = ui->Show("UIA");
    from->ShowUI(one.command);
    Frames(3);
    EXPECT_EQ(from->IsShowing(), one.staysOpen) << one.command;
    ASSERT_TRUE(ui->IsShowing("UIB")) << one.command;
    EXPECT_EQ(ui->GetWindow("UIB")->ParamString(), one.parameter) << one.command;
    ui->HideAll();
  }
}

TEST_F(UISystemTest, AWindowWithACanvasOfItsOwnBelongsToNoLayer) {
  AddWindow("UIOwn", "script=\"UIWindow Canvas\"");
  // It hangs beside the layers instead of inside the container for pages.
  EXPECT_EQ(ui->Show("UIOwn")->Owner()->Parent(), layer->Parent());
  EXPECT_EQ(ui->Show("UIA")->Owner()->Parent(), ui->GetContainer(UILayer::Default)->Owner());
}

TEST_F(UISystemTest, AWindowThatStandsInTheSceneServesAsATemplate) {
  const Ref<engine::Template> layer = engine::Template::Read(
      R"(<Object name="back" script="Canvas UIContainer">
           <Group name="UIPlaced" script="UIWindow" windowParam="own"><Text name="text" text="here"/></Group>
         </Object>)",
      "scene");
  // The level is static and concerns containers made while it is set, so it goes back to 0 right
  // after Make.
  UIContainer::currentContainerLevel = 3;
  layer->Make();
  UIContainer::currentContainerLevel = 0;
  Frames(1);
  UIWindow* placed = ui->GetWindow("UIPlaced", true);
  ASSERT_NE(placed, nullptr);
  EXPECT_EQ(placed->ParamString(), "own");
  UIWindow* second = ui->Show("UIPlaced", nullptr, "second", {});
  ASSERT_TRUE(second && second != placed);
  EXPECT_EQ(second->Name(), "second");
  EXPECT_EQ(second->ParamString(), "");  // it was shown with none
  // The copy has the content of the placed window, though not its windowParam.
  EXPECT_NE(second->Owner()->FindChild("text"), nullptr);
  EXPECT_EQ(ui->GetWindow("UIPlaced"), placed);
}

TEST_F(UISystemTest, WhatCannotBeShownIsLogged) {
  ui->AddTemplate("UIBare", engine::Template::Read("<Object name=\"UIBare\"/>", "UIBare"));
  // Both failures return null and leave a line in the log instead of throwing.
  EXPECT_EQ(ui->Show("UIBare"), nullptr);
  EXPECT_EQ(ui->Show("UINowhere"), nullptr);
  EXPECT_EQ(faults.front(), "window object [ UIBare ] need UIWindow component.");
  EXPECT_EQ(faults.back(), "ui prefab of [ UINowhere ] not found.");
}

TEST_F(UISystemTest, ALayerIsThereAlsoWithoutItsTemplate) {
  // Points to a folder that doesn't exist, so the layer's template can't be read and the container
  // has to be made without it.
  engine::Files::SetFolders({.shipped = "/nowhere/"});
  UIContainer* layer = ui->GetContainer(UILayer::Back3);
  ASSERT_NE(layer, nullptr);
  EXPECT_EQ(layer->Level(), -3);
}

}  // namespace
