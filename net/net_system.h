// The game's connection to its server. `App::Net()` is the way to it.
//
//   App::Net()->Send(message);  // connects when there is no connection
//
// Nothing is opened at the start: the game plays without a server. A lost connection is tried again
// a few times, at growing distances. Messages without a class of their own come as this system's
// event of their name and as the global "msg".
#pragma once

#include <string>
#include <string_view>

#include "framework/core/app.h"
#include "net/net_request.h"

class NetSystem : public SystemBase {
 public:
  static constexpr std::string_view EVENT_CONNECTING = "connecting";  // of its own
  static constexpr std::string_view EVENT_CONNECTED = "connected";
  static constexpr std::string_view EVENT_CLOSED = "closed";  // with the reason
  static constexpr std::string_view EVENT_MSG = "msg";        // global: name and value

  // ---- settings; what is left empty stands in the program's settings ----
  std::string host;
  int port = 0;
  int maxReconnectTimes = 3;
  float reconnectDelay = 1;  // seconds; five of them before the first attempt, ten before the next
  std::string package = "json";
  std::string connector = "tcp";
  std::string encodeAlg = "aes-256-cbc";  // of messages
  std::string encodePwd;

  Ref<NetRequest> tcp;  // the main channel

  void Init() override;
  Task<> Prepare() override;

  const std::string& Host() const { return host; }
  void SetHost(const std::string& host);
  int Port() const { return port; }
  void SetPort(int port);
  void SetAddr(int port, const std::string& host);  // an empty host changes nothing

  void Connect() { tcp->Connect(); }
  void Connect(const std::string& host, int port);
  void Close() { tcp->Close(); }  // it connects again by and by

  void Send(engine::BytesView packet) { tcp->Send(packet); }
  void Send(const Value& message) { tcp->Send(message); }
  const std::deque<engine::Bytes>& SendQueue() const { return tcp->pendingQueue; }

  std::shared_ptr<CipherBase> Crypt() const { return tcp->Cipher(); }
  void SetCrypt(std::shared_ptr<CipherBase> cipher) { tcp->SetCipher(std::move(cipher)); }

  // The class that messages of a name become.
  template <class T>
  void AddNetPackage(std::string_view name) {
    tcp->packing->Register(name, *engine::TypeInfo::Of<T>());
  }

  // A channel of its own, for the caller to keep.
  Ref<NetRequest> CreateRequest(const std::string& host, int port, std::string_view packageName,
                                const VoidCallback& handler = {});

  void Reconnect();  // called when it is time for another attempt
  int ReconnectCount() const { return reconnectCount_; }  // of attempts since the last connection

 private:
  void ReadSettings();
  void FillHooks();
  void RegisterMessages();
  void OnConnected();
  void OnClosed(const std::string& reason);
  void OnMessage(const Args& args);

  int reconnectCount_ = 0;
};
