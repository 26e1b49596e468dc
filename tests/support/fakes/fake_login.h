// An account that is logged in at the trading core, with a centre that the test plays.
//
//   FakeLogin account(fake, trading, "10001");
//   ticket.order();
//   EXPECT_EQ(account.centre.last().functionNo, 202);
//   account.centre.answer({146}, {{"17"}});
#pragma once

#include "support/fakes/fake_trading.h"
#include "trading/trading_core.h"

// Its password is 123456; it has shareholder accounts for Shenzhen and Shanghai.
struct FakeLogin {
  FakeLogin(vyr::test::FakeBridge& fake, VyrJyCoreV2& core, const QString& account, HostType side = HostType::ordinary)
      : id(fake.bridge.TCJYConnectSession({}, "102")), centre(fake, id) {
    const bool isCredit = side == HostType::credit;
    session->sessionid = id;
    session->qsid = 999;
    session->m_bconlogflag = true;
    session->inputsave.account = account;
    session->inputsave.password = Password("123456");
    session->inputsave.virtualbranchId = "1";
    session->inputsave.hostType = side;
    session->khh = ZHInfo{.account = account, .accountname = "张三", .branchId = "1", .xyjyflag = isCredit};
    session->mainzjzh = session->khh;
    (isCredit ? session->curxyzjzh : session->curptzjzh) = account;
    QList<GDInfo>& shareholders = isCredit ? session->xygdinfo : session->gdinfo;
    shareholders << GDInfo{.gddm = "0" + account, .zhlb = AccountCategory::shenzhenA, .xyjyflag = isCredit}
                 << GDInfo{.gddm = "A" + account, .zhlb = AccountCategory::shanghaiA, .xyjyflag = isCredit};
    core.AddClientInfo(session, side);
  }

  const int id;
  vyr::test::FakeCentre centre;
  const ClientInfoPtr session = std::make_shared<VyrTC50ClientInfo>();
};
