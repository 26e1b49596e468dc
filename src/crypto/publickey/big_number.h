// Large numbers of OpenSSL as values, for the key types of this folder. They are wiped on destruction.
//
// Whatever can't be computed (a key that isn't one, a value out of range, no memory) throws a KeyError;
// public_key.h turns it into a result.
#pragma once

#include <openssl/bn.h>

#include <memory>
#include <stdexcept>
#include <string>

#include "crypto/bytes.h"

namespace crypto {

struct KeyError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Throws unless the condition holds.
inline void require(bool condition, const char* what) {
  if (!condition) throw KeyError(what);
}

class BigNumber {
 public:
  BigNumber(std::uint64_t value = 0);
  BigNumber(const BigNumber& other);
  BigNumber(BigNumber&&) noexcept = default;
  BigNumber& operator=(BigNumber&&) noexcept = default;

  static BigNumber fromBigEndian(Bytes bytes);
  static BigNumber fromLittleEndian(Bytes bytes);
  static BigNumber fromHex(const char* digits);

  // Exactly `width` bytes, zeros in front. Throws when the number needs more.
  std::string toBigEndian(std::size_t width) const;
  std::string toLittleEndian(std::size_t width) const;

  std::size_t bits() const { return std::size_t(BN_num_bits(get())); }
  std::size_t bytes() const { return (bits() + 7) / 8; }
  bool isZero() const { return BN_is_zero(get()); }

  BIGNUM* get() const { return number_.get(); }

 private:
  struct Free {
    void operator()(BIGNUM* number) const { BN_clear_free(number); }
  };
  std::unique_ptr<BIGNUM, Free> number_;
};

inline bool operator==(const BigNumber& a, const BigNumber& b) { return BN_cmp(a.get(), b.get()) == 0; }
inline bool operator<(const BigNumber& a, const BigNumber& b) { return BN_cmp(a.get(), b.get()) < 0; }

BigNumber operator+(const BigNumber& a, const BigNumber& b);
BigNumber operator-(const BigNumber& a, const BigNumber& b);  // b isn't larger than a
BigNumber operator*(const BigNumber& a, const BigNumber& b);
BigNumber operator<<(const BigNumber& a, std::size_t bits);
BigNumber operator>>(const BigNumber& a, std::size_t bits);

// Uniform from 1 to limit - 1.
BigNumber randomBelow(const BigNumber& limit);

// A random prime whose two highest bits are set, so that a product of two has its full length.
BigNumber randomPrime(std::size_t bits);

// Arithmetic modulo a number. The results lie from 0 to modulus - 1.
class Modulo {
 public:
  explicit Modulo(const BigNumber& modulus);
  const BigNumber& modulus() const { return modulus_; }

  BigNumber reduce(const BigNumber& a) const;
  BigNumber add(const BigNumber& a, const BigNumber& b) const;
  BigNumber subtract(const BigNumber& a, const BigNumber& b) const;
  BigNumber multiply(const BigNumber& a, const BigNumber& b) const;
  BigNumber invert(const BigNumber& a) const;                               // throws when there is no inverse
  BigNumber power(const BigNumber& base, const BigNumber& exponent) const;  // odd modulus; in constant time

 private:
  struct Free {
    void operator()(BN_CTX* context) const { BN_CTX_free(context); }
  };
  BigNumber modulus_;
  std::unique_ptr<BN_CTX, Free> context_;
};

}  // namespace crypto
