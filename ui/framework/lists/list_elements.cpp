// What templates say for lists, tabs and pages, beside the elements of engine/ui/elements.cpp:
//
//   List     row items optimize onItemSelect. Its first child is what the items stand in: a Column
//            when there is none, a Grid, or a Row, which scrolls sideways. A list that is bound to
//            its items makes only those in view.
//   Item     a row that can be pressed: the root of a template for a list's items. An <Image
//            name="sel" style="row-on" anchor="fill" active="false"/> in it marks a chosen one.
//   Tabs     pages value click onSelectChanged
//   Pager    value click onPage; its first child is a Row or Column of pages
//   Scroll   also overBound: a command that takes whether it was pulled past the end
#include "engine/render/theme.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "engine/ui/toggle.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/page_ctrl.h"
#include "ui/framework/lists/scroll_rect_ctrl.h"
#include "ui/framework/lists/tab_ctrl.h"

using engine::SceneObject;
using engine::TemplateNode;

namespace {

// An element that starts from others.
void Add(const std::string& name, std::vector<std::string> others,
         engine::template_rules::Builder build) {
  others.push_back(name + " itself");
  engine::template_rules::Element(others.back(), std::move(build));
  engine::template_rules::Element(name, std::move(others));
}

bool HoldsRow(const TemplateNode& node) {
  return !node.children.empty() && node.children.front().element == "Row";
}

engine::ScrollView& AddView(SceneObject& object, bool sideways) {
  engine::ScrollView& view = *object.Add<ScrollRectCtrl>();
  view.SetHorizontal(sideways);
  view.SetVertical(!sideways);
  return view;
}

const bool added = [] {
  Add("Scroll", {"Group"},
      [](SceneObject& object, const TemplateNode&) { AddView(object, false); });
  Add("List", {"Group"}, [](SceneObject& object, const TemplateNode& node) {
    AddView(object, HoldsRow(node));
    ListCtrl& list = *object.Add<ListCtrl>();
    if (node.Find("items")) list.optimize = OptimizeLevel::Level2;
  });
  Add("Item", {"Button", "ButtonCtrl"}, [](SceneObject& object, const TemplateNode&) {
    object.Get<engine::Button>()->SetStyle("row");
    object.Get<engine::HorizontalLayout>()->SetAlignment(engine::Align::Left,
                                                         engine::VerticalAlign::Middle);
    object.Add<engine::LayoutElement>()->SetPreferredHeight(engine::Theme::Current().Length("row"));
  });
  Add("Pager", {"Group"}, [](SceneObject& object, const TemplateNode& node) {
    engine::ScrollView& view = AddView(object, HoldsRow(node));
    view.SetShowsBars(false);
    view.SetInertia(false);
    PageCtrl& pages = *object.Add<PageCtrl>();
    if (!HoldsRow(node)) pages.initPageSize = {0, -1};
  });
  Add("Tabs", {"Group"}, [](SceneObject& object, const TemplateNode& node) {
    engine::Image& line = *object.GetOrAdd<engine::Image>();
    line.SetStyle("tabs");
    line.SetTakesHits(false);
    object.Add<engine::HorizontalLayout>()->SetSpacing({4, 4});
    object.Add<engine::ToggleGroup>();
    object.Add<TabCtrl>();
  });
  return true;
}();

}  // namespace
