/*
 * Keeps the progress of a download in a small side file, so that a later run can go on from there.
 * Reading and writing follow the same fixed layout by hand, so a field changed in one must change
 * in the other.
 */
#include "access/files/resume_record.h"

#include <cstdio>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"

namespace vyr::ulmex {
namespace {

constexpr std::size_t kResumeRecordSize = 72;

std::string sideFile(const std::string& localPath) { return localPath + ".cfg"; }

}  // namespace

ResumeRecord readResumeRecord(const std::string& localPath) {
  const std::string bytes = foundation::readFile(sideFile(localPath), kResumeRecordSize).value_or("");
  foundation::ByteReader in(bytes);
  ResumeRecord record;
  record.file.digest = in.text(32);
  // Skips the zero after the digest and the filling up to 40.
  in.seek(40);
  record.file.size = in.u64();
  record.received = in.u64();
  record.file.blocks = in.u32();
  record.nextBlock = in.u32();
  record.file.blockSize = in.u32();
  in.skip(4);
  // With 1000 bytes in 10 blocks, 300 received and next block 3 is kept; received 1000 or next
  // block 10 gives the empty record.
  const bool isUnderWay = record.received > 0 && record.received < record.file.size && record.nextBlock > 0 &&
                          record.nextBlock < record.file.blocks;
  return in.ok() && isUnderWay ? record : ResumeRecord();
}

bool writeResumeRecord(const std::string& localPath, const ResumeRecord& record) {
  foundation::ByteWriter out;
  // 40 bytes of text, two u64, three u32 and 4 zeros make the 72 that the reader expects.
  if (!out.text(record.file.digest, 40)) return false;
  out.u64(record.file.size);
  out.u64(record.received);
  out.u32(record.file.blocks);
  out.u32(record.nextBlock);
  out.u32(record.file.blockSize);
  out.zeros(4);
  return foundation::replaceFile(sideFile(localPath), out.bytes()) == foundation::ReplaceResult::done;
}

void removeResumeRecord(const std::string& localPath) { std::remove(sideFile(localPath).c_str()); }

}  // namespace vyr::ulmex
