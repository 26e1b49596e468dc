#include "crypto/publickey/big_number.h"

namespace crypto {
namespace {

// Every operation of OpenSSL tells success by a number above 0.
void done(int result) { require(result > 0, "big number operation failed"); }

}  // namespace

BigNumber::BigNumber(std::uint64_t value) : number_(BN_new()) {
  require(number_ != nullptr, "no memory");
  done(BN_set_word(get(), value));
}

BigNumber::BigNumber(const BigNumber& other) : BigNumber() {
  require(BN_copy(get(), other.get()) != nullptr, "no memory");
}

BigNumber BigNumber::fromBigEndian(Bytes bytes) {
  BigNumber number;
  require(BN_bin2bn(bytes.data(), int(bytes.size()), number.get()) != nullptr, "no memory");
  return number;
}

BigNumber BigNumber::fromLittleEndian(Bytes bytes) {
  BigNumber number;
  require(BN_lebin2bn(bytes.data(), int(bytes.size()), number.get()) != nullptr, "no memory");
  return number;
}

BigNumber BigNumber::fromHex(const char* digits) {
  BigNumber number;
  BIGNUM* target = number.get();
  done(BN_hex2bn(&target, digits));
  return number;
}

std::string BigNumber::toBigEndian(std::size_t width) const {
  std::string bytes(width, '\0');
  require(BN_bn2binpad(get(), WritableBytes(bytes).data(), int(width)) >= 0, "number too large for its field");
  return bytes;
}

std::string BigNumber::toLittleEndian(std::size_t width) const {
  std::string bytes(width, '\0');
  require(BN_bn2lebinpad(get(), WritableBytes(bytes).data(), int(width)) >= 0, "number too large for its field");
  return bytes;
}

BigNumber operator+(const BigNumber& a, const BigNumber& b) {
  BigNumber result;
  done(BN_uadd(result.get(), a.get(), b.get()));
  return result;
}

BigNumber operator-(const BigNumber& a, const BigNumber& b) {
  BigNumber result;
  done(BN_usub(result.get(), a.get(), b.get()));
  return result;
}

BigNumber operator*(const BigNumber& a, const BigNumber& b) {
  const std::unique_ptr<BN_CTX, decltype(&BN_CTX_free)> context(BN_CTX_new(), BN_CTX_free);
  BigNumber result;
  done(BN_mul(result.get(), a.get(), b.get(), context.get()));
  return result;
}

BigNumber operator<<(const BigNumber& a, std::size_t bits) {
  BigNumber result;
  done(BN_lshift(result.get(), a.get(), int(bits)));
  return result;
}

BigNumber operator>>(const BigNumber& a, std::size_t bits) {
  BigNumber result;
  done(BN_rshift(result.get(), a.get(), int(bits)));
  return result;
}

BigNumber randomBelow(const BigNumber& limit) {
  BigNumber number;
  do done(BN_priv_rand_range(number.get(), limit.get()));
  while (number.isZero());
  return number;
}

BigNumber randomPrime(std::size_t bits) {
  BigNumber number;
  done(BN_generate_prime_ex(number.get(), int(bits), 0, nullptr, nullptr, nullptr));
  return number;
}

Modulo::Modulo(const BigNumber& modulus) : modulus_(modulus), context_(BN_CTX_new()) {
  require(context_ != nullptr, "no memory");
  require(!modulus.isZero(), "modulus is zero");
}

BigNumber Modulo::reduce(const BigNumber& a) const {
  BigNumber result;
  done(BN_nnmod(result.get(), a.get(), modulus_.get(), context_.get()));
  return result;
}

BigNumber Modulo::add(const BigNumber& a, const BigNumber& b) const {
  BigNumber result;
  done(BN_mod_add(result.get(), a.get(), b.get(), modulus_.get(), context_.get()));
  return result;
}

BigNumber Modulo::subtract(const BigNumber& a, const BigNumber& b) const {
  BigNumber result;
  done(BN_mod_sub(result.get(), a.get(), b.get(), modulus_.get(), context_.get()));
  return result;
}

BigNumber Modulo::multiply(const BigNumber& a, const BigNumber& b) const {
  BigNumber result;
  done(BN_mod_mul(result.get(), a.get(), b.get(), modulus_.get(), context_.get()));
  return result;
}

BigNumber Modulo::invert(const BigNumber& a) const {
  BigNumber result;
  require(BN_mod_inverse(result.get(), a.get(), modulus_.get(), context_.get()) != nullptr, "no inverse");
  return result;
}

BigNumber Modulo::power(const BigNumber& base, const BigNumber& exponent) const {
  BigNumber result;
  done(BN_mod_exp_mont_consttime(result.get(), base.get(), exponent.get(), modulus_.get(), context_.get(), nullptr));
  return result;
}

}  // namespace crypto
