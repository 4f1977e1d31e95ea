// The picture of a thing or a person, with small texts in its corners: level or number below, stars
// above, and whatever a screen likes on the left.
//
//   <Use template="UIIcon" name="weapon"/>
//   window->Get<IconCtrl>("weapon")->SetThing(&sword);
//
// Things open their information when they are pressed.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "framework/core/base_script.h"
#include "ui/framework/controls/icon_subject.h"

class TextCtrl;

class IconCtrl : public BaseScript {
 public:
  // What the game puts in: how a thing is made of an id, and what a press on one opens.
  static inline std::function<Ref<Object>(const std::string& id)> createThing;
  static inline std::function<void(IIconSubject& thing)> showThing;

  // ---- parts, from the template ----
  Weak<TextCtrl> up, down, left;

  // ---- what it shows; the same thing again changes nothing ----
  void SetThingId(const std::string& id);
  void SetThing(IIconSubject* thing);
  void SetRole(IIconSubject* role);

  // ---- parts of it; numbers hide at 0 ----
  void SetSprite(Ref<engine::Sprite> sprite);
  void SetQuality(int quality);  // colours the lower text, and the frame of a cell
  void SetLevel(int level);      // the lower text, until another thing comes
  void SetStar(int stars);       // the upper text, until another thing comes
  void SetDown(int number);      // the lower text
  void SetUp(int number);        // the upper text
  void SetUpString(const std::string& text);
  void SetLeft(const std::string& text);

 private:
  void ShowRank(const std::optional<IIconSubject::Rank>& rank);
  void SetFrame(std::string style);
  void OpenOnClick(bool on);
  void OnIconClick(const Args& args);

  std::string thingId_;
  Ref<Object> made_;          // of that id
  WeakFace<IIconSubject> t_;  // the thing that is shown
  bool levelIsShown_ = false;
  bool starIsShown_ = false;
};
