/*
 * Turns the fixed byte layout of an exported formula into a record. ReadRecordImage checks the
 * size once and then moves a single reader through the image, so the order of its reads, and of
 * those in readParameter, must match the layout. Text fields pass through wholeText before they
 * are stored. A separate helper measures open files.
 */
#include "formula/engine/export_file.h"

#include "foundation/bytes/byte_reader.h"
#include "foundation/text/gbk_steps.h"

namespace formula {
namespace {

// A field can end in the middle of a character.
TClibStr wholeText(std::string_view field) {
  std::size_t end = 0;
  // Steps from the start, because the second byte of a GBK character can look like a lead byte. A
  // lead byte in the last place is dropped.
  while (end < field.size() && !(foundation::isGbkLead(field[end]) && end + 1 == field.size()))
    end += foundation::gbkCharacterSize(field, end);
  return TClibStr(field.substr(0, end));
}

tag_ParaInfo readParameter(foundation::ByteReader& in) {
  // Braced initializers are evaluated from left to right, so these reads follow the image.
  tag_ParaInfo parameter{.acParaName = wholeText(in.text(16)),
                         .nMin = in.f32(),
                         .nMax = in.f32(),
                         .nStep = in.f32(),
                         .nDefault = in.f32()};
  for (float& value : parameter.afValue) value = in.f32();
  return parameter;
}

}  // namespace

std::optional<tag_INDEXINFO> ReadRecordImage(std::string_view image) {
  if (image.size() < kRecordImageSize) return std::nullopt;
  foundation::ByteReader in(image);
  tag_INDEXINFO record;
  in.skip(2);  // its number in another store
  record.nSet = in.u8();
  record.acCode = wholeText(in.text(14));
  record.acName = wholeText(in.text(50));
  record.nType = in.u8();
  record.nDrawMode = in.i16();
  for (std::uint8_t& byte : record.carried) byte = in.u8();
  const int parameters = std::min<int>(in.u8(), tag_INDEXINFO::kMostParameters);
  for (int i = 0; i < parameters; ++i) record.aPara.push_back(readParameter(in));
  // With 3 parameters the reader stands at 73 + 3 * 132 = 469; the jump passes the unused ones and
  // the output lines.
  in.seek(4986);
  record.nAxisType = in.u8();
  record.nAddXAxisNum = in.u8();
  for (float& value : record.afAddXAxis) value = in.f32();
  for (float& value : record.fAxisValue) value = in.f32();
  record.nZBXSFlag = in.i8();
  record.nZBShowXS = in.i8();
  for (std::uint8_t& byte : record.nFlag_Ver) byte = in.u8();
  record.lpszPassword = wholeText(in.text(20));
  return record;
}

long GetOpenFileLength(std::FILE* file) {
  const long position = std::ftell(file);
  if (position < 0 || std::fseek(file, 0, SEEK_END) != 0) return -1;
  const long length = std::ftell(file);
  // Gives -1 also when the old position cannot be restored.
  return std::fseek(file, position, SEEK_SET) == 0 ? length : -1;
}

}  // namespace formula
