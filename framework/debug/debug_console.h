// What the developer's console shows and does; its window draws it.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/text.h"
#include "framework/core/types.h"

class DebugConsole {
 public:
  // The event that a command is emitted as, word by word.
  static constexpr std::string_view EVENT_CMD = "debug_cmd";

  // The text of the log view. Whoever wants something there appends lines made by FormatLog.
  static std::string logString;
  // "<12:30:05.250>text", in a colour such as "#FF0000" unless it is empty.
  static std::string FormatLog(std::string_view text, std::string_view color = {});
  static std::string TimeOfDay();  // "12:30:05.250"

  struct LogTypeConfig {
    engine::LogLevel logType;
    engine::Color color;
  };
  static const std::vector<LogTypeConfig>& DefaultLogTypes();
  static std::map<engine::LogLevel, std::string> LevelColors(
      const std::vector<LogTypeConfig>& types);

  // Emits the command and remembers it for the next run. What its listeners throw is logged.
  static void RunCommand(const std::string& text);
  static std::string LastCommand();
};

// Counts frames, and works out their rate twice a second.
class FrameRate {
 public:
  FrameRate() { Reset(); }
  void Reset();
  float Update();  // once a frame; frames per second

 private:
  int frames_ = 0;
  double since_ = 0;
  float last_ = 0;
};
