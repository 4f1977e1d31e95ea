// A knob on a track.
#pragma once

#include "engine/ui/control.h"

namespace engine {

// Holds a value between two limits and leaves pressing, selection and enabling to Control. Both
// public setters and changes of range or rounding go through the private Set, so limits and looks
// are handled in one place.
class Slider : public Control {
 public:
  Slider();

  float Value() const { return value_; }
  void SetValue(float value) { Set(value, true); }  // reports a change
  void SetValueSilently(float value) { Set(value, false); }

  float Min() const { return min_; }
  float Max() const { return max_; }
  void SetMin(float min) { SetRange(min, max_); }
  void SetMax(float max) { SetRange(min_, max); }
  // May pull the value to a new limit, which is not reported.
  void SetRange(float min, float max);
  bool WholeNumbers() const { return wholeNumbers_; }
  void SetWholeNumbers(bool on);
  float Share() const;  // of the way from Min to Max

  TemplateEvent onValueChanged;  // with the new value

  void OnPointerDown(PointerData& data) override;
  void OnInitializePotentialDrag(PointerData& data) override;
  void OnDrag(PointerData& data) override;
  void OnMove(AxisData& data) override;

 protected:
  void OnCreated() override;
  void ShowState() override;

 private:
  void Set(float value, bool report);
  void ShowValue();
  void FollowPointer(const PointerData& data);

  // Written by Set alone; assigning it elsewhere would skip clamping, redrawing and reporting.
  float value_ = 0;
  float min_ = 0;
  float max_ = 1;
  bool wholeNumbers_ = false;
};

}  // namespace engine
