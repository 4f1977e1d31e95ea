// Who the player is: a name, male or female, and a face.
#pragma once

#include <string>

#include "ui/framework/windows/ui_window.h"

class UIDialogUserEdit : public UIWindow {
 public:
  void OnBtnRandomName();
  void OnBtnRandomIcon();
  void OnBtnNegative() { Hide(); }
  void OnBtnPositive();

  void Init() override;
  void OnShow() override;
  void OnHide() override;

 protected:
  std::string NameText() const;
  int Sex() const;
  const std::string& IconId() const { return iconId_; }

  virtual void Apply();  // keeps it, and tells the running game

 private:
  void SetName(const std::string& name);
  void SetIcon(const std::string& icon);
  void ShowFace();
  void OnNameEnd();

  std::string iconId_;
};
