// Enciphers a few bytes with RC4 and deciphers them again, and writes each step into the log.
#include "engine/core/register.h"
#include "engine/platform/crypto.h"
#include "engine/scene/script.h"
#include "framework/core/app_util.h"
#include "framework/data/json.h"

namespace {

void PrintBytes(engine::BytesView bytes) {
  std::string line;
  for (const uint8_t byte : bytes) line += std::to_string(byte) + " ";
  Log::Info(line);
}

class RC4Test : public engine::Script {
 protected:
  void OnStarted() override {
    const engine::Bytes key{7, 171, 64, 12, 200, 33, 90, 1, 255, 18, 76, 143, 5};
    engine::Bytes data{10, 20, 30, 40, 50, 60, 70, 80, 90};
    Log::Info(AppUtil::Format("pData={0}\n", {Make<JsonArray>(Args(data.begin(), data.end()))}));
    PrintBytes(data);
    PrintBytes(key);

    engine::Rc4 cipher(key);
    engine::Rc4 decipher = cipher;  // before its first use: both sides begin with the same stream
    Log::Info("已经初始化，现在加密:\n\n");
    cipher.Crypt(data);
    PrintBytes(data);
    Log::Info("已经加密，现在解密:\n\n");
    decipher.Crypt(data);
    PrintBytes(data);
  }
};

const auto type = engine::Register<RC4Test, engine::Script>("RC4Test");

}  // namespace
