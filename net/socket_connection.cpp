/*
 * Runs a non-blocking socket from a step that the game takes once a frame. The found addresses
 * start an attempt that succeeds or fails at once or stays pending; a pending one is polled by
 * Step until the socket turns writable, reports an error or runs out of time. Once connected, each
 * step first reads what has arrived and then lets the base class do its part.
 */
#include "net/socket_connection.h"

#include "engine/core/time.h"

using engine::BytesView;
using engine::StreamSocket;
using engine::Time;
using Status = engine::StreamSocket::Status;

namespace {

constexpr double kConnectTimeout = 10;  // seconds

}  // namespace

void SocketConnection::OnAddressesFound(const std::vector<engine::NetAddress>& addresses,
                                        const std::string& error) {
  Log::Info("connecting " + host + ":" + std::to_string(port));
  if (!error.empty()) return Close("Connect error: DnsGetHostAddresses " + error);
  if (addresses.empty()) return Close("Connect error: dns get host failed");
  const StreamSocket::Result result = socket_.Connect(addresses, port);
  if (result.status == Status::Failed) return Close("Connect error: " + result.error);
  if (result.status == Status::Done) return Begin();
  // Still pending: StepConnecting counts its ten seconds from here, so a new attempt must set the
  // time anew.
  lastTime_ = Time::RealNow();
}

void SocketConnection::Begin() {
  lastTime_ = Time::RealNow();
  SetConnected();
}

void SocketConnection::Step() {
  if (!socket_.IsOpen()) return;
  if (!IsConnected()) return StepConnecting();
  if (socket_.IsReadable()) Receive();
  NetConnection::Step();
}

void SocketConnection::StepConnecting() {
  if (socket_.HasError()) return Close("Update: connect failed with error.");
  if (socket_.IsWritable()) return Begin();
  if (Time::RealNow() - lastTime_ >= kConnectTimeout) Close("Update: connect timeout.");
}

void SocketConnection::Receive() {
  const StreamSocket::Result result = socket_.Receive(received_);
  if (result.status == Status::WouldBlock) return;
  if (result.status == Status::Failed) return Close("Update Receive error: " + result.error);
  // A readable stream that yields no bytes has been ended by the other side.
  if (result.bytes == 0) return Close("Update: connection is closed by server.");
  Received(BytesView(received_).first(result.bytes));
}

bool SocketConnection::Send(BytesView packet) {
  if (!IsConnected()) return false;
  const StreamSocket::Result result = socket_.Send(packet);
  // A packet goes out whole or the connection ends. After half a packet, the reader would take the
  // start of the next one for the rest of this one.
  if (result.status == Status::WouldBlock) {
    Close("Send error: socket send buffer is full.");
  } else if (result.status == Status::Failed) {
    Close("Send error: " + result.error);
  } else if (result.bytes < packet.size()) {
    Close("Send error: socket send buffer has not enough space.");
  } else {
    lastTime_ = Time::RealNow();
    return true;
  }
  return false;
}
