/*
 * Cuts a received byte stream into messages and builds the packets that go out. Unpack adds new
 * bytes to the inbox; then TakeFrame cuts out one message after another for HandleFrame, while
 * Unpack counts the failures. What is half received lives in the inbox of one connection, whereas
 * message classes, handlers and cipher belong to the packing. The length or terminator goes on
 * after enciphering, since TakeFrame works on bytes that are still enciphered.
 */
#include "net/net_packing.h"

#include <algorithm>

#include "engine/core/convert.h"
#include "framework/storage/cipher.h"
#include "net/net_packing_json.h"
#include "net/net_packing_sproto.h"

using engine::AsText;
using engine::ByteOrder;
using engine::Bytes;
using engine::BytesView;

namespace {

constexpr std::string_view kTerminator = "\r\n\r\n";

void Append(Bytes& packet, BytesView bytes) {
  packet.insert(packet.end(), bytes.begin(), bytes.end());
}

// The bytes 0x0A and 0xFF give "0A-FF".
std::string HexPairs(BytesView bytes) {
  constexpr char digits[] = "0123456789ABCDEF";
  std::string text;
  for (const std::uint8_t byte : bytes) {
    if (!text.empty()) text += '-';
    text += digits[byte >> 4];
    text += digits[byte & 15];
  }
  return text;
}

}  // namespace

void NetPacking::Unpack(NetInbox& inbox, BytesView bytes) {
  inbox.bytes.Append(bytes);
  while (const std::optional<Bytes> frame = TakeFrame(inbox)) {
    // Set before the frame is handled, so the first five faults of a connection reach the log and
    // the sixth does not.
    logsFaults_ = inbox.allFaults < MostLoggedFaults;
    bool understood = false;
    engine::Guarded("handling a message", [&] { understood = HandleFrame(*frame); });
    // One understood message ends the row: 99 faults and a good message leave 0, while the
    // hundredth fault in a row throws.
    inbox.faults = understood ? 0 : inbox.faults + 1;
    inbox.allFaults += !understood;
    if (inbox.faults == MostFaults) throw BrokenStream("nothing of it can be understood");
  }
}

void NetPacking::Register(std::string_view name, const engine::TypeInfo& type) {
  const engine::TypeInfo* present = messages_.Get(name);
  if (present == &type) return;
  if (present) {
    return Log::Warning("msg package [" + std::string(name) + "] has been set: " +
                        std::string(present->Name()) + " -> " + std::string(type.Name()));
  }
  messages_.Set(name, &type);
}

bool NetPacking::Dispatch(const Args& message) {
  if (handlers_.Empty()) return false;
  handlers_.Emit(message);
  return true;
}

bool NetPacking::HandleFrame(BytesView payload) {
  Dispatch({AsText(Decrypt(payload))});
  // A text has no form to violate, so it counts as understood even without a handler.
  return true;
}

Bytes NetPacking::Encrypt(BytesView plain) const {
  return cipher_ ? cipher_->Encrypt(plain) : Bytes(plain.begin(), plain.end());
}

Bytes NetPacking::Decrypt(BytesView payload) const {
  return cipher_ ? cipher_->Decrypt(payload) : Bytes(payload.begin(), payload.end());
}

void NetPacking::LogParseError(const std::string& packing, const std::exception& error,
                               BytesView bytes) const {
  if (!logsFaults_) return;
  const BytesView logged = bytes.first(std::min(bytes.size(), MostLogged));
  Log::Error(packing + " parse error: " + error.what() + ", " + HexPairs(logged));
  Log::CurrentException(packing);
}

// ---- messages behind their length ----

Bytes NetPackingFramed::Pack(const Value& message) {
  const std::string text = engine::ToText(message);
  const Bytes payload = Encrypt(engine::AsBytes(text));
  // The length counts the enciphered bytes: a payload of 258 begins with 00 00 01 02.
  Bytes packet =
      engine::IntToBytes(static_cast<std::int32_t>(payload.size()), ByteOrder::BigEndian);
  Append(packet, payload);
  return packet;
}

std::optional<Bytes> NetPackingFramed::TakeFrame(NetInbox& inbox) {
  // The length leaves the queue before its payload has arrived, so it is kept in the inbox;
  // otherwise the next call would read payload bytes as a length.
  while (inbox.awaited == 0) {  // an empty message is none
    if (inbox.bytes.Length() < sizeof(std::int32_t)) return std::nullopt;
    const auto length = engine::BytesToInt<std::int32_t>(inbox.bytes.Take(sizeof(std::int32_t)),
                                                         ByteOrder::BigEndian);
    // Must come before the cast, which would turn -1 into a huge size that no payload reaches.
    CheckLength(length);
    inbox.awaited = static_cast<std::size_t>(length);
  }
  if (inbox.bytes.Length() < inbox.awaited) return std::nullopt;
  return inbox.bytes.Take(std::exchange(inbox.awaited, 0));
}

void NetPacking::CheckLength(std::int64_t length) {
  if (length >= 0 && length <= static_cast<std::int64_t>(MostBytes)) return;
  throw BrokenStream("a message can't be " + std::to_string(length) + " bytes long");
}

// ---- texts ----

NetPackingText& NetPackingText::Instance() {
  static NetPackingText packing;
  return packing;
}

Bytes NetPackingText::Pack(const Value& message) {
  const std::string text = engine::ToText(message);
  Bytes packet = Encrypt(engine::AsBytes(text));
  Append(packet, engine::AsBytes(kTerminator));
  return packet;
}

std::optional<Bytes> NetPackingText::TakeFrame(NetInbox& inbox) {
  const BytesView terminator = engine::AsBytes(kTerminator);
  for (;;) {
    const std::optional<std::size_t> end = inbox.bytes.IndexOf(terminator, inbox.searched);
    if (!end) {
      const std::size_t length = inbox.bytes.Length();
      // Without this limit a text that doesn't end would go on growing in the queue.
      CheckLength(static_cast<std::int64_t>(length));
      // The last three bytes may be the start of a terminator, so they are searched again: with
      // 100 bytes the next search begins at 97, with two at 0.
      inbox.searched = length - std::min(length, kTerminator.size() - 1);
      return std::nullopt;
    }
    inbox.searched = 0;
    std::optional<Bytes> text;
    if (*end > 0) text = inbox.bytes.Take(*end);
    inbox.bytes.Take(kTerminator.size());
    if (text) return text;  // an empty one is skipped
  }
}

NetPacking* NetPackingFactory::Create(std::string_view name) {
  if (name == "json") return &NetPackingJson::Instance();
  if (name == "text") return &NetPackingText::Instance();
  if (name == "sproto") return &NetPackingSproto::Instance();
  return nullptr;
}
