// Carries bytes between the game and one server. Whatever goes wrong ends in a close with a reason,
// and never in an exception; the next attempt starts afresh on the same object.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/bytes.h"
#include "engine/platform/sockets.h"
#include "net/callback_list.h"

enum class ConnectionState { Closed, Connecting, Connected };

class NetConnection : public Object {
 public:
  static inline int heartbeatInterval = 20000;  // milliseconds

  std::string host = "localhost";
  int port = 9191;
  engine::Bytes heartbeat;  // sent now and then while there is a connection; empty for none

  CallbackList<> Connected;
  CallbackList<const std::string&> Closed;  // with the reason, empty when it was wanted
  CallbackList<engine::BytesView> Received;
  CallbackList<engine::BytesView> Sending;  // a packet goes out, or waits for the next connection
  CallbackList<> Sent;                      // the oldest of those has been written

  ConnectionState State() const { return state_; }
  bool IsConnected() const { return state_ == ConnectionState::Connected; }

  // Does nothing more while an attempt is under way. False when none can be started.
  bool Connect();
  bool Connect(const std::string& host, int port);
  void Close(const std::string& reason);

  // False when the packet will not go out.
  virtual bool Send(engine::BytesView packet) = 0;

  // The connection's part of a frame.
  virtual void Step();

 protected:
  virtual void OnAddressesFound(const std::vector<engine::NetAddress>& addresses,
                                const std::string& error) = 0;
  virtual void CloseLink() = 0;
  void SetConnected();

  double lastTime_ = -1e9;  // when the heartbeat's interval began, in seconds of Time::RealNow

 private:
  // What a look-up finds counts as long as its attempt lives.
  struct Attempt {
    NetConnection& connection;
    double begun;  // in seconds of Time::RealNow
  };

  ConnectionState state_ = ConnectionState::Closed;
  std::shared_ptr<Attempt> attempt_;
};

class ConnectionFactory {
 public:
  // "tcp" or "socket"; null for any other kind.
  static Ref<NetConnection> Create(std::string_view kind);
};
