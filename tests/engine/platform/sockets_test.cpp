/*
 * Checks the two kinds of TCP sockets and the address lookup over the loopback interface. The test
 * plays both sides: Peer accepts, sends and receives with blocking calls on the test's own thread,
 * while the code under test must never block. TcpClient gives its results to callbacks some time
 * after the call, so the tests wait for them with Eventually. StreamSocket has no callbacks: each
 * call returns a status at once, and the test asks again until the state it wants is there.
 */
#include "engine/platform/sockets.h"

#include <gtest/gtest.h>

#define ASIO_STANDALONE
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/write.hpp>

#include "tests/support/eventually.h"

using asio::ip::tcp;
using engine::AsBytes;
using engine::AsText;
using engine::BytesView;
using engine::NetAddress;
using engine::StreamSocket;
using engine::TcpClient;
using Status = StreamSocket::Status;

namespace {

// The other side of a connection, served by the test itself.
class Peer {
 public:
  int Port() const { return acceptor_.local_endpoint().port(); }
  // Blocks until a connection comes in, so the client must be connecting already.
  void Accept() { socket_ = acceptor_.accept(); }
  void Send(const std::string& text) { asio::write(socket_, asio::buffer(text)); }
  // Blocks until exactly this many bytes are there. If the connection ends earlier, asio::read
  // throws.
  std::string Receive(std::size_t count) {
    std::string text(count, '\0');
    asio::read(socket_, asio::buffer(text));
    return text;
  }
  void Close() { socket_.close(); }
  void Reset() {
    // Lingering for zero seconds makes close reset the connection instead of ending it in order,
    // so the other side sees an error.
    socket_.set_option(asio::socket_base::linger(true, 0));
    socket_.close();
  }

 private:
  asio::io_context context_;
  // Listens on IPv4 only, at a port chosen by the system. A client that tries "::1" first is
  // therefore refused there and has to go on to the next address.
  tcp::acceptor acceptor_{context_, {asio::ip::address_v4::loopback(), 0}};
  tcp::socket socket_{context_};
};

// The peer listens on the second only.
const std::vector<NetAddress> kAddresses = {"::1", "127.0.0.1"};

class TcpClientTest : public testing::Test {
 protected:
  void Connect() {
    // Success is reported as an empty text, so the start value must be something else to show that
    // the callback has run.
    std::string result = "none";
    client.Connect(kAddresses, peer.Port(),
                   [&result](const std::string& error) { result = error; });
    peer.Accept();
    ASSERT_TRUE(Eventually([&] { return client.IsOpen(); }));
    ASSERT_EQ(result, "");
  }

  // The next bytes, "" at the end, or the error.
  std::string Read() {
    std::string text;
    bool done = false;
    client.Read([&](BytesView bytes, const std::string& error) {
      text = error.empty() ? std::string(AsText(bytes)) : "error: " + error;
      done = true;
    });
    // The callback writes to locals of this method, so the method has to stay until it has run.
    EXPECT_TRUE(Eventually([&] { return done; }));
    return text;
  }

  Peer peer;
  TcpClient client;
};

}  // namespace

TEST(FindAddresses, GivesAllOrAnError) {
  // An empty second part stands for a host that can't be found: then there must be an error and no
  // addresses.
  const std::pair<std::string, std::string> cases[] = {
      {"localhost", "127.0.0.1"}, {"127.0.0.1", "127.0.0.1"}, {"nowhere.invalid", ""}, {"", ""}};
  for (const auto& [host, expected] : cases) {
    bool done = false;
    engine::FindAddresses(host, [&, expected = expected](const auto& addresses, const auto& error) {
      done = true;
      EXPECT_EQ(error.empty(), !expected.empty()) << error;
      EXPECT_EQ(addresses.empty(), expected.empty());
      const bool found = std::find(addresses.begin(), addresses.end(), expected) != addresses.end();
      EXPECT_EQ(found, !expected.empty());
    });
    EXPECT_FALSE(done) << "the answer never comes inside the call";
    EXPECT_TRUE(Eventually([&] { return done; })) << host;
  }
}

