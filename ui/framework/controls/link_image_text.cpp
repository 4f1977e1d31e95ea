/*
 * Shows a text whose links can be pressed and whose pictures are drawn over the gaps left for
 * them. Each change of the text goes through TextChanged, where ExpandLinks turns the link markup
 * into colour markup and notes where each link stands; the label shows that expanded text. A click
 * is matched against the boxes of the links, and the name of the one hit goes through onHrefClick
 * to LinkImageTextCtrl, which keeps it as the parameter of its command. Sprites are looked up at
 * the first drawing after a change and then kept.
 */
#include "ui/framework/controls/link_image_text.h"

#include "engine/core/regex.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/render/draw_list.h"
#include "engine/scene/resources.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"
#include "framework/core/hears.h"
#include "ui/framework/binding/describe.h"

using engine::Area;
using engine::Vec2;

static const auto textType =
    engine::Register<LinkImageText, engine::Label>("LinkImageText")
        .Fields<&LinkImageText::onHrefClick>()
        .Property("hrefColor", &LinkImageText::HrefColor, &LinkImageText::SetHrefColor);

const Ref<DependencyProperty> LinkImageTextCtrl::ClickProperty = Describe<void>("Click");
const Ref<DependencyProperty> LinkImageTextCtrl::ClickParamProperty = Describe<Value>("ClickParam");
static const auto ctrlType =
    engine::Register<LinkImageTextCtrl, BaseCtrl>("LinkImageTextCtrl")
        .Properties<&LinkImageTextCtrl::Click>()
        .Property<&LinkImageTextCtrl::ClickParam, &LinkImageTextCtrl::SetClickParam>()
        .Static("ClickProperty", &LinkImageTextCtrl::ClickProperty)
        .Static("ClickParamProperty", &LinkImageTextCtrl::ClickParamProperty);

// <LinkText> is a <Text> that can do more.
static const bool added = [] {
  engine::template_rules::Element("LinkText",
                                  [](engine::SceneObject& object, const engine::TemplateNode&) {
                                    engine::Rect::Of(object);
                                    LinkImageText& text = *object.Add<LinkImageText>();
                                    text.SetFont("body");
                                    text.SetLineSpacing(1.6f);
                                    // Holds until a text with a link comes, since ExpandLinks sets
                                    // it anew each time.
                                    text.SetTakesHits(false);
                                  });
  engine::template_rules::Extend("LinkText", {"Group", "TextCtrl", "LinkImageTextCtrl"});
  return true;
}();

// ---- the text ----

void LinkImageText::SetHrefColor(std::string color) {
  hrefColor_ = std::move(color);
  // The colour is written into the expanded text, so that has to be built again.
  TextChanged();
}

void LinkImageText::TextChanged() {
  // Has to come before the label's own TextChanged, so that ShownText already gives the new text
  // there.
  ExpandLinks();
  spritesAreStale_ = true;
  Label::TextChanged();
}

// What takes no clicks lets them through: a row below the text may want them.
void LinkImageText::ExpandLinks() {
  static const engine::Regex kLink(R"((?s)<a href=([^>\n\s]+)>(.*?)</a>)");
  const std::string_view text = Text();
  links_.clear();
  expandedText_.clear();
  size_t done = 0;
  for (const engine::Regex::Match& match : kLink.FindAll(text)) {
    expandedText_ += text.substr(done, match.offset - done);
    expandedText_ += "<color=" + hrefColor_ + ">";
    // Counted in the expanded text, colour tag included: "See <a href=x>old</a>" becomes "See
    // <color=blue>old</color>", and the link reaches from 16 to 19. The offsets in done belong to
    // the raw text and can't be mixed with these.
    const int start = static_cast<int>(engine::text::Length(expandedText_));
    const int length = static_cast<int>(engine::text::Length(match.groups[1]));
    links_.push_back({std::string(match.groups[0]), start, start + length});
    expandedText_ += match.groups[1];
    expandedText_ += "</color>";
    done = match.offset + match.text.size();
  }
  expandedText_ += text.substr(done);
  SetTakesHits(!links_.empty());
}

