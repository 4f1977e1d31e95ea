/*
 * Runs the game's server as a child process, or a listening socket that accepts nobody. Start and
 * StartDeaf both kill what ran before, so one of the two exists at a time, and both return the
 * port to connect to. The handles stay in the fields until Kill closes and resets them, which lets
 * Kill be called again.
 */
#include "app/walk_server.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

int WalkServer::Start() {
  Kill();
  const std::filesystem::path folder =
      std::filesystem::read_symlink("/proc/self/exe").parent_path();
  std::string program = folder / "game_server", port = "0", attached = "attached";
  char* arguments[] = {program.data(), port.data(), attached.data(), nullptr};

  int input[2], output[2];  // each: where it is read, where it is written
  // Close-on-exec keeps the child from inheriting this program's ends. Were the write end of input
  // open in the child too, it would not see its input end when this program dies.
  if (pipe2(input, O_CLOEXEC) != 0 || pipe2(output, O_CLOEXEC) != 0) {
    throw std::runtime_error("no pipes to the game's server");
  }
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, input[0], STDIN_FILENO);
  posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
  const int fault = posix_spawn(&process_, program.c_str(), &actions, nullptr, arguments, environ);
  posix_spawn_file_actions_destroy(&actions);
  // The child's ends are closed here, or the read below would wait for ever on a server that died.
  // After a failed spawn no writer is left, so the greeting stays empty and the throw below is
  // reached.
  close(input[0]);
  close(output[1]);
  input_ = input[1];
  if (fault != 0) process_ = 0;

  std::string greeting;  // begins with the port
  for (char c; read(output[0], &c, 1) == 1 && c != '\n';) greeting += c;
  close(output[0]);  // it has nothing more to say that is of interest
  const int found = std::atoi(greeting.c_str());
  if (found == 0) throw std::runtime_error(program + " doesn't start");
  return found;
}

// Its only guest fills the queue, so whoever calls next waits.
int WalkServer::StartDeaf() {
  Kill();
  sockaddr_in address = {};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  auto* at = reinterpret_cast<sockaddr*>(&address);
  socklen_t size = sizeof address;
  deaf_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  guest_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  // The port in address is 0, so bind picks a free one and getsockname writes it back for connect
  // and the return value.
  const bool listens = bind(deaf_, at, size) == 0 && getsockname(deaf_, at, &size) == 0 &&
                       listen(deaf_, 0) == 0 && connect(guest_, at, size) == 0;
  if (!listens) throw std::runtime_error("no deaf server");
  return ntohs(address.sin_port);
}

void WalkServer::Sleep(bool on) const {
  if (process_ != 0) kill(process_, on ? SIGSTOP : SIGCONT);
}

void WalkServer::Kill() {
  for (int* handle : {&deaf_, &guest_}) {
    if (*handle >= 0) close(*handle);
    *handle = -1;
  }
  if (input_ >= 0) close(input_);
  input_ = -1;
  // Process 0 must not get to kill, which would take it for this program's own process group.
  if (process_ == 0) return;
  kill(process_, SIGKILL);
  waitpid(process_, nullptr, 0);
  process_ = 0;
}
