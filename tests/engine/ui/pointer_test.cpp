/*
 * Checks which objects the pointer hits and in what order they are told about presses, clicks,
 * drags, drops and selection. Listeners write each event that reaches them into one shared story,
 * which a test compares as a whole, so an event too many or in the wrong place fails as well. Box
 * makes plain areas to hit and Listen adds a listener for chosen kinds of events. HitNames looks
 * at the hits alone, from front to back.
 */
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

// Shared by the listeners of all objects, as the order between objects matters; the fixture
// empties it before each test.
std::vector<std::string> story;  // "object event", in order
using Story = std::vector<std::string>;

// Writes down what reaches it.
class Listener : public Script, public EventReceiver {
 public:
  // Kinds left out are not told to this object, which lets a test see them go on to an ancestor.
  explicit Listener(EventKinds kinds = EventKinds::All()) : EventReceiver(kinds) {}
  void Tell(const char* what) { story.push_back(Owner()->Name() + " " + what); }

  void OnPointerEnter(PointerData&) override { Tell("enter"); }
  void OnPointerExit(PointerData&) override { Tell("exit"); }
  void OnPointerDown(PointerData&) override { Tell("down"); }
  void OnPointerUp(PointerData&) override { Tell("up"); }
  void OnPointerClick(PointerData&) override { Tell("click"); }
  void OnBeginDrag(PointerData&) override { Tell("begin"); }
  void OnDrag(PointerData&) override { Tell("drag"); }
  void OnEndDrag(PointerData&) override { Tell("end"); }
  void OnDrop(PointerData&) override { Tell("drop"); }
  void OnSelect(EventData&) override { Tell("select"); }
  void OnDeselect(EventData&) override { Tell("deselect"); }
};

class PointerTest : public ToolkitTest {
 protected:
  PointerTest() { story.clear(); }

  // The place is counted from the middle of the parent, and the HitArea lets the pointer find a
  // box that draws nothing.
  SceneObject* Box(const char* name, SceneObject* parent, Vec2 place, Vec2 size = {100, 100}) {
    SceneObject* box = SceneObject::Create(name, parent);
    box->Add<HitArea>()->GetRect().SetSize(size);
    box->SetLocalPosition({place.x, place.y, 0});
    return box;
  }
  SceneObject* Listen(SceneObject* box, EventKinds kinds) {
    box->AddScript(Make<Listener>(kinds));
    return box;
  }
  // The Make inherited from ToolkitTest hides the function of the same name in the namespace, so
  // this passes calls on to it. It hides the inherited one in turn, which is why a template is
  // made with ToolkitTest::Make here.
  template <class T, class... Arguments>
  static Ref<T> Make(Arguments&&... arguments) {
    return engine::Make<T>(std::forward<Arguments>(arguments)...);
  }
};

constexpr Vec2 kMiddle{640, 360};
const EventKinds kClicks{EventKind::PointerDown, EventKind::PointerUp, EventKind::PointerClick};
const EventKinds kDrags{EventKind::BeginDrag, EventKind::Drag, EventKind::EndDrag};

TEST_F(PointerTest, AClickGoesToTheNearestAncestorThatHandlesIt) {
  SceneObject* button = Listen(Box("button", layer, {}), kClicks);
  // Lies on top of the button and is hit first, but has no listener, so the events go up to the
  // button.
  Box("label", button, {}, {50, 20});
  Press(kMiddle);
  Release(kMiddle);
  EXPECT_EQ(story, (Story{"button down", "button up", "button click"}));

  story.clear();
  Press(kMiddle);
  // 260 pixels below the middle, while the button reaches 50. The pressed object is still told of
  // the release, but not of a click.
  Release({640, 100});  // beside it
  EXPECT_EQ(story, (Story{"button down", "button up"}));
}

TEST_F(PointerTest, AnObjectStaysEnteredWhileThePointerIsOnItsChildren) {
  const EventKinds kinds{EventKind::PointerEnter, EventKind::PointerExit};
  SceneObject* button = Listen(Box("button", layer, {}), kinds);
  Listen(Box("label", button, {}, {50, 20}), kinds);
  // On the button but beside the label, which covers x from 615 to 665 and y from 350 to 370.
  // Going on to the label and back must not tell the button of an exit.
  Move({600, 320});
  Move(kMiddle);
  Move({600, 320});
  Move({0, 0});
  EXPECT_EQ(story, (Story{"button enter", "label enter", "label exit", "button exit"}));
}

TEST_F(PointerTest, ADragOfTheListBehindCancelsTheClickOfTheRow) {
  SceneObject* list = Listen(Box("list", layer, {}, {300, 300}), kDrags);
  Listen(Box("row", list, {}), kClicks);
  Press(kMiddle);
  Move({640, 356});  // less than the threshold of 5 pixels
  EXPECT_EQ(story, (Story{"row down"}));
  // Now the way is 5 pixels, which is enough. The list begins its drag, the row is told up at
  // once, and the release brings it no click.
  Move({640, 355});
  Move({640, 350});
  Release({640, 350});
  EXPECT_EQ(story,
            (Story{"row down", "list begin", "row up", "list drag", "list drag", "list end"}));
}

TEST_F(PointerTest, WhatIsDraggedOntoSomethingIsDroppedBeforeTheDragEnds) {
  Listen(Box("seat", layer, {300, 0}), {EventKind::Drop});
  Listen(Box("figure", layer, {}), kDrags | kClicks);
  Press(kMiddle);
  // The seat's middle is at 640 + 300. The listener doesn't move the figure along, so the seat is
  // what lies under the pointer at the release.
  Move({940, 360});
  Release({940, 360});
  EXPECT_EQ(story, (Story{"figure down", "figure begin", "figure drag", "figure up", "seat drop",
                          "figure end"}));
}

