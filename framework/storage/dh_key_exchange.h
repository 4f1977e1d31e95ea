// Lets two peers agree on a key over an open line. Both must use the same prime, generator, key
// length and order of bytes.
#pragma once

#include <array>
#include <cstdint>

// An unsigned number of 128 bits, with the arithmetic that the exchange needs.
struct Number128 {
  using Bytes = std::array<uint8_t, 16>;  // the lowest first

  unsigned __int128 value = 0;

  static Number128 FromBytes(const Bytes& bytes);
  Bytes ToBytes() const;

  // Modulo DhKeyExchange::Modulus.
  static Number128 MulMod(Number128 a, Number128 b);
  static Number128 PowMod(Number128 base, Number128 exponent);

  friend bool operator==(const Number128&, const Number128&) = default;
};

class DhKeyExchange {
 public:
  using Key = Number128::Bytes;

  static constexpr Number128 ModulusComplement{159};
  static constexpr Number128 Modulus{-ModulusComplement.value};  // the largest prime below 2^128
  static constexpr Number128 Generator{5};

  struct KeyPair {
    Key publicKey;   // for the peer
    Key privateKey;  // for nobody
  };
  static KeyPair MakeKeyPair();
};
