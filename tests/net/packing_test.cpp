/*
 * Checks how the packings turn messages into bytes and arriving bytes back into messages, without
 * a network. json puts a length of four bytes before each message, text ends each one with an
 * empty line. Unpack gathers bytes in a NetInbox and hands finished messages to the handlers; the
 * fixture's handler adds to got, and a log hook fills log. The packings come from the factory and
 * are shared between the tests, so the constructor takes away a cipher left from before.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/core/convert.h"
#include "engine/platform/files.h"
#include "framework/data/json.h"
#include "framework/storage/crypto_util.h"
#include "net/net_packing_json.h"
#include "tests/net/fuzz_packing.h"

namespace {

using engine::AsBytes;
using engine::AsText;
using Story = std::vector<std::string>;

class PackingTest : public testing::Test {
 protected:
  PackingTest() {
    hook_ = Log::AddHook([this](const engine::LogLine& line) { log.push_back(line.text); });
    for (const char* name : {"json", "text"}) {
      NetPackingFactory::Create(name)->SetCipher(nullptr);
      NetPackingFactory::Create(name)->AddHandler({owner_, [this](const Args& args) {
                                                     // One message can leave several entries: in json the
                                                     // name comes first, then the whole text.
                                                     for (const Value& arg : args) {
                                                       got.push_back(engine::ToText(arg));
                                                     }
                                                   }});
    }
  }
  ~PackingTest() override { Log::RemoveHook(hook_); }

  // Builds by hand what the json packing should produce: "{}" becomes the bytes 00 00 00 02 7B 7D.
  static std::string Frame(std::string_view text) {
    return std::string(AsText(engine::IntToBytes(static_cast<int32_t>(text.size()),
                                                 engine::ByteOrder::BigEndian)))
        .append(text);
  }

  NetPacking& json = *NetPackingFactory::Create("json");
  NetPacking& text = *NetPackingFactory::Create("text");
  NetInbox inbox;
  Story got, log;

 private:
  Ref<Object> owner_ = Make<Object>();
  int hook_;
};

TEST_F(PackingTest, MessagesStandBehindTheirLength) {
  EXPECT_EQ(AsText(json.Heartbeat()), Frame(R"({"_id":"hb"})"));
  const Ref<JsonObject> message = Make<JsonObject>();
  message->SetItem("_id", "风");
  // The length counts bytes, not characters. The sign takes three bytes in UTF-8, so these 11
  // characters are 13 bytes long.
  EXPECT_EQ(AsText(json.Pack(message)), Frame(R"({"_id":"风"})"));
  EXPECT_EQ(AsText(text.Pack("hello")), "hello\r\n\r\n");
}

// However the bytes are cut, the same messages come out.
TEST_F(PackingTest, MessagesAreWholeWhateverArrivesTogether) {
  const std::string framed = Frame(R"({"_id":"a"})") + Frame("") + Frame(R"({"_id":"b"})");
  const std::string texts = "a\r\n\r\n\r\n\r\nb\r\nb\r\n\r\n";
  // Size 1 parts every byte from the next, within lengths and line ends too, and size 34 brings
  // everything at once. The empty message in the middle yields nothing, and a single line break
  // inside a text does not end it.
  for (size_t piece = 1; piece <= framed.size(); ++piece) {
    got.clear();
    for (size_t i = 0; i < framed.size(); i += piece) {
      json.Unpack(inbox, AsBytes(framed.substr(i, piece)));
    }
    EXPECT_EQ(got, (Story{"a", R"({"_id":"a"})", "__msg", "b", R"({"_id":"b"})", "__msg"}))
        << piece;
    got.clear();
    for (size_t i = 0; i < texts.size(); i += piece) {
      text.Unpack(inbox, AsBytes(texts.substr(i, piece)));
    }
    EXPECT_EQ(got, (Story{"a", "b\r\nb"})) << piece;
  }
}

TEST_F(PackingTest, EachMessageIsEncipheredByItself) {
  for (NetPacking* packing : {&json, &text}) {
    packing->SetCipher(CryptoUtil::CreateCipher("aes-256-cbc", "phrase"));
    const engine::Bytes packet = packing->Pack(R"({"_id":"secret"})");
    EXPECT_EQ(AsText(packet).find("secret"), std::string::npos);
    // Packing the same text twice gives the same bytes, so nothing carries over from one message
    // to the next.
    EXPECT_EQ(packet, packing->Pack(R"({"_id":"secret"})"));
    got.clear();
    packing->Unpack(inbox, packet);
    // json hands over the name before the text, so the text is the second entry there and the
    // first for the other packing.
    EXPECT_EQ(got.at(packing == &json ? 1 : 0), R"({"_id":"secret"})");
  }
  text.SetCipher(nullptr);
}

TEST_F(PackingTest, ImpossibleLengthsBreakTheStream) {
  for (const std::string& bytes :
       {std::string(4, '\xFF'), std::string("\x80\0\0\0", 4), std::string("HTTP/1.1 400")}) {
    // The lengths read are -1, -2147483648 and, for the letters HTTP, 1213486160. Each gets an
    // inbox of its own, so no bytes of a broken stream reach the next case.
    NetInbox fresh;
    EXPECT_THROW(json.Unpack(fresh, AsBytes(bytes)), BrokenStream) << bytes;
  }
  NetInbox endless;
  // A mebibyte without a line break never completes a message. The packing has to give up before a
  // hundred of them have piled up.
  const std::string block(1 << 20, 'x');
  EXPECT_THROW(
      {
        for (int i = 0; i < 100; ++i) text.Unpack(endless, AsBytes(block));
      },
      BrokenStream);
}

TEST_F(PackingTest, WhatIsNoMessageIsLoggedAndSkipped) {
  json.Unpack(inbox, AsBytes(Frame("[1,2]") + Frame("{}") + Frame("{") + Frame(R"({"_id":"a"})")));
  // The three frames without a usable message still give their __msg, and the good one behind them
  // is read as usual.
  EXPECT_EQ(got, (Story{"__msg", "__msg", "__msg", "a", R"({"_id":"a"})", "__msg"}));
  // 5B-31-2C-32-5D is [1,2] again, byte by byte in hexadecimal.
  EXPECT_EQ(Story(log.begin(), log.begin() + 3),
            (Story{"NetPackingJson parse error:[1,2]",
                   "NetPackingJson parse error: no JSON object, 5B-31-2C-32-5D",
                   "NetPackingJson: std::invalid_argument: no JSON object"}));
}

TEST_F(PackingTest, SecretsAreNotLogged) {
  // An escaped quote does not end a value, and a value that is never closed is hidden to the end.
  // For JSON inside a string the mask swallows more than the value. The word token as a value, not
  // a key, stays as it is.
  const char* const texts[][2] = {
      {R"({"token":"a\"b,c","x":1)", R"({"token":***,"x":1)"},
      {R"({"pwd" : "abc)", R"({"pwd" :***)"},
      {R"({"token":123,"pwd":null})", R"({"token":***,"pwd":***})"},
      {R"({"json":"{\"token\":\"abc\"}"})", R"({"json":"{\"token\":***})"},
      {R"({"text":"token"})", R"({"text":"token"})"}};
  for (const auto& [text, masked] : texts) EXPECT_EQ(MaskSecrets(text), masked);

  // The object is never closed, so it fails to parse and is logged. Neither abc nor its
  // hexadecimal form 61-62-63 may show up, and of more than 100,000 bytes only a short part may be
  // written.
  json.Unpack(inbox, AsBytes(Frame(R"({"token":"abc")" + std::string(100'000, ' '))));
  for (const std::string& line : log) {
    EXPECT_EQ(line.find("abc"), line.npos);
    EXPECT_EQ(line.find("61-62-63"), line.npos);
    EXPECT_LT(line.size(), 4000u);
  }
}

// What tools/fuzz began with, and what it found.
TEST_F(PackingTest, KnownInputsDoNoHarm) {
  for (const std::string packing : {"json", "text", "sproto"}) {
    const std::string folder = SOURCE_DIR "/tests/net/inputs/" + packing;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
      SCOPED_TRACE(entry.path().string());
      // FuzzPacking itself catches BrokenStream, so this fails on any other exception. The trace
      // above names the input that caused it.
      EXPECT_NO_THROW(FuzzPacking(packing, engine::Files::ReadBytes(entry.path().string())));
    }
  }
}

TEST_F(PackingTest, TheFirstClassOfANameStays) {
  const auto* first = engine::TypeInfo::ByName("PJson");
  const auto* second = engine::TypeInfo::ByName("PJsonRet");
  // The second class under one name is reported together with the first.
  text.Register("double", *first);
  text.Register("double", *second);
  EXPECT_EQ(log, Story{"msg package [double] has been set: PJson -> PJsonRet"});
}

}  // namespace
