/*
 * Turns table bytes into their stored form and back, where the path decides first and the encoded
 * flag only for the remaining files.
 */
#include "framework/data/table_codec.h"

#include <stdexcept>

#include "engine/platform/compression.h"
#include "engine/platform/crypto.h"
#include "framework/storage/cipher.h"

namespace {

bool IsAlwaysEnciphered(std::string_view path) {
  // Only the last part of the path counts: "data/en_items" matches, "en_data/items" does not.
  return path.substr(path.find_last_of('/') + 1).starts_with("en_");  // npos + 1 is 0
}

engine::Bytes Copy(engine::BytesView bytes) { return {bytes.begin(), bytes.end()}; }

}  // namespace

TableCodec::TableCodec(std::string_view algorithm, std::string_view passPhrase, bool encoded)
    : encoded_(encoded) {
  const engine::BytesView phrase = engine::AsBytes(passPhrase);
  // SHA-256 gives 32 bytes for the key and MD5 gives 16 for the start vector, the sizes that
  // AES-256 in CBC mode takes.
  cipher_ = CipherFactory::Create(algorithm, engine::Sha256(phrase), engine::Md5(phrase));
  if (!cipher_) throw std::invalid_argument("no cipher for tables: " + std::string(algorithm));
}

engine::Bytes TableCodec::Encode(engine::BytesView plain) const {
  // Compressing comes first because enciphered bytes hardly shrink; Decode has to undo the two in
  // reverse.
  return encoded_ ? cipher_->Encrypt(engine::Compress(plain)) : Copy(plain);
}

engine::Bytes TableCodec::Decode(engine::BytesView bytes) const {
  return encoded_ ? engine::Decompress(cipher_->Decrypt(bytes)) : Copy(bytes);
}

engine::Bytes TableCodec::EncodeFile(std::string_view path, engine::BytesView plain) const {
  return IsAlwaysEnciphered(path) ? cipher_->Encrypt(plain) : Encode(plain);
}

engine::Bytes TableCodec::DecodeFile(std::string_view path, engine::BytesView bytes) const {
  return IsAlwaysEnciphered(path) ? cipher_->Decrypt(bytes) : Decode(bytes);
}
