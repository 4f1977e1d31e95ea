/*
 * Keeps a number within a range and shows it as a knob and a fill on a track. Pointer and
 * direction input become values that pass through Set, which limits them, redraws through
 * ShowValue and reports if asked. ShowValue and FollowPointer use the same geometry in opposite
 * directions, so a change to one needs the matching change in the other.
 */
#include "engine/ui/slider.h"

#include <algorithm>
#include <cmath>

#include "engine/render/theme.h"
#include "engine/ui/graphic.h"
#include "engine/ui/image.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"

namespace engine {

// The value property is written silently, so setting it through the registration doesn't raise
// onValueChanged.
static const auto type =
    Register<Slider, Control>("Slider")
        .Fields<&Slider::onValueChanged>()
        .Property("min", &Slider::Min, &Slider::SetMin)
        .Property("max", &Slider::Max, &Slider::SetMax)
        .Property("wholeNumbers", &Slider::WholeNumbers, &Slider::SetWholeNumbers)
        .Property("value", &Slider::Value, &Slider::SetValueSilently);

static constexpr std::string_view kTrack = "_track";
static constexpr std::string_view kFill = "_fill";
static constexpr std::string_view kKnob = "_knob";

Slider::Slider() : Control({EventKind::PotentialDrag, EventKind::Drag}) {}

void Slider::OnCreated() {
  // The track stands for all three parts: an object that brings its own must bring fill and knob
  // too, since none is added then.
  if (!Part(kTrack)) {
    const auto add = [this](std::string_view name, const char* style) {
      SceneObject& part = NeedPart(name);
      Image* image = part.Add<Image>();
      image->SetStyle(style);
      // Hits are left to the slider's own object instead of its pictures.
      image->SetTakesHits(false);
      return &Rect::Of(part);
    };
    add(kTrack, "slider");
    add(kFill, "slider-fill");
    add(kKnob, "slider-knob");
  }
  ShowValue();
  Control::OnCreated();
}

void Slider::SetRange(float min, float max) {
  min_ = min;
  max_ = max;
  Set(value_, false);
  // Set returns early when the value stays the same, yet its share may differ: 0.5 is halfway in 0
  // to 1 but a quarter of 0 to 2.
  ShowValue();
}

void Slider::SetWholeNumbers(bool on) {
  wholeNumbers_ = on;
  Set(value_, false);
}

float Slider::Share() const {
  return max_ > min_ ? std::clamp((value_ - min_) / (max_ - min_), 0.0f, 1.0f) : 0;
}

void Slider::Set(float value, bool report) {
  // The clamp below would turn NaN into max_, as comparisons with it are false.
  if (std::isnan(value)) value = min_;
  value = std::max(min_, std::min(max_, value));
  if (wholeNumbers_) value = std::round(value);
  // Repeated values end here, so a drag that stays on one whole number reports once.
  if (value == value_) return;
  value_ = value;
  ShowValue();
  if (report) onValueChanged.Invoke(Owner(), {value});
}

// ---- looks ----

// The knob's middle runs from one end to the other, half its width inside.
void Slider::ShowValue() {
  SceneObject* knob = Part(kKnob);
  if (!knob) return;
  const Theme& theme = Theme::Current();
  const Vec2 size = theme.Style("slider-knob").size;
  const float track = theme.Style("slider").size.y / 2;
  const float share = Share();
  // Moves the knob's middle inward at the ends: a knob 20 wide is shifted by 10 at share 0 and by
  // -10 at share 1. The fill ends at the same point.
  const float shift = size.x * (0.5f - share);
  Rect::Of(*Part(kTrack)).Place({0, 0.5f}, {1, 0.5f}, {0, -track}, {0, track});
  Rect::Of(*Part(kFill)).Place({0, 0.5f}, {share, 0.5f}, {0, -track}, {shift, track});
  Rect::Of(*knob).Place({share, 0.5f}, {share, 0.5f}, {shift - size.x / 2, -size.y / 2},
                        {shift + size.x / 2, size.y / 2});
}

void Slider::ShowState() {
  SceneObject* knob = Part(kKnob);
  if (!knob) return;
  // Disabled outranks pressed, and being selected looks like being pressed.
  const unsigned states = !IsInteractable() ? static_cast<unsigned>(ControlState::Disabled)
                          : IsPressed() || ShowsSelected()
                              ? static_cast<unsigned>(ControlState::Pressed)
                              : 0;
  knob->Get<Image>()->SetStates(states);
  Rect::Of(*knob).drawScale = Theme::Current().Style("slider-knob").In(states).scale;
}

// ---- events ----

void Slider::FollowPointer(const PointerData& data) {
  if (!IsInteractable()) return;
  const Rect& rect = Rect::Of(*Owner());
  const std::optional<Vec2> local = rect.ToLocal(data.position);
  const float knob = Theme::Current().Style("slider-knob").size.x;
  const float way = rect.Width() - knob;
  if (!local || way <= 0) return;
  // Undoes the shift of ShowValue: with a width of 220 and a knob of 20, a pointer 60 from the
  // left gives (60 - 10) / 200 = 0.25.
  const float share = (local->x - rect.LocalArea().min.x - knob / 2) / way;
  SetValue(min_ + std::clamp(share, 0.0f, 1.0f) * (max_ - min_));
}

void Slider::OnPointerDown(PointerData& data) {
  Control::OnPointerDown(data);
  FollowPointer(data);
}

// The knob follows at once; a list around it must not take the drag.
void Slider::OnInitializePotentialDrag(PointerData& data) { data.dragObject = Owner(); }
void Slider::OnDrag(PointerData& data) { FollowPointer(data); }

void Slider::OnMove(AxisData& data) {
  // Vertical moves, and any move while it can't be used, go to the base class. Sideways ones stay
  // here even at the end of the range.
  if (data.move.x == 0 || !IsInteractable()) return Control::OnMove(data);
  const float step = wholeNumbers_ ? 1 : (max_ - min_) / 10;
  SetValue(value_ + data.move.x * step);
}

}  // namespace engine
