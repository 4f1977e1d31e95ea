/*
 * Answers HTTP calls one after another on a thread of its own, over a loopback socket. Accept
 * waits for a connection, Serve reads the call, asks the handler and writes its reply, and then
 * Accept waits again. The constructor sets the handler and queues the first accept before the
 * thread runs the context. The destructor stops the context and joins the thread before the Server
 * is freed.
 */
#include "tests/support/http_server.h"

#define ASIO_STANDALONE
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/read_until.hpp>
#include <asio/write.hpp>
#include <cstdlib>
#include <thread>
#include <vector>

#include "engine/core/worker_thread.h"

using asio::ip::tcp;

struct HttpServer::Server {
  void Accept() {
    acceptor.async_accept([this](asio::error_code error, tcp::socket socket) {
      // An error ends the chain of accepts, which leaves the context without work, so run()
      // returns.
      if (error) return;
      Serve(socket);
      Accept();
    });
  }

  void Serve(tcp::socket& socket) {
    asio::error_code error;
    std::string text;
    // The count ends just behind the blank line, but text may already hold more: that is the start
    // of the body.
    const std::size_t head =
        asio::read_until(socket, asio::dynamic_buffer(text), "\r\n\r\n", error);
    if (error) return;
    Call call;
    call.method = text.substr(0, text.find(' '));
    // For "GET /a HTTP/1.1" the path begins at 4 and the next space is at 6, so its length is 6 -
    // 3 - 1 = 2.
    call.path = text.substr(call.method.size() + 1,
                            text.find(' ', call.method.size() + 1) - call.method.size() - 1);
    call.headers = text.substr(0, head);
    call.body = text.substr(head);
    const std::size_t length = ContentLength(call.headers);
    // Only what is still to come is read; asking for more would wait for bytes that the caller
    // doesn't send.
    if (call.body.size() < length) {
      std::string rest(length - call.body.size(), '\0');
      asio::read(socket, asio::buffer(rest), error);
      call.body += rest;
    }

    const Reply reply = handler(call);
    const std::string answer =
        "HTTP/1.1 " + std::to_string(reply.status) + " Reply\r\nConnection: close\r\n" +
        reply.headers + "Content-Length: " + std::to_string(reply.body.size() + reply.missing) +
        "\r\n\r\n" + reply.body;
    asio::write(socket, asio::buffer(answer), error);
    // Kept here, the socket stays open; otherwise it closes when the accept handler returns.
    if (reply.staysSilent) silent.push_back(std::move(socket));
  }

  static std::size_t ContentLength(const std::string& headers) {
    constexpr std::string_view kName = "Content-Length: ";
    const std::size_t at = headers.find(kName);
    return at == std::string::npos ? 0 : std::strtoul(&headers[at + kName.size()], nullptr, 10);
  }

  std::function<Reply(const Call&)> handler;
  asio::io_context context;
  // Port 0 lets the system pick a free one, which Port() then reads back.
  tcp::acceptor acceptor{context, {asio::ip::address_v4::loopback(), 0}};
  std::vector<tcp::socket> silent;
  std::thread thread;
};

HttpServer::HttpServer(std::function<Reply(const Call&)> handler)
    : server_(std::make_unique<Server>()) {
  server_->handler = std::move(handler);
  // Without a pending accept, run() would find no work and return at once.
  server_->Accept();
  server_->thread = engine::StartThread([server = server_.get()] { server->context.run(); });
}

HttpServer::~HttpServer() {
  server_->context.stop();
  server_->thread.join();
}

int HttpServer::Port() const { return server_->acceptor.local_endpoint().port(); }

std::string HttpServer::Url(const std::string& path) const {
  return "http://127.0.0.1:" + std::to_string(Port()) + path;
}
