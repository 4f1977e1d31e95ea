// The interface's part of the language of templates (engine/scene/template.h tells the rest):
//
//   <Panel style="window" title="The bell tower" size="520 360">
//     <Text anchor="top" margin="32 24" text="Who comes?"/>
//     <Scroll anchor="fill" margin="24 96 24 84"> <Column gap="4"> ... </Column> </Scroll>
//     <Row anchor="bottom" margin="24" gap="16">
//       <Button style="choose" text="Stay"/>
//       <Button style="act" icon="ringing-bell" text="Ring"/>
//     </Row>
//   </Panel>
//
// Place. anchor names a side or corner of what is around, "center" or "fill"; margin is the
// distance to it (one number, "across down" or "left top right bottom") and size the own size,
// where 0 runs along the side or follows the content. What says nothing of its place fills what is
// around it.
//
// Order. A Row, Column or Grid places its children: size says how large one would like to be, grow
// which share of the rest it takes, and one with an anchor stands apart from the others. gap,
// padding, align and valign place them all; even gives them equal shares, stretch the whole width
// across. A Row at the bottom of something is even unless it says align: the buttons of a window.
// What is to be as large as its content is itself one of these.
//
// Looks. style names a style of the theme, icon a picture of the icon package, font a kind of text,
// color a colour of the theme or #RRGGBB.
//
//   Group                    nothing but a place
//   Panel                    style title icon
//   Image                    style icon sprite color fill fillFrom keepsShape
//   Text                     text font color align valign wrap lineHeight fontSize bold
//   Button                   text icon font stacked enabled onClick
//   Tab, Check               text icon on group enabled onValueChanged; for a group see ToggleGroup
//   Slider                   value min max wholeNumbers onValueChanged
//   Dropdown                 options="One|Two" value onValueChanged
//   Input                    text placeholder limit content multiLine readOnly onEndEdit
//   Scroll                   horizontal vertical bars elastic; its first child is what moves
#include <algorithm>
#include <stdexcept>

#include "engine/core/convert.h"
#include "engine/render/theme.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template_maker.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/graphic.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/panel.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/slider.h"
#include "engine/ui/toggle.h"

