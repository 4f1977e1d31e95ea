/*
 * Forwards to the hash and cipher factories, and keeps one hasher of each kind for the whole
 * program.
 */
#include "framework/storage/crypto_util.h"

#include "engine/platform/crypto.h"
#include "framework/core/app_util.h"

std::string CryptoUtil::ToBase64(engine::BytesView bytes) { return engine::ToBase64(bytes); }

const HashBase& CryptoUtil::Md5Hasher() {
  // Made at the first call and kept until the program ends, so the returned reference stays valid.
  static const std::unique_ptr<HashBase> hasher = HashFactory::Create("md5");
  return *hasher;
}

const HashBase& CryptoUtil::Sha256Hasher() {
  static const std::unique_ptr<HashBase> hasher = HashFactory::Create("sha256");
  return *hasher;
}

std::string CryptoUtil::Md5Hex(engine::BytesView bytes) { return AppUtil::ToHex(Md5(bytes)); }

std::unique_ptr<CipherBase> CryptoUtil::CreateCipher(std::string_view spec, engine::BytesView key,
                                                     engine::BytesView iv) {
  return CipherFactory::Create(spec, key, iv);
}

std::unique_ptr<CipherBase> CryptoUtil::CreateCipher(std::string_view spec,
                                                     std::string_view passPhrase) {
  const engine::BytesView phrase = engine::AsBytes(passPhrase);
  // SHA-256 gives a key of 32 bytes and MD5 a start value of 16, which is the AES block size.
  return CipherFactory::Create(spec, Sha256(phrase), Md5(phrase));
}
