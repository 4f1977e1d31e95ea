/*
 * Fills lists from plain values, observable sources and bound view models, and checks which rows
 * exist, what they show and what they are told. Each row writes its calls with its index and entry
 * to the shared story, while Shown reads the visible labels from the scene, so calls and looks are
 * checked apart. Most cases open a list, give it entries and run frames before reading, because
 * items may be made or moved only then. The same cases often run at several optimize levels, which
 * must look alike from outside although they keep different numbers of items.
 */
#include "ui/framework/lists/list_ctrl.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "tests/ui/framework/windows/test_windows.h"
#include "ui/framework/binding/data_context.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"

namespace {

using Story = std::vector<std::string>;
Story story;

// Shows its entry, and tells what happens to it.
class TestRow : public ListCtrlItem {
 public:
  // An entry may be an object with a name or a plain value. Without a context the value itself
  // becomes the text.
  void OnInit() override {
    Tell("init");
    const ::DataContext* context = Entry<::DataContext>();
    GetChild<TextCtrl>("text", true)
        ->SetTextRaw(engine::ToText(context ? context->Get("name") : data));
  }
  void OnUpdate() override {
    Tell("update");
    GetChild<TextCtrl>("text", true)->SetTextRaw(engine::ToText(data));
  }
  void OnReset() override { Tell("reset"); }
  // Gets the name of the pressed button, or "0" when the row itself was pressed.
  void OnSelect(const std::string& button) override { Tell(button); }

 private:
  // Writes the call, the index and the entry, such as "give 3 3". The index is read at the time of
  // the call, so it shows whether a row already knows its new place.
  void Tell(const std::string& what) {
    story.push_back(what + " " + std::to_string(Index()) + " " + engine::ToText(data));
  }
};
const auto rowType = engine::Register<TestRow, ListCtrlItem>("TestRow");

// A source that can insert.
class TestSource : public IObservableList {
 public:
  std::vector<Value> items;
  std::vector<Value> Items() const override { return items; }
  // The items change before the event goes out, so a listener that reads Items finds the new
  // state. The other changes keep the same order.
  void Insert(int at, const Value& item) {
    items.insert(items.begin() + at, item);
    itemInserted_.Emit({at, item});
  }
  void Add(const Value& item) {
    items.push_back(item);
    itemAdded_.Emit({item});
  }
  void Remove(int at) {
    // Copied before the erase, as the event carries the item and not its position.
    const Value item = items[static_cast<size_t>(at)];
    items.erase(items.begin() + at);
    itemRemoved_.Emit({item});
  }
  void Clear() {
    items.clear();
    cleared_.Emit({});
  }
};

class VMGuests : public ViewModelBase {
 public:
  using Guests = ObservableList<Ref<::DataContext>>;
  Ref<Guests> guests = ::Make<Guests>();
  // The name is set before the guest is added, so a row made at once already finds it.
  void Invite(const std::string& name) {
    const Ref<::DataContext> guest = ::Make<::DataContext>();
    guest->Set("Name", name);
    guests->Add(guest);
  }
};
const auto modelType =
    engine::Register<VMGuests, ViewModelBase>("VMGuests").Field("Guests", &VMGuests::guests);

class ListTest : public WindowTest {
 protected:
  static constexpr const char* kRow =
      "<Template name='Row'> <Item script='TestRow' soundId='0'> <Text name='text' grow='1'/>"
      "<Button name='give' size='80 40' text='Give'/> </Item> </Template>";

  // A list of 460 units, which is ten rows.
  ListCtrl& Open(const std::string& attributes = "", const std::string& inside = "",
                 const std::string& row = kRow) {
    // The row template follows the list in the window's text and must be called Row, since the
    // list asks for it by that name.
    AddWindow("UIList", "",
              "<List name='list' anchor='top-left' size='400 460' row='Row' " + attributes + ">" +
                  inside + "</List>" + row);
    list_ = ui->Show("UIList")->Get<ListCtrl>("list");
    // Drops what opening may have told, so a test sees only its own calls.
    story.clear();
    return *list_;
  }
  static std::vector<std::string> Names(int count) {
    std::vector<std::string> names;
    for (int i = 0; i < count; ++i) names.push_back(std::to_string(i));
    return names;
  }

