/*
 * Checks the key exchange against fixed public keys, at the edges of its 128-bit arithmetic and
 * between two sides.
 */
#include "framework/storage/dh_key_exchange.h"

#include <gtest/gtest.h>

namespace {

using Key = DhKeyExchange::Key;

Key PublicOf(const Key& privateKey) {
  return Number128::PowMod(DhKeyExchange::Generator, Number128::FromBytes(privateKey)).ToBytes();
}

TEST(DhKeyExchange, PublicKeysAreWhatAnyPeerComputes) {
  // The generator is 5 and a key holds its low byte first, so the exponent 2 gives 25 in the first
  // byte.
  EXPECT_EQ(PublicOf({0}), Key{1});
  EXPECT_EQ(PublicOf({1}), Key{5});
  EXPECT_EQ(PublicOf({2}), Key{25});
  EXPECT_EQ(PublicOf({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16}),
            (Key{0x8b, 0xac, 0xb7, 0x24, 0xce, 0x62, 0x1d, 0xd5, 0xbe, 0x89, 0xf2, 0x45, 0x0c, 0x32,
                 0xd7, 0x94}));
}

TEST(DhKeyExchange, ArithmeticDoesNotOverflowNearTheModulus) {
  const Number128 last{DhKeyExchange::Modulus.value - 1};
  // Modulus - 1 acts as -1, whose square is 1. The full product can need up to 256 bits.
  EXPECT_EQ(Number128::MulMod(last, last), Number128{1});
  EXPECT_EQ(Number128::MulMod(last, {0}), Number128{0});
  // The base is reduced to 3 first, and 3 * 3 = 9.
  EXPECT_EQ(Number128::PowMod({DhKeyExchange::Modulus.value + 3}, {2}), Number128{9});
}

TEST(DhKeyExchange, BothSidesReachTheSameSecret) {
  const DhKeyExchange::KeyPair ours = DhKeyExchange::MakeKeyPair();
  const DhKeyExchange::KeyPair theirs = DhKeyExchange::MakeKeyPair();
  EXPECT_NE(ours.privateKey, theirs.privateKey);
  const auto secret = [](const Key& publicKey, const Key& privateKey) {
    return Number128::PowMod(Number128::FromBytes(publicKey), Number128::FromBytes(privateKey));
  };
  // Each side raises the other's public key to its own private one; the order of the two exponents
  // makes no difference.
  EXPECT_EQ(secret(theirs.publicKey, ours.privateKey), secret(ours.publicKey, theirs.privateKey));
}

}  // namespace
