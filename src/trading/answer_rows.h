// What the trading grids derive from the rows of an answer: a row's colour, the money of an account by currency, the
// quotas for new shares, and sums of fills. Rows keep their field numbers, so nothing is appended to them.
#pragma once

#include <array>

#include "trading/answer_parser.h"

struct DateSave;

// --- colours ---

// Of the scheme: "TradeList"/"NoteTxtColor", and "Up", "Down" and "Mmbz_Sell" of "Default". Red is red in all schemes.
enum class RowTone { normal, up, down, sell, red };

RowTone toneOfProfit(const QString& profit);
RowTone toneOfSide(const QString& buySellFlag);
// The colour of a row in the list with this query index.
RowTone getItemData(const ParseRecv& answer, int row, int queryIndex);
// A line of a statement has the colour of the money that came or went, and shows it in that amount: a purchase in the
// colour of a loss would contradict all other lists.
bool isStatement(int queryIndex);
bool isBookedAmount(int fieldId);

// --- money ---

namespace CurrencyCode {

inline constexpr int yuan = 0, dollar = 1, hongKongDollar = 2, all = 3;
constexpr bool isSingle(int code) { return code >= yuan && code <= hongKongDollar; }

}  // namespace CurrencyCode

// "人民币", "美元" or "港币" for the codes "0", "1" and "2"; any other text as it is.
QString GetBzStr(const QString& code);

struct CurrencyFunds {
  double ye = 0, keyong = 0, kqzj = 0;   // balance, available, withdrawable
  double ztzj = 0, djzj = 0;             // in transit, frozen
  double zsz = 0, fdyk = 0, drfdyk = 0;  // of the positions: market value, floating profit, the day's profit
  double zzc = 0, gtzzc = 0;             // total assets: as shown, and as the broker's counter has them
  double lastzsz = 0;                    // what the last answer of positions added to `zzc`
  double xy_rqmcsyzj = 0;                // left from short sales
  bool bzflag = false;                   // the account has funds in this currency

  bool operator==(const CurrencyFunds&) const = default;
};
using st_zjgfinfo = std::array<CurrencyFunds, 3>;  // by `CurrencyCode`

// What a credit account has besides, in yuan.
struct st_zjgfinfoex {
  double xy_jzc = 0, xy_zfz = 0, xy_kybzj = 0;  // net assets, debts, available margin
  bool bgnflag = false;                         // they are known

  bool operator==(const st_zjgfinfoex&) const = default;
};

struct FundsRules {
  bool isCredit = false;
  bool isConnect = false;                // Hong Kong connect
  bool gtzzc = false, zjcxczbz = false;  // of the session's `BranchProfile`
};

// Takes a row of a funds answer into `funds`, which has the positions' sums already. Gives the row as texts: currency,
// balance, available, market value, total assets, profit. A row of an unknown currency gives and changes nothing.
QStringList getItemData2(const ParseRecv& answer, int row, const FundsRules& rules, st_zjgfinfo& funds);

// --- new shares and fills ---

// Writes into each row's quota field the quota of its board.
void updateSged(ParseRecv& newShares, const DateSave& quotas);

// One row for each order, or for each security and direction: the first one, with the quantity and the amount of all
// and their average price.
ParseRecv hzByHth(const ParseRecv& fills);
ParseRecv hzByGpdm(const ParseRecv& fills);
