/*
 * Sets up the game's own channel, tcp, and looks after it: Init creates it from fields and
 * settings, and Prepare attaches the handlers and registers the reply classes with its packing.
 * After that its news arrives in OnConnected, OnClosed and OnMessage, which pass it on as events.
 * OnClosed and Reconnect share reconnectCount_, which sets both the delay and the end of the
 * attempts. Init has to run before Prepare and before a change of host or port, since these use
 * tcp.
 */
#include "net/net_system.h"

#include <map>
#include <stdexcept>

#include "engine/core/convert.h"
#include "engine/core/register.h"
#include "framework/core/app_util.h"
#include "framework/core/reflection.h"
#include "framework/data/settings.h"
#include "framework/storage/crypto_util.h"
#include "framework/storage/data_system.h"
#include "net/net_message.h"

using engine::TypeInfo;

namespace {

const auto type = engine::Register<NetSystem, SystemBase>("NetSystem")
                      .Fields<&NetSystem::host, &NetSystem::port, &NetSystem::maxReconnectTimes,
                              &NetSystem::reconnectDelay, &NetSystem::package,
                              &NetSystem::connector, &NetSystem::encodeAlg, &NetSystem::encodePwd>()
                      .Methods<&NetSystem::Reconnect>();

}  // namespace

NetSystem* App::Net() { return System<NetSystem>(); }

void NetMessage::Send() {
  if (NetSystem* net = App::Net()) net->Send(Pack());
}

// ---- the start ----

void NetSystem::Init() {
  SystemBase::Init();
  ReadSettings();
  tcp = Make<NetRequest>(package, connector);
  tcp->Host = host;
  tcp->Port = port;
  const std::shared_ptr<CipherBase> cipher = CryptoUtil::CreateCipher(encodeAlg, encodePwd);
  if (!cipher || !cipher->IsKeyed() || encodePwd.empty()) {
    Log::Error("messages to the server are not enciphered: \"" + encodeAlg + "\" has no key");
  }
  tcp->SetCipher(cipher);
  FillHooks();
}

void NetSystem::ReadSettings() {
  // Fields that were set beforehand win; an empty text or port 0 counts as not set.
  if (host.empty()) host = Settings::Text("net.host");
  if (port == 0) port = engine::ToInt(Settings::Text("net.port"));
  if (encodePwd.empty()) encodePwd = Settings::Text("net.encodePwd");
}

void NetSystem::FillHooks() {
  auto& server = DataSystem::hooks.server;
  // The hooks read the values when asked, so a later SetHost or SetPort shows in them.
  server.isConnected = {this, [this] { return tcp->IsConnected(); }};
  server.host = {this, [this] { return host; }};
  server.port = {this, [this] { return port; }};
}

Task<> NetSystem::Prepare() {
  tcp->AddConnectedHandler({this, &NetSystem::OnConnected});
  tcp->AddClosedHandler({this, &NetSystem::OnClosed});
  tcp->AddMessageHandler({this, &NetSystem::OnMessage});
  // Throws when a reply class has no request, and then SetPrepared is not reached.
  RegisterMessages();
  SetPrepared();
  co_return;
}

// A reply carries the id of the request that it answers: CMailRead and SMailRead share one.
void NetSystem::RegisterMessages() {
  if (!tcp->packing) return Log::Error("there is no packing named \"" + package + "\"");
  const TypeInfo& anyReply = *TypeInfo::Of<PJsonRet>();
  std::map<std::string, const TypeInfo*, std::less<>> requests;  // by the names of their replies
  std::vector<const TypeInfo*> replies;
  // Requests and replies are sorted out first and paired afterwards, so the order of the classes
  // doesn't matter.
  for (const TypeInfo* type : TypeInfo::Derived(*TypeInfo::Of<PJson>())) {
    if (type == &anyReply) continue;
    if (type->Is(anyReply)) {
      replies.push_back(type);
    } else {
      // The first letter is replaced: CMailRead is stored as SMailRead, the name its reply is
      // looked up by.
      requests["S" + std::string(type->Name().substr(1))] = type;
    }
  }
  for (const TypeInfo* reply : replies) {
    const auto request = requests.find(reply->Name());
    const std::string id =
        request == requests.end()
            ? ""
            : engine::ToText(ReflectionUtil::GetFieldValue(*request->second, "sid", nullptr));
    // Empty for a reply without a request and for a request without a `sid` alike.
    if (id.empty()) throw std::logic_error(std::string(reply->Name()) + " answers no request");
    tcp->packing->Register(id, *reply);
  }
}

// ---- the address ----

void NetSystem::SetHost(const std::string& newHost) {
  if (host == newHost) return;
  host = newHost;
  // An open connection stays as it is; the new host counts from the next Connect.
  tcp->Host = host;
}

void NetSystem::SetPort(int newPort) {
  if (port == newPort) return;
  port = newPort;
  tcp->Port = port;
}

void NetSystem::SetAddr(int newPort, const std::string& newHost) {
  SetPort(newPort);
  if (!newHost.empty()) SetHost(newHost);
}

void NetSystem::Connect(const std::string& newHost, int newPort) {
  SetHost(newHost);
  SetPort(newPort);
  Connect();
}

Ref<NetRequest> NetSystem::CreateRequest(const std::string& toHost, int toPort,
                                         std::string_view packageName,
                                         const VoidCallback& handler) {
  // Not connected yet: the caller calls Connect, or the first Send does.
  const Ref<NetRequest> request = Make<NetRequest>(packageName, "tcp");
  request->Host = toHost;
  request->Port = toPort;
  if (handler) request->AddConnectedHandler(handler);
  return request;
}

// ---- the main channel's news ----

void NetSystem::OnConnected() {
  Log::Info("net connected.");
  // The next loss starts again with the shortest delay.
  reconnectCount_ = 0;
  CancelCalls("Reconnect");
  EmitEvent(EVENT_CONNECTED);
}

void NetSystem::OnClosed(const std::string& reason) {
  Log::Info("net closed: " + reason);
  CancelCalls("Reconnect");
  // The delay grows with each attempt: counts 0, 1 and 2 give 5, 10 and 15 times reconnectDelay.
  CallLater("Reconnect", reconnectDelay * static_cast<float>(5 * reconnectCount_ + 5), true);
  EmitEvent(EVENT_CLOSED, {reason});
}

void NetSystem::Reconnect() {
  // Counted first: with a maximum of 3, attempts 1 to 3 connect, and the fourth call just logs.
  if (++reconnectCount_ > maxReconnectTimes) {
    return Log::Info("reconnect max times, still failed, try later.");
  }
  Log::Info("reconnect " + std::to_string(reconnectCount_) + "..");
  tcp->connection->Connect(host, port);  // unasked, so without the waiting window
}

void NetSystem::OnMessage(const Args& args) {
  if (args.empty() || !args[0].IsText()) throw std::invalid_argument("a message without a name");
  const std::string name(args[0].AsText());
  const Value value = args.size() > 1 ? args[1] : Value();
  // The names of our own events are not for the server to use.
  const bool isReserved =
      name == EVENT_CONNECTING || name == EVENT_CONNECTED || name == EVENT_CLOSED;
  // A reserved name still goes out under EVENT_MSG, where it is an argument and can't pass for our
  // own event.
  if (!isReserved) EmitEvent(name, {value});
  AppUtil::EmitEvent(EVENT_MSG, {name, value});
}
