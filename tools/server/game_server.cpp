/*
 * Runs a TCP server for this machine on a thread of its own. Accept makes a Link for each
 * connection; the Link gathers the bytes it reads, cuts them into messages, records them and hands
 * them to the handler, whose replies go out one write at a time. While that thread runs, links and
 * sockets belong to it, so Push, Disconnect, StopListening and Listen post their work there
 * through Do and wait. The recorded messages and the connection count are shared with other
 * threads under a mutex.
 */
#include "tools/server/game_server.h"

#define ASIO_STANDALONE
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/steady_timer.hpp>
#include <asio/write.hpp>
#include <chrono>
#include <future>
#include <mutex>
#include <optional>
#include <set>
#include <thread>

#include "engine/core/worker_thread.h"
#include "engine/platform/crypto.h"

using asio::ip::tcp;

namespace {

constexpr std::string_view Terminator = "\r\n\r\n";

// The length in front of a message.
std::size_t PrefixOf(GameServer::Framing framing) {
  // Text has no length in front; both callers deal with it before they ask.
  return framing == GameServer::Framing::Json ? 4 : 2;
}

std::string Framed(const std::string& payload, GameServer::Framing framing) {
  if (framing == GameServer::Framing::Text) return payload + std::string(Terminator);
  std::string packet;
  // Highest byte first: 300 bytes in a two-byte prefix become 1 and 44.
  for (std::size_t i = PrefixOf(framing); i-- > 0;) {
    packet += static_cast<char>(payload.size() >> (8 * i));
  }
  return packet + payload;
}

// Takes the next message off what was received.
std::optional<std::string> TakeMessage(std::string& received, GameServer::Framing framing) {
  std::size_t start = 0, length = 0, end = 0;
  if (framing == GameServer::Framing::Text) {
    // The terminator's position is also the message's length, since start stays 0.
    length = received.find(Terminator);
    if (length == received.npos) return std::nullopt;
    end = length + Terminator.size();
  } else {
    start = PrefixOf(framing);
    if (received.size() < start) return std::nullopt;
    for (std::size_t i = 0; i < start; ++i) {
      // Without the cast, a byte from 128 up would be negative where char is signed and would
      // spoil the higher bits of the length.
      length = length << 8 | static_cast<unsigned char>(received[i]);
    }
    end = start + length;
    // An incomplete message stays where it is until the next read adds to it.
    if (received.size() < end) return std::nullopt;
  }
  std::string message = received.substr(start, length);
  received.erase(0, end);
  return message;
}

}  // namespace

struct GameServer::Server {
  Server(Options wanted, Handler answer) : options(std::move(wanted)), handler(std::move(answer)) {
    // Reads options, because wanted has been moved from by now. Both key and iv follow from the
    // phrase alone, so the other side needs nothing else.
    const auto phrase = engine::AsBytes(options.passPhrase);
    cipher.key = engine::Sha256(phrase);
    cipher.iv = engine::Md5(phrase);
  }

  std::string Encipher(const std::string& message) const {
    if (options.passPhrase.empty()) return message;
    return std::string(engine::AsText(cipher.Encrypt(engine::AsBytes(message))));
  }
  std::string Decipher(const std::string& payload) const {
    if (options.passPhrase.empty()) return payload;
    return std::string(engine::AsText(cipher.Decrypt(engine::AsBytes(payload))));
  }

  void Listen();
  void Accept();

  // Runs on the server's thread and is waited for.
  void Do(std::function<void()> action) {
    // The posted lambda may refer to action and done, since this call doesn't return before it has
    // run. Called on the server's own thread, it would wait for itself forever.
    std::promise<void> done;
    asio::post(context, [&] {
      action();
      done.set_value();
    });
    done.get_future().wait();
  }

  const Options options;
  const Handler handler;
  engine::Aes cipher;
  // 0 until the first Listen, then kept so that a later one gets the same port.
  int port = 0;
  asio::io_context context;
  // Keeps run() from returning while nobody is connected and nothing is listened for. It is made
  // from context, which therefore has to be declared first.
  asio::executor_work_guard<asio::io_context::executor_type> work = asio::make_work_guard(context);
  tcp::acceptor acceptor{context};
  std::set<std::shared_ptr<Link>> links;
  std::thread thread;

  mutable std::mutex lock;  // for what tests ask
  std::vector<std::string> messages;
  int connections = 0;
};

// Pending operations hold a shared pointer to their link, so its buffers outlast its removal from
// links.
struct GameServer::Link : std::enable_shared_from_this<Link> {
  Link(Server& server, tcp::socket socket) : server(server), socket(std::move(socket)) {}

