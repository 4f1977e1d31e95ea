// The other kind of connection: looked after once a frame, without waiting for anything. It doesn't
// tell of what it sends.
#pragma once

#include "net/net_connection.h"

class SocketConnection : public NetConnection {
 public:
  bool Send(engine::BytesView packet) override;
  void Step() override;

 protected:
  void OnAddressesFound(const std::vector<engine::NetAddress>& addresses,
                        const std::string& error) override;
  void CloseLink() override { socket_.Close(); }

 private:
  void Begin();  // the connection is there
  void StepConnecting();
  void Receive();

  engine::StreamSocket socket_;
  engine::Bytes received_ = engine::Bytes(512 * 1024);
};
