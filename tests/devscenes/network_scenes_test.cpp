/*
 * Builds two of the developers' scenes from one-line templates and judges them by what they log or
 * send. The network scene talks to a server inside the test, which gives the same reply to
 * whatever it receives.
 */
#include "engine/scene/template.h"
#include "game/online/net_api.h"
#include "tests/net/net_test.h"

namespace {

// Opens one of the scenes that the developers start by hand.
void Open(const std::string& xml) { engine::Template::Read(xml, "scene")->Make(); }

TEST_F(NetTest, TheCipherSceneGetsItsBytesBack) {
  Launch(1);
  Open("<Object name=\"scene\" script=\"RC4Test\"/>");
  engine::MainLoop::RunFrames(2);
  EXPECT_EQ(std::ranges::count(log, "10 20 30 40 50 60 70 80 90 "), 2);
}

TEST_F(NetTest, TheNetworkSceneLogsInAsSoonAsItIsConnected) {
  GameServer server({.passPhrase = PassPhrase},
                    [](const std::string&) -> std::vector<GameServer::Reply> {
                      return {{.message = R"({"_id":"1","x":2})"}};
                    });
  Launch(1);
  // The port is known only once the server exists, so the template is put together here.
  Open("<Object name=\"scene\" script=\"TestNetSystem\" remotePort=\"" +
       std::to_string(server.Port()) + "\"/>");
  EXPECT_TRUE(Until([&] { return HasLogged(R"(handle msg 1:{"_id":"1","x":2})"); }));
  // Stops the test if the count is wrong, as front() needs a message to be there.
  ASSERT_EQ(Messages(server).size(), 1u);
  const std::string login = Messages(server).front();
  EXPECT_NE(login.find(R"("_id":"101")"), login.npos) << login;
  EXPECT_NE(login.find(R"("pwd":"123")"), login.npos) << login;
  EXPECT_TRUE(NetApi::askedAccount);  // else the answer would count for nothing
}

}  // namespace
