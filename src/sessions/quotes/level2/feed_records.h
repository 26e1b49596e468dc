// What the cloud feed of level 2 says in JSON, as the records that a quote server would have sent. Missing members
// read as 0 and as empty.
#pragma once

#include <string>
#include <string_view>

#include "foundation/config/json/json_value.h"
#include "marketdata/security_key.h"

namespace level2 {

inline constexpr int kBaseQuote = 4650, kQuoteFields = 4651, kMinutes = 4653, kTicks = 4655, kQueues = 4671,
                     kSnapshot = 4680;
inline constexpr int kLevels = 10;

int GetPriceDecimals(int market, std::string_view code);

// 4680, with room for so many levels. The volumes of an answer are rounded, those of a push cut.
std::string snapshotRecord(const marketdata::SecurityKey& security, const JsonHandle& data, int levels, bool isPush);
// 4671. A push has `prices`, and counts its queues; an answer has none, and says the counts.
std::string queuesRecord(const marketdata::SecurityKey& security, const JsonHandle& data, bool isPush,
                         const JsonHandle& prices = {});
// 4653 and 4655. Their trailers repeat `serverSnapshot`, an answer to 4680, unless it is empty.
std::string minutesRecord(std::string_view request, const JsonHandle& points, std::string_view serverSnapshot);
std::string ticksRecord(std::string_view request, const JsonHandle& trades, std::string_view serverSnapshot);

// These bring a server's answer up to a snapshot. What either of them is too short for stays as it is.
void MergeSnapshotIntoBaseQuote(std::string& baseQuote, std::string_view snapshot, const JsonHandle& data = {});
void MergeSnapshotIntoQuoteFields(std::string& fields, std::string_view snapshot, std::string_view baseQuote);

// Of requests that have the market at 2 and the code at 4.
marketdata::SecurityKey securityOfRequest(std::string_view request);

}  // namespace level2
