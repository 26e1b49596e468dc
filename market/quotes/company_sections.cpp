/*
 * Writes the texts about a company as UTF-8 with tables drawn in characters. sectionText puts a
 * heading on top and picks the tables by the section's number; each table function gathers rows of
 * finished cells, and textTable draws them with the first row as head. Widths are counted in bytes
 * of GBK, where a Chinese character or a piece of a line takes two, so the columns line up in a
 * fixed-width font. The texts are made anew from the world at each call, and nothing is kept
 * between calls.
 */
#include "market/quotes/company_sections.h"

#include <cmath>
#include <ranges>
#include <vector>

#include "foundation/text/gbk.h"

namespace market {
namespace {

using Row = std::vector<std::string>;
// Less the margin, a first cell has room for 18 bytes and the others for 16, or nine and eight
// Chinese characters. The widths must be even, since rules are drawn with characters of two bytes.
constexpr std::size_t firstColumnBytes = 22, columnBytes = 20, cellMargin = 4;
constexpr int reportedYears = 4;

std::string decimalText(double value, int decimals) {
  // Rounds to a whole number of the last decimal and sets the point afterwards. For 0.05 with 2
  // decimals the digits are 5, filled up to 005 and split into 0.05. The sign is kept apart so
  // that the zeros go behind it.
  std::string digits = std::to_string(std::llround(std::abs(value) * std::pow(10, decimals)));
  const auto fraction = std::size_t(decimals);
  if (digits.size() <= fraction) digits.insert(0, fraction + 1 - digits.size(), '0');
  if (fraction > 0) digits.insert(digits.size() - fraction, ".");
  return (value < 0 ? "-" : "") + digits;
}

// Whole numbers without a point: 123'456'789 becomes 12346.
std::string inTenThousands(double value) { return decimalText(value / 10'000, 0); }

// The later dash goes in first, so that it doesn't shift the place of the other: 20240315,
// 202403-15, 2024-03-15. The date needs its eight digits; with fewer than six, insert throws.
std::string dashedDate(int date) { return std::to_string(date).insert(6, "-").insert(4, "-"); }

std::string tableRule(std::size_t columns, const std::string& left, const std::string& between,
                      const std::string& right) {
  std::string line = left;
  for (std::size_t column = 0; column < columns; ++column) {
    for (std::size_t i = 0; i < (column == 0 ? firstColumnBytes : columnBytes) / 2; ++i) line += "─";
    line += column + 1 < columns ? between : right;
  }
  return line + "\r\n";
}

std::string tableRow(const Row& row) {
  std::string line = "│";
  for (const std::string& cell : row) {
    // Compares addresses and not texts, so a later cell with the same words as the first is still
    // set to the right.
    const bool isFirst = &cell == &row.front();
    const std::size_t room = (isFirst ? firstColumnBytes : columnBytes) - cellMargin;
    // A cell wider than its room gets no blanks and is not cut; the min keeps the unsigned
    // difference from wrapping.
    const std::string blanks(room - std::min(room, clibUtf8ToMultiByte(cell).view().size()), ' ');
    line += (isFirst ? cell + blanks : blanks + cell) + std::string(cellMargin, ' ') + "│";
  }
  return line + "\r\n";
}

// The first row is its head.
std::string textTable(const std::vector<Row>& rows) {
  // There must be at least a head, and each row needs as many cells as it, because the rules take
  // their columns from the head.
  const std::size_t columns = rows.front().size();
  std::string text = tableRule(columns, "┌", "┬", "┐") + tableRow(rows.front()) + tableRule(columns, "├", "┼", "┤");
  for (const Row& row : rows | std::views::drop(1)) text += tableRow(row);
  return text + tableRule(columns, "└", "┴", "┘");
}

// The latest year has the figures of the quote; each one before is somewhat smaller.
std::string financeTable(World& world, const Security& company, int years) {
  // The table grows sideways: each row starts with its label and gains one cell for each year.
  std::vector<Row> rows{{"财务指标"},        {"每股收益(元)"}, {"每股净资产(元)"},
                        {"净资产收益率(%)"}, {"净利润(万元)"}, {"净资产(万元)"}};
  for (int back = 0; back < years; ++back) {
    const double earnings = company.earningsPerShare * std::pow(0.91, back);
    const double assets = company.netAssetsPerShare * std::pow(0.95, back), shares = double(company.totalShares);
    // The newest report is that of the year before the first of the past days: 20240315 gives
    // 2023-12-31, then 2022-12-31. The cells must match the labels above in number and order, as
    // they are handed out by position.
    const Row column{std::to_string(world.pastDays().front() / 10'000 - 1 - back) + "-12-31",
                     decimalText(earnings, 3),
                     decimalText(assets, 3),
                     assets > 0 ? decimalText(100 * earnings / assets, 2) : "--",
                     inTenThousands(earnings * shares),
                     inTenThousands(assets * shares)};
    for (std::size_t row = 0; row < rows.size(); ++row) rows[row].push_back(column[row]);
  }
  return textTable(rows);
}

std::string profileTable(World& world, const Security& company) {
  // Industry 5 is looked up as 881305; without such an entry the table shows dashes.
  const Security* industry = world.find(1, std::to_string(881300 + company.industry));
  return textTable({{"证券简称", company.name},
                    {"证券代码", company.code},
                    {"所属行业", industry ? industry->name : "--"},
                    {"上市日期", dashedDate(company.listingDate)},
                    {"每手股数", std::to_string(company.unit)}});
}

std::string holdersTable(const Security& company) {
  std::vector<Row> rows{{"股东名称", "持股数(万股)", "占总股本(%)"}};
  double percent = 24;
  for (const char* name : {"示范控股集团", "示范国有资本", "示范成长基金", "示范人寿保险", "员工持股计划"}) {
    rows.push_back({name, inTenThousands(double(company.totalShares) * percent / 100), decimalText(percent, 2)});
    // The shares fall from 24 to 10.8, 4.86, 2.19 and 0.98 percent, together about 43, so they
    // stay below the whole.
    percent *= 0.45;
  }
  return "股东人数: " + std::to_string(company.holders) + "\r\n" + textTable(rows);
}

std::string capitalTable(const Security& company) {
  std::vector<Row> rows{{"股份类别", "股数(万股)", "比例(%)"}};
  const auto all = double(company.totalShares), tradable = double(company.floatShares);
  for (const auto& [name, shares] : {std::pair("总股本", all), {"流通股本", tradable}, {"限售股本", all - tradable}})
    rows.push_back({name, inTenThousands(shares), all > 0 ? decimalText(100 * shares / all, 2) : "--"});
  return textTable(rows);
}

std::string dividendTable(World& world, const Security& company, std::ptrdiff_t most) {
  std::vector<Row> rows{{"除权除息日", "每10股派(元)", "每10股送(股)"}};
  // Starts from the end of the list, so a limit keeps its last entries.
  for (const Dividend& dividend : world.history(company).dividends() | std::views::reverse | std::views::take(most))
    rows.push_back({dashedDate(dividend.date), decimalText(dividend.cash / 100.0, 2), std::to_string(dividend.bonus)});
  // With just the head there is nothing to tabulate, and a sentence takes the table's place.
  return rows.size() > 1 ? textTable(rows) : "上市以来没有分红。\r\n";
}

}  // namespace

std::string sectionText(World& world, const Security& company, std::size_t section) {
  const std::string head = "【" + std::string(sectionTitles[section]) + "】\r\n" + company.name + "(" + company.code +
                           ")是虚构的公司。\r\n\r\n";
  // The numbers follow the order of sectionTitles and must change with it. The section must be
  // below six, as the heading has already used it as an index.
  switch (section) {
    case 0:
      return head + financeTable(world, company, 2) + "\r\n" + capitalTable(company) + "\r\n" +
             dividendTable(world, company, 3);
    case 1: return head + profileTable(world, company);
    case 2: return head + financeTable(world, company, reportedYears);
    case 3: return head + holdersTable(company);
    case 4: return head + capitalTable(company);
    default: return head + dividendTable(world, company, 100);
  }
}

}  // namespace market
