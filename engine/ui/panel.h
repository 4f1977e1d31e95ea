// A box with a title: in the bar of a window, or on a plate that sits on a panel's upper edge.
#pragma once

#include <string>

#include "engine/scene/script.h"

namespace engine {

class Image;
class Label;

class Panel : public Script {
 public:
  // A style of the theme. "window" has a title bar, which its children keep clear of.
  const std::string& Style() const { return style_; }
  void SetStyle(std::string name);

  const std::string& Title() const;
  void SetTitle(std::string text);
  const std::string& Icon() const;  // before the title
  void SetIcon(std::string name);
  Label& TitleLabel();  // made when first asked for

 private:
  SceneObject& Bar();

  std::string style_;
};

}  // namespace engine
