/*
 * Reaches other machines over TCP in two ways, and turns host names into numeric addresses for
 * both. TcpClient posts its work to one shared net thread, and the results come back through the
 * main queue, where those of a closed link are dropped. StreamSocket has no thread: its owner
 * polls a non-blocking handle and moves bytes when the state allows. Both try the given addresses
 * in order until one accepts. For TcpClient, reading and writing must wait until the connection
 * has been reported.
 */
#include "engine/platform/sockets.h"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#define ASIO_STANDALONE
#define ASIO_NO_DEPRECATED
#include <algorithm>
#include <array>
#include <asio/connect.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/write.hpp>
#include <cerrno>
#include <cstring>
#include <deque>
#include <stdexcept>
#include <utility>

#include "engine/core/main_queue.h"
#include "engine/core/worker_thread.h"

namespace engine {
namespace {

using asio::ip::tcp;

// There is one read a frame, so this also limits how fast a long message arrives.
constexpr std::size_t kReadSize = 64 * 1024;

// Three more tries for a lost first packet: about 15 seconds for an address that never answers.
constexpr int kConnectTries = 3;

// A peer that acknowledges nothing for so long is gone, whatever the system would still try.
constexpr unsigned kSilence = 60'000;  // milliseconds

// All TCP clients live on one thread. It is never taken down: they may outlive everything else.
asio::io_context& Net() {
  static asio::io_context* context = [] {
    auto* fresh = new asio::io_context;
    StartThread([fresh] {
      // Without this guard, run() would return as soon as nothing is pending, and later posts
      // would never be carried out.
      const auto work = asio::make_work_guard(*fresh);
      fresh->run();
    }).detach();
    return fresh;
  }();
  return *context;
}

// Blocks for as long as the resolver takes. The error is set only when the returned list is empty.
std::vector<NetAddress> LookUp(const std::string& host, std::string& error) {
  addrinfo wanted = {};
  // Without a socket type, the system would list each address once for every type.
  wanted.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  const int result = getaddrinfo(host.c_str(), nullptr, &wanted, &found);
  if (result != 0) {
    // EAI_SYSTEM only says that the real reason is in errno.
    error = result == EAI_SYSTEM ? std::strerror(errno) : gai_strerror(result);
    return {};
  }
  std::vector<NetAddress> addresses;
  for (const addrinfo* entry = found; entry; entry = entry->ai_next) {
    char text[NI_MAXHOST];
    if (getnameinfo(entry->ai_addr, entry->ai_addrlen, text, sizeof text, nullptr, 0,
                    NI_NUMERICHOST) != 0) {
      continue;
    }
    if (std::find(addresses.begin(), addresses.end(), text) == addresses.end()) {
      addresses.emplace_back(text);
    }
  }
  freeaddrinfo(found);
  if (addresses.empty()) error = "the name has no address";
  return addresses;
}

}  // namespace

void FindAddresses(const std::string& host, AddressesFound found) {
  // A thread for each look-up: one that a dead name server holds up delays nobody, not even the end
  // of the program.
  StartThread([host, found = std::move(found)] {
    std::string error;
    const std::vector<NetAddress> addresses = LookUp(host, error);
    MainQueue::Post([found, addresses, error] { found(addresses, error); });
  }).detach();
}

// ---- TcpClient ----

// One connection attempt and what came of it. The client lets go of it to close; results of a link
// that was let go are dropped. The socket belongs to the net thread.
struct TcpClient::Link : std::enable_shared_from_this<Link> {
  explicit Link(asio::io_context& context) : socket(context) {}

  // Main thread.
  bool current = true;
  // Set by the reported result, not by the net thread itself, so the main thread needs no lock to
  // read it.
  bool connected = false;
  // At most one read at a time, as all reads of a link share the one input buffer.
  bool reading = false;

  // Runs the client's callback on the main thread, if the link still counts by then.
  template <class Callback>
  void Report(Callback callback) {
    // The check happens when the callback runs, not when it is posted: a Close in between still
    // silences it. The captured pointer keeps the link alive until then.
    MainQueue::Post([self = shared_from_this(), callback = std::move(callback)] {
      if (self->current) callback(*self);
    });
  }

  // ---- net thread ----
  struct Outgoing {
    Bytes bytes;
    Finished finished;
  };

