// A small game server on this machine: for tests of whatever talks to one, well-behaved or not, and
// for playing online without the real one (tools/game-server).
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

class GameServer {
 public:
  enum class Framing { Json, Text, Sproto };

  struct Options {
    Framing framing = Framing::Json;
    std::string passPhrase;  // of the messages' cipher; plain messages without one
    int port = 0;            // any free one
  };

  struct Reply {
    std::string message;  // framed and enciphered as the options say
    std::string raw;      // or bytes that go out as they are
    double delay = 0;     // seconds
    bool closes = false;  // the connection, once everything has been written
  };
  // What comes of a message that is no heartbeat. Runs on the server's thread.
  using Handler = std::function<std::vector<Reply>(const std::string& message)>;

  explicit GameServer(Options options, Handler handler = {});
  ~GameServer();

  int Port() const;
  std::vector<std::string> Messages() const;  // all that were received
  int Connections() const;                    // how many there have been

  void Push(const Reply& reply);  // to everybody, without having been asked
  void Disconnect();              // suddenly
  void StopListening();           // refuses connections from now on
  void Listen();                  // on the same port again

 private:
  struct Server;
  struct Link;
  std::unique_ptr<Server> server_;
};
