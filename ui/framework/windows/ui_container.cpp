/*
 * Sets up the canvas of one layer and ties it to the UISystem. Init fits canvas, camera and
 * scaler, takes the level that the UISystem has put into currentContainerLevel, and registers the
 * container and the windows already lying in it; Active then shows those, and Remove signs the
 * container off. The level isn't stored but read back from the canvas's sorting order.
 */
#include "ui/framework/windows/ui_container.h"

#include "engine/core/register.h"
#include "engine/scene/camera.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "ui/framework/windows/screen_adapt.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_window.h"

static const auto type =
    engine::Register<UIContainer, BaseScript>("UIContainer")
        .Fields<&UIContainer::renderMode, &UIContainer::renderCamera, &UIContainer::dontDestroy>();

void UIContainer::Init() {
  BaseScript::Init();
  if (engine::Canvas* canvas = Canvas()) {
    canvas->SetMode(renderMode);
    if (NeedCamera()) {
      canvas->SetViewCamera(renderCamera ? renderCamera.get() : AppUtil::MainCamera());
    }
  }
  InitResolution();
  if (dontDestroy) Owner()->KeepAcrossScenes();

  // Comes before AddContainer, which reads Level() to see whether the place is taken. A container
  // that the UISystem didn't make finds 0 here, the Default layer.
  SetLevel(currentContainerLevel);
  App::UI()->AddContainer(this, currentContainerLevel);
  for (UIWindow* window : Owner()->GetAll<UIWindow>(true)) App::UI()->RegisterWindow(window);
}

void UIContainer::Active() {
  if (App::Stopped()) return;
  for (UIWindow* window : Owner()->GetAll<UIWindow>()) {
    if (!window->IsShowing()) App::UI()->Show(*window, window->Param());
  }
}

void UIContainer::UpdateLogic() {
  if (renderCamera || !NeedCamera() || !Canvas()) return;
  engine::Camera* camera = AppUtil::MainCamera();
  // A container without a camera of its own follows the main one, which may be replaced while the
  // container lives on.
  if (Canvas()->ViewCamera() != camera) Canvas()->SetViewCamera(camera);
}

void UIContainer::Remove() {
  BaseScript::Remove();
  if (!App::Stopped()) App::UI()->RemoveContainer(this);
}

void UIContainer::InitResolution() {
  if (resolutionInited_ || !Owner()) return;
  // Set only once there is an owner, so a call that came too early can be repeated.
  resolutionInited_ = true;
  engine::CanvasScaler* scaler = Owner()->Get<engine::CanvasScaler>();
  if (!scaler) return;
  const engine::Vec2 design =
      App::Instance() ? App::Instance()->designSize : engine::Vec2{1280, 720};
  if (scaler->ReferenceSize() != design) {
    scaler->SetReferenceSize(design);
    // A design of 1280 x 720 gives 0, one of 720 x 1280 gives 1; a square one counts as wide.
    scaler->SetMatchHeight(design.x >= design.y ? 0 : 1);
  }
  if (ScreenAdapt::IsSmallerScreen(CameraResolutionPolicy::CurrentResolutionPolicy())) {
    scaler->SetFitMode(engine::CanvasScaler::Fit::Expand);
  }
}

// SetLevel(2) sets order 2000, and 2000 / 1000 gives 2 again. Without a canvas the level reads as
// 0.
int UIContainer::Level() const { return Canvas() ? Canvas()->SortingOrder() / levelSpan : 0; }

void UIContainer::SetLevel(int level) {
  if (engine::Canvas* canvas = Canvas()) canvas->SetSortingOrder(level * levelSpan);
}

engine::Canvas* UIContainer::Canvas() const {
  return Owner() ? Owner()->Get<engine::Canvas>() : nullptr;
}

void UIContainer::SetRenderMode(engine::RenderMode mode) {
  if (engine::Canvas* canvas = Canvas()) canvas->SetMode(mode);
}

std::string UIContainer::Layer() const { return Canvas() ? Canvas()->SortingLayer() : ""; }

void UIContainer::SetLayer(std::string name) {
  if (engine::Canvas* canvas = Canvas()) canvas->SetSortingLayer(std::move(name));
}

void UIContainer::HideAll() {
  // Works on a list of its own, since hiding may destroy a child. The last child goes first.
  const std::vector<engine::SceneObject*> children = Owner()->Children();
  for (auto child = children.rbegin(); child != children.rend(); ++child) {
    if (UIWindow* window = (*child)->Get<UIWindow>()) window->Hide();
  }
}

UIWindow* UIContainer::GetTopWindow() const {
  const std::vector<engine::SceneObject*> children = Owner()->Children();
  for (auto child = children.rbegin(); child != children.rend(); ++child) {
    UIWindow* window = (*child)->Get<UIWindow>();
    if (window && window->IsShowing()) return window;
  }
  return nullptr;
}

void UIContainer::Clear() { CommonUtil::DestroyChildren(Owner()); }
