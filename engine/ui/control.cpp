/*
 * Keeps the looks of a control in step with its state. Events set flags and call ShowState, which
 * turns them into a set of states and hands the theme's look to picture, caption and icon. Changes
 * of style, font or parts go through ApplyStyle, which sets fonts, sizes and spacing and ends in
 * ShowState; without a style neither does anything. Caption and icon live in child objects, found
 * by name at each use and made when first needed.
 */
#include "engine/ui/control.h"

#include <cmath>

#include "engine/core/register.h"
#include "engine/render/theme.h"
#include "engine/scene/main_loop.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/navigation.h"
#include "engine/ui/rect.h"

namespace engine {

static const auto type =
    Register<Control, Script>("Control")
        .Property("font", &Control::Font, &Control::SetFont)
        .Property("mark", &Control::HasMark, &Control::SetHasMark)
        .Property("style", &Control::Style, &Control::SetStyle)
        .Property("enabled", &Control::IsInteractable, &Control::SetInteractable);

// Names that no window gives to its own parts, so that searches by name don't meet these.
static constexpr std::string_view kCaption = "_caption";
static constexpr std::string_view kIcon = "_icon";
static constexpr std::string_view kMark = "_mark";

Control::Control(EventKinds more)
    : EventReceiver(more | EventKinds{EventKind::PointerEnter, EventKind::PointerExit,
                                      EventKind::PointerDown, EventKind::PointerUp,
                                      EventKind::Select, EventKind::Deselect, EventKind::Move}) {}

void Control::OnCreated() { ShowState(); }

void Control::OnDisabled() {
  // Forgets pointer and selection, so that a control enabled again doesn't come back looking
  // hovered or pressed.
  hovered_ = pressed_ = selected_ = false;
  ShowState();
}

void Control::SetInteractable(bool on) {
  if (on == interactable_) return;
  interactable_ = on;
  ShowState();
}

// ---- parts ----

SceneObject* Control::Part(std::string_view name) const {
  return Owner() ? Owner()->FindChild(name) : nullptr;
}

// Takes an existing child of that name before making one, so a part isn't made twice.
SceneObject& Control::NeedPart(std::string_view name) {
  SceneObject* part = Part(name);
  return part ? *part : *SceneObject::Create(std::string(name), Owner());
}

template <class T>
static T* On(SceneObject* part) {
  return part ? part->Get<T>() : nullptr;
}

// With a mark, the states show on the mark's image and not on the control's own object.
Image* Control::Picture() const { return On<Image>(hasMark_ ? Part(kMark) : Owner()); }

LineLayout& Control::Line() {
  // A line layout that is already there is used as it is; the alignment below is only for a new
  // one.
  if (LineLayout* line = Owner()->Get<LineLayout>()) return *line;
  HorizontalLayout* line = Owner()->Add<HorizontalLayout>();
  line->SetAlignment(hasMark_ ? Align::Left : Align::Center, VerticalAlign::Middle);
  return *line;
}

// Returned by reference for missing parts, so it has to outlive the call.
static const std::string kNothing;

Label& Control::CaptionLabel() {
  if (Label* label = On<Label>(Part(kCaption))) return *label;
  Line();
  Label* label = NeedPart(kCaption).Add<Label>();
  label->SetTakesHits(false);
  label->SetAlignment(hasMark_ ? Align::Left : Align::Center, VerticalAlign::Middle);
  label->SetSmallestSize(13);
  // Gives the new label the font and colour of the style, which was applied before the label
  // existed.
  ApplyStyle();
  return *label;
}

const std::string& Control::Caption() const {
  const Label* label = On<Label>(Part(kCaption));
  return label ? label->Text() : kNothing;
}

void Control::SetCaption(std::string text) {
  // A control without a caption answers with an empty text, so setting an empty one makes no
  // label.
  if (text == Caption()) return;
  Label& label = CaptionLabel();
  label.SetText(std::move(text));
  label.Owner()->SetActive(!label.Text().empty());
}

Image& Control::IconImage() {
  if (Image* icon = On<Image>(Part(kIcon))) return *icon;
  Line();
  SceneObject& part = NeedPart(kIcon);
  // The icon stands before the caption, but after the mark if there is one.
  part.SetSiblingIndex(Part(kMark) ? 1 : 0);
  Image* icon = part.Add<Image>();
  icon->SetTakesHits(false);
  icon->SetKeepsShape(true);
  ApplyStyle();
  return *icon;
}

const std::string& Control::Icon() const {
  const Image* icon = On<Image>(Part(kIcon));
  return icon ? icon->Icon() : kNothing;
}

void Control::SetIcon(std::string name) {
  if (name == Icon()) return;
  Image& icon = IconImage();
  icon.SetIcon(std::move(name));
  // A name that yields no sprite leaves the part in place but inactive.
  icon.Owner()->SetActive(icon.GetSprite() != nullptr);
}

bool Control::IsStacked() const {
  const LineLayout* line = Owner() ? Owner()->Get<LineLayout>() : nullptr;
  return line && line->IsVertical();
}

void Control::SetStacked(bool on) {
  if (on == IsStacked()) return;
  Line().SetVertical(on);
  Line().SetFillsAcross(false);
  // The icon's size depends on the stacking, so it has to be worked out again.
  ApplyStyle();
}

void Control::SetHasMark(bool on) {
  if (on == hasMark_) return;
  // Set before the calls below, since Line and Picture choose by it.
  hasMark_ = on;
  if (on) {
    SceneObject& mark = NeedPart(kMark);
    mark.SetSiblingIndex(0);
    mark.GetOrAdd<Image>()->SetTakesHits(false);
    // Line aligns only a layout it makes itself, so one that existed before is aligned here.
    Line().SetAlignment(Align::Left, VerticalAlign::Middle);
  }
  ApplyStyle();
}

// ---- looks ----

void Control::SetStyle(std::string name) {
  if (name == style_) return;
  style_ = std::move(name);
  ApplyStyle();
}

void Control::SetFont(std::string font) {
  font_ = std::move(font);
  ApplyStyle();
}

void Control::ApplyStyle() {
  if (style_.empty() || !Owner()) return;
  const ControlStyle& style = Theme::Current().Style(style_);
  // A control with a mark gets no image of its own from the style; the mark carries it, and the
  // padding is left at none.
  if (!hasMark_) Owner()->GetOrAdd<Image>();
  if (Image* picture = Picture()) picture->SetStyle(style_);
  if (LineLayout* line = Owner()->Get<LineLayout>()) {
    line->SetPadding(hasMark_ ? Edges() : style.padding);
    line->SetSpacing({style.gap, style.gap});
  }
  const FontStyle& font = font_.empty() ? style.font : Theme::Current().Font(font_);
  if (Label* label = On<Label>(Part(kCaption))) label->SetFontStyle(font);
  if (Image* icon = On<Image>(Part(kIcon))) {
    // With a font size of 20 the icon measures 26 beside the caption and 40 above it.
    const float size = std::round(font.size * (IsStacked() ? 2 : 1.3f));
    icon->Owner()->GetOrAdd<LayoutElement>()->SetPreferredSize({size, size});
  }
  ShowState();
}

// Selection by other means than keys doesn't look like hovering.
bool Control::ShowsKeys() const {
  const EventSystem* events = EventSystem::Current();
  return selected_ && events && events->SelectsByKeys();
}

void Control::ShowState() {
  if (style_.empty() || !Owner()) return;
  unsigned states = 0;
  const auto add = [&states](bool holds, ControlState state) {
    if (holds) states |= static_cast<unsigned>(state);
  };
  add(hovered_ || ShowsKeys(), ControlState::Hover);
  add(ShowsSelected(), ControlState::Selected);
  // Leaving with the button held takes the pressed look away, but pressed_ stays until the pointer
  // is released, so coming back shows it again.
  add(pressed_ && hovered_, ControlState::Pressed);
  // Replaces the other states instead of joining them, while their flags stay and show again once
  // the control is interactable.
  if (!interactable_) states = static_cast<unsigned>(ControlState::Disabled);

  const Look& look = Theme::Current().Style(style_).In(states);
  if (Image* picture = Picture()) picture->SetStates(states);
  if (Label* label = On<Label>(Part(kCaption))) label->SetColor(look.color);
  if (Image* icon = On<Image>(Part(kIcon))) icon->SetColor(look.iconColor);
  Rect& rect = Rect::Of(*Owner());
  // drawScale is a plain field, so a change has to ask for the redraw itself.
  if (rect.drawScale != look.scale) {
    rect.drawScale = look.scale;
    MainLoop::Redraw();
  }
}

// ---- events ----

void Control::OnPointerEnter(PointerData& data) {
  hovered_ = true;
  ShowState();
}

void Control::OnPointerExit(PointerData& data) {
  hovered_ = false;
  ShowState();
}

void Control::OnPointerDown(PointerData& data) {
  pressed_ = true;
  ShowState();
}

void Control::OnPointerUp(PointerData& data) {
  pressed_ = false;
  ShowState();
}

void Control::OnSelect(EventData& data) {
  selected_ = true;
  ShowState();
}

void Control::OnDeselect(EventData& data) {
  selected_ = false;
  ShowState();
}

void Control::OnMove(AxisData& data) { Navigation::SelectToward(*this, data.move); }

}  // namespace engine
