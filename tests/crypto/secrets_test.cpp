/*
 * Tests the helpers that ciphers and keys rest on: hex in both directions, random numbers and
 * texts, and the holders of secret texts. The random tests look at ranges and variety, as single
 * values can't be predicted.
 */
#include <gtest/gtest.h>

#include <set>

#include "crypto/hex.h"
#include "crypto/secret_text.h"
#include "crypto/secure_random.h"

using namespace crypto;

TEST(Hex, SpellsBytesAndReadsThemBack) {
  const std::string bytes("\x00\x7f\xab\xff", 4);
  EXPECT_EQ(lowerHex(bytes), "007fabff");
  EXPECT_EQ(upperHex(bytes), "007FABFF");
  EXPECT_EQ(bytesFromHex("007FabfF"), bytes);
  // "0" has an odd length. The others have an even one, so only the letter, the space and the sign
  // can be the reason for refusing them.
  for (const char* wrong : {"0", "0g", "00 0", "-1"}) EXPECT_FALSE(bytesFromHex(wrong)) << wrong;
}

TEST(SecureRandom, ReachesEveryValueAndNoOther) {
  std::set<std::uint32_t> values;
  // With 1000 draws the chance that one of ten values is missing is below 10^-44, so a failure
  // here isn't bad luck.
  for (int i = 0; i < 1000; ++i) values.insert(secureRandomBelow(10));
  EXPECT_EQ(values.size(), 10u);
  EXPECT_EQ(*values.rbegin(), 9u);

  const std::string text = secureRandomText(64);
  EXPECT_EQ(text.size(), 64u);
  EXPECT_EQ(text.find_first_not_of(kLettersAndDigits), std::string::npos);
  EXPECT_NE(text, secureRandomText(64));
}

TEST(SandBox, KeepsATextInEachSlot) {
  CSandBox box;
  EXPECT_TRUE(box.GetData(3).empty());
  for (unsigned slot = 0; slot < CSandBox::kSlots; ++slot)
    EXPECT_TRUE(box.SetData(slot, std::string(4095, char('a' + slot))));
  // All slots are full by now, so a text that ran over into its neighbour would show.
  EXPECT_EQ(box.GetData(3).view(), std::string(4095, 'd'));

  EXPECT_TRUE(box.SetData(1, "new"));
  // The long text before it mustn't show behind the shorter new one.
  EXPECT_EQ(box.GetData(1).view(), "new");
  EXPECT_EQ(box.GetData(1, 2).view(), "ne");
  // 4095 characters are the most a slot takes. A refused text leaves the slot as it was.
  EXPECT_FALSE(box.SetData(1, std::string(4096, 'x')));
  EXPECT_FALSE(box.SetData(4, "x"));
  EXPECT_EQ(box.GetData(1).view(), "new");

  box.Init();
  EXPECT_TRUE(box.GetData(1).empty());
}

TEST(SecretText, MovesWithoutLeavingACopy) {
  SecretText first("password");
  SecretText second("other");
  second = std::move(first);
  EXPECT_EQ(second.get().view(), "password");
  // The source is read after the move on purpose: it has to be empty, or the password would exist
  // twice.
  EXPECT_TRUE(first.empty());
}
