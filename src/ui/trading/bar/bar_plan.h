// Which controls the function bar has for a kind of query, what they are called and in which order they stand. Pure:
// `ETradeFuncBarView` shows the plan.
#pragma once

#include <QString>
#include <vector>

#include "settings/configuration_records.h"

// What the bar tells its grid. The first three are free for each query to use.
enum class BarButton {
  first = 1,
  next = 2,
  previous = 3,
  refresh = 5,
  cancel = 6,
  setAutoExtension = 7,
  add = 8,
  chooseFile = 9,
  exportList = 10,
  extendAll = 11,
};

// The query indexes for which the bar has a face of its own.
namespace ShowType {

inline constexpr int underlyingSecurities = 107, bankTransfers = 143, positions = 146, repaymentPriority = 151;
inline constexpr int marketChoice = 178, creditAssets = 183, extensionRequest = 185, batchExtension = 187;
inline constexpr int batchAutoExtension = 188, extension = 193, contractChoice = 195, interest = 228;
inline constexpr int extensionByDate = 229, subscription = 232, statement = 236;

}  // namespace ShowType

struct BarKind {
  int showType = 0;
  QString broker{};  // the edition's short code
  HostType m_nhostype = HostType::ordinary;
  bool IsLscxFlag = false;   // the query takes a range of dates
  bool IsGGTFlag = false;    // it is one of the Hong Kong connect
  bool m_bgn_xgcbj = false;  // cost prices may be changed
  bool m_bbotflag = false;   // the bar below the table

  bool isAmong(std::initializer_list<int> showTypes) const;
  bool IsHasCdBut() const;
  bool IsHasExportButton() const;
  bool IsHasBzComboBox() const;
  bool IsSelYhflag() const;  // the broker lists transfers by bank
  bool IsHaveGdComboBox() const;
  bool IsHasGpCodeText() const;
};

struct BarItem {
  enum Control {
    button,
    caption,
    tip,  // red
    startDate,
    endDate,
    extendTo,  // the check box that enables the end date
    bank,
    currency,
    shanghaiAccount,
    shenzhenAccount,
    autoExtension,
    code,
    days,
    count,
  };
  Control control = button;
  QString title{};
  BarButton tag{};

  bool operator==(const BarItem&) const = default;
};

// From left to right.
std::vector<BarItem> barPlan(const BarKind& kind);

// The currencies that a query may be narrowed to: "所有币种" first.
struct BarCurrency {
  QString name;
  int code;
};
std::vector<BarCurrency> barCurrencies(const BarKind& kind);
int defaultBarCurrency(const BarKind& kind);
