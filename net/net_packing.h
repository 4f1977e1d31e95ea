// Packings turn messages into packets and received bytes back into messages.
#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/core/bytes.h"
#include "engine/core/text_map.h"
#include "engine/core/type_info.h"
#include "framework/core/types.h"
#include "net/byte_queue.h"

class CipherBase;

// What one connection has received of a message that is not complete. It ends with the connection.
struct NetInbox {
  ByteQueue bytes;
  std::size_t awaited = 0;   // the length of the message, 0 until it is known
  std::size_t searched = 0;  // no message ends before here
  int faults = 0;            // messages in a row that could not be understood
  int allFaults = 0;
};

// Thrown when there is no sense in listening on: after bytes that can't begin a message, and after
// too many messages that are none.
class BrokenStream : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// There is one packing of each kind: all channels that use it share message classes, handlers and
// cipher.
class NetPacking {
 public:
  // Handlers hear of it after every message, whatever became of that.
  static constexpr std::string_view MessageHandled = "__msg";
  static constexpr std::size_t MostBytes = 8 << 20;  // of one message: a large saved game
  static constexpr int MostFaults = 100;             // in a row
  static constexpr int MostLoggedFaults = 5;         // of a connection

  virtual ~NetPacking() = default;

  const engine::Bytes& Heartbeat() const { return heartbeat_; }  // a packet; empty for none

  // Null leaves messages as they are.
  const std::shared_ptr<CipherBase>& Cipher() const { return cipher_; }
  virtual void SetCipher(std::shared_ptr<CipherBase> cipher) { cipher_ = std::move(cipher); }

  engine::Bytes Encrypt(engine::BytesView plain) const;
  engine::Bytes Decrypt(engine::BytesView payload) const;

  // The packet of a message; empty, with an error in the log, for what is none.
  virtual engine::Bytes Pack(const Value& message) = 0;

  // Takes what has arrived and handles each message that is complete. What fails is logged. Throws
  // BrokenStream.
  void Unpack(NetInbox& inbox, engine::BytesView bytes);

  // The class that messages of a name become. The first one stays.
  void Register(std::string_view name, const engine::TypeInfo& type);

  // Handlers get what becomes no message object: a name and a value, or only a text.
  void AddHandler(const EventCallback& handler) { handlers_.Add(handler); }
  bool Dispatch(const Args& message);  // false without a handler

 protected:
  // The next complete message, still enciphered.
  virtual std::optional<engine::Bytes> TakeFrame(NetInbox& inbox) = 0;
  // False when it could not be understood. Here it dispatches the text.
  virtual bool HandleFrame(engine::BytesView payload);

  const engine::TypeInfo* FindMessage(std::string_view name) const { return messages_.Get(name); }

  static void CheckLength(std::int64_t length);  // throws BrokenStream when none can be so long

  // Within a catch block. No more of a message is logged than it takes to understand the error, and
  // nothing when the connection has brought enough of them.
  static constexpr std::size_t MostLogged = 1000;  // bytes
  bool LogsFaults() const { return logsFaults_; }
  void LogParseError(const std::string& packing, const std::exception& error,
                     engine::BytesView bytes) const;

  engine::Bytes heartbeat_;

 private:
  std::shared_ptr<CipherBase> cipher_;
  bool logsFaults_ = true;
  engine::TextMap<const engine::TypeInfo*> messages_;
  engine::Listeners handlers_;
};

// Messages with their length in front of them: 4 bytes, the highest first.
class NetPackingFramed : public NetPacking {
 public:
  engine::Bytes Pack(const Value& message) override;

 protected:
  std::optional<engine::Bytes> TakeFrame(NetInbox& inbox) override;
};

// Texts that end in two line breaks.
class NetPackingText : public NetPacking {
 public:
  static NetPackingText& Instance();

  engine::Bytes Pack(const Value& message) override;

 protected:
  std::optional<engine::Bytes> TakeFrame(NetInbox& inbox) override;
};

class NetPackingFactory {
 public:
  // "json", "text" or "sproto"; null for any other name.
  static NetPacking* Create(std::string_view name);
};
