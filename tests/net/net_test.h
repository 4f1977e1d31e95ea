// The application with its network system and a game server on this machine. The clock stands still
// while real things happen, and passes without waiting.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/convert.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "net/net_system.h"
#include "tests/engine/scene/test_scene.h"
#include "tests/support/eventually.h"
#include "tests/support/test_app.h"
#include "tools/server/game_server.h"

// A test derived from this sets up a GameServer, calls Launch with its port and then compares
// events, log and what the server received. The constructor already builds an application but does
// not start it, so settings can still be changed.
class NetTest : public engine::SceneTest {
 protected:
  static constexpr const char* PassPhrase = "a very secret phrase";

  NetTest() {
    hook_ = Log::AddHook([this](const engine::LogLine& line) { log.push_back(line.text); });
    Renew();
  }
  // The hook refers to this object and must not outlive it.
  ~NetTest() override { Log::RemoveHook(hook_); }

  // Another application, whose system the test may set up before the start.
  void Renew() {
    app_.reset();
    app_.emplace(TestApp::Setup{.systems = "NetSystem", .starts = false});
    // Points into app_, so it is valid until the next Renew.
    system = &app_->Get<NetSystem>();
  }
  NetSystem* system;

  void Launch(int port) {
    system->host = "127.0.0.1";
    system->port = port;
    system->encodePwd = PassPhrase;
    // The settings above have to be in place by now, and the listeners below miss whatever happens
    // during the start.
    ASSERT_TRUE(app_->Start());
    for (const char* event : {"send", "send.ok"}) {
      AppUtil::OnEvent(event, [this, event](const Args&) { Note(event); });
    }
    for (const auto event :
         {NetSystem::EVENT_CONNECTING, NetSystem::EVENT_CONNECTED, NetSystem::EVENT_CLOSED}) {
      // Heard on the system itself, unlike send and send.ok, so other channels don't count here.
      system->OnEvent(event, [this, event](const Args& args) {
        // A lost connection is noted as "closed: " with its reason, an event without arguments by
        // its bare name.
        Note(std::string(event) + (args.empty() ? "" : ": " + engine::ToText(args[0])));
      });
    }
  }

  static bool Until(const std::function<bool()>& condition) {
    return Eventually([&] {
      // A frame of length 0 lets the network work without moving a timer.
      engine::MainLoop::RunFrame(0);
      return condition();
    });
  }
  // 0.25 seconds become frames of 0.1, 0.1 and 0.05. In one long frame, a timer started on the way
  // would not get its turn.
  static void Pass(double seconds) {
    constexpr double step = 0.1;
    for (; seconds > 0; seconds -= step) {
      engine::MainLoop::RunFrame(static_cast<float>(std::min(seconds, step)));
    }
  }

  // What the server has received, without heartbeats.
  static std::vector<std::string> Messages(const GameServer& server) {
    std::vector<std::string> messages = server.Messages();
    std::erase(messages, R"({"_id":"hb"})");
    return messages;
  }

  void Note(const std::string& event) { events.push_back(event); }
  // Compares whole entries, so "closed" does not find "closed: " with a reason behind it.
  bool Has(const std::string& event) const {
    return std::find(events.begin(), events.end(), event) != events.end();
  }
  bool HasLogged(const std::string& line) const {
    return std::find(log.begin(), log.end(), line) != log.end();
  }

  std::vector<std::string> events;
  std::vector<std::string> log;

 private:
  int hook_;
  std::optional<TestApp> app_;
};