  // Tries the endpoints from `next` on; `last` is the error to report when none is left. With two
  // endpoints of which the first refuses, `next` goes from 0 to 1 to 2: the second either connects
  // and reports an empty text, or its own error is reported. With no endpoints, the caller's
  // initial error is what comes out.
  void ConnectToNext(const Finished& finished, asio::error_code last) {
    if (next == endpoints.size()) {
      return Report([finished, text = last.message()](Link&) { finished(text); });
    }
    const tcp::endpoint endpoint = endpoints[next++];
    asio::error_code error;
    // The socket of a failed attempt is still open, and the next endpoint may need another
    // protocol, IPv4 or IPv6.
    socket.close(error);
    socket.open(endpoint.protocol(), error);
    if (error) return ConnectToNext(finished, error);
    // Has to be set before connecting, since it limits the packets that open the connection.
    setsockopt(socket.native_handle(), IPPROTO_TCP, TCP_SYNCNT, &kConnectTries,
               sizeof kConnectTries);
    setsockopt(socket.native_handle(), IPPROTO_TCP, TCP_USER_TIMEOUT, &kSilence, sizeof kSilence);
    socket.async_connect(endpoint, [self = shared_from_this(), finished](asio::error_code result) {
      // Close has cancelled the attempt, so neither a report nor another endpoint may follow.
      if (result == asio::error::operation_aborted) return;
      if (result) return self->ConnectToNext(finished, result);
      self->Report([finished](Link& link) {
        link.connected = true;
        finished("");
      });
    });
  }

  void Read(const Received& received) {
    socket.async_read_some(asio::buffer(input), [self = shared_from_this(), received](
                                                    asio::error_code result, std::size_t count) {
      // An orderly end by the peer is no error: it arrives as no bytes with an empty text.
      const std::string error = result && result != asio::error::eof ? result.message() : "";
      const Bytes bytes(self->input.begin(),
                        self->input.begin() + static_cast<std::ptrdiff_t>(count));
      self->Report([received, bytes, error](Link& link) {
        // Cleared before the callback, so that the callback may start the next read itself.
        link.reading = false;
        received(bytes, error);
      });
    });
  }

  // One write at a time, because async_write sends in pieces and two at once could mix theirs. The
  // entry stays at the front until it is sent, as its bytes are the buffer in use. A failure
  // doesn't stop the queue: each later entry is tried and has its own result.
  void WriteNext() {
    asio::async_write(socket, asio::buffer(output.front().bytes),
                      [self = shared_from_this()](asio::error_code result, std::size_t) {
                        const std::string error = result ? result.message() : "";
                        self->Report([finished = std::move(self->output.front().finished),
                                      error](Link&) { finished(error); });
                        self->output.pop_front();
                        if (!self->output.empty()) self->WriteNext();
                      });
  }

