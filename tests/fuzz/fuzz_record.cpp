// Records of numbered fields, their other forms and dictionaries. The first byte says what the rest is.
#include "foundation/bytes/byte_reader.h"
#include "ix/page_merge.h"
#include "ix/record.h"
#include "ix/record_code_page.h"

namespace {

// Reads a loaded record in the ways a caller can. The results are dropped, as the reading itself
// is what is tested.
void readAll(CIXCommon& record) {
  record.GetErrmsg();
  record.GetTotalReturn();
  for (bool more = record.MoveToLine(1); more; more = record.MoveNext())
    for (std::size_t i = 0; i < record.GetFieldNum(); ++i) record.GetItemValueByExtIndex(i);
  CIXCommon child;
  // The loop has run past the last row, so the record must go back to the first before a value is
  // asked for.
  if (record.MoveToLine(1) && record.GetItemIXCommonValueFromID(0, 0, true, child)) child.GetItemValueByExtIndex(0);
  ix::MergedPages pages;
  // The second merge adds the page to pages that already hold one, which is another path than the
  // first.
  if (record.MergeTo(pages) && record.MergeTo(pages)) pages.text();
  std::string text;
  for (const bool form : {false, true}) {
    record.SaveToMIX(form, text);
    record.SaveToJSONMIX(form, "", text);
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  foundation::ByteReader in(data, size);
  const std::uint8_t kind = in.u8();
  const std::string text(in.rest());
  CIXDict dict;
  CWtCache cache;
  // Gets the addresses of the dictionary and the cache, which are declared before it and so
  // outlive it.
  CIXCommon record(&dict, &cache);
  switch (kind) {
    case 'd':
      // Here the noise is the dictionary and the record is fixed: a summary line and one row,
      // whose columns have to come from structure 203 of that dictionary.
      if (!dict.ImportDictBuf(text, false) || !record.CreateStructToNodeRead("203", "0||0|||\r\n1|2|3|\r\n")) return 0;
      break;
    case 'm':
      if (!record.LoadFromMOBIX(false, "0", text)) return 0;
      break;
    case 'r':
      if (!record.LoadFromMOBIX(true, "0", text)) return 0;
      break;
    case 'j':
      if (!record.LoadFromJSONMIX(false, "0", text)) return 0;
      break;
    case 'o':
      if (!record.LoadFromJSONMIX(true, "0", text)) return 0;
      break;
    case 't': CPolymer().Attach(text); return 0;
    default:
      // Only exercises the two conversions; the record below is made from the unconverted text.
      ix::recordFromUtf8(ix::recordToUtf8(text));
      if (!record.CreateStructToNodeRead("0", text)) return 0;
  }
  readAll(record);
  return 0;
}
