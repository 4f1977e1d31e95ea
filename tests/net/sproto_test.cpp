/*
 * Checks how values are written, read and compressed, then how whole packets travel through the
 * shared packing object. Person carries the codec tests: Encode() and Decode() must agree on its
 * tags, and a round trip shows whether they do. The packet tests add a length, a header and a
 * session number around the same body. Their fixture installs a protocol in the singleton and
 * takes it out again, so each of them starts with a fresh one.
 */
#include "net/sproto.h"

#include <gtest/gtest.h>

#include "net/net_packing_sproto.h"

namespace {

using engine::AsBytes;
using engine::AsText;
using engine::Bytes;

// Each step of three takes two digits and skips the separator. The bound i + 1 lets the last pair
// do without one: "FF 03" has five characters and gives bytes at 0 and 3.
Bytes Hex(std::string_view digits) {
  Bytes bytes;
  for (size_t i = 0; i + 1 < digits.size(); i += 3) {
    bytes.push_back(static_cast<uint8_t>(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16)));
  }
  return bytes;
}

// A value with a field of each kind.
class Person : public SprotoType {
 public:
  std::string name;
  std::optional<int64_t> age;
  bool married = false;
  std::vector<Ref<Person>> children;
  std::vector<int64_t> numbers;
  std::vector<std::string> titles;

  // Fields go out in rising tag order, and tag 4 is left unused so that the writer has to bridge a
  // gap. An empty age or list is not written at all, while name and married always are.
  void Encode(SprotoWriter& to) const override {
    to.Text(0, name);
    if (age) to.Integer(1, *age);
    to.Boolean(2, married);
    if (!children.empty()) to.Structs(3, children);
    if (!numbers.empty()) to.Integers(5, numbers);
    if (!titles.empty()) to.Texts(6, titles);
  }
  // Tags it doesn't know are passed over, and a field missing from the data keeps its old value.
  // Decode into a fresh Person, or the old lists stay.
  void Decode(const SprotoFields& from) override {
    for (const SprotoField& field : from) {
      if (field.tag == 0) name = field.Text();
      if (field.tag == 1) age = field.Integer();
      if (field.tag == 2) married = field.Boolean();
      if (field.tag == 3) children = field.Structs<Person>();
      if (field.tag == 5) numbers = field.Integers();
      if (field.tag == 6) titles = field.Texts();
    }
  }
};

Ref<Person> Named(const std::string& name, std::optional<int64_t> age = {}) {
  const Ref<Person> person = Make<Person>();
  person->name = name;
  person->age = age;
  return person;
}

TEST(SprotoTest, ValuesHaveTheirPublishedForm) {
  // Three fields follow the count. Small integers sit in their slot as (n + 1) * 2, so 13 becomes
  // 28, or 1C, and false becomes 02. The name's slot is 0, which sends the reader to the data
  // behind the slots: a length of 5 and the letters.
  EXPECT_EQ(SprotoWriter::Encoded(*Named("Alice", 13)),
            Hex("03 00 00 00 1C 00 02 00 05 00 00 00 41 6C 69 63 65"));
  const Ref<Person> bob = Named("Bob", 40);
  bob->children = {Named("Alice"), Named("Carol")};
  const Bytes bytes = SprotoWriter::Encoded(*bob);
  // Ten bytes are the count and four slots of two bytes each. Age 40 gives 82, or 52 in hex, and
  // the children, like the name, have a 0 because they lie in the data part.
  EXPECT_EQ(Bytes(bytes.begin(), bytes.begin() + 10), Hex("04 00 00 00 52 00 02 00 00 00"));
}

