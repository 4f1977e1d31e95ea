// One choice out of a list that opens below the control.
#pragma once

#include <string>
#include <vector>

#include "engine/render/sprite.h"
#include "engine/ui/control.h"

namespace engine {

class Dropdown : public Control {
 public:
  struct Option {
    std::string text;
    Ref<Sprite> picture;
  };

  Dropdown();

  // Changes show after RefreshShownValue, or when the list opens.
  std::vector<Option> options;
  void RefreshShownValue();

  int Value() const { return value_; }
  void SetValue(int index);  // reports a change; clamped to the options
  void SetValueSilently(int index);

  TemplateEvent onValueChanged;  // with the new index

  bool IsOpen() const { return static_cast<bool>(list_); }
  void Open();
  void Close();

  void OnPointerClick(PointerData& data) override;
  void OnSubmit(EventData& data) override;
  void OnCancel(EventData& data) override;
  void OnMove(AxisData& data) override;

 protected:
  void OnStarted() override;
  void OnDisabled() override;

 private:
  void Set(int index, bool report);
  void Choose(int index);

  int value_ = 0;
  Weak<SceneObject> list_;
};

}  // namespace engine
