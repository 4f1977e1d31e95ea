// A text with links to press and small pictures among its words:
//
//   <LinkText text="{Lesson}" click="{CmdOpen}"/>
//
// The text itself says <a href=old-man>the old man</a>, and <quad name=herbs size=25 width=1 /> for
// a picture; a size of 120% follows the font.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/render/sprite.h"
#include "engine/ui/label.h"
#include "engine/ui/pointer.h"
#include "engine/ui/template_event.h"
#include "ui/framework/binding/base_ctrl.h"

class LinkImageText : public engine::Label, public engine::EventReceiver {
 public:
  LinkImageText() : EventReceiver({engine::EventKind::PointerClick}) {}

  const std::string& HrefColor() const { return hrefColor_; }
  void SetHrefColor(std::string color);  // as markup names it
  engine::TemplateEvent onHrefClick;     // with the name of the link

  struct LinkInfo {
    std::string name;
    int start = 0, end = 0;  // of what is read, in the expanded text
  };
  const std::vector<LinkInfo>& Links() const { return links_; }
  std::vector<engine::Area> Boxes(const LinkInfo& link);  // one for each line that it stands on
  const LinkInfo* LinkAt(engine::Vec2 screenPoint);       // null beside all of them

  struct QuadImage {
    Ref<engine::Sprite> sprite;  // null when there is none of that name
    engine::Area box;
  };
  std::vector<QuadImage> QuadImages();

  // Where the pictures come from. Without it from the icons and pictures that the game ships:
  // nothing else, since a text may come from anywhere.
  static inline std::function<Ref<engine::Sprite>(const std::string& name)> funLoadSprite;
  static Ref<engine::Sprite> LoadShipped(const std::string& name);

  void OnPointerClick(engine::PointerData& data) override;
  void Draw(engine::DrawList& list) override;

 protected:
  void TextChanged() override;
  std::string ShownText() const override { return expandedText_; }

 private:
  void ExpandLinks();

  std::string hrefColor_ = "blue";
  std::string expandedText_;  // with the links coloured
  std::vector<LinkInfo> links_;
  std::vector<Ref<engine::Sprite>> sprites_;  // of the pictures, in their order
  bool spritesAreStale_ = true;
};

// Makes a click on a link a command, whose parameter is the name of the link.
class LinkImageTextCtrl : public BaseCtrl {
 public:
  Value Click() const { return ClickParam(); }
  Value ClickParam() const { return GetProperty(*ClickParamProperty); }
  void SetClickParam(const Value& value) { SetProperty(*ClickParamProperty, value); }
  static const Ref<DependencyProperty> ClickProperty;
  static const Ref<DependencyProperty> ClickParamProperty;

  void Init() override;

 private:
  void OnHrefClick(const Value& command);
};