TEST(SprotoTest, ValuesComeBack) {
  // The numbers stand at the borders of the forms: 32766 is the last that fits a slot, as (32766 +
  // 1) * 2 = 65534, while 32767 and negative ones must move to the data part. Those beyond 32 bits
  // need the wide form.
  for (const int64_t number : {int64_t{0}, int64_t{32766}, int64_t{32767}, int64_t{-1},
                               int64_t{INT32_MIN}, int64_t{INT32_MAX} + 1, INT64_MIN, INT64_MAX}) {
    const Ref<Person> person = Named("风", number);
    person->married = true;
    // A small number beside a large one, because the elements of one list share a single width.
    person->numbers = {1, number};
    person->titles = {"", "Elder"};
    person->children = {Named("child", 3)};
    const Bytes bytes = SprotoWriter::Encoded(*person);
    Person read;
    const SprotoFields fields(bytes);
    read.Decode(fields);
    // The reader must know where a value ends, since in a packet the body follows the header
    // directly, as Reply() below builds it.
    EXPECT_EQ(fields.Size(), bytes.size());
    EXPECT_EQ(read.name, "风");
    EXPECT_EQ(read.age, number);
    EXPECT_TRUE(read.married);
    EXPECT_EQ(read.numbers, person->numbers);
    EXPECT_EQ(read.titles, person->titles);
    EXPECT_EQ(read.children.at(0)->age, 3);
  }
}

TEST(SprotoTest, ZerosAreLeftOut) {
  // Each group of eight bytes becomes a mask and its nonzero bytes. In the first group these are
  // bytes 0, 4 and 6, so the mask is 1 + 16 + 64 = 81, or 51 in hex.
  const std::pair<Bytes, Bytes> pairs[] = {
      {Hex("08 00 00 00 03 00 02 00 19 00 00 00 AA 01 00 00"), Hex("51 08 03 02 31 19 AA 01")},
      {Bytes(30, 0x8A), [] {
         // FF opens a run of full groups and the next byte is their number less one: 30 bytes fill
         // four groups, hence 03. The last group has only six nonzero bytes but stays in the run,
         // with its two zeros of padding written out.
         Bytes packed = Hex("FF 03");
         packed.insert(packed.end(), 30, 0x8A);
         packed.insert(packed.end(), 2, 0);
         return packed;
       }()}};
  for (const auto& [plain, packed] : pairs) {
    EXPECT_EQ(SprotoPack(plain), packed);
    Bytes padded = plain;
    // Unpacking can't tell padding from data, so it gives whole groups: 30 bytes come back as (30
    // + 7) / 8 * 8 = 32.
    padded.resize((plain.size() + 7) / 8 * 8);
    EXPECT_EQ(SprotoUnpack(packed), padded);
  }
  Bytes bytes;
  for (int i = 0; i < 5000; ++i) {  // all densities of zeros, and more than one run of full groups
    // i | 1 is odd and so never becomes a zero byte. The remainders are 0, 1, 2 or 4, so the first
    // 800 bytes have no zeros and those from 4000 on are all zero. 5000 is a multiple of eight,
    // which spares the padding.
    bytes.push_back(static_cast<uint8_t>(i * i % 7 < i / 800 ? 0 : i | 1));
  }
  EXPECT_EQ(SprotoUnpack(SprotoPack(bytes)), bytes);
}

TEST(SprotoTest, EveryCutIsNoticed) {
  // An age this large doesn't fit its slot, so the cuts also fall inside a number in the data
  // part.
  const Ref<Person> bob = Named("Bob", 1 << 20);
  bob->children = {Named("Alice")};
  const Bytes bytes = SprotoWriter::Encoded(*bob);
  for (size_t length = 0; length < bytes.size(); ++length) {
    EXPECT_THROW(SprotoFields(engine::BytesView(bytes).first(length)), SprotoError) << length;
  }
  // 03 announces four groups, 32 bytes, but one follows. In the next line the mask 07 asks for
  // three bytes and gets one.
  EXPECT_THROW(SprotoUnpack(Hex("FF 03 01")), SprotoError);
  EXPECT_THROW(SprotoUnpack(Hex("07 01")), SprotoError);
}

// ---- packets ----

struct Greet {
  using Request = Person;
  using Response = Person;
};

// The packing object is a singleton that outlives each test, so what is installed here must be
// taken out at the end.
class SprotoPackingTest : public testing::Test {
 protected:
  SprotoPackingTest() {
    hook_ = Log::AddHook([this](const engine::LogLine& line) { log.push_back(line.text); });
    packing.protocol = std::make_unique<SprotoProtocol>();
    packing.protocol->Add<Greet>(5);
  }
  // The hook writes to log through this, so it has to go while the members still exist.
  ~SprotoPackingTest() override {
    packing.protocol = nullptr;
    Log::RemoveHook(hook_);
  }

