/*
 * Changes the place, scale, rotation and script members of scene objects over time. Descriptions
 * sit in one shared map, filled by the theme at the first look-up and by Add. Play copies a state
 * into the animator and puts it on a shared list of raw pointers. RunFrame goes through that list,
 * Advance turns elapsed seconds into a share of the state, and Apply writes each track's value at
 * that share. Stop takes the animator off the list, and the destructor calls it, so no dead one
 * stays there.
 */
#include "engine/scene/animation.h"

#include <algorithm>
#include <cmath>
#include <pugixml.hpp>

#include "engine/core/log.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/core/time.h"
#include "engine/platform/files.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

std::map<std::string, Animation, std::less<>>& All() {
  static std::map<std::string, Animation, std::less<>> all;
  return all;
}

// The flag is set before loading, so a theme that fails isn't tried again. Theme entries replace
// animations that code added under the same names before the first look-up.
void LoadThemeOnce() {
  static bool isLoaded = false;
  if (std::exchange(isLoaded, true)) return;
  const std::string theme = Files::ShippedFolder() + "skin/theme.xml";
  if (Files::Exists(theme)) Animation::Load(theme);
}

std::vector<Animator*>& Playing() {
  static auto* playing = new std::vector<Animator*>;  // scripts may outlive every static object
  return *playing;
}

Ease EaseNamed(std::string_view name) {
  const int64_t* ease = EnumNames::Find(typeid(Ease), name);
  if (!ease && !name.empty()) Log::Error("there is no ease named " + std::string(name));
  return ease ? static_cast<Ease>(*ease) : Ease::OutQuad;
}

AnimationState ReadState(const pugi::xml_node& from) {
  AnimationState state;
  state.seconds = from.attribute("seconds").as_float(state.seconds);
  state.loops = from.attribute("loops").as_bool();
  state.when = from.attribute("when").value();
  for (const pugi::xml_node& track : from.children("Track")) {
    state.tracks.push_back({.property = track.attribute("property").value(),
                            .from = track.attribute("from").as_float(),
                            .to = track.attribute("to").as_float(1),
                            .ease = EaseNamed(track.attribute("ease").value()),
                            .begin = track.attribute("begin").as_float(0),
                            .end = track.attribute("end").as_float(1)});
  }
  return state;
}

// `own` is the track's own progress, 0 before begin and 1 after end. With begin 0 and end 0.5, a
// share of 0.25 gives 0.5. A track of no length can't be divided by, so it jumps to 1 at begin.
float ValueAt(const AnimationTrack& track, float share) {
  const float length = track.end - track.begin;
  const float own = length > 0 ? std::clamp((share - track.begin) / length, 0.0f, 1.0f)
                               : static_cast<float>(share >= track.begin);
  return track.from + (track.to - track.from) * Eased(track.ease, own);
}

}  // namespace

// ---- descriptions ----

const Animation* Animation::Find(std::string_view name) {
  LoadThemeOnce();
  const auto found = All().find(name);
  return found == All().end() ? nullptr : &found->second;
}

void Animation::Add(std::string name, Animation animation) {
  All()[std::move(name)] = std::move(animation);
}

void Animation::Load(const std::string& path) {
  const std::string text = Files::ReadText(path);
  pugi::xml_document document;
  const auto result = document.load_string(text.c_str());
  if (!result) {
    const std::string line = std::to_string(text::LineAt(text, result.offset));
    return Log::Error(path + ":" + line + ": " + result.description());
  }
  for (const pugi::xml_node& entry : document.document_element().children("Animation")) {
    Animation animation;
    for (const pugi::xml_node& state : entry.children("State")) {
      animation.states[state.attribute("name").value()] = ReadState(state);
    }
    Add(entry.attribute("name").value(), std::move(animation));
  }
}

// ---- playing ----

const AnimationState* Animator::Find(std::string_view state) const {
  const Animation* animation = Animation::Find(name_);
  if (!animation) return nullptr;
  const auto found = animation->states.find(state);
  return found == animation->states.end() ? nullptr : &found->second;
}

bool Animator::HasState(std::string_view state) const { return Find(state) != nullptr; }

// An unknown state is still recorded in state_, but playing_ stays empty, so NormalizedTime
// reports it as finished.
void Animator::Play(std::string_view state) {
  Stop();
  state_ = state;
  time_ = 0;
  startFrame_ = Time::Frame();
  const AnimationState* found = Find(state);
  if (!found || !Owner()) return;
  // A copy, so that a later Add under the same name can't change the tracks while they play.
  playing_ = *found;
  start_ = Owner()->LocalPosition();
  Playing().push_back(this);
  Apply(0);
}

