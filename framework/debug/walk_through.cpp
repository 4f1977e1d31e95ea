/*
 * Carries out written steps by injecting input and running frames of the program's own loop. Play
 * splits a line into words, looks the step up by the first one, calls it and then asks
 * ExceptionLog whether an exception was logged meanwhile. Trouble is told by throwing Failure,
 * which ends a walk from a file but not one from the standard input. Steps that press go through
 * Reach, which waits until the object is there and a press would arrive at it; the place is kept
 * in pointer_ for the moves and the release that follow.
 */
#include "framework/debug/walk_through.h"

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <mutex>
#include <optional>
#include <thread>

#include "engine/core/log.h"
#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/core/time.h"
#include "engine/render/window.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene_manager.h"
#include "engine/ui/canvas.h"
#include "engine/ui/input_field.h"
#include "engine/ui/label.h"
#include "engine/ui/pointer.h"
#include "engine/ui/rect.h"
#include "engine/ui/toggle.h"
#include "framework/core/app.h"

using engine::InputEvent;
using engine::MainLoop;
using engine::SceneObject;
using engine::Vec2;
using engine::Window;

namespace {

// Each frame moves game time by this amount, however long it really took: "wait 2" is 60 frames on
// a slow machine and on a fast one.
constexpr float kFrameSeconds = 1.0f / 30;

// Made at the first call, so that steps can be added from anywhere without regard to the order in
// which globals are set up.
std::map<std::string, WalkThrough::Step, std::less<>>& Steps() {
  static std::map<std::string, WalkThrough::Step, std::less<>> steps;
  return steps;
}

// Words parted by blanks; quotes hold blanks together, and \n stands for a line break.
WalkThrough::Words SplitWords(const std::string& line) {
  WalkThrough::Words words;
  // Kept apart from the word's text so that a pair of quotes with nothing between them still makes
  // a word: expect UIBell/content "" has three, the last one empty.
  bool inWord = false, quoted = false;
  for (size_t i = 0; i < line.size(); ++i) {
    char c = line[i];
    if (!quoted && (c == ' ' || c == '\t' || c == '\r')) {
      inWord = false;
      continue;
    }
    // Begins a remark just where a word could begin: "tap a#b # note" gives "tap" and "a#b".
    if (!quoted && !inWord && c == '#') break;
    if (!std::exchange(inWord, true)) words.emplace_back();
    if (c == '"') {
      quoted = !quoted;
      continue;
    }
    // The character after a backslash is taken as it is, so \" puts a quote into the word without
    // ending the quoted part. A backslash at the very end of the line stands for itself.
    if (c == '\\' && i + 1 < line.size()) c = line[++i] == 'n' ? '\n' : line[i];
    words.back() += c;
  }
  return words;
}

double ToNumber(const std::string& word) {
  const std::optional<double> number = engine::ParseDouble(word);
  if (!number) throw WalkThrough::Failure("a number", "\"" + word + "\"");
  return *number;
}

Vec2 ToVec2(const WalkThrough::Words& words, size_t first) {
  // A missing word makes at() throw, which Play reports as a line that is too short: "tap
  // UIBell/map 40" ends up here without its second number.
  return {static_cast<float>(ToNumber(words.at(first))),
          static_cast<float>(ToNumber(words.at(first + 1)))};
}

// A pixel of the picture; none: a path.
std::optional<Vec2> ToPixel(const std::string& word) {
  const size_t comma = word.find(',');
  if (comma == word.npos) return {};
  const auto x = engine::ParseDouble(word.substr(0, comma));
  const auto y = engine::ParseDouble(word.substr(comma + 1));
  if (!x || !y) return {};
  // Pictures count from the top, the pointer from the bottom: on a screen 1000 high, "640,652"
  // becomes 640, 348.
  return Vec2{static_cast<float>(*x), Window::ScreenSize().y - static_cast<float>(*y)};
}

// Where a press is meant when it isn't the middle: "tap UIBell/map 40 -25".
Vec2 BesideOf(const WalkThrough::Words& words) {
  return words.size() > 2 ? ToVec2(words, 2) : Vec2();
}

std::string Quoted(const std::string& text) { return "\"" + text + "\""; }

// Whether the text is the wanted one, in which a star stands for anything.
bool Fits(std::string_view text, std::string_view wanted) {
  const size_t star = wanted.find('*');
  if (star == wanted.npos) return text == wanted;
  // The length is checked so that the parts before and after the star don't share characters:
  // "ab*ba" doesn't fit "aba", as 3 + 1 is less than 5. A second star is compared as a plain
  // character.
  return text.size() + 1 >= wanted.size() && text.starts_with(wanted.substr(0, star)) &&
         text.ends_with(wanted.substr(star + 1));
}

bool IsNamed(const SceneObject& object, const std::string& name) {
  return (WalkThrough::nameOf ? WalkThrough::nameOf(object) : object.Name()) == name;
}

// Searches depth first for the names in their order, but lets other objects stand between them:
// "UIBell/map" finds a map at any depth below UIBell. An inactive object hides what is below it. A
// match without the rest of the path below it doesn't end the search; its siblings are tried next.
SceneObject* FindBelow(const SceneObject& above, const WalkThrough::Words& names, size_t next) {
  for (SceneObject* child : above.Children()) {
    if (!child->IsActive()) continue;
    const bool matches = IsNamed(*child, names[next]);
    if (matches && next + 1 == names.size()) return child;
    if (SceneObject* found = FindBelow(*child, names, matches ? next + 1 : next)) return found;
  }
  return nullptr;
}

// Why a press in its middle doesn't reach the object; empty when it does.
std::string WhyOutOfReach(SceneObject& object) {
  const engine::Rect* rect = object.GetRect();
  if (!rect) return "an object without rectangle";
  const std::vector<SceneObject*> hits = engine::Canvas::HitTest(rect->WorldArea().Center());
  if (hits.empty()) return "nothing that takes a press";
  SceneObject& front = *hits.front();
  if (front.IsBelow(object)) return "";
  const auto hearer = [](SceneObject* pressed) {  // a text leaves the press to the button around it
    return engine::EventSystem::FindHandler(pressed, engine::EventKind::PointerClick);
  };
  const SceneObject* heard = hearer(&object);
  // If something hears clicks for the object, the object in front must lead to the same hearer, as
  // a text on the button does. If nothing does, it is enough that the object lies below the one
  // that was hit.
  const bool reaches = heard ? hearer(&front) == heard : object.IsBelow(front);
  return reaches ? "" : front.Path() + " above it";
}

void Point(InputEvent::Kind kind, Vec2 position) {
  Window::Inject({.kind = kind, .position = position});
}

engine::Key ToKey(const std::string& name) {
  using engine::Key;
  static const std::map<std::string, Key, std::less<>> keys{
      {"Enter", Key::Enter},   {"Escape", Key::Escape},    {"Tab", Key::Tab},
      {"Space", Key::Space},   {"Delete", Key::Delete},    {"Backspace", Key::Backspace},
      {"Left", Key::Left},     {"Right", Key::Right},      {"Up", Key::Up},
      {"Down", Key::Down},     {"Home", Key::Home},        {"End", Key::End},
      {"PageUp", Key::PageUp}, {"PageDown", Key::PageDown}};
  const auto found = keys.find(name);
  if (found != keys.end()) return found->second;
  if (name.size() != 1) throw WalkThrough::Failure("a key", Quoted(name));
  // A single character is its own key, with small letters made capital, so "key a" and "key A"
  // press the same one. The cast to unsigned char is needed because toupper isn't defined for
  // negative values.
  return static_cast<Key>(std::toupper(static_cast<unsigned char>(name[0])));
}

// The last exception in the program's log, from whatever thread.
class ExceptionLog {
 public:
  static void Hear(const engine::LogLine& line) {
    if (line.level != engine::LogLevel::Exception) return;
    const std::lock_guard guard(lock_);
    last_ = line.text + " " + line.stack;
  }
  // Empties the text too, so that one exception doesn't fail the later steps as well when playing
  // goes on after a failure.
  static std::string Take() {
    const std::lock_guard guard(lock_);
    return std::exchange(last_, {});
  }

