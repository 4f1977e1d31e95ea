/*
 * Deciphers a payload, parses it as one JSON object and delivers it by its "_id": a registered
 * class is created, filled and told to Handle, any other name goes to the handlers. HandleFrame
 * catches the errors on the way, logs them with secrets masked and reports the message as not
 * understood. Outgoing messages get their cipher and length from NetPackingFramed.
 */
#include "net/net_packing_json.h"

#include "framework/data/json_mapper.h"
#include "framework/data/value_convert.h"
#include "net/net_message.h"

using engine::AsText;
using engine::Bytes;
using engine::BytesView;

namespace {

constexpr std::string_view kHeartbeatText = R"({"_id":"hb"})";

// The end of the value that begins at a place: a text with its quotes, or what goes up to the next
// comma or bracket. Texts inside texts have escaped quotes.
size_t EndOfValue(std::string_view text, size_t at) {
  at = std::min(text.find_first_not_of("\\ \t\r\n", at), text.size());
  if (at == text.size() || text[at] != '"') {
    return std::min(text.find_first_of(",}]", at), text.size());
  }
  for (++at; at < text.size(); ++at) {
    if (text[at] == '"') return at + 1;
    // Skips the escaped character, so that "a\"b" ends at its last quote and not at the middle
    // one.
    if (text[at] == '\\') ++at;
  }
  return text.size();
}

// A reply that can't be read is one that went wrong on the server: whoever waits for it hears so.
void TellOfFailure(const engine::TypeInfo& type) {
  constexpr int32_t kServerError = 1;
  // A fresh object, because the one that failed may be half filled.
  const Ref<Object> made = type.Create();
  auto* reply = dynamic_cast<PJsonRet*>(made.get());
  if (!reply) return;
  reply->code = kServerError;
  reply->Handle();
}

}  // namespace

std::string MaskSecrets(std::string text) {
  for (const std::string_view key : {"token", "pwd"}) {
    for (size_t at = text.find(key); at != text.npos; at = text.find(key, at)) {
      at = text.find_first_not_of("\\\" \t\r\n", at + key.size());
      if (at == text.npos) break;
      // {"token":"abc","n":1} becomes {"token":***,"n":1}; a key without a colon behind it is left
      // alone.
      if (text[at] == ':') text.replace(at + 1, EndOfValue(text, at + 1) - at - 1, "***");
    }
  }
  return text;
}

NetPackingJson& NetPackingJson::Instance() {
  static NetPackingJson packing;
  return packing;
}

void NetPackingJson::SetCipher(std::shared_ptr<CipherBase> cipher) {
  NetPackingFramed::SetCipher(std::move(cipher));
  // The heartbeat is enciphered like any message, so it is packed anew once the new cipher is in
  // place.
  heartbeat_ = Pack(kHeartbeatText);
}

Bytes NetPackingJson::Pack(const Value& message) {
  return NetPackingFramed::Pack(message.IsText() ? message : JsonParser::ToJson(message));
}

bool NetPackingJson::HandleFrame(BytesView payload) {
  std::string text;
  bool understood = false;
  try {
    text = AsText(Decrypt(payload));
    const Ref<JsonObject> message = JsonParser::ParseAs<JsonObject>(text);
    if (!message) throw std::invalid_argument("no JSON object");
    HandleMessage(*message);
    understood = true;
  } catch (const std::exception& error) {
    // The cut comes first: a value that it leaves without a closing quote is masked up to the end.
    // When deciphering failed, the text is still empty and the payload is logged instead.
    text = MaskSecrets(text.substr(0, MostLogged));
    if (LogsFaults()) Log::Error("NetPackingJson parse error:" + text);
    LogParseError("NetPackingJson", error, text.empty() ? payload : engine::AsBytes(text));
  }
  Dispatch({MessageHandled});
  return understood;
}

void NetPackingJson::HandleMessage(JsonObject& message) {
  const Value id = message.Item("_id");
  if (id.IsNone()) throw std::invalid_argument("no _id");
  const std::string name = ValueConvert::ToString(id);
  if (const engine::TypeInfo* type = FindMessage(name)) {
    const Ref<Object> made = type->Create();
    auto* reply = dynamic_cast<NetMessage*>(made.get());
    if (!reply) throw std::invalid_argument(std::string(type->Name()) + " is no message");
    // Handle stays outside this try, so a Handle that throws is not followed by a second one from
    // TellOfFailure.
    try {
      JsonMapper::FillKnown(*reply, message);
    } catch (const std::exception&) {
      TellOfFailure(*type);
      throw;
    }
    reply->Handle();
  } else if (!Dispatch({name, &message})) {
    Log::Warning("NetPackingJson parse error: no handler for " + name);
  }
}
