// A knob on a track.
#pragma once

#include "engine/ui/control.h"

namespace engine {

class Rect;

class Slider : public Control {
 public:
  Slider();

  float Value() const { return value_; }
  void SetValue(float value);  // reports a change
  void SetValueSilently(float value);

  float Min() const { return min_; }
  float Max() const { return max_; }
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
  void OnStarted() override;

 private:
  void Set(float value, bool report);
  void ShowValue();  // moves the children "fill" and "knob"
  void FollowPointer(const PointerData& data);

  float value_ = 0;
  float min_ = 0;
  float max_ = 1;
  bool wholeNumbers_ = false;
};

}  // namespace engine