TEST_F(TcpClientTest, ReadsPieceByPieceAndConfirmsEachWriteInOrder) {
  Connect();
  peer.Send(std::string(100'000, 'x'));
  for (std::size_t left = 100'000; left > 0;) {
    const std::size_t count = Read().size();
    // How the bytes are cut into pieces is left open. Only the bounds are fixed: at least one
    // byte, at most 65536, and no more than is still to come.
    ASSERT_TRUE(count > 0 && count <= std::min<std::size_t>(left, 65536)) << count;
    left -= count;
  }

  std::string confirmed;
  std::string sent;
  for (const char name : std::string("abcde")) {
    const std::string text(200000, name);  // more than the system's buffers take at once
    sent += text;
    // The text is gone after each turn of the loop, while its write may still be waiting, so the
    // client can't rely on the caller's memory.
    client.Write(AsBytes(text), [&confirmed, name](const std::string& error) {
      confirmed += error.empty() ? std::string(1, name) : error;
    });
  }
  // The test's thread is blocked here until all 1,000,000 bytes have come, so the writes must go
  // on without its help.
  EXPECT_EQ(peer.Receive(sent.size()), sent);
  // Each success adds one letter, so five letters in order mean that every write was confirmed
  // once.
  EXPECT_TRUE(Eventually([&] { return confirmed.size() >= 5; }));
  EXPECT_EQ(confirmed, "abcde");

  peer.Close();
  // An orderly end is an empty read without an error.
  EXPECT_EQ(Read(), "");
}

TEST_F(TcpClientTest, ABrokenLinkIsAnErrorAndNoSignal) {
  Connect();
  peer.Reset();
  EXPECT_EQ(Read().substr(0, 7), "error: ");
  std::string result;
  // Writing to a broken connection can raise SIGPIPE, which by default would end the whole test
  // program.
  client.Write(AsBytes("x"), [&](const std::string& error) { result = error; });
  EXPECT_TRUE(Eventually([&] { return !result.empty(); }));
}

TEST_F(TcpClientTest, RefusedConnectionsEndWithAnError) {
  int port = 0;
  {
    const Peer gone;
    port = gone.Port();
  }
  // In turn: addresses where nobody listens, no address at all, and a text that is no address. The
  // same client serves all three attempts.
  for (const auto& addresses : {kAddresses, {}, {"no address"}}) {
    std::string result;
    client.Connect(addresses, port, [&](const std::string& error) { result = error; });
    EXPECT_TRUE(Eventually([&] { return !result.empty(); }));
    EXPECT_FALSE(client.IsOpen());
  }
}

TEST_F(TcpClientTest, ResultsOfAnEarlierAttemptAreDropped) {
  // Counts callbacks that belong to given-up attempts. It must still be zero at the end.
  int stale = 0;
  Connect();
  client.Read([&](BytesView, const std::string&) { ++stale; });
  client.Write(AsBytes("x"), [&](const std::string&) { ++stale; });
  // One read is still waiting, and a second beside it is a mistake of the caller.
  EXPECT_THROW(client.Read({}), std::logic_error);
  peer.Receive(1);
  std::this_thread::sleep_for(std::chrono::milliseconds(20));  // the confirmation is posted by now

  Peer other;
  // A new attempt drops the read and the write of the old one, and the Close after it drops the
  // attempt itself.
  client.Connect(kAddresses, other.Port(), [&](const std::string&) { ++stale; });
  client.Close();
  Connect();
  peer.Send("new");
  EXPECT_EQ(Read(), "new");
  {
    // Destroying a client with an attempt under way must silence its callback too.
    TcpClient shortLived;
    shortLived.Connect(kAddresses, other.Port(), [&](const std::string&) { ++stale; });
  }
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  // Runs whatever was posted late. Without this a stale callback could still be waiting in the
  // queue, uncounted.
  engine::MainQueue::Drain();
  EXPECT_EQ(stale, 0);
}

TEST(StreamSocketTest, ConnectsToWhicheverAddressAnswersAndNeverWaits) {
  Peer peer;
  StreamSocket socket;
  const Status begun = socket.Connect(kAddresses, peer.Port()).status;
  // On the loopback a connection may be complete at once, so both answers are right.
  EXPECT_TRUE(begun == Status::InProgress || begun == Status::Done);
  EXPECT_TRUE(Eventually([&] { return !socket.HasError() && socket.IsWritable(); }));
  peer.Accept();

  std::vector<std::uint8_t> buffer(100);
  EXPECT_FALSE(socket.IsReadable());
  // With nothing to read, the call has to return at once instead of waiting.
  EXPECT_EQ(socket.Receive(buffer).status, Status::WouldBlock);
  peer.Send("hello");
  EXPECT_TRUE(Eventually([&] { return socket.IsReadable(); }));
  const StreamSocket::Result received = socket.Receive(buffer);
  EXPECT_EQ(received.status, Status::Done);
  // Only the first received.bytes of the buffer's 100 are part of the message.
  EXPECT_EQ(AsText(BytesView(buffer).first(received.bytes)), "hello");

  // A peer that reads nothing: the buffers fill up, at first in part.
  const std::vector<std::uint8_t> flood(1 << 20);
  std::size_t taken = 0;
  StreamSocket::Result sent;
  for (int i = 0; i < 1000 && sent.status == Status::Done; ++i) {
    sent = socket.Send(flood);
    // A send may take just a part of the flood, so the bytes are summed and not the calls.
    taken += sent.bytes;
  }
  EXPECT_EQ(sent.status, Status::WouldBlock);
  EXPECT_GE(taken, 512u * 1024);
  EXPECT_FALSE(socket.IsWritable());
}

TEST(StreamSocketTest, TellsAnEndFromAnErrorAndRaisesNoSignal) {
  Peer peer;
  std::vector<std::uint8_t> buffer(10);
  for (const bool breaks : {false, true}) {
    StreamSocket socket;
    socket.Connect({"127.0.0.1"}, peer.Port());
    ASSERT_TRUE(Eventually([&] { return socket.IsWritable(); }));
    peer.Accept();
    breaks ? peer.Reset() : peer.Close();
    ASSERT_TRUE(Eventually([&] { return socket.IsReadable(); }));
    const StreamSocket::Result result = socket.Receive(buffer);
    // Both ways make the socket readable. An orderly end then gives Done with zero bytes, a reset
    // gives Failed with a text.
    EXPECT_EQ(result.status, breaks ? Status::Failed : Status::Done);
    EXPECT_EQ(result.bytes, 0u);
    EXPECT_EQ(result.error.empty(), !breaks);
    // Asked repeatedly, because after an orderly close the first send may still be accepted. Only
    // the peer's answer to it breaks the connection.
    EXPECT_TRUE(Eventually([&] { return socket.Send(buffer).status == Status::Failed; }));
  }
}

TEST(StreamSocketTest, ReportsWhenNoAddressIsLeft) {
  int port = 0;
  {
    const Peer gone;
    port = gone.Port();
  }
  StreamSocket socket;
  const StreamSocket::Result begun = socket.Connect(kAddresses, port);
  // The refusal may come within Connect or only later, so the wait is needed just in the second
  // case.
  if (begun.status == Status::InProgress) {
    EXPECT_TRUE(Eventually([&] { return socket.HasError(); }));
  }
  EXPECT_FALSE(socket.IsOpen());
  EXPECT_NE(socket.ErrorText(), "");
  EXPECT_EQ(socket.Connect({}, port).status, Status::Failed);
}
