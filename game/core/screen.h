// What the rules ask of the screen: notices, questions, windows. The windows fill the hooks in when
// they start; without them notices go to the log and questions wait, and tests answer them.
#pragma once

#include <string>
#include <vector>

#include "framework/core/types.h"

namespace Screen {

struct Question {
  std::string text, title;  // no title: ""
  std::string yes, no;      // the buttons; one button only when `no` is "-"
  VoidCallback onYes, onNo;
};

// A line that the player types.
struct TextQuestion {
  std::string title, text;
  std::string button;     // "": as dialogs always say it
  int32_t maxLength = 0;  // 0: any
  engine::Delegate<void(const std::string& text)> onText;
  VoidCallback onLeave = {};  // he closed it without an answer
};

struct Hooks {
  engine::Delegate<void(const std::string& text)> tip;
  engine::Delegate<void(const Question& question)> ask;
  engine::Delegate<void(const TextQuestion& question)> askText;
  engine::Delegate<void(const std::string& window, const Args& args)> show;
  engine::Delegate<void(const std::string& window)> hide;
  engine::Delegate<void(int32_t sound)> play;
};
inline Hooks hooks;

void Tip(const std::string& text);
void Tip(int32_t textId, const Args& args = {});
void Ask(Question question);
void AskText(const TextQuestion& question);
void Show(const std::string& window, const Args& args = {});
void Hide(const std::string& window);
void PlaySound(int32_t id);

}  // namespace Screen
