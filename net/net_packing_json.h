// The usual packing: each message is one JSON object with its name in "_id". Names with a class of
// their own become an object of it, and its Handle is called.
#pragma once

#include "net/net_packing.h"

class JsonObject;

class NetPackingJson : public NetPackingFramed {
 public:
  static NetPackingJson& Instance();

  void SetCipher(std::shared_ptr<CipherBase> cipher) override;

  // A text goes out as it is, any other message as its JSON text.
  engine::Bytes Pack(const Value& message) override;

 protected:
  bool HandleFrame(engine::BytesView payload) override;

 private:
  void HandleMessage(JsonObject& message);
};

// The text with the values of "token" and "pwd" masked, whether or not it is sound JSON.
std::string MaskSecrets(std::string text);
