// Connections to a server: the look-up of its name and two kinds of TCP connection.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/core/bytes.h"

namespace engine {

// An address as text: "127.0.0.1", "::1".
using NetAddress = std::string;

// Looks up all addresses of a name, on another thread; the answer comes through the main queue.
// The error is empty on success, and there is at least one address then.
using AddressesFound =
    std::function<void(const std::vector<NetAddress>& addresses, const std::string& error)>;
void FindAddresses(const std::string& host, AddressesFound found);

// A TCP connection whose results come through the main queue. Main thread only. A result that
// belongs to an earlier connection attempt, or to a client that is gone, is dropped.
class TcpClient {
 public:
  using Finished = std::function<void(const std::string& error)>;  // empty: it went well
  using Received = std::function<void(BytesView bytes, const std::string& error)>;

  TcpClient();
  ~TcpClient();
  TcpClient(const TcpClient&) = delete;
  TcpClient& operator=(const TcpClient&) = delete;

  // Tries one address after the other. Closes a connection that is open or under way.
  void Connect(const std::vector<NetAddress>& addresses, int port, Finished finished);

  // Waits for bytes and hands over at most 64 KiB; none, without an error, when the peer has
  // closed. One read at a time; a second one throws.
  void Read(Received received);

  // Several writes may be under way: they go out in order, and each is confirmed.
  void Write(BytesView bytes, Finished finished);

  void Close();
  bool IsOpen() const;  // connected and not closed on this side

 private:
  struct Link;
  std::shared_ptr<Link> link_;
};

// A TCP connection that the frame polls. No call ever waits.
class StreamSocket {
 public:
  enum class Status { Done, WouldBlock, InProgress, Failed };
  struct Result {
    Status status = Status::Done;
    std::size_t bytes = 0;  // taken or received; 0 received bytes: the peer has closed
    std::string error;      // only of Failed
  };

  StreamSocket() = default;
  ~StreamSocket() { Close(); }
  StreamSocket(const StreamSocket&) = delete;
  StreamSocket& operator=(const StreamSocket&) = delete;

  // Starts to connect to the first address; the polls move on to the next when one fails.
  Result Connect(std::vector<NetAddress> addresses, int port);

  bool HasError();  // while connecting: no address is left to try
  bool IsWritable();
  bool IsReadable();  // bytes, an end or an error wait to be received
  const std::string& ErrorText() const { return error_; }

  // One attempt each; it may take fewer bytes than given.
  Result Send(BytesView bytes);
  Result Receive(std::span<std::uint8_t> into);

  void Close();
  bool IsOpen() const { return handle_ >= 0; }

 private:
  Result ConnectToNext();
  short Poll(short events) const;

  int handle_ = -1;
  std::vector<NetAddress> addresses_;
  std::size_t next_ = 0;  // the address to try next
  int port_ = 0;
  bool connecting_ = false;
  std::string error_;
};

}  // namespace engine
