// Digests by name.
#pragma once

#include <memory>
#include <string_view>

#include "engine/core/bytes.h"

class HashBase {
 public:
  virtual ~HashBase() = default;
  virtual engine::Bytes ComputeHash(engine::BytesView bytes) const = 0;
};

class Md5Hash : public HashBase {  // 16 bytes
 public:
  engine::Bytes ComputeHash(engine::BytesView bytes) const override;
};

class Sha256Hash : public HashBase {  // 32 bytes
 public:
  engine::Bytes ComputeHash(engine::BytesView bytes) const override;
};

class HashFactory {
 public:
  // "md5" or "sha256", in any case. Null, with an error in the log, for any other name.
  static std::unique_ptr<HashBase> Create(std::string_view name);
};
