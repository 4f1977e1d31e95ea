/*
 * Carries sproto messages: a header with tag and session, then a body, both packed, enciphered and
 * put behind a length of 2 bytes. A request that is sent leaves its tag and handler in pending_
 * under its session, and HandleMessage uses that entry to decode and deliver the reply. A packet
 * whose header has a type is a request of the server and goes to the handler of its tag. The
 * protocol has to be installed before either kind can be decoded.
 */
#include "net/net_packing_sproto.h"

#include <limits>

#include "engine/core/register.h"

using engine::ByteOrder;
using engine::Bytes;
using engine::BytesView;

namespace {

const auto message = engine::Register<PSproto, NetMessage>("PSproto");

std::string KindName(const Value& value) {
  if (const Object* object = value.As<Object>()) {
    return std::string(engine::TypeInfo::NameOf(*object));
  }
  return value.IsText() ? "text" : value.IsNone() ? "none" : "number";
}

}  // namespace

// ---- header and protocol ----

void SprotoPackageHeader::Encode(SprotoWriter& to) const {
  if (type) to.Integer(0, *type);
  if (session) to.Integer(1, *session);
}

void SprotoPackageHeader::Decode(const SprotoFields& from) {
  for (const SprotoField& field : from) {
    if (field.tag == 0) type = field.Integer();
    if (field.tag == 1) session = field.Integer();
  }
}

Ref<SprotoType> SprotoProtocol::Decode(int64_t tag, bool isResponse, BytesView bytes) const {
  const auto found = messages_.find(tag);
  if (found == messages_.end()) throw SprotoError("no message has the tag " + std::to_string(tag));
  // One tag stands for two classes, so the direction decides which is created.
  const Ref<SprotoType> body = isResponse ? found->second.response() : found->second.request();
  body->Decode(SprotoFields(bytes));
  return body;
}

// ---- messages ----

NetPacking* PSproto::GetNetPacking() const { return &NetPackingSproto::Instance(); }

Bytes PSproto::Encode() const {
  SprotoPackageHeader header;
  header.type = tag;
  header.session = session;
  Bytes plain = SprotoWriter::Encoded(header);
  const Bytes body = SprotoWriter::Encoded(*msg);
  plain.insert(plain.end(), body.begin(), body.end());
  const Bytes payload = GetNetPacking()->Encrypt(SprotoPack(plain));
  // The length has 16 bits: 65535 bytes still fit, but 65536 would be written as 0.
  if (payload.size() > std::numeric_limits<std::uint16_t>::max()) {
    Log::Error("NetPackingSproto pack error: " + std::to_string(payload.size()) +
               " bytes are too many for one message");
    return {};
  }
  Bytes packet =
      engine::IntToBytes(static_cast<std::uint16_t>(payload.size()), ByteOrder::BigEndian);
  packet.insert(packet.end(), payload.begin(), payload.end());
  return packet;
}

void PSproto::Handle() {
  // GetHandler returns a copy, so a handler may remove itself by its tag while it runs.
  const Handler byTag = NetPackingSproto::Instance().GetHandler(tag);
  (handler ? handler : byTag)(msg.get());
}

// ---- the packing ----

NetPackingSproto& NetPackingSproto::Instance() {
  static NetPackingSproto packing;
  return packing;
}

PSproto::Handler NetPackingSproto::GetHandler(int tag) const {
  const auto found = handlers_.find(tag);
  return found == handlers_.end() ? PSproto::Handler() : found->second;
}

Bytes NetPackingSproto::Pack(const Value& message) {
  if (const auto* whole = message.As<PSproto>()) return whole->Encode();
  // A bare body is wrapped with tag 0 and a new session.
  if (auto* body = message.As<SprotoType>()) return Make<PSproto>(body)->Encode();
  Log::Error("NetPackingSproto pack error: type error:" + KindName(message));
  return {};
}

std::optional<Bytes> NetPackingSproto::TakeFrame(NetInbox& inbox) {
  constexpr std::size_t headerSize = sizeof(std::uint16_t);
  while (inbox.bytes.Length() >= headerSize) {
    // Peek leaves the length in the queue until the whole message is there: after 00 05 and three
    // more bytes it holds 5 of 7, and the next call reads the length again.
    const auto length =
        engine::BytesToInt<std::uint16_t>(inbox.bytes.Peek(headerSize), ByteOrder::BigEndian);
    if (inbox.bytes.Length() < headerSize + length) break;
    inbox.bytes.Take(headerSize);
    if (length > 0) return inbox.bytes.Take(length);  // an empty message is none
  }
  return std::nullopt;
}

bool NetPackingSproto::HandleFrame(BytesView payload) {
  bool understood = false;
  try {
    HandleMessage(SprotoUnpack(Decrypt(payload)));
    understood = true;
  } catch (const std::exception& error) {
    // As it was received: nobody can tell the secrets in it from the rest.
    LogParseError("NetPackingSproto", error, payload);
  }
  Dispatch({MessageHandled});
  return understood;
}

void NetPackingSproto::HandleMessage(BytesView bytes) {
  SprotoPackageHeader header;
  const SprotoFields fields(bytes);
  header.Decode(fields);
  // Nothing separates header and body; the body begins where the header's fields end.
  const BytesView body = bytes.subspan(fields.Size());
  if (header.type) return Decode(*header.type, false, body)->Handle();

  // PSproto counts its sessions from 0, so -1 matches none of them.
  const int64_t session = header.session.value_or(-1);
  if (const auto pending = pending_.find(session); pending != pending_.end()) {
    // The reply carries no tag, so the stored one of the request selects the response class.
    const Ref<PSproto> reply = Decode(pending->second.tag, true, body);
    reply->handler = pending->second.handler;
    // Removed before Handle, so the session is used up whatever the handler does, and a second
    // packet with it goes to Dispatch.
    pending_.erase(pending);
    return reply->Handle();
  }
  if (Dispatch({session, engine::AsText(bytes), fields.Size()})) return;
  Log::Warning("NetPackingSproto parse error: no handler for " + std::to_string(session));
}

Ref<PSproto> NetPackingSproto::Decode(int64_t tag, bool isResponse, BytesView bytes) {
  if (!protocol) throw SprotoError("no protocol is installed");
  return Make<PSproto>(protocol->Decode(tag, isResponse, bytes), static_cast<int>(tag));
}
