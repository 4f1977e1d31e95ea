// A small web server on this machine, for tests of whatever loads over the network.
#pragma once

#include <functional>
#include <memory>
#include <string>

class HttpServer {
 public:
  struct Call {
    std::string method, path, headers, body;
  };
  struct Reply {
    std::string body;
    int status = 200;
    std::string headers;  // more lines, each ending in "\r\n"

    // A server that fails half-way: it promises this many bytes more than it sends, and then either
    // closes the connection or stays silent.
    std::size_t missing = 0;
    bool staysSilent = false;
  };

  // The handler runs on the server's thread.
  explicit HttpServer(std::function<Reply(const Call&)> handler);
  ~HttpServer();

  int Port() const;
  std::string Url(const std::string& path = "/") const;

 private:
  struct Server;
  std::unique_ptr<Server> server_;
};
