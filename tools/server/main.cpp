// The program behind tools/game-server.
//   game_server [PORT [attached]]    attached: until its input ends, and with it who has started it
#include <signal.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <string>

#include "engine/core/log.h"
#include "engine/core/numbers.h"
#include "framework/data/settings.h"
#include "tests/support/game_server.h"
#include "tools/server/company.h"

int main(int count, char** arguments) {
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  signal(SIGPIPE, SIG_IGN);  // whoever has read the port needn't read on
  const std::string folder = REPOSITORY;
  Settings::SetFile(folder + "/assets/settings.json");
  Company company(folder);
  const int port = count > 1 ? static_cast<int>(engine::ParseLong(arguments[1]).value_or(0)) : 0;
  const GameServer server({.passPhrase = Settings::Text("net.encodePwd"), .port = port},
                          [&company](const std::string& message) {
                            std::vector<GameServer::Reply> replies;
                            engine::Guarded("a request", [&] {
                              replies.push_back({.message = company.Answer(message)});
                            });
                            return replies;
                          });
  std::printf("%d is the port of the game's server. Ctrl+C ends it.\n", server.Port());
  if (count < 3) pause();
  while (std::getchar() != EOF) continue;
  return EXIT_SUCCESS;
}
