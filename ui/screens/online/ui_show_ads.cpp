// Something short to watch, and a reward at its end. When no network has an advert, one of our own
// is read out.
#include <array>
#include <cmath>

#include "engine/core/register.h"
#include "engine/core/time.h"
#include "engine/ui/image.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "game/core/screen.h"
#include "platform/sdk_system.h"
#include "ui/framework/windows/ui_dialog.h"

namespace {

class UIShowAds : public UIDialog {
 public:
  // ---- parts, from the template ----
  Weak<TextCtrl> textLeft;
  Weak<engine::Image> prog;
  Weak<engine::SceneObject> goWatch;  // what shows while something is watched

  void OnBtnNegative() override { End(false); }
  void OnBtnPositive() override {
    if (SDKSystem::IsVideoReady()) return SDKSystem::ShowAd(AdKind::Video, true);
    static constexpr std::array kOwn{77170, 77171, 77172, 77173, 77174};
    SetContent(S(kOwn.at(AppUtil::RandomFrom(std::ssize(kOwn)))));
    btnPositive->SetActive(false);
    goWatch->SetActive(true);
    left_ = kSeconds;
  }

  void Init() override {
    UIDialog::Init();
    Handle(SDKSystem::eAdsEvent, Hears(this, &UIShowAds::OnAdsEvent));
  }
  void OnShow() override {
    UIDialog::OnShow();
    isOpen_ = true;
    left_ = 0;
    goWatch->SetActive(false);
    SetTitle(S(2035));
    SetContent(S(static_cast<int32_t>(Param().AsInt())));
    SetNegativeButton(2, {});
    SetPositiveButton(4422, {});
    SetTouchHide(false);
    SDKSystem::ShowAd(AdKind::Video, true);  // at once when there is one
  }
  void OnHide() override {  // whoever has closed it
    UIDialog::OnHide();
    if (std::exchange(isOpen_, false)) Screen::EndAdvert(false);
  }

 private:
  static constexpr float kSeconds = 6;

  void OnAdsEvent(AdKind, AdEvent event) {
    if (!isOpen_) return;
    if (event == AdEvent::Rewarded) End(true);
    if (event == AdEvent::Closed) End(false);
  }

  void UpdateLogic() override {
    if (!isOpen_ || left_ <= 0) return;
    left_ -= engine::Time::RealDelta();
    textLeft->SetTextFormat({static_cast<int>(std::ceil(std::max(left_, 0.f)))});
    prog->SetFillAmount(1 - std::max(left_, 0.f) / kSeconds);
    if (left_ <= 0) End(true);
  }

  // The first end counts.
  void End(bool watched) {
    if (!std::exchange(isOpen_, false)) return;
    Hide();
    Screen::EndAdvert(watched);
  }

  bool isOpen_ = false;
  float left_ = 0;  // seconds, while something of our own is read out
};
const auto type = engine::Register<UIShowAds, UIDialog>("UIShowAds")
                      .Fields<&UIShowAds::textLeft, &UIShowAds::prog, &UIShowAds::goWatch>();

}  // namespace
