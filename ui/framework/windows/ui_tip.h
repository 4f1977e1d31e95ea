// Short messages that need no answer: the tip at the lower edge, the banner of something
// achieved, and the bubble that explains what the pointer is on.
#pragma once

#include <deque>
#include <string>

#include "engine/scene/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/rect.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_window.h"

// Messages that are shown one after the other. Said twice in a row, one is shown once.
class TipQueue {
 public:
  TipQueue(std::string templateName, float interval)
      : templateName_(std::move(templateName)), interval_(interval) {}

  void Show(const std::string& text, UILayer layer);
  const std::string& Text() const { return shown_.text; }  // of the message that is being shown
  void ShowNext();                                         // without waiting any longer
  void ShowAgain();       // the same message, before those that wait
  void SetHeld(bool on);  // none begins until it is let go
  void Reset();           // forgets what waits

 private:
  struct Waiting {
    std::string text;
    UILayer layer;
  };
  void ShowNow(const std::string& text, UILayer layer);
  void ShowEnd();

  const std::string templateName_;
  const float interval_;  // seconds of game time
  std::deque<Waiting> queue_;
  Waiting shown_;
  uint64_t timer_ = 0;  // the running wait; a reset starts another count
  bool waiting_ = false;
  bool held_ = false;
};

// The common look: a text on a ground that fits it.
class TipWindow : public UIWindow {
 public:
  Weak<engine::Label> text;
  Weak<engine::Image> bg;
  int lineCharCount = 20;  // the longest line, in Chinese characters

 protected:
  void ShowText(const std::string& shown, engine::Vec2 border);
  void GiveBack();  // to the pool, and off the list of showing windows
};

class UITip : public TipWindow {
 public:
  static void ShowTip(const std::string& text, UILayer layer = UILayer::Framework);
  static void ShowTip(int textId, UILayer layer = UILayer::Framework);
  static TipQueue& Queue();
  void OnShow() override;

 private:
  void Stand();
  void UpdateLogic() override;

  double shownAt_ = 0;  // real time
  Ref<engine::Tween> life_;
};

class UITipAchieve : public TipWindow {
 public:
  Weak<engine::SceneObject> t;  // the moving part

  static void ShowTip(const std::string& text, UILayer layer = UILayer::Framework);
  static void ShowTip(int textId, UILayer layer = UILayer::Framework);
  static TipQueue& Queue();
  static void SetHeld(bool on);  // none shows until it is let go; one that does comes again then
  void OnShow() override;
};

// One shared bubble, placed above what it explains.
class UIPopupTip : public BaseScript {
 public:
  Weak<TextCtrl> textCtrl;

  static UIPopupTip* Show(const std::string& text, engine::Rect& parent,
                          engine::Rect* anchor = nullptr);
  static void Hide();
  // The finger has left what is explained: after a tap the bubble stays until the next touch.
  static void LetGo();
  static bool IsShowing();
  void SetText(const std::string& text);

 private:
  static UIPopupTip* Instance();
  void PlaceNear(const engine::Rect& anchor);
  void UpdateLogic() override;

  double shownAt_ = 0;  // real time

  static inline Weak<UIPopupTip> instance_;
};
