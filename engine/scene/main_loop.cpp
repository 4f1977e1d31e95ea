#include "engine/scene/main_loop.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <thread>

#include "engine/core/log.h"
#include "engine/core/main_queue.h"
#include "engine/core/task.h"
#include "engine/core/time.h"
#include "engine/platform/preferences.h"
#include "engine/render/window.h"
#include "engine/scene/animation.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/timed_calls.h"
#include "engine/scene/tween.h"

namespace engine {
namespace {

constexpr double kLongestFrame = 0.25;  // seconds; longer than an idle one
constexpr double kIdleFrame = 0.1;      // while scripts want frames but nothing moves
constexpr double kLongestSleep = 60;

struct Loop {
  std::array<std::vector<std::function<void()>>, 4> steps;
  std::vector<InputEvent> events;
  int frameRate = 30;
  bool redraw = true;
  bool drew = false;  // what moved in this frame may move on in the next
  bool quitting = false;
  std::atomic<bool> sleeping = false;
};

Loop& TheLoop() {
  static Loop* loop = new Loop;
  return *loop;
}

void Run(MainLoop::Step step) {
  for (const auto& work : TheLoop().steps[static_cast<size_t>(step)]) Guarded("frame", work);
}

// What the window says about the program as a whole.
void Hear(const InputEvent& event) {
  switch (event.kind) {
    case InputEvent::Kind::Close:
      return MainLoop::Quit();
    case InputEvent::Kind::Focused:
    case InputEvent::Kind::Unfocused:
      return SceneManager::SetFocused(event.kind == InputEvent::Kind::Focused);
    case InputEvent::Kind::Hidden:
      SceneManager::SetPaused(true);
      return Preferences::FlushShared();
    case InputEvent::Kind::Shown:
      SceneManager::SetPaused(false);
      return MainLoop::Redraw();
    case InputEvent::Kind::Resized:
      return MainLoop::Redraw();
    default:
      return;
  }
}

// How long the loop may sleep; 0 while anything moves.
double IdleTime() {
  if (TheLoop().drew || MainLoop::NeedsDraw() || SceneManager::IsLoading()) return 0;
  if (!MainLoop::Events().empty()) return 0;  // the next frame may tell of a press
  if (!Tween::IsIdle() || !Animator::IsIdle()) return 0;
  double time = SceneManager::WantsFrames() ? kIdleFrame : kLongestSleep;
  if (const auto next = TimedCalls::UntilNext()) time = std::min(time, *next);
  return std::min({time, TaskScheduler::SecondsUntilDue(), MainQueue::SecondsUntilDue()});
}

void SleepWhileIdle() {
  TheLoop().sleeping = true;  // before the queue is asked: a later post wakes the loop
  Window::WaitForEvents(static_cast<float>(IdleTime()));
  TheLoop().sleeping = false;
}

void SleepUntil(double time) {
  const std::chrono::duration<double> rest(time - Time::Real());
  if (rest.count() > 0) std::this_thread::sleep_for(rest);
}

}  // namespace

void MainLoop::Add(Step step, std::function<void()> work) {
  TheLoop().steps[static_cast<size_t>(step)].push_back(std::move(work));
}

const std::vector<InputEvent>& MainLoop::Events() { return TheLoop().events; }

void MainLoop::RunFrame(float seconds) {
  Time::BeginFrame(seconds);
  TheLoop().events = Window::TakeEvents();
  for (const InputEvent& event : TheLoop().events) Hear(event);
  ::engine::Run(Step::Input);
  SceneManager::RunFixedSteps(Time::RealDelta());
  MainQueue::Drain();
  ::engine::Run(Step::Pointer);
  SceneManager::RunFrame();
  TimedCalls::RunDue();
  TaskScheduler::RunNextFrame();
  Tween::RunFrame();
  Animator::RunFrame();
  SceneManager::RunAfterFrame();
  ::engine::Run(Step::Layout);
  TheLoop().drew = NeedsDraw();
  if (TheLoop().drew) {
    TheLoop().redraw = false;  // what drawing itself changes shows in the next frame
    ::engine::Run(Step::Draw);
  }
  TaskScheduler::RunEndOfFrame();
  SceneManager::RemoveDestroyed();
}

void MainLoop::RunFrames(int count, float seconds) {
  for (int i = 0; i < count; ++i) RunFrame(seconds);
}

void MainLoop::Run() {
  MainQueue::SetWakeUp(&Wake);
  double last = Time::Real();
  while (!std::exchange(TheLoop().quitting, false)) {
    const double start = Time::Real();
    const double frame = 1.0 / FrameRate();
    double passed = start - std::exchange(last, start);
    if (passed > kLongestFrame) {
      // After a sleep or a stall the clocks jump, but no frame sees the jump as its own length.
      Time::Skip(static_cast<float>(passed - frame));
      passed = frame;
    }
    RunFrame(static_cast<float>(passed));
    if (!IsQuitting()) SleepWhileIdle();
    SleepUntil(start + frame);
  }
  MainQueue::SetWakeUp(nullptr);
}

int MainLoop::FrameRate() { return TheLoop().frameRate; }
void MainLoop::SetFrameRate(int framesPerSecond) {
  TheLoop().frameRate = std::clamp(framesPerSecond, 1, 1000);
}

void MainLoop::Quit() { TheLoop().quitting = true; }
bool MainLoop::IsQuitting() { return TheLoop().quitting; }

void MainLoop::End() {
  SceneManager::TellQuitting();
  Preferences::FlushShared();
  SceneManager::Clear();
  TaskScheduler::StopAll();
  Tween::Clear();
  TimedCalls::Clear();
  MainQueue::Shutdown();
  Preferences::CloseShared();
}

void MainLoop::Wake() {
  if (TheLoop().sleeping) Window::Wake();
}

void MainLoop::Redraw() { TheLoop().redraw = true; }
bool MainLoop::NeedsDraw() { return TheLoop().redraw || (Window::IsOpen() && Window::NeedsDraw()); }

}  // namespace engine
