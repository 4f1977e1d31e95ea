/*
 * Shows short messages one at a time, and a single bubble that explains something. ShowTip hands a
 * message to the queue, which notes it, takes a window from the pool and shows it; in OnShow the
 * window reads its text back from the queue. The queue moves on when its own wait runs out or when
 * the window reports a press through ShowNext. The bubble stands apart from the queue and is moved
 * from parent to parent.
 */
#include "ui/framework/windows/ui_tip.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/core/time.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/resources.h"
#include "engine/scene/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "framework/assets/template_pool.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_system.h"

using engine::Call;
using engine::FadeTo;
using engine::Hold;
using engine::InSequence;
using engine::Tween;

static const auto windowType = engine::Register<TipWindow, UIWindow>("TipWindow")
                                   .Fields<&TipWindow::text, &TipWindow::bg,
                                           &TipWindow::lineCharCount, &TipWindow::leastSeconds>();
static const auto tipType = engine::Register<UITip, TipWindow>("UITip");
static const auto achieveType = engine::Register<UITipAchieve, TipWindow>("UITipAchieve");
static const auto popupType =
    engine::Register<UIPopupTip, BaseScript>("UIPopupTip").Fields<&UIPopupTip::textCtrl>();

// The queue's wait and the life of a tip both come from this. A tip fades after 2.7 seconds and is
// given back after 2.7 + 0.2 = 2.9, just before the queue moves on at 3.
static constexpr float kTipSeconds = 3;

// ---- one after the other ----

void TipQueue::Show(const std::string& templateName, const std::string& text, UILayer layer) {
  if (text.empty()) return;
  // Compares the text alone, with the last in line or else with the shown one. While A is shown
  // another A is dropped, but once B waits, A is queued again.
  if (waiting_ && text == (queue_.empty() ? shown_ : queue_.back()).text) return;
  if (waiting_ || templateName == held_) return queue_.push_back({templateName, text, layer});
  waiting_ = true;
  ShowNow({templateName, text, layer});
  // The wait keeps the count it began with. ShowNext and Reset raise timer_, so an outdated wait
  // can't cut short the message that came after it.
  Tween::Start(Hold(kTipSeconds).Then(VoidCallback([this, timer = timer_] {
    if (timer == timer_) ShowEnd();
  })));
}

void TipQueue::ShowNext() {
  ++timer_;
  ShowEnd();
}

void TipQueue::ShowEnd() {
  // Must come before the Show below, which would otherwise only queue the message again.
  waiting_ = false;
  const auto found = std::ranges::find_if(
      queue_, [this](const Message& message) { return message.templateName != held_; });
  if (found == queue_.end()) return;
  const Message next = *found;
  queue_.erase(found);
  Show(next.templateName, next.text, next.layer);
}

void TipQueue::SetHeld(const std::string& templateName) {
  held_ = templateName;
  if (!waiting_) ShowEnd();
}

void TipQueue::ShowNow(const Message& message) {
  // Noted before the window is shown, as OnShow reads it. Without a template nothing appears, yet
  // the wait in Show still runs and the queue goes on after it.
  shown_ = message;
  UISystem& ui = *App::UI();
  const Ref<engine::Template> original = ui.GetTemplate(message.templateName, true);
  if (!original) return;
  TemplatePool& pool = AppUtil::Pool();
  pool.RegisterTemplate(message.templateName, original);
  // Made in its layer: a canvas that stands alone would take the size of the screen.
  engine::SceneObject* object =
      pool.Take(message.templateName, ui.GetContainer(message.layer)->Owner());
  if (UIWindow* window = object->Get<UIWindow>()) ui.Show(*window, {});
}

void TipQueue::Reset() {
  held_.clear();
  queue_.clear();
  waiting_ = false;
  ++timer_;
}

// ---- the tip ----

TipQueue& TipWindow::Queue() {
  // Both kinds of tip share this queue, so they wait for each other.
  static TipQueue queue;
  return queue;
}

void UITip::ShowTip(const std::string& text, UILayer layer) { Queue().Show("UITip", text, layer); }
void UITip::ShowTip(int textId, UILayer layer) { ShowTip(AppUtil::Text(textId), layer); }

void UITipAchieve::ShowTip(const std::string& text, UILayer layer) {
  Queue().Show("UITipAchieve", text, layer);
}
void UITipAchieve::ShowTip(int textId, UILayer layer) { ShowTip(AppUtil::Text(textId), layer); }
void UITipAchieve::SetHeld(bool on) { Queue().SetHeld(on ? "UITipAchieve" : ""); }

// As wide as its text is on one line, but not wider than so many Chinese characters.
static float WidthFor(engine::Label& text, int characters) {
  // 20 characters at font size 24 allow 480: a text of 300 keeps its width, one of 700 is cut to
  // 480 and needs more height.
  return std::min(text.PreferredWidth(), static_cast<float>(characters) * text.FontSize());
}

