/*
 * Checks NetSystem as a whole, from a message the game sends to the reply it handles, with a real
 * server on this machine. A typical test sets up a GameServer, calls Launch with its port, and
 * then uses Until to wait for real network work and Pass to let game time go by for the reconnect
 * delays. The outcome is read from events, log and SGreet::handled, and from what the server
 * received. Entries pile up in events until a test clears them, so later counts include the
 * earlier ones.
 */
#include "net/net_system.h"

#include "engine/core/register.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "net/net_message.h"
#include "tests/net/net_test.h"

namespace {

using engine::Story;

// An exchange as the game has many.
class CGreet : public PJson {
 public:
  // SGreet carries no number of its own; the reply to this request comes back under the same id.
  static inline const std::string sid = "77";
  std::string name;
};
class SGreet : public PJsonRet {
 public:
  std::string text;
  int32_t times = 7;
  void Handle() override {
    handled.push_back(text + " " + std::to_string(times) + " " + std::to_string(code));
  }
  // Static because the network system makes the reply objects itself and the tests never hold one.
  // The fixture empties it for the next test.
  static inline std::vector<std::string> handled;
};
const auto request =
    engine::Register<CGreet, PJson>("CGreet").Static("sid", &CGreet::sid).Fields<&CGreet::name>();
const auto reply =
    engine::Register<SGreet, PJsonRet>("SGreet").Fields<&SGreet::text, &SGreet::times>();

class NetSystemTest : public NetTest {
 protected:
  NetSystemTest() { SGreet::handled.clear(); }