 private:
  static inline std::mutex lock_;
  static inline std::string last_;
};

}  // namespace

// ---- the steps ----

struct BuiltInSteps {
  using Words = WalkThrough::Words;

  // The steps are lambdas in this struct because it is the friend of WalkThrough, which lets them
  // call private methods such as Press. It stands outside the unnamed namespace, or the friend
  // declaration would mean another type.
  static void Add() {
    WalkThrough::AddStep("scene", [](WalkThrough&, const Words& w) { App::ChangeScene(w.at(1)); });
    WalkThrough::AddStep("tap", [](WalkThrough& walk, const Words& w) {
      walk.Press(w.at(1), BesideOf(w));
      walk.Release();
    });
    WalkThrough::AddStep(
        "hold", [](WalkThrough& walk, const Words& w) { walk.Tap(w.at(1), ToNumber(w.at(2))); });
    WalkThrough::AddStep("point", [](WalkThrough& walk, const Words& w) { walk.PointAt(w.at(1)); });
    WalkThrough::AddStep(
        "press", [](WalkThrough& walk, const Words& w) { walk.Press(w.at(1), BesideOf(w)); });
    WalkThrough::AddStep("release", [](WalkThrough& walk, const Words&) { walk.Release(); });
    WalkThrough::AddStep(
        "drag", [](WalkThrough& walk, const Words& w) { walk.Drag(w.at(1), ToVec2(w, 2)); });
    WalkThrough::AddStep("type", [](WalkThrough& walk, const Words& w) {
      Window::Inject({.kind = InputEvent::Kind::Text, .text = w.at(1)});
      walk.Frame();
    });
    WalkThrough::AddStep("key", [](WalkThrough& walk, const Words& w) {
      Window::Inject({.kind = InputEvent::Kind::KeyDown, .key = ToKey(w.at(1))});
      // The key stays down for a frame, so that the program sees the press and the release one
      // after the other.
      walk.Frame();
      Window::Inject({.kind = InputEvent::Kind::KeyUp, .key = ToKey(w.at(1))});
      walk.Frame();
    });
    WalkThrough::AddStep("wait", [](WalkThrough& walk, const Words& w) {
      // A number always means a time, so an object whose whole path reads as a number can't be
      // waited for.
      if (engine::ParseDouble(w.at(1))) return walk.Wait(ToNumber(w[1]));
      walk.Find(w[1], w.size() > 2 ? ToNumber(w[2]) : WalkThrough::kUsualWait);
    });
    WalkThrough::AddStep("gone", [](WalkThrough& walk, const Words& w) {
      const std::string& path = w.at(1);
      // Passes at once if the object was never there; a walk that cares waits for it first.
      if (!walk.WaitUntil([&path] { return !WalkThrough::FindNow(path); })) {
        throw WalkThrough::Failure("nothing named " + path, "it");
      }
    });
    WalkThrough::AddStep("expect", [](WalkThrough& walk, const Words& w) {
      const std::string& path = w.at(1);
      const std::string& text = w.at(2);
      // Read once before the waiting, so that the failure can tell the last text seen even if the
      // object vanishes. The condition looks the object up anew each time, since frames in between
      // may replace it.
      std::string found = WalkThrough::TextOf(walk.Find(path));
      const auto matches = [&] {
        const SceneObject* object = WalkThrough::FindNow(path);
        if (object) found = WalkThrough::TextOf(*object);
        return object && Fits(found, text);
      };
      if (!walk.WaitUntil(matches)) throw WalkThrough::Failure(Quoted(text), Quoted(found));
    });
    WalkThrough::AddStep("expect-state", [](WalkThrough& walk, const Words& w) {
      walk.ExpectState(w.at(1), w.at(2));
    });
    WalkThrough::AddStep("picture",
                         [](WalkThrough& walk, const Words& w) { walk.Picture(w.at(1)); });
  }
};