namespace engine {
namespace {

// ---- place and size ----

// The side that a scroll view's content keeps to.
std::string_view PlaceInView(const ScrollView& view) {
  return !view.Horizontal() ? "top" : view.Vertical() ? "top-left" : "left";
}

void CheckPlace(std::string_view anchor) {
  static constexpr std::string_view kKnown[] = {"left", "right", "top", "bottom", "center", "fill"};
  for (const std::string& word : text::Split(anchor, '-')) {
    const bool isKnown = std::find(std::begin(kKnown), std::end(kKnown), word) != std::end(kKnown);
    if (!isKnown) throw std::invalid_argument("unknown word " + word);
  }
}

void PlaceAsWritten(SceneObject& object, const TemplateNode& node) {
  const std::string* anchor = node.Find("anchor");
  const std::string* margin = node.Find("margin");
  const std::string* size = node.Find("size");
  if (anchor) CheckPlace(*anchor);
  const Vec2 length = size ? ValueTraits<Vec2>::To(*size) : Vec2();
  Rect& rect = Rect::Of(object);
  const Rect* parent = rect.ParentRect();

  if (parent && parent->parts.layout && !anchor) {
    LayoutElement* element = object.GetOrAdd<LayoutElement>();
    if (length.x > 0) element->SetPreferredWidth(length.x);
    if (length.y > 0) element->SetPreferredHeight(length.y);
    return;
  }
  if (parent && parent->parts.layout) object.GetOrAdd<LayoutElement>()->SetIgnoresLayout(true);
  const ScrollView* view = object.Parent() ? object.Parent()->Get<ScrollView>() : nullptr;
  const std::string_view place = anchor ? std::string_view(*anchor)
                                 : view ? PlaceInView(*view)
                                 : size ? "center"
                                        : "fill";
  rect.Hang(place, margin ? ReadEdges(*margin) : Edges(), length);
}

// Every interface object that says nothing of its place fills what is around it.
void PlaceByDefault(SceneObject& object, const TemplateNode& node) {
  const bool says = node.Find("anchor") || node.Find("margin") || node.Find("size");
  const Rect* parent = Rect::Of(object).ParentRect();
  if (!says && parent && !parent->parts.layout) PlaceAsWritten(object, node);
}

void AddAttributes() {
  // The first of them that is there places the object by all three.
  static constexpr const char* kPlace[] = {"anchor", "margin", "size"};
  for (const char* name : kPlace) {
    const auto place = [name](SceneObject& object, const std::string&, const TemplateNode& node) {
      const auto isThere = [&node](const char* other) { return node.Find(other); };
      if (*std::find_if(kPlace, std::end(kPlace), isThere) == name) PlaceAsWritten(object, node);
    };
    template_rules::Attribute(name, place, -10);
  }
  template_rules::Attribute("grow",
                            [](SceneObject& object, const std::string& value, const TemplateNode&) {
                              object.GetOrAdd<LayoutElement>()->SetGrow(ToFloat(value));
                            });
  template_rules::Attribute("color",
                            [](SceneObject& object, const std::string& value, const TemplateNode&) {
                              const Rect* rect = object.GetRect();
                              if (!rect || !rect->parts.graphic) return;
                              rect->parts.graphic->SetColor(Theme::Current().ColorOf(value));
                            });
  template_rules::Attribute("pivot",
                            [](SceneObject& object, const std::string& value, const TemplateNode&) {
                              Rect::Of(object).SetPivot(ValueTraits<Vec2>::To(value));
                            });
}

// ---- elements ----

// The first attribute that several scripts know goes to the last of them, so what the element is
// for comes last.

template <class... Scripts>
void Element(const char* name, void (*prepare)(SceneObject&, const TemplateNode&) = nullptr) {
  if (TemplateRules::All().elements.contains(name)) return;  // a higher room has a better one
  template_rules::Element(name, [prepare](SceneObject& object, const TemplateNode& node) {
    Rect::Of(object);
    if constexpr (!(std::is_base_of_v<Graphic, Scripts> || ...)) {
      if (node.Find("style")) object.Add<Image>();  // behind what it holds
    }
    (object.GetOrAdd<Scripts>(), ...);
    if (prepare) prepare(object, node);
    PlaceByDefault(object, node);
  });
}

template <class T>
void Styled(SceneObject& object, const char* style) {
  object.Get<T>()->SetStyle(style);
}

void Want(SceneObject& object, Vec2 size) {
  object.GetOrAdd<LayoutElement>()->SetPreferredSize(size);
}

const bool added = [] {
  AddAttributes();
  Element<>("Group");
  Element<Image, Panel>(
      "Panel", [](SceneObject& object, const TemplateNode&) { Styled<Panel>(object, "panel"); });
  Element<Image>("Image", [](SceneObject& object, const TemplateNode&) {
    object.Get<Image>()->SetTakesHits(false);
  });
  Element<Label>("Text", [](SceneObject& object, const TemplateNode&) {
    Label& label = *object.Get<Label>();
    label.SetFont("body");
    label.SetLineSpacing(1.6f);
    label.SetSmallestSize(13);
    label.SetTakesHits(false);
  });
  Element<HorizontalLayout>("Row", [](SceneObject& object, const TemplateNode& node) {
    const std::string* anchor = node.Find("anchor");
    const bool isFoot = anchor && *anchor == "bottom" && !node.Find("align");
    object.Get<HorizontalLayout>()->SetSharesEvenly(isFoot);
  });
  Element<VerticalLayout>("Column");
  Element<GridLayout>("Grid");
  Element<ScrollView>("Scroll");

  Element<Image, HorizontalLayout, Button>("Button", [](SceneObject& object, const TemplateNode&) {
    object.Get<HorizontalLayout>()->SetAlignment(Align::Center, VerticalAlign::Middle);
    Styled<Button>(object, "choose");
  });
  Element<Image, Toggle>(
      "Tab", [](SceneObject& object, const TemplateNode&) { Styled<Toggle>(object, "tab"); });
  Element<HitArea, Toggle>("Check", [](SceneObject& object, const TemplateNode&) {
    object.Get<Toggle>()->SetHasMark(true);
    Styled<Toggle>(object, "check");
  });
  Element<HitArea, Slider>("Slider", [](SceneObject& object, const TemplateNode&) {
    Want(object, {160, 44});
  });
  Element<Image, Dropdown>("Dropdown", [](SceneObject& object, const TemplateNode&) {
    Styled<Dropdown>(object, "dropdown");
  });
  Element<Image, InputField>("Input", [](SceneObject& object, const TemplateNode&) {
    Styled<InputField>(object, "input");
  });

  // What could not be built says so in its place.
  template_rules::Placeholder([](SceneObject& object, const std::string& fault) {
    if (!Rect::Of(object).NearestCanvas()) {  // of a whole scene
      object.Add<Canvas>();
      object.Add<CanvasScaler>();
    }
    Image* box = object.GetOrAdd<Image>();
    box->SetStyle("box");
    Label* label = SceneObject::Create("fault", &object)->Add<Label>();
    label->GetRect().Fill();
    label->SetFont("note");
    label->SetReadsMarkup(false);
    label->SetText(fault);
  });
  return true;
}();

}  // namespace
}  // namespace engine