  // What can be read in the list from top to bottom.
  Story Shown() const {
    const engine::Area view = list_->Owner()->GetRect()->WorldArea();
    std::vector<std::pair<float, std::string>> rows;
    for (const engine::SceneObject* item : list_->Items()) {
      // Needs a child called text in each row, so templates used with this keep that name.
      const engine::Label* label = item->FindChild("text", true)->Get<engine::Label>();
      const engine::Area area = item->GetRect()->WorldArea();
      // A row may be there and yet not be seen: its inside is switched off, or it lies outside the
      // view. One unit of tolerance keeps a row that merely touches the edge from counting.
      const bool isHidden = !label->Owner()->IsActiveInScene() || area.max.y <= view.min.y + 1 ||
                            area.min.y >= view.max.y - 1;
      // The top edge is negated because y grows upwards, so sorting in rising order puts the
      // highest row first.
      if (!isHidden) rows.emplace_back(-area.max.y, label->Text());
    }
    std::sort(rows.begin(), rows.end());
    Story texts;
    for (const auto& [y, text] : rows) texts.push_back(text);
    return texts;
  }
  // Moves the content itself. A positive distance brings later rows into view, 46 units for each
  // row of the usual template.
  void Scroll(float distance) {
    engine::SceneObject* content = list_->container;
    content->SetLocalPosition(content->LocalPosition() + engine::Vec3{0, distance, 0});
  }
  // The entry must have an item at the moment, as Get gives null for one that has none. An empty
  // name means the row itself.
  engine::Vec2 MiddleOfButton(int index, const std::string& name) const {
    const engine::SceneObject* item = list_->Get(index);
    const engine::SceneObject* button = name.empty() ? item : item->FindChild(name, true);
    return button->GetRect()->WorldArea().Center();
  }
  void Tap(engine::Vec2 at) {
    Press(at);
    Release(at);
  }

