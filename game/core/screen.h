// What the rules ask of the screen: notices, questions, windows, sounds. Without a screen notices
// go to the log and questions wait. Tests put themselves in the screen's place and answer.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "framework/core/types.h"

class Role;
namespace engine {
class Sprite;
}

namespace Screen {

struct Question {
  std::string text, title;        // no title: ""
  std::string yes;                // the button that agrees; "": as dialogs always say it
  std::optional<std::string> no;  // the one that doesn't; none: there is only one
  VoidCallback onYes, onNo;
  std::optional<std::string> other = {};  // a third button, between them
  VoidCallback onOther = {};
  VoidCallback onLeave = {};  // a touch outside or Escape has closed it; none: that means no
  bool mustAnswer = false;    // neither does anything
  bool isList = false;        // the text is lines one below the other
};

// One of several answers, which must be given.
struct Choice {
  std::string text, title;
  std::vector<std::string> options;
  std::vector<std::string> obstacles;  // why one can't be chosen; "": it can
  engine::Delegate<void(int32_t option)> onChosen;
};

// A line that the player types.
struct TextQuestion {
  std::string title, text;
  std::string button;     // "": as dialogs always say it
  int32_t maxLength = 0;  // 0: any
  engine::Delegate<void(const std::string& text)> onText;
  VoidCallback onLeave = {};  // he closed it without an answer
  std::string initial = {};   // stands there already
};

struct Hooks {
  engine::Delegate<void(const std::string& text)> tip;
  engine::Delegate<void(const Question& question)> ask;
  engine::Delegate<void(const TextQuestion& question)> askText;
  engine::Delegate<void(const Choice& choice)> choose;
  engine::Delegate<void(const std::string& window, const Args& args)> show;
  engine::Delegate<void(const std::string& window)> hide;
  engine::Delegate<Ref<engine::Sprite>(const Role& role)> face;  // what somebody looks like
};
inline Hooks hooks;  // in place of the screen

void Tip(const std::string& text);
void Tip(int32_t textId, const Args& args = {});
void AchieveTip(int32_t textId, const Args& args = {});  // something was done, or achieved
void Ask(const Question& question);
void AskText(const TextQuestion& question);
void Choose(const Choice& choice);
// The choice that the player has before him: the window "UIEventChoice" shows it, and answers.
const Choice& OpenChoice();
void Answer(int32_t option);

// An advert that the player may watch; the text says what it brings. The window "UIShowAds" tells
// whether he did.
void OfferAdvert(int32_t textId, const engine::Delegate<void(bool watched)>& onEnd);
void EndAdvert(bool watched);

void Show(const std::string& window, const Args& args = {});  // several arguments come as a list
void ShowInFront(const std::string& window, const Args& args = {});  // above the others
void Hide(const std::string& window);
void HideDialogs();
void HideLife();   // what shows a life that ends here, but for the page of the game
void AskToQuit();  // called again, takes the question back
void GoBack();     // Escape: leaves the window on top
void PlaySound(int32_t id);

}  // namespace Screen
