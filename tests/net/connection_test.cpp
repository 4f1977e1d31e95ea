/*
 * Runs the same tests over both kinds of connection, tcp and socket, mostly against a game server
 * on this machine. Line notes what the connection reports in story and joins the incoming bytes in
 * received, so a test can compare the whole course of events. The connection is driven by Step.
 * Until calls it with the clock standing still while real network work goes on; Pass moves the
 * clock in one jump, to try heartbeats and time limits.
 */
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "net/net_connection.h"
#include "tests/net/net_test.h"

namespace {

using engine::Story;

// A connection by itself, looked after as a channel would.
class Line {
 public:
  explicit Line(const std::string& kind) : kind(kind), connection(ConnectionFactory::Create(kind)) {
    connection->Connected.Add([this] { story.push_back("connected"); });
    connection->Closed.Add([this](const std::string& reason) { story.push_back(reason); });
    // Bytes may arrive in any number of pieces, so they are joined and leave no entry in story.
    connection->Received.Add(
        [this](engine::BytesView bytes) { received += engine::AsText(bytes); });
    connection->Sending.Add([this](engine::BytesView) { story.push_back("sending"); });
    connection->Sent.Add([this] { story.push_back("sent"); });
  }

  bool Until(const std::function<bool()>& condition) {
    return Eventually([&] {
      engine::Time::BeginFrame(0);
      connection->Step();
      return condition();
    });
  }
  bool Has(const std::string& what) { return std::ranges::count(story, what) > 0; }
  void Pass(float seconds) {
    engine::Time::BeginFrame(seconds);
    connection->Step();
  }

