// The quote of one security with its order book, in one call and as texts, for pages that need it once.
//
//   core.FetchHqInfo(1, "600000", 5, FetchedQuoteCallback(this, &Page::OnQuote));
//
// The quote comes from the event loop. Nothing comes when the request fails.
#pragma once

#include <QString>
#include <vector>

#include "marketdata/quote_blocks.h"
#include "platform/base/callback.h"

struct FetchedQuote {
  int setcode = 0;  // as the server names it: Hong Kong for a security of Hong Kong connect
  QString code{};   // empty when the server doesn't know the security; so is all else then
  QString name{};
  int decimals = 2;
  // The previous close, the last price, and the day's upper and lower limit, with so many decimals.
  QString close{}, now{}, top{}, low{};
  std::vector<MmpInfo> levels{};  // as many as the user may see
};
using FetchedQuoteCallback = Callback<const FetchedQuote&>;
