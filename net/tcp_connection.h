// The usual kind of connection: reads and writes go on beside the game, and each written packet is
// confirmed.
#pragma once

#include "net/net_connection.h"

class TcpConnection : public NetConnection {
 public:
  bool Send(engine::BytesView packet) override;

 protected:
  void OnAddressesFound(const std::vector<engine::NetAddress>& addresses,
                        const std::string& error) override;
  void CloseLink() override { client_.Close(); }

 private:
  void OnConnected(const std::string& error);
  void Read();
  void OnRead(engine::BytesView bytes, const std::string& error);
  void OnWritten(const std::string& error);

  engine::TcpClient client_;
};
