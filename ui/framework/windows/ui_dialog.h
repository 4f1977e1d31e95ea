// The message box: a title, a text and up to three buttons, each with its callback. Every call
// makes a dialog of its own, which is gone once it is hidden.
//
//   UIDialog::ShowDialog2(S(5222), "", "", {}, "", {this, &UIForceCmd::Cancel}, UILayer::Front1);
#pragma once

#include <optional>
#include <string>

#include "engine/ui/image.h"
#include "engine/ui/rect.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_window.h"

class UIDialog : public UIWindow {
 public:
  // A button's text: none hides the button, an empty one keeps what the template says.
  using ButtonText = std::optional<std::string>;

  // ---- parts, from the template ----
  Weak<engine::SceneObject> btnNegative, btnNeutral, btnPositive;
  Weak<TextCtrl> textNegative, textNeutral, textPositive;
  Weak<TextCtrl> textTitle, textContent;
  Weak<engine::Rect> background;
  Weak<engine::Image> hideImage;  // behind the panel, takes the touches outside
  bool touchHide = false;         // such a touch hides the dialog

  // ---- making one ----
  static UIDialog* CreateDialog(UILayer layer);
  static UIDialog* ShowDialog(const std::string& content, const std::string& title,
                              const ButtonText& negative, VoidCallback onNegative,
                              const ButtonText& neutral, VoidCallback onNeutral,
                              const ButtonText& positive, VoidCallback onPositive, UILayer layer);
  static UIDialog* ShowDialog2(const std::string& content, const std::string& title,
                               const ButtonText& negative, VoidCallback onNegative,
                               const ButtonText& positive, VoidCallback onPositive, UILayer layer);
  static UIDialog* ShowDialog1(const std::string& content, const std::string& title,
                               const ButtonText& neutral, VoidCallback onNeutral, UILayer layer);
  // By text ids; a button's below 0 hides it, 0 keeps the template's text.
  static UIDialog* ShowDialog(int content, int title, int negative, VoidCallback onNegative,
                              int neutral, VoidCallback onNeutral, int positive,
                              VoidCallback onPositive, UILayer layer);
  static UIDialog* ShowDialog2(int content, int title, int negative, VoidCallback onNegative,
                               int positive, VoidCallback onPositive, UILayer layer);
  static UIDialog* ShowDialog1(int content, int title, int neutral, VoidCallback onNeutral,
                               UILayer layer);

  // ---- furnishing it; calls can be chained ----
  UIDialog* SetPositiveButton(const std::string& text, VoidCallback callback);
  UIDialog* SetNeutralButton(const std::string& text, VoidCallback callback);
  UIDialog* SetNegativeButton(const std::string& text, VoidCallback callback);
  UIDialog* SetPositiveButton(int text, VoidCallback callback);
  UIDialog* SetNeutralButton(int text, VoidCallback callback);
  UIDialog* SetNegativeButton(int text, VoidCallback callback);
  UIDialog* SetTouchHide(bool on);                   // also dims the outside while it is off
  UIDialog* SetHideCallback(VoidCallback callback);  // of the touch outside
  UIDialog* SetBackgroundSize(engine::Vec2 size);
  void EnablePositiveButton(bool on);  // off: it says why not
  void SetTitle(const std::string& title);
  void SetContent(const std::string& content);

  // ---- buttons; those that answer otherwise replace them whole ----
  virtual void OnBtnNeutral();
  virtual void OnBtnNegative();
  virtual void OnBtnPositive();
  void OnBtnHide();
  virtual bool HasCancel() const;  // the negative button only closes it

  void OnShow() override;

 protected:
  VoidCallback negativeCallback, neutralCallback, positiveCallback, hideCallback;

 private:
  void LeaveOutTitle();
  UIDialog* SetButton(const Weak<engine::SceneObject>& button, const Weak<TextCtrl>& label,
                      VoidCallback UIDialog::*stored, const std::string& text,
                      VoidCallback callback);
  void HideAndCall(const VoidCallback& callback);

  static inline int dialogCount_ = 0;
};
