// Scripts that at random destroy, move, switch and make things from within every hook there is. The
// sanitizers tell what goes wrong.
#include "engine/core/delegate.h"
#include "engine/core/main_queue.h"
#include "engine/core/random.h"
#include "engine/core/register.h"
#include "engine/scene/animation.h"
#include "engine/scene/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/slider.h"
#include "engine/ui/toggle.h"
#include "tests/engine/ui/test_screen.h"

namespace engine {
namespace {

// All vandals share these. The dice are seeded once, so the choices can be repeated; the handles
// are weak, so a destroyed object turns to null in the list; and alive goes up and down with the
// created and destroyed hooks.
Random dice;
std::vector<Weak<SceneObject>> objects;
Listeners listeners;
int alive = 0;

// The upper end of Range is left out, so it gives 0 to 99, and Chance(30) holds for 30 of the 100
// numbers.
bool Chance(int ofHundred) { return dice.Range(0, 100) < ofHundred; }

// Every hook and event handler leads to Act, which may do something to any object, its own
// included. So the engine has to cope with changes at each point where it calls a script.
class Vandal : public Script, public EventReceiver {
 public:
  Vandal() : EventReceiver(EventKinds::All()) {}
  void Called() { Act(); }
  void Hear(const Args&) { Act(); }

  Task<> Work() {
    // The owner is looked up anew in each turn, since Act may have destroyed it.
    while (Owner()) {
      Act();
      // Often the inner task is empty, and awaiting it must then simply go on. When it isn't, the
      // outer task can be stopped while the inner one still waits for a frame.
      Task<> inner = Chance(30) ? Rest() : Task<>();
      co_await inner;
      if (Chance(20)) co_await EndOfFrame();
      if (Chance(10)) co_return;
    }
  }
  Task<> Rest() {
    co_await NextFrame();
    Act();
  }

  // Dead handles are dropped first, so what is returned was alive at the call. It is null when no
  // object is left.
  static SceneObject* Any() {
    std::erase_if(objects, [](const auto& object) { return !object; });
    if (objects.empty()) return nullptr;
    return objects[static_cast<size_t>(dice.Range(0, static_cast<int>(objects.size())))];
  }

  void OnPointerEnter(PointerData&) override { Act(); }
  void OnPointerExit(PointerData&) override { Act(); }
  void OnPointerDown(PointerData&) override { Act(); }
  void OnPointerUp(PointerData&) override { Act(); }
  void OnPointerClick(PointerData&) override { Act(); }
  void OnInitializePotentialDrag(PointerData&) override { Act(); }
  void OnBeginDrag(PointerData&) override { Act(); }
  void OnDrag(PointerData&) override { Act(); }
  void OnEndDrag(PointerData&) override { Act(); }
  void OnDrop(PointerData&) override { Act(); }
  void OnSelect(EventData&) override { Act(); }
  void OnDeselect(EventData&) override { Act(); }
  void OnSubmit(EventData&) override { Act(); }

 protected:
  void OnCreated() override {
    // Counted before acting, because Act may destroy this very object, and its end must find it
    // counted.
    ++alive;
    Act();
  }
  void OnEnabled() override { Act(); }
  void OnStarted() override { Act(); }
  void OnFrame() override { Act(); }
  void OnAfterFrame() override { Act(); }
  void OnDisabled() override { Act(); }
  void OnDestroyed() override {
    --alive;
    Act();
  }

