// The request of every query index: its function and its fields beyond the common ones. A pure function of the list,
// the broker and what the user chose.
#pragma once

#include <QDate>
#include <optional>

#include "bridge/records/request_field.h"
#include "trading/account_records.h"
#include "ui/trading/query/query_setup.h"

struct QueryInput {
  QString broker{};
  QDate today = exchangeDate();

  // --- of the function bar ---
  int nStartDate = 0, nEndDate = 0;  // yyyyMMdd
  int currency = 0;
  std::optional<QString> code{};  // nothing without a field for it
  std::optional<QString> bank{};  // nothing without a choice of banks
  QString whyNoBank{};            // what is shown when it is empty

  // --- of the list ---
  QString menuFeatureID{};                         // replaces the feature id of every request
  int m_nxsgcx_zhlb = AccountCategory::shanghaiA;  // the market of `QueryKind::byMarket`
  int m_nHZFX = 0;                                 // not 0: collateral goes back to the ordinary account
  QString m_strdbpdfkhh{};                         // the customer number of that account
  bool m_bzhxxcxflag = false;                      // the second step of `QueryKind::interest`
  int startIndex = 0;                              // of the first row; 0 asks for all pages

  bool operator==(const QueryInput&) const = default;
  QString position{};  // the same position, as the last answer named it
};

struct TradeQuery {
  int function = 0;  // 0: there is nothing to send
  RequestFields fields{};
  QString hint{};  // when there is nothing to send: what the user must enter first
};

TradeQuery tradeQuery(int queryIndex, const QuerySetup& list, const QueryInput& input);

// The one function whose pages the list asks for itself, and the rows of such a page.
inline constexpr int kPagedFundsFlow = 514, kFundsFlowPageRows = 300;
