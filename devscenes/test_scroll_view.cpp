// Adds lines of text with pictures in them to a scroll view.
#include "engine/core/random.h"
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "ui/framework/controls/link_image_text.h"

namespace {

class testScrollView : public engine::Script {
 public:
  Weak<engine::SceneObject> line;  // is copied for each of them

  void Add() {
    if (!line) return;
    engine::SceneObject* copy = line->Copy(line->Parent());
    copy->SetActive(true);
    std::string text = "<quad name=xb_a size=25 width=1 />";
    if (random_.Range(0.0f, 1.0f) > 0.5f) text += text;
    copy->Get<LinkImageText>()->SetText(text);
  }

 private:
  engine::Random random_;
};
const auto type = engine::Register<testScrollView, engine::Script>("testScrollView")
                      .Field("template", &testScrollView::line)
                      .Methods<&testScrollView::Add>();

class listener : public engine::Script {};
const auto listenerType = engine::Register<listener, engine::Script>("listener");

}  // namespace