 private:
  void Act();
};
// The name in Methods lets CallLater find the method by the text "Called".
const auto type = Register<Vandal, Script>("TestVandal").Methods<&Vandal::Called>();

void Grow(SceneObject* parent) {
  // A limit for the whole scene; dead handles count too until Any clears them out.
  if (objects.size() > 150) return;
  SceneObject* object = SceneObject::Create("it", parent, Chance(80));
  objects.push_back(object);
  switch (dice.Range(0, 8)) {
    case 0:
      object->Add<Dropdown>()->options = {{"one", {}}, {"two", {}}};
      break;
    case 1:
      object->Add<InputField>()->SetText("text");
      break;
    case 2:
      object->Add<Toggle>()->SetStyle("tab");
      break;
    case 3:
      object->Add<Slider>();
      break;
    default:
      object->Add<Button>()->SetStyle("choose");
      break;
  }
  if (Chance(20)) object->GetOrAdd<Label>()->SetText("text");
  if (Chance(20)) object->Add<VerticalLayout>();
  if (Chance(10)) object->Add<ScrollView>();
  // The vandal comes last because its hooks can destroy the object at once; nothing touches the
  // object after this line.
  object->Add<Vandal>();
}

// What a vandal can do, with an object that it picked.
using Deed = void (*)(Vandal& self, SceneObject& other);
// Act picks one of these evenly. Both objects may be in any state, even half destroyed, so a deed
// checks for an owner, a parent or a script before it uses one.
const Deed deeds[] = {
    [](Vandal&, SceneObject& other) { other.Destroy(); },
    [](Vandal&, SceneObject& other) { other.DestroyChildren(); },
    [](Vandal& self, SceneObject&) {
      if (self.Owner()) self.Owner()->Destroy();
    },
    [](Vandal&, SceneObject& other) { other.SetActive(!other.IsActive()); },
    [](Vandal&, SceneObject& other) {
      SceneObject* parent = Vandal::Any();
      // An object put below one of its own descendants would close a ring in the tree.
      if (parent && !parent->IsBelow(other)) other.SetParent(parent);
    },
    [](Vandal&, SceneObject& other) {
      // A copy brings along everything below it, so without this limit the scene could grow faster
      // than it is cleared.
      if (objects.size() < 100) objects.push_back(other.Copy(Vandal::Any()));
    },
    [](Vandal&, SceneObject& other) {
      if (Vandal* vandal = other.Get<Vandal>()) vandal->RemoveScript();
    },
    [](Vandal&, SceneObject& other) {
      if (Vandal* vandal = other.Get<Vandal>()) vandal->SetEnabled(!vandal->IsEnabled());
    },
    [](Vandal& self, SceneObject&) { self.CallLater("Called", dice.Range(0.0f, 0.2f)); },
    [](Vandal& self, SceneObject&) { self.StartTask(self.Work(), Chance(50) ? "work" : ""); },
    [](Vandal& self, SceneObject&) { self.StopTasks(); },
    [](Vandal& self, SceneObject& other) {
      // The tween runs on over several frames, in which its target or the vandal it calls may be
      // destroyed.
      Tween::Start(InSequence(
          {MoveToX(&other, 100, 0.1f), Call({&self, &Vandal::Called}), ScaleTo(&other, 2, 0.1f)}));
    },
    [](Vandal&, SceneObject& other) { other.GetOrAdd<Animator>()->Play("open"); },
    [](Vandal& self, SceneObject&) {
      listeners.Add({&self, &Vandal::Hear});
    },
    [](Vandal&, SceneObject&) { listeners.Emit({}); },
    [](Vandal& self, SceneObject&) {
      // The post runs later, when the vandal may be gone, so it holds a weak handle and looks
      // first.
      MainQueue::Post([vandal = Weak<Vandal>(&self)] {
        if (vandal) vandal->Called();
      });
    },
    [](Vandal&, SceneObject& other) { EventSystem::Current()->SetSelected(&other); },
};

void Vandal::Act() {
  // The count is shared by all vandals. A deed can set off hooks that act again, and at a depth of
  // 4 the chain stops without another roll of the dice.
  static int depth = 0;  // one deed leads to the next
  // The Ref holds the object for the length of the deed, even when the deed destroys it.
  const Ref<SceneObject> other(depth < 4 && Chance(25) ? Any() : nullptr);
  if (!other) return;
  ++depth;
  deeds[dice.Range(0, std::size(deeds))](*this, *other);
  // Only the static count is touched after the deed, since this vandal may be gone by now.
  --depth;
}

class ChaosTest : public ToolkitTest {};

TEST_F(ChaosTest, NothingBreaksWhateverHandlersDo) {
  dice.Seed(7);
  for (int frame = 0; frame < 2000; ++frame) {
    // Any also clears the list of dead handles, so the loop below refills it to 60 by what is
    // really alive.
    if (SceneObject* old = Vandal::Any(); old && Chance(30)) old->Destroy();
    while (objects.size() < 60) Grow(Chance(40) || objects.empty() ? layer : objects.back().get());
    const Vec2 place{dice.Range(0.0f, 1280.0f), dice.Range(0.0f, 720.0f)};
    const auto kind = static_cast<InputEvent::Kind>(dice.Range(0, 4));
    Window::Inject({.kind = kind, .position = place});
    if (Chance(20)) Window::Inject({.kind = InputEvent::Kind::KeyDown, .key = Key::Tab});
    if (Chance(20)) Window::Inject({.kind = InputEvent::Kind::KeyDown, .key = Key::Enter});
    MainLoop::RunFrame();
  }
  // The destroyed hooks still act while the scene is cleared and may make or copy objects. The
  // count only reaches 0 if those go as well and each script is told of its end exactly once.
  SceneManager::Clear();
  objects.clear();
  EXPECT_EQ(alive, 0);
}

}  // namespace
}  // namespace engine
