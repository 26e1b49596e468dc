/*
 * Makes key pairs of each type and size, sends texts both ways through them, and then pins the
 * byte layouts, the curve arithmetic and a worked SM2 example. A key is a type number and a blob;
 * the type must be passed along with the blob in each call. The `pk` functions report a refusal
 * through an empty result, whereas the curves and the small RSA generator throw `KeyError`.
 * Damaged keys and texts are fed in as well, to see that the calls return.
 */
#include <gtest/gtest.h>

#include "crypto/hex.h"
#include "crypto/publickey/chunk_signature.h"
#include "crypto/publickey/key_blob.h"
#include "crypto/publickey/public_key.h"
#include "crypto/publickey/rsa_small.h"
#include "crypto/publickey/sm2.h"

using namespace crypto;

namespace {

// The last two fields are the sizes of the blobs in bytes, which files and callers depend on, so a
// change in them is a change of format.
struct Size {
  unsigned type;
  int index, bits;
  std::size_t publicBlob, privateBlob;
};

// Type 0 has blobs of one size for all its keys. Type 1 has 3 bytes, the modulus and 6 more in
// public: 3 + 128 + 6 = 137 for 1024 bits. The sizes of the curves work out as one byte and three
// numbers with two bytes before each, 1 + 3 * 34 = 103 for 32 bytes, and in private one byte and
// one number, 35.
constexpr Size kSizes[] = {
    {0, 0, 128, 260, 708},  {0, 1, 256, 260, 708},  {0, 2, 512, 260, 708},   {0, 3, 768, 260, 708},
    {0, 4, 1024, 260, 708}, {1, 0, 128, 25, 93},    {1, 1, 256, 41, 165},    {1, 2, 512, 73, 309},
    {1, 3, 768, 105, 453},  {1, 4, 1024, 137, 597}, {1, 5, 2048, 265, 1173}, {1, 6, 4096, 521, 2325},
    {2, 0, 192, 79, 27},    {2, 1, 224, 91, 31},    {2, 2, 256, 103, 35},    {2, 3, 384, 151, 51},
    {2, 4, 521, 211, 71},   {3, 0, 192, 79, 27},    {3, 1, 193, 103, 35},    {3, 2, 256, 103, 35},
    {3, 3, 256, 91, 31},    {3, 4, 257, 115, 39},   {4, 1, 224, 91, 31}};

// Has no state of its own. Each test below runs once for every row of the table.
class EveryKey : public testing::TestWithParam<Size> {};

TEST_P(EveryKey, MakesAPairThatWorksAndNoOther) {
  const auto& [type, index, bits, publicSize, privateSize] = GetParam();
  EXPECT_EQ(pkGetKeyBits(type, index), bits);
  EXPECT_EQ(pkGetKeySize(type, index, true), publicSize);
  EXPECT_EQ(pkGetKeySize(type, index, false), privateSize);

  const KeyPair pair = pkGenerateKeyPair(type, index).value();
  EXPECT_EQ(pair.publicBlob.size(), publicSize);
  EXPECT_EQ(pair.privateBlob.size(), privateSize);
  EXPECT_TRUE(pkCheckKeyPair(type, pair.publicBlob, pair.privateBlob));
  if (bits == 4096) return;  // a second one would take its time

  const KeyPair other = pkGenerateKeyPair(type, index).value();
  // The halves of two pairs are crossed, so the check can't get by with looking at sizes or
  // headers.
  EXPECT_FALSE(pkCheckKeyPair(type, pair.publicBlob, other.privateBlob));
  EXPECT_FALSE(pkCheckKeyPair(type, other.publicBlob, pair.privateBlob));

  // 300 bytes are more than the 256 of a 2048-bit modulus, the largest that gets here, so for RSA
  // the text has to be split into pieces.
  for (const std::size_t length : {1, 23, 24, 64, 300}) {
    const std::string text(length, 't');
    const std::string enciphered = pkPublicEncrypt(type, text, pair.publicBlob).value();
    // The announced size is an upper bound for the caller's buffer; the real result may be
    // shorter.
    EXPECT_LE(enciphered.size(), pkGetOutputSize(type, pair.publicBlob, length));
    EXPECT_EQ(pkPrivateDecrypt(type, enciphered, pair.privateBlob), text);
    // The way back: what the private key has enciphered is read with the public one.
    const std::string attested = pkPrivateEncrypt(type, text, pair.privateBlob).value();
    EXPECT_LE(attested.size(), pkGetOutputSize(type, pair.privateBlob, length));
    EXPECT_EQ(pkPublicDecrypt(type, attested, pair.publicBlob), text);

    if (length == 1) continue;  // a changed RSA block may well begin with the same letter
    // One bit in the middle is flipped. The call may fail or give another text, but it mustn't
    // give the original one.
    std::string changed = attested;
    changed[changed.size() / 2] ^= 1;
    EXPECT_NE(pkPublicDecrypt(type, changed, pair.publicBlob), text);
  }
}

TEST_P(EveryKey, SurvivesWhateverArrives) {
  const auto& [type, index, bits, publicSize, privateSize] = GetParam();
  if (bits > 1024) return;
  const KeyPair pair = pkGenerateKeyPair(type, index).value();
  const std::string text = "some text";
  const std::string enciphered = pkPublicEncrypt(type, text, pair.publicBlob).value();
  // The cut text may be refused or give some beginning of the text; only the full text would be
  // wrong.
  for (std::size_t length = 0; length < enciphered.size(); length += 7)
    EXPECT_NE(pkPrivateDecrypt(type, enciphered.substr(0, length), pair.privateBlob), text);
  EXPECT_FALSE(pkPublicEncrypt(type, {}, pair.publicBlob));

  // Keys cut short or changed: what matters is that every call ends, under the sanitizers, without a crash.
  for (std::size_t length = 0; length < 25; ++length) {
    // The smallest blob in the table has 25 bytes, so every length below that is incomplete for
    // every type.
    EXPECT_FALSE(pkPublicEncrypt(type, text, pair.publicBlob.substr(0, length)));
    EXPECT_FALSE(pkPrivateDecrypt(type, enciphered, pair.privateBlob.substr(0, length)));
  }
  for (std::size_t i = 0; i < pair.privateBlob.size(); i += 5) {
    // One byte in five is changed, one at a time, and the results are ignored on purpose, since a
    // changed byte may still leave a usable key.
    std::string damaged = pair.privateBlob;
    damaged[i] ^= '\x55';
    pkPrivateDecrypt(type, enciphered, damaged);
    // The damaged private blob also serves as a public one, but only while the changed byte lies
    // within the public size; later changes would be cut off. For curves the private blob is the
    // shorter one, so the public key is then cut short too.
    if (i < pair.publicBlob.size()) pkPublicDecrypt(type, enciphered, damaged.substr(0, pair.publicBlob.size()));
  }
}

// Type and index together are unique in the table, which GoogleTest demands of the names.
INSTANTIATE_TEST_SUITE_P(PublicKeys, EveryKey, testing::ValuesIn(kSizes), [](const auto& test) {
  return "type" + std::to_string(test.param.type) + "index" + std::to_string(test.param.index);
});

TEST(PublicKeys, FindSizesByIndexAndBack) {
  // An index out of range falls back to a default, 512 for type 0 and 1024 for type 1. An unknown
  // type also gives 1024.
  EXPECT_EQ(pkGetKeyBits(0, 9), 512);
  EXPECT_EQ(pkGetKeyBits(1, -1), 1024);
  EXPECT_EQ(pkGetKeyBits(7, 4), 1024);
  EXPECT_EQ(pkGetKeyBitsIndex(1, 2048), 5);
  // A number that isn't a size but a valid index comes back unchanged. 9 is neither for type 1 and
  // gives -1. For type 3 two rows have 256 bits, at 2 and 3, and the first one wins.
  EXPECT_EQ(pkGetKeyBitsIndex(1, 3), 3);
  EXPECT_EQ(pkGetKeyBitsIndex(1, 9), -1);
  EXPECT_EQ(pkGetKeyBitsIndex(3, 256), 2);
  // Sizes fall back to a default, but making a key doesn't: type 3 ends at index 4, so 5 is
  // refused.
  EXPECT_FALSE(pkGenerateKeyPair(3, 5));
  EXPECT_FALSE(pkPublicEncrypt(5, std::string("text"), std::string(1000, '\1')));
}

TEST(PublicKeys, SignAndVerifyDigestTexts) {
  const KeyPair pair = pkGenerateKeyPair(1, 2).value();
  // `text` is digest 5 of "abc" in upper-case hex. The digest is enciphered as these 64
  // characters, not as its 32 bytes, so the case of the letters is part of the format.
  const std::string data = "abc", text = "BA7816BF8F01CFEA414140DE5DAE2223B00361A396177A9CB410FF61F20015AD";
  EXPECT_EQ(pkPrivateDecrypt(1, pkSignDigest(data, 1, pair.publicBlob, 5).value(), pair.privateBlob), text);

  // The signature is built by hand from the digest text and the private key, which shows exactly
  // what `pkVerifyDigest` compares. After it come another digest id, another message, no signature
  // and an unknown id.
  const std::string signature = pkPrivateEncrypt(1, text, pair.privateBlob).value();
  EXPECT_TRUE(pkVerifyDigest(data, signature, 1, pair.publicBlob, 5));
  EXPECT_FALSE(pkVerifyDigest(data, signature, 1, pair.publicBlob, 8));
  EXPECT_FALSE(pkVerifyDigest(std::string("abd"), signature, 1, pair.publicBlob, 5));
  EXPECT_FALSE(pkVerifyDigest(data, {}, 1, pair.publicBlob, 5));
  EXPECT_FALSE(pkVerifyDigest(data, signature, 1, pair.publicBlob, 9));
  // With `kNoDigest` the caller brings the digest: as raw bytes if the last argument is true,
  // otherwise as the finished hex text.
  EXPECT_TRUE(pkVerifyDigest(*bytesFromHex(text), signature, 1, pair.publicBlob, kNoDigest, true));
  EXPECT_TRUE(pkVerifyDigest(text, signature, 1, pair.publicBlob, kNoDigest));
}

TEST(SmallRsa, HasTheLayoutThatFilesKnow) {
  const KeyPair pair = RSA1GenerateKeys(512, false);
  // The private blob begins with the complete public one. The first four bytes are the number of
  // bits, lowest byte first: 00 02 00 00 is 512.
  EXPECT_EQ(pair.publicBlob, pair.privateBlob.substr(0, 260));
  EXPECT_EQ(lowerHex(pair.publicBlob.substr(0, 4)), "00020000");
  // Numbers stand at the right end of fields of 128 bytes, highest byte first. A modulus of 64
  // bytes thus leaves 4 to 67 zero and starts at 68, where the top bit is set because it has its
  // full 512 bits. The exponent 3 is the last byte of the next field.
  EXPECT_EQ(pair.publicBlob.substr(4, 64), std::string(64, '\0'));
  EXPECT_GE(std::uint8_t(pair.publicBlob[68]), 0x80);
  EXPECT_EQ(pair.publicBlob.substr(132), std::string(127, '\0') + '\3');
  // `std::string` compares bytes as unsigned, so for two fields of the same length with the
  // highest byte first this is the order of the numbers.
  EXPECT_GT(pair.privateBlob.substr(388, 64), pair.privateBlob.substr(452, 64));

  // 100 bytes take two blocks of 64, and four more bytes make 132.
  EXPECT_EQ(pkPublicEncrypt(0, std::string(100, 'x'), pair.publicBlob)->size(), 132u);
  // 64 bytes of 0xff are the largest number of 512 bits. RSA can only restore numbers below the
  // modulus, so such a block has to be refused rather than enciphered.
  EXPECT_FALSE(pkPublicEncrypt(0, std::string(64, '\xff'), pair.publicBlob)) << "not below the modulus";
  EXPECT_EQ(pkPrivateDecrypt(0, std::string(4, '\0'), pair.privateBlob), "");
  for (const char* damaged : {"ffffffff", "0000000000", "01000000"})
    EXPECT_FALSE(pkPrivateDecrypt(0, *bytesFromHex(damaged), pair.privateBlob)) << damaged;
  const KeyPair other = RSA1GenerateKeysAlt(1024, true);
  EXPECT_TRUE(pkCheckKeyPair(0, other.publicBlob, other.privateBlob));
  EXPECT_THROW(RSA1GenerateKeys(1025, false), KeyError);
}

TEST(ZeroPaddedRsa, EndsAPieceAtItsFirstZero) {
  const KeyPair pair = pkGenerateKeyPair(1, 4).value();
  EXPECT_EQ(lowerHex(pair.publicBlob.substr(0, 3)), "042000");
  EXPECT_EQ(lowerHex(pair.publicBlob.substr(131)), "010001000100");
  // The length is given because the literal would otherwise end at the zero inside it. What
  // follows that zero is lost on the way back, so this type suits texts but not binary data.
  const std::string enciphered = pkPublicEncrypt(1, std::string("ab\0cd", 5), pair.publicBlob).value();
  EXPECT_EQ(pkPrivateDecrypt(1, enciphered, pair.privateBlob), "ab");
}

TEST(Curves, HaveABasePointOfTheirOrder) {
  for (const CurveList list : {CurveList::standard, CurveList::national})
    for (std::size_t index = 0; index < kCurvesInList; ++index) {
      const Curve curve(list, index);
      // The order times the base point is the point at infinity, which has no x and y and
      // therefore throws. One step earlier comes the negative of the base point, with the same x.
      // The point (1, 1) lies on none of these curves.
      EXPECT_THROW(curve.multiplyBase(curve.order()), KeyError) << index;
      const Point base = curve.multiplyBase(1), last = curve.multiplyBase(curve.order() - 1);
      EXPECT_TRUE(base.x == last.x) << index;
      EXPECT_THROW(curve.check({BigNumber(1), BigNumber(1)}), KeyError) << index;
    }
}

TEST(Curves, WriteAndReadPointsAsMontgomeryResidues) {
  const Curve curve(CurveList::standard, 2);
  const Point base = curve.multiplyBase(1);
  // `x` and `y` are the base point's coordinates times 2^256 modulo the prime, and `one` is 2^256
  // modulo the prime, which stands for Z = 1.
  const BigNumber x = BigNumber::fromHex("18905F76A53755C679FB732B7762251075BA95FC5FEDB60179E730D418A9143C"),
                  y = BigNumber::fromHex("8571FF1825885D85D2E88688DD21F3258B4AB8E4BA19E45CDDF25357CE95560A"),
                  one = BigNumber::fromHex("FFFFFFFEFFFFFFFFFFFFFFFFFFFFFFFF000000000000000000000001");
  EXPECT_EQ(writtenPoint(curve, base), writtenNumber(x) + writtenNumber(y) + writtenNumber(one));

  // The same point with Z = 7: x takes 7^2, y 7^3.
  const Modulo field(curve.prime());
  // Reading has to divide x by Z squared and y by Z cubed, hence 49 and 343. Multiplying a residue
  // by a plain number leaves it a residue, so the factors need no conversion.
  const std::string scaled = writtenNumber(field.multiply(x, 49)) + writtenNumber(field.multiply(y, 343)) +
                             writtenNumber(field.multiply(one, 7));
  const Point read = BlobReader(scaled).point(curve);
  EXPECT_TRUE(read.x == base.x && read.y == base.y);
}

TEST(Sm2, DeciphersTheWorkedExampleOfTheStandard) {
  // A private blob is one byte followed by the number, the same for a key from outside as for a
  // generated one.
  const std::string key =
      "\2" + writtenNumber(BigNumber::fromHex("1649AB77A00637BD5E2EFE283FBF353534AA7F7CB89463F208DDBC2920BB0DA0"));
  const std::string cipherText = *bytesFromHex(
      "04245c26fb68b1ddddb12c4b6bf9f2b6d5fe60a383b0d18d1c4144abf17f6252e7"
      "76cb9264c2a7e88e52b19903fdc47378f605e36811f5c07423a24b84400f01b8"
      "650053a89b41c418b0c3aad00d886c00286467"
      "9c3d7360c30156fab7c80a0276712da9d8094a634b766d3a285e07480653426d");
  EXPECT_EQ(pkPrivateDecrypt(3, cipherText, key), "encryption standard");
  // The text has the byte 04, 64 bytes of a point, 19 of enciphered text and 32 of a hash, 116 in
  // all. The four places hit each part once: 0 the first byte, 20 the point, 70 the text and 110
  // the hash.
  for (const std::size_t changed : {0, 20, 70, 110}) {
    std::string damaged = cipherText;
    damaged[changed] ^= 2;
    EXPECT_FALSE(pkPrivateDecrypt(3, damaged, key)) << changed;
  }
}

}  // namespace
