// What is exchanged with the server. A class for each message, registered with its fields:
//
//   class CMailRead : public PJson {
//    public:
//     static inline const std::string sid = "503";
//     std::string email_id;
//   };
//   const auto type = engine::Register<CMailRead, PJson>("CMailRead")
//                         .Static("sid", &CMailRead::sid)
//                         .Fields<&CMailRead::email_id>();
//
// The reply to a request named C... is the class S... of the same name, under the request's id. The
// network system pairs them when it starts.
#pragma once

#include <cstdint>
#include <string>

#include "engine/core/bytes.h"
#include "framework/core/types.h"

class NetPacking;

class NetMessage : public Object {
 public:
  // Over the main channel; without a connection as soon as there is one.
  virtual void Send();
  virtual engine::Bytes Pack();
  virtual NetPacking* GetNetPacking() const { return nullptr; }

  // Acts on a received message.
  virtual void Handle() {}
};

// A message that travels as a JSON object of its registered fields.
class PJson : public NetMessage {
 public:
  // Its name in "_id": what it came with, else the `sid` of its class, else empty.
  std::string Id() const;
  void SetId(const std::string& id) { id_ = id; }

  NetPacking* GetNetPacking() const override;

 private:
  std::string id_;
};

// A reply.
class PJsonRet : public PJson {
 public:
  int32_t code = 0;  // 0 when all went well
  std::string err;
};
