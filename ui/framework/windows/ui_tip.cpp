#include "ui/framework/windows/ui_tip.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/time.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/resources.h"
#include "engine/scene/tween.h"
#include "engine/ui/layout.h"
#include "framework/assets/template_pool.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_system.h"

using engine::Call;
using engine::Ease;
using engine::FadeTo;
using engine::Hold;
using engine::InSequence;
using engine::MoveToY;
using engine::Tween;

static const auto windowType =
    engine::Register<TipWindow, UIWindow>("TipWindow")
        .Fields<&TipWindow::text, &TipWindow::bg, &TipWindow::lineCharCount>();
static const auto tipType = engine::Register<UITip, TipWindow>("UITip");
static const auto achieveType =
    engine::Register<UITipAchieve, TipWindow>("UITipAchieve").Fields<&UITipAchieve::t>();
static const auto popupType =
    engine::Register<UIPopupTip, BaseScript>("UIPopupTip").Fields<&UIPopupTip::textCtrl>();

// ---- one after the other ----

void TipQueue::Show(const std::string& text, UILayer layer) {
  if (waiting_ && text == (queue_.empty() ? shown_ : queue_.back()).text) return;
  if (waiting_ || held_) {
    queue_.push_back({text, layer});
    return;
  }
  waiting_ = true;
  ShowNow(text, layer);
  Tween::Start(Hold(interval_).Then(VoidCallback([this, timer = timer_] {
    if (timer == timer_) ShowEnd();
  })));
}

void TipQueue::ShowNext() {
  ++timer_;
  ShowEnd();
}

void TipQueue::ShowEnd() {
  waiting_ = false;
  if (queue_.empty() || held_) return;
  const Waiting next = queue_.front();
  queue_.pop_front();
  Show(next.text, next.layer);
}

void TipQueue::SetHeld(bool on) {
  held_ = on;
  if (!waiting_) ShowEnd();
}

void TipQueue::ShowNow(const std::string& text, UILayer layer) {
  shown_ = {text, layer};
  UISystem& ui = *App::UI();
  const Ref<engine::Template> original = ui.GetTemplate(templateName_, true);
  if (!original) return;
  TemplatePool& pool = AppUtil::Pool();
  pool.RegisterTemplate(templateName_, original);
  // Made in its layer: a canvas that stands alone would take the size of the screen.
  engine::SceneObject* object = pool.Take(templateName_, ui.GetContainer(layer)->Owner());
  if (UIWindow* window = object->Get<UIWindow>()) ui.Show(*window, {});
}

void TipQueue::ShowAgain() { queue_.push_front(shown_); }

void TipQueue::Reset() {
  held_ = false;
  queue_.clear();
  waiting_ = false;
  ++timer_;
}

// As wide as its text is on one line, but not wider than so many Chinese characters.
static float WidthFor(engine::Label& text, int characters) {
  return std::min(text.PreferredWidth(), static_cast<float>(characters) * text.FontSize());
}

void TipWindow::ShowText(const std::string& shown, engine::Vec2 border) {
  if (!text || !bg) return;
  text->SetText(shown);
  const float width = WidthFor(*text, lineCharCount);
  const engine::Vec2 size{width, text->PreferredHeight(width)};
  text->GetRect().SetSize(size);
  bg->GetRect().SetSize(size + border);
}

void TipWindow::GiveBack() {
  App::UI()->RemoveWindow(this);
  AppUtil::PoolDespawn(Owner());
}

// ---- the tip ----

static constexpr float kTipSeconds = 3;

TipQueue& UITip::Queue() {
  static TipQueue queue("UITip", kTipSeconds);
  return queue;
}

void UITip::ShowTip(const std::string& text, UILayer layer) { Queue().Show(text, layer); }
void UITip::ShowTip(int textId, UILayer layer) { ShowTip(AppUtil::Text(textId), layer); }

// It moves with the game's time, but never stays half faded when the game is paused.
void UITip::OnShow() {
  ShowText(Queue().Text(), {50, 2});  // so low that it fits below a window
  if (!text || !bg) return;
  shownAt_ = engine::Time::RealNow();
  Stand();
  const auto fade = [this](float alpha) {
    constexpr float kSeconds = 0.2f;
    Tween::Start(FadeTo(text.get(), alpha, kSeconds).InRealTime());
    Tween::Start(FadeTo(bg.get(), alpha, kSeconds).InRealTime());
  };
  text->SetAlpha(0);
  bg->SetAlpha(0);
  fade(1);
  life_ = Tween::Start(
      InSequence({Hold(kTipSeconds - 0.3f), Call(VoidCallback(this, [fade] { fade(0); })),
                  Hold(0.2f), Call(VoidCallback(this, [this] { GiveBack(); }))}));
}

// On the lower edge, where windows end, or above what the window on top has there.
void UITip::Stand() {
  const std::vector<UIWindow*> showing = App::UI()->ShowingWindows();
  const auto top = std::find_if(showing.rbegin(), showing.rend(), [](const UIWindow* window) {
    return !dynamic_cast<const TipWindow*>(window) && window->ShowLevel() >= 0;
  });
  const float edge = top == showing.rend() ? 0 : (*top)->tipHeight;
  const float middle = edge + bg->GetRect().Height() / 2;
  for (engine::SceneObject* part : {text->Owner(), bg->Owner()}) {
    part->SetLocalPosition({0, middle, 0});
  }
}

