// What few rules have to know of the windows themselves, beside what all ask of the screen.
#pragma once

#include "game/core/screen.h"

class GuideStepRecord;
namespace engine {
class Rect;
}

namespace Screen {

// Shows it if it can be seen at all; false: nobody would ever close it.
bool TryShow(const std::string& window, const Args& args = {});

// A message box is open, which he has yet to read.
bool HasNotice();

enum class Above { Windows, Everything };
void AskAbove(Above what, const Question& question);

// What a step of the guide points at, in a window. Null: it isn't there yet.
inline engine::Delegate<engine::Rect*(const GuideStepRecord& step)> guideTarget;

}  // namespace Screen