void TipWindow::ShowText(const std::string& shown) {
  constexpr engine::Vec2 kBorder{50, 2};  // so low that it fits below a window
  text->SetText(shown);
  const float width = WidthFor(*text, lineCharCount);
  const engine::Vec2 size{width, text->PreferredHeight(width)};
  text->GetRect().SetSize(size);
  bg->GetRect().SetSize(size + kBorder);
}

void TipWindow::GiveBack() {
  App::UI()->RemoveWindow(this);
  AppUtil::PoolDespawn(Owner());
}

// It moves with the game's time, but never stays half faded when the game is paused.
void TipWindow::OnShow() {
  if (!text || !bg) return;
  ShowText(Queue().Text());
  shownAt_ = engine::Time::RealNow();
  isRead_ = false;
  Stand();
  const auto fade = [this](float alpha) {
    constexpr float kSeconds = 0.2f;
    Tween::Start(FadeTo(Owner()->Get<engine::CanvasGroup>(), alpha, kSeconds).InRealTime());
  };
  Owner()->Get<engine::CanvasGroup>()->SetAlpha(0);
  fade(1);
  life_ = Tween::Start(
      InSequence({Hold(kTipSeconds - 0.3f), Call(VoidCallback(this, [fade] { fade(0); })),
                  Hold(0.2f), Call(VoidCallback(this, [this] { GiveBack(); }))}));
}

// On the lower edge, where windows end, or above what the window on top has there.
void TipWindow::Stand() {
  const std::vector<UIWindow*> showing = App::UI()->ShowingWindows();
  // Takes the window shown last, leaving out tips and layers below 0. With a tipHeight of 100 and
  // a ground 32 high, the tip is placed at 100 + 16 = 116.
  const auto top = std::find_if(showing.rbegin(), showing.rend(), [](const UIWindow* window) {
    return !dynamic_cast<const TipWindow*>(window) && window->ShowLevel() >= 0;
  });
  const float edge = top == showing.rend() ? 0 : (*top)->tipHeight;
  bg->Owner()->SetLocalPosition({0, edge + bg->GetRect().Height() / 2, 0});
}

// Whoever does something else has read it.
void TipWindow::UpdateLogic() {
  if (!text || !bg) return;
  Stand();
  const auto isPress = [](const engine::InputEvent& event) {
    return event.kind == engine::InputEvent::Kind::PointerDown ||
           event.kind == engine::InputEvent::Kind::KeyDown;
  };
  const double age = engine::Time::RealNow() - shownAt_;  // 0: by a press of this frame
  // A press is remembered, so one that comes before leastSeconds takes effect once that time is
  // over.
  isRead_ |= age > 0 && std::ranges::any_of(engine::MainLoop::Events(), isPress);
  if (!isRead_ || age < leastSeconds) return;
  // Stopped first, or the old sequence would later fade and give back a window that may be in use
  // again. ShowNext comes last because it may take this very window from the pool.
  life_->Stop();
  GiveBack();
  Queue().ShowNext();
}

// ---- the bubble ----

UIPopupTip* UIPopupTip::Instance() {
  // The bubble hangs below the parent it was last shown in and can be destroyed with it. The weak
  // reference is then empty, and the next call makes another.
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
  popup->SetTakesHits(true);
  popup->shownAt_ = engine::Time::RealNow();
  popup->Owner()->SetActive(true);
  popup->Owner()->SetParent(parent.Owner());
  // PlaceNear needs the size that fits the new text, so the layout is rebuilt at once.
  engine::Layout::RebuildNow(*popup->Owner()->GetRect());
  popup->PlaceNear(anchor ? *anchor : parent);
  return popup;
}

void UIPopupTip::Hide() {
  if (UIPopupTip* popup = Instance()) popup->Owner()->SetActive(false);
}

void UIPopupTip::LetGo() {
  constexpr double kTap = 0.4;
  // Let go after 0.3 seconds, it stays; after 0.6 it is hidden. IsShowing goes first because it
  // also checks that there is an instance.
  if (IsShowing() && engine::Time::RealNow() - instance_->shownAt_ > kTap) Hide();
}

void UIPopupTip::Exit() { Owner()->SetActive(false); }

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

void UIPopupTip::SetTakesHits(bool on) {
  Owner()->GetOrAdd<engine::CanvasGroup>()->SetBlocksHits(on);
}

// Above the anchor, and inside the screen on every side.
void UIPopupTip::PlaceNear(const engine::Rect& anchor) {
  constexpr float kGap = 50, kMargin = 10;
  const engine::Vec2 design = App::Instance()->designSize;
  const engine::Vec3 scale = App::UI()->GetContainer(UILayer::Default)->Owner()->LocalScale();
  const engine::Vec3 place = anchor.Owner()->WorldPosition();
  const engine::Vec2 size = CommonUtil::RectSize(Owner()->GetRect());

  // Works in design units and scales back at the end. In a design 1000 wide, a bubble 200 wide at
  // 950 would reach 1050, so it moves to 1000 - 100 - 10 = 890. The margin is applied only when an
  // edge is crossed.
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
