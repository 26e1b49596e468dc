#include "ui/trading/query/shareholder_list.h"

#include "settings/broker_codes.h"
#include "trading/trade_fields.h"

TradeColumns shareholderColumns() {
  return {{.ncolid = TradeField::shareholder, .title = "股东代码"},
          {.ncolid = TradeField::shareholderName, .title = "股东姓名"},
          {.ncolid = TradeField::marketName, .title = "市场类别"},
          {.ncolid = TradeField::fundsAccount, .title = "资金帐号"}};
}

TradeRows GetGdInfo(const VyrTC50ClientInfo& session, HostType side, const QString& broker) {
  TradeRows rows;
  for (const GDInfo& account : session.GetGdInfos(side)) {
    if (account.zhlb > AccountCategory::beijing || (broker == edition::VUJI && account.zhlb == 54)) continue;
    QString code = account.gddm;
    if (account.xyjyflag) code += "(信用)";
    if (account.yxgflag) code += "(主)";
    rows.push_back(std::make_shared<TradeRow>(
        TradeRow{{TradeField::shareholder, code},
                 {TradeField::shareholderName, account.gdmc},
                 {TradeField::marketName, GetWtTypeStrGDLB(account.zhlb)},
                 {TradeField::fundsAccount, account.zjzh.isEmpty() ? session.GetCurZjzh(side) : account.zjzh}}));
  }
  return rows;
}

QString GetWtTypeStrGDLB(int category) {
  static const QHash<int, QString> names = {
      {0, "深Ａ股东"},  {1, "沪A股东"},   {2, "深B股东"},     {3, "沪B股东"},       {12, "股转人民币"},
      {13, "股转美元"}, {14, "股转港币"}, {15, "开放式基金"}, {16, "深圳回购帐号"}, {17, "上海回购帐号"},
      {40, "沪港通"},   {41, "深港通"},   {42, "深个股期权"}, {60, "京A股东"}};
  return names.value(category);
}
