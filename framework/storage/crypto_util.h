// Digests, Base64 and ciphers in one call.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/core/bytes.h"
#include "framework/storage/cipher.h"
#include "framework/storage/hash.h"

// Gathers digests, Base64 and cipher creation behind static calls, so that callers need no object
// of their own. The digest calls go through two shared hashers, and the hexadecimal form is built
// on the MD5 bytes. Both ways to create a cipher end in CipherFactory, so an unknown kind gives
// null here too.
class CryptoUtil {
 public:
  static std::string ToBase64(engine::BytesView bytes);

  static const HashBase& Md5Hasher();
  static const HashBase& Sha256Hasher();
  static engine::Bytes Md5(engine::BytesView bytes) { return Md5Hasher().ComputeHash(bytes); }
  static engine::Bytes Sha256(engine::BytesView bytes) { return Sha256Hasher().ComputeHash(bytes); }
  static std::string Md5Hex(engine::BytesView bytes);  // 32 lower-case digits
  static std::string Md5Hex(std::string_view text) { return Md5Hex(engine::AsBytes(text)); }

  static std::unique_ptr<CipherBase> CreateCipher(std::string_view spec, engine::BytesView key,
                                                  engine::BytesView iv);
  // Key and start value are digests of the pass phrase.
  static std::unique_ptr<CipherBase> CreateCipher(std::string_view spec,
                                                  std::string_view passPhrase);
};
