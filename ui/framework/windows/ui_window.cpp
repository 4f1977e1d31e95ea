/*
 * Gives a window its name, parameter, canvas and effects, and passes showing and hiding on to the
 * window manager, which keeps the list of windows. Init prepares the canvas and finds the animator
 * that WindowEffect plays later; Remove takes the window off the manager's list. Effects run as
 * tasks of the manager and report their end through a callback.
 */
#include "ui/framework/windows/ui_window.h"

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/scene/animation.h"
#include "engine/ui/canvas.h"
#include "framework/core/app.h"
#include "framework/data/value_convert.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_system.h"

static const auto type =
    engine::Register<UIWindow, BaseCtrl>("UIWindow")
        .Fields<&UIWindow::closeWhenHide, &UIWindow::windowParam, &UIWindow::openEffect,
                &UIWindow::closeEffect, &UIWindow::tipHeight, &UIWindow::isTopWindow,
                &UIWindow::hasGround>()
        .Methods<&UIWindow::Hide, &UIWindow::Close, &UIWindow::ShowUI, &UIWindow::ShowHelp>();

void UIWindow::Init() {
  BaseCtrl::Init();
  if (name_.empty()) name_ = Owner()->Name();  // else the window system has named it already
  // A show brings its own parameter, if only none.
  const bool isBeingShown = App::UI() && IsShowing();
  if (!isBeingShown && param_.IsNone() && !windowParam.empty()) param_ = windowParam;
  if (App::UI() && App::UI()->WindowWithCanvas()) AddCanvas();
  animator_ = Owner()->Get<engine::Animator>();
}

void UIWindow::Remove() {
  BaseCtrl::Remove();
  // When the application has stopped, the manager is no longer called; OnRemove runs in either
  // case.
  if (!App::Stopped() && App::UI()) App::UI()->RemoveWindow(this);
  OnRemove();
}

void UIWindow::OnCancel() { Hide(); }

void UIWindow::Show() { App::UI()->Show(*this, {}); }

void UIWindow::Hide() { App::UI()->Hide(this); }

void UIWindow::Close() {
  if (Owner()) Owner()->Destroy();
}

bool UIWindow::IsShowing() const { return App::UI()->IsShowing(this); }

void UIWindow::MoveToFront() {
  // Moved first, so that the manager finds the new place when it updates the orders.
  Owner()->MoveToFront();
  App::UI()->UpdateOrder();
}

void UIWindow::Render(bool visible) {
  isRendered_ = visible;
  // Hiding needs a group to set its alpha to 0, so one is added; a window without a group is
  // visible anyway. The object itself stays active.
  engine::CanvasGroup* group =
      visible ? Owner()->Get<engine::CanvasGroup>() : Owner()->GetOrAdd<engine::CanvasGroup>();
  if (group) group->SetAlpha(visible ? 1 : 0);
}

void UIWindow::ShowUI(const std::string& command) {
  constexpr size_t kParameter = 3;
  // The fields are name, keep, async and parameter. "Shop;0;1;a;b" leaves this window open, loads
  // Shop over frames and passes "a;b", joined again because a parameter may contain semicolons.
  // "Shop" alone cancels this window first and shows the other directly.
  const std::vector<std::string> fields = engine::text::Split(command, ';');
  const std::string parameter =
      fields.size() > kParameter
          ? engine::text::Join({fields.begin() + kParameter, fields.end()}, ";")
          : "";
  if (fields.size() < 2 || fields[1] != "0") OnCancel();
  if (fields.size() > 2 && fields[2] == "1") {
    App::UI()->ShowAsync(fields[0], parameter);
  } else {
    App::UI()->Show(fields[0], parameter);
  }
}

void UIWindow::ShowHelp(int lesson) {
  if (showLesson) showLesson(lesson);
}

std::string UIWindow::ParamString() const { return ValueConvert::ToString(param_); }

ViewModelBase* UIWindow::ViewModel() const { return dynamic_cast<ViewModelBase*>(DataContext()); }

int UIWindow::ShowLevel() const {
  const UIContainer* layer = Owner() ? Owner()->GetAbove<UIContainer>() : nullptr;
  // A window outside any layer counts as level 0.
  return layer ? layer->Level() : 0;
}

engine::Canvas* UIWindow::Canvas() const {
  return Owner() ? Owner()->Get<engine::Canvas>() : nullptr;
}

engine::Canvas* UIWindow::AddCanvas() {
  engine::Canvas* canvas = Owner()->GetOrAdd<engine::Canvas>();
  canvas->SetOverridesSorting(true);
  return canvas;
}

int UIWindow::SortingOrder() const { return Canvas() ? Canvas()->SortingOrder() : 0; }

void UIWindow::SetSortingOrder(int order) {
  engine::Canvas* canvas = Canvas();
  if (!canvas) return;
  canvas->SetOverridesSorting(true);
  canvas->SetSortingOrder(order);
}

void UIWindow::UpdateSortingOrder(int base, int index, int span) {
  // With base 100 and span 10, index 0 gets 110 and index 2 gets 130, so the base itself stays
  // free.
  SetSortingOrder(base + span * (index + 1));
}

namespace {

// Ends also when another animation takes over, or when the window is switched off on the way.
Task<> WaitEffect(Weak<engine::Animator> animator, std::string state, std::function<void()> done) {
  while (animator && animator->IsActiveAndEnabled() && animator->State() == state &&
         !animator->IsFinished()) {
    co_await EndOfFrame();
  }
  if (done) done();
}

}  // namespace

void UIWindow::WindowEffect(bool show, std::function<void()> done) {
  // The task belongs to the window system: it must reach its end when the window is switched off.
  UISystem& ui = *App::UI();
  const std::string task = "effect" + std::to_string(InstanceId());
  // Each window has one effect task at a time. An effect that is stopped here never calls its
  // done, so showing again during a close drops what was to follow the close.
  ui.StopTask(task);
  if (show && animator_ && animator_->HasState(closeEffect)) {
    animator_->Play(closeEffect);  // begins with what it was before it closed
    animator_->Stop();
  }
  const std::string& state = show ? openEffect : closeEffect;
  // If there is nothing to play, done runs before this method returns, so callers must be ready
  // for that.
  if (!state.empty() && animator_ && Owner()->IsActiveInScene() && animator_->HasState(state)) {
    animator_->Play(state);
    ui.StartTask(WaitEffect(animator_, state, std::move(done)), task);
  } else if (done) {
    done();
  }
}
