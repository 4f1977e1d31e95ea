// The way into a game and back: the title, the choice of a level, and the pause.
#pragma once

#include <vector>

#include "ui/framework/windows/ui_window.h"

class TextCtrl;

// A parameter of "UIGameMode": whatever is chosen, the next life begins with it.
inline constexpr const char* kNextLife = "next";

class UIStart : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<engine::SceneObject> imageSoundDisable;
  Weak<engine::SceneObject> hiObject;  // with a text for each mode's best score: "0" and "1"

  // The saved life goes on; a stranger hears the story first.
  void OnBtnStart();
  void OnBtnSound();
  void OnBtnAsk();
  void OnBtnRank();
  void OnBtnGame();
  void OnBtnNoAds() { AskNoAds(); }
  static bool HasAds();  // else there is nothing to be free of
  static void AskNoAds();

  void Active() override;
  void OnShow() override;
  void OnHide() override;
  void OnCancel() override;
};

// For games that are played level by level: one opens when the one before it was won.
class UILevel : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<engine::SceneObject> levelBtns;  // its children are the buttons of a page: …0 to …9
  Weak<TextCtrl> textPage;
  int totalLevel = 0;

  int Page() const { return page_; }
  void SetPage(int page);
  int PageSize() const { return static_cast<int>(levelButtons_.size()); }

  void OnBtnLevel();
  void OnBtnPrev() { Turn(-1); }
  void OnBtnNext() { Turn(1); }

  void Init() override;
  void OnShow() override;

 private:
  void Turn(int pages);
  void ShowLevel(engine::SceneObject& button, int level) const;

  std::vector<Weak<engine::SceneObject>> levelButtons_;
  int pageCount_ = 0;
  int page_ = -1;
};

// The game stands still while it shows.
class UIPause : public UIWindow {
 public:
  void OnBtnResume();
  void OnBtnReplay();
  void OnBtnHome();

  void OnShow() override;
  void OnHide() override;
};
