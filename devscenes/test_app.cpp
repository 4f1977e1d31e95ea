// Goes through what the framework does with data, and writes each result into the log: JSON,
// records mapped to it, ciphers, digests, and members found by name.
#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/common_util.h"
#include "framework/core/reflection.h"
#include "framework/data/json.h"
#include "framework/data/json_mapper.h"
#include "framework/storage/crypto_util.h"

namespace {

// Waits until the app has started and then makes four tries one after the other, each with data of
// its own. Nothing is compared with an expected value; whoever runs the scene has to read the log.
// TestAppData is registered for two of the tries: its fields are filled from JSON and written
// back, and its static member is found by name.
void Print(const std::string& line) { Log::Info(line); }

// "0A-3F-…"
std::string Pairs(engine::BytesView bytes) {
  std::string text;
  for (const uint8_t byte : bytes) {
    // Set before each byte but the first, so no dash is left at the end.
    if (!text.empty()) text += '-';
    const engine::BytesView one(&byte, 1);
    for (const char digit : AppUtil::ToHex(one)) text += static_cast<char>(std::toupper(digit));
  }
  return text;
}

// Each member of a plain object on a line of its own.
std::string Indented(const std::string& json) {
  // Looks at single characters and knows nothing of quotes, so a comma or brace inside a value
  // would break the line as well.
  std::string text;
  for (const char c : json) {
    if (c == '}') text += '\n';
    text += c;
    if (c == '{' || c == ',') text += "\n  ";
  }
  return text;
}

struct TestAppData : Object {
  int i = 0;
  bool b = false;
  std::string s;
  float f = 0;
  // Belongs to the type and not to an object, which is why it is registered apart from the fields.
  static inline int x = 1000;
};
const auto dataType =
    engine::Register<TestAppData>("TestAppData")
        .Fields<&TestAppData::i, &TestAppData::b, &TestAppData::s, &TestAppData::f>()
        .Static("x", &TestAppData::x);

class TestApp : public engine::Script {
 protected:
  void OnStarted() override { StartTask(Run()); }

 private:
  static Task<> Run() {
    Task<> start = App::WaitStart();
    co_await start;
    TryJson();
    TryMapping();
    TryCipherAndHash();
    TryReflection();
  }

  static void TryJson() {
    const Ref<JsonObject> object = Make<JsonObject>();
    object->Add("2", "中国人");
    object->SetItem("3", "这个");
    object->SetItem("age", 1);
    const std::string text = JsonParser::ToJson(object);
    Print(text);
    const Ref<JsonObject> read = JsonParser::ParseAs<JsonObject>(text);
    Print(CommonUtil::ShortTypeName(*read) + " " + read->Text("2"));
    // Asks the first object and not the one read back, and gets a number as text.
    Print("age:" + object->Text("age"));
  }

  static void TryMapping() {
    // All values are texts here, while the fields are a number, a flag, a text and a fraction, so
    // the mapper has to convert them.
    const Ref<TestAppData> data =
        JsonMapper::FromText<TestAppData>(R"({"i":"1","b":"2","s":"3","f":"4.2"})");
    Print(AppUtil::Format("{0} {1} {2} {3}", {data->i, data->b, data->s, data->f}));
    Print(Indented(JsonMapper::ToText(data)));
    engine::TextMap<std::string> texts;
    texts.Set("a", "445");
    texts.Set("1", "afsdaf");
    Print(JsonMapper::ToText(engine::ValueTraits<decltype(texts)>::From(texts)));
  }

  static void TryCipherAndHash() {
    // AES-256 takes a key of 32 bytes and CBC a start of 16, which are the lengths of these two
    // texts. The sample has 33 bytes and so doesn't fill whole blocks.
    const engine::Bytes key = AppUtil::Utf8Bytes("58073169428517364908261735940682");
    const engine::Bytes start = AppUtil::Utf8Bytes("5807316942851736");
    const engine::Bytes sample = AppUtil::Utf8Bytes("The lamp is lit, the tea is warm.");
    Print(Pairs(CipherFactory::Create("aes-256-cbc", key, start)->Encrypt(sample)));
    const engine::Bytes hash = HashFactory::Create("sha256")->ComputeHash(sample);
    // SHA-256 gives 32 bytes whatever the input, so the log shows 32, then 32 pairs, then 44
    // characters of Base64.
    Print(std::to_string(hash.size()));
    Print(Pairs(hash));
    Print(CryptoUtil::ToBase64(hash));
  }

  static void TryReflection() {
    const engine::TypeInfo& type = *engine::TypeInfo::Of<TestAppData>();
    const engine::Member& member = *type.Find("x");
    // A static member needs no object, hence the null; the line reads "v:1000".
    Print("v:" + engine::ToText(member.Get(nullptr)));
    Log::Info("decl:" + std::string(member.owner->Name()));
  }
};
const auto type = engine::Register<TestApp, engine::Script>("TestApp");

}  // namespace
