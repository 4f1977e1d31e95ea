// Short messages that need no answer: the tip at the lower edge, which may tell of something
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

// Messages that are shown one after the other. Said twice in a row, one is shown once;
// those that say nothing aren't.
class TipQueue {
 public:
  void Show(const std::string& templateName, const std::string& text, UILayer layer);
  const std::string& Text() const { return shown_.text; }  // of the message that is being shown
  void ShowNext();                                         // without waiting any longer
  void SetHeld(const std::string& templateName);           // its messages let others pass; "": none
  void Reset();                                            // forgets what waits

 private:
  struct Message {
    std::string templateName, text;
    UILayer layer;
  };
  void ShowNow(const Message& message);
  void ShowEnd();

  std::deque<Message> queue_;
  Message shown_;
  std::string held_;
  uint64_t timer_ = 0;  // the running wait; a reset starts another count
  bool waiting_ = false;
};

// A text on a ground that fits it, where it covers nothing, until the next press.
class TipWindow : public UIWindow {
 public:
  Weak<engine::Label> text;
  Weak<engine::Image> bg;
  int lineCharCount = 20;  // the longest line, in Chinese characters
  float leastSeconds = 0;  // that it stays, whatever is pressed

  static TipQueue& Queue();
  void OnShow() override;

 private:
  void ShowText(const std::string& shown);
  void Stand();
  void GiveBack();  // to the pool, and off the list of showing windows
  void UpdateLogic() override;

  double shownAt_ = 0;  // real time
  bool isRead_ = false;
  Ref<engine::Tween> life_;
};

class UITip : public TipWindow {
 public:
  static void ShowTip(const std::string& text, UILayer layer = UILayer::Framework);
  static void ShowTip(int textId, UILayer layer = UILayer::Framework);
};

// The same with a medal.
class UITipAchieve : public TipWindow {
 public:
  static void ShowTip(const std::string& text, UILayer layer = UILayer::Framework);
  static void ShowTip(int textId, UILayer layer = UILayer::Framework);
  static void SetHeld(bool on);  // none begins until it is let go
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
  // Else the pointer goes on with what lies below, until it is shown again.
  void SetTakesHits(bool on);

  void Exit() override;  // goes with the window that holds it

 private:
  static UIPopupTip* Instance();
  void PlaceNear(const engine::Rect& anchor);
  void UpdateLogic() override;

  double shownAt_ = 0;  // real time

  static inline Weak<UIPopupTip> instance_;
};
