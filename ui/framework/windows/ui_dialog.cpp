/*
 * Makes message boxes and answers their buttons. The ShowDialog variants all end in the one that
 * takes strings: it has CreateDialog show a fresh window through the UISystem, then fills in text,
 * title and buttons. A button's callback is kept in the dialog until it is pressed; then the
 * dialog hides first and the callback runs after. Since closeWhenHide is set, the UISystem
 * destroys the dialog when its hiding is finished, so pointers returned from here don't last
 * beyond that.
 */
#include "ui/framework/windows/ui_dialog.h"

#include <algorithm>

#include "engine/core/register.h"
#include "engine/render/theme.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "ui/framework/windows/game_helper_base.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_system.h"

static const auto type =
    engine::Register<UIDialog, UIWindow>("UIDialog")
        .Fields<&UIDialog::btnNegative, &UIDialog::btnNeutral, &UIDialog::btnPositive,
                &UIDialog::textNegative, &UIDialog::textNeutral, &UIDialog::textPositive,
                &UIDialog::textTitle, &UIDialog::textContent, &UIDialog::background,
                &UIDialog::hideImage, &UIDialog::touchHide>()
        .Methods<&UIDialog::OnBtnNeutral, &UIDialog::OnBtnNegative, &UIDialog::OnBtnPositive,
                 &UIDialog::OnBtnHide>();

namespace {

// Turns an id into the optional text that the string variants take: -1 becomes no text, so the
// button isn't set up; 0 becomes an empty text, which SetButton doesn't write; a positive id is
// looked up.
UIDialog::ButtonText TextOf(int id) {
  if (id < 0) return std::nullopt;
  return id == 0 ? std::string() : AppUtil::Text(id);
}

}  // namespace

UIDialog* UIDialog::CreateDialog(UILayer layer) {
  UISystem& ui = *App::UI();
  // The counter gives each dialog its own instance name, \"UIDialog0\", then \"UIDialog1\". Under
  // a name already known, CreateWindow would hand back the existing window, and a second message
  // would overwrite the first.
  UIWindow* window = ui.Show("UIDialog", ui.GetContainer(layer)->Owner(),
                             "UIDialog" + std::to_string(dialogCount_++), {});
  if (window) window->closeWhenHide = true;
  // Null when the window couldn't be made, or when its template carries a window of another class.
  return dynamic_cast<UIDialog*>(window);
}

UIDialog* UIDialog::ShowDialog(const std::string& content, const std::string& title,
                               const ButtonText& negative, VoidCallback onNegative,
                               const ButtonText& neutral, VoidCallback onNeutral,
                               const ButtonText& positive, VoidCallback onPositive, UILayer layer) {
  UIDialog* dialog = CreateDialog(layer);
  // The dialog is already showing at this point; what follows furnishes it in place.
  if (!dialog) return nullptr;
  dialog->SetContent(content);
  if (title.empty()) {
    dialog->LeaveOutTitle();
  } else {
    dialog->SetTitle(title);
  }
  // A button without a text isn't touched at all, so it is hidden only if the template has it
  // inactive. The same holds for the two below.
  if (negative) dialog->SetNegativeButton(*negative, std::move(onNegative));
  if (neutral) dialog->SetNeutralButton(*neutral, std::move(onNeutral));
  if (positive) dialog->SetPositiveButton(*positive, std::move(onPositive));
  return dialog;
}

UIDialog* UIDialog::ShowDialog2(const std::string& content, const std::string& title,
                                const ButtonText& negative, VoidCallback onNegative,
                                const ButtonText& positive, VoidCallback onPositive,
                                UILayer layer) {
  // Here and in ShowDialog1, a button that is left out is passed as nullopt with an empty
  // callback.
  return ShowDialog(content, title, negative, std::move(onNegative), std::nullopt, {}, positive,
                    std::move(onPositive), layer);
}

UIDialog* UIDialog::ShowDialog1(const std::string& content, const std::string& title,
                                const ButtonText& neutral, VoidCallback onNeutral, UILayer layer) {
  return ShowDialog(content, title, std::nullopt, {}, neutral, std::move(onNeutral), std::nullopt,
                    {}, layer);
}

UIDialog* UIDialog::ShowDialog(int content, int title, int negative, VoidCallback onNegative,
                               int neutral, VoidCallback onNeutral, int positive,
                               VoidCallback onPositive, UILayer layer) {
  // Titles differ from buttons: 0 and below both mean no title, while for a button 0 keeps the
  // template's text.
  return ShowDialog(AppUtil::Text(content), title > 0 ? AppUtil::Text(title) : "", TextOf(negative),
                    std::move(onNegative), TextOf(neutral), std::move(onNeutral), TextOf(positive),
                    std::move(onPositive), layer);
}

UIDialog* UIDialog::ShowDialog2(int content, int title, int negative, VoidCallback onNegative,
                                int positive, VoidCallback onPositive, UILayer layer) {
  // The -1 becomes nullopt in TextOf, which leaves the neutral button out.
  return ShowDialog(content, title, negative, std::move(onNegative), -1, {}, positive,
                    std::move(onPositive), layer);
}

UIDialog* UIDialog::ShowDialog1(int content, int title, int neutral, VoidCallback onNeutral,
                                UILayer layer) {
  return ShowDialog(content, title, -1, {}, neutral, std::move(onNeutral), -1, {}, layer);
}

