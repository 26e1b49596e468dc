// The curves that keys name by their place in one of two lists, and arithmetic with their points.
//
//   index   standard                    national
//   0       192 bits, secp192k1         192 bits, wapip192v1
//   1       224 bits, secp224r1         256 bits, sm2p256v1
//   2       256 bits, prime256v1        256 bits, sm2p256v2
//   3       384 bits, secp384r1         193 bits, sm2f2m193v1, over a binary field
//   4       521 bits, secp521r1         257 bits, sm2f2m257v2, over a binary field
//
// What can't be computed throws a KeyError.
#pragma once

#include <openssl/ec.h>

#include <memory>
#include <optional>

#include "crypto/publickey/big_number.h"

namespace crypto {

enum class CurveList { standard, national };

constexpr std::size_t kCurvesInList = 5;

// Bits of the curve's field.
std::size_t curveBits(CurveList list, std::size_t index);

// Affine coordinates; never the point at infinity.
struct Point {
  BigNumber x, y;
};

class Curve {
 public:
  Curve(CurveList list, std::size_t index);

  std::size_t index() const { return index_; }
  std::size_t bits() const { return bits_; }
  std::size_t fieldBytes() const { return (bits_ + 7) / 8; }
  bool isBinary() const;
  const BigNumber& prime() const { return field_; }  // of a binary curve: its polynomial
  const BigNumber& order() const { return order_; }

  // The base point, or `point`, times the scalar. Throws for a point off the curve and for infinity as a result.
  Point multiplyBase(const BigNumber& scalar) const;
  Point multiply(const Point& point, const BigNumber& scalar) const;

  // The base point times `a` plus `point` times `b`; nothing when that is infinity. For public values only.
  std::optional<Point> combine(const BigNumber& a, const Point& point, const BigNumber& b) const;

  // Throws unless the point lies on the curve.
  void check(const Point& point) const;

 private:
  struct Free {
    void operator()(EC_GROUP* group) const { EC_GROUP_free(group); }
    void operator()(EC_POINT* point) const { EC_POINT_clear_free(point); }
  };
  using HeldPoint = std::unique_ptr<EC_POINT, Free>;
  HeldPoint hold(const Point& point) const;
  std::optional<Point> compute(const BIGNUM* baseScalar, const EC_POINT* point, const BIGNUM* scalar) const;

  std::size_t index_;
  std::size_t bits_;
  std::unique_ptr<EC_GROUP, Free> group_;
  BigNumber field_, order_;
};

}  // namespace crypto