// A later step takes the place of an earlier one with the same name. Run adds the built-in ones
// when it begins, so they win over those added before.
void WalkThrough::AddStep(std::string name, Step step) {
  Steps()[std::move(name)] = std::move(step);
}

Vec2 WalkThrough::Reach(const std::string& path) {
  if (const std::optional<Vec2> pixel = ToPixel(path)) return *pixel;
  // Held by a Ref because frames run between finding the object and reading its place.
  const Ref<SceneObject> object(&Find(path));
  Frame();  // a new object has no place yet
  if (!WaitUntil([&object] { return WhyOutOfReach(*object).empty(); })) {
    throw Failure("a press to reach it", WhyOutOfReach(*object));
  }
  return object->GetRect()->WorldArea().Center();
}

void WalkThrough::PointAt(const std::string& path, Vec2 beside) {
  // The offset is in design units and the pointer in pixels: with a scale of 2, "40 -25" moves it
  // 80 to the right and 50 down. The sum is stored because Release has no path of its own and lets
  // go where the pointer was last.
  pointer_ = Reach(path) + beside * Window::Scale();
  Point(InputEvent::Kind::PointerMove, pointer_);
  Frame();
}

void WalkThrough::Press(const std::string& path, Vec2 beside) {
  PointAt(path, beside);
  Point(InputEvent::Kind::PointerDown, pointer_);
  Frame();
}

