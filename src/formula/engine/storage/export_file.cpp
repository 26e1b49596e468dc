/*
 * Reads formulas from the binary files of desktop editions into tag_INDEXINFO records.
 * readExportFile deciphers header, records and data one after another, then walks the records
 * while a single reader runs through the data, so each formula must consume exactly its own share.
 * Readers remember a failure, which is why one check can follow many reads. One formula that can't
 * be read makes the whole file give nothing.
 */
#include "formula/engine/storage/export_file.h"

#include "crypto/digest/md5.h"
#include "formula/engine/storage/gs_blowfish.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"

namespace formula {
namespace {

// A field can end in the middle of a character.
TClibStr wholeText(std::string_view field) { return TClibStr(foundation::withoutHalfGbk(field)); }

tag_ParaInfo readParameter(foundation::ByteReader& in) {
  // Braces evaluate their initialisers from left to right, so the fields are read in the order of
  // the image: 16 + 4 * 4 + 25 * 4 = 132 bytes.
  tag_ParaInfo parameter{.acParaName = wholeText(in.text(16)),
                         .nMin = in.f32(),
                         .nMax = in.f32(),
                         .nStep = in.f32(),
                         .nDefault = in.f32()};
  for (float& value : parameter.afValue) value = in.f32();
  return parameter;
}

constexpr std::size_t kExportHeaderSize = 48, kExportRecordSize = 5232, kPasswordCheckSize = 6;

std::string decipheredRun(std::string_view run, std::string_view key) {
  CBlowfish cipher;
  GsBlowfish::Init(cipher, key);
  std::string bytes(run);
  GsBlowfish::DecryptBuffer(cipher, bytes);
  return bytes;
}

void skipCompiledForm(foundation::ByteReader& data, int length) {
  constexpr int kNoLength = 20'000'102;
  // With a length outside this range nothing is skipped, and the next formula's texts follow at
  // once.
  if (length <= 0 || length >= kNoLength) return;
  foundation::ByteReader form = data.part(std::size_t(length));
  const int instructions = form.i32();
  // What follows the count must divide into instructions of 64 or 68 bytes: length 644 with 10
  // instructions gives 640 / 10 = 64. A count of 0 or less passes as 64.
  const int size = instructions > 0 ? (length - 4) / instructions : 64;
  if (!form.ok() || (size != 64 && size != 68)) data.fail();
}

std::optional<tag_INDEXINFO> readExportedFormula(std::string_view bytes, foundation::ByteReader& data) {
  constexpr std::size_t kParameterCountAt = 72;
  constexpr int kFlagsOfTheExporter = 0x10000000 | 0x00100000;
  std::optional<tag_INDEXINFO> record = ReadRecordImage(bytes);
  // ReadRecordImage cuts the count down to the limit; here a larger one rejects the formula. It
  // has to run first, as it also makes sure that byte 72 exists.
  if (!record || std::uint8_t(bytes[kParameterCountAt]) > tag_INDEXINFO::kMostParameters) return std::nullopt;
  foundation::ByteReader in(bytes.substr(kRecordImageSize));
  // The lengths come in another order than the data: help has the last length, but its text
  // precedes the compiled form.
  const int source = in.i32(), second = in.i32(), compiled = in.i32(), help = in.i32();
  record->nDelStatus = in.i32() & ~kFlagsOfTheExporter;
  const auto text = [&](int length) { return wholeText(data.text(std::size_t(std::max(length, 0)))); };
  record->lpszDefTxt = text(source);
  record->lpszSecond = text(second);
  record->lpszHelp = text(help);
  skipCompiledForm(data, compiled);
  return data.ok() ? record : std::nullopt;
}

}  // namespace

bool ExportFile::opensWith(std::string_view password) const {
  std::string digest = MD5HexOfString(password).substr(0, kPasswordCheckSize);
  for (char& digit : digest) digit = char(std::toupper(digit));
  // An empty password never fits, nor does any other when the file has no check.
  return !password.empty() && passwordCheck == digest;
}

std::optional<ExportFile> readExportFile(std::string_view bytes, std::string_view key) {
  foundation::ByteReader file(bytes);
  const std::string headerBytes = decipheredRun(file.bytes(kExportHeaderSize), key);
  foundation::ByteReader header(headerBytes);
  const int count = header.i32();
  const std::string version(header.text(26));
  const int dataOffset = header.i32();
  ExportFile exported;
  if (header.u8()) exported.passwordCheck = header.bytes(kPasswordCheckSize);
  // An export without formulas is accepted before its version is looked at.
  if (header.ok() && count == 0) return exported;
  if (!header.ok() || count < 0 || clibAtol(version) < 5) return std::nullopt;

  const std::string records = decipheredRun(file.bytes(std::size_t(count) * kExportRecordSize), key);
  // The data can't begin inside the header or the records: with two formulas not before 48 + 2 *
  // 5232 = 10512.
  if (dataOffset < std::ptrdiff_t(file.position())) file.fail();
  file.seek(std::size_t(dataOffset));
  const std::string dataBytes = decipheredRun(file.rest(), key);
  if (!file.ok()) return std::nullopt;
  foundation::ByteReader data(dataBytes);
  for (std::size_t at = 0; at < records.size(); at += kExportRecordSize) {
    auto record = readExportedFormula(std::string_view(records).substr(at, kExportRecordSize), data);
    if (!record) return std::nullopt;
    exported.formulas.push_back(std::move(*record));
  }
  return exported;
}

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
  // Passes over unused parameter slots and the output lines: 73 + 16 * 132 + 1 + 100 * 28 = 4986.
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
  // The old position is restored before the length is given; if that fails, the answer is -1 too.
  return std::fseek(file, position, SEEK_SET) == 0 ? length : -1;
}

}  // namespace formula