  void Read() {
    socket.async_read_some(asio::buffer(buffer),
                           [self = shared_from_this()](asio::error_code error, std::size_t count) {
                             if (error) return self->Close();
                             self->received.append(self->buffer, count);
                             // The next read starts only after this, so a link's messages are
                             // handled in the order they came.
                             self->Handle();
                             self->Read();
                           });
  }

  void Handle() {
    // One read may bring several messages, or only a part of one.
    while (const auto payload = TakeMessage(received, server.options.framing)) {
      const std::string message = server.Decipher(*payload);
      {
        // Released before the handler runs, which may thus call Messages() without locking itself
        // out.
        const std::lock_guard guard(server.lock);
        server.messages.push_back(message);
      }
      if (!server.handler || message == R"({"_id":"hb"})") continue;
      for (const Reply& reply : server.handler(message)) Send(reply);
    }
  }

  void Send(const Reply& reply) {
    if (reply.delay <= 0) return Write(reply);
    // The waiting lambda owns the timer. Destroyed at the end of this function, it would cancel
    // the wait and the reply would go out without its delay.
    const auto timer = std::make_shared<asio::steady_timer>(
        server.context, std::chrono::duration_cast<std::chrono::steady_clock::duration>(
                            std::chrono::duration<double>(reply.delay)));
    timer->async_wait(
        [self = shared_from_this(), timer, reply](asio::error_code) { self->Write(reply); });
  }

  void Write(const Reply& reply) {
    if (!reply.message.empty()) {
      waiting += Framed(server.Encipher(reply.message), server.options.framing);
    }
    waiting += reply.raw;
    closes |= reply.closes;
    // A write under way picks up waiting when it ends; a second one beside it could mix their
    // bytes.
    if (writing.empty()) WriteNext();
  }

  void WriteNext() {
    // The socket reads from writing until the handler runs, so new bytes gather in waiting
    // meanwhile.
    writing = std::exchange(waiting, {});
    if (writing.empty()) {
      if (closes) Close();
      return;
    }
    asio::async_write(socket, asio::buffer(writing),
                      [self = shared_from_this()](asio::error_code error, std::size_t) {
                        self->writing.clear();
                        if (!error) self->WriteNext();
                      });
  }

  // May run twice for a link, as closing ends the pending read with an error and that closes
  // again. The second time changes nothing.
  void Close() {
    asio::error_code ignored;
    socket.close(ignored);
    server.links.erase(shared_from_this());
  }

  Server& server;
  tcp::socket socket;
  char buffer[4096];
  std::string received, waiting, writing;
  bool closes = false;
};

void GameServer::Server::Listen() {
  const tcp::endpoint here(asio::ip::address_v4::loopback(),
                           static_cast<asio::ip::port_type>(port ? port : options.port));
  // Throws std::system_error when the port can't be had.
  acceptor = tcp::acceptor(context, here);
  port = acceptor.local_endpoint().port();
  Accept();
}

void GameServer::Server::Accept() {
  acceptor.async_accept([this](asio::error_code error, tcp::socket socket) {
    // Closing the acceptor ends the chain here; Listen starts a new one.
    if (error) return;
    const auto link = std::make_shared<Link>(*this, std::move(socket));
    links.insert(link);
    {
      const std::lock_guard guard(lock);
      ++connections;
    }
    link->Read();
    Accept();
  });
}

GameServer::GameServer(Options options, Handler handler)
    : server_(std::make_unique<Server>(std::move(options), std::move(handler))) {
  // Comes before the thread, so it needs no Do, and a failure reaches whoever constructs the
  // server.
  server_->Listen();
  server_->thread = engine::StartThread([server = server_.get()] { server->context.run(); });
}

GameServer::~GameServer() {
  // Open connections aren't waited for. The thread must have ended before the Server it uses is
  // destroyed.
  server_->context.stop();
  server_->thread.join();
}

int GameServer::Port() const { return server_->port; }

std::vector<std::string> GameServer::Messages() const {
  const std::lock_guard guard(server_->lock);
  return server_->messages;
}

int GameServer::Connections() const {
  const std::lock_guard guard(server_->lock);
  return server_->connections;
}

void GameServer::Push(const Reply& reply) {
  server_->Do([&] {
    for (const auto& link : server_->links) link->Send(reply);
  });
}

void GameServer::Disconnect() {
  server_->Do([&] {
    // Goes through a copy, because Close erases from links.
    for (const auto& link : std::set(server_->links)) link->Close();
  });
}

void GameServer::StopListening() {
  // Connections that exist already carry on.
  server_->Do([&] { server_->acceptor.close(); });
}

void GameServer::Listen() {
  server_->Do([&] { server_->Listen(); });
}
