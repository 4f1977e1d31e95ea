#include "framework/data/table_codec.h"

#include <array>

#include "engine/platform/compression.h"

namespace {

bool IsAlwaysEnciphered(std::string_view path) {
  return path.substr(path.find_last_of('/') + 1).starts_with("en_");  // npos + 1 is 0
}

engine::Aes::Mode ModeOf(std::string_view algorithm) {
  constexpr std::array<std::string_view, 5> modes{"cbc", "ecb", "ofb", "cfb", "cts"};
  for (size_t i = 0; i < modes.size(); ++i) {
    if (algorithm.ends_with(modes[i])) return static_cast<engine::Aes::Mode>(i + 1);
  }
  return engine::Aes::Mode::Cbc;
}

engine::Bytes Copy(engine::BytesView bytes) { return {bytes.begin(), bytes.end()}; }

}  // namespace

TableCodec::TableCodec(std::string_view algorithm, std::string_view passPhrase, bool encoded)
    : cipher_{.key = engine::Sha256(engine::AsBytes(passPhrase)),
              .iv = engine::Md5(engine::AsBytes(passPhrase)),
              .mode = ModeOf(algorithm)},
      encoded_(encoded) {}

engine::Bytes TableCodec::Encode(engine::BytesView plain) const {
  return encoded_ ? cipher_.Encrypt(engine::Compress(plain)) : Copy(plain);
}

engine::Bytes TableCodec::Decode(engine::BytesView bytes) const {
  return encoded_ ? engine::Decompress(cipher_.Decrypt(bytes)) : Copy(bytes);
}

engine::Bytes TableCodec::EncodeFile(std::string_view path, engine::BytesView plain) const {
  return IsAlwaysEnciphered(path) ? cipher_.Encrypt(plain) : Encode(plain);
}

engine::Bytes TableCodec::DecodeFile(std::string_view path, engine::BytesView bytes) const {
  return IsAlwaysEnciphered(path) ? cipher_.Decrypt(bytes) : Decode(bytes);
}
