// The packing for servers that speak sproto: 2 bytes with the length, the highest first, then the
// packed header and body. A reply finds its request by the session that both carry.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <typeindex>

#include "net/net_message.h"
#include "net/net_packing.h"
#include "net/sproto.h"

// What stands in front of each body.
class SprotoPackageHeader : public SprotoType {
 public:
  std::optional<int64_t> type;  // the tag of a request; a reply has none
  std::optional<int64_t> session;

  void Encode(SprotoWriter& to) const override;
  void Decode(const SprotoFields& from) override;
};

// The messages that both sides know. Each is a class that names its two bodies:
//
//   struct Login { using Request = ...; using Response = ...; };
//   protocol->Add<Login>(1);
class SprotoProtocol {
 public:
  template <class Message>
  void Add(int tag) {
    messages_[tag] = {[] { return Ref<SprotoType>(Make<typename Message::Request>()); },
                      [] { return Ref<SprotoType>(Make<typename Message::Response>()); }};
    tags_[typeid(Message)] = tag;
  }

  template <class Message>
  int TagOf() const {  // -1 when it is unknown
    const auto found = tags_.find(typeid(Message));
    return found == tags_.end() ? -1 : found->second;
  }

  // Throws for an unknown tag.
  Ref<SprotoType> Decode(int64_t tag, bool isResponse, engine::BytesView bytes) const;

 private:
  struct Bodies {
    Ref<SprotoType> (*request)();
    Ref<SprotoType> (*response)();
  };
  std::map<int64_t, Bodies> messages_;
  std::map<std::type_index, int> tags_;
};

// A sproto message: a body and what belongs to its header.
class PSproto : public NetMessage {
 public:
  using Handler = engine::Delegate<void(SprotoType* body)>;

  explicit PSproto(Ref<SprotoType> body, int tag = 0) : msg(std::move(body)), tag(tag) {}

  Ref<SprotoType> msg;
  int tag;
  int session = sessionCount++;  // received messages take one too
  Handler handler;

  NetPacking* GetNetPacking() const override;
  engine::Bytes Encode() const;  // the packet; empty, with an error in the log, when it is too long

  // Hands the body to the message's own handler, else to that of its tag.
  void Handle() override;

  // Sends a request of the protocol; the handler gets the reply.
  template <class Message>
  static void Send(const Ref<SprotoType>& body, const Handler& handler);

 private:
  static inline int sessionCount = 0;
};

class NetPackingSproto : public NetPacking {
 public:
  static NetPackingSproto& Instance();

  // Both sides' messages. Whoever uses this packing installs it first.
  static inline std::unique_ptr<SprotoProtocol> protocol;

  // A PSproto, or any sproto value.
  engine::Bytes Pack(const Value& message) override;

  // Who gets the reply of a session.
  void AddSession(int tag, int64_t session, const PSproto::Handler& handler) {
    pending_[session] = {tag, handler};
  }

  // Who gets the server's requests.
  template <class Message>
  void SetHandler(const PSproto::Handler& handler) {
    handlers_[TagOf<Message>()] = handler;
  }
  template <class Message>
  void RemoveHandler() {
    handlers_.erase(TagOf<Message>());
  }
  PSproto::Handler GetHandler(int tag) const;

  template <class Message>
  static int TagOf() {
    return protocol ? protocol->TagOf<Message>() : -1;
  }

 protected:
  std::optional<engine::Bytes> TakeFrame(NetInbox& inbox) override;
  bool HandleFrame(engine::BytesView payload) override;

 private:
  struct Pending {
    int tag = 0;
    PSproto::Handler handler;
  };
  void HandleMessage(engine::BytesView bytes);
  static Ref<PSproto> Decode(int64_t tag, bool isResponse, engine::BytesView bytes);

  std::map<int64_t, Pending> pending_;  // by session
  std::map<int, PSproto::Handler> handlers_;
};

template <class Message>
void PSproto::Send(const Ref<SprotoType>& body, const Handler& handler) {
  const int tag = NetPackingSproto::TagOf<Message>();
  if (tag < 0) return Log::Error("sproto: the protocol has no such message");
  const Ref<PSproto> message = Make<PSproto>(body, tag);
  NetPackingSproto::Instance().AddSession(tag, message->session, handler);
  message->NetMessage::Send();
}
