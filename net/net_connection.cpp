/*
 * Runs the states of a connection, from Closed through Connecting to Connected and back, while
 * derived classes open and close the actual link. Connect looks up the host, and Step ends
 * attempts that take too long and sends the heartbeat.
 */
#include "net/net_connection.h"

#include "engine/core/time.h"
#include "net/socket_connection.h"
#include "net/tcp_connection.h"

bool NetConnection::Connect() {
  if (state_ != ConnectionState::Closed) return true;
  state_ = ConnectionState::Connecting;
  attempt_ = std::make_shared<Attempt>(Attempt{*this, engine::Time::RealNow()});
  try {
    engine::FindAddresses(
        host, [at = std::weak_ptr(attempt_)](const auto& addresses, const std::string& error) {
          // Close drops the attempt, so an answer that comes later finds nothing and is ignored.
          const std::shared_ptr<Attempt> attempt = at.lock();
          if (!attempt) return;
          const Ref<NetConnection> self(&attempt->connection);
          self->OnAddressesFound(addresses, error);
        });
  } catch (const std::exception& error) {
    Close(std::string("Connect error: ") + error.what());
    return false;
  }
  return true;
}

bool NetConnection::Connect(const std::string& newHost, int newPort) {
  host = newHost;
  port = newPort;
  return Connect();
}

void NetConnection::SetConnected() {
  state_ = ConnectionState::Connected;
  Connected();
}

void NetConnection::Close(const std::string& reason) {
  if (state_ == ConnectionState::Closed) return;
  CloseLink();
  attempt_ = nullptr;
  // Set before the callbacks run, so one of them may call Connect again at once.
  state_ = ConnectionState::Closed;
  Closed(reason);
}

void NetConnection::Step() {
  constexpr double kPatience = 6;  // seconds: somebody waits
  const double now = engine::Time::RealNow();
  if (state_ == ConnectionState::Connecting && now - attempt_->begun > kPatience) {
    return Close("Connect error: nobody answers");
  }
  // Seconds become milliseconds here: 20.5 seconds give 20500, which exceeds an interval of 20000.
  if (!IsConnected() || heartbeat.empty() || (now - lastTime_) * 1000 <= heartbeatInterval) return;
  Send(heartbeat);
  lastTime_ = now;
}

Ref<NetConnection> ConnectionFactory::Create(std::string_view kind) {
  if (kind == "socket") return Make<SocketConnection>();
  if (kind == "tcp") return Make<TcpConnection>();
  return nullptr;
}
