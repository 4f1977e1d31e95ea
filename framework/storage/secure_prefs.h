// Small values that outlive the program, out of casual sight: names are stored as digests, values
// enciphered.
//
// Main thread only. A missing key reads as the default, a number that can't be read as 0. A damaged
// entry throws.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/bytes.h"

class SecurePrefs {
 public:
  static int32_t GetInt(std::string_view key, int32_t fallback = 0);
  static int64_t GetLong(std::string_view key, int64_t fallback = 0);
  static float GetFloat(std::string_view key, float fallback = 0);
  static std::string GetString(std::string_view key, std::string_view fallback = {});
  static std::optional<engine::Bytes> GetBytes(std::string_view key);

  static void SetInt(std::string_view key, int32_t value);
  static void SetLong(std::string_view key, int64_t value);
  static void SetFloat(std::string_view key, float value);
  static void SetString(std::string_view key, std::string_view value);
  static void SetBytes(std::string_view key, const std::optional<engine::Bytes>& value);

  // At the start: small entries that are damaged give way to their defaults, for good. Saved games
  // stay, and their readers see to them.
  static void ForgetDamaged();
  static std::string GetDamaged(std::string_view key);  // as it lies in the store

  // Texts in a file of their own beside the store: what damages one leaves the other. They lie on
  // the disk at once; an empty one removes the file.
  static std::string GetApart(std::string_view key);
  static void SetApart(std::string_view key, std::string_view text);

  // What outlives a life (achievements, inheritance, the best lives, what the guide has told, name
  // and face, the account) has a copy in a file of its own, too, which follows with each Save(). At
  // the start, what the store lacks is taken from there.
  static void TakeMissing();

  // Brings everything to the disk now; the end of the program does it too.
  static void Save();
};
