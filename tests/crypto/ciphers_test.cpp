/*
 * Checks the ciphers against fixed answers in hex and then deciphers again, so that a changed byte
 * order, key schedule or padding shows up on either side. The session cipher needs its algorithm
 * id first and its key second, and then works on whole texts. The block classes take their key
 * when they are built and work in place on blocks the caller has sized. Refusals are tested beside
 * the results, and several tests also look whether a refused text stayed as it was.
 */
#include <gtest/gtest.h>

#include "crypto/cipher/blowfish.h"
#include "crypto/cipher/des.h"
#include "crypto/cipher/idea.h"
#include "crypto/cipher/rc2.h"
#include "crypto/cipher/rc5.h"
#include "crypto/cipher/rc6.h"
#include "crypto/cipher/session_cipher.h"
#include "crypto/cipher/sm4.h"
#include "crypto/cipher/text_keyed_des.h"
#include "crypto/hex.h"

using crypto::bytesFromHex;
using crypto::lowerHex;

namespace {

// `enciphered` holds the cipher blocks alone; the test adds the four bytes that follow them. Ids 0
// and 1 have no row here and are covered by the round trips below.
struct SessionCase {
  int id;
  const char* enciphered;
};

TEST(SessionCipher, WrapsTheSameBytesAsPeers) {
  const SessionCase cases[] = {{2, "05be045b36807d83"},
                               {3, "0db73ca2a9d9e812cf8f1e089fe1fdcb"},
                               {4, "9d94fbdc74eb211e"},
                               {5, "36775a782c100afd568eb33e6010365aa87ca2c8d72d3129"},
                               {6, "63d34a4bd7164be7a8ab8aae1f9c41d2"},
                               {7, "772faee50ca14dd7"},
                               {8, "772faee50ca14dd7"},
                               {9, "4eb5f833633dd782"},
                               {10, "8e769aff504923740fe43a4c3b10ae7a"}};
  for (const auto& [id, enciphered] : cases) {
    // A fresh object for each id, so that no key or state of the previous algorithm can help the
    // next one to pass.
    TSessionRender cipher;
    cipher.SetAlgorithm(id);
    ASSERT_TRUE(cipher.SetKey(std::string("0123456789ABCDEF"))) << id;
    std::string body = "hello";
    ASSERT_TRUE(cipher.Encrypt(body)) << id;
    // After the blocks comes the length of the plain text in four bytes, lowest first: "hello" has
    // 5, hence 05000000. With id 4 that makes 8 + 4 = 12 bytes, with id 5 it is 24 + 4 = 28.
    EXPECT_EQ(lowerHex(body), std::string(enciphered) + "05000000") << id;
    ASSERT_TRUE(cipher.Decrypt(body)) << id;
    EXPECT_EQ(body, "hello") << id;
  }
}

TEST(SessionCipher, RestoresEveryLengthAndStaysInItsBuffers) {
  for (int id = 0; id <= 10; ++id) {
    TSessionRender cipher;
    cipher.SetAlgorithm(id);
    // Each id has to accept a key text of 200 characters, not only the 16 used above.
    ASSERT_TRUE(cipher.SetKey(std::string(200, 'k')));
    // Lengths up to 50 pass the multiples of 8, 16 and 24, so that texts just below, at and just
    // above a full block all occur.
    for (std::size_t length = 0; length <= 50; ++length) {
      const std::string plain(length, 'p');
      std::string wrapped = plain;
      ASSERT_TRUE(cipher.Encrypt(wrapped)) << id;
      // The length 0 is left out because `wrapped.size() - 1` would wrap round if the enciphered
      // text were empty too.
      if (length > 0) {
        std::string tooSmall(wrapped.size() - 1, '\0');
        EXPECT_FALSE(cipher.Encrypt(crypto::Bytes(plain), tooSmall)) << id;
      }
      std::string restored(length, '\0');  // no room for the padding
      // The target has room for the text only. With id 4 a text of 5 bytes is deciphered from a
      // block of 8, so the 3 bytes of padding must neither be written to the target nor be counted
      // in the result.
      EXPECT_EQ(cipher.Decrypt(crypto::Bytes(wrapped), restored), length) << id;
      EXPECT_EQ(restored, plain) << id;
    }
  }
}

TEST(SessionCipher, RefusesWhatItCantUse) {
  TSessionRender cipher;
  std::string body = "hello";
  // Neither an algorithm nor a key has been set at this point, so there is nothing to encipher
  // with.
  EXPECT_FALSE(cipher.Encrypt(body));
  EXPECT_FALSE(cipher.SetKey(std::string()));
  // 11 is one past the highest id in use. The key is refused because of the id, as the text "key"
  // itself isn't empty.
  cipher.SetAlgorithm(11);
  EXPECT_FALSE(cipher.SetKey(std::string("key")));
  EXPECT_EQ(body, "hello");

  cipher.SetAlgorithm(4);
  ASSERT_TRUE(cipher.SetKey(std::string("short")));
  // Broken blocks, a length that doesn't fit the blocks, a negative one.
  for (const char* damaged : {"00", "000000", "00112233445566778805000000", "001122334455667709000000",
                              "0011223344556677ffffffff", "00112233445566770011223344556677ff000000"}) {
    // Id 4 has blocks of 8 bytes. The cases are 1 and 3 bytes, too few for the length field; 9
    // bytes before the field; one block that claims 9 characters; one that claims -1; and two
    // blocks that claim 255.
    std::string text = *bytesFromHex(damaged);
    EXPECT_FALSE(cipher.Decrypt(text)) << damaged;
    EXPECT_EQ(lowerHex(text), damaged);
  }
}

// The case owns its cipher, so it can't be copied: the array is filled in place and the loop below
// goes over references.
struct BlockCase {
  const char* name;
  std::unique_ptr<TBlockTransformation> cipher;
  const char* plain;
  const char* enciphered;
};

TEST(BlockCiphers, GiveThePublishedBlocks) {
  const auto bytes = [](const char* hex) { return *bytesFromHex(hex); };
  // RC2 is given its number of key bits apart from the key bytes: 63 go with a key of 8 bytes and
  // 129 with one of 33. For IDEA the words of the key stay as published, while a plain word 0001
  // is written 0100.
  BlockCase cases[] = {
      {"RC2, 63 bits", std::make_unique<TRC2>(bytes("0000000000000000"), 63), "0000000000000000", "ebb773f993278eff"},
      {"RC2, 64 bits", std::make_unique<TRC2>(bytes("ffffffffffffffff"), 64), "ffffffffffffffff", "278b27e42e2f0d49"},
      {"RC2, 128 bits", std::make_unique<TRC2>(bytes("88bca90e90875a7f0f79c384627bafb2"), 128), "0000000000000000",
       "2269552ab0f85ca6"},
      {"RC2, long key",
       std::make_unique<TRC2>(bytes("88bca90e90875a7f0f79c384627bafb216f80a6f85920584c42fceb0be255daf1e"), 129),
       "0000000000000000", "5b78d3a43dfff1f1"},
      // IDEA, RC5 and RC6 with the bytes of each word turned round.
      {"IDEA", std::make_unique<TIDEA>(bytes("00010002000300040005000600070008")), "0000010002000300",
       "fb112bed9801e56d"},
      {"RC5", std::make_unique<TRC5>(bytes("00000000000000000000000000000000"), 12), "0000000000000000",
       "eedba5216d8f4b15"},
      {"RC6", std::make_unique<TRC6>(bytes("00000000000000000000000000000000"), 20), "00000000000000000000000000000000",
       "36a5c38f78f7b1564edf29c11ea44898"},
      {"SM4", std::make_unique<TSM4>(bytes("0123456789abcdeffedcba9876543210")), "0123456789abcdeffedcba9876543210",
       "681edf34d206965e86b3e94f536e4246"},
  };
  for (BlockCase& test : cases) {
    std::string block = bytes(test.plain);
    // The same pointer serves as source and target, so these calls also prove that a block may be
    // overwritten while it is enciphered. It points into `block`, which mustn't be resized before
    // the last call.
    std::uint8_t* at = crypto::WritableBytes(block).data();
    test.cipher->EncryptBlocks(at, at, 1);
    EXPECT_EQ(lowerHex(block), test.enciphered) << test.name;
    test.cipher->DecryptBlocks(at, at, 1);
    EXPECT_EQ(lowerHex(block), test.plain) << test.name;
  }
}

// Each half of four bytes is reversed, in the plain text as well as in the result. The published
// answer for a key and a block of zeros is 4ef99745 6198dd78; here it reads 4597f94e 78dd9861. The
// key bytes keep their order.
TEST(Blowfish, IsThePublishedOneWithReversedHalves) {
  struct {
    const char *key, *plain, *enciphered;
  } cases[] = {
      {"0000000000000000", "0000000000000000", "4597f94e78dd9861"},
      {"0123456789abcdef", "1111111111111111", "80c3f96196b08122"},
      {"fedcba9876543210", "67452301efcdab89", "0fabce0a8da2a0c6"},
      // The beginnings of two configuration files: `{}` and `{"a": 1}`.
      {"70716c6d76407369646570616e656c4073746f726540626c6f62406a736f6e40", "7b7d000000000000", "5c8042d88ca36024"},
      {"70716c6d76407369646570616e656c4073746f726540626c6f62406a736f6e40", "7b2261223a20317d", "e0a0fa7a01dde574"},
  };
  for (const auto& [key, plain, enciphered] : cases) {
    CBlowfish cipher(*bytesFromHex(key));
    std::string block = *bytesFromHex(plain);
    ASSERT_TRUE(cipher.Encrypt(block));
    EXPECT_EQ(lowerHex(block), enciphered) << key;
    ASSERT_TRUE(cipher.Decrypt(block));
    EXPECT_EQ(lowerHex(block), plain) << key;
  }
  // Each refusal has a single cause: 12 bytes with a good key aren't whole blocks, and 8 whole
  // bytes meet a cipher without a key.
  std::string broken(12, 'x'), whole(8, 'x');
  EXPECT_FALSE(CBlowfish(std::string("key")).Encrypt(broken));
  EXPECT_FALSE(CBlowfish().Encrypt(whole));
  EXPECT_FALSE(CBlowfish().SetKey({}));
}

TEST(Des, GivesThePublishedBlocks) {
  struct {
    const char *key, *plain, *enciphered;
  } cases[] = {
      {"0123456789abcdef", "4e6f772069732074", "3fa40e8a984d4815"},
      {"133457799bbcdff1", "0123456789abcdef", "85e813540f0ab405"},
      {"0101010101010101", "8000000000000000", "95f8a5e5dd31d900"},
      {"7ca110454a1a6e57", "01a1d6d039776742", "690f5b0d9a26939b"},
  };
  // `value()` throws when a call gives no result, so a refusal ends the test instead of being
  // compared as text.
  for (const auto& [key, plain, enciphered] : cases) {
    EXPECT_EQ(lowerHex(DESEncryptECB(*bytesFromHex(key), *bytesFromHex(plain)).value()), enciphered);
    EXPECT_EQ(lowerHex(DESDecryptECB(*bytesFromHex(key), *bytesFromHex(enciphered)).value()), plain);
  }
  // Nine characters are filled up with zeros to 16. Deciphering doesn't take the padding off, so
  // the caller gets seven zeros after the text and has to know the length itself.
  const std::string padded = DESEncryptECB(std::string("k"), std::string("123456789")).value();
  EXPECT_EQ(DESDecryptECB(std::string("k"), padded), std::string("123456789\0\0\0\0\0\0\0", 16));
  EXPECT_FALSE(DESEncryptECB({}, std::string("text")));
  EXPECT_FALSE(DESEncryptECB(std::string("k"), {}));
  EXPECT_FALSE(DESDecryptECB(std::string("k"), std::string(12, 'x')));
}

// Enciphers one block of zeros, whose size depends on the mode: 24 bytes in mode 3, 8 in mode 0.
// As the input is fixed, two equal results mean that both key texts led to the same key.
std::string encipheredZeros(std::string_view keyText, int mode) {
  const CDes3 cipher(keyText, mode);
  std::string block(cipher.GetBlockSize(), '\0');
  EXPECT_TRUE(cipher.Encrypt(block));
  return lowerHex(block);
}

TEST(TextKeyedDes, CrunchesKeysAsFilesAndPeersDo) {
  EXPECT_EQ(encipheredZeros("abc", 3), "6c0f1e5686183ec3ff577a05516719f575140dc8ded208f9");
  EXPECT_EQ(encipheredZeros("", 3), "c9a3c0cf6f12e67232ece84b3f6a909905dcfb44aa7a3d5d");
  // The crunched key of "abc", checked through single DES.
  EXPECT_EQ(encipheredZeros("abc", 0),
            lowerHex(*DESEncryptECB(*bytesFromHex("356fedecdc836a1b"), std::string(8, '\0'))));

  // 0xe1 is 'a', 0x61, with the top bit set; without that bit the two key texts are the same.
  EXPECT_EQ(encipheredZeros("a", 3), encipheredZeros("\xe1", 3)) << "only seven bits of a character count";
  // Characters beyond the 259th make no difference, a key text ends at its first zero even if the
  // view is longer, and the mode -1 counts as 3.
  EXPECT_EQ(encipheredZeros(std::string(300, 'x'), 3), encipheredZeros(std::string(259, 'x'), 3));
  EXPECT_EQ(encipheredZeros(std::string("ab\0cd", 5), 3), encipheredZeros("ab", 3));
  EXPECT_EQ(encipheredZeros("abc", -1), encipheredZeros("abc", 3));
}

TEST(TextKeyedDes, RestoresInEveryModeAndAfterANewKey) {
  CDes3 cipher("first", 3);
  // One object goes through all four modes, so anything left over from "first" or from the mode
  // before would spoil the result. A new object does the deciphering and can't share such a
  // leftover.
  for (const int mode : {3, 2, 1, 0}) {
    cipher.SetKeyText("second", mode);
    // 48 is a multiple of 8, 16 and 24, so one text suits every mode.
    std::string text(48, 't');
    ASSERT_TRUE(cipher.Encrypt(text));
    EXPECT_NE(text, std::string(48, 't'));
    // What mode 1 enciphers is read back with mode 0, which pins the two to the same result.
    ASSERT_TRUE(CDes3("second", mode == 1 ? 0 : mode).Decrypt(text));
    EXPECT_EQ(text, std::string(48, 't')) << mode;
  }
  // 16 bytes aren't a whole block in mode 3 and stay untouched, while mode 2 takes them. An empty
  // text is no error.
  std::string sixteen(16, 't'), nothing;
  EXPECT_FALSE(CDes3("key", 3).Encrypt(sixteen));
  EXPECT_EQ(sixteen, std::string(16, 't'));
  EXPECT_TRUE(CDes3("key", 2).Encrypt(sixteen));
  EXPECT_TRUE(CDes3("key", 3).Encrypt(nothing));
}

}  // namespace
