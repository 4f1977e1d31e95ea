// Sends errors and exceptions from the log to the game's server, with what is needed to understand
// them: the program, the device, the saved game and the running one. Without a server nothing is
// sent.
//
// A line is reported once, and reports go one after another with a pause between them. Lines that
// arise while a report is being built are left out: building one saves the whole game, and what
// fails there would report itself without end.
#pragma once

#include <string>

#include "framework/core/types.h"

class JsonObject;

class ErrorReports {
 public:
  // Listens to the log, or stops to. The launch of the program switches it on.
  static void Setup(bool on);

  // Any thread: takes errors and exceptions, ignores the rest.
  static void OnLogMessage(const engine::LogLine& line);

  static Ref<JsonObject> BuildReport(const std::string& text, const std::string& stack);

 private:
  static void ReportError(const std::string& text, const std::string& stack);
  static Task<> SendReports();
};