void Animator::Stop() {
  std::erase(Playing(), this);
  playing_.reset();
}

// Without a playing state this gives kFinished, also after an early Stop. For a looping state it
// keeps growing, so it passes 1 after the first round.
float Animator::NormalizedTime() const {
  constexpr float kFinished = 2;  // anything above 1
  if (!playing_) return kFinished;
  return playing_->seconds > 0 ? time_ / playing_->seconds : kFinished;
}

// The first call for a parameter counts as a change even with false: SetBool("open", false) then
// looks for a state whose `when` is "!open". Repeating a value does nothing, so a playing state
// isn't restarted. Of several matching states, the first by name plays.
void Animator::SetBool(std::string_view parameter, bool value) {
  const auto [entry, isNew] = parameters_.try_emplace(std::string(parameter), false);
  if (entry->second == value && !isNew) return;
  entry->second = value;
  const Animation* animation = Animation::Find(name_);
  if (!animation) return;
  const std::string when = value ? entry->first : "!" + entry->first;
  for (const auto& [name, state] : animation->states) {
    if (state.when == when) return Play(std::string(name));
  }
}

void Animator::OnEnabled() {
  if (!plays.empty()) Play(plays);
}

void Animator::OnDisabled() {
  // Whoever waits for the end must not wait for ever, and the object must not stay half faded.
  if (playing_) Apply(1);
  Stop();
}

// With a length of 0.25 seconds and 0.3 passed, the share is 1.2: a loop applies about 0.2, while
// any other state is held at 1 and so ends exactly. Stop comes after Apply, which needs the tracks
// that Stop clears.
void Animator::Advance(float seconds) {
  time_ += seconds;
  const float share = NormalizedTime();
  if (playing_->loops) {
    Apply(share - std::floor(share));
  } else {
    Apply(std::min(share, 1.0f));
    if (share >= 1) Stop();
  }
}

// Position and scale are read afresh for each track, so x and y tracks of one state don't undo
// each other. An x value of 5 from a start at 100 gives 105.
void Animator::Apply(float share) {
  SceneObject& object = *Owner();
  for (const AnimationTrack& track : playing_->tracks) {
    const float value = ValueAt(track, share);
    const Vec3 place = object.LocalPosition();
    const Vec3 scale = object.LocalScale();
    if (track.property == "x") {
      object.SetLocalPosition({start_.x + value, place.y, place.z});
    } else if (track.property == "y") {
      object.SetLocalPosition({place.x, start_.y + value, place.z});
    } else if (track.property == "scale") {
      object.SetLocalScale({value, value, scale.z});
    } else if (track.property == "scale-x") {
      object.SetLocalScale({value, scale.y, scale.z});
    } else if (track.property == "scale-y") {
      object.SetLocalScale({scale.x, value, scale.z});
    } else if (track.property == "rotation") {
      object.SetRotation(value);
    } else {
      SetMember(track.property, value);
    }
  }
}

// The first script with a member of that name takes the value; without one, nothing happens and
// nothing is logged.
void Animator::SetMember(const std::string& name, float value) {
  for (const Ref<Script>& script : Owner()->Scripts()) {
    const TypeInfo* type = TypeInfo::Of(*script);
    const Member* member = type ? type->Find(name) : nullptr;
    if (member) return member->Set(script, value);
  }
}

void Animator::RunFrame() {
  // Goes through a copy, since playing may change the list. Each pointer is looked up in the live
  // list before it is followed, as its animator may be gone by then.
  for (Animator* animator : std::vector(Playing())) {
    const auto& playing = Playing();  // an earlier one may have stopped this one
    if (std::find(playing.begin(), playing.end(), animator) == playing.end()) continue;
    if (animator->startFrame_ == Time::Frame()) continue;  // time counts from the next frame
    const Ref<Animator> keep(animator);
    animator->Advance(animator->realTime ? Time::RealDelta() : Time::Delta());
  }
}

bool Animator::IsIdle() { return Playing().empty(); }

static const auto type =
    Register<Animator, Script>("Animator")
        .Property("animation", &Animator::AnimationName, &Animator::SetAnimationName)
        .Fields<&Animator::realTime, &Animator::plays>();

// EaseNamed looks names up here; an Ease without a name can't be chosen in XML.
static const bool namesAdded = [] {
  EnumNames::Add<Ease>({{"Linear", Ease::Linear},
                        {"InQuad", Ease::InQuad},
                        {"OutQuad", Ease::OutQuad},
                        {"InOutQuad", Ease::InOutQuad},
                        {"OutBack", Ease::OutBack}});
  return true;
}();

}  // namespace engine
