// The files of the store as clients fetch them: packages by the command 9911 and over HTTP, and the quote server's
// files.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "market/services/file_store.h"

namespace market {

inline constexpr std::uint16_t chunkCommand = 9911;

// Nothing for a damaged request. A file that isn't there has the length 0.
std::optional<std::string> answerChunk(const FileStore& files, std::string_view request);
// Nothing for any request but 4629 and 4631.
std::optional<std::string> answerQuoteFile(const FileStore& files, std::string_view request);

// Whether these bytes begin a GET or a HEAD, as far as they have come.
bool asksForFile(std::string_view input);
// The whole answer to such a head, which may have "Range" and "If-None-Match".
std::string answerFileRequest(const FileStore& files, std::string_view head);

}  // namespace market
