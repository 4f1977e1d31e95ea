// Digests, Base64, ciphers and the random bytes of keys and passwords. Bad input throws
// CryptoError.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/core/bytes.h"

namespace engine {

class CryptoError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

Bytes Md5(BytesView bytes);
Bytes Sha256(BytesView bytes);

// Strict: reading refuses other characters, blanks, and missing or misplaced "=".
std::string ToBase64(BytesView bytes);
Bytes FromBase64(std::string_view text);

// AES. The key's length decides between 128, 192 and 256 bits.
struct Aes {
  enum class Mode { Cbc = 1, Ecb, Ofb, Cfb, Cts };

  // Pkcs7 always adds 1 to 16 bytes and removes them again. Zeros fills up the last block and
  // removes nothing: whole blocks, and no bytes at all, stay as long as they are.
  enum class Padding { Pkcs7, Zeros };

  Bytes key;  // 16, 24 or 32 bytes
  Bytes iv;   // 16 bytes; not used by Ecb
  Mode mode = Mode::Cbc;
  Padding padding = Padding::Pkcs7;  // not used by Cts, which keeps the length (16 bytes or more)

  Bytes Encrypt(BytesView plain) const;
  Bytes Decrypt(BytesView cipher) const;
};

// RC4. Copy it right after the key to start the same key stream again.
class Rc4 {
 public:
  explicit Rc4(BytesView key);

  // Enciphers or deciphers in place. Each call counts its positions from zero and leaves the state
  // advanced, as the peers of our servers do.
  void Crypt(std::span<std::uint8_t> bytes);

 private:
  std::array<std::uint8_t, 256> state_;
};

// From the system's source, for keys and passwords. Game rules draw from their own generator.
Bytes SecureRandomBytes(std::size_t count);
std::uint32_t SecureRandomBelow(std::uint32_t limit);  // each of 0 to limit - 1 equally likely

}  // namespace engine
