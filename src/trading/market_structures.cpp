/*
 * Finds the market and board rules for a code in a table of code beginnings. LoadSCinfo() replaces
 * the table with the rows that structureOfRow() accepts. A position from GetNowSC() belongs to the
 * present table and loses its meaning at the next load.
 */
#include "trading/market_structures.h"

#include "foundation/config/ini/ini_cache.h"
#include "platform/base/values.h"
#include "settings/home_paths.h"

static std::optional<ScStrucInfo> structureOfRow(const QString& row) {
  const QStringList entries = row.split(u',');
  if (entries.size() != 9) return std::nullopt;
  bool isSound = true;
  const auto number = [&](int at) {
    bool reads = false;
    const int value = entries[at].toInt(&reads);
    isSound = isSound && reads;
    return value;
  };
  ScStrucInfo structure{
      number(0), entries[1].trimmed(), number(2), number(3), entries[4].trimmed(), number(5), number(6), number(7),
      number(8)};
  // Decimals out of range become 2 and the row stays, whereas an entry that isn't a number drops
  // the row.
  if (structure.nxsflag < 0 || structure.nxsflag > 6) structure.nxsflag = 2;
  // An empty beginning would fit every code.
  return isSound && !structure.zqdm.isEmpty() ? std::optional(structure) : std::nullopt;
}

void MarketStructures::LoadSCinfo() {
  constexpr int mostRows = 9999;
  m_structures.clear();
  const QString path = homeFile("jycfg/scinfo2.ini");
  if (path.isEmpty()) return;
  const auto file = foundation::readIni(path.toStdString());
  const auto value = [&](const QString& key) {
    return QString::fromStdString(file->value("SCINFO", key.toStdString()).value_or(""));
  };
  // Row keys have four digits, so SC9999 is the last.
  const int count = std::min(intOf(value("NUM")), mostRows);
  for (int row = 1; row <= count; ++row)
    if (const auto structure = structureOfRow(value(QString::asprintf("SC%04d", row)))) m_structures << *structure;
}

int MarketStructures::GetNowSC(const QString& code, int setcode) const {
  int best = -1;
  for (int at = 0; at < m_structures.size(); ++at) {
    const ScStrucInfo& each = m_structures[at];
    const bool fits = (setcode == kAnyMarket || setcode == each.setcode) && code.startsWith(each.zqdm);
    // With rows for 00 and 002, the code 002594 gets the second, whatever their order.
    if (fits && (best < 0 || each.zqdm.size() > m_structures[best].zqdm.size())) best = at;
  }
  return best;
}

std::optional<ScStrucInfo> MarketStructures::GetScStructInfo(const QString& code, int setcode) const {
  const int at = GetNowSC(code, setcode);
  return at < 0 ? std::nullopt : std::optional(m_structures[at]);
}
