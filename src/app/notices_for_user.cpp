/*
 * Gathers messages for the user from three sources: the connected servers, an urgent address on
 * disk, and state files that could not be saved. The first two are computed on request, while
 * UnsavedFiles listens for notices and remembers which paths are still unsaved.
 */
#include "app/notices_for_user.h"

#include <QApplication>
#include <QFile>

#include "bridge/notices/popup_notice.h"
#include "bridge/servers/server_clusters.h"
#include "bridge/session_bridge.h"
#include "platform/base/notifications.h"
#include "platform/base/timers.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"
#include "settings/user_settings.h"
#include "trading/trading_core.h"
#include "ui/web/detail_windows.h"

QString systemStatusText(const VyrJyCoreV2& trading) {
  QString text = QStringLiteral("系统状态:<br>");
  const auto addLine = [&](const QString& title, int sessionType) {
    // A session without a connected address gets no line at all.
    if (const auto host = trading.bridge().GetCurentConnectAddr(sessionType))
      text += title + ":&nbsp;&nbsp;&nbsp;&nbsp;" + namePort(*host) + "<br>";
  };
  addLine("行情TP", SessionType::quotes);
  if (const auto session = trading.GetActiveClientInfo(HostType::ordinary)) addLine("普通交易中心", session->sessionid);
  if (const auto session = trading.GetActiveClientInfo(HostType::credit)) addLine("信用交易中心", session->sessionid);
  return text;
}

std::optional<QVariantMap> urgentNotice(const CustomSetting& settings, const QDate& today) {
  constexpr qint64 longestAddress = 8192;
  const QString path = homeFile("syscfg/urgent.txt");
  // Dates are compared as numbers, 5 March 2024 being 20240305, so a stored date silences the
  // notice for that day only.
  if (path.isEmpty() || today.toString("yyyyMMdd").toInt() == settings.m_nurgent_tipdate) return std::nullopt;
  QFile file(path);
  // A file that can't be opened gives an empty address, which the check of the prefix rejects.
  QString address = file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.read(longestAddress)) : QString();
  if (!address.startsWith("https://") && !address.startsWith("http://")) return std::nullopt;
  // Line breaks and spaces go before encoding, or a final newline would become part of the
  // address.
  address.replace("{_whichurltype_}", QString::number(settings.m_nurltype_urgent))
      .remove(u'\n')
      .remove(u'\r')
      .remove(u' ');
  return QVariantMap{{"UrlType", "Relative"},    {"OpenUrl", encodedAddress(address)},
                     {"OpenName", "通告"},       {"OpenType", "NetURL"},
                     {"OpenWidth", "720"},       {"OpenHeight", "430"},
                     {"URGENT_JRBZTSFLAG", "1"}, {"CHECKSTRING", "今日不再提示"},
                     {"PARAM2", "100"}};
}

UnsavedFiles::UnsavedFiles() {
  NotificationCenter& notices = NotificationCenter::shared();
  notices.observe(this, kStateFileSaved, [this](const Notice& saved) { m_paths.remove(saved.object.toString()); });
  // Only the first failure raises an alert; later ones just add their path. Once every path has
  // been saved again, the next failure alerts anew.
  notices.observe(this, kStateFileNotSaved, [this](const Notice& failed) {
    // Deferred: the code that saves may be in the middle of a gesture or of building a page. When it saves at the
    // user's command, it says so in an alert of its own, which is open by then.
    if (m_paths.isEmpty())
      after(0, this, [before = QApplication::activeModalWidget()] {
        if (QApplication::activeModalWidget() == before)
          NotificationCenter::shared().post(kPopupInfo, QString("设置和使用记录未能保存，请检查磁盘空间和权限。"));
      });
    // Added after the test for emptiness, which would otherwise never hold.
    m_paths << failed.object.toString();
  });
}