  std::string kind;
  Ref<NetConnection> connection;
  Story story;
  std::string received;
};

class ConnectionTest : public testing::TestWithParam<const char*> {
 protected:
  Line line{GetParam()};
  // Must stay below line, whose kind it reads: members are initialised in the order of their
  // declaration.
  const bool isTcp = line.kind == "tcp";
};
INSTANTIATE_TEST_SUITE_P(Kinds, ConnectionTest, testing::Values("tcp", "socket"),
                         [](const auto& info) { return std::string(info.param); });

TEST_P(ConnectionTest, CarriesBytesBothWaysAndTellsOfTheEnd) {
  GameServer server({.framing = GameServer::Framing::Text});
  EXPECT_TRUE(line.connection->Connect("127.0.0.1", server.Port()));
  EXPECT_TRUE(line.connection->Connect()) << "a second call changes nothing";
  ASSERT_TRUE(
      line.Until([&] { return line.connection->IsConnected() && server.Connections() == 1; }));
  EXPECT_TRUE(line.connection->Send(engine::AsBytes("hello\r\n\r\n")));
  server.Push({.raw = std::string(5000, 'x')});
  // Both directions are awaited before the server hangs up, so no bytes are still under way when
  // the connection ends.
  ASSERT_TRUE(line.Until([&] { return line.received.size() == 5000; }));
  ASSERT_TRUE(line.Until([&] { return server.Messages() == Story{"hello"}; }));

  server.Disconnect();
  ASSERT_TRUE(line.Until([&] { return !line.connection->IsConnected(); }));
  // The socket kind reports neither sending nor sent, and the two kinds word the end differently.
  EXPECT_EQ(line.story,
            isTcp ? (Story{"connected", "sending", "sent", "Connection is closed by server."})
                  : (Story{"connected", "Update: connection is closed by server."}));
  EXPECT_FALSE(line.connection->Send(engine::AsBytes("late")));
}

TEST_P(ConnectionTest, EachFailureHasItsReason) {
  // The temporary server is destroyed at the end of this statement, which leaves a port where
  // nobody listens.
  const int nobody = GameServer({}).Port();
  line.connection->Connect("127.0.0.1", nobody);
  ASSERT_TRUE(line.Until([&] { return !line.story.empty(); }));
  line.connection->Connect("no such host", nobody);
  ASSERT_TRUE(line.Until([&] { return line.story.size() == 2; }));
  EXPECT_EQ(line.story[0],
            isTcp ? "Connect error: Connection refused" : "Update: connect failed with error.");
  const std::string prefix =
      isTcp ? "Get host address error: " : "Connect error: DnsGetHostAddresses ";
  EXPECT_TRUE(line.story[1].starts_with(prefix)) << line.story[1];
}

TEST_P(ConnectionTest, ResultsOfAnEarlierAttemptAreDropped) {
  GameServer server({});
  const int nobody = GameServer({}).Port();
  // No Step runs between Connect and Close, so whatever these attempts bring can only turn up
  // later. Twenty times "again" and one "connected" make 21 entries; a stale success or failure
  // would be one more.
  for (int i = 0; i < 20; ++i) {
    line.connection->Connect("127.0.0.1", i % 2 ? nobody : server.Port());
    line.connection->Close("again");
  }
  line.connection->Connect("127.0.0.1", server.Port());
  ASSERT_TRUE(line.Until([&] { return line.connection->IsConnected(); }));
  EXPECT_EQ(std::ranges::count(line.story, "again"), 20);
  EXPECT_EQ(line.story.size(), 21u);
}

// One kind keeps time by its heartbeats, the other by whatever it sends.
TEST_P(ConnectionTest, AnIdleConnectionBeats) {
  GameServer server({.framing = GameServer::Framing::Text});
  line.connection->heartbeat = engine::CopyBytes("hb\r\n\r\n");
  line.connection->Connect("127.0.0.1", server.Port());
  ASSERT_TRUE(line.Until([&] { return line.connection->IsConnected(); }));
  const auto beats = [&](size_t count) {
    return line.Until([&] { return server.Messages().size() == count; });
  };
  // tcp beats as soon as it is connected, socket does not.
  const size_t first = isTcp ? 1 : 0;
  EXPECT_TRUE(beats(first));
  line.Pass(20);
  EXPECT_TRUE(beats(first)) << "not yet";
  line.Pass(0.5);
  EXPECT_TRUE(beats(first + 1));

  line.Pass(15);
  line.connection->Send(engine::AsBytes("x\r\n\r\n"));
  line.Pass(6);
  // By now 21 seconds have passed since the last beat, but 6 since x was sent. tcp beats again and
  // reaches 1 + 3 messages. For socket the sending started the count anew, so there is one beat
  // and x.
  EXPECT_TRUE(beats(first + (isTcp ? 3 : 2)));
}

// Listens, but its queue is full: whoever tries now waits for ever.
class BusyPeer {
 public:
  BusyPeer() {
    address_.sin_family = AF_INET;
    address_.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address_;
    (void)bind(listener_, Address(), size);
    // The zeroed address holds port 0, which lets the system choose one. The choice is read back
    // into address_, where connect and Port() find it.
    getsockname(listener_, Address(), &size);
    // guest_ takes up the queue, and as accept is not called, it keeps its place until the
    // destructor.
    listen(listener_, 0);
    (void)connect(guest_, Address(), size);
  }
  ~BusyPeer() {
    close(guest_);
    close(listener_);
  }
  int Port() const { return ntohs(address_.sin_port); }

 private:
  sockaddr* Address() { return reinterpret_cast<sockaddr*>(&address_); }

  sockaddr_in address_ = {};
  const int listener_ = socket(AF_INET, SOCK_STREAM, 0);
  const int guest_ = socket(AF_INET, SOCK_STREAM, 0);
};

TEST_P(ConnectionTest, GivesUpWhenNobodyAnswers) {
  const BusyPeer peer;
  line.connection->Connect("127.0.0.1", peer.Port());
  // The inner Until makes a single step, and the outer call repeats it for a short real time. The
  // game's clock stands still meanwhile, so no time limit can run out.
  EXPECT_FALSE(
      Eventually([&] { return line.Until([] { return true; }) && !line.story.empty(); }, 0.2));
  // The limit must lie between 5.9 and 6.1 seconds for tcp, and between 9.9 and 10.1 for socket.
  line.Pass(isTcp ? 5.9f : 9.9f);
  EXPECT_EQ(line.connection->State(), ConnectionState::Connecting);
  line.Pass(0.2f);
  EXPECT_EQ(line.story,
            Story{isTcp ? "Connect error: nobody answers" : "Update: connect timeout."});
}

TEST(ConnectionFactoryTest, KnowsTwoKinds) { EXPECT_EQ(ConnectionFactory::Create("udp"), nullptr); }

}  // namespace
