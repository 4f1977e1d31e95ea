/*
 * Turns a text such as "aes-256-cbc" into a cipher: the part before the first dash picks the
 * class, and key and start value are set afterwards through the base class.
 */
#include "framework/storage/cipher.h"

#include <algorithm>
#include <string>

#include "engine/core/log.h"
#include "engine/core/numbers.h"
#include "engine/core/text.h"

using engine::Aes;
using engine::Bytes;
using engine::BytesView;

namespace {

// The order counts: ModeOf adds 1 to the position, so "ofb" at 2 becomes mode 3.
constexpr std::string_view kModes[] = {"cbc", "ecb", "ofb", "cfb", "cts"};  // as in Aes::Mode

Aes::Mode ModeOf(const std::string& name) {
  const auto found = std::ranges::find(kModes, engine::text::Lower(name));
  if (found == std::end(kModes)) return Aes::Mode::Cbc;
  return static_cast<Aes::Mode>(found - std::begin(kModes) + 1);
}

std::unique_ptr<CipherBase> CreateAes(const std::vector<std::string>& parts) {
  // The size must be a number but isn't used further, so "aes-cbc" throws instead of choosing a
  // mode.
  if (parts.size() > 1 && !engine::ParseLong(parts[1])) {
    throw std::invalid_argument("no key size: " + parts[1]);
  }
  return std::make_unique<AesCipher>(parts.size() > 2 ? ModeOf(parts[2]) : Aes::Mode::Cbc);
}

}  // namespace

// RC4 is its own inverse, which is why Decrypt calls this as well.
Bytes DhRc4Cipher::Encrypt(BytesView plain) const {
  Bytes bytes(plain.begin(), plain.end());
  if (schedule_) engine::Rc4(*schedule_).Crypt(bytes);
  return bytes;
}

std::unique_ptr<CipherBase> CipherFactory::Create(std::string_view spec, BytesView key,
                                                  BytesView iv) {
  const std::vector<std::string> parts = engine::text::Split(spec, '-');
  const std::string kind = engine::text::Lower(parts[0]);
  std::unique_ptr<CipherBase> cipher;
  if (kind == "aes") cipher = CreateAes(parts);
  if (kind == "dh") cipher = std::make_unique<DhRc4Cipher>();
  if (!cipher) {
    engine::Log::Error("crypt type " + std::string(spec) + " not found.");
    return nullptr;
  }
  if (!key.empty()) cipher->SetKey(key);
  if (!iv.empty()) cipher->SetIV(iv);
  return cipher;
}