void WalkThrough::Release() {
  Point(InputEvent::Kind::PointerUp, pointer_);
  Frame();
}

void WalkThrough::Tap(const std::string& path, double seconds) {
  Press(path);
  if (seconds > 0) Wait(seconds);
  Release();
}

void WalkThrough::Drag(const std::string& path, Vec2 way) {
  constexpr int kMoves = 8;
  Press(path);
  // The way is split into eight moves with a frame after each, so the program sees a movement and
  // not a jump: 0 -300 at a scale of 1 is eight times -37.5.
  const Vec2 step = way * (Window::Scale() / kMoves);
  for (int i = 0; i < kMoves; ++i) {
    pointer_ = pointer_ + step;
    Point(InputEvent::Kind::PointerMove, pointer_);
    Frame();
  }
  Release();
}

// Waits for the object but not for its state, which has to be right at the moment the object is
// found.
void WalkThrough::ExpectState(const std::string& path, const std::string& state) {
  const SceneObject& object = Find(path);
  const std::string found = [&] {
    if (state == "on" || state == "off") {
      const engine::Toggle* toggle = object.Get<engine::Toggle>();
      return toggle ? toggle->IsOn() ? "on" : "off" : "no toggle";
    }
    const engine::Control* control = object.Get<engine::Control>();
    return control ? control->IsInteractable() ? "enabled" : "disabled" : "no control";
  }();
  if (found != state) throw Failure(state, found);
}

void WalkThrough::Picture(const std::string& name) {
  std::filesystem::create_directories("pictures");
  // Has to come before the frame, whose drawing the picture shows.
  MainLoop::Redraw();
  Frame();
  Window::SavePicture("pictures/" + name_ + "-" + name + ".png");
}

// ---- finding and waiting ----

SceneObject* WalkThrough::FindNow(std::string_view path) {
  return FindBelow(engine::SceneManager::Root(), engine::text::Split(path, '/'), 0);
}

SceneObject& WalkThrough::Find(const std::string& path, double seconds) {
  SceneObject* found = nullptr;
  if (!WaitUntil([&] { return (found = FindNow(path)) != nullptr; }, seconds)) {
    throw Failure(path, "nothing of that name");
  }
  return *found;
}

std::string WalkThrough::TextOf(const SceneObject& object) {
  // The field is asked before any label below it, so its own text wins. An object without text
  // yields an empty string.
  if (const auto* field = object.Get<engine::InputField>()) return field->Text();
  const engine::Label* label = object.GetBelow<engine::Label>();
  return label ? engine::text::WithoutTags(label->Text()) : std::string();
}

