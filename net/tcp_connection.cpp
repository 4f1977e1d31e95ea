/*
 * Passes the steps of an asynchronous client on to the base class: addresses found, connected,
 * bytes read, packet written. Reading is a chain in which each OnRead asks for the next read, so
 * one is under way at a time. Errors close the connection with a text that names the failed step.
 */
#include "net/tcp_connection.h"

using engine::BytesView;

// The client drops what belongs to an earlier attempt. Each of its callbacks keeps the connection
// alive, since those that are told may let go of it.

void TcpConnection::OnAddressesFound(const std::vector<engine::NetAddress>& addresses,
                                     const std::string& error) {
  if (!error.empty()) return Close("Get host address error: " + error);
  client_.Connect(addresses, port, [this](const std::string& failure) { OnConnected(failure); });
}

void TcpConnection::OnConnected(const std::string& error) {
  const Ref<TcpConnection> self(this);
  if (!error.empty()) return Close("Connect error: " + error);
  // The read is asked for first, since whoever hears of the connection may close it at once.
  Read();
  SetConnected();
}

void TcpConnection::Read() {
  client_.Read([this](BytesView bytes, const std::string& error) { OnRead(bytes, error); });
}

void TcpConnection::OnRead(BytesView bytes, const std::string& error) {
  const Ref<TcpConnection> self(this);
  if (!error.empty()) return Close("Read error: " + error);
  if (bytes.empty()) return Close("Connection is closed by server.");
  Received(bytes);
  // Handling the bytes may have closed the client, and then the chain of reads ends here.
  if (client_.IsOpen()) Read();
}

bool TcpConnection::Send(BytesView packet) {
  // Comes before the check, so packets that are then refused are announced as well.
  Sending(packet);
  if (!IsConnected()) return false;
  try {
    client_.Write(packet, [this](const std::string& error) { OnWritten(error); });
  } catch (const std::exception& error) {
    Close(std::string("Send BeginWrite error: ") + error.what());
    return false;
  }
  return true;
}

void TcpConnection::OnWritten(const std::string& error) {
  const Ref<TcpConnection> self(this);
  error.empty() ? Sent() : Close("Send error: " + error);
}
