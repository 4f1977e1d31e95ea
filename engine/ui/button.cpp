/*
 * Turns a pointer click and a submit into the same press, which invokes onClick with the button's
 * object, but only while the control is interactable.
 */
#include "engine/ui/button.h"

#include "engine/ui/register_ui.h"

namespace engine {

static const auto type = Register<Button, Control>("Button")
                             .Fields<&Button::onClick>()
                             .Property("stacked", &Button::IsStacked, &Button::SetStacked)
                             .Property("icon", &Button::Icon, &Button::SetIcon)
                             .Property("text", &Button::Caption, &Button::SetCaption);

// These two kinds come on top of those that Control's constructor adds.
Button::Button() : Control({EventKind::PointerClick, EventKind::Submit}) {}

void Button::OnPointerClick(PointerData& data) { Press(); }
void Button::OnSubmit(EventData& data) { Press(); }

void Button::Press() {
  if (IsInteractable()) onClick.Invoke(Owner(), {});
}

}  // namespace engine