void WalkThrough::Frame() {
  const double start = engine::Time::Real();
  MainLoop::RunFrame(kFrameSeconds);
  // Without a display nobody watches, and frames follow each other as fast as they can.
  if (!Window::HasDisplay()) return;
  // Negative when the frame took longer than its share; sleeping then returns at once.
  const std::chrono::duration<double> rest(start + kFrameSeconds - engine::Time::Real());
  std::this_thread::sleep_for(rest);
}

// Gives up only when both limits are passed. Without a display, 5 seconds of game time can go by
// in a moment, while files still load on other threads at the pace of the clock. The condition is
// tested before the first frame, so one that already holds costs none.
bool WalkThrough::WaitUntil(const std::function<bool()>& condition, double seconds) {
  const double start = engine::Time::Real();
  for (double waited = 0; !condition(); waited += kFrameSeconds) {
    if (MainLoop::IsQuitting()) return false;
    if (waited > seconds) {
      if (engine::Time::Real() - start > patience) return false;
      // The game's limit is used up and only the clock's counts now: the pause leaves the
      // processor to the other threads.
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    Frame();
  }
  return true;
}

bool WalkThrough::WaitOutside(const std::function<bool()>& condition) {
  const double start = engine::Time::Real();
  while (!condition()) {
    if (MainLoop::IsQuitting() || engine::Time::Real() - start > patience) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // A frame of no length keeps the program running while game time stands still, which is why
    // the clock is the only limit here.
    MainLoop::RunFrame(0);
  }
  return true;
}

void WalkThrough::Wait(double seconds) {
  for (double waited = 0; waited < seconds && !MainLoop::IsQuitting(); waited += kFrameSeconds) {
    Frame();
  }
}

// ---- the walk ----

WalkThrough::WalkThrough(const std::string& file)
    : name_(std::filesystem::path(file).stem().string()) {}

void WalkThrough::Play(const std::string& line) {
  const Words words = SplitWords(line);
  if (words.empty()) return;
  // Asked before a step and not after it, so a walk may close the program with its last step. A
  // Wait cut short by quitting returns quietly, and the next step fails here.
  if (MainLoop::IsQuitting()) throw Failure("the program to go on", "that it was closed");
  const auto step = Steps().find(words.front());
  if (step == Steps().end()) throw Failure("a step", Quoted(words.front()));
  try {
    step->second(*this, words);
  } catch (const std::out_of_range&) {
    throw Failure("more words", "the end of the line");
  }
  if (const std::string found = ExceptionLog::Take(); !found.empty()) {
    throw Failure("no exception", found);
  }
}

// Tells each failure where the answers are read, and "done" after each step.
void WalkThrough::PlayInput() {
  // Quitting is asked about first, since getline would block until another line comes.
  for (std::string line; !MainLoop::IsQuitting() && std::getline(std::cin, line);) {
    try {
      Play(line);
      std::puts("done");
    } catch (const std::exception& fault) {
      std::printf("%s\n", fault.what());
    }
    // Output to a pipe is buffered, and whoever waits for the answer before sending the next step
    // would never see it.
    std::fflush(stdout);
  }
}

bool WalkThrough::Run(const std::string& file) {
  BuiltInSteps::Add();
  WalkThrough walk(file);
  // Set before the wait for the start, so that an exception during it fails the first step.
  const int hook = engine::Log::AddHook(&ExceptionLog::Hear);

  std::string line;
  int number = 0;
  bool passed = true;
  try {
    walk.WaitUntil([] { return App::Started() || App::StartFailed(); });
    if (!App::Started()) throw Failure("the program to start", "that it doesn't");
    if (file == "-") {
      walk.PlayInput();
    } else {
      for (std::ifstream steps(file); std::getline(steps, line);) {
        ++number;
        walk.Play(line);
      }
    }
  } catch (const std::exception& fault) {
    passed = false;
    // The number is still 0 and the line empty if the program didn't start. The message goes out
    // before the picture is tried, so it doesn't depend on it.
    std::fprintf(stderr, "%s:%d: %s\n  %s\n", file.c_str(), number, line.c_str(), fault.what());
    engine::Guarded("the picture of the failure", [&walk] { walk.Picture("failed"); });
  }
  engine::Log::RemoveHook(hook);
  return passed;
}
