/*
 * Shows a title and an icon through child objects. The panel stores just its style; the texts live
 * in a child "_title" with "_text" and "_icon" below it, and the getters read them back from
 * there. The child is made when a part is first needed. A change between window bar and plate
 * destroys it and builds it anew from the old title and icon.
 */
#include "engine/ui/panel.h"

#include <cmath>

#include "engine/render/theme.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"

namespace engine {

static const auto type = Register<Panel, Script>("Panel")
                             .Property("style", &Panel::Style, &Panel::SetStyle)
                             .Property("icon", &Panel::Icon, &Panel::SetIcon)
                             .Property("title", &Panel::Title, &Panel::SetTitle);

static bool HasBar(const std::string& style) { return style == "window"; }

void Panel::SetStyle(std::string name) {
  if (name == style_) return;
  const std::string before = std::exchange(style_, std::move(name));
  Owner()->GetOrAdd<Image>()->SetStyle(style_);
  const float bar = HasBar(style_) ? Theme::Current().Length("title-bar") : 0;
  Rect::Of(*Owner()).SetInset({0, bar, 0, 0});

  SceneObject* old = Owner()->FindChild("_title");
  if (!old || before.empty() || HasBar(before) == HasBar(style_)) return;
  // Copies, because both getters return references to strings inside the child that is destroyed
  // next.
  const std::string title = Title(), icon = Icon();
  old->Destroy();
  SetTitle(title);
  SetIcon(icon);
}

// Holds icon and title. A row of its own, so that the panel's layout doesn't count it.
SceneObject& Panel::Bar() {
  if (SceneObject* bar = Owner()->FindChild("_title")) return *bar;
  SceneObject& bar = *SceneObject::Create("_title", Owner());
  bar.Add<LayoutElement>()->SetIgnoresLayout(true);
  HorizontalLayout* row = bar.Add<HorizontalLayout>();
  const Theme& theme = Theme::Current();
  if (HasBar(style_)) {
    const float height = theme.Length("title-bar");
    // Spans the whole upper edge: with a height of 40 the offsets run from 40 below the edge up to
    // the edge itself.
    Rect::Of(bar).Place({0, 1}, {1, 1}, {0, -height}, {0, 0});
    row->SetAlignment(Align::Center, VerticalAlign::Middle);
    row->SetSpacing({12, 0});
    row->SetPadding({50, 0, 50, 0});  // clear of a button that closes the window
    return bar;
  }
  const ControlStyle& plate = theme.Style("label");
  bar.Add<Image>()->SetStyle("label");
  row->SetPadding(plate.padding);
  row->SetSpacing({8, 0});
  // The top margin of minus half the height makes the plate straddle the edge: 30 high, it reaches
  // 15 above and 15 below. The width of 0 lets it follow its content.
  Rect::Of(bar).Hang("top-left", {16, -std::round(plate.size.y / 2), 0, 0}, {0, plate.size.y});
  return bar;
}

// Null as soon as the bar, the part or its script is missing, so the getters can look without
// making anything.
template <class T>
static T* In(const SceneObject* panel, std::string_view part) {
  const SceneObject* bar = panel->FindChild("_title");
  SceneObject* found = bar ? bar->FindChild(part) : nullptr;
  return found ? found->Get<T>() : nullptr;
}

Label& Panel::TitleLabel() {
  if (Label* label = In<Label>(Owner(), "_text")) return *label;
  Label* label = SceneObject::Create("_text", &Bar())->Add<Label>();
  label->SetFont(HasBar(style_) ? "title" : "label");
  label->SetSmallestSize(15);
  label->SetTakesHits(false);
  return *label;
}

// The getters return references, so the empty answer has to outlive the call.
static const std::string kNothing;

const std::string& Panel::Title() const {
  const Label* label = In<Label>(Owner(), "_text");
  return label ? label->Text() : kNothing;
}

void Panel::SetTitle(std::string text) {
  // The comparison also keeps an empty title from creating a bar with nothing in it.
  if (text != Title()) TitleLabel().SetText(std::move(text));
}

const std::string& Panel::Icon() const {
  const Image* icon = In<Image>(Owner(), "_icon");
  return icon ? icon->Icon() : kNothing;
}

void Panel::SetIcon(std::string name) {
  if (name == Icon()) return;
  Image* icon = In<Image>(Owner(), "_icon");
  if (!icon) {
    SceneObject* part = SceneObject::Create("_icon", &Bar());
    // The text may be there already, as when SetStyle restores the title first; the icon still has
    // to stand before it.
    part->MoveToBack();
    icon = part->Add<Image>();
    icon->SetTakesHits(false);
    icon->SetColor(Theme::Current().ColorOf("gilt-text"));
    const float size = HasBar(style_) ? 26 : 18;
    part->Add<LayoutElement>()->SetPreferredSize({size, size});
  }
  icon->SetIcon(std::move(name));
}

}  // namespace engine
