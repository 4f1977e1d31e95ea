// Ciphers by the names that settings give them.
//
//   const auto cipher = CryptoUtil::CreateCipher("aes-256-cbc", passPhrase);
//   Send(cipher->Encrypt(payload));
#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "engine/core/bytes.h"
#include "engine/platform/crypto.h"
#include "framework/storage/dh_key_exchange.h"

class CipherBase {
 public:
  virtual ~CipherBase() = default;

  // Each text stands for itself: nothing is carried over from one to the next. Damaged bytes throw.
  virtual engine::Bytes Encrypt(engine::BytesView plain) const = 0;
  virtual engine::Bytes Decrypt(engine::BytesView cipher) const = 0;

  // Ignored by kinds that get their key another way.
  virtual void SetKey(engine::BytesView key) {}
  virtual void SetIV(engine::BytesView iv) {}

  // False while texts go through as they are.
  virtual bool IsKeyed() const { return true; }
};

// Chained blocks, padded by the standard way, unless its maker says otherwise.
class AesCipher : public CipherBase {
 public:
  explicit AesCipher(engine::Aes::Mode mode = engine::Aes::Mode::Cbc) { aes_.mode = mode; }

  engine::Bytes Encrypt(engine::BytesView plain) const override { return aes_.Encrypt(plain); }
  engine::Bytes Decrypt(engine::BytesView cipher) const override { return aes_.Decrypt(cipher); }
  void SetKey(engine::BytesView key) override { aes_.key.assign(key.begin(), key.end()); }
  void SetIV(engine::BytesView iv) override { aes_.iv.assign(iv.begin(), iv.end()); }

 private:
  engine::Aes aes_;
};

// RC4 under a key that was agreed on with the peer. Until then texts go through as they are.
class DhRc4Cipher : public CipherBase {
 public:
  const DhKeyExchange::KeyPair& Keys() const { return keys_; }  // made with the cipher
  void InstallKey(engine::BytesView key) { schedule_.emplace(key); }

  engine::Bytes Encrypt(engine::BytesView plain) const override;
  engine::Bytes Decrypt(engine::BytesView cipher) const override { return Encrypt(cipher); }
  bool IsKeyed() const override { return schedule_.has_value(); }

 private:
  DhKeyExchange::KeyPair keys_ = DhKeyExchange::MakeKeyPair();
  std::optional<engine::Rc4> schedule_;  // copied for each text, so that its stream starts anew
};

class CipherFactory {
 public:
  // "aes", "aes-256" or "aes-256-cbc": kind, key size in bits, mode. The key's own length goes
  // before the size. Null, with an error in the log, for an unknown kind.
  static std::unique_ptr<CipherBase> Create(std::string_view spec, engine::BytesView key = {},
                                            engine::BytesView iv = {});
};
