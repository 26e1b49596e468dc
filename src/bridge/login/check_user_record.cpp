#include "bridge/login/check_user_record.h"

#include <utility>
#include <vector>

#include "bridge/core_text.h"
#include "bridge/records/ix_common.h"
#include "ix/record.h"
#include "ix/record_code_page.h"

namespace {

using LoginItems = std::vector<std::pair<const char*, QString>>;

void addDevice(LoginItems& items, const QString& deviceToken, const QString& channel = "2") {
  items.insert(
      items.end(),
      {{"PTYPE", QString::number(deviceToken.isEmpty() ? -1 : 2)}, {"PTOKEN", deviceToken}, {"CHANNEL", channel}});
}

void addUnlessEmpty(LoginItems& items, const char* key, const QString& value) {
  if (!value.isEmpty()) items.emplace_back(key, value);
}

// The items of a request; all are empty when it can't be read.
class GivenItems {
 public:
  explicit GivenItems(const QString& text) {
    const auto gbk = text.isEmpty() ? std::nullopt : ix::recordFromUtf8(text.toStdString());
    m_isRead = gbk && m_record.CreateStructToHostRead(kCheckUser.data(), *gbk) && m_record.MoveToLine(1);
  }
  QString operator()(std::string_view key) const {
    return m_isRead ? screenText(m_record.GetItemValueByKey(key).value_or(TClibStr())) : QString();
  }

 private:
  CIXCommon m_record;
  bool m_isRead = false;
};

QString recordOfItems(const LoginItems& items) {
  constexpr std::size_t kLargestRecord = 65535;
  IXCommon record;
  if (!record.WriteInit(kCheckUser, kLargestRecord)) return {};
  for (const auto& [key, value] : items)
    if (!record.SetItemValue(QString::fromLatin1(key), value.isNull() ? QString("") : value)) return {};
  return record.AddEOL() && record.SetEOR() ? record.GetIXStr() : QString();
}

}  // namespace

QString checkUserRecord(const QVariantMap& login) {
  LoginItems items = {{"LoginType", "2"},
                      {"Token", login["TOKEN"].toString()},
                      {"MobileMachineInfo", login["MMINFO"].toString()},
                      {"OID", login["OID"].toString()}};
  addDevice(items, login["DEVICETOKEN"].toString());
  return recordOfItems(items);
}

FirstLogin firstLoginOf(const QString& text) {
  const GivenItems item(text);
  return {item("InputZH"), item("InputZHLB"),         item("MachineInfo"),
          item("SSOMode"), item("MobileMachineInfo"), item("PTOKEN")};
}

QString checkUserRecord(const FirstLogin& first, const QString& token, const QString& oid, bool isReconnecting) {
  LoginItems items = {{"InputZH", first.account}, {"Token", token}};
  addUnlessEmpty(items, "InputZHLB", first.accountKind);
  items.insert(items.end(), {{"MachineInfo", first.machineInfo}, {"SSOMode", "2"}, {"LoginType", "2"}});
  addUnlessEmpty(items, "OID", oid);
  items.emplace_back("MobileMachineInfo", first.mobileMachineInfo);
  addDevice(items, first.deviceToken);
  if (isReconnecting) items.emplace_back("Reconnect", "1");
  return recordOfItems(items);
}

DeviceLogin deviceLoginOf(const QString& text) {
  const GivenItems item(text);
  const QString channel = item("CHANNEL");
  return {item("MobileMachineInfo"), item("PTOKEN"), channel.isEmpty() ? "0" : channel, item("OID"), item("SSOMode")};
}

QString checkUserRecord(const DeviceLogin& login, const QString& device, const QString& token, const QString& oid) {
  LoginItems items = {{"InputZH", device}, {"InputZHLB", "0"}, {"MachineInfo", login.mobileMachineInfo}};
  addUnlessEmpty(items, "Token", token);
  items.insert(items.end(), {{"LoginType", QString::number(token.isEmpty() ? 99 : 2)},
                             {"MobileMachineInfo", login.mobileMachineInfo}});
  addDevice(items, login.deviceToken, login.channel);
  addUnlessEmpty(items, "OID", oid.isEmpty() ? login.oid : oid);
  addUnlessEmpty(items, "SSOMode", login.ssoMode);
  return recordOfItems(items);
}

QString rightsCheckRecord(const QVariantMap& options, const QString& token, const QString& oid, bool isReconnecting) {
  const bool isFirst = token.isEmpty();
  LoginItems items = {{"LoginType", isFirst ? options["LOGINTYPE"].toString() : "2"},
                      {"Token", isFirst ? options["TOKEN"].toString() : token},
                      {"MobileMachineInfo", options["MMINFO"].toString()}};
  if (isFirst) addUnlessEmpty(items, "SSOMode", options["SSOMODE"].toString());
  addUnlessEmpty(items, "InputQSID", options["QSID"].toString());
  items.emplace_back("OID", oid.isEmpty() ? options["OID"].toString() : oid);
  addDevice(items, options["DEVICETOKEN"].toString());
  if (!isFirst && isReconnecting) items.emplace_back("Reconnect", "1");
  if (!isFirst) items.emplace_back("NotUpdateDevice", "1");
  return recordOfItems(items);
}

QString guestRecord() {
  return recordOfItems({{"InputZH", "guest"}, {"LoginType", "99"}, {"SSOMode", "2"}, {"CHANNEL", "2"}});
}
