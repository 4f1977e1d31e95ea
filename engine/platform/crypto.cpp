/*
 * Turns byte arrays into digests, Base64 text and enciphered text, and draws random numbers, with
 * OpenSSL doing the digests, AES and randomness. Aes::Encrypt and Aes::Decrypt choose between two
 * paths: Cts goes through RunStealing in one piece, the other modes cut the text into blocks of 16
 * bytes and do the padding here. Both paths end in an AesPass, which checks key and start value
 * and then carries the cipher's chain from one Run to the next. Base64 and RC4 are worked out in
 * plain code. Failures surface as CryptoError.
 */
#include "engine/platform/crypto.h"

#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <climits>
#include <limits>
#include <memory>
#include <numeric>
#include <utility>

namespace engine {
namespace {

// The block size of AES, which is also the length of its start value and the largest count of
// padding bytes.
constexpr std::size_t kBlock = 16;

// The result is sized from the digest itself, 16 bytes for MD5 and 32 for SHA-256, so OpenSSL
// needs no room beyond it.
Bytes Digest(const EVP_MD* kind, BytesView bytes) {
  Bytes digest(static_cast<std::size_t>(EVP_MD_get_size(kind)));
  if (EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, kind, nullptr) != 1) {
    throw CryptoError("this digest is not available");
  }
  return digest;
}

// ---- Base64 ----

constexpr std::string_view kBase64 =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// The reverse of kBase64, indexed by the byte: 'A' gives 0, '/' gives 63, and -1 marks a character
// that is foreign to the alphabet.
constexpr std::array<std::int8_t, 256> kBase64Values = [] {
  std::array<std::int8_t, 256> values{};
  values.fill(-1);
  for (std::size_t i = 0; i < kBase64.size(); ++i) {
    values[static_cast<std::uint8_t>(kBase64[i])] = static_cast<std::int8_t>(i);
  }
  return values;
}();

// ---- AES ----

class AesPass {
 public:
  AesPass(const Aes& aes, bool encrypt) {
    const std::string name = CipherName(aes);
    cipher_.reset(EVP_CIPHER_fetch(nullptr, name.c_str(), nullptr));
    context_.reset(EVP_CIPHER_CTX_new());
    if (!cipher_ || !context_) throw CryptoError(name + " is not available");
    // OpenSSL gets a bare pointer to the start value and reads 16 bytes from it, so a shorter one
    // has to be refused before the init call.
    if (aes.mode != Aes::Mode::Ecb && aes.iv.size() != kBlock) {
      throw CryptoError("the start value of a cipher must have 16 bytes");
    }
    char swapped[] = "CS3";  // the last two blocks always change places
    const OSSL_PARAM stealing[] = {
        OSSL_PARAM_construct_utf8_string(OSSL_CIPHER_PARAM_CTS_MODE, swapped, 0),
        OSSL_PARAM_construct_end()};
    Check(EVP_CipherInit_ex2(context_.get(), cipher_.get(), aes.key.data(), aes.iv.data(), encrypt,
                             aes.mode == Aes::Mode::Cts ? stealing : nullptr));
    // With padding on, OpenSSL would hold back the last block when deciphering until a final call,
    // which Run does not make. Encrypt and Decrypt handle the padding themselves.
    Check(EVP_CIPHER_CTX_set_padding(context_.get(), 0));
  }

  // Needs room for from.size() bytes at `to`. A further call goes on with the chain where the last
  // one stopped. Pieces of 2^30 bytes are a multiple of 16, so a cut falls between two blocks.
  void Run(BytesView from, std::uint8_t* to) {
    while (!from.empty()) {
      // The library counts in int.
      const std::size_t count = std::min<std::size_t>(from.size(), std::size_t{1} << 30);
      int written = 0;
      Check(EVP_CipherUpdate(context_.get(), to, &written, from.data(), static_cast<int>(count)));
      to += written;
      from = from.subspan(count);
    }
  }

