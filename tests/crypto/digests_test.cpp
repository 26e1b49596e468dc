/*
 * Compares digests with known hex texts and pins how a message may be handed over. `THashRender`
 * picks an algorithm by id, takes updates and gives the digest at the end; MD5 and SM3 are also
 * driven through contexts of their own. Ids 0 to 2 join the pieces of a message, whereas for ids 3
 * to 8 the last update alone counts, so a caller who doesn't know the id should hand over the
 * whole message at once.
 */
#include <gtest/gtest.h>

#include "crypto/digest/digest_by_id.h"
#include "crypto/digest/md5.h"
#include "crypto/digest/sha.h"
#include "crypto/digest/sm3.h"
#include "crypto/hex.h"

using crypto::lowerHex;

namespace {

// A new object for each digest keeps the calls independent. Each piece is one `Update`, so `{""}`
// is one empty update and not none at all.
std::string digestOf(unsigned id, std::initializer_list<std::string> pieces) {
  THashRender digest;
  EXPECT_TRUE(digest.SetAlgorithm(id));
  for (const std::string& piece : pieces) digest.Update(piece);
  const std::string result = digest.Final();
  EXPECT_EQ(result.size(), digest.DigestSize());
  return lowerHex(result);
}

TEST(DigestById, GivesTheKnownDigests) {
  // The position in the array is the id. The two literals for id 7 form one string: a comma
  // between them would move the last digest to id 9.
  const char* const abc[] = {
      "da853b0d3f88d99b30283a69e6ded6bb",
      "142d0f234a271aa946ed858ff3a7af3e",
      "3c15c2d697b44d24e3472b1773b8b636adf9ab5d",
      "a9993e364706816aba3e25717850c26c9cd0d89d",
      "23097d223405d8228642a477bda255b32aadbce4bda0b3f7e36c9da7",
      "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad",
      "cb00753f45a35e8bb5a03d699ac65007272c32ab0eded1631a8b605a43ff5bed8086072ba1e7cc2358baeca134c825a7",
      "ddaf35a193617abacc417349ae20413112e6fa4e89a97ea20a9eeee64b55d39a"
      "2192992a274fc1a836ba3c23a3feebbd454d4423643ce80e2a9ac94fa54ca49f",
      "66c7f0f462eeedd9d1f2d46bdc10e4e24167c4875cf2f7a2297da02b8f4ba8e0"};
  for (unsigned id = 0; id < std::size(abc); ++id) EXPECT_EQ(digestOf(id, {"abc"}), abc[id]) << id;
  EXPECT_EQ(digestOf(0, {""}), "8350e5a3e24c153df2275c9f80692773");
  EXPECT_EQ(
      digestOf(0, {std::string("12345678901234567890123456789012345678901234567890123456789012345678901234567890")}),
      "d5976f79d83d3a0dc9806c3c66f3efd8");
  EXPECT_EQ(digestOf(1, {""}), "227b7f48d21283f63bc9bbc15b44ea1a");
  EXPECT_EQ(digestOf(2, {""}), "1ef84498ecf608147d1332b9cfd7be33a318f5dc");
}

TEST(DigestById, ReversedDigestsPadLikeTheStandards) {
  // The padding needs one byte and eight for the length, in blocks of 64. 55 + 9 = 64 just fits,
  // 56 needs a second block, 63 leaves room for the first padding byte only, and 64 fills a block
  // before any padding.
  struct {
    std::size_t length;
    const char *md5, *sha1;
  } cases[] = {{55, "89ebeb0c49356e9864994ef1e9380d81", "75b92acb1b3a5525d061724ba1973f98e0a5861b"},
               {56, "367c853a3a3ec0cedeefb949f73aa1a9", "bb9f92778f17e02ee322f1336fc319bc4278453a"},
               {63, "8744473136835c125a53773e75050092", "7f1bade90c8d645d649fbdba18404aedd90c836a"},
               {64, "bcadb527c8b829bf52ccf4b94156e8fa", "587dcbb3f85e331154d2c55567bdd2ef5ae5398c"}};
  for (const auto& [length, md5, sha1] : cases) {
    EXPECT_EQ(digestOf(1, {std::string(length, 'm')}), md5) << length;
    EXPECT_EQ(digestOf(2, {std::string(length, 'm')}), sha1) << length;
  }
}

TEST(DigestById, TheFirstThreeTakeAMessageInPiecesTheOthersWhole) {
  for (std::size_t length = 0; length <= 200; ++length) {
    const std::string message(length, 'm');
    // The message is cut after a third, for 200 bytes into 66 and 134, so that the cut falls
    // before, on and after the borders of the blocks.
    const std::string head = message.substr(0, length / 3), tail = message.substr(length / 3);
    for (unsigned id = 0; id <= 2; ++id) EXPECT_EQ(digestOf(id, {head, tail}), digestOf(id, {message})) << length;
    // Here the second update is the whole message. The result equals that of the message alone
    // only if the head has been dropped.
    for (unsigned id = 3; id <= 8; ++id) EXPECT_EQ(digestOf(id, {head, message}), digestOf(id, {message}));
  }
}

TEST(DigestById, KnowsNoOtherIdentifier) {
  THashRender digest;
  EXPECT_FALSE(digest.Update(std::string("abc")));
  EXPECT_TRUE(digest.SetAlgorithm(5));
  // The refused id also undoes the valid 5 set just before: after it, updates fail and the digest
  // is empty.
  EXPECT_FALSE(digest.SetAlgorithm(9));
  EXPECT_FALSE(digest.Update(std::string("abc")));
  EXPECT_EQ(digest.Final(), "");
  EXPECT_EQ(digest.DigestSize(), 0u);
}

TEST(Md5, GivesTextsAndDigests) {
  EXPECT_EQ(MD5HexOfString(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(MD5HexOfString("message digest"), "f96b697d7cb7938d525a2f31aaf161d0");
  // A buffer without bytes gives a default `MD5Digest`, not the MD5 of an empty text, which the
  // string function above does give.
  EXPECT_EQ(MD5OfBuffer({}), MD5Digest{});

  MD5Context context;
  MD5Update(context, std::string("message "));
  MD5Update(context, std::string("digest"));
  const MD5Digest digest = MD5Final(context);
  EXPECT_TRUE(MD5DigestEqual(digest, MD5OfBuffer(std::string("message digest"))));
  EXPECT_FALSE(MD5DigestEqual(digest, MD5Digest{}));
  // Two empty arguments don't count as equal, so two missing digests aren't taken for a match.
  EXPECT_FALSE(MD5DigestEqual({}, {}));
}

TEST(Sm3, HashesInPieces) {
  // The three letters in two updates give the same digest as id 8 gives for "abc".
  SM3Context context;
  SM3Update(context, std::string("a"));
  SM3Update(context, std::string("bc"));
  EXPECT_EQ(lowerHex(SM3FinalBytes(context)), "66c7f0f462eeedd9d1f2d46bdc10e4e24167c4875cf2f7a2297da02b8f4ba8e0");
}

}  // namespace
