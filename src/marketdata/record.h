// The records of the quote servers: structs on one side, packed little-endian bytes on the other. Every record
// works both ways, so that a server can be written with the same layouts:
//
//   std::optional<std::string> body = marketdata::write(TradesRequest{.security = {1, "600000"}, .wanted = 50});
//   std::optional<TradesAnswer> answer = marketdata::read<TradesAnswer>(bytes);
//
// Texts are UTF-8 in the structs and GBK in the bytes, unless a header says otherwise.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace marketdata {

// The bytes of a request or an answer. Nothing when the record can't be sent as it is: a text holds a character
// that GBK lacks, or there are more securities than one request may name.
template <class Record>
std::optional<std::string> write(const Record& record);

// Nothing when the bytes are shorter than the fixed part of the record, or belong to another function.
// An answer that ends early keeps its whole entries and sets `cut`; a request that ends early is no request.
template <class Record>
std::optional<Record> read(std::string_view bytes);

}  // namespace marketdata