  // Looks at the beginning of each entry, since the reason follows the name. The number must be
  // met exactly, so one close too many makes this wait in vain.
  bool Closes(size_t times) {
    return Until([&] {
      return std::ranges::count_if(events, [](const std::string& event) {
               return event.starts_with("closed");
             }) == static_cast<std::ptrdiff_t>(times);
    });
  }
};

TEST_F(NetSystemTest, TheFirstMessageOpensTheConnection) {
  GameServer server({.passPhrase = PassPhrase});
  Launch(server.Port());
  Pass(60);
  EXPECT_EQ(server.Connections(), 0);

  // No frame runs between the two calls, so both messages are waiting when the connection comes
  // up, and each send.ok follows connected.
  system->Send("one");
  system->Send("two");
  EXPECT_TRUE(Until([&] { return Messages(server).size() == 2; }));
  EXPECT_EQ(Messages(server), (Story{"one", "two"}));
  EXPECT_TRUE(Until([&] { return system->SendQueue().empty(); }));
  EXPECT_EQ(events,
            (Story{"connecting", "connecting", "send", "send", "connected", "send.ok", "send.ok"}));
}

TEST_F(NetSystemTest, RepliesBecomeMessagesAndOtherNamesBecomeEvents) {
  GameServer server({.passPhrase = PassPhrase}, [](const std::string&) {
    // The server answers any message with both of these. No class is registered for 78, so it
    // reaches the game as an event.
    return std::vector<GameServer::Reply>{
        {.message = R"({"_id":"77","code":2,"text":"hello","new":{"er":1},"times":null})"},
        {.message = R"({"_id":"78","x":5})"}};
  });
  Launch(server.Port());
  system->OnEvent("78", [this](const Args& args) {
    Note("78 x=" + std::to_string(args[0].As<JsonObject>()->Int("x")));
  });
  AppUtil::OnEvent("msg", [this](const Args& args) { Note("msg " + engine::ToText(args[0])); });

  const Ref<CGreet> greeting = Make<CGreet>();
  greeting->name = "Yun";
  greeting->Send();
  EXPECT_TRUE(Until([&] { return Has("msg 78"); }));
  EXPECT_EQ(Messages(server), (Story{R"({"name":"Yun","_id":"77"})"}));
  // The null for times leaves the default 7 in place; the 2 is the code from the message.
  EXPECT_EQ(SGreet::handled, (Story{"hello 7 2"}));
  // The listener for 78 is served before the general msg event, and __msg closes each of the two
  // messages.
  EXPECT_EQ(Story(events.end() - 4, events.end()),
            (Story{"msg __msg", "78 x=5", "msg 78", "msg __msg"}));
}

TEST_F(NetSystemTest, WithoutAServerItTriesFourTimesAndThenWaits) {
  int port = GameServer({}).Port();  // nobody is there any more
  Launch(port);
  log.clear();
  system->Send("hello");
  ASSERT_TRUE(Closes(1));
  EXPECT_EQ(events.back(), "closed: Connect error: Connection refused");
  const struct {
    double delay;
    std::string line;
  } runs[] = {{5, "reconnect 1.."},
              {10, "reconnect 2.."},
              {15, "reconnect 3.."},
              {20, "reconnect max times, still failed, try later."}};
  size_t closes = 1;
  // For a delay of 10 the line must be missing after 9.8 seconds and there after 10.1. The first
  // three runs each end in another failed attempt, which brings the closes from 1 to 4. The last
  // run gives up without an attempt, so no further close is awaited.
  for (const auto& [delay, line] : runs) {
    Pass(delay - 0.2);
    EXPECT_FALSE(HasLogged(line)) << "too early";
    Pass(0.3);
    EXPECT_TRUE(HasLogged(line));
    if (closes < 4) {
      ASSERT_TRUE(Closes(++closes));
    }
  }
  Pass(3600);
  // Counts all lines since log.clear(), so a system that went on trying through the hour would
  // show up here.
  EXPECT_EQ(log.size(), 8u) << "an hour without a server: " << engine::text::Join(log, "\n");

  GameServer server({.passPhrase = PassPhrase, .port = port});
  // A new message starts another attempt. The first one has outlasted all the failures and still
  // goes out ahead of it.
  system->Send("again");
  EXPECT_TRUE(Until([&] { return Messages(server) == (Story{"hello", "again"}); }));
}

TEST_F(NetSystemTest, ALostConnectionComesBackAndBringsWhatWasWaiting) {
  GameServer server({.passPhrase = PassPhrase});
  Launch(server.Port());
  system->Connect();
  ASSERT_TRUE(Until([&] { return !server.Messages().empty(); })) << "the first heartbeat";
  server.Disconnect();
  ASSERT_TRUE(Closes(1));
  EXPECT_EQ(events.back(), "closed: Connection is closed by server.");

  Pass(5.1);
  // Connections() counts the lost connection too, hence 2.
  ASSERT_TRUE(Until([&] { return server.Connections() == 2 && system->tcp->IsConnected(); }));
  EXPECT_EQ(system->ReconnectCount(), 0) << "the next loss waits 5 seconds again";

  // A close that was wanted is no other.
  system->Close();
  // The reason is empty as Close was called without one. A reconnect is planned even so.
  EXPECT_EQ(events.back(), "closed: ");
  EXPECT_TRUE(system->IsCallPending("Reconnect"));
  server.StopListening();
  system->Send("waits");
  // With nobody listening, the attempt that Send makes fails. It is the third close, after the
  // loss and the wanted one. The message stays in the queue and goes out with the reconnect 5
  // seconds later.
  ASSERT_TRUE(Closes(3));
  server.Listen();
  Pass(5.1);
  EXPECT_TRUE(Until([&] { return !Messages(server).empty(); }));
  EXPECT_EQ(Messages(server).back(), "waits");
}

TEST_F(NetSystemTest, TheServerCannotPlayOurOwnEvents) {
  GameServer server({.passPhrase = PassPhrase});
  Launch(server.Port());
  system->Connect();
  ASSERT_TRUE(Until([&] { return server.Connections() == 1 && Has("connected"); }));
  const Story before = events;
  AppUtil::OnEvent("msg", [this](const Args& args) { Note("msg " + engine::ToText(args[0])); });
  for (const char* name : {"connecting", "connected", "closed"}) {
    server.Push({.message = std::string(R"({"_id":")") + name + "\"}"});
  }
  // closed is pushed last, so the other two have been dealt with once it arrives. They come
  // through as ordinary messages under msg, and "connected" stays at the one real connection.
  ASSERT_TRUE(Until([&] { return Has("msg closed"); }));
  EXPECT_EQ(std::ranges::count(events, "connected"), 1);
  EXPECT_FALSE(Has("closed"));
}

TEST_F(NetSystemTest, OtherChannelsDontReachTheReconnection) {
  GameServer server({.passPhrase = PassPhrase});
  Launch(server.Port());
  int connections = 0;
  // This channel reports to the callback given here, not to the events Launch listens to.
  const Ref<NetRequest> channel = system->CreateRequest(
      "127.0.0.1", server.Port(), "json", VoidCallback([&connections] { ++connections; }));
  channel->Connect();
  ASSERT_TRUE(Until([&] { return connections == 1; }));
  channel->Close();
  EXPECT_EQ(events, Story()) << "nobody waits for it";
  EXPECT_FALSE(system->IsCallPending("Reconnect"));
}

TEST_F(NetSystemTest, HalfAMessageEndsWithItsConnection) {
  GameServer server({.passPhrase = PassPhrase});
  Launch(server.Port());
  const Ref<NetRequest> other = system->CreateRequest("127.0.0.1", server.Port(), "json");
  system->Connect();
  other->Connect();
  ASSERT_TRUE(Until([&] { return server.Connections() == 2 && other->IsConnected(); }));
  // The length 0 0 1 0 announces 256 bytes, but 4 follow before the server hangs up. The size 8
  // has to be given because the literal contains zero bytes.
  server.Push({.raw = std::string("\0\0\1\0half", 8), .closes = true});
  ASSERT_TRUE(Until([&] { return !system->tcp->IsConnected() && !other->IsConnected(); }));

  system->Connect();
  ASSERT_TRUE(Until([&] { return server.Connections() == 3 && system->tcp->IsConnected(); }));
  // Were the half message kept, these bytes would be taken for its missing 252 and no SGreet would
  // be handled.
  server.Push({.message = R"({"_id":"77","text":"whole"})"});
  EXPECT_TRUE(Until([&] { return !SGreet::handled.empty(); }));
  EXPECT_EQ(errors, Story());
}

// Whatever a server sends, the game goes on, the log stays short, and the player learns why the
// connection ended.
TEST_F(NetSystemTest, NoServerCanDoHarm) {
  // A hundred thousand messages, each with a correct length of 1 and an x that is no JSON.
  std::string flood;
  for (int i = 0; i < 100'000; ++i) flood += std::string("\0\0\0\1x", 5);
  // The letters HTTP read as a big-endian length are 0x48545450 = 1213486160, and FF FF FF 00 is
  // -256 as a signed number.
  const struct {
    std::string raw, reason;
  } cases[] = {
      {"HTTP/1.1 400 Bad Request\r\n\r\n", "a message can't be 1213486160 bytes long"},
      {std::string("\xFF\xFF\xFF\0", 4), "a message can't be -256 bytes long"},
      {flood, "nothing of it can be understood"},
  };
  for (const char* connector : {"tcp", "socket"}) {
    for (const auto& [raw, reason] : cases) {
      GameServer server({.passPhrase = PassPhrase});
      // Each case needs a new application, since connector has to be set before the start.
      Renew();
      system->connector = connector;
      Launch(server.Port());
      system->Connect();
      ASSERT_TRUE(Until([&] { return server.Connections() == 1 && system->tcp->IsConnected(); }));
      // events and log outlive Renew. Without clearing them, closes of earlier cases would be
      // counted by Closes(1).
      events.clear();
      log.clear();
      // A name nobody listens for does not end the connection; the reason checked below comes from
      // raw.
      server.Push({.message = R"({"_id":"nobody asked"})"});
      server.Push({.raw = raw});
      ASSERT_TRUE(Closes(1)) << reason;
      EXPECT_EQ(events.back(), "closed: Receive error: " + reason);
      EXPECT_LT(log.size(), 30u);
    }
  }
}

TEST_F(NetSystemTest, ItSaysWhenNothingIsEnciphered) {
  for (const char* cipher : {"dh", "rot13", ""}) {
    errors.clear();
    Renew();
    system->encodeAlg = cipher;
    Launch(1);
    // log keeps the lines of the earlier rounds, but the cipher's name in the line tells them
    // apart.
    EXPECT_TRUE(HasLogged("messages to the server are not enciphered: \"" + std::string(cipher) +
                          "\" has no key"));
  }
}

// In a process of its own: what is registered stays.
TEST_F(NetSystemTest, AReplyWithoutARequestStopsTheStart) {
  class SNobody : public PJsonRet {};
  // Stands outside EXPECT_EXIT because the comma between the template arguments would split the
  // macro's arguments.
  const auto start = [this] {
    engine::Register<SNobody, PJsonRet>("SNobody");
    Launch(1);
  };
  EXPECT_EXIT(
      {
        start();
        std::_Exit(App::StartFailed());  // without looking for leaks
      },
      testing::ExitedWithCode(1), "SNobody answers no request");
}

TEST_F(NetSystemTest, AnEmptyHostChangesOnlyThePort) {
  Launch(1);
  system->SetAddr(9000, "");
  EXPECT_EQ(system->tcp->Host, "127.0.0.1");
  EXPECT_EQ(system->tcp->Port, 9000);
  // The port of the data system's server follows the change as well.
  EXPECT_EQ(DataSystem::hooks.server.port(), 9000);
}

}  // namespace
