#include <gtest/gtest.h>

#include <cstring>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_sequence.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/bytes/compressed.h"

using foundation::ByteReader;
using foundation::ByteWriter;

TEST(ByteReader, ReadsBackWhatTheWriterBuilt) {
  ByteWriter out;
  out.u16(0);
  out.u8(200);
  out.i16(-2);
  out.u32(0xDEADBEEF);
  out.i64(-5'000'000'000);
  out.f32(1.25F);
  EXPECT_TRUE(out.text("600000", 8));
  EXPECT_FALSE(out.text("too long", 4));
  EXPECT_TRUE(out.zeroText("name"));
  EXPECT_FALSE(out.zeroText(std::string_view("a\0b", 3)));
  out.setU16(0, static_cast<std::uint16_t>(out.size()));

  ByteReader in(out.bytes());
  EXPECT_EQ(in.u16(), out.size());
  EXPECT_EQ(in.u8(), 200);
  EXPECT_EQ(in.i16(), -2);
  EXPECT_EQ(in.u32(), 0xDEADBEEF);
  EXPECT_EQ(in.i64(), -5'000'000'000);
  EXPECT_EQ(in.f32(), 1.25F);
  EXPECT_EQ(in.text(8), "600000");
  EXPECT_EQ(in.text(4), "");
  EXPECT_EQ(in.zeroText(), "name");
  EXPECT_TRUE(in.atEnd());
}

TEST(ByteReader, StaysFailedAfterTheFirstReadThatDoesNotFit) {
  const std::string bytes("\1\2\3\4", 4);
  const auto fails = [&](auto read) {
    ByteReader in(bytes);
    in.skip(1);
    read(in);
    return !in.ok() && in.position() == 1 && in.u8() == 0 && in.left() == 3;
  };
  EXPECT_TRUE(fails([](ByteReader& in) { in.u32(); }));
  EXPECT_TRUE(fails([](ByteReader& in) { in.bytes(SIZE_MAX); }));
  EXPECT_TRUE(fails([](ByteReader& in) { in.seek(5); }));
  EXPECT_TRUE(fails([](ByteReader& in) { in.zeroText(); }));
  EXPECT_TRUE(fails([](ByteReader& in) { EXPECT_FALSE(in.part(4).ok()); }));
}

TEST(Sequence, KeepsItsFitRules) {
  char buffer[10];
  const auto empty = [&] { return CSequence(buffer, sizeof buffer, 0); };
  EXPECT_FALSE(empty().Write("0123456789", 10));
  EXPECT_TRUE(empty().Write("012345678", 9));
  EXPECT_TRUE(empty().WriteString("012345678"));
  EXPECT_FALSE(empty().WriteString("0123456789"));
  EXPECT_TRUE(empty().WriteBlock("01234567", 8));
  EXPECT_FALSE(empty().WriteBlock("012345678", 9));

  CSequence atSeven = empty();
  EXPECT_TRUE(atSeven.Skip(7));
  EXPECT_EQ(atSeven.ReserveLength(), 7u);
  EXPECT_FALSE(atSeven.HasOverflow());
  CSequence atEight = empty();
  EXPECT_TRUE(atEight.Skip(8));
  EXPECT_EQ(atEight.ReserveLength(), CSequence::kNoPlace);
  EXPECT_TRUE(atEight.Write("", 0));
  EXPECT_TRUE(atEight.HasOverflow()) << "the mark stays";
}

TEST(Sequence, ReadsFramedPartsBack) {
  char buffer[64];
  CSequence out(buffer, sizeof buffer, 0);
  const std::uint32_t place = out.ReserveLength();
  out.WriteString("abcdef");
  out.WriteBlock(nullptr, 0);
  ASSERT_TRUE(out.FillLength(place));
  out.WriteString(nullptr);

  CSequence in(buffer, out.GetLength(), out.GetLength());
  CSequence sub;
  ASSERT_TRUE(in.ReadSubSequence(sub));
  char text[4];
  EXPECT_TRUE(sub.ReadString(text, sizeof text));
  EXPECT_STREQ(text, "abc");
  const void* data = buffer;
  std::uint32_t count = 1;
  EXPECT_TRUE(sub.ReadBlock(data, count));
  EXPECT_EQ(data, nullptr);
  EXPECT_EQ(count, 0u);
  const char* rest = nullptr;
  EXPECT_FALSE(sub.ReadStringPtr(rest));
  EXPECT_STREQ(rest, "");
  EXPECT_TRUE(in.ReadStringPtr(rest));
  EXPECT_EQ(in.GetPosition(), in.GetLength());
}

TEST(Sequence, RefusesCountsThatWouldWrap) {
  char buffer[16] = {'\xFF', '\xFF', 'a', 'b'};
  CSequence sequence(buffer, sizeof buffer, sizeof buffer);
  ASSERT_TRUE(sequence.Skip(4));
  char out[16];
  EXPECT_FALSE(sequence.Read(out, 0xFFFFFFFE));
  EXPECT_FALSE(sequence.Write(out, 0xFFFFFFFE));
  EXPECT_FALSE(sequence.Skip(0xFFFFFFFD));
  EXPECT_FALSE(sequence.WriteBlock(out, 0xFFFFFFFF));
  EXPECT_FALSE(sequence.FillLength(CSequence::kNoPlace));
  EXPECT_FALSE(sequence.FillLength(3));
  EXPECT_EQ(sequence.GetPosition(), 4u);

  CSequence promising(buffer, sizeof buffer, 0);
  CSequence sub;
  EXPECT_FALSE(promising.ReadSubSequence(sub));
  EXPECT_EQ(promising.GetPosition(), 0u);
}

TEST(Compressed, GivesWholeContentsUnderItsLimit) {
  using foundation::compressed, foundation::uncompressed;
  for (const std::string& content : {std::string(), std::string("600000"), std::string(1'000'000, 'x')}) {
    const std::string stream = compressed(content);
    EXPECT_EQ(uncompressed(stream, content.size()), content);
    EXPECT_EQ(uncompressed(stream + "pad", 2'000'000), content);
    if (!content.empty()) EXPECT_EQ(uncompressed(stream, content.size() - 1), std::nullopt);
    EXPECT_EQ(uncompressed(stream.substr(0, stream.size() - 1), 2'000'000), std::nullopt);
  }
  EXPECT_EQ(uncompressed("no stream", 100), std::nullopt);
}
