#include "bridge/login/check_user_record.h"

#include <utility>
#include <vector>

#include "bridge/core_text.h"
#include "bridge/records/ix_common.h"
#include "ix/record.h"
#include "ix/record_code_page.h"

namespace {

using LoginItems = std::vector<std::pair<const char*, QString>>;

void addDevice(LoginItems& items, const QString& deviceToken) {
  items.insert(items.end(),
               {{"PTYPE", QString::number(deviceToken.isEmpty() ? -1 : 2)}, {"PTOKEN", deviceToken}, {"CHANNEL", "2"}});
}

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
  CIXCommon record;
  const auto gbk = ix::recordFromUtf8(text.toStdString());
  if (!gbk || !record.CreateStructToHostRead(kCheckUser.data(), *gbk) || !record.MoveToLine(1)) return {};
  const auto item = [&](std::string_view key) {
    return screenText(record.GetItemValueByKey(key).value_or(TClibStr()));
  };
  return {item("InputZH"), item("InputZHLB"),         item("MachineInfo"),
          item("SSOMode"), item("MobileMachineInfo"), item("PTOKEN")};
}

QString checkUserRecord(const FirstLogin& first, const QString& token, const QString& oid, bool isReconnecting) {
  LoginItems items = {{"InputZH", first.account}, {"Token", token}};
  if (!first.accountKind.isEmpty()) items.emplace_back("InputZHLB", first.accountKind);
  items.insert(items.end(), {{"MachineInfo", first.machineInfo}, {"SSOMode", "2"}, {"LoginType", "2"}});
  if (!oid.isEmpty()) items.emplace_back("OID", oid);
  items.emplace_back("MobileMachineInfo", first.mobileMachineInfo);
  addDevice(items, first.deviceToken);
  if (isReconnecting) items.emplace_back("Reconnect", "1");
  return recordOfItems(items);
}
