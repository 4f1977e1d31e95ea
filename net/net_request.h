// A channel to a server: a connection, and the packing that gives its bytes a meaning. Packets that
// find no connection wait and open one; those that a lost connection had not written go out again
// over the next.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <string_view>

#include "net/net_connection.h"
#include "net/net_packing.h"

class NetRequest : public Object {
 public:
  static constexpr std::string_view EVENT_SEND = "send";     // global: a packet goes out
  static constexpr std::string_view EVENT_SENT = "send.ok";  // global, of the game's own channel

  // An unknown packing leaves the channel without one: what arrives is dropped.
  NetRequest(std::string_view packageName, std::string_view connectorKind);

  std::string Host;
  int Port = 0;

  void Connect();
  void Close();
  bool IsConnected() const { return connection->IsConnected(); }

  void Send(engine::BytesView packet);  // an empty one is ignored
  void Send(const Value& message);

  void SetPacking(NetPacking* packing);
  std::shared_ptr<CipherBase> Cipher() const;
  void SetCipher(std::shared_ptr<CipherBase> cipher);  // for all channels of the packing

  void AddConnectedHandler(const VoidCallback& handler) { connected_.Add(handler); }
  void AddClosedHandler(const engine::Delegate<void(const std::string& reason)>& handler) {
    closed_.Add(handler);
  }
  void AddMessageHandler(const EventCallback& handler);

  const Ref<NetConnection> connection;
  NetPacking* packing = nullptr;
  std::deque<engine::Bytes> pendingQueue;  // not known to be written, the oldest first

 private:
  void OnConnected();
  void OnClosed(const std::string& reason);
  void OnReceived(engine::BytesView bytes);
  void OnSending(engine::BytesView packet);
  void OnSent();
  void OnFrame(const Args&);
  bool IsMain() const;
  bool IsHeartbeat(engine::BytesView packet) const;

  NetInbox inbox_;
  CallbackList<> connected_;
  CallbackList<const std::string&> closed_;
};
