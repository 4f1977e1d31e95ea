/*
 * Ties toolkit elements to bindable properties, so that a toggle, slider, picture, group of
 * objects or sound can be read and set through a property. The getters of these controls read the
 * property and not the element; their setters return early if the property already has the value,
 * else they update both. Changes that start at the element come in through a listener, or for
 * sounds through a check in UpdateLogic. The mask works by hit tests and reports a click instead,
 * and the progress bar has no property: it reads and writes its picture directly.
 */
#include "ui/framework/controls/simple_ctrls.h"

#include "engine/core/convert.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "engine/ui/image.h"
#include "engine/ui/input.h"
#include "engine/ui/rect.h"
#include "engine/ui/slider.h"
#include "engine/ui/toggle.h"
#include "framework/core/hears.h"
#include "ui/framework/binding/describe.h"

using engine::Register;
// For the values that can also change from the element's side: the tick, the slider's position and
// whether a sound plays.
constexpr auto kBoth = BindInfo::Mode::Both;

// The lambda runs during static initialization; its result just gives the variable something to
// hold.
static const bool extended = [] {
  engine::template_rules::Extend("Check", {"ToggleCtrl"});
  engine::template_rules::Extend("Slider", {"SliderCtrl"});
  return true;
}();

// ---- a tick ----

const Ref<DependencyProperty> ToggleCtrl::ValueProperty = Describe<bool>("Value", {.mode = kBoth});
// Both static names lead to the same property object, so a binding to OnProperty and one to
// ValueProperty share one state.
static const auto toggleType = Register<ToggleCtrl, BaseCtrl>("ToggleCtrl")
                                   .Property("Value", &ToggleCtrl::On, &ToggleCtrl::SetOn)
                                   .Static("ValueProperty", &ToggleCtrl::ValueProperty)
                                   .Static("OnProperty", &ToggleCtrl::ValueProperty);

void ToggleCtrl::Init() {
  BaseCtrl::Init();
  engine::Toggle* toggle = Owner()->Get<engine::Toggle>();
  if (!toggle) return;
  toggle->onValueChanged.Add(Hears(this, &ToggleCtrl::SetOn));
  // The property starts from what the toggle shows, since On reads the property and SetOn compares
  // with it.
  SetDefault(*ValueProperty, toggle->IsOn());
}

bool ToggleCtrl::On() const { return engine::ToBool(GetProperty(*ValueProperty)); }

void ToggleCtrl::SetOn(bool on) {
  if (on == On()) return;
  // Stored before the toggle is touched: if the toggle reports the change back to SetOn, that call
  // finds the value in place and returns.
  SetProperty(*ValueProperty, on);
  if (engine::Toggle* toggle = Owner()->Get<engine::Toggle>()) toggle->SetIsOn(on);
  PC(ValueProperty->propertyName);
}

// ---- a slider ----

const Ref<DependencyProperty> SliderCtrl::ValueProperty = Describe<float>("Value", {.mode = kBoth});
static const auto sliderType = Register<SliderCtrl, BaseCtrl>("SliderCtrl")
                                   .Property("Value", &SliderCtrl::Amount, &SliderCtrl::SetAmount)
                                   .Static("ValueProperty", &SliderCtrl::ValueProperty);

void SliderCtrl::Init() {
  BaseCtrl::Init();
  engine::Slider* slider = Owner()->Get<engine::Slider>();
  if (slider) slider->onValueChanged.Add(Hears(this, &SliderCtrl::OnValueChanged));
}

// Stores the value without going through SetAmount, because the slider already stands there.
void SliderCtrl::OnValueChanged(float value) { SetProperty(*ValueProperty, value); }

float SliderCtrl::Amount() const { return engine::ToFloat(GetProperty(*ValueProperty)); }

// The slider may go first here, since its listener is OnValueChanged, which doesn't call back into
// this method. The store at the end also serves a control that has no slider.
void SliderCtrl::SetAmount(float value) {
  if (value == Amount()) return;
  if (engine::Slider* slider = Owner()->Get<engine::Slider>()) slider->SetValue(value);
  SetProperty(*ValueProperty, value);
}

// ---- a picture ----

