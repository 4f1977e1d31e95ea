/*
 * Pins down which cipher or digest a name creates and the exact bytes it gives for known input. A
 * cipher that still reads its own output can fail here, because the fixed results are those that
 * other programs compute. A change that alters them also makes data written earlier unreadable.
 */
#include "framework/storage/cipher.h"

#include <gtest/gtest.h>

#include "framework/storage/crypto_util.h"

namespace {

using engine::AsBytes;
using engine::AsText;
using engine::Bytes;

std::string Enciphered(const std::string& spec, std::string_view text) {
  const auto cipher = CryptoUtil::CreateCipher(spec, "moonlight");
  const Bytes bytes = cipher->Encrypt(AsBytes(text));
  EXPECT_EQ(AsText(cipher->Decrypt(bytes)), text) << spec;
  return CryptoUtil::ToBase64(bytes);
}

// What others make of the same phrase and text.
TEST(Cipher, KindAndModeComeFromTheNameAndTheKeyFromThePhrase) {
  const std::string cbc = "xgMJJ8nDaDjdG/NmKffvS7oQhGEBctS5NMGTMQ9vrso=";
  const std::string ecb = "iYXPzKxVg+N7ZshpeMIhbjMzV+t5CKRuHal/Yj+eTEI=";
  // A missing or unknown mode means CBC. The 16 letters fill one block and padding adds another:
  // 32 bytes, or 44 characters in Base64.
  EXPECT_EQ(Enciphered("aes-256-cbc", "sixteen letters!"), cbc);
  EXPECT_EQ(Enciphered("AES", "sixteen letters!"), cbc);
  EXPECT_EQ(Enciphered("aes-256-unheard", "sixteen letters!"), cbc);
  EXPECT_EQ(Enciphered("aes-256-ECB", "sixteen letters!"), ecb);
}

TEST(Cipher, WhatIsNoneOfTheKindsIsRefused) {
  // An unknown kind gives null, but a size that is no number throws.
  EXPECT_EQ(CryptoUtil::CreateCipher("des-64-cbc", "moonlight"), nullptr);
  EXPECT_THROW(CryptoUtil::CreateCipher("aes-long-cbc", "moonlight"), std::invalid_argument);
  const auto cipher = CryptoUtil::CreateCipher("aes", "moonlight");
  EXPECT_THROW(cipher->Decrypt(AsBytes("no whole block")), engine::CryptoError);
}

TEST(Cipher, AnExchangedKeyStartsItsStreamAnewForEachText) {
  const auto cipher = CryptoUtil::CreateCipher("dh", "a phrase that this kind ignores");
  EXPECT_FALSE(cipher->IsKeyed());
  // As long as no key is installed, the text passes unchanged.
  EXPECT_EQ(AsText(cipher->Encrypt(AsBytes("plain"))), "plain");

  dynamic_cast<DhRc4Cipher&>(*cipher).InstallKey(AsBytes("Key"));
  EXPECT_TRUE(cipher->IsKeyed());
  const Bytes published{0xBB, 0xF3, 0x16, 0xE8, 0xD9, 0x40, 0xAF, 0x0A, 0xD3};
  EXPECT_EQ(cipher->Encrypt(AsBytes("Plaintext")), published);
  // The same bytes come again only because the key stream starts anew; going on in the stream
  // would give others.
  EXPECT_EQ(cipher->Encrypt(AsBytes("Plaintext")), published);
  EXPECT_EQ(AsText(cipher->Decrypt(published)), "Plaintext");
}

TEST(Hash, DigestsComeByNameInAnyCase) {
  EXPECT_EQ(HashFactory::Create("MD5")->ComputeHash(AsBytes("x")).size(), 16u);
  EXPECT_EQ(HashFactory::Create("sha256")->ComputeHash(AsBytes("x")).size(), 32u);
  // An unknown digest gives null and no exception.
  EXPECT_EQ(HashFactory::Create("sha1"), nullptr);
  EXPECT_EQ(CryptoUtil::Md5Hex(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(CryptoUtil::Md5Hex("墨湖"), "0d985cbeb1ddae837cc4e7cf2347d7ea");
}

}  // namespace
