// Tries the network against the server on this machine (tools/game-server), and writes what happens
// into the log. The setting `exercise` names what is tried:
//
//   NetSystem   logs in through the application's own connection
//   Connection  a connection by itself, without messages
//   Channel     a channel of its own
#include "engine/core/register.h"
#include "framework/core/hears.h"
#include "framework/core/reflection.h"
#include "game/online/net_api.h"
#include "net/net_system.h"
#include "net/tcp_connection.h"

namespace {

void Print(const std::string& line) { Log::Info(line); }

class TestNetSystem : public BaseScript {
 public:
  std::string remoteHost = "127.0.0.1";
  int remotePort = 9191;
  std::string exercise = "NetSystem";

  void Active() override { StartTask(Run()); }

  void NetSystem() {
    ::NetSystem& net = *App::Net();
    net.SetAddr(remotePort, remoteHost);
    net.OnEvent("1", Hears(this, &TestNetSystem::OnFirstMessage));
    net.OnEvent(::NetSystem::EVENT_CONNECTED, Hears(this, &TestNetSystem::Login));
    net.Connect();
  }

  void Connection() {
    connection_ = Make<TcpConnection>();
    connection_->Closed.Add([](const std::string& reason) { Print("on close:" + reason); });
    connection_->Received.Add(
        [](engine::BytesView bytes) { Print("on data:" + std::string(engine::AsText(bytes))); });
    connection_->Connect(remoteHost, remotePort);
  }

  void Channel() {
    channel_ = App::Net()->CreateRequest(remoteHost, remotePort, "json",
                                         VoidCallback([] { Print("on connect"); }));
    channel_->AddClosedHandler([](const std::string& reason) { Print("on close:" + reason); });
    channel_->AddMessageHandler(Hears(this, &TestNetSystem::OnMessage));
    channel_->Connect();
  }

 private:
  Task<> Run() {
    Task<> start = App::WaitStart();
    co_await start;
    ReflectionUtil::GetMemberValue(this, exercise);  // calls it
  }

  void OnFirstMessage(const std::string& value) { Print("handle msg 1:" + value); }
  void OnMessage(const std::string& name, const std::string& value) {
    Print("on msg:" + name + ", " + value);
  }

  void Login() { NetApi::Login("123"); }  // of an account that is there for tests

  Ref<TcpConnection> connection_;
  Ref<NetRequest> channel_;
};

const auto type =
    engine::Register<TestNetSystem, BaseScript>("TestNetSystem")
        .Fields<&TestNetSystem::remoteHost, &TestNetSystem::remotePort, &TestNetSystem::exercise>()
        .Methods<&TestNetSystem::NetSystem, &TestNetSystem::Connection, &TestNetSystem::Channel>();

}  // namespace