const Ref<DependencyProperty> ImageCtrl::SpriteProperty = Describe<Ref<engine::Sprite>>("Sprite");
const Ref<DependencyProperty> ImageCtrl::ValueProperty = Describe<float>("Value");
// What bindings call "Value" is the fill amount of the picture; FillProperty is a second name for
// the same property.
static const auto imageType = Register<ImageCtrl, BaseCtrl>("ImageCtrl")
                                  .Property<&ImageCtrl::Sprite, &ImageCtrl::SetSprite>()
                                  .Property("Value", &ImageCtrl::Fill, &ImageCtrl::SetFill)
                                  .Static("SpriteProperty", &ImageCtrl::SpriteProperty)
                                  .Static("ValueProperty", &ImageCtrl::ValueProperty)
                                  .Static("FillProperty", &ImageCtrl::ValueProperty);

void ImageCtrl::Init() {
  BaseCtrl::Init();
  const engine::Image* image = Owner()->Get<engine::Image>();
  if (!image) return;
  // Both properties start from the picture as the template has it, so the early returns in the
  // setters compare with what is really shown.
  SetDefault(*SpriteProperty, Ref<engine::Sprite>(image->GetSprite()));
  SetDefault(*ValueProperty, image->FillAmount());
}

Ref<engine::Sprite> ImageCtrl::Sprite() const {
  return GetProperty(*SpriteProperty).As<engine::Sprite>();
}

void ImageCtrl::SetSprite(const Ref<engine::Sprite>& sprite) {
  if (sprite == Sprite()) return;
  if (engine::Image* image = Owner()->Get<engine::Image>()) image->SetSprite(sprite);
  SetProperty(*SpriteProperty, sprite);
}

float ImageCtrl::Fill() const { return engine::ToFloat(GetProperty(*ValueProperty)); }

void ImageCtrl::SetFill(float share) {
  if (share == Fill()) return;
  if (engine::Image* image = Owner()->Get<engine::Image>()) image->SetFillAmount(share);
  SetProperty(*ValueProperty, share);
}

// ---- one of several ----

const Ref<DependencyProperty> GroupCtrl::ValueProperty = Describe<int>("Value", {.initial = -1});
static const auto groupType = Register<GroupCtrl, BaseCtrl>("GroupCtrl")
                                  .Fields<&GroupCtrl::elements>()
                                  .Property("Value", &GroupCtrl::Selected, &GroupCtrl::SetSelected)
                                  .Static("ValueProperty", &GroupCtrl::ValueProperty);

// Takes the selection from the scene if none was set: -1 means none, and the first active element
// becomes the selected one. With the second and third of three active, index 1 is chosen and the
// loop ends; the third is left as it is. An index set earlier stands.
void GroupCtrl::Init() {
  BaseCtrl::Init();
  for (size_t i = 0; Selected() == -1 && i < elements.size(); ++i) {
    if (elements[i] && elements[i]->IsActive()) SetSelected(static_cast<int>(i));
  }
}

int GroupCtrl::Selected() const { return engine::ToInt(GetProperty(*ValueProperty)); }

void GroupCtrl::SetSelected(int index) {
  const int present = Selected();
  if (index == present) return;
  // Touches two elements at most: going from 0 to 2 hides 0, shows 2 and leaves 1 alone. Hiding
  // comes first, so an object that is listed under both indices ends up shown. An index without an
  // element, such as -1, hides the old one and shows nothing.
  SelectElement(present, false);
  SelectElement(index, true);
  SetProperty(*ValueProperty, index);
}

void GroupCtrl::SelectElement(int index, bool show) {
  // An index out of range and an entry whose object is empty are passed over; SetSelected relies
  // on this for -1.
  const bool exists = index >= 0 && index < static_cast<int>(elements.size()) && elements[index];
  if (exists) elements[index]->SetActive(show);
}

// ---- a sound ----

const Ref<DependencyProperty> AudioSourceCtrl::ClipProperty =
    Describe<Ref<engine::AudioClip>>("Clip");
const Ref<DependencyProperty> AudioSourceCtrl::PlayingProperty =
    Describe<bool>("Playing", {.mode = kBoth});
static const auto audioType =
    Register<AudioSourceCtrl, BaseCtrl>("AudioSourceCtrl")
        .Property<&AudioSourceCtrl::Clip, &AudioSourceCtrl::SetClip>()
        .Property<&AudioSourceCtrl::Playing, &AudioSourceCtrl::SetPlaying>()
        .Static("ClipProperty", &AudioSourceCtrl::ClipProperty)
        .Static("PlayingProperty", &AudioSourceCtrl::PlayingProperty);

