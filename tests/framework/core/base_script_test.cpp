/*
 * Checks the life of a BaseScript on a scene object and what it offers: events, values that signal
 * their changes, members reached by name, and its form as text. Member writes its steps into the
 * shared story, so the order across several objects can be compared as one list. Many steps need a
 * frame to happen, which is why RunFrame stands between an action and its check. The global event
 * bus outlives a test and is cleared by the fixture.
 */
#include "framework/core/base_script.h"

#include "engine/core/register.h"
#include "framework/core/event_bus.h"
#include "tests/engine/scene/test_scene.h"

namespace {

using engine::MainLoop;
using engine::SceneObject;
using engine::story;
using engine::Story;

class BaseScriptTest : public engine::SceneTest {
 protected:
  ~BaseScriptTest() override { EventBus::Global().Clear(); }

  // The signals of a data context, in order.
  class Signals : public Object {
   public:
    // Listens from construction on, so it has to be made before the changes that a test wants to
    // see.
    explicit Signals(IDataContext& context) { context.ON_PC({this, &Signals::Hear}); }
    std::string paths;

   private:
    void Hear(const Args& args) { paths += engine::ToText(args.at(0)) + ";"; }
  };
};

class Member : public BaseScript {
 public:
  // The base runs first here and in Remove; the story is written after it.
  void Init() override {
    BaseScript::Init();
    Tell("init");
  }
  void Active() override { Tell("active"); }
  void Remove() override {
    BaseScript::Remove();
    Tell("remove");
  }
  void Enter() override { Tell("enter"); }
  void Exit() override { Tell("exit"); }

 private:
  void Tell(const char* what) { story.push_back(Owner()->Name() + " " + what); }
};

SceneObject* Add(const char* name, SceneObject* parent = nullptr, bool active = true) {
  SceneObject* object = SceneObject::Create(name, parent, active);
  object->Add<Member>();
  return object;
}

TEST_F(BaseScriptTest, ParentsComeFirstInEveryStep) {
  SceneObject* home = Add("home", nullptr, false);
  SceneObject* room = Add("room", home);
  Add("chair", room);
  // The attic is inactive itself and stays silent, even when its parent becomes active.
  Add("attic", home, false);
  EXPECT_EQ(story, Story());

  home->SetActive(true);
  MainLoop::RunFrame();
  // The steps go through the whole tree one at a time: the inits come first, then the enters, then
  // the actives, with the parent before the child in each.
  EXPECT_EQ(story, (Story{"home init", "room init", "chair init", "home enter", "room enter",
                          "chair enter", "home active", "room active", "chair active"}));
}

TEST_F(BaseScriptTest, EachScriptIsRemovedOnceAlsoWhenItIsInactive) {
  SceneObject* home = Add("home");
  SceneObject* room = Add("room", home);
  Add("attic", home, false);
  MainLoop::RunFrame();
  room->SetActive(false);
  story.clear();

  home->Destroy();
  MainLoop::RunFrame();
  // The room was already inactive, so it is removed without another exit. The attic was never
  // active and therefore has nothing to undo.
  EXPECT_EQ(story, (Story{"home exit", "home remove", "room remove"}));
}

TEST_F(BaseScriptTest, ARemovedScriptLeavesTheOthersAlone) {
  SceneObject* home = Add("home");
  Add("room", home);
  MainLoop::RunFrame();
  story.clear();
  // Takes away only the script; the object and its child live on, so the room adds nothing to the
  // story.
  home->Get<Member>()->RemoveScript();
  MainLoop::RunFrame();
  EXPECT_EQ(story, (Story{"home exit", "home remove"}));
}

class Counter : public BaseScript {
 public:
  int frames = 0;
  void Hear(const Args&) { ++heard; }
  int heard = 0;

