/*
 * Lays out the two exchanges that fetch a file, first its length and digest and then its parts,
 * for writing and reading alike. In both requests the name fills the last 100 bytes; in both
 * answers the part of varying length comes last.
 */
#include "marketdata/quote_files.h"

#include "marketdata/layouts/record_layout.h"

namespace marketdata {

void layout(auto& body, Like<FileInfoRequest> auto& request) {
  const auto record = body.record(106);
  record.function(request.function);
  record.text(6, 100, request.name);
}

void layout(auto& body, Like<FileInfoAnswer> auto& answer) {
  body.record(9).i32(4, answer.length);
  // The digest has no length of its own: it is all that follows from byte 9 on.
  body.rest(TailKind::gbk, answer.md5);
}

void layout(auto& body, Like<FilePartRequest> auto& request) {
  const auto record = body.record(114);
  record.function(request.function);
  record.u32(2, request.flag);
  record.u32(6, request.position);
  record.u32(10, request.wanted);
  record.text(14, 100, request.name);
}

void layout(auto& body, Like<FilePartAnswer> auto& answer) {
  // Made before the record, which needs its length; three bytes give an answer of 11.
  auto bytes = body.tail(TailKind::raw, answer.bytes);
  body.record(8).u32(4, bytes.length);
  body.text(bytes, answer.bytes);
}

template std::optional<std::string> write(const FileInfoRequest&);
template std::optional<FileInfoRequest> read(std::string_view);
template std::optional<std::string> write(const FileInfoAnswer&);
template std::optional<FileInfoAnswer> read(std::string_view);
template std::optional<std::string> write(const FilePartRequest&);
template std::optional<FilePartRequest> read(std::string_view);
template std::optional<std::string> write(const FilePartAnswer&);
template std::optional<FilePartAnswer> read(std::string_view);

}  // namespace marketdata
