// One choice out of a list that opens below the control.
#pragma once

#include <string>
#include <vector>

#include "engine/render/sprite.h"
#include "engine/ui/control.h"

namespace engine {

class Dropdown : public Control, public KeyReceiver {
 public:
  struct Option {
    std::string text;
    Ref<Sprite> picture;
  };

  Dropdown();

  // What can be chosen. After a change RefreshShownValue brings the control up to date.
  std::vector<Option> options;
  void RefreshShownValue();

  int Value() const { return value_; }
  void SetValue(int index) { Set(index, true); }  // reports a change; stays within the options
  void SetValueSilently(int index) { Set(index, false); }

  TemplateEvent onValueChanged;  // with the new index

  bool IsOpen() const { return static_cast<bool>(list_); }
  void Open();
  void Close();

  void OnPointerClick(PointerData& data) override;
  void OnSubmit(EventData& data) override;
  bool OnKey(const InputEvent& event) override;  // the back key closes the list

 protected:
  void OnCreated() override;
  void OnDisabled() override;
  void CopyFrom(const Script& original) override;
  bool ShowsSelected() const override { return IsOpen() || Control::ShowsSelected(); }

 private:
  void Set(int index, bool report);
  void AddRow(SceneObject& rows, int index);

  int value_ = 0;
  Weak<SceneObject> list_;
};

}  // namespace engine
