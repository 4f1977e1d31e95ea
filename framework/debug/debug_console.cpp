/*
 * Formats log lines, runs typed commands and measures the frame rate. A command is logged, stored
 * under one key and then sent out as an event with its words as arguments; LastCommand reads the
 * stored text back. FrameRate counts frames from one Reset to the next and returns its last result
 * in between.
 */
#include "framework/debug/debug_console.h"

#include <chrono>
#include <cstdio>

#include "engine/core/time.h"
#include "framework/core/app_util.h"
#include "framework/storage/secure_prefs.h"

using engine::LogLevel;

namespace {

constexpr std::string_view kLastCommandKey = "debug_cmd_last";

}  // namespace

std::string DebugConsole::logString;

std::string DebugConsole::TimeOfDay() {
  // Seconds and milliseconds come from this one reading of the clock, so they fit together.
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  const int64_t milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
  const DateTime time = DateTime::Local(milliseconds / 1000);
  // Holds the 12 characters of "23:59:59.999" and the closing zero.
  char text[16];
  std::snprintf(text, sizeof text, "%02d:%02d:%02d.%03d", time.hour, time.minute, time.second,
                static_cast<int>(milliseconds % 1000));
  return text;
}

std::string DebugConsole::FormatLog(std::string_view text, std::string_view color) {
  const std::string line = "<" + TimeOfDay() + ">" + std::string(text);
  if (color.empty()) return line + "\n";
  return "<color=" + std::string(color) + ">" + line + "</color>\n";
}

const std::vector<DebugConsole::LogTypeConfig>& DebugConsole::DefaultLogTypes() {
  static const std::vector<LogTypeConfig> types{{LogLevel::Error, {255, 0, 0}},
                                                {LogLevel::Assertion, {255, 0, 0}},
                                                {LogLevel::Warning, {255, 235, 4}},
                                                {LogLevel::Info, {0, 0, 0}},
                                                {LogLevel::Exception, {255, 0, 0}}};
  return types;
}

std::map<LogLevel, std::string> DebugConsole::LevelColors(const std::vector<LogTypeConfig>& types) {
  std::map<LogLevel, std::string> colors;
  for (const LogTypeConfig& type : types) {
    // A level listed twice keeps its last color.
    colors[type.logType] = "#" + AppUtil::ColorToHex(type.color);
  }
  return colors;
}

void DebugConsole::RunCommand(const std::string& text) {
  if (text.empty()) return;
  Log::Info("cmd:" + text);
  // Stored before it runs, so LastCommand finds it even when a handler fails.
  SecurePrefs::SetString(kLastCommandKey, text);
  Args words;
  // "give 1 2" is sent as the three arguments "give", "1" and "2".
  for (const std::string& word : engine::text::Split(text, ' ')) words.push_back(word);
  engine::Guarded("cmd error", [&words] { AppUtil::EmitEvent(EVENT_CMD, words); });
}

std::string DebugConsole::LastCommand() {
  std::string command;
  engine::Guarded("reading the last command",
                  [&command] { command = SecurePrefs::GetString(kLastCommandKey); });
  return command;
}

void FrameRate::Reset() {
  frames_ = 0;
  since_ = engine::Time::Real();
}

float FrameRate::Update() {
  constexpr double kInterval = 0.5;
  ++frames_;
  const double now = engine::Time::Real();
  if (now - since_ > kInterval) {
    // 31 frames in 0.51 seconds give about 60.8; dividing by the time really passed, not by
    // kInterval, keeps the rate right when a frame comes late.
    last_ = static_cast<float>(frames_ / (now - since_));
    // Must follow the division, since it clears the count and moves the start.
    Reset();
  }
  return last_;
}
