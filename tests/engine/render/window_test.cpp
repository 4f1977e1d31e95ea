/*
 * The window is used without a display, through its offscreen mode, and checked for its screen
 * size, its saved pictures and the events it hands out. Events come in by Inject, through SDL's
 * queue or by a signal, and TakeEvents returns them in order and empties the queue. The window is
 * one shared object, so each test that needs it opens it and the fixture closes it again.
 */
#include "engine/render/window.h"

#include <SDL.h>
#include <SDL_image.h>
#include <signal.h>

#include "tests/engine/render/painting_test.h"
#include "tests/support/temp_folder.h"

namespace engine {

class WindowTest : public PaintingTest {
 protected:
  // This runs before the destructor of the base, which then sets the size of a window that is
  // already closed.
  ~WindowTest() override { Window::Close(); }
};

TEST_F(WindowTest, TheScreenIsTheLargestPartOfTheDesignsShape) {
  // The screen keeps the shape of 16 to 9: a width of 1000 allows a height of 562.5, rounded to
  // 563, and a height of 720 allows a width of 1280 however wide the window is.
  const struct {
    int width, height;
    Vec2 screen;
  } cases[] = {{1280, 720, {1280, 720}},
               {1920, 1080, {1920, 1080}},
               {1000, 1000, {1000, 563}},
               {3000, 720, {1280, 720}},
               {640, 360, {640, 360}}};
  for (const auto& [width, height, screen] : cases) {
    Window::Resize(width, height);
    EXPECT_EQ(Window::ScreenSize(), screen) << width << " x " << height;
  }
}

TEST_F(WindowTest, APictureOfTheFrameLeavesOutTheBars) {
  TempFolder folder;
  Window::Open({.width = 1280, .height = 1000, .offscreen = true});
  list.Clear();
  // Only the lowest row of the screen is red. In the window 140 rows of bar lie below it, so a
  // picture that took in the bars would be 1000 high.
  list.Fill({{0, 0}, {1280, 1}}, kRed);
  Window::Draw(list);
  Window::SavePicture(folder / "frame.png");
  // Nothing but the picture may be left in the folder.
  EXPECT_EQ(Files::List(folder.Path()), std::vector<std::string>{"frame.png"});

  SDL_Surface* const picture = IMG_Load((folder / "frame.png").c_str());
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->w, 1280);
  EXPECT_EQ(picture->h, 720);
  // The rows of a surface run from the top down, so the lowest is 719. They may be padded, so the
  // step is the pitch and not the width.
  const uint8_t* const lowest = static_cast<const uint8_t*>(picture->pixels) + 719 * picture->pitch;
  EXPECT_EQ((Color{lowest[0], lowest[1], lowest[2]}), kRed);
  SDL_FreeSurface(picture);
  EXPECT_THROW(Window::SavePicture(folder / "no/such/folder.png"), std::exception);
}

TEST_F(WindowTest, InjectedEventsComeInOrder) {
  Window::Open({.offscreen = true});
  // Opening the window may queue events of its own, which must not be counted below.
  Window::TakeEvents();
  Window::Inject({.kind = InputEvent::Kind::PointerDown, .position = {5, 6}});
  Window::Inject({.kind = InputEvent::Kind::Text, .text = "春"});
  const std::vector<InputEvent> events = Window::TakeEvents();
  ASSERT_EQ(events.size(), 2u);
  EXPECT_EQ(events[0].position, (Vec2{5, 6}));
  EXPECT_EQ(events[1].text, "春");
  EXPECT_TRUE(Window::TakeEvents().empty());
}

TEST_F(WindowTest, FingersAreNumberedInTheOrderOfTheirTouch) {
  Window::Open({.width = 1280, .height = 1000, .offscreen = true});  // bars of 140 units
  Window::TakeEvents();
  // SDL gives the place of a finger as a share of the window, from its top left corner. A y of
  // 0.14 is 140 pixels down, just below the upper bar, and so 720 on the screen; 0.86 is 0.
  const auto touch = [](uint32_t type, SDL_FingerID id, float x, float y) {
    SDL_Event event = {};
    event.tfinger = {.type = type, .fingerId = id, .x = x, .y = y};
    SDL_PushEvent(&event);
  };
  touch(SDL_FINGERDOWN, 70, 0.5f, 0.5f);
  touch(SDL_FINGERDOWN, 71, 0.25f, 0.14f);
  touch(SDL_FINGERUP, 70, 0.5f, 0.5f);
  touch(SDL_FINGERDOWN, 72, 1, 0.86f);
  // A finger takes the lowest free number. When finger 70 lifts, 1 is free again and goes to
  // finger 72, while 71 keeps 2.
  const struct {
    InputEvent::Kind kind;
    int pointer;
    Vec2 position;
  } expected[] = {{InputEvent::Kind::PointerDown, 1, {640, 360}},
                  {InputEvent::Kind::PointerDown, 2, {320, 720}},
                  {InputEvent::Kind::PointerUp, 1, {640, 360}},
                  {InputEvent::Kind::PointerDown, 1, {1280, 0}}};
  const std::vector<InputEvent> events = Window::TakeEvents();
  ASSERT_EQ(events.size(), std::size(expected));
  for (size_t i = 0; i < events.size(); ++i) {
    EXPECT_EQ(events[i].kind, expected[i].kind) << i;
    EXPECT_EQ(events[i].pointer, expected[i].pointer) << i;
    EXPECT_NEAR(events[i].position.x, expected[i].position.x, 0.01) << i;
    EXPECT_NEAR(events[i].position.y, expected[i].position.y, 0.01) << i;
  }
}

TEST_F(WindowTest, AKeyKnowsWhatWasHeldWithIt) {
  Window::Open({.offscreen = true});
  Window::TakeEvents();
  SDL_Event event = {};
  // Pushing an event doesn't change SDL's own record of held keys, so the shift can only come from
  // the event's mod.
  event.key = {.type = SDL_KEYDOWN, .state = SDL_PRESSED};
  event.key.keysym = {.sym = SDLK_TAB, .mod = KMOD_LSHIFT};  // which is up again by now
  SDL_PushEvent(&event);
  const std::vector<InputEvent> events = Window::TakeEvents();
  ASSERT_EQ(events.size(), 1u);
  EXPECT_EQ(events[0].key, Key::Tab);
  EXPECT_TRUE(events[0].shift);
  EXPECT_FALSE(events[0].control);
}

TEST_F(WindowTest, BeingToldToEndAsksToClose) {
  Window::Open({.offscreen = true});
  Window::TakeEvents();
  // By default this signal ends the program, so something must catch it by now. raise returns only
  // after the handler has run, so the event can be taken at once.
  raise(SIGTERM);
  const std::vector<InputEvent> events = Window::TakeEvents();
  ASSERT_EQ(events.size(), 1u);
  EXPECT_EQ(events[0].kind, InputEvent::Kind::Close);
}

TEST_F(WindowTest, WithoutADisplayOpeningFails) {
  // The value is copied because setenv may make the pointer from getenv invalid.
  const std::string before = getenv("DISPLAY") ? getenv("DISPLAY") : "";
  setenv("DISPLAY", ":no-such", 1);
  // Naming the driver keeps SDL from falling back on another one that needs no display.
  setenv("SDL_VIDEODRIVER", "x11", 1);
  EXPECT_THROW(Window::Open({}), std::runtime_error);
  EXPECT_FALSE(Window::IsOpen());
  unsetenv("SDL_VIDEODRIVER");
  before.empty() ? unsetenv("DISPLAY") : setenv("DISPLAY", before.c_str(), 1);
}

}  // namespace engine
