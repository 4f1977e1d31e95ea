/*
 * Checks digests, Base64, AES, RC4, random numbers and the conversion of integers to bytes. Fixed
 * results come as hex text, which Hex and FromHex turn to and from bytes, and both directions of
 * AES are tried. Aes takes its key, start vector, mode and padding when it is made and is then
 * used through const objects, while Rc4 moves on as it works. Wrong input is expected to throw
 * CryptoError, except in BytesToInt, which throws std::out_of_range.
 */
#include "engine/platform/crypto.h"

#include <gtest/gtest.h>

#include <set>

using engine::Aes;
using engine::AsBytes;
using engine::Bytes;
using engine::CopyBytes;
using engine::CryptoError;

namespace {

// The high four bits come first, so 0x2b gives 2b.
std::string Hex(engine::BytesView bytes) {
  std::string text;
  for (const int byte : bytes) {
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

Bytes FromHex(const std::string& text) {
  Bytes bytes;
  for (std::size_t i = 0; i < text.size(); i += 2) {
    bytes.push_back(static_cast<std::uint8_t>(std::stoi(text.substr(i, 2), nullptr, 16)));
  }
  return bytes;
}

}  // namespace

TEST(Crypto, DigestsMatchTheirStandards) {
  EXPECT_EQ(Hex(engine::Md5({})), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(Hex(engine::Md5(AsBytes("abc"))), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(Hex(engine::Sha256(AsBytes("abc"))),
            "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST(Crypto, Base64) {
  // The last row reaches the two signs + and /, which letters and digits do not cover.
  const std::pair<std::string, std::string> cases[] = {
      {"", ""},        {"f", "Zg=="},        {"fo", "Zm8="},
      {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {"\xfb\xff", "+/8="},
  };
  for (const auto& [plain, text] : cases) {
    EXPECT_EQ(engine::ToBase64(AsBytes(plain)), text);
    EXPECT_EQ(engine::FromBase64(text), CopyBytes(plain));
  }
  // Padding must be complete and stand at the end, and neither blanks nor line ends are skipped.
  for (const char* bad :
       {"Zg", "Zg=", "Z===", "====", "Zg==Zg==", "Zm 9v", "Zm9v\n", "Zm9*", "Z=8="}) {
    EXPECT_THROW(engine::FromBase64(bad), CryptoError) << bad;
  }
}

// The block cipher examples that NIST publishes (SP 800-38A), and those of Kerberos for the mode
// that keeps the length (RFC 3962).
TEST(Crypto, AesMatchesPublishedVectors) {
  const std::string key128 = "2b7e151628aed2a6abf7158809cf4f3c";
  const std::string key192 = "8e73b0f7da0e6452c810f32b809079e562f8ead2522c6b7b";
  const std::string key256 = "603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4";
  const std::string iv = "000102030405060708090a0b0c0d0e0f";
  const std::string plain = "6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51";
  const std::string kerberos = Hex(AsBytes("chicken teriyaki"));
  const std::string zero(32, '0');
  const std::string meal = Hex(AsBytes("I would like the General Gau's "));
  // Ofb and Cfb share their first 16 bytes, since both mix the first block with the encrypted
  // start vector; they part at the second. The Cts rows have 17 and 31 bytes, and the cipher is as
  // long as the plain text.
  const struct {
    Aes::Mode mode;
    std::string key, iv, plain, cipher;
  } cases[] = {
      {Aes::Mode::Cbc, key128, iv, plain,
       "7649abac8119b246cee98e9b12e9197d5086cb9b507219ee95db113a917678b2"},
      {Aes::Mode::Cbc, key192, iv, plain,
       "4f021db243bc633d7178183a9fa071e8b4d9ada9ad7dedf4e5e738763f69145a"},
      {Aes::Mode::Cbc, key256, iv, plain,
       "f58c4c04d6e5f1ba779eabfb5f7bfbd69cfc4e967edb808d679f777bc6702c7d"},
      {Aes::Mode::Ecb, key256, "", plain,
       "f3eed1bdb5d2a03c064b5a7e3db181f8591ccb10d410ed26dc5ba74a31362870"},
      {Aes::Mode::Ofb, key256, iv, plain,
       "dc7e84bfda79164b7ecd8486985d38604febdc6740d20b3ac88f6ad82a4fb08d"},
      {Aes::Mode::Cfb, key256, iv, plain,
       "dc7e84bfda79164b7ecd8486985d386039ffed143b28b1c832113c6331e5407b"},
      {Aes::Mode::Cts, kerberos, zero, meal.substr(0, 34), "c6353568f2bf8cb4d8a580362da7ff7f97"},
      {Aes::Mode::Cts, kerberos, zero, meal,
       "fc00783e0efdb2c1d445d4c8eff7ed2297687268d6ecccc0c07b25e25ecfe5"},
  };
  for (const auto& row : cases) {
    // With whole blocks zero padding adds nothing; Pkcs7 would add a block and the results would
    // not match.
    const Aes aes{FromHex(row.key), FromHex(row.iv), row.mode, Aes::Padding::Zeros};
    EXPECT_EQ(Hex(aes.Encrypt(FromHex(row.plain))), row.cipher);
    EXPECT_EQ(Hex(aes.Decrypt(FromHex(row.cipher))), row.plain);
  }
}

TEST(Crypto, PaddingDecidesTheLength) {
  const Aes pkcs7{Bytes(32, 1), Bytes(16, 2)};
  const Aes zeros{Bytes(32, 1), Bytes(16, 2), Aes::Mode::Cbc, Aes::Padding::Zeros};
  // Pkcs7 adds 1 to 16 bytes, even to a full block, because its last byte must tell the count: 16
  // becomes 32. Zeros only fill up a block that was begun, so 0 and 16 stay.
  const struct {
    std::size_t plain, withPkcs7, withZeros;
  } cases[] = {{0, 16, 0}, {1, 16, 16}, {15, 16, 16}, {16, 32, 16}, {17, 32, 32}};
  for (const auto& row : cases) {
    const Bytes plain(row.plain, 'x');
    EXPECT_EQ(pkcs7.Encrypt(plain).size(), row.withPkcs7);
    EXPECT_EQ(pkcs7.Decrypt(pkcs7.Encrypt(plain)), plain);

    Bytes filled = plain;
    // The filling is not taken off again, since zeros may belong to the text.
    filled.resize(row.withZeros);
    EXPECT_EQ(zeros.Encrypt(plain).size(), row.withZeros);
    EXPECT_EQ(zeros.Decrypt(zeros.Encrypt(plain)), filled);
  }
}

TEST(Crypto, WrongKeysLengthsAndPaddingAreErrors) {
  const Aes aes{Bytes(32, 1), Bytes(16, 2)};
  Bytes cipher = aes.Encrypt(AsBytes("a text of more than one block"));
  EXPECT_THROW(aes.Decrypt(engine::BytesView(cipher).first(31)), CryptoError);
  EXPECT_THROW(aes.Decrypt({}), CryptoError);
  cipher[15] ^= 0x40;  // changes the last byte of the second block, which counts the padding
  // The text has 29 bytes, so the padding is three bytes of value 3. The flipped bit makes the
  // last one 0x43, or 67, more than a block can hold.
  EXPECT_THROW(aes.Decrypt(cipher), CryptoError);

  EXPECT_THROW((Aes{Bytes(31), Bytes(16)}.Encrypt({})), CryptoError);
  EXPECT_THROW((Aes{Bytes(32), Bytes(15)}.Encrypt({})), CryptoError);
  EXPECT_THROW((Aes{Bytes(32), Bytes(16), Aes::Mode::Cts}.Encrypt(Bytes(15))), CryptoError);
}

TEST(Crypto, Rc4MatchesPublishedVectorsAndStartsAgainFromACopy) {
  const struct {
    std::string key, plain, cipher;
  } cases[] = {
      {"Key", "Plaintext", "bbf316e8d940af0ad3"},
      {"Wiki", "pedia", "1021bf0420"},
      {"Secret", "Attack at dawn", "4543cb48deea40ac797757fb1333"},
  };
  for (const auto& row : cases) {
    const engine::Rc4 keyed(AsBytes(row.key));
    for (int packet = 0; packet < 2; ++packet) {
      Bytes text = CopyBytes(row.plain);
      // Crypt moves the key stream on, so each packet starts from a fresh copy of the keyed state.
      engine::Rc4 copy = keyed;
      copy.Crypt(text);
      EXPECT_EQ(Hex(text), row.cipher);
    }
  }
  EXPECT_THROW(engine::Rc4({}), CryptoError);
}

TEST(Crypto, RandomNumbersStayBelowTheirLimitAndReachAllOfIt) {
  std::set<std::uint32_t> seen;
  // The chance that 500 draws miss one of five numbers is below 10^-47.
  for (int i = 0; i < 500; ++i) seen.insert(engine::SecureRandomBelow(5));
  EXPECT_EQ(seen, (std::set<std::uint32_t>{0, 1, 2, 3, 4}));
  EXPECT_NE(engine::SecureRandomBytes(16), engine::SecureRandomBytes(16));
  EXPECT_THROW(engine::SecureRandomBelow(0), CryptoError);
}

TEST(Bytes, IntegersInBothOrders) {
  using engine::ByteOrder;
  EXPECT_EQ(engine::IntToBytes(std::int32_t{-2}, ByteOrder::LittleEndian),
            (Bytes{0xfe, 0xff, 0xff, 0xff}));
  EXPECT_EQ(engine::IntToBytes(std::uint16_t{0x0102}, ByteOrder::BigEndian), (Bytes{1, 2}));
  const Bytes bytes = {1, 2, 3, 4, 5, 6, 7, 0x88, 9};
  // Nine bytes are given and the first eight are read; 0x88 ends on top and makes the number
  // negative.
  EXPECT_EQ(engine::BytesToInt<std::int64_t>(bytes, ByteOrder::LittleEndian),
            static_cast<std::int64_t>(0x8807060504030201));
  EXPECT_EQ(engine::BytesToInt<std::uint32_t>(bytes, ByteOrder::BigEndian), 0x01020304u);
  EXPECT_THROW(
      engine::BytesToInt<std::int64_t>(engine::BytesView(bytes).first(7), ByteOrder::LittleEndian),
      std::out_of_range);
}
