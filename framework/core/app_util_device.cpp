// Time, stopwatches and the facts about program and device of AppUtil.
#include <chrono>

#include "engine/core/convert.h"
#include "engine/core/numbers.h"
#include "engine/core/stopwatch.h"
#include "engine/core/text.h"
#include "engine/platform/device.h"
#include "engine/platform/vendor.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"

using engine::Device;

// ---- time ----

double AppUtil::SinceEpoch() {
  // The system clock follows the wall clock and can jump when the device's time is set. Measure
  // durations with the stopwatches instead.
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration<double>(now).count();
}

int64_t AppUtil::NowSeconds() { return engine::RoundLong(SinceEpoch()); }

DateTime AppUtil::ToDateTime(int64_t seconds) { return DateTime::Utc(seconds); }

DateTime AppUtil::ToDateTime(std::string_view seconds) {
  const std::optional<int64_t> number = engine::ParseLong(seconds);
  // Text that doesn't parse is thrown back with its content in the message, so a bad value can't
  // pass for a date in 1970.
  if (!number) throw std::invalid_argument("no number of seconds: " + std::string(seconds));
  return ToDateTime(*number);
}

// ---- stopwatches ----

engine::Stopwatch& AppUtil::Watch(std::string_view name) { return engine::Stopwatch::Named(name); }

void AppUtil::StartWatch(std::string_view name) { Watch(name).Start(); }

// Returns the time gathered over all runs since the last reset. Without `reset` the sum stays, and
// the next StartWatch adds to it.
double AppUtil::StopWatch(std::string_view name, bool reset) {
  engine::Stopwatch& watch = Watch(name);
  watch.Stop();
  // Read before the reset below, which would otherwise wipe the value to be returned.
  const double elapsed = watch.Milliseconds();
  if (reset) watch.Reset();
  return elapsed;
}

double AppUtil::ReadWatch(std::string_view name) { return Watch(name).Milliseconds(); }

std::string AppUtil::DumpWatches(const std::vector<std::string>* names, bool stop, bool log) {
  std::vector<std::string> lines;
  double total = 0;
  for (const std::string& name : names ? *names : engine::Stopwatch::Names()) {
    // With `stop` each watch is also reset, so a second dump starts from zero. Without it the
    // watches are only read and keep running.
    const double elapsed = stop ? StopWatch(name, true) : ReadWatch(name);
    lines.push_back(name + "=" + engine::GeneralText(elapsed) + "ms");
    total += elapsed;
  }
  const std::string dump = engine::text::Join(lines, "\n");
  // The dump is returned in either case, but it reaches the log only when some time was measured.
  if (log && total > 0) Log::Info("[WatchDump]\n" + dump);
  return dump;
}

// ---- the program and the device ----

namespace {

// Hears one reply of the device's plug-in.
class PluginReply : public Object {
 public:
  void Receive(const Args& args) {
    // The first answer with text wins; later events under the same name don't overwrite it.
    if (text.empty() && !args.empty()) text = engine::ToText(args.front());
  }
  std::string text;
};

// The plug-in answers while the request is being sent, or not at all.
std::string AskPlugin(const std::string& request) {
  // Before the app or its SDKSystem exists the question can't be asked, and the result is empty,
  // as it is when no answer comes.
  const App* app = App::Instance();
  SystemBase* sdk = app ? app->GetSystem("SDKSystem") : nullptr;
  if (!sdk) return {};
  const Ref<PluginReply> reply = Make<PluginReply>();
  const EventCallback receive(reply, &PluginReply::Receive);
  const std::string answer = request + "_ret";
  // Must come before Send: the reply arrives during that call, and a later subscription would miss
  // it. For "device_id" the event is "device_id_ret".
  sdk->OnEvent(answer, receive);
  try {
    engine::Vendors::Get().plugin->Send(request);
  } catch (const std::exception& error) {
    // A failed request is only logged, so control still reaches OffEvent below and the caller gets
    // whatever text has arrived, usually none.
    Log::Warning("android " + request + " error: " + error.what());
  }
  sdk->OffEvent(answer, receive);
  return reply->text;
}

}  // namespace

std::string AppUtil::AppId() { return Device::GetProgram().id; }

std::string AppUtil::AppVersion() { return Device::GetProgram().version; }

// Asks the plug-in anew on each call, as nothing is cached here.
int AppUtil::AppCode() { return engine::ToInt(AskPlugin("version_code")); }

std::string AppUtil::VersionLabel() {
  std::string label = "v" + AppVersion();
  const App* app = App::Instance();
  if (app && app->testVersion) label += ".test";
  // An unknown build gives no number above 0, and the label then ends after the version or
  // ".test".
  const int code = AppCode();
  return code > 0 ? label + "." + std::to_string(code) : label;
}

std::string AppUtil::DeviceUid() { return AskPlugin("device_id"); }

std::string AppUtil::DeviceUniqueId() { return Device::UniqueId(); }

std::string AppUtil::PlatformName() { return "android"; }

std::string AppUtil::DistributionChannel() { return "tap"; }

int64_t AppUtil::AllocatedMemory() { return Device::AllocatedMemory(); }
