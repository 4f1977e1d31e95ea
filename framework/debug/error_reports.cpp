/*
 * Turns error lines of the log into reports and posts them to the game's server one at a time. The
 * log hook drops lines of other levels, repeated ones and those that come from building a report,
 * and hands the rest to the main thread. There ReportError puts them in a queue, which
 * SendReports, a single named task, empties. A report is built only when its turn comes, so it
 * shows the game as it is then, not as it was at the error.
 */
#include "framework/debug/error_reports.h"

#include <deque>
#include <mutex>
#include <set>

#include "engine/core/convert.h"
#include "engine/platform/http.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/loom.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"

using engine::HttpRequest;
using engine::LogLevel;
using engine::LogLine;

namespace {

constexpr size_t kMostReports = 100;  // of one run of the program
constexpr double kPauseSeconds = 5;   // each report costs a save of the whole game

struct Pending {
  std::string text;
  std::string stack;
};

int hook = 0;
// Has no lock: entries are added on the main thread, to which the hook hands its lines.
std::deque<Pending> pending;

// What goes wrong while a report is built is no news.
thread_local bool isBuilding = false;
struct Building {
  Building() { isBuilding = true; }
  ~Building() { isBuilding = false; }
};

// The lines that were reported already.
struct Known {
  std::mutex lock;
  std::set<std::string> texts;
};
Known& AllKnown() {
  static Known& known = *new Known;  // threads may log until the very end
  return known;
}

// Looking and inserting share one lock, so of two threads that log the same text one gets true.
// After 100 texts even a new one is refused.
bool IsNews(const std::string& text) {
  Known& known = AllKnown();
  const std::lock_guard guard(known.lock);
  return known.texts.size() < kMostReports && known.texts.insert(text).second;
}

std::string ServerAddress() {
  const auto& server = DataSystem::hooks.server;
  return "http://" + server.host() + ":" + std::to_string(server.port() + 1) + "/";
}

}  // namespace

void ErrorReports::Setup(bool on) {
  if (on == (hook != 0)) return;
  if (on) {
    hook = Log::AddHook(&ErrorReports::OnLogMessage);
  } else {
    Log::RemoveHook(std::exchange(hook, 0));
  }
}

void ErrorReports::OnLogMessage(const LogLine& line) {
  const bool isError = line.level == LogLevel::Error || line.level == LogLevel::Exception;
  // IsNews comes last because it remembers the text: a line dropped for another reason must not
  // use up one of the places.
  if (!isError || isBuilding || !IsNews(line.text)) return;
  Loom::QueueOnMainThread([line] { ReportError(line.text, line.stack); });
}

void ErrorReports::ReportError(const std::string& text, const std::string& stack) {
  if (App::Stopped() || !DataSystem::hooks.server.host) return;
  constexpr const char* kSending = "error reports";
  pending.push_back({text, stack});
  App* app = App::Instance();
  if (!app->HasTask(kSending)) app->StartTask(SendReports(), kSending);
}

Ref<JsonObject> ErrorReports::BuildReport(const std::string& text, const std::string& stack) {
  const Building building;
  const Ref<JsonObject> report = AppUtil::DeviceInfo();
  report->SetItem("cond", text);
  report->SetItem("stack", stack);

  std::string saved, running;
  try {
    const DataSystem* data = App::Data();
    if (!data) throw std::runtime_error("there is no player's data");
    saved = data->GetErrorRec();
    running = data->GetErrorData();
    if (running == saved) running.clear();
  } catch (const std::exception& fault) {
    // What was read before the failure stays: if GetErrorData throws, "rec" is filled and "data"
    // holds the message.
    running = fault.what();
  }
  report->SetItem("rec", saved);
  report->SetItem("data", running);
  return report;
}

Task<> ErrorReports::SendReports() {
  while (!pending.empty()) {
    const Pending next = pending.front();
    pending.pop_front();
    const Ref<JsonObject> report = BuildReport(next.text, next.stack);
    HttpRequest::Form form{{"_id", "101"}};
    for (const auto& [name, value] : *report) {
      form.emplace_back(name.View(), engine::ToText(value));
    }
    const std::shared_ptr<HttpRequest> request = HttpRequest::Post(ServerAddress(), form);
    co_await Until([&request] { return request->Done(); });  // the answer doesn't matter
    co_await engine::RealSeconds(kPauseSeconds);
  }
}

void AppUtil::SetupDebug(bool on) { ErrorReports::Setup(on); }
