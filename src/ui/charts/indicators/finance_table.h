// The figures of reports and trading statistics that formulas read by number, as in FINVALUE(7): which of them a
// formula needs, and a table to keep them in. No server delivers them, so a chart's table stays empty.
#pragma once

#include <QString>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

struct EVyrSinHqInfo;

enum class FinanceKind : std::int8_t { report, security, market, industry };

struct FinanceNeed {
  FinanceKind kind = FinanceKind::report;
  std::int16_t id = 0;

  bool operator==(const FinanceNeed&) const = default;
};

inline constexpr std::size_t kMostFinanceNeeds = 50;

// Adds what `source` reads outside its comments, each item once, until there are `kMostFinanceNeeds`.
void FindFinValueStr(std::string_view source, std::vector<FinanceNeed>& needs);

struct ConstDataV4 {
  static constexpr std::size_t kMostSecurities = 30, kMostItems = 100;  // further ones aren't found

  struct Value {
    std::int32_t date = 0;
    float first = 0, second = 0;
  };
  struct Item {
    FinanceNeed what{};
    std::vector<Value> values{};
  };
  struct Stock {
    int setcode = 0;
    QString code{};
    std::vector<Item> items{};
  };

  static bool IsValidType(FinanceKind kind) { return kind >= FinanceKind::report && kind <= FinanceKind::industry; }
  const Stock* FindStock(const QString& code, int setcode) const;
  const Item* FindItem(const QString& code, int setcode, FinanceNeed what) const;

  std::vector<Stock> stocks{};
};

// What would have to be downloaded of one security.
struct MissingFinance {
  int setcode = 0;
  QString code{};
  int firstDate = 0, lastDate = 0;
  std::vector<FinanceNeed> items{};
};

class VyrConstDataManage {
 public:
  // What the table lacks of the security, of the market's index and of the industry's index, in this order. One of
  // which nothing is missing is left out.
  std::vector<MissingFinance> FilterFinanceItems(const EVyrSinHqInfo& quote, int firstDate, int lastDate,
                                                 std::span<const FinanceNeed> needs) const;

  ConstDataV4 table;

 private:
  MissingFinance CollectMissingItems(const EVyrSinHqInfo& quote, std::span<const FinanceNeed> group) const;
};
