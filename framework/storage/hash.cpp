/*
 * Turns a name into an object that computes a digest; both kinds hand the bytes to the engine and
 * keep no state between calls.
 */
#include "framework/storage/hash.h"

#include <string>

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/platform/crypto.h"

engine::Bytes Md5Hash::ComputeHash(engine::BytesView bytes) const { return engine::Md5(bytes); }

engine::Bytes Sha256Hash::ComputeHash(engine::BytesView bytes) const {
  return engine::Sha256(bytes);
}

std::unique_ptr<HashBase> HashFactory::Create(std::string_view name) {
  const std::string kind = engine::text::Lower(name);
  if (kind == "md5") return std::make_unique<Md5Hash>();
  if (kind == "sha256") return std::make_unique<Sha256Hash>();
  // The log shows the name as it was passed, not in lower case.
  engine::Log::Error("hash type " + std::string(name) + " not found.");
  return nullptr;
}
