#include "foundation/bytes/packed_payload.h"

#include <gtest/gtest.h>

TEST(PackedPayload, KeepsTextsOfEveryLength) {
  std::string noise;
  for (unsigned i = 0, value = 1; i < 300; ++i) noise += char((value = value * 1103515245 + 12345) >> 16);
  for (const std::string& text : {std::string("x"), noise, noise.substr(0, 128), std::string(1'000'000, 'a')}) {
    const std::string packed = TextToZipBase64(text);
    EXPECT_FALSE(packed.empty());
    EXPECT_EQ(ZipBase64ToText(packed), text);
  }
  EXPECT_EQ(TextToZipBase64(""), "");
  EXPECT_EQ(ZipBase64ToText("bm8gc3RyZWFt"), "");
  EXPECT_EQ(ZipBase64ToText(TextToZipBase64(std::string((16 << 20) + 1, 'a'))), "");
}
