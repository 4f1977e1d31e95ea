/*
 * Ties a connection to a packing and keeps the packets that are not known to be written. Without a
 * connection Send queues a packet and connects; otherwise the packet enters pendingQueue through
 * OnSending and leaves it through OnSent, and OnConnected sends again what is left. Received bytes
 * go to the packing together with the channel's own inbox. The "update" event steps the
 * connection.
 */
#include "net/net_request.h"

#include <algorithm>

#include "framework/core/app_util.h"
#include "net/net_system.h"

using engine::Bytes;
using engine::BytesView;

namespace {

Ref<NetConnection> MakeConnection(std::string_view kind) {
  if (Ref<NetConnection> connection = ConnectionFactory::Create(kind)) return connection;
  Log::Error("there is no connection of the kind \"" + std::string(kind) + "\"; tcp is used");
  return ConnectionFactory::Create("tcp");
}

}  // namespace

NetRequest::NetRequest(std::string_view packageName, std::string_view connectorKind)
    : connection(MakeConnection(connectorKind)) {
  connection->Connected.Add({this, &NetRequest::OnConnected});
  connection->Closed.Add({this, &NetRequest::OnClosed});
  connection->Received.Add({this, &NetRequest::OnReceived});
  connection->Sending.Add({this, &NetRequest::OnSending});
  connection->Sent.Add({this, &NetRequest::OnSent});
  SetPacking(NetPackingFactory::Create(packageName));
  AppUtil::OnEvent("update", {this, &NetRequest::OnFrame});
}

void NetRequest::SetPacking(NetPacking* newPacking) {
  packing = newPacking;
  // IsHeartbeat compares bytes, so the connection needs the new heartbeat whenever packing or
  // cipher changes.
  if (packing) connection->heartbeat = packing->Heartbeat();
}

std::shared_ptr<CipherBase> NetRequest::Cipher() const {
  return packing ? packing->Cipher() : nullptr;
}

void NetRequest::SetCipher(std::shared_ptr<CipherBase> cipher) {
  if (!packing) return;
  packing->SetCipher(std::move(cipher));
  connection->heartbeat = packing->Heartbeat();
}

void NetRequest::AddMessageHandler(const EventCallback& handler) {
  if (packing) packing->AddHandler(handler);
}

// ---- connecting ----

void NetRequest::Connect() {
  if (IsMain()) App::Net()->EmitEvent(NetSystem::EVENT_CONNECTING);
  connection->Connect(Host, Port);
}

// The player waits for the game's own channel only.
bool NetRequest::IsMain() const {
  return !App::Stopped() && App::Net() && App::Net()->tcp.get() == this;
}

void NetRequest::Close() { connection->Close(""); }

void NetRequest::OnConnected() {
  // Each packet enters the new queue when it goes out. When the connection ends in the middle, the
  // others wait for the next one.
  for (Bytes& packet : std::exchange(pendingQueue, {})) {
    // With A, B and C queued and the connection lost after A, the queue holds A, B and C again, in
    // that order.
    if (IsConnected()) {
      connection->Send(packet);
    } else {
      pendingQueue.push_back(std::move(packet));
    }
  }
  // Called last, so what these handlers send goes behind the older packets.
  connected_();
}

void NetRequest::OnClosed(const std::string& reason) {
  // The rest of a message that broke off won't come over the next connection, whose first bytes
  // would be taken for it.
  inbox_ = {};
  closed_(reason);
}

// ---- sending ----

void NetRequest::Send(BytesView packet) {
  if (packet.empty()) return;
  if (!IsConnected()) {
    pendingQueue.emplace_back(packet.begin(), packet.end());
    Connect();
  } else if (!connection->Send(packet)) {
    Connect();
  }
}

void NetRequest::Send(const Value& message) {
  if (packing) Send(packing->Pack(message));
}

bool NetRequest::IsHeartbeat(BytesView packet) const {
  return std::ranges::equal(packet, connection->heartbeat);
}

void NetRequest::OnSending(BytesView packet) {
  // Heartbeats are queued too, because OnSent takes one packet off for each that was written;
  // leaving them out would remove the wrong one.
  pendingQueue.emplace_back(packet.begin(), packet.end());
  if (!IsHeartbeat(packet)) AppUtil::EmitEvent(EVENT_SEND);
}

void NetRequest::OnSent() {
  if (pendingQueue.empty()) return;
  const Bytes packet = std::move(pendingQueue.front());
  pendingQueue.pop_front();
  if (IsMain() && !IsHeartbeat(packet)) AppUtil::EmitEvent(EVENT_SENT);
}

// ---- receiving ----

void NetRequest::OnReceived(BytesView bytes) {
  if (!packing) return Log::Warning("NetRequest OnData NetPacking invalid.");
  try {
    packing->Unpack(inbox_, bytes);
  } catch (const BrokenStream& fault) {
    // Later bytes can't be told apart into messages, so the connection ends with the reason.
    connection->Close(std::string("Receive error: ") + fault.what());
  }
}

void NetRequest::OnFrame(const Args&) { connection->Step(); }
