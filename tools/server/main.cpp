// The program behind tools/game-server: answers each request with its own members and those that a
// file has for its id. An entry of the file is read anew for each request, so it can be changed
// while the game is running.
#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/core/time.h"
#include "engine/platform/files.h"
#include "framework/data/json.h"
#include "framework/data/settings.h"
#include "tests/support/game_server.h"

namespace {

// What the request leaves open stands in the entry. "code" is the build in a request and the result
// in a reply.
std::string ReplyTo(const std::string& message, const std::string& file) {
  const Ref<JsonObject> reply = JsonParser::ParseAs<JsonObject>(message);
  const std::string id = reply->Text("_id");
  std::string texts = engine::Files::ReadText(file);
  texts = engine::text::Replace(texts, "{now}", std::to_string(engine::Time::UtcSeconds()));
  const Ref<JsonObject> entries = JsonParser::ParseAs<JsonObject>(texts);
  const JsonObject* entry = entries->Child(id);
  std::printf("%s %s\n", id.c_str(), entry ? "" : "(the file has no entry for it)");
  reply->SetItem("code", 0);
  reply->SetItem("err", "");
  if (entry) {
    for (const auto& [key, value] : *entry) {
      const bool isGiven = !reply->Text(key.View()).empty() && key.View() != "code";
      if (!isGiven) reply->SetItem(key, value);
    }
  }
  return JsonParser::ToJson(reply);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) {
    std::fprintf(stderr, "game_server REPLIES SETTINGS PORT\n");
    return 2;
  }
  const std::string file = arguments[1];
  Settings::SetFile(arguments[2]);
  const GameServer server({.passPhrase = Settings::Text("net.encodePwd"),
                           .port = static_cast<int>(engine::ParseLong(arguments[3]).value_or(0))},
                          [file](const std::string& message) {
                            std::vector<GameServer::Reply> replies;
                            engine::Guarded("a request", [&] {
                              replies.push_back({.message = ReplyTo(message, file)});
                            });
                            std::fflush(stdout);
                            return replies;
                          });
  std::printf("The game's server listens on port %d. Ctrl+C ends it.\n", server.Port());
  std::fflush(stdout);

  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGINT);
  sigaddset(&signals, SIGTERM);
  sigprocmask(SIG_BLOCK, &signals, nullptr);
  int signal = 0;
  sigwait(&signals, &signal);
  return EXIT_SUCCESS;
}
