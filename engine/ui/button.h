// A button: reports a click when it is released where it was pressed, or on Enter.
#pragma once

#include "engine/ui/control.h"

namespace engine {

class Button : public Control {
 public:
  Button();

  TemplateEvent onClick;

  void OnPointerClick(PointerData& data) override;
  void OnSubmit(EventData& data) override;

 private:
  void Press();
};

}  // namespace engine
