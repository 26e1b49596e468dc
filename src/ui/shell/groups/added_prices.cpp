/*
 * Keeps for each group a map from a security to the text "date|price", and mirrors it in a
 * property list. `ofGroup` hands out one shared object per path for as long as somebody holds it.
 * Changes stay in memory and raise a flag until `save` is called, so whoever changes something
 * must save it before letting go.
 */
#include "ui/shell/groups/added_prices.h"

#include <QFile>
#include <QFileInfo>
#include <QHash>

#include "bridge/notices/popup_notice.h"
#include "bridge/session_bridge.h"
#include "foundation/system/safe_path.h"
#include "platform/base/property_list.h"
#include "platform/base/values.h"
#include "securities/market_numbers.h"
#include "settings/state_file.h"
#include "ui/shell/core/core_object.h"

namespace {

QString additionKey(const GroupStock& stock) {
  const QString market = QString::number(stock.setcode);
  return securities::isMainland(stock.setcode) ? market + stock.code : market + '#' + stock.code;
}

// Keys of groups also come from backups and servers.
QString pricesPath(const QString& group) {
  const SessionMgrBridge* bridge = VyrCore::sharedInstance().GetSessionMgr();
  // An empty path stands for "memory only", and loading, saving and removing each test for it. It
  // also results while there is no session bridge.
  const bool isSafe = !group.startsWith('.') && foundation::isSafeName(group.toStdString());
  return bridge && isSafe ? bridge->GetZxgPath() + group + ".blkdict" : QString();
}

// The pointers are weak, so the table keeps no object alive. An expired one stays until `ofGroup`
// replaces it.
struct OpenPriceFiles : QHash<QString, std::weak_ptr<AddedPrices>> {};  // by path

OpenPriceFiles& openPriceFiles() { return VyrCore::sharedInstance().part<OpenPriceFiles>(); }

}  // namespace

std::shared_ptr<AddedPrices> AddedPrices::ofGroup(const QString& group) {
  const QString path = pricesPath(group);
  auto prices = openPriceFiles().value(path).lock();
  if (!prices) openPriceFiles().insert(path, prices = std::make_shared<AddedPrices>(path));
  return prices;
}

void AddedPrices::reloadAll() {
  for (const auto& file : std::as_const(openPriceFiles()))
    if (const auto prices = file.lock()) prices->load();
}

AddedPrices::AddedPrices(QString path) : m_path(std::move(path)) { load(); }

void AddedPrices::load() {
  const PropertyList::File file = m_path.isEmpty() ? PropertyList::File() : PropertyList::read(m_path);
  m_entries = file.map();
  // Reading the file again discards what was noted but not saved, so nothing is left to write.
  m_isChanged = false;
  if (file.state != PropertyList::State::damaged) return;
  const QString text = QStringLiteral("自选日和自选价格的记录已损坏, 将重新记录, 原文件另存为 %1.bad");
  NotificationCenter::shared().post(kPopupInfo, text.arg(QFileInfo(m_path).fileName()));
}

std::optional<Addition> AddedPrices::find(const GroupStock& stock) const {
  constexpr qsizetype kShortestEntry = 9;
  const QString entry = m_entries.value(additionKey(stock)).toString();
  const qsizetype bar = entry.indexOf('|');
  if (entry.size() < kShortestEntry || bar < 0) return std::nullopt;
  // The whole entry goes to `intOf`, which has to stop at the bar: "20240105|10.00" gives 20240105
  // and 10.00.
  const Addition addition{intOf(entry), float(doubleOf(entry.mid(bar + 1)))};
  return addition.price < 0.00001 ? std::nullopt : std::optional(addition);
}

void AddedPrices::note(const GroupStock& stock, const QDate& date, const QString& price) {
  // An entry with a price of zero counts as none in `find`, so a later addition replaces it
  // together with its date.
  if (find(stock)) return;
  const QString entry = date.toString(u"yyyyMMdd") + '|' + price;
  m_isChanged |= std::exchange(m_entries[additionKey(stock)], entry).toString() != entry;
}

void AddedPrices::remove(const GroupStock& stock) { m_isChanged |= m_entries.remove(additionKey(stock)) > 0; }

void AddedPrices::keepOnly(const QList<GroupStock>& stocks) {
  QVariantMap kept;
  for (const GroupStock& stock : stocks)
    if (const QString key = additionKey(stock); m_entries.contains(key)) kept.insert(key, m_entries[key]);
  // Entries can only drop out here, so equal sizes mean equal maps. A security listed twice falls
  // on the same key.
  m_isChanged |= kept.size() != m_entries.size();
  m_entries = kept;
}

void AddedPrices::save() {
  if (m_isChanged && !m_path.isEmpty()) m_isChanged = !writeStateFile(m_path, m_entries);
}

void AddedPrices::removeFile() {
  // Others may still hold this object. With no entries and the flag down, a later `save` of theirs
  // doesn't bring the file back.
  m_entries.clear();
  m_isChanged = false;
  if (!m_path.isEmpty()) QFile::remove(m_path);
}
