/*
 * Carries messages and static calls between the game and the native plug-in. Calls go straight to
 * the plug-in object among the engine's vendors, while its messages come in through one callback
 * and leave as a global event. Most are queued for the main thread first; a few replies are
 * emitted at once on the thread they came on.
 */
#include "platform/plugin_system.h"

#include <algorithm>
#include <array>

#include "engine/core/register.h"
#include "engine/platform/vendor.h"
#include "framework/core/app_util.h"
#include "framework/core/loom.h"
#include "platform/simulation.h"

namespace {

constexpr const char* kPluginClass = "com.qm.plugin.Plugin";

const auto type = engine::Register<PluginSystem, SystemBase>("PluginSystem");

// Looks for the names anywhere in the text, so the message need not be parsed.
bool IsImmediateReply(const std::string& message) {
  constexpr std::array<std::string_view, 3> replies{"device_id_ret", "version_code_ret",
                                                    "sign_ret"};
  return std::ranges::any_of(
      replies, [&](std::string_view reply) { return message.find(reply) != message.npos; });
}

}  // namespace

PluginSystem* App::Plugin() { return System<PluginSystem>(); }

Task<> PluginSystem::Prepare() {
  // Comes first, so that the plug-in is looked up only after the simulation has had its turn.
  SimulateVendors();
  engine::Vendors::Get().plugin->Start(&PluginSystem::OnPluginMessage);
  return SystemBase::Prepare();
}

void PluginSystem::SendMsg(const std::string& message) {
  engine::Vendors::Get().plugin->Send(message);
}

std::string PluginSystem::CallStatic(const std::string& method,
                                     const std::vector<std::string>& args) {
  return ClassCallStatic(kPluginClass, method, args);
}

std::string PluginSystem::ClassCallStatic(const std::string& className, const std::string& method,
                                          const std::vector<std::string>& args) {
  return engine::Vendors::Get().plugin->CallStatic(className, method, args);
}

// On any thread.
void PluginSystem::OnPluginMessage(const std::string& message) {
  // Listeners to these replies may run off the main thread.
  if (IsImmediateReply(message)) return AppUtil::EmitEvent(EVENT_MSG, {message});
  // The message is captured by copy, since the reference may be gone when the queue gets to it.
  Loom::QueueOnMainThread([message] { AppUtil::EmitEvent(EVENT_MSG, {message}); });
}
