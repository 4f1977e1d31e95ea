#include "framework/storage/secure_prefs.h"

#include <stdexcept>

#include "engine/core/log.h"
#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/core/text_map.h"
#include "engine/platform/crypto.h"
#include "engine/platform/files.h"
#include "engine/platform/preferences.h"
#include "framework/data/settings.h"
#include "framework/storage/crypto_util.h"

using engine::Aes;
using engine::Bytes;
using engine::Preferences;

namespace {

// Zeros fill up the last block only. Reading can't tell them from zeros at the end of a text, so
// all of them go.
const Aes& Cipher() {
  static const Aes cipher{.key = engine::CopyBytes(Settings::Text("prefs.keyText")),
                          .iv = engine::FromBase64(Settings::Text("prefs.ivText")),
                          .padding = Aes::Padding::Zeros};
  return cipher;
}

std::string Encrypt(std::string_view text) {
  return engine::ToBase64(Cipher().Encrypt(engine::AsBytes(text)));
}

std::string Decrypt(std::string_view stored) {
  const Bytes plain = Cipher().Decrypt(engine::FromBase64(stored));
  const std::string_view text = engine::AsText(plain);
  return std::string(text.substr(0, text.find_last_not_of('\0') + 1));
}

// Options are read within the loops of a round, so the digests of the keys and the plain texts of
// small values are kept. Saved games are too large for that, and seldom read.
constexpr size_t kLargestKept = 4096;

// The cipher turns one wrong byte into sixteen, which are hardly ever a text.
bool IsSound(const std::string& key, const std::string& stored) {
  return engine::Guarded("the preference " + key, [&stored] {
    constexpr char32_t kBroken = 0xFFFD;
    const std::string text = Decrypt(stored);
    for (size_t at = 0, next = 0; at < text.size(); at = next) {
      const bool isBroken = engine::text::Next(text, next) == kBroken && next == at + 1;
      if (isBroken) throw std::invalid_argument("it is no text");  // longer: it was written so
    }
  });
}

struct Entry {
  std::string storedKey;
  std::string stored;  // the text in the store that `plain` belongs to
  std::string plain;
};

Entry& EntryOf(std::string_view key) {
  static engine::TextMap<Entry> entries;
  if (Entry* known = entries.Find(key)) return *known;
  entries.Set(key, {CryptoUtil::Md5Hex(key), {}, {}});
  return *entries.Find(key);
}

// Empty when the store has no such key.
std::optional<std::string> Read(std::string_view key) {
  Entry& entry = EntryOf(key);
  const std::string* stored = Preferences::Shared().Find(entry.storedKey);
  if (!stored) return std::nullopt;
  if (stored->size() > kLargestKept) return Decrypt(*stored);
  if (*stored != entry.stored) {
    entry.plain = Decrypt(*stored);
    entry.stored = *stored;
  }
  return entry.plain;
}

void Write(std::string_view key, std::string_view text) {
  Preferences::Shared().Set(EntryOf(key).storedKey, Encrypt(text));
}

std::string FileOf(std::string_view key) {
  return engine::Files::PersistentFolder() + std::string(key) + ".save";
}

// With their version: records without one count as old, and go.
constexpr std::string_view kLasting[] = {"achieve", "inherit", "version", "score_0", "score_1",
                                         "guide",   "name",    "icon",    "sex",     "acc_rid",
                                         "acc_pwd", "vip",     "item"};
constexpr std::string_view kLastingFile = "player";

// As it lies in the store: a line for each, its key and its text.
std::string Lasting() {
  std::string lines;
  for (const std::string_view key : kLasting) {
    const std::string& storedKey = EntryOf(key).storedKey;
    const std::string* stored = Preferences::Shared().Find(storedKey);
    if (stored) lines += storedKey + ' ' + *stored + '\n';
  }
  return lines;
}

}  // namespace

int32_t SecurePrefs::GetInt(std::string_view key, int32_t fallback) {
  const std::optional<std::string> text = Read(key);
  if (!text) return fallback;
  const int64_t number = engine::ParseLong(*text).value_or(0);
  return number == engine::Saturate(number) ? static_cast<int32_t>(number) : 0;
}

int64_t SecurePrefs::GetLong(std::string_view key, int64_t fallback) {
  const std::optional<std::string> text = Read(key);
  return text ? engine::ParseLong(*text).value_or(0) : fallback;
}

float SecurePrefs::GetFloat(std::string_view key, float fallback) {
  const std::optional<std::string> text = Read(key);
  return text ? static_cast<float>(engine::ParseDouble(*text).value_or(0)) : fallback;
}

std::string SecurePrefs::GetString(std::string_view key, std::string_view fallback) {
  return Read(key).value_or(std::string(fallback));
}

std::optional<Bytes> SecurePrefs::GetBytes(std::string_view key) {
  const std::string* stored = Preferences::Shared().Find(EntryOf(key).storedKey);
  if (!stored || stored->empty()) return std::nullopt;
  return engine::FromBase64(*stored);
}

void SecurePrefs::SetInt(std::string_view key, int32_t value) { Write(key, std::to_string(value)); }

void SecurePrefs::SetLong(std::string_view key, int64_t value) {
  Write(key, std::to_string(value));
}

void SecurePrefs::SetFloat(std::string_view key, float value) {
  Write(key, engine::GeneralText(value));
}

void SecurePrefs::SetString(std::string_view key, std::string_view value) { Write(key, value); }

void SecurePrefs::SetBytes(std::string_view key, const std::optional<Bytes>& value) {
  Preferences::Shared().Set(EntryOf(key).storedKey, value ? engine::ToBase64(*value) : "");
}

void SecurePrefs::ForgetDamaged() {
  Preferences& store = Preferences::Shared();
  for (const std::string& key : store.Keys()) {
    const std::string* stored = store.Find(key);
    if (!stored || stored->size() > kLargestKept) continue;
    if (!IsSound(key, *stored)) store.Remove(key);
  }
}

std::string SecurePrefs::GetDamaged(std::string_view key) {
  return Preferences::Shared().Get(EntryOf(key).storedKey);
}

std::string SecurePrefs::GetApart(std::string_view key) {
  const std::string file = FileOf(key);
  return engine::Files::Exists(file) ? Decrypt(engine::Files::ReadText(file)) : "";
}

void SecurePrefs::SetApart(std::string_view key, std::string_view text) {
  if (text.empty()) return engine::Files::Delete(FileOf(key));
  engine::Files::Write(FileOf(key), engine::AsBytes(Encrypt(text)));
}

// As with small entries, what can't be deciphered counts as missing.
void SecurePrefs::TakeMissing() {
  std::string copy;
  engine::Guarded("the copy of what outlives a life", [&copy] { copy = GetApart(kLastingFile); });
  for (const std::string& line : engine::text::Split(copy, '\n')) {
    const size_t end = line.find(' ');
    if (end == line.npos) continue;
    const std::string key = line.substr(0, end);
    const std::string* stored = Preferences::Shared().Find(key);
    if (!stored || !IsSound(key, *stored)) {
      Preferences::Shared().Set(key, line.substr(end + 1));
    }
  }
}

void SecurePrefs::Save() {
  if (!Preferences::Shared().Flush()) return;
  static std::string written;
  const std::string lasting = Lasting();
  if (lasting == written && engine::Files::Exists(FileOf(kLastingFile))) return;
  engine::Guarded("the copy of what outlives a life", [&lasting] {
    SetApart(kLastingFile, lasting);
    written = lasting;
  });
}
