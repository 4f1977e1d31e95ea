/*
 * Keeps two shared windows in step with the screens that need them. Screens take and give back the
 * ground through Display, and the static list of holders, weighed against showing windows that
 * have a ground of their own, decides whether it is up. The loading window chooses between two
 * pictures each time it is shown, and may start a timer that hiding cancels.
 */
#include "ui/framework/windows/shared_windows.h"

#include <algorithm>

#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/storage/data_system.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/framework/windows/ui_tip.h"

static const auto backgroundType = engine::Register<UIBackground, UIWindow>("UIBackground");
static const auto loadingType = engine::Register<UILoading, UIWindow>("UILoading")
                                    .Fields<&UILoading::timeoutSec>()
                                    .Methods<&UILoading::OnTimeout>();

void UIBackground::Display(const UIWindow& screen, bool on) {
  std::erase(screens_, &screen);
  if (on) screens_.push_back(&screen);
  // One showing window with hasGround is enough to hide the shared ground, even while others hold
  // it. This is worked out anew only when Display is called.
  const std::vector<UIWindow*> windows = App::UI()->ShowingWindows();
  if (!screens_.empty() && std::ranges::none_of(windows, &UIWindow::hasGround)) {
    App::UI()->Show("UIBackground", App::UI()->GetContainer(UILayer::Back5)->Owner(), "", {});
  } else {
    App::UI()->Hide("UIBackground");
  }
}

// It goes with its scene, and so do the screens that held it.
void UIBackground::OnRemove() { screens_.clear(); }

void UILoading::OnShow() {
  UIWindow::OnShow();
  const DataSystem* data = App::Data();
  const bool isCalling =
      data && data->NetMsgRef().IsActive() && !DataSystem::hooks.server.isConnected();
  CommonUtil::GetChild(Owner(), "waiting", true)->SetActive(!isCalling);
  CommonUtil::GetChild(Owner(), "calling", true)->SetActive(isCalling);
  if (timeoutSec > 0) CallLater("OnTimeout", timeoutSec);
}

void UILoading::OnHide() {
  UIWindow::OnHide();
  // Otherwise the timer of a wait that has ended could cut short the next one.
  CancelCalls("OnTimeout");
}

void UILoading::OnTimeout() {
  constexpr int kNoAnswer = 3905;
  UITip::ShowTip(kNoAnswer, UILayer::Framework);
  if (DataSystem* data = App::Data()) data->SetNetMsgRef({});  // who hasn't answered by now won't
  Hide();
}