// Whoever does something else has read it.
void UITip::UpdateLogic() {
  if (!text || !bg) return;
  Stand();
  const auto isPress = [](const engine::InputEvent& event) {
    return event.kind == engine::InputEvent::Kind::PointerDown ||
           event.kind == engine::InputEvent::Kind::KeyDown;
  };
  const bool isNew = shownAt_ == engine::Time::RealNow();  // by a press of this frame
  if (isNew || !std::ranges::any_of(engine::MainLoop::Events(), isPress)) return;
  life_->Stop();
  GiveBack();
  Queue().ShowNext();
}

// ---- the banner ----

TipQueue& UITipAchieve::Queue() {
  static TipQueue queue("UITipAchieve", 2);
  return queue;
}

void UITipAchieve::ShowTip(const std::string& text, UILayer layer) { Queue().Show(text, layer); }
void UITipAchieve::ShowTip(int textId, UILayer layer) { ShowTip(AppUtil::Text(textId), layer); }

void UITipAchieve::SetHeld(bool on) {
  for (UIWindow* window : on ? App::UI()->ShowingWindows() : std::vector<UIWindow*>()) {
    auto* banner = dynamic_cast<UITipAchieve*>(window);
    if (!banner || !banner->t) continue;
    Tween::StopAll(*banner->t);
    banner->GiveBack();
    Queue().ShowAgain();
  }
  Queue().SetHeld(on);
}

void UITipAchieve::OnShow() {
  constexpr float kHidden = 194, kShown = 89;
  ShowText(Queue().Text(), {50, 12});
  if (!t) return;
  Tween::StopAll(*t);
  t->SetLocalPosition({0, kHidden, 0});
  Tween::Start(InSequence({MoveToY(t.get(), kShown, 0.5f).Eased(Ease::OutQuad), Hold(1),
                           MoveToY(t.get(), kHidden, 0.3f).Eased(Ease::OutQuad),
                           Call(VoidCallback(this, [this] { GiveBack(); }))})
                   .InRealTime());
}

// ---- the bubble ----

UIPopupTip* UIPopupTip::Instance() {
  if (!instance_) {
    const auto original = engine::Resources::Load<engine::Template>("res://Prefab/UIPopupTip");
    engine::SceneObject* object = original ? original->Make() : nullptr;
    instance_ = object ? object->Get<UIPopupTip>() : nullptr;
  }
  return instance_.get();
}

UIPopupTip* UIPopupTip::Show(const std::string& text, engine::Rect& parent, engine::Rect* anchor) {
  UIPopupTip* popup = Instance();
  if (!popup) return nullptr;
  popup->SetText(text);
  popup->shownAt_ = engine::Time::RealNow();
  popup->Owner()->SetActive(true);
  popup->Owner()->SetParent(parent.Owner());
  engine::Layout::RebuildNow(*popup->Owner()->GetRect());
  popup->PlaceNear(anchor ? *anchor : parent);
  return popup;
}

void UIPopupTip::Hide() {
  if (UIPopupTip* popup = Instance()) popup->Owner()->SetActive(false);
}

void UIPopupTip::LetGo() {
  constexpr double kTap = 0.4;
  if (IsShowing() && engine::Time::RealNow() - instance_->shownAt_ > kTap) Hide();
}

void UIPopupTip::UpdateLogic() {
  const auto isTouch = [](const engine::InputEvent& event) {
    return event.kind == engine::InputEvent::Kind::PointerDown;
  };
  const bool isNew = shownAt_ == engine::Time::RealNow();  // by a touch of this frame
  if (!isNew && std::ranges::any_of(engine::MainLoop::Events(), isTouch)) Hide();
}

bool UIPopupTip::IsShowing() { return instance_ && instance_->Owner()->IsActive(); }

void UIPopupTip::SetText(const std::string& text) {
  constexpr int kLineChars = 20;
  if (!textCtrl) return;
  textCtrl->SetTextRaw(text);
  engine::SceneObject& object = *textCtrl->Owner();
  object.GetOrAdd<engine::LayoutElement>()->SetPreferredWidth(
      WidthFor(*object.Get<engine::Label>(), kLineChars));
}

// Above the anchor, and inside the screen on every side.
void UIPopupTip::PlaceNear(const engine::Rect& anchor) {
  constexpr float kGap = 50, kMargin = 10;
  const engine::Vec2 design = App::Instance()->designSize;
  const engine::Vec3 scale = App::UI()->GetContainer(UILayer::Default)->Owner()->LocalScale();
  const engine::Vec3 place = anchor.Owner()->WorldPosition();
  const engine::Vec2 size = CommonUtil::RectSize(Owner()->GetRect());

  float x = place.x / scale.x;
  if (x - size.x / 2 < 0) {
    x = size.x / 2 + kMargin;
  } else if (x + size.x / 2 > design.x) {
    x = design.x - size.x / 2 - kMargin;
  }
  float y = place.y / scale.y + CommonUtil::RectSize(&anchor).y / 2 + kGap;
  if (y - size.y < 0) {
    y = size.y + kMargin;
  } else if (y + size.y > design.y) {
    y = design.y - size.y - kMargin;
  }
  Owner()->SetWorldPosition({scale.x * x, scale.y * y, 0});
}
