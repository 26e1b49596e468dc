#include "ix/page_merge.h"

#include "foundation/bytes/byte_writer.h"
#include "ix/error_report.h"
#include "ix/record.h"

using namespace ix;

namespace {

// What must be the same in all pages: their lines end alike, and rows of the same columns follow each other.
constexpr std::uint32_t kCommonOptions =
    option::versionBits | option::kindBits | option::lineFeed | option::carriageReturn | option::utf8;

// Of version 2, the line of fields; version 1 has none.
std::string_view fieldLineOf(std::string_view header, std::uint32_t options) {
  const std::string_view lineEnd = lineEndOf(options);
  for (int lines = 0; lines < 2; ++lines) {
    const std::size_t end = header.find(lineEnd);
    header.remove_prefix(end == std::string_view::npos ? header.size() : end + lineEnd.size());
  }
  return header;
}

}  // namespace

std::string MergedPages::text() const {
  foundation::ByteWriter out;
  out.append(header);
  out.append(rows);
  if (!attachment.empty()) {
    out.u8(0);
    out.append(attachment);
    out.u32(std::uint32_t(attachment.size()));
    out.u8(0x0C);
  }
  return out.take();
}

bool CIXCommon::MergeTo(MergedPages& pages) const {
  constexpr char operation[] = "CIXCommon::MergeTo";
  if (!isReading() || !isAnswer()) return refuse(operation, "对应类型的数据集不支持该方法");
  const std::string_view header = GetHeader();
  if (!header.ends_with(lineEnd())) return refuse(operation, "原数据集存在问题");
  if (!pages.header.empty() && ((options_ ^ pages.options) & kCommonOptions ||
                                fieldLineOf(header, options_) != fieldLineOf(pages.header, options_)))
    return refuse(operation, "原数据集存在问题");

  pages.options = options_;
  pages.header = header;
  pages.rows += GetContent();
  if (!pages.rows.empty() && !pages.rows.ends_with(lineEnd())) pages.rows += lineEnd();
  pages.attachment += GetAttachment();
  return true;
}
