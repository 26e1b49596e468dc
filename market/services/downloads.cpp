#include "market/services/downloads.h"

#include <algorithm>

#include "crypto/digest/md5.h"
#include "crypto/hex.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/text/numbers.h"
#include "marketdata/quote_files.h"

namespace market {
namespace {

std::string_view storedBytes(const FileStore& files, std::string_view name) {
  const std::string* content = files.find(std::string(name));
  return content ? std::string_view(*content) : std::string_view();
}

std::string_view rangeOf(std::string_view content, std::size_t from, std::size_t count) {
  return content.substr(std::min(from, content.size()), count);
}

std::string_view textAfter(std::string_view head, std::string_view start, char end) {
  const std::size_t at = head.find(start);
  if (at == head.npos) return {};
  head.remove_prefix(at + start.size());
  return head.substr(0, head.find(end));
}

}  // namespace

std::optional<std::string> answerChunk(const FileStore& files, std::string_view request) {
  foundation::ByteReader in(request);
  in.skip(16);
  const std::string_view content = storedBytes(files, in.text(32));
  const std::uint32_t offset = in.u32();
  const std::string_view chunk = rangeOf(content, offset, in.u16());
  in.skip(20);
  if (!in.atEnd()) return std::nullopt;
  foundation::ByteWriter out;
  out.u32(std::uint32_t(content.size()));
  out.append(*crypto::bytesFromHex(MD5HexOfString(content)));
  out.u16(std::uint16_t(chunk.size()));
  out.append(chunk);
  return out.take();
}

std::optional<std::string> answerQuoteFile(const FileStore& files, std::string_view request) {
  using namespace marketdata;
  if (const auto file = read<FileInfoRequest>(request)) {
    const std::string_view content = storedBytes(files, file->name);
    return write(FileInfoAnswer{int(content.size()), content.empty() ? "" : MD5HexOfString(content)});
  }
  const auto part = read<FilePartRequest>(request);
  if (!part) return std::nullopt;
  return write(FilePartAnswer{
      std::string(rangeOf(storedBytes(files, part->name), part->position, std::min(part->wanted, 60'000u)))});
}

bool asksForFile(std::string_view input) { return input.starts_with('G') || input.starts_with('H'); }

std::string answerFileRequest(const FileStore& files, std::string_view head) {
  const std::string* content = files.find(std::string(textAfter(head, " /", ' ')));
  if (!content) return "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n";
  const std::string tag = '"' + MD5HexOfString(*content).substr(0, 12) + '"';
  if (textAfter(head, "If-None-Match: ", '\r') == tag) return "HTTP/1.1 304 Not Modified\r\nETag: " + tag + "\r\n\r\n";

  std::string answer = "HTTP/1.1 200 OK\r\n";
  std::string_view body = *content;
  if (const std::string_view range = textAfter(head, "Range: bytes=", '\r'); !range.empty()) {
    const std::string_view last = textAfter(range, "-", '\r');
    const auto from = std::size_t(clibAtol(range));
    body = rangeOf(body.substr(0, last.empty() ? body.npos : std::size_t(clibAtol(last)) + 1), from, body.npos);
    if (body.empty()) return "HTTP/1.1 416 Range Not Satisfiable\r\nContent-Length: 0\r\n\r\n";
    answer = "HTTP/1.1 206 Partial Content\r\nContent-Range: bytes " + std::to_string(from) + '-' +
             std::to_string(from + body.size() - 1) + '/' + std::to_string(content->size()) + "\r\n";
  }
  answer += "ETag: " + tag + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n";
  return head.starts_with("HEAD") ? answer : answer.append(body);
}

}  // namespace market
