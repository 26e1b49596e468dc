#include "crypto/publickey/rsa_key.h"

#include <utility>

namespace crypto {
namespace {

// A prime that leaves the public exponent an inverse.
BigNumber primeFor(std::uint32_t publicExponent, std::size_t bits) {
  while (true) {
    BigNumber prime = randomPrime(bits);
    // The exponents are primes themselves: they share a factor with prime - 1 only by dividing it.
    if (BN_mod_word(prime.get(), publicExponent) != 1) return prime;
  }
}

}  // namespace

BigNumber RsaPublicKey::apply(const BigNumber& message) const {
  require(message < modulus, "message isn't below the modulus");
  return Modulo(modulus).power(message, exponent);
}

BigNumber RsaPrivateKey::apply(const BigNumber& message) const {
  require(message < modulus, "message isn't below the modulus");
  const Modulo first(prime1), second(prime2);
  const BigNumber part1 = first.power(first.reduce(message), exponent1);
  const BigNumber part2 = second.power(second.reduce(message), exponent2);
  return first.multiply(first.subtract(part1, part2), coefficient) * prime2 + part2;
}

RsaPrivateKey generateRsaKey(std::size_t bits, std::uint32_t publicExponent) {
  RsaPrivateKey key;
  key.publicExponent = publicExponent;
  do {
    key.prime1 = primeFor(publicExponent, (bits + 1) / 2);
    key.prime2 = primeFor(publicExponent, bits / 2);
  } while (key.prime1 == key.prime2);
  if (key.prime1 < key.prime2) std::swap(key.prime1, key.prime2);

  key.modulus = key.prime1 * key.prime2;
  const BigNumber less1 = key.prime1 - 1, less2 = key.prime2 - 1;
  key.exponent = Modulo(less1 * less2).invert(key.publicExponent);
  key.exponent1 = Modulo(less1).reduce(key.exponent);
  key.exponent2 = Modulo(less2).reduce(key.exponent);
  key.coefficient = Modulo(key.prime1).invert(key.prime2);
  return key;
}

}  // namespace crypto