  tcp::socket socket;
  // Filled before the link is first posted; from then on only the net thread uses it.
  std::vector<tcp::endpoint> endpoints;
  std::size_t next = 0;
  std::array<std::uint8_t, kReadSize> input;
  std::deque<Outgoing> output;
};

TcpClient::TcpClient() = default;

TcpClient::~TcpClient() { Close(); }

// Drops any former link first. Addresses that don't parse are skipped, and the port must fit into
// 16 bits.
void TcpClient::Connect(const std::vector<NetAddress>& addresses, int port, Finished finished) {
  Close();
  link_ = std::make_shared<Link>(Net());
  for (const NetAddress& address : addresses) {
    asio::error_code error;
    const asio::ip::address parsed = asio::ip::make_address(address, error);
    if (!error) link_->endpoints.emplace_back(parsed, static_cast<std::uint16_t>(port));
  }
  asio::post(Net(), [link = link_, finished = std::move(finished)] {
    link->ConnectToNext(finished, asio::error::host_not_found);
  });
}

void TcpClient::Read(Received received) {
  if (!IsOpen()) throw std::logic_error("a closed connection can't be read");
  if (link_->reading) throw std::logic_error("a read is under way already");
  link_->reading = true;
  asio::post(Net(), [link = link_, received = std::move(received)] { link->Read(received); });
}

// The bytes are copied, so the caller's may go away right after the call.
void TcpClient::Write(BytesView bytes, Finished finished) {
  if (!IsOpen()) throw std::logic_error("a closed connection can't be written to");
  asio::post(Net(), [link = link_, copy = Bytes(bytes.begin(), bytes.end()),
                     finished = std::move(finished)]() mutable {
    link->output.push_back({std::move(copy), std::move(finished)});
    // A size of 1 means that nothing was being sent. With more, the write under way reaches this
    // entry when it completes.
    if (link->output.size() == 1) link->WriteNext();
  });
}

// Results already queued for the main thread are silenced at once; the socket follows on its own
// thread. Writes not yet finished are given up, without a callback.
void TcpClient::Close() {
  if (!link_) return;
  link_->current = false;
  asio::post(Net(), [link = std::move(link_)] {
    asio::error_code ignored;
    // An attempt may have failed just before this ran, with its handler still waiting. With no
    // endpoint left, that handler can't open the socket again.
    link->next = link->endpoints.size();
    link->socket.close(ignored);
  });
  link_ = nullptr;
}

bool TcpClient::IsOpen() const { return link_ && link_->connected; }

// ---- StreamSocket ----

namespace {

constexpr int kBufferSize = 512 * 1024;

struct AddressForm {
  sockaddr_storage bytes = {};
  socklen_t length = 0;
};

// The numeric flags rule out a name look-up, so this doesn't wait for a name server.
bool ReadAddress(const NetAddress& text, int port, AddressForm& form) {
  addrinfo wanted = {};
  wanted.ai_socktype = SOCK_STREAM;
  wanted.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
  addrinfo* found = nullptr;
  if (getaddrinfo(text.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0) return false;
  std::memcpy(&form.bytes, found->ai_addr, found->ai_addrlen);
  form.length = found->ai_addrlen;
  freeaddrinfo(found);
  return true;
}

// Reads errno, so it must directly follow the system call. An interrupted call counts as
// WouldBlock: the caller simply tries again.
StreamSocket::Result Outcome(ssize_t count) {
  using Status = StreamSocket::Status;
  if (count >= 0) return {Status::Done, static_cast<std::size_t>(count), ""};
  if (errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR) return {Status::WouldBlock, 0, ""};
  return {Status::Failed, 0, std::strerror(errno)};
}

}  // namespace

StreamSocket::Result StreamSocket::Connect(std::vector<NetAddress> addresses, int port) {
  Close();
  addresses_ = std::move(addresses);
  port_ = port;
  next_ = 0;
  error_ = "no address to connect to";
  return ConnectToNext();
}

// Moves `next_` on before each attempt, so a later call continues with the following address.
// InProgress means that polling must tell how the attempt ends.
StreamSocket::Result StreamSocket::ConnectToNext() {
  while (next_ < addresses_.size()) {
    Close();
    AddressForm address;
    if (!ReadAddress(addresses_[next_++], port_, address)) continue;
    handle_ = socket(address.bytes.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (handle_ >= 0) {
      // Before the connection, so that the window's scale takes it into account.
      setsockopt(handle_, SOL_SOCKET, SO_SNDBUF, &kBufferSize, sizeof kBufferSize);
      setsockopt(handle_, SOL_SOCKET, SO_RCVBUF, &kBufferSize, sizeof kBufferSize);
      const auto* name = reinterpret_cast<const sockaddr*>(&address.bytes);
      if (connect(handle_, name, address.length) == 0) return {Status::Done, 0, ""};
      connecting_ = errno == EINPROGRESS;
      if (connecting_) return {Status::InProgress, 0, ""};
    }
    // Saved now, before closing the handle can change errno.
    error_ = std::strerror(errno);
  }
  Close();
  return {Status::Failed, 0, error_};
}

// Returns at once with the present state. Errors and hang-ups are reported even when `events`
// doesn't ask for them.
short StreamSocket::Poll(short events) const {
  pollfd entry = {handle_, events, 0};
  return handle_ >= 0 && poll(&entry, 1, 0) > 0 ? entry.revents : short{0};
}

// While connecting, an error only ends the current attempt: the next address is started, and the
// answer is true only when none is left. On an established connection it is final.
bool StreamSocket::HasError() {
  if (handle_ < 0) return true;
  if (!(Poll(0) & (POLLERR | POLLNVAL))) return false;
  int code = 0;
  socklen_t size = sizeof code;
  getsockopt(handle_, SOL_SOCKET, SO_ERROR, &code, &size);
  error_ = std::strerror(code);
  return !connecting_ || ConnectToNext().status == Status::Failed;
}

// A refused attempt can look writable too, hence the check for errors and hang-ups. The first
// success marks the connection as made, after which HasError tries no other address.
bool StreamSocket::IsWritable() {
  const short state = Poll(POLLOUT);
  if (!(state & POLLOUT) || state & (POLLERR | POLLHUP)) return false;
  connecting_ = false;
  return true;
}

// Errors and hang-ups count as readable, so that the caller goes on to Receive and learns of them
// there.
bool StreamSocket::IsReadable() { return Poll(POLLIN) & (POLLIN | POLLERR | POLLHUP); }

// May take fewer bytes than given; the result tells how many. MSG_NOSIGNAL turns a broken
// connection into an error instead of a signal that would end the program.
StreamSocket::Result StreamSocket::Send(BytesView bytes) {
  return Outcome(send(handle_, bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT));
}

// Done with a count of 0, for a buffer that isn't empty, means the peer has finished sending.
StreamSocket::Result StreamSocket::Receive(std::span<std::uint8_t> into) {
  return Outcome(recv(handle_, into.data(), into.size(), MSG_DONTWAIT));
}

// Can be called repeatedly. It leaves the address list and position alone, since ConnectToNext
// calls it between attempts.
void StreamSocket::Close() {
  if (handle_ >= 0) close(handle_);
  handle_ = -1;
  connecting_ = false;
}

}  // namespace engine