// ---- furnishing ----

UIDialog* UIDialog::SetButton(const Weak<engine::SceneObject>& button, const Weak<TextCtrl>& label,
                              VoidCallback UIDialog::*stored, const std::string& text,
                              VoidCallback callback) {
  if (button) button->SetActive(true);
  // An empty text leaves the label as the template wrote it.
  if (label && !text.empty()) label->SetTextRaw(text);
  // The member pointer says which of the callbacks is meant. Setting a button again replaces its
  // callback.
  this->*stored = std::move(callback);
  return this;
}

UIDialog* UIDialog::SetPositiveButton(const std::string& text, VoidCallback callback) {
  return SetButton(btnPositive, textPositive, &UIDialog::positiveCallback, text,
                   std::move(callback));
}
UIDialog* UIDialog::SetNeutralButton(const std::string& text, VoidCallback callback) {
  return SetButton(btnNeutral, textNeutral, &UIDialog::neutralCallback, text, std::move(callback));
}
UIDialog* UIDialog::SetNegativeButton(const std::string& text, VoidCallback callback) {
  return SetButton(btnNegative, textNegative, &UIDialog::negativeCallback, text,
                   std::move(callback));
}
UIDialog* UIDialog::SetPositiveButton(int text, VoidCallback callback) {
  return SetPositiveButton(AppUtil::Text(text), std::move(callback));
}
UIDialog* UIDialog::SetNeutralButton(int text, VoidCallback callback) {
  return SetNeutralButton(AppUtil::Text(text), std::move(callback));
}
UIDialog* UIDialog::SetNegativeButton(int text, VoidCallback callback) {
  return SetNegativeButton(AppUtil::Text(text), std::move(callback));
}

UIDialog* UIDialog::SetTouchHide(bool on) {
  touchHide = on;
  // Only the look changes here; OnBtnHide tests touchHide itself when the touch comes.
  if (hideImage) hideImage->SetAlpha(on ? 0 : 0.5f);
  return this;
}

UIDialog* UIDialog::SetHideCallback(VoidCallback callback) {
  hideCallback = std::move(callback);
  return this;
}

UIDialog* UIDialog::SetBackgroundSize(engine::Vec2 size) {
  if (background) background->SetSizeDelta(size);
  return this;
}

void UIDialog::EnablePositiveButton(bool on) {
  // Needs a template that has the positive button, with a Button on it, and its label.
  btnPositive->Get<engine::Button>()->SetInteractable(on);
  textPositive->SetColor(engine::Theme::Current().ColorOf(on ? "act-text" : "off"));
}

void UIDialog::SetTitle(const std::string& title) {
  if (textTitle) textTitle->SetTextRaw(title);
}

// The bar that it stands on goes too.
void UIDialog::LeaveOutTitle() {
  if (textTitle) textTitle->SetVisible(false);
  // Without a background, or without an Image on it, there is no style to change.
  engine::Image* panel = background ? background->Owner()->Get<engine::Image>() : nullptr;
  if (panel) panel->SetStyle("panel");
}

// Where it can scroll, it takes no more than the screen leaves to it.
void UIDialog::SetContent(const std::string& content) {
  constexpr float kTitleAndButtons = 230;
  if (!textContent) return;
  // Set before measuring, since the preferred height is that of the label's current text.
  textContent->SetTextRaw(content);
  engine::Rect& rect = engine::Rect::Of(*textContent->Owner());
  engine::Layout::RebuildNow(engine::Rect::Of(*Owner()));  // for the width of a new dialog
  const float width = CommonUtil::RectSize(&rect).x;
  const float height = textContent->Label()->PreferredHeight(width);
  CommonUtil::FitRectSize(rect, {width, height});
  auto* page = textContent->Owner()->Parent()->Get<engine::ScrollView>();
  // Outside a scroll view the text simply keeps its full height.
  if (!page) return;
  const float room = engine::Rect::Of(*Owner()).Height() - kTitleAndButtons;
  // With a dialog 720 high, 720 - 230 leaves room for 490: a text of 300 gets 300, one of 600 gets
  // 490 and scrolls. The limit goes on the scroll view's object, while the text itself keeps its
  // full height.
  page->Owner()->GetOrAdd<engine::LayoutElement>()->SetPreferredHeight(std::min(height, room));
}

// ---- buttons ----

void UIDialog::HideAndCall(const VoidCallback& callback) {
  const VoidCallback copy = callback;  // hiding destroys the dialog
  // Hidden before the call, so the callback may open another dialog without this one still being
  // among the showing windows. The hiding effect may go on while it runs.
  Hide();
  if (copy) copy();
}

void UIDialog::OnBtnNeutral() { HideAndCall(neutralCallback); }
void UIDialog::OnBtnNegative() { HideAndCall(negativeCallback); }
void UIDialog::OnBtnPositive() { HideAndCall(positiveCallback); }
void UIDialog::OnBtnHide() {
  if (touchHide) HideAndCall(hideCallback);
}
bool UIDialog::HasCancel() const {
  // A negative button with a callback doesn't count, as pressing it does more than close the
  // dialog.
  return btnNegative && btnNegative->IsActive() && !negativeCallback;
}

// Runs inside CreateDialog, so before ShowDialog has set the text, the title or the buttons.
void UIDialog::OnShow() { GameHelperBase::PopIn(*Owner()); }