 private:
  static std::string CipherName(const Aes& aes) {
    static constexpr const char* kModes[] = {"CBC", "ECB", "OFB", "CFB", "CBC-CTS"};
    // Mode counts from 1. A value of 0 wraps round to a huge number here and fails the range check
    // along with those that are too large.
    const std::size_t mode = static_cast<std::size_t>(aes.mode) - 1;
    if (mode >= std::size(kModes)) throw CryptoError("unknown cipher mode");
    const std::size_t length = aes.key.size();
    if (length != 16 && length != 24 && length != 32) {
      throw CryptoError("the key of a cipher must have 16, 24 or 32 bytes");
    }
    // A key of 32 bytes in mode Cbc gives "AES-256-CBC".
    return "AES-" + std::to_string(length * 8) + "-" + kModes[mode];
  }

  static void Check(int result) {
    if (result != 1) throw CryptoError("the cipher refused its input");
  }

  struct Free {
    void operator()(EVP_CIPHER* cipher) const { EVP_CIPHER_free(cipher); }
    void operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }
  };
  std::unique_ptr<EVP_CIPHER, Free> cipher_;
  std::unique_ptr<EVP_CIPHER_CTX, Free> context_;
};

// Ciphertext stealing swaps the last two blocks, so it needs the whole text in one call.
Bytes RunStealing(const Aes& aes, bool encrypt, BytesView text) {
  // No text gives no text, before the key or the start value is looked at.
  if (text.empty()) return {};
  if (text.size() < kBlock || text.size() > INT_MAX) {
    throw CryptoError("this cipher mode takes texts of 16 bytes or more");
  }
  Bytes result(text.size());
  AesPass(aes, encrypt).Run(text, result.data());
  return result;
}

// How many of the last block's bytes are padding.
std::size_t PaddingOf(const Bytes& plain) {
  // Empty text counts as 0 and is refused. Otherwise the last byte names the count, and that many
  // bytes at the end must repeat it: a text ending in 3 3 3 has three bytes of padding, one ending
  // in 7 3 3 is damaged.
  const std::size_t count = plain.empty() ? 0 : plain.back();
  const bool good = count >= 1 && count <= kBlock &&
                    std::all_of(plain.end() - static_cast<std::ptrdiff_t>(count), plain.end(),
                                [count](std::uint8_t byte) { return byte == count; });
  if (!good) throw CryptoError("the enciphered text is damaged, or made with another key");
  return count;
}

}  // namespace

Bytes Md5(BytesView bytes) { return Digest(EVP_md5(), bytes); }

Bytes Sha256(BytesView bytes) { return Digest(EVP_sha256(), bytes); }

std::string ToBase64(BytesView bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (std::size_t i = 0; i < bytes.size(); i += 3) {
    const std::size_t count = std::min<std::size_t>(3, bytes.size() - i);
    // Three bytes form 24 bits, read out as four values of 6 bits. The single byte 0x4D becomes
    // 0x4D0000, whose first values are 19 and 16, so the text is "TQ==".
    std::uint32_t group = static_cast<std::uint32_t>(bytes[i]) << 16;
    if (count > 1) group |= static_cast<std::uint32_t>(bytes[i + 1]) << 8;
    if (count > 2) group |= bytes[i + 2];
    text += kBase64[group >> 18];
    text += kBase64[group >> 12 & 63];
    text += count > 1 ? kBase64[group >> 6 & 63] : '=';
    text += count > 2 ? kBase64[group & 63] : '=';
  }
  return text;
}

Bytes FromBase64(std::string_view text) {
  if (text.size() % 4 != 0) throw CryptoError("a Base64 text has a length divisible by 4");
  std::size_t missing = 0;
  // At most two "=" are taken off. A third one, or one in the middle, reaches the loop below and
  // is refused as a foreign character.
  while (missing < 2 && text.ends_with('=')) {
    text.remove_suffix(1);
    ++missing;
  }
  Bytes bytes;
  bytes.reserve(text.size() / 4 * 3 + 2);
  std::uint32_t group = 0;
  int bits = 0;
  for (const char c : text) {
    const int value = kBase64Values[static_cast<std::uint8_t>(c)];
    if (value < 0) throw CryptoError("a Base64 text holds a foreign character");
    // Old bits may run out at the top of `group`: fewer than 8 unread bits are left after each
    // round, and the cast to one byte cuts off what lies above.
    group = group << 6 | static_cast<std::uint32_t>(value);
    bits += 6;
    if (bits < 8) continue;
    bits -= 8;
    bytes.push_back(static_cast<std::uint8_t>(group >> bits));
  }
  return bytes;
}