void AudioSourceCtrl::Init() {
  BaseCtrl::Init();
  source_ = Owner()->Get<engine::AudioSource>();
  if (source_) SetDefault(*ClipProperty, source_->Clip());
  // Both events are heard from the control itself, so they have to be sent to this object to have
  // an effect.
  Handle(EVENT_PLAY, Hears(this, &AudioSourceCtrl::OnPlay), this);
  Handle(EVENT_STOP, Hears(this, &AudioSourceCtrl::OnStop), this);
}

// Leaves the property alone: UpdateLogic notices that the source has started and sets Playing.
void AudioSourceCtrl::OnPlay() {
  if (source_) source_->Play();
}

void AudioSourceCtrl::OnStop() {
  if (source_) source_->Stop();
}

// Compares the source with its state at the last check. When a clip ends by itself, the source
// says false while lastPlaying_ is still true, so SetPlaying(false) runs; it finds the source
// stopped already and just updates the property.
void AudioSourceCtrl::UpdateLogic() {
  if (!source_ || source_->IsPlaying() == lastPlaying_) return;
  lastPlaying_ = source_->IsPlaying();
  SetPlaying(lastPlaying_);
}

Ref<engine::AudioClip> AudioSourceCtrl::Clip() const {
  return GetProperty(*ClipProperty).As<engine::AudioClip>();
}

void AudioSourceCtrl::SetClip(const Ref<engine::AudioClip>& clip) {
  if (clip == Clip()) return;
  // The clip is stored in the property even if there is no source to take it.
  if (source_) source_->SetClip(clip);
  SetProperty(*ClipProperty, clip);
}

bool AudioSourceCtrl::Playing() const { return engine::ToBool(GetProperty(*PlayingProperty)); }

void AudioSourceCtrl::SetPlaying(bool playing) {
  if (playing == Playing()) return;
  // The source tells of its own start and end here too: don't start it over.
  if (source_ && source_->IsPlaying() != playing) playing ? source_->Play() : source_->Stop();
  SetProperty(*PlayingProperty, playing);
}

// ---- a ground with a hole ----

const Ref<DependencyProperty> MaskCtrl::ClickProperty = Describe<void>("Click");
const Ref<DependencyProperty> MaskCtrl::ClickParamProperty = Describe<Value>("ClickParam");
static const auto maskType = Register<MaskCtrl, BaseCtrl>("MaskCtrl")
                                 .Fields<&MaskCtrl::raycastTarget, &MaskCtrl::raycastTransform,
                                         &MaskCtrl::staticClickParam>()
                                 .Properties<&MaskCtrl::Click>()
                                 .Property<&MaskCtrl::ClickParam, &MaskCtrl::SetClickParam>()
                                 .Static("ClickProperty", &MaskCtrl::ClickProperty)
                                 .Static("ClickParamProperty", &MaskCtrl::ClickParamProperty);

// True means that the mask takes the pointer, which is the case outside the hole. Inside it the
// answer is false, so the pointer reaches what lies behind. Switched off, or with the hole missing
// or inactive, the mask lets everything through.
bool MaskCtrl::IsRaycastLocationValid(engine::Vec2 screenPoint, engine::Camera*) {
  const engine::Rect* hole = raycastTransform ? raycastTransform.get() : Owner()->GetRect();
  if (!raycastTarget || !hole || !hole->Owner()->IsActiveInScene()) return false;
  const bool inside = hole->Contains(screenPoint);
  // The press is noted during the hit test, because a press in the hole passes this control by and
  // goes to what is behind it.
  if (inside && engine::Input::PressWentDown()) checkUp_ = true;
  return !inside;
}

void MaskCtrl::UpdateLogic() {
  if (!checkUp_ || !engine::Input::PressWentUp()) return;
  // Cleared before the report, so one press gives one click. Where the release happens is not
  // checked: a press that began in the hole counts even if it ends outside.
  checkUp_ = false;
  PC(ClickProperty->propertyName);
}

// ---- a bar ----

static const auto barType = Register<Progressbar, engine::Script>("Progressbar")
                                .Fields<&Progressbar::imageValue>()
                                .Property("Value", &Progressbar::Amount, &Progressbar::SetAmount);

// A picture set by the template is kept; the child is looked up just when there is none.
void Progressbar::OnStarted() {
  const engine::SceneObject* child = imageValue ? nullptr : Owner()->FindChild("Value");
  if (child) imageValue = child->Get<engine::Image>();
}

float Progressbar::Amount() const { return imageValue ? imageValue->FillAmount() : 0; }

// Needs the picture: a share set while there is none is not kept for later, and Amount reads 0
// until then.
void Progressbar::SetAmount(float share) {
  if (imageValue) imageValue->SetFillAmount(share);
}
