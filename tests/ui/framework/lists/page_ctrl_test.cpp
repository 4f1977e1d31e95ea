/*
 * Drives a pager with frames, pointer input and direct calls, then checks the selected page, the
 * resting place of its scroll view and the reports it sends. A test calls Open, which wraps the
 * given content in a window template, shows it and keeps the pager's scroll view in view.
 * GuideWindow is the script of that window: it can choose a page while it opens and collects page
 * reports in reported. That list is shared by the tests, so Open clears it before the window is
 * shown.
 */
#include "ui/framework/lists/page_ctrl.h"

#include "engine/core/register.h"
#include "engine/ui/scroll_view.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/lists/list_ctrl.h"

namespace {

std::vector<int> reported;

// Chooses a page while it opens.
class GuideWindow : public UIWindow {
 public:
  void OnShow() override {
    if (!Param().IsNone()) {
      Get<PageCtrl>("pages")->SetCurPage(static_cast<int>(Param().AsInt()), false);
    }
  }
  void OnPage(int page) { reported.push_back(page); }
};
const auto windowType =
    engine::Register<GuideWindow, UIWindow>("GuideWindow").Methods<&GuideWindow::OnPage>();

class PageTest : public WindowTest {
 protected:
  PageCtrl& Open(const std::string& content, const Value& page = {},
                 const std::string& attributes = "") {
    reported.clear();
    AddWindow("UIGuide", "script='GuideWindow' closeWhenHide='true'",
              "<Pager name='pages' anchor='center' size='600 400' onPage='OnPage' " + attributes +
                  ">" + content + "</Pager>");
    window_ = ui->Show("UIGuide", page);
    PageCtrl& pages = *window_->Get<PageCtrl>("pages");
    view = pages.scrollRect;
    return pages;
  }
  // Until nothing moves any more.
  void Settle(const PageCtrl& pages) {
    // At 30 frames a second this gives up after ten seconds, so a pager that never rests fails the
    // checks that follow instead of hanging the run.
    for (int i = 0; i < 300 && pages.Moving(); ++i) Frames(1);
  }
  static constexpr const char* kThree = "<Row> <Group/> <Group/> <Group/> </Row>";

  Weak<engine::ScrollView> view;

 private:
  Weak<UIWindow> window_;
};

TEST_F(PageTest, AWindowCanOpenAtAPage) {
  const PageCtrl& pages = Open(kThree, 2);
  EXPECT_EQ(pages.TotalPage(), 3);
  EXPECT_EQ(pages.CurSel(), 2);
  // Three pages put page n at n / 2, so page 2 lies at 1. It has to be there before a frame has
  // run, because the page was chosen without scrolling.
  EXPECT_FLOAT_EQ(view->NormalizedPosition().x, 1);
  Frames(2);
  EXPECT_FLOAT_EQ(view->NormalizedPosition().x, 1);
  EXPECT_EQ(reported, std::vector<int>{2});
}

TEST_F(PageTest, ADragEndsAtTheNearestPage) {
  struct Case {
    float releasedAt, sensitivity;
    int page;
  };
  // Two steps lie between three pages: 0.3 * 2 = 0.6 goes to page 1, while the ties 0.5 and 1.5 go
  // to 0 and 2. At 0.2 the nearest page would be 0, but sensitivity 1 turns to page 1. A drag past
  // the start ends at page 0.
  for (const Case& one : {Case{0.3f, 0, 1}, Case{0.25f, 0, 0}, Case{0.2f, 1, 1}, Case{0.75f, 0, 2},
                          Case{-0.1f, 0, 0}}) {
    PageCtrl& pages = Open(kThree, {}, "sensitivity='" + std::to_string(one.sensitivity) + "'");
    Frames(1);
    engine::PointerData data;
    pages.OnBeginDrag(data);
    view->SetNormalizedPosition({one.releasedAt, 0});
    Frames(3);
    EXPECT_FLOAT_EQ(view->NormalizedPosition().x, one.releasedAt);  // the finger holds it
    pages.OnEndDrag(data);
    EXPECT_EQ(pages.CurSel(), one.page) << one.releasedAt;
    Settle(pages);
    EXPECT_FLOAT_EQ(view->NormalizedPosition().x, static_cast<float>(one.page) / 2);
    // A drag that returns to the page it began on reports nothing.
    EXPECT_EQ(reported.size(), one.page == 0 ? 0u : 1u);
    // A window still open would be shown again with its old pager, and the next case needs one
    // with its own sensitivity.
    pages.Window()->Close();
    Frames(1);
  }
}

TEST_F(PageTest, TheWheelTurnsAPageAlsoAfterADragThatMovedNone) {
  const PageCtrl& pages = Open(kThree);
  Frames(1);
  Press({640, 360});
  Move({640, 460});
  Release({640, 460});
  Give({.kind = engine::InputEvent::Kind::Wheel, .position = {640, 360}, .wheel = {0, -1}});
  EXPECT_EQ(pages.CurSel(), 1);
  Settle(pages);
  EXPECT_FLOAT_EQ(view->NormalizedPosition().x, 0.5f);
}

TEST_F(PageTest, PagesCanLieBelowEachOther) {
  PageCtrl& pages = Open("<Column> <Group/> <Group/> </Column>");
  Frames(1);
  EXPECT_EQ(pages.CurSel(), 0);
  EXPECT_FLOAT_EQ(view->NormalizedPosition().y, 1);
  // Vertical positions count from the bottom, so the first of two pages is at 1 and the last at 0.
  pages.SetCurSel(7);  // the last one
  EXPECT_EQ(pages.CurSel(), 1);
  Settle(pages);
  EXPECT_FLOAT_EQ(view->NormalizedPosition().y, 0);
}

TEST_F(PageTest, NewPagesAreCounted) {
  const PageCtrl& pages = Open("<Row> <Group/> </Row>");
  Frames(1);
  engine::SceneObject* page = engine::SceneObject::Create("page", view->Content()->Owner());
  page->Add<engine::Rect>();
  Frames(3);
  EXPECT_EQ(pages.TotalPage(), 2);
}

// A list inside a page scrolls up and down and leaves the other drags to the pager.
TEST_F(PageTest, AListInAPagePassesOnDragsAcross) {
  const PageCtrl& pages = Open(
      "<Row> <List name='list' row='Row'/> <Group/> </Row>"
      "<Template name='Row'> <Group size='0 100'/> </Template>");
  ListCtrl& list = *pages.Window()->Get<ListCtrl>("list");
  // Ten rows of 100 are far higher than the pager's 400, which gives the list something to scroll.
  list.UpdateData(std::vector<int>(10));
  Frames(1);
  const engine::ScrollView& rows = *list.Owner()->Get<engine::ScrollView>();
  const auto drag = [this](engine::Vec2 by) {
    const engine::Vec2 start{640, 360};
    Press(start);
    for (const float share : {0.2f, 0.5f, 1.0f}) Move(start + by * share);
    Release(start + by);
  };
  drag({0, 100});
  EXPECT_LT(rows.NormalizedPosition().y, 0.95f);
  EXPECT_EQ(pages.CurSel(), 0);
  // Two seconds let the list come to rest; leftover motion would spoil the exact comparison below.
  Frames(60);
  const float before = rows.NormalizedPosition().y;
  // Mostly sideways, but with 50 upwards: the list must not take even that part.
  drag({-400, 50});
  EXPECT_EQ(rows.NormalizedPosition().y, before);
  EXPECT_EQ(pages.CurSel(), 1);
  EXPECT_FALSE(view->NormalizedPosition().x == 0);
}

}  // namespace
