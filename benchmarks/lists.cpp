// A list of 10,000 entries against one of 20, whose rows fill the same window. Each run ends with
// the frame that shows the change.
#include "benchmarks/figures.h"
#include "benchmarks/screen.h"
#include "engine/core/register.h"
#include "engine/ui/scroll_view.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"

namespace {

class BenchRow : public ListCtrlItem {
 public:
  void OnInit() override {
    GetChild<TextCtrl>("name")->SetTextRaw("Gu Yan " + engine::ToText(data));
    GetChild<TextCtrl>("power")->SetTextRaw(engine::ToText(data));
  }
};
// The template below names its script "BenchRow"; the two names have to agree.
const auto rowType = engine::Register<BenchRow, ListCtrlItem>("BenchRow");

constexpr int kMany = 10000;
constexpr int kFew = 20;

std::vector<int> Entries(int count) {
  std::vector<int> entries;
  for (int i = 0; i < count; ++i) entries.push_back(i);
  return entries;
}

// A window with a list in it.
class ListWindow {
 public:
  explicit ListWindow(Screen& screen)
      : made_(screen.Make(
            "<Panel style='window' title='All'> <List row='Row' optimize='visible'/>"
            "<Template name='Row'> <Item script='BenchRow'> <Text name='name' grow='1'/>"
            "<Text name='power'/> </Item> </Template> </Panel>")),
        list_(*made_.GetBelow<ListCtrl>()) {}

  void Fill(const std::vector<int>& entries) {
    list_.UpdateData(entries);
    engine::MainLoop::RunFrame();
  }
  // Down and up again, two rows a frame.
  void Scroll() {
    // The windows of list_scroll share one screen. Each is shown only while it scrolls, so that
    // the frames timed for one don't also carry the other; only the very first run still has both
    // active, and Ratio keeps the best of many.
    made_.SetActive(true);
    // The steps add up to zero, so the list ends where it began and each run scrolls over the same
    // rows.
    for (const float way : {-1.5f, -1.5f, -1.5f, 1.5f, 1.5f, 1.5f}) {
      engine::PointerData wheel;
      wheel.scroll = {0, way};
      list_.Owner()->Get<engine::ScrollView>()->OnScroll(wheel);
      engine::MainLoop::RunFrame();
    }
    made_.SetActive(false);
  }
  void Close() {
    made_.Destroy();
    engine::MainLoop::RunFrame();
  }

 private:
  // Has to stay above list_: members are initialised in the order of their declaration, and list_
  // is looked up inside made_.
  engine::SceneObject& made_;
  ListCtrl& list_;
};

}  // namespace

FIGURE(list_fill, "x") {
  Screen screen;
  const std::vector<int> many = Entries(kMany), few = Entries(kFew);
  // Making and closing the window are timed too, for both lengths alike, so the ratio is that of
  // opening a whole window and not of UpdateData alone.
  const auto open = [&screen](const std::vector<int>& entries) {
    ListWindow window(screen);
    window.Fill(entries);
    window.Close();
  };
  return Ratio([&] { open(many); }, [&] { open(few); });
}

FIGURE(list_refill, "x") {
  Screen screen;
  const std::vector<int> many = Entries(kMany), few = Entries(kFew);
  ListWindow window(screen);
  // One window serves both, and Ratio takes turns, so each fill changes the length of the list:
  // from 20 to 10,000 entries and back.
  return Ratio([&] { window.Fill(many); }, [&] { window.Fill(few); });
}

FIGURE(list_scroll, "x") {
  Screen screen;
  ListWindow many(screen), few(screen);
  many.Fill(Entries(kMany));
  few.Fill(Entries(kFew));
  return Ratio([&] { many.Scroll(); }, [&] { few.Scroll(); });
}