Bytes Aes::Encrypt(BytesView plain) const {
  if (mode == Mode::Cts) return RunStealing(*this, true, plain);
  // With 20 bytes `whole` is 16 and `rest` 4, so Pkcs7 adds 12 bytes of value 12. With 16 bytes
  // `rest` is 0, and Pkcs7 still adds a block of sixteen 16s, without which PaddingOf could not
  // tell padding from text.
  const std::size_t whole = plain.size() / kBlock * kBlock;
  const std::size_t rest = plain.size() - whole;
  const bool fills = rest != 0 || padding == Padding::Pkcs7;
  std::array<std::uint8_t, kBlock> last;
  // The padding fills the whole block first; the copy then lays the rest of the text over its
  // beginning.
  last.fill(padding == Padding::Pkcs7 ? static_cast<std::uint8_t>(kBlock - rest) : 0);
  std::copy(plain.begin() + static_cast<std::ptrdiff_t>(whole), plain.end(), last.begin());

  Bytes result(whole + (fills ? kBlock : 0));
  AesPass pass(*this, true);
  pass.Run(plain.first(whole), result.data());
  // The same pass must be used again, because the last block is chained to the one before it.
  if (fills) pass.Run(last, result.data() + whole);
  return result;
}

Bytes Aes::Decrypt(BytesView cipher) const {
  if (mode == Mode::Cts) return RunStealing(*this, false, cipher);
  if (cipher.size() % kBlock != 0) throw CryptoError("an enciphered text has blocks of 16 bytes");
  Bytes plain(cipher.size());
  AesPass(*this, false).Run(cipher, plain.data());
  // The length is a multiple of 16 here, so the padding that PaddingOf accepts lies within the
  // text.
  if (padding == Padding::Pkcs7) {
    plain.erase(plain.end() - static_cast<std::ptrdiff_t>(PaddingOf(plain)), plain.end());
  }
  return plain;
}

Rc4::Rc4(BytesView key) {
  if (key.empty()) throw CryptoError("a key must not be empty");
  // The state starts as the numbers 0 to 255 in order and is only ever changed by swaps, so it
  // stays a permutation. A short key is repeated over the 256 steps.
  std::iota(state_.begin(), state_.end(), std::uint8_t{0});
  std::uint8_t j = 0;
  for (std::size_t i = 0; i < state_.size(); ++i) {
    j = static_cast<std::uint8_t>(j + state_[i] + key[i % key.size()]);
    std::swap(state_[i], state_[j]);
  }
}

// Since i and j restart while the state stays, two calls of 10 bytes give other bytes than one
// call of 20. Both sides must cut their data at the same places.
void Rc4::Crypt(std::span<std::uint8_t> bytes) {
  std::uint8_t i = 0;
  std::uint8_t j = 0;
  for (std::uint8_t& byte : bytes) {
    ++i;
    j = static_cast<std::uint8_t>(j + state_[i]);
    std::swap(state_[i], state_[j]);
    byte ^= state_[static_cast<std::uint8_t>(state_[i] + state_[j])];
  }
}

Bytes SecureRandomBytes(std::size_t count) {
  Bytes bytes(count);
  for (std::size_t done = 0; done < count;) {
    // RAND_bytes counts in int, so a large request is filled in steps of at most 1 MiB.
    const int step = static_cast<int>(std::min<std::size_t>(count - done, std::size_t{1} << 20));
    if (RAND_bytes(bytes.data() + done, step) != 1) throw CryptoError("no secure random source");
    done += static_cast<std::size_t>(step);
  }
  return bytes;
}

std::uint32_t SecureRandomBelow(std::uint32_t limit) {
  if (limit == 0) throw CryptoError("there is no number below 0");
  // Draws above the last whole multiple would favour small numbers.
  const std::uint32_t biased = (std::numeric_limits<std::uint32_t>::max() % limit + 1) % limit;
  while (true) {
    const auto draw = BytesToInt<std::uint32_t>(SecureRandomBytes(4), ByteOrder::LittleEndian);
    // For a limit of 10, `biased` is 6, as 2^32 leaves 6 when divided by 10. Draws up to
    // 4294967289 count, which is a whole multiple of 10 values; the six above are drawn again. A
    // power of two leaves 0 and refuses nothing.
    if (draw <= std::numeric_limits<std::uint32_t>::max() - biased) return draw % limit;
  }
}

}  // namespace engine
