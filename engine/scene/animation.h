// Named animations of an object: how a window pops in, how it goes, how a mark pulses. They are
// described once, in the theme (which is read when first needed) or in code, and played by the
// Animator of each object.
//
//   <Animation name="window">
//     <State name="open" seconds="0.25">
//       <Track property="scale" from="0.8" to="1" ease="OutBack"/>
//       <Track property="alpha" from="0" to="1" end="0.5"/>
//     </State>
//   </Animation>
//
// Properties are x, y, scale, scale-x, scale-y and rotation, or a registered number of any script
// on the object, such as alpha. x and y count from where the object stood when the state began.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/script.h"
#include "engine/scene/tween.h"

namespace engine {

struct AnimationTrack {
  std::string property;
  float from = 0, to = 1;
  Ease ease = Ease::OutQuad;
  float begin = 0, end = 1;  // the share of the state's time in which it moves
};

struct AnimationState {
  float seconds = 0.25f;
  bool loops = false;
  std::string when;  // starts by itself when this parameter becomes true; "!name" when false
  std::vector<AnimationTrack> tracks;
};

class Animation {
 public:
  std::map<std::string, AnimationState, std::less<>> states;

  // By name, for all animators. Null for an unknown one.
  static const Animation* Find(std::string_view name);
  static void Add(std::string name, Animation animation);
  static void Load(const std::string& path);  // every <Animation> of an XML file
};

class Animator : public Script {
 public:
  ~Animator() override { Stop(); }

  const std::string& AnimationName() const { return name_; }
  void SetAnimationName(std::string name) { name_ = std::move(name); }

  bool HasState(std::string_view state) const;
  void Play(std::string_view state);  // from its start; an unknown one counts as finished
  const std::string& State() const { return state_; }
  float NormalizedTime() const;  // of the state; above 1 when it has finished
  bool IsFinished() const { return NormalizedTime() > 1; }
  void Stop();  // leaves everything where it is

  void SetBool(std::string_view parameter, bool value);

  // Windows also open and close while the game is paused.
  bool realTime = true;
  std::string plays;  // a state that begins by itself, whenever the object appears

  // ---- the frame loop's part ----
  static void RunFrame();
  static bool IsIdle();  // none plays

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  const AnimationState* Find(std::string_view state) const;
  void Advance(float seconds);
  void Apply(float share);
  void SetMember(const std::string& name, float value);

  std::string name_ = "window";
  std::string state_;
  std::optional<AnimationState> playing_;
  float time_ = 0;
  int64_t startFrame_ = 0;
  Vec3 start_;
  std::map<std::string, bool, std::less<>> parameters_;
};

}  // namespace engine
