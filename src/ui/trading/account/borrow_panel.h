// `CTolvXyYdrqjrView`: the form for borrowing securities by agreement. It looks a code up, chooses the shareholder
// account and shows the available margin. No request for the borrowing itself exists, so the other controls are
// disabled and the panel says so.
//
//   base quote 4651 ─> market information 178 ─> security information 1124
#pragma once

#include "platform/view.h"
#include "trading/trade_request.h"
#include "ui/shell/page/page_message.h"

class TicketChoice;
class TicketEntry;
class TicketNote;
class TicketValue;

class CTolvXyYdrqjrView : public View {
 public:
  // The page hears which security is current.
  explicit CTolvXyYdrqjrView(Weak<VyrVCProtocol> vcdelegate);

  void onviewWillAppear();
  // Follows the active credit account; another one, or none, empties the form.
  void OnUserLogin();
  void changescheme();
  // Takes the room, or more where the form needs it.
  void fit(const QSizeF& room);

  TicketEntry& codeField() const { return *m_zqdm_textctl; }
  TicketChoice& accountChoice() const { return *m_gddm_Comboctl; }
  TicketValue& margin() const { return *m_kybzj_textctl; }

 protected:
  void draw(Canvas& canvas) override;

 private:
  struct Row {
    QString caption;
    Element* control;
    QString unit{};
  };

  void InitCtrl();
  QList<GDInfo> accounts() const;
  void AutoResetGd();
  void ResetGdmxInfo();
  void cleanscreen2();
  void cleanscreen();

  void QueryGpInfo();
  void OnHQBaseRecive(const Answer& answer, int round);
  void OnUpdateSetCode(int market, const QString& name);
  void ask(int function, const RequestFields& fields, void (CTolvXyYdrqjrView::*handler)(const TradeResult&));
  void OnRecvScInfo(const TradeResult& result);
  void OnRecvZqxx(const TradeResult& result);

  const Weak<VyrVCProtocol> m_vcdelegate;
  std::vector<Row> m_rows;
  TicketChoice* m_gddm_Comboctl = nullptr;
  TicketEntry* m_zqdm_textctl = nullptr;
  TicketValue* m_kybzj_textctl = nullptr;
  TicketNote* m_tztip_label = nullptr;

  ClientInfoPtr m_pclient;
  std::optional<GDInfo> m_gdmx;
  QString m_strzqdm;
  int m_round = 0;  // answers for an earlier code are dropped
};
