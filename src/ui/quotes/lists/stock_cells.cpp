#include "ui/quotes/lists/stock_cells.h"

#include "securities/index_codes.h"
#include "settings/market_tests.h"
#include "settings/screen_texts.h"
#include "ui/quotes/lists/column_set.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr quint32 kSuspendedFlag = 0x1000, kHaltedFlag = 0x2000;

QString unknownFigure() { return QStringLiteral("--"); }

// Empty while the security trades.
QString haltText(const StockRow& row) {
  if (row.flags & kSuspendedFlag) return VyrUtil::F("停牌");
  return row.flags & kHaltedFlag ? VyrUtil::F("临停") : QString();
}

// Lists change to 万 sooner than the panels.
QString listVolumeText(double volume) {
  return volume >= 1e4 && volume < 1e5 ? priceText(volume / 1e4, 1) + "万" : volumeText(volume);
}

QString lastVolumeText(double value, const StockRow& row) {
  const int money = row.isIndex ? securities::tradeVolumeUnit(kindOfSecurity(row.stock.setcode, row.stock.code)) : 1;
  return money > 1 ? VyrUtil::F(amountText(value * money)) : priceText(value, 0);
}

// The figure as far as two decimals show it, so that "0.00" is never red or green.
double shownPercent(double percent) { return std::round(percent * 100) / 100; }

// Some servers sum these up for an index; the others send 0.
bool isFigureOfCompany(int colid) {
  using namespace ColumnId;
  constexpr int figures[] = {turnoverRate, floatCapital, totalCapital, totalValue, earningsPerShare, netAssetsPerShare};
  return std::ranges::count(figures, colid) > 0;
}

}  // namespace

Qt::Alignment columnAlignment(int colid) {
  if (colid == ColumnId::number) return Qt::AlignHCenter;
  const bool isText = colid == ColumnId::name || colid == ColumnId::nameAndCode || colid == ColumnId::code ||
                      colid == ColumnId::plainName;
  return isText ? Qt::AlignLeft : Qt::AlignRight;
}

StockCells::StockCells(QAnyStringView section) {
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  m_up = colors.GetColor("Default", "Up");
  m_down = colors.GetColor("Default", "Down");
  m_level = colors.GetColor("Default", "Level");
  m_name = colors.GetColor(section, "NameColor");
  m_code = colors.GetColor(section, "CodeColor");
  m_other = colors.GetColor(section, "OtherColor");
}

QColor StockCells::colorOfSign(double value, const QColor& level) const {
  return value > 0.00001 ? m_up : value < -0.00001 ? m_down : level;
}

GridCell StockCells::getValueForeColID(int colid, const StockRow& row, int number) const {
  GridCell cell;
  if (colid == ColumnId::number) {
    cell = {QString::number(number), m_other};
  } else if (colid == ColumnId::marker) {
    cell = {'9' + QString::number(number - 1), m_level};
  } else if (colid == ColumnId::plainName) {
    cell = {row.name, m_name};
  } else if (colid == ColumnId::code) {
    cell = {row.stock.code, m_code};
  } else if (colid == ColumnId::name || colid == ColumnId::nameAndCode) {
    cell = {.text = row.name.isEmpty() ? row.stock.code : row.name,
            .color = m_name,
            .mark = row.marks,
            .markColor = m_other,
            .lower = colid == ColumnId::nameAndCode ? row.stock.code : QString(),
            .lowerColor = m_code,
            .isLowerSmall = true};
  } else if (colid == ColumnId::changeAndPercent && row.hasQuote) {
    cell = figure(ColumnId::change, row);
    cell.lower = haltText(row).isEmpty() ? percentText(row.percent) : haltText(row);
    cell.lowerColor = cell.color;
  } else if (columnValue(row, colid)) {
    cell = row.hasQuote ? figure(colid, row) : GridCell{unknownFigure(), m_other};
  }
  cell.alignment = columnAlignment(colid);
  return cell;
}

GridCell StockCells::figure(int colid, const StockRow& row) const {
  const double value = columnValue(row, colid).value_or(0);
  const QColor rise = colorOfSign(row.change, m_level);  // as in the panels
  const QColor gain = colorOfSign(shownPercent(row.addedReturn()), m_level);
  const GridCell unknown{unknownFigure(), m_other};
  if (row.isIndex && value <= 0 && isFigureOfCompany(colid)) return unknown;
  switch (colid) {
    case ColumnId::previousClose: return {priceText(value, row.decimals), m_other};
    case ColumnId::open:
    case ColumnId::high:
    case ColumnId::low:
      return value == 0 ? unknown : GridCell{priceText(value, row.decimals), colorOfSign(value - row.close, m_level)};
    case ColumnId::last:
    case ColumnId::change: return {priceText(value, row.decimals), rise};
    case ColumnId::percent:
      return {haltText(row).isEmpty() ? priceText(value, 2) : haltText(row), colorOfSign(shownPercent(value), m_level)};
    case ColumnId::riseSpeed: return {priceText(value, 2), colorOfSign(shownPercent(value), m_other)};
    case ColumnId::volume: return {VyrUtil::F(listVolumeText(value)), m_other};
    case ColumnId::lastVolume: return {lastVolumeText(value, row), m_other};
    case ColumnId::amount: return {VyrUtil::F(amountText(value)), m_other};
    case ColumnId::amplitude: return row.high == 0 ? unknown : GridCell{priceText(value, 2), m_other};
    case ColumnId::priceEarnings:
    case ColumnId::priceToBook:
    case ColumnId::volumeRatio: return value <= 0 ? unknown : GridCell{priceText(value, 2), m_other};
    case ColumnId::floatCapital:
    case ColumnId::totalCapital: return {VyrUtil::F(capitalText(value)), m_other};
    case ColumnId::floatValue: return row.isIndex ? unknown : GridCell{VyrUtil::F(marketValueText(value)), m_other};
    case ColumnId::totalValue: return {VyrUtil::F(totalValueText(value)), m_other};
    case ColumnId::addedDate: return row.addedDate == 0 ? unknown : GridCell{QString::number(row.addedDate), m_other};
    case ColumnId::addedPrice: return row.addedDate == 0 ? unknown : GridCell{priceText(value, row.decimals), gain};
    case ColumnId::addedReturn: return row.addedDate == 0 ? unknown : GridCell{priceText(value, 2), gain};
    default: return {priceText(value, 2), m_other};
  }
}
