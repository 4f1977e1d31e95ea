/*
 * Checks the texts that float at a figure. A lasting name and a passing number are hung on the
 * same point, the number has to vanish by itself, and removing the figure's texts has to take the
 * point away too.
 */
#include "ui/screens/maps/world_hud.h"

#include <gtest/gtest.h>

#include "engine/scene/main_loop.h"
#include "engine/ui/label.h"
#include "tests/support/test_app.h"
#include "ui/framework/controls/text_ctrl.h"

namespace {

engine::SceneObject* AddTemplate(const char* name) {
  return engine::SceneObject::Create(name, nullptr, false);
}

TEST(HudMgr, TextsHangOnTheirFigureAndNumbersFade) {
  const TestApp app{{.tables = {{"lang", "{}"}}}};
  HudMgr& hud = *engine::SceneObject::Create("hud")->Add<HudMgr>();
  hud.hudPointTemplate = AddTemplate("point");
  engine::SceneObject* text = AddTemplate("text");
  text->Add<engine::Label>();
  text->Add<TextCtrl>();
  hud.textTemplates = {text};
  engine::SceneObject& figure = *engine::SceneObject::Create("figure");
  engine::MainLoop::RunFrame();

  TextCtrl* name = hud.AddText(figure, "Wren");
  // Held weakly, because the number destroys itself when it has faded, and the loop below watches
  // for that.
  const Weak<TextCtrl> number = hud.AddNum(figure, 25);
  ASSERT_TRUE(name && number);
  EXPECT_EQ(number->Label()->Text(), "25");
  EXPECT_EQ(name->Owner()->Parent(), number->Owner()->Parent());
  for (int frame = 0; frame < 500 && number; ++frame) engine::MainLoop::RunFrame();
  EXPECT_FALSE(number);

  // The name still hangs here, so the point has outlived the number.
  const Weak<engine::SceneObject> point = name->Owner()->Parent();
  hud.RemoveTargetHuds(figure);
  EXPECT_FALSE(point);
  hud.Owner()->Destroy();
}

}  // namespace
