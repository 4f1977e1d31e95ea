// The window system on a running application, with windows that a test writes as templates.
#pragma once

#include <string>

#include "framework/assets/asset_system.h"
#include "framework/core/app.h"
#include "tests/engine/ui/test_screen.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"

class WindowTest : public engine::UiTest {
 protected:
  WindowTest() {
    root_ = engine::SceneObject::Create("App", nullptr, false);
    root_->Add<App>()->testOpenScene = true;
    root_->Add<AssetSystem>()->useFileCache = false;
    ui = root_->Add<UISystem>();
    root_->SetActive(true);
    App::Launch(*root_);
    engine::MainLoop::RunFrame();
  }
  ~WindowTest() override {
    App::Shutdown();
    engine::MainLoop::RunFrame();
    EventBus::Global().Clear();
  }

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

  Weak<UISystem> ui;

 private:
  engine::SceneObject* root_;
};