  // Weak, because some tests close the window and open the next one.
  Weak<ListCtrl> list_;
};

TEST_F(ListTest, ShowsItsEntriesAndUsesItemsAgain) {
  ListCtrl& list = Open();
  const std::vector<std::string> names{"Bai Lu", "Gu Yan", "Mo Wuchen"};
  list.UpdateData(names);
  EXPECT_EQ(story, (Story{"init 0 Bai Lu", "init 1 Gu Yan", "init 2 Mo Wuchen"}));
  const std::vector<engine::SceneObject*> items = list.Items();

  story.clear();
  // The argument is the list's own storage, so the entries must survive the emptying that comes
  // before the refill.
  list.UpdateData(list.Data());  // its own entries
  list.Remove(1);
  // The old rows are reset from last to first, then filled from first to last. Removing one entry
  // resets only its own row.
  EXPECT_EQ(story, (Story{"reset 2 Mo Wuchen", "reset 1 Gu Yan", "reset 0 Bai Lu", "init 0 Bai Lu",
                          "init 1 Gu Yan", "init 2 Mo Wuchen", "reset 1 Gu Yan"}));
  Frames(1);
  EXPECT_EQ(Shown(), (Story{"Bai Lu", "Mo Wuchen"}));
  for (const engine::SceneObject* item : list.Items()) {
    // After the refill and the removal, both remaining rows are objects from the first fill.
    EXPECT_NE(std::find(items.begin(), items.end(), item), items.end());
  }
  EXPECT_EQ(list.DataCount(), 2);
  list.UpdateData({});
  EXPECT_EQ(list.ItemCount(), 0);
  EXPECT_EQ(faults, Story());
}

TEST_F(ListTest, OfTwoEqualEntriesTheOneThatIsMeantGoes) {
  ListCtrl& list = Open();
  list.UpdateData(std::vector<std::string>{"guard", "cook", "guard", "smith"});
  // The index decides here, not the value: taking the first guard instead would leave cook in
  // front.
  list.Remove(2);
  EXPECT_EQ(engine::ToText(list.Data()[0]), "guard");
  EXPECT_EQ(engine::ToText(list.Data()[2]), "smith");
  // A screen may take the entry away itself.
  list.Data().erase(list.Data().begin());
  // Only two entries are left for three items, so this must take an item and no further entry.
  list.Remove(0);
  EXPECT_EQ(list.DataCount(), 2);
  EXPECT_EQ(list.ItemCount(), 2);
}

// The rows follow their source, however many of them there are.
TEST_F(ListTest, EveryLevelFollowsItsSource) {
  for (const char* level : {"none", "stepwise", "visible"}) {
    SCOPED_TRACE(level);
    ListCtrl& list = Open("optimize='" + std::string(level) + "'");
    const Ref<TestSource> source = ::Make<TestSource>();
    const auto guest = [](const std::string& name) {
      const Ref<DataContext> context = ::Make<DataContext>();
      context->Set("name", name);
      return context;
    };
    for (const char* name : {"a", "b", "c"}) source->items.push_back(guest(name));
    list.SetItemsSource(source.get());
    // The stepwise level makes one item a frame, so four frames cover the longest list used here.
    Frames(4);
    EXPECT_EQ(Shown(), (Story{"a", "b", "c"}));

    // From a, b, c the steps give a, x, b, c, then d at the end, then a goes. All three come
    // without a frame between them, so no step may rely on a finished layout.
    source->Insert(1, guest("x"));
    source->Add(guest("d"));
    source->Remove(0);
    Frames(4);
    EXPECT_EQ(Shown(), (Story{"x", "b", "c", "d"}));
    // The row must have moved along with its context, not only show the right text.
    EXPECT_EQ(list.GetItem(1)->DataContext(), source->items[1].As<DataContext>());

    const Ref<TestSource> other = ::Make<TestSource>();
    other->items = {guest("z")};
    list.SetItemsSource(other.get());
    // The list has a new source by now, so a change in the old one must not reach it.
    source->Add(guest("late"));
    Frames(4);
    EXPECT_EQ(Shown(), Story{"z"});
    other->Clear();
    Frames(1);
    EXPECT_EQ(Shown(), Story());
    // The next round adds a window of the same name.
    list.Window()->Close();
    Frames(1);
  }
  EXPECT_EQ(faults, Story());
}

TEST_F(ListTest, ABoundWindowNeedsNoCode) {
  AddWindow("UIGuests", "script='UIWindow VMGuests'",
            "<List name='list' anchor='top-left' size='400 460' items='{Guests}' row='Guest'/>"
            "<Template name='Guest'> <Item> <Text name='text' text='{Name}'/> </Item> </Template>");
  UIWindow* window = ui->Show("UIGuests");
  list_ = window->Get<ListCtrl>("list");
  VMGuests& model = *window->Owner()->Get<VMGuests>();
  for (const std::string& name : Names(1000)) model.Invite(name);
  Frames(1);
  EXPECT_EQ(Shown(), Names(10));
  // No optimize level is set here, and a thousand entries still get fewer than twenty items.
  EXPECT_LT(list_->ItemCount(), 20);
  // Puts entry 500 at the top. Removing the first entry moves the others up by one, so 501 takes
  // its place, and it is now found at index 500.
  Scroll(46 * 500);
  model.guests->Remove(model.guests->GetAt(0));
  Frames(1);
  EXPECT_EQ(Shown().front(), "501");
  model.guests->GetAt(500)->Set("Name", "Gu Yan");
  // No frame runs in between: the bound text follows the change at once.
  EXPECT_EQ(Shown().front(), "Gu Yan");
  EXPECT_EQ(faults, Story());
}

TEST_F(ListTest, AClickTellsTheRowWhichButtonItWas) {
  ListCtrl& list = Open();
  list.UpdateData(Names(5));
  Frames(1);
  story.clear();
  Tap(MiddleOfButton(2, ""));
  Tap(MiddleOfButton(3, "give"));
  EXPECT_EQ(story, (Story{"0 2 2", "give 3 3"}));
}

TEST_F(ListTest, TwoFingersPressTheirOwnRows) {
  ListCtrl& list = Open();
  list.UpdateData(Names(5));
  Frames(1);
  story.clear();
  using Kind = engine::InputEvent::Kind;
  // Both fingers go down before either comes up. The finger's number is also its row, so a mix-up
  // of the two would show in the story.
  for (const Kind kind : {Kind::PointerDown, Kind::PointerUp}) {
    for (const int finger : {1, 3}) {
      Give({.kind = kind, .position = MiddleOfButton(finger, "give"), .pointer = finger});
    }
  }
  EXPECT_EQ(story, (Story{"give 1 1", "give 3 3"}));
}

TEST_F(ListTest, RowsOfAListInsideARowHearTheirOwnClicks) {
  ListCtrl& outer = Open("", "",
                         "<Template name='Row'> <Column size='0 200' script='TestRow'>"
                         "<Text name='text'/> <Column name='inner' script='ListCtrl' row='Inner'/>"
                         "</Column> </Template> <Template name='Inner'> <Button size='0 40' "
                         "script='TestRow' soundId='0'> <Text name='text'/> </Button> </Template>");
  outer.UpdateData(std::vector<std::string>{"outer"});
  // The inner list lies in a row of the outer one, and both use TestRow. The tap below may be told
  // once, by the inner row, and not again by the row around it.
  ListCtrl& inner = *outer.GetItem(0)->GetChild<ListCtrl>("inner");
  inner.UpdateData(std::vector<std::string>{"first", "second"});
  Frames(1);
  story.clear();
  Tap(inner.Get(1)->GetRect()->WorldArea().Center());
  EXPECT_EQ(story, Story{"0 1 second"});
}

TEST_F(ListTest, WhatTheTemplateLaysOutAreItemsToo) {
  ListCtrl& list =
      Open("",
           "<Column> <Button size='0 46' script='TestRow'> <Text name='text'/> </Button>"
           "</Column>");
  // The button written inside the list counts as its first item, although no entry was ever given
  // for it.
  EXPECT_EQ(list.ItemCount(), 1);
  list.AddItem(0, 0);
  list.Remove(1);
  EXPECT_EQ(list.ItemCount(), 1);
}

TEST_F(ListTest, MakesOneItemAFrameAndEmptiesThoseOutOfView) {
  ListCtrl& list = Open("optimize='stepwise'");
  list.UpdateData(Names(12));
  Frames(3);
  // Twelve items at one a frame cannot be ready after three, which the twelve further frames then
  // make up for.
  EXPECT_TRUE(list.Creating());
  EXPECT_LE(list.ItemCount(), 5);
  Frames(12);
  EXPECT_FALSE(list.Creating());
  // A row out of view stays active itself, and only what is in it is switched off.
  const auto isFull = [&list](int index) { return list.Get(index)->Child(0)->IsActive(); };
  EXPECT_TRUE(isFull(0));
  EXPECT_FALSE(isFull(11));
  EXPECT_TRUE(list.Get(11)->IsActive());  // keeps its place
  // Two rows of 46, so the first two leave the view and the last two enter it.
  Scroll(92);
  Frames(2);
  EXPECT_FALSE(isFull(0));
  EXPECT_TRUE(isFull(11));
}

TEST_F(ListTest, MakesOnlyTheItemsInView) {
  ListCtrl& list = Open("optimize='visible'", "<Column gap='10'/>",
                        "<Template name='Row'> <Group size='0 100' script='TestRow'>"
                        "<Text name='text'/> </Group> </Template>");
  list.Owner()->GetRect()->SetSize({400, 330});
  list.UpdateData(Names(50));
  Frames(1);
  // Lists the entries that have an item at the moment, whether it can be seen or not.
  const auto indexes = [&list] {
    std::vector<int> shown;
    for (int i = 0; i < 50; ++i) {
      if (list.Get(i)) shown.push_back(i);
    }
    return shown;
  };
  // A row takes 110 units with its gap, so three fill the view of 330. The other four are spare
  // rows beyond its edge.
  EXPECT_EQ(indexes(), (std::vector<int>{0, 1, 2, 3, 4, 5, 6}));
  // Two rows of 110 and half of the third, measured downwards to its middle.
  EXPECT_EQ(list.Get(2)->LocalPosition().y, -270);
  const std::vector<engine::SceneObject*> items = list.Items();
  story.clear();
  Scroll(550);
  Frames(1);
  // Five rows further on, 5 to 7 are in view, with two spare rows on either side. Each row that
  // falls out is reset and given its new entry before the next one is touched.
  EXPECT_EQ(story,
            (Story{"reset 0 0", "init 7 7", "reset 1 1", "init 8 8", "reset 2 2", "init 9 9"}));
  EXPECT_EQ(indexes(), (std::vector<int>{3, 4, 5, 6, 7, 8, 9}));
  // The very same objects in the same order, so nothing was made or destroyed by scrolling.
  EXPECT_EQ(list.Items(), items);
  EXPECT_EQ(Shown(), (Story{"5", "6", "7"}));
}

TEST_F(ListTest, ALongListIsThereInTheFrameInWhichItOpens) {
  // Its size comes from the groups around it.
  AddWindow("UILong", "",
            "<Column anchor='fill'> <Text text='Title'/>"
            "<List name='list' grow='1' row='Row' optimize='visible'/> </Column>" +
                std::string(kRow));
  list_ = ui->Show("UILong")->Get<ListCtrl>("list");
  // The entries arrive before any frame has laid the window out, so the list must cope with not
  // knowing its height yet and still be full one frame later.
  list_->UpdateData(Names(10000));
  Frames(1);
  EXPECT_GE(Shown().size(), 14u);
  EXPECT_EQ(Shown().front(), "0");
  EXPECT_LT(list_->ItemCount(), 25);

  // Zero is the end of the content, and one is its start.
  list_->Owner()->Get<engine::ScrollView>()->SetNormalizedPosition({0, 0});
  Frames(1);
  EXPECT_EQ(Shown().back(), "9999");
  // Entries go while it stands at its end, seen or not.
  for (int i = 0; i < 5000; ++i) list_->Remove(3);
  // Entries 3 to 5002 are gone, all of them above the view. The content is now half as long, and
  // the list must still stand at its end.
  Frames(1);
  EXPECT_EQ(Shown().back(), "9999");
  EXPECT_GE(Shown().size(), 14u);
  // Three rows are far shorter than the place scrolled to, so the list has to come back to its
  // start to show them.
  list_->UpdateData(Names(3));
  Frames(1);
  EXPECT_EQ(Shown(), (Story{"0", "1", "2"}));
}

TEST_F(ListTest, ASelectedRowStaysWithItsEntry) {
  ListCtrl& list = Open("optimize='visible'");
  const Ref<TestSource> source = ::Make<TestSource>();
  for (const std::string& name : Names(100)) source->items.push_back(name);
  list.SetItemsSource(source.get());
  Frames(1);
  Tap(MiddleOfButton(3, ""));
  // Entry 3 moves to index 4. Enter must still reach it there, not the entry that now stands at
  // index 3.
  source->Insert(0, "new");
  Frames(1);
  story.clear();
  PressKey(engine::Key::Enter);
  EXPECT_EQ(story, Story{"0 4 3"});
  Scroll(2000);  // the row shows another entry now
  Frames(1);
  story.clear();
  PressKey(engine::Key::Enter);
  // The item may be in use for another entry, which must not inherit the selection and be pressed
  // unseen.
  EXPECT_EQ(story, Story());
}

TEST_F(ListTest, KeysGoThroughTheWholeList) {
  for (const char* level : {"none", "visible"}) {
    ListCtrl& list = Open("optimize='" + std::string(level) + "'");
    list.UpdateData(Names(30));
    Frames(1);
    Tap(MiddleOfButton(0, ""));
    // Row 29 lies far below the ten in view, so at the visible level rows must come into being as
    // the selection moves on.
    for (int i = 0; i < 29; ++i) PressKey(engine::Key::Down);
    story.clear();
    PressKey(engine::Key::Enter);
    EXPECT_EQ(story, Story{"0 29 29"});
    list.Window()->Close();
    Frames(1);
  }
}

TEST_F(ListTest, AnUpdateReachesTheRowOfThatEntry) {
  for (const char* level : {"none", "visible"}) {
    ListCtrl& list = Open("optimize='" + std::string(level) + "'");
    list.UpdateData(Names(40));
    Frames(1);
    Scroll(460);
    Frames(1);
    // Ten rows have been scrolled away, so entry 12 is the third one shown. The new text is there
    // without a frame.
    list.UpdateItem(12, "changed");
    EXPECT_EQ(Shown()[2], "changed");
    EXPECT_EQ(engine::ToText(list.Data()[12]), "changed");
    story.clear();
    list.UpdateAll();
    // Only one row is counted, since the levels keep different numbers of items and the whole
    // story would differ.
    EXPECT_EQ(std::ranges::count(story, "update 14 14"), 1);
    list.Window()->Close();
    Frames(1);
  }
}

TEST_F(ListTest, AListThatIsNotYetOpenFillsWhenItIs) {
  AddWindow("UIPages", "",
            "<Group name='page' active='false'> <List name='list' row='Row'/> </Group>" +
                std::string(kRow));
  UIWindow* window = ui->Show("UIPages");
  list_ = window->Get<ListCtrl>("list");
  // The page is still inactive, so the entries have to be kept until it is switched on.
  list_->UpdateData(Names(2));
  window->Owner()->FindChild("page")->SetActive(true);
  Frames(1);
  EXPECT_EQ(Shown(), (Story{"0", "1"}));
}

TEST_F(ListTest, AGridStaysAGridWhenOnlyThoseInViewAreMade) {
  ListCtrl& list = Open("optimize='visible'", "<Grid cell='90 90' gap='10'/>");
  list.UpdateData(Names(1000));
  Frames(1);
  // Four cells of 90 with three gaps need 390 of the 400 units, so entry 5 stands in the second
  // row: right of entry 4 and below entry 1.
  const engine::Vec3 fifth = list.Get(5)->LocalPosition();
  EXPECT_EQ(fifth.x - list.Get(4)->LocalPosition().x, 100);
  EXPECT_EQ(fifth.y - list.Get(1)->LocalPosition().y, -100);
  EXPECT_LT(list.ItemCount(), 50);
}

}  // namespace
