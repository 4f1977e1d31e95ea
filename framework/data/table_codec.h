// How table files are kept on disk: as they are, or compressed and then enciphered. Those whose
// name begins with "en_" are always enciphered and never compressed.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/core/bytes.h"

class CipherBase;

class TableCodec {
 public:
  TableCodec() = default;
  // The algorithm as "aes-256-cbc"; key and start vector are digests of the pass phrase.
  TableCodec(std::string_view algorithm, std::string_view passPhrase, bool encoded);

  engine::Bytes Encode(engine::BytesView plain) const;
  engine::Bytes Decode(engine::BytesView bytes) const;
  engine::Bytes EncodeFile(std::string_view path, engine::BytesView plain) const;
  engine::Bytes DecodeFile(std::string_view path, engine::BytesView bytes) const;

 private:
  std::shared_ptr<const CipherBase> cipher_;
  bool encoded_ = false;
};
