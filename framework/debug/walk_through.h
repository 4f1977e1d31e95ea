// Plays a text file of plain steps against the running program, the way a player would: with the
// pointer and the keyboard. One step a line, "#" begins a remark:
//
//   scene menu                          opens a scene
//   tap UIBell/BtnRing                  an object by its name, below others by theirs
//   tap UIBell/map 40 -25               so many design units from its middle
//   drag UIBell/guests 0 -300           by so many design units
//   hold UIBell/BtnRing 1.5             presses for so many seconds
//   point UIBell/BtnRing                moves the pointer there
//   press UIBell/BtnRing                and presses, until
//   release
//   type "Old Oak"                      into the field that has the keyboard
//   key Enter                           Enter, Escape, Tab, Backspace, Delete, arrows, a character
//   wait 2                              seconds of game time
//   wait UIBell                         until it is there
//   wait UIResult 90                    which may take so many seconds of game time
//   gone UIBell                         until it is not
//   expect UIBell/content "Nobody."     what it says; a * stands for what may differ: "* guests"
//   expect-state UIBell/BtnRing off     on, off (toggles); enabled, disabled
//   picture bell                        writes pictures/<name of the file>-bell.png
//
// "640,652" in place of a path is a pixel of the picture, from its top left.
//
// A step waits a few seconds for what it needs. The first one that fails ends the walk, and so does
// an exception in the program's log. Steps from the standard input, "-", go on after a failure:
// for whoever plays by hand, picture by picture.
#pragma once

#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"

namespace engine {
class SceneObject;
}

class WalkThrough {
 public:
  // Whether every step passed. Tells on the error output what failed, and writes a picture of it.
  static bool Run(const std::string& file);

  // Steps that other rooms add, as "open" for windows. The first word is the step's name.
  using Words = std::vector<std::string>;
  using Step = std::function<void(WalkThrough& walk, const Words& words)>;
  static void AddStep(std::string name, Step step);

  // What paths call an object: its name, unless another room knows a better one.
  static inline std::function<std::string(const engine::SceneObject&)> nameOf;

  // Seconds of the clock that a step waits at least, since other threads load files meanwhile.
  static inline double patience = 20;

  // ---- for steps ----

  // What was expected, and what was there instead.
  class Failure : public std::runtime_error {
   public:
    Failure(const std::string& expected, const std::string& found)
        : std::runtime_error("expected " + expected + ", found " + found) {}
  };

  // Lets frames pass until the condition holds; false when it didn't within so many seconds of the
  // game, and `patience` of the clock.
  static constexpr double kUsualWait = 5;
  bool WaitUntil(const std::function<bool()>& condition, double seconds = kUsualWait);
  // The same while the game's time stands still, for what happens outside the program.
  bool WaitOutside(const std::function<bool()>& condition);
  void Wait(double seconds);

  void Play(const std::string& line);  // a step, as it would stand in the file

  // An active object by its path; throws when it doesn't appear.
  engine::SceneObject& Find(const std::string& path, double seconds = kUsualWait);
  static engine::SceneObject* FindNow(std::string_view path);

  // The text on an object or below it, without markup.
  static std::string TextOf(const engine::SceneObject& object);

 private:
  explicit WalkThrough(const std::string& file);
  void PlayInput();
  void Picture(const std::string& name);
  void Frame();

  engine::Vec2 Reach(const std::string& path);  // where a press reaches the object
  void PointAt(const std::string& path, engine::Vec2 beside = {});
  void Press(const std::string& path, engine::Vec2 beside = {});
  void Release();
  void Tap(const std::string& path, double seconds = 0);
  void Drag(const std::string& path, engine::Vec2 way);
  void ExpectState(const std::string& path, const std::string& state);
  friend struct BuiltInSteps;

  engine::Vec2 pointer_;
  std::string name_;  // of the file, without folder and ending
};