 private:
  // Overriding this is what makes a script want frames; Member doesn't, and the scene then asks
  // for none.
  void UpdateLogic() override { ++frames; }
};

TEST_F(BaseScriptTest, OnlyScriptsThatUpdateWantFrames) {
  Add("home");
  MainLoop::RunFrames(2);
  EXPECT_FALSE(engine::SceneManager::WantsFrames());
  Counter* counter = SceneObject::Create("counter")->Add<Counter>();
  MainLoop::RunFrames(3);
  EXPECT_EQ(counter->frames, 3);
  EXPECT_TRUE(engine::SceneManager::WantsFrames());
}

TEST_F(BaseScriptTest, HandledEventsEndWithTheScript) {
  SceneObject* object = SceneObject::Create("counter");
  const Ref<Counter> counter = object->Add<Counter>();
  const Ref<Counter> source = SceneObject::Create("source")->Add<Counter>();
  // Without a source the handler listens on the global bus, with one only on that source. The two
  // events below therefore reach one handler each, which makes 2.
  counter->Handle("ring", {counter, &Counter::Hear});
  counter->Handle("ring", {counter, &Counter::Hear}, source);
  BaseScript::EMIT("ring");
  source->EmitEvent("ring");
  EXPECT_EQ(counter->heard, 2);

  // Both handlers must go, or the bus and the source would go on calling a removed script.
  counter->DoRemove(false);
  EXPECT_FALSE(BaseScript::IS_ON("ring"));
  EXPECT_FALSE(source->IsOnEvent("ring"));
}

TEST_F(BaseScriptTest, AHandledSourceMayBeGoneFirst) {
  const Ref<Counter> counter = SceneObject::Create("counter")->Add<Counter>();
  SceneObject* object = SceneObject::Create("source");
  counter->Handle("ring", {counter, &Counter::Hear}, object->Add<Counter>());
  object->Destroy();
  MainLoop::RunFrame();
  // The counter still has a handler noted for the source that is gone; letting go of it must not
  // log an error.
  counter->Owner()->Destroy();
  MainLoop::RunFrame();
  EXPECT_TRUE(errors.empty());
}

TEST_F(BaseScriptTest, ValuesSignalWhenTheyAreNotTheVerySame) {
  const Ref<Counter> script = SceneObject::Create("script")->Add<Counter>();
  const Ref<Signals> signals = Make<Signals>(*script);
  // Kept in one variable so that both calls pass the very same value; an equal number made anew
  // signals again.
  const Value seven = 7;
  script->Set("lv", seven);
  script->Set("lv", seven);
  EXPECT_EQ(signals->paths, "lv;");
  script->Set("lv", 7);
  EXPECT_EQ(signals->paths, "lv;lv;") << "a new number is a new value";
  // The number is converted to the type asked for.
  EXPECT_EQ(script->GetAs<std::string>("lv"), "7");
  EXPECT_TRUE(script->Get("nothing").IsNone());

  signals->paths.clear();
  script->SetDATA(script);
  script->SetDATA(script);
  EXPECT_EQ(signals->paths, "__DATA;");
}

TEST_F(BaseScriptTest, AMessageIsAnEventOfTheScript) {
  const Ref<Counter> script = SceneObject::Create("script")->Add<Counter>();
  std::vector<Args> received;
  script->OnEvent("ring", EventCallback([&](const Args& args) { received.push_back(args); }));
  script->SetMSG({"ring", 3});
  script->SetMSG({"ring"});
  script->SetMSG({});
  // The first entry names the event and the rest are its arguments, so {"ring", 3} arrives as {3}
  // and {"ring"} as an empty list. The empty message raises no event, though it does replace the
  // last one.
  EXPECT_EQ(received, (std::vector<Args>{{3}, {}}));
  EXPECT_TRUE(script->MSG().empty());
}

class Card : public BaseScript {
 public:
  std::string title = "none";
  int Level() const { return level_; }
  void SetLevel(int level) {
    level_ = level;
    // Tells the listeners of the data context that this path has changed.
    PC("Level");
  }
  void CmdRaise() { SetLevel(level_ + 1); }
  void OnDeserialize() override { ++read; }
  int read = 0;

 private:
  int level_ = 1;
};
// Makes the members known by name; the access by name and the text form below rest on it.
const auto type = engine::Register<Card, BaseScript>("Card")
                      .Fields<&Card::title>()
                      .Property<&Card::Level, &Card::SetLevel>()
                      .Methods<&Card::CmdRaise>();

TEST_F(BaseScriptTest, MembersAreReachedByName) {
  const Ref<Card> card = SceneObject::Create("card")->Add<Card>();
  const Ref<Signals> signals = Make<Signals>(*card);

  // The flag asks for a member, and the text "5" is converted for the setter.
  card->Set("Level", "5", true);
  EXPECT_EQ(card->GetAs<int>("Level", true), 5);
  // Getting a method by its name calls it, so the level rises from 5 to 6, and there is no result
  // to return.
  EXPECT_TRUE(card->Get("CmdRaise", true).IsNoResult());
  EXPECT_EQ(card->Level(), 6);
  // One signal comes from the setter's 5 and one from the raise to 6; Set adds none of its own.
  EXPECT_EQ(signals->paths, "Level;Level;") << "only the setter tells";

  card->Set("Level", 9);
  EXPECT_EQ(card->Level(), 6) << "a value of that name is no member";
  card->Set("colour", "red", true);
  EXPECT_EQ(card->GetAs<std::string>("colour", true), "red") << "no such member: a value";
}

TEST_F(BaseScriptTest, AScriptIsWrittenAndReadAsOneText) {
  const Ref<Card> card = SceneObject::Create("card")->Add<Card>();
  card->title = "Old Oak";
  card->SetLevel(4);
  const std::string text = card->Serialize();

  const Ref<Card> copy = SceneObject::Create("copy")->Add<Card>();
  copy->Deserialize("");
  // An empty text is no state to read, so OnDeserialize isn't called.
  EXPECT_EQ(copy->read, 0);
  copy->Deserialize(text);
  EXPECT_EQ(copy->read, 1);
  EXPECT_EQ(copy->title, "Old Oak");
  EXPECT_EQ(copy->Level(), 4);
}

class Only : public SingletonScript<Only> {};

TEST_F(BaseScriptTest, TheFirstLivingInstanceStays) {
  EXPECT_EQ(Only::Instance(), nullptr);
  SceneObject* first = SceneObject::Create("first");
  Only* script = first->Add<Only>();
  Only* second = SceneObject::Create("second")->Add<Only>();
  // Adding a second script doesn't push out the first.
  EXPECT_EQ(Only::Instance(), script);
  first->Destroy();
  // The place is free as soon as the first is destroyed, without a frame, but the second doesn't
  // move up by itself; SetInstance has to name it.
  EXPECT_EQ(Only::Instance(), nullptr);
  Only::SetInstance(second);
  EXPECT_EQ(Only::Instance(), second);
}

}  // namespace
