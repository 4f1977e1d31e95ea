// One element of the toolkit each, with its state made bindable. Setting a value that is there
// already does nothing, which also ends the circle between a control and its element. A window may
// set them before it is first shown.
#pragma once

#include <vector>

#include "engine/audio/audio_source.h"
#include "engine/render/sprite.h"
#include "engine/ui/pointer.h"
#include "ui/framework/binding/base_ctrl.h"

namespace engine {
class Image;
class Rect;
}  // namespace engine

class ToggleCtrl : public BaseCtrl {
 public:
  bool On() const;
  void SetOn(bool on);
  static const Ref<DependencyProperty> ValueProperty;
  void Init() override;

 private:
};

class SliderCtrl : public BaseCtrl {
 public:
  float Amount() const;
  void SetAmount(float value);
  static const Ref<DependencyProperty> ValueProperty;
  void Init() override;

 private:
  void OnValueChanged(float value);
};

// A picture and how much of it shows.
class ImageCtrl : public BaseCtrl {
 public:
  Ref<engine::Sprite> Sprite() const;
  void SetSprite(const Ref<engine::Sprite>& sprite);
  float Fill() const;
  void SetFill(float share);
  static const Ref<DependencyProperty> SpriteProperty;
  static const Ref<DependencyProperty> ValueProperty;
  void Init() override;
};

// Shows one of several objects, by its index.
class GroupCtrl : public BaseCtrl {
 public:
  std::vector<Weak<engine::SceneObject>> elements;

  int Selected() const;
  void SetSelected(int index);
  void SelectElement(int index, bool show);
  static const Ref<DependencyProperty> ValueProperty;
  void Init() override;
};

class AudioSourceCtrl : public BaseCtrl {
 public:
  static constexpr std::string_view EVENT_PLAY = "Play";  // sent to the control
  static constexpr std::string_view EVENT_STOP = "Stop";

  Ref<engine::AudioClip> Clip() const;
  void SetClip(const Ref<engine::AudioClip>& clip);
  bool Playing() const;
  void SetPlaying(bool playing);
  static const Ref<DependencyProperty> ClipProperty;
  static const Ref<DependencyProperty> PlayingProperty;
  void Init() override;

 private:
  void UpdateLogic() override;  // a clip may end by itself
  void OnPlay();
  void OnStop();

  Weak<engine::AudioSource> source_;
  bool lastPlaying_ = false;
};

// Blocks all input but that in a hole, and reports clicks there: the guide shows what to press.
class MaskCtrl : public BaseCtrl, public engine::HitFilter {
 public:
  bool raycastTarget = true;            // off, it blocks nothing
  Weak<engine::Rect> raycastTransform;  // the hole; none: the own rectangle
  std::string staticClickParam;

  Value Click() const { return staticClickParam.empty() ? ClickParam() : Value(staticClickParam); }
  Value ClickParam() const { return GetProperty(*ClickParamProperty); }
  void SetClickParam(const Value& value) { SetProperty(*ClickParamProperty, value); }
  static const Ref<DependencyProperty> ClickProperty;
  static const Ref<DependencyProperty> ClickParamProperty;

  bool IsRaycastLocationValid(engine::Vec2 screenPoint, engine::Camera* camera) override;

 private:
  void UpdateLogic() override;
  bool checkUp_ = false;  // pressed in the hole
};

// A bar whose picture shows a share.
class Progressbar : public engine::Script {
 public:
  Weak<engine::Image> imageValue;  // none: that of the child "Value"
  float Amount() const;
  void SetAmount(float share);

 protected:
  void OnStarted() override;
};
