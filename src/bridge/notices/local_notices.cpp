/*
 * Recognises answers that are really notices and calls the operation of the receiver they are
 * meant for. `deliverLocalNotice` strips the prefix from the name, adds the session type to the
 * answer and chooses a helper by the rest of the name. Notices of upgrades and of the
 * self-selected list pass the whole answer on, while those about quotes are first unpacked by
 * `contentOf`. The result tells the caller whether the name was accepted, not whether a receiver
 * was there.
 */
#include "bridge/notices/local_notices.h"

#include <QJsonDocument>
#include <QJsonObject>

#include "bridge/records/ix_common.h"
#include "platform/base/notifications.h"
#include "platform/base/values.h"

namespace {

// Each takes its target by value, because the receiver may register another one.

void updateNotice(UpdateNotifyParam target, std::string_view name, const Answer& answer) {
  // Whatever is neither start nor progress counts as done, including "UpgradeService".
  const auto operation = name == "UPDS_Start"      ? &UpdateNotifyProtocol::OnStart
                         : name == "UPDS_progress" ? &UpdateNotifyProtocol::OnProcess
                                                   : &UpdateNotifyProtocol::OnUpdateDone;
  send(target.notify, operation, answer, target.Param);
}

void selfStockNotice(SelfStockNotifyParam target, const Answer& answer) {
  send(target.notify, &SelfStockNotifyProtocol::OnSelfStockDone, answer, target.Param);
  // Posted even when no receiver is registered, so other listeners don't depend on `target`.
  NotificationCenter::shared().post(notice::kWatchListSynchronised, nullptr, answer.toMap());
}

void pageNotice(HQCacheNotifyParam target, const QVariantMap& content) {
  // A notice that names no page is meant for the one that is shown.
  const quint64 page = content.contains("PageID") ? quint64(longOf(content["PageID"])) : target.pageID;
  // With page 7 registered, a notice for page 9 ends here, and one without "PageID" goes on as
  // page 7.
  if (page != target.pageID) return;
  const QString what = content["OperType"].toString();
  if (what == "UpdateTime")
    send(target.notify, &HQCacheNotifyProtocol::OnHQUpdateTime, content["UpdateTime"], int(page), target.Param);
  // "UpdateTime" has been sent above and leaves here, too.
  if (what != "ViewRefresh") return;
  const HQCacheReqParam view{page, quint64(longOf(content["ViewID"])), quint64(longOf(content["BatchID"]))};
  send(target.notify, &HQCacheNotifyProtocol::OnHQViewRefresh, view, target.Param);
}

// Unlike `pageNotice`, this doesn't compare pages: each receiver gets the notices of all
// securities.
void securityNotice(HQCacheNotifyParam target, const QVariantMap& content) {
  using Operation = void (HQCacheNotifyProtocol::*)(const QString&, int, const QVariant&);
  constexpr std::pair<const char*, Operation> operations[] = {{"TickUpdate", &HQCacheNotifyProtocol::OnTickUpdate},
                                                              {"ZSTUpdate", &HQCacheNotifyProtocol::OnZSTUpdate},
                                                              {"CombHQUpdate", &HQCacheNotifyProtocol::OnCombHQUpdate},
                                                              {"HQINFOUpdate", &HQCacheNotifyProtocol::OnHQInfoUpdate},
                                                              {"QueueUpdate", &HQCacheNotifyProtocol::OnQueueUpdate}};
  // The names differ, so at most one operation is called. An unknown "OperType" calls none, yet
  // the notice still counts as delivered.
  for (const auto& [name, operation] : operations)
    if (content["OperType"].toString() == QLatin1String(name))
      send(target.notify, operation, content["Code"].toString(), intOf(content["SetCode"]), target.Param);
}

void level2Notice(SessionMsgNotifyParam target) {
  send(target.notify, &SessionMsgNotifyProtocol::OnSessionMsgLevel2ConnectOK, target.Param);
}

QVariantMap contentOf(const Answer& answer) {
  IXCommon record;
  // An unreadable record, a return number other than 0 and a record without rows all give an empty
  // map, as does text that isn't a JSON object. `pageNotice` and `securityNotice` then find no
  // "OperType" and call nothing.
  if (!record.ReadInitIXStr("", answer.keyData.toString()) || record.GetReturnNo() != 0 || !record.MoveToFirst())
    return {};
  return QJsonDocument::fromJson(record.GetItemValue("Content").toUtf8()).object().toVariantMap();
}

}  // namespace

bool deliverLocalNotice(NoticeTargets& targets, LocalNotices known, std::string_view name, int sessionType,
                        Answer& answer) {
  constexpr std::string_view mark = "Local:";
  // The name is compared only for sessions that know notices at all; otherwise the answer stays
  // untouched.
  if (known == LocalNotices::none || !name.starts_with(mark)) return false;
  name.remove_prefix(mark.size());
  // Set before the name is matched, so an answer that is refused below goes on to its ordinary
  // receiver with this key added.
  answer.values["KEY_SESSIONID"] = sessionType;

  // The order of the branches matters: the first two serve every session that gets this far, those
  // after the check of `known` only sessions with `LocalNotices::all`. For others
  // "Local:CacheNotify" returns false and is treated as an ordinary answer.
  if (name.starts_with("UPDS_") || name == "UpgradeService")
    updateNotice(targets.update, name, answer);
  else if (name == "SelfStockDS")
    selfStockNotice(targets.selfStock, answer);
  else if (known != LocalNotices::all)
    return false;
  else if (name == "CacheNotify")
    pageNotice(targets.quotes, contentOf(answer));
  else if (name == "HQDataNotify")
    securityNotice(targets.quotes, contentOf(answer));
  else if (name == "ConnectOk")
    level2Notice(targets.sessionMessages);
  else if (name == "ProtocolSZSDK2VYRSrc")
    send(targets.cloudFeed, &VyrSZCloudeSDKProtocol::DelegateCall, contentOf(answer));
  else
    return false;
  return true;
}