// ---- links ----

std::vector<Area> LinkImageText::Boxes(const LinkInfo& link) {
  std::vector<Area> boxes;
  // No line has this number, so the first character with a box opens one and boxes.back() exists
  // below. Later characters of the same line only widen it to the right.
  int lastLine = -1;
  for (int i = link.start; i < link.end; ++i) {
    const Area character = CharacterBox(i);
    if (character.IsEmpty()) continue;  // a tag within the link
    const int line = Lines().LineAt(i);
    if (std::exchange(lastLine, line) != line) boxes.push_back(character);
    boxes.back().max.x = std::max(boxes.back().max.x, character.max.x);
  }
  return boxes;
}

// The result points into links_ and holds only until the text or the link colour changes.
const LinkImageText::LinkInfo* LinkImageText::LinkAt(Vec2 screenPoint) {
  const std::optional<Vec2> point = GetRect().ToLocal(screenPoint);
  if (!point) return nullptr;
  for (const LinkInfo& link : links_) {
    for (const Area& box : Boxes(link)) {
      if (box.Contains(*point)) return &link;
    }
  }
  return nullptr;
}

void LinkImageText::OnPointerClick(engine::PointerData& data) {
  const LinkInfo* link = LinkAt(data.position);
  // The name is handed over as a copy, since a handler may set a new text, which empties links_.
  if (link) onHrefClick.Invoke(Owner(), {std::string(link->name)});
}

// ---- pictures ----

// Both look nowhere but in the folder of what is shipped.
Ref<engine::Sprite> LinkImageText::LoadShipped(const std::string& name) {
  engine::SpriteAtlas* icons = engine::SpriteAtlas::Load("icons");
  // An icon of the atlas goes before a shipped picture of the same name.
  if (const Ref<engine::Sprite> icon = icons ? icons->Find(name) : nullptr) return icon;
  const std::string path = std::string(engine::Resources::Scheme) + name;
  return engine::Resources::Exists(path) ? engine::Resources::Load<engine::Sprite>(path) : nullptr;
}

std::vector<LinkImageText::QuadImage> LinkImageText::QuadImages() {
  const auto& quads = Lines().Quads();
  // Looked up once for each change of text, so a new funLoadSprite shows only after the next one.
  // Names without a sprite keep a null entry, because sprites_ and quads are matched by index.
  if (std::exchange(spritesAreStale_, false)) {
    sprites_.clear();
    for (const auto& quad : quads) {
      sprites_.push_back(funLoadSprite ? funLoadSprite(quad.name) : LoadShipped(quad.name));
    }
  }
  std::vector<QuadImage> images;
  const Vec2 corner = TopLeft();
  for (size_t i = 0; i < quads.size(); ++i) {
    const Vec2 foot = corner + quads[i].box.min;
    const float side = quads[i].box.Size().y;
    images.push_back({sprites_[i], {foot, foot + Vec2{side, side}}});
  }
  return images;
}

void LinkImageText::Draw(engine::DrawList& list) {
  Label::Draw(list);
  // White with the alpha of the text: pictures keep their own colours but fade along with the
  // words.
  const engine::Color tint{255, 255, 255, GetColor().a};
  for (const QuadImage& image : QuadImages()) {
    if (image.sprite) list.Draw(*image.sprite, image.box, tint);
  }
}

// ---- the command ----

void LinkImageTextCtrl::Init() {
  BaseCtrl::Init();
  LinkImageText* text = Owner()->Get<LinkImageText>();
  if (text) text->onHrefClick.Add(Hears(this, &LinkImageTextCtrl::OnHrefClick));
}

void LinkImageTextCtrl::OnHrefClick(const Value& command) {
  // The parameter is set first, because Click has no value of its own and returns ClickParam.
  SetClickParam(command);
  PC(ClickProperty->propertyName);
}
