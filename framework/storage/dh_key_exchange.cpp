/*
 * Makes key pairs for a Diffie-Hellman exchange: random bytes become the exponent, and PowMod
 * raises the generator to it for the public key. PowMod rests on MulMod and that on AddMod, so no
 * step needs more than 128 bits.
 */
#include "framework/storage/dh_key_exchange.h"

#include <algorithm>

#include "engine/platform/crypto.h"

namespace {

constexpr auto kModulus = DhKeyExchange::Modulus.value;

// Both below the modulus, so the sum leaves no room for a carry beyond it.
unsigned __int128 AddMod(unsigned __int128 a, unsigned __int128 b) {
  // With a modulus of 7, 5 and 4 give 5 - (7 - 4) = 2. Comparing a + b itself could overflow.
  return a >= kModulus - b ? a - (kModulus - b) : a + b;
}

}  // namespace

Number128 Number128::FromBytes(const Bytes& bytes) {
  Number128 number;
  for (size_t i = bytes.size(); i-- > 0;) number.value = number.value << 8 | bytes[i];
  return number;
}

Number128::Bytes Number128::ToBytes() const {
  Bytes bytes;
  for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<uint8_t>(value >> (8 * i));
  return bytes;
}

Number128 Number128::MulMod(Number128 a, Number128 b) {
  Number128 product;
  // Here a must be below the modulus already, as AddMod demands; b may be any number.
  for (; b.value != 0; b.value >>= 1) {
    if (b.value & 1) product.value = AddMod(product.value, a.value);
    a.value = AddMod(a.value, a.value);
  }
  return product;
}

Number128 Number128::PowMod(Number128 base, Number128 exponent) {
  // Sixteen bytes can hold more than the modulus, which MulMod couldn't take as a.
  base.value %= kModulus;
  Number128 power{1};
  for (; exponent.value != 0; exponent.value >>= 1) {
    if (exponent.value & 1) power = MulMod(power, base);
    base = MulMod(base, base);
  }
  return power;
}

DhKeyExchange::KeyPair DhKeyExchange::MakeKeyPair() {
  KeyPair keys{};
  while (keys.privateKey == Key{}) {  // to the power of 0 everything is 1
    std::ranges::copy(engine::SecureRandomBytes(keys.privateKey.size()), keys.privateKey.begin());
  }
  keys.publicKey = Number128::PowMod(Generator, Number128::FromBytes(keys.privateKey)).ToBytes();
  return keys;
}