TEST_F(PointerTest, ThePressSelectsBeforeTheClickIsTold) {
  // Notes who is selected at the moment of the click, which the order of the other entries alone
  // would not show.
  struct Clicked : Script, EventReceiver {
    Clicked() : EventReceiver({EventKind::PointerClick}) {}
    void OnPointerClick(PointerData&) override {
      const SceneObject* selected = EventSystem::Current()->Selected();
      story.push_back("clicked while " + (selected ? selected->Name() : "nothing") +
                      " is selected");
    }
  };
  const EventKinds kinds{EventKind::Select, EventKind::Deselect};
  Listen(Box("first", layer, {-200, 0}), kinds);
  Listen(Box("second", layer, {}), kinds)->Add<Clicked>();
  EventSystem::Current()->SetSelected(layer->FindChild("first"));
  Press(kMiddle);
  Release(kMiddle);
  // Nothing lies in this corner, and a press on nothing takes the selection away.
  Press({0, 0});
  EXPECT_EQ(story, (Story{"first select", "first deselect", "second select",
                          "clicked while second is selected", "second deselect"}));
  EXPECT_EQ(EventSystem::Current()->Selected(), nullptr);
}

TEST_F(PointerTest, AFaultyHandlerDoesNotKeepTheOthersFromTheirEvents) {
  struct Faulty : Script, EventReceiver {
    Faulty() : EventReceiver({EventKind::PointerDown}) {}
    void OnPointerDown(PointerData&) override { throw std::runtime_error("broken"); }
  };
  SceneObject* button = Box("button", layer, {});
  // Added ahead of the listener on the same object, so its exception comes while the listener
  // still waits for the same event.
  button->Add<Faulty>();
  Listen(button, kClicks);
  Press(kMiddle);
  Release(kMiddle);
  EXPECT_EQ(story, (Story{"button down", "button up", "button click"}));
  EXPECT_EQ(faults.size(), 1u);
}

// ---- what is hit ----

std::vector<std::string> HitNames(Vec2 point) {
  std::vector<std::string> names;
  for (const SceneObject* hit : Canvas::HitTest(point)) names.push_back(hit->Name());
  return names;
}

TEST_F(PointerTest, HitsComeFrontToBackOverAllCanvases) {
  SceneObject* window = Box("window", layer, {}, {400, 400});
  Box("button", window, {});
  Box("later", layer, {}, {200, 200});
  SceneObject* high = Box("high", layer, {}, {50, 50});
  high->MoveToBack();
  Canvas* canvas = high->Add<Canvas>();
  // A canvas that doesn't override the sorting keeps its place among its siblings, so high comes
  // last after MoveToBack. Children come before their parent, and later siblings before earlier
  // ones.
  EXPECT_EQ(HitNames(kMiddle), (Story{"later", "button", "window", "high"}));
  canvas->SetOverridesSorting(true);
  canvas->SetSortingOrder(1'000'010);
  EXPECT_EQ(HitNames(kMiddle), (Story{"high", "later", "button", "window"}));
}

TEST_F(PointerTest, GroupsClipsAndFiltersLetHitsThrough) {
  // Lets hits count only left of x = 640.
  struct Hole : Script, HitFilter {
    bool IsRaycastLocationValid(Vec2 point, Camera*) override { return point.x < 640; }
  };
  SceneObject* back = Box("back", layer, {}, {600, 600});
  SceneObject* front = Box("front", layer, {}, {400, 400});
  // Its middle is at 790, so it covers x from 640 to 940, while front ends at 840. At 641 both are
  // hit, at 639 front without the child, and at 860 the child lies outside front.
  Box("child", front, {150, 0}, {300, 300});
  EXPECT_EQ(HitNames({641, 360}), (Story{"child", "front", "back"}));

  front->Add<Clip>();
  EXPECT_EQ(HitNames({860, 360}), (Story{"back"}));  // the child reaches beyond it
  back->Add<Hole>();
  // At 641 the filter takes back out of the hits, though its area covers the point; at 639 it lets
  // it count again.
  EXPECT_EQ(HitNames({641, 360}), (Story{"child", "front"}));
  EXPECT_EQ(HitNames({639, 360}), (Story{"front", "back"}));
  CanvasGroup* group = front->Add<CanvasGroup>();
  group->SetBlocksHits(false);
  EXPECT_EQ(HitNames({639, 360}), (Story{"back"}));
  group->SetBlocksHits(true);
  group->SetAlpha(0);  // what nobody sees can't be pressed
  EXPECT_EQ(HitNames({639, 360}), (Story{"back"}));
}

// ---- keys ----

TEST_F(PointerTest, KeysMoveTheSelectionToWhatLiesAheadAndPressIt) {
  // Between left and right stand a button behind the cover and one that is disabled. Both are
  // passed over, and right is found though it stands higher than left.
  ToolkitTest::Make(R"(<Group>
      <Button name="left" anchor="left" size="100 44" text="Left"/>
      <Button name="hidden" size="90 44" text="Hidden"/>
      <Panel name="cover" size="200 200"/>
      <Button name="off" anchor="right" size="100 44" enabled="false" text="Off"/>
      <Button name="right" anchor="top-right" size="100 44" text="Right"/>
    </Group>)");
  int presses = 0;
  Find<Button>("right").onClick.Add([&presses](const Args&) { ++presses; });
  EventSystem::Current()->SetSelected(layer->FindChild("left", true));
  PressKey(Key::Right);
  EXPECT_EQ(EventSystem::Current()->Selected()->Name(), "right");
  PressKey(Key::Enter);
  EXPECT_EQ(presses, 1);
}

}  // namespace
}  // namespace engine
