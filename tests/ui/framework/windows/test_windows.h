// The window system on a running application, with windows that a test writes as templates.
#pragma once

#include <string>

#include "tests/engine/ui/test_screen.h"
#include "tests/support/test_app.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"

class WindowTest : public engine::UiTest {
 protected:
  // A window template of that name.
  void AddWindow(const std::string& name, const std::string& attributes = "",
                 const std::string& content = "") {
    ui->AddTemplate(
        name,
        engine::Template::Read(
            "<Group name=\"" + name + "\" anchor=\"fill\" " +
                (attributes.find("script=") == std::string::npos ? "script=\"UIWindow\" " : "") +
                attributes + ">" + content + "</Group>",
            name));
  }
  static void Frames(int count) {
    for (int i = 0; i < count; ++i) engine::MainLoop::RunFrame(1 / 30.f);
  }

  TestApp app{{.systems = "AssetSystem UISystem", .shipped = true}};
  Weak<UISystem> ui = App::UI();
};
