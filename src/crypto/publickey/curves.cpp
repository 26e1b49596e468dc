#include "crypto/publickey/curves.h"

#include <openssl/obj_mac.h>

namespace crypto {
namespace {

struct CurveEntry {
  std::size_t bits;
  int knownAs;  // OpenSSL's number, or 0 and the parameters below
  const char *field = "", *a = "", *b = "", *x = "", *y = "", *order = "";
  int cofactor = 1;
};

const CurveEntry kCurves[2][kCurvesInList] = {
    {{192, NID_secp192k1},
     {224, NID_secp224r1},
     {256, NID_X9_62_prime256v1},
     {384, NID_secp384r1},
     {521, NID_secp521r1}},
    {{192, 0, "BDB6F4FE3E8B1D9E0DA8C0D46F4C318CEFE4AFE3B6B8551F", "BB8E5E8FBC115E139FE6A814FE48AAA6F0ADA1AA5DF91985",
      "1854BEBDC31B21B7AEFC80AB0ECD10D5B1B3308E6DBF11C1", "4AD5F7048DE709AD51236DE65E4D4B482C836DC6E4106640",
      "02BB3A02D4AAADACAE24817A4CA3A1B014B5270432DB27D2", "BDB6F4FE3E8B1D9E0DA8C0D40FC962195DFAE76F56564677"},
     {256, NID_sm2},
     {256, 0, "8542D69E4C044F18E8B92435BF6FF7DE457283915C45517D722EDB8B08F1DFC3",
      "787968B4FA32C3FD2417842E73BBFEFF2F3C848B6831D7E0EC65228B3937E498",
      "63E4C6D3B23B0C849CF84241484BFE48F61D59A5B16BA06E6E12D1DA27C5249A",
      "421DEBD61B62EAB6746434EBC3CC315E32220B3BADD50BDC4C4E6C147FEDD43D",
      "0680512BCBB42C07D47349D2153B70C4E5D7FDFCBFA36EA1A85841B9E46E09A2",
      "8542D69E4C044F18E8B92435BF6FF7DD297720630485628D5AE74EE7C32E79B7"},
     // The fields of the binary curves: x^193 + x^15 + 1 and x^257 + x^12 + 1.
     {193, 0, "2000000000000000000000000000000000000000000008001", "0",
      "002FE22037B624DBEBC4C618E13FD998B1A18E1EE0D05C46FB", "00D78D47E85C93644071BC1C212CF994E4D21293AAD8060A84",
      "00615B9E98A31B7B2FDDEEECB76B5D875586293725F9D2FC0C", "80000000000000000000000043E9885C46BF45D8C5EBF3A1", 4},
     {257, 0, "20000000000000000000000000000000000000000000000000000000000001001", "0",
      "00E78BCD09746C202378A7E72B12BCE00266B9627ECB0B5A25367AD1AD4CC6242B",
      "00CDB9CA7F1E6B0441F658343F4B10297C0EF9B6491082400A62E7A7485735FADD",
      "013DE74DA65951C4D76DC89220D5F7777A611B1C38BAE260B175951DC8060C2B3E",
      "7FFFFFFFFFFFFFFFFFFFFFFFFFFFFFFFBC972CF7E6B6F900945B3C6A0CF6161D", 4}}};

const CurveEntry& entry(CurveList list, std::size_t index) {
  require(index < kCurvesInList, "no such curve");
  return kCurves[std::size_t(list)][index];
}

EC_GROUP* buildGroup(const CurveEntry& curve) {
  if (curve.knownAs != 0) return EC_GROUP_new_by_curve_name(curve.knownAs);
  const BigNumber field = BigNumber::fromHex(curve.field), a = BigNumber::fromHex(curve.a),
                  b = BigNumber::fromHex(curve.b), x = BigNumber::fromHex(curve.x), y = BigNumber::fromHex(curve.y),
                  order = BigNumber::fromHex(curve.order), cofactor(std::uint64_t(curve.cofactor));
  const bool binary = curve.bits % 2 == 1;
  std::unique_ptr<EC_GROUP, decltype(&EC_GROUP_free)> group(
      (binary ? EC_GROUP_new_curve_GF2m : EC_GROUP_new_curve_GFp)(field.get(), a.get(), b.get(), nullptr),
      EC_GROUP_free);
  if (!group) return nullptr;
  const std::unique_ptr<EC_POINT, decltype(&EC_POINT_free)> base(EC_POINT_new(group.get()), EC_POINT_free);
  if (!base || EC_POINT_set_affine_coordinates(group.get(), base.get(), x.get(), y.get(), nullptr) != 1 ||
      EC_GROUP_set_generator(group.get(), base.get(), order.get(), cofactor.get()) != 1)
    return nullptr;
  return group.release();
}

}  // namespace

std::size_t curveBits(CurveList list, std::size_t index) { return entry(list, index).bits; }

Curve::Curve(CurveList list, std::size_t index)
    : index_(index), bits_(curveBits(list, index)), group_(buildGroup(entry(list, index))) {
  require(group_ != nullptr, "curve can't be built");
  require(EC_GROUP_get_curve(group_.get(), field_.get(), nullptr, nullptr, nullptr) == 1, "curve without a field");
  require(EC_GROUP_get_order(group_.get(), order_.get(), nullptr) == 1, "curve without an order");
}

bool Curve::isBinary() const { return EC_GROUP_get_field_type(group_.get()) == NID_X9_62_characteristic_two_field; }

Curve::HeldPoint Curve::hold(const Point& point) const {
  HeldPoint held(EC_POINT_new(group_.get()));
  require(held && EC_POINT_set_affine_coordinates(group_.get(), held.get(), point.x.get(), point.y.get(), nullptr) == 1,
          "point isn't on the curve");
  return held;
}

void Curve::check(const Point& point) const { hold(point); }

std::optional<Point> Curve::compute(const BIGNUM* baseScalar, const EC_POINT* point, const BIGNUM* scalar) const {
  const HeldPoint result(EC_POINT_new(group_.get()));
  require(result && EC_POINT_mul(group_.get(), result.get(), baseScalar, point, scalar, nullptr) == 1,
          "point can't be multiplied");
  if (EC_POINT_is_at_infinity(group_.get(), result.get())) return std::nullopt;
  Point affine;
  require(EC_POINT_get_affine_coordinates(group_.get(), result.get(), affine.x.get(), affine.y.get(), nullptr) == 1,
          "point has no coordinates");
  return affine;
}

Point Curve::multiplyBase(const BigNumber& scalar) const {
  std::optional<Point> product = compute(scalar.get(), nullptr, nullptr);
  require(product.has_value(), "point is infinity");
  return std::move(*product);
}

Point Curve::multiply(const Point& point, const BigNumber& scalar) const {
  std::optional<Point> product = compute(nullptr, hold(point).get(), scalar.get());
  require(product.has_value(), "point is infinity");
  return std::move(*product);
}

std::optional<Point> Curve::combine(const BigNumber& a, const Point& point, const BigNumber& b) const {
  return compute(a.get(), hold(point).get(), b.get());
}

}  // namespace crypto
