// The way to the device's plug-in, which does what only the platform's own language can. Texts go
// both ways: a name, then its fields, separated by ";".
//
//   App::Plugin()->SendMsg("device_id");  // "device_id_ret;..." has come when the call returns
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/app.h"

class PluginSystem : public SystemBase {
 public:
  // Global, with the text. Answers to questions come on the thread that brings them, while the
  // question is still being sent: only those who ask may listen to them. All else comes in a later
  // frame.
  static constexpr std::string_view EVENT_MSG = "plugin_msg";

  // Needed by the SDK system's preparation.
  Task<> Prepare() override;

  void SendMsg(const std::string& message);

  // Static methods, of the plug-in's class or of any other. Without a result the text is empty.
  std::string CallStatic(const std::string& method, const std::vector<std::string>& args = {});
  std::string ClassCallStatic(const std::string& className, const std::string& method,
                              const std::vector<std::string>& args = {});

 private:
  static void OnPluginMessage(const std::string& message);
};