  // The name is captured by value because the handler is called long after Hear() returns. A body
  // of another type makes the cast throw.
  PSproto::Handler Hear(const std::string& as) {
    return [this, as](SprotoType* body) {
      got.push_back(as + " " + dynamic_cast<Person&>(*body).name);
    };
  }
  // A reply as the server sends it: without a tag.
  static Bytes Reply(int session, const Person& body) {
    SprotoPackageHeader header;
    header.session = session;
    Bytes plain = SprotoWriter::Encoded(header);
    const Bytes rest = SprotoWriter::Encoded(body);
    // Header and body are joined before they are packed, so a group of eight may span both.
    plain.insert(plain.end(), rest.begin(), rest.end());
    const Bytes payload = SprotoPack(plain);
    // The two length bytes, high byte first, count the packed payload but not themselves.
    Bytes packet =
        engine::IntToBytes(static_cast<uint16_t>(payload.size()), engine::ByteOrder::BigEndian);
    packet.insert(packet.end(), payload.begin(), payload.end());
    return packet;
  }

  NetPackingSproto& packing = NetPackingSproto::Instance();
  NetInbox inbox;
  std::vector<std::string> got, log;

 private:
  int hook_;
};

TEST_F(SprotoPackingTest, AReplyFindsItsRequestOnce) {
  const Ref<PSproto> request = Make<PSproto>(Named("Bob"), 5);
  // The reply names only its session, so the tag that tells how to read its body has to be
  // remembered here.
  packing.AddSession(5, request->session, Hear("reply"));
  const Bytes reply = Reply(request->session, *Named("Alice"));
  // Single bytes split even the length in two; the handler may run only when the packet is
  // complete.
  for (const uint8_t byte : reply) packing.Unpack(inbox, {&byte, 1});
  EXPECT_EQ(got, std::vector<std::string>{"reply Alice"});
  // The first reply used up the session, so the same bytes now find no handler and leave a line in
  // the log.
  packing.Unpack(inbox, reply);
  EXPECT_EQ(got.size(), 1u);
  EXPECT_EQ(log, std::vector<std::string>{"NetPackingSproto parse error: no handler for " +
                                          std::to_string(request->session)});
}

TEST_F(SprotoPackingTest, TheServersRequestsGoToTheHandlerOfTheirTag) {
  packing.SetHandler<Greet>(Hear("request"));
  const Ref<PSproto> request = Make<PSproto>(Named("Bob"), 5);
  packing.Unpack(inbox, packing.Pack(request));
  packing.RemoveHandler<Greet>();
  packing.Unpack(inbox, packing.Pack(request));
  EXPECT_EQ(got, std::vector<std::string>{"request Bob"});
  // The two packets received above took a number each, so the next one made here is the third
  // after request.
  EXPECT_EQ(Make<PSproto>(Named("Bob"))->session, request->session + 3) << "received ones count";
}

TEST_F(SprotoPackingTest, WhatCannotBePackedIsLogged) {
  EXPECT_EQ(packing.Pack("hello"), Bytes());
  std::string noise;
  // The bytes run from 1 to 255 and never are zero, so packing can't shrink them, and 70,000
  // exceed the 65,535 that a two-byte length can tell.
  for (int i = 0; i < 70'000; ++i) noise += static_cast<char>(i % 255 + 1);
  EXPECT_EQ(packing.Pack(Named(noise)), Bytes());
  packing.protocol = nullptr;
  PSproto::Send<Greet>(Named("Bob"), {});
  packing.Unpack(inbox, packing.Pack(Make<PSproto>(Named("Bob"), 5)));
  ASSERT_EQ(log.size(), 5u);
  EXPECT_EQ(log[0], "NetPackingSproto pack error: type error:text");
  EXPECT_TRUE(log[1].ends_with("bytes are too many for one message"));
  EXPECT_TRUE(log[3].starts_with("NetPackingSproto parse error: no protocol is installed, "));
}

}  // namespace
