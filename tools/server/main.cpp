// The program behind tools/game-server.
//   game_server [PORT [attached]]    attached: until its input ends, and with it who has started it
#include <signal.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <system_error>

#include "engine/core/log.h"
#include "engine/core/numbers.h"
#include "framework/data/settings.h"
#include "tools/server/company.h"
#include "tools/server/game_server.h"

namespace {

// The settings file has to be named before the pass phrase is read. The company is declared before
// the server, so it outlives the thread whose handler refers to it.
void Serve(int port, bool attached) {
  const std::string folder = REPOSITORY;
  Settings::SetFile(folder + "/assets/settings.json");
  Company company(folder);
  const GameServer server({.passPhrase = Settings::Text("net.encodePwd"), .port = port},
                          [&company](const std::string& message) {
                            std::vector<GameServer::Reply> replies;
                            engine::Guarded("a request", [&] {
                              replies.push_back({.message = company.Answer(message)});
                            });
                            return replies;
                          });
  std::printf("%d is the port of the game's server. Ctrl+C ends it.\n", server.Port());
  // Sleeps until a signal comes, and Ctrl+C ends the process right here. When attached, the loop
  // below reads until the input closes.
  if (!attached) pause();
  while (std::getchar() != EOF) continue;
}

}  // namespace

int main(int count, char** arguments) {
  // Into a pipe, output would otherwise stay in the buffer, and the port would not be seen while
  // the server runs.
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  signal(SIGPIPE, SIG_IGN);  // whoever has read the port needn't read on
  // What is no number becomes 0, which means any free port.
  const int port = count > 1 ? static_cast<int>(engine::ParseLong(arguments[1]).value_or(0)) : 0;
  try {
    Serve(port, count > 2);
    return EXIT_SUCCESS;
  } catch (const std::system_error& fault) {
    // Thrown when the server's constructor can't bind the port.
    const bool taken = fault.code().value() == EADDRINUSE;
    std::fprintf(stderr, "Port %d %s\n", port,
                 taken ? "is taken. Does a server run already?" : fault.what());
    return EXIT_FAILURE;
  }
}
