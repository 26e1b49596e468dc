// Zip archives in memory: every entry that an archive names is read to its end.
#include <cstdint>

#include "foundation/archive/zip_reader.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  CUnzipFileEx archive;
  if (!archive.OpenBytes({reinterpret_cast<const char*>(data), size})) return 0;
  for (const ZipEntry& entry : archive.Entries()) archive.ReadFile(entry.name, 1 << 20);
  return 0;
}
