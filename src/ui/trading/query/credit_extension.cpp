// Extending the marked contracts of a credit account. Brokers differ in what the user has to read first:
//
//   most   one question
//   VOSU   a notice on interest, and for several contracts a second question
//   VETU   a risk notice before the list is shown at all, and a notice on rates
//   VOBE   its rules, which must be ticked; then its check of the account; then a confirmation
#include <QUrl>

#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "trading/ordering/order_fields.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/services/app_services.h"
#include "ui/trading/query/query_list.h"
#include "ui/trading/trade_alerts.h"

namespace {

using namespace edition;

// The first stands in when the user has typed no days or the list has no field for them; the
// second is the upper limit checked for VOBE.
constexpr int kUsualExtensionDays = 20, kLongestOfVobe = 180;

// Tells whether the number of days belongs to the broker's request. Both the question and the
// order ask this method, so the days that the user confirms are shown exactly where they are also
// sent.
bool IsZqTsFlag(const QString& broker) { return !isOneOf(broker, {VUGE, VIBU, VAKE, VETU}); }

// VETU and VOSU have wordings of their own and leave early. For the rest, one contract is listed
// by its number, several are given as a count, and the days are added where IsZqTsFlag allows.
// Three contracts at VOBE would thus give the count and the days, but no contract numbers.
Alert extensionQuestion(const QString& broker, const QStringList& contracts, int days, QWidget* window) {
  const QString count = QString::number(contracts.size());
  if (broker == VETU)
    return tradeQuestion("您已选择 " + count +
                             " 项融资融券负债合约进行展期申请。\n合约展期后，对所展期的合约，自合约原到期日后，"
                             "若展期结息日对您适用，则适用于合约原到期日对您适用的利率/费率/违约金率;"
                             "否则适用的利率/费率/违约金率不变。\n\n是否继续该展期申请委托?",
                         window);
  if (broker == VOSU)
    return tradeQuestion(
        "您合约展期申请需要结转本期利息，请确保申请当日资金帐号有足够金额，否则待结利息不足部分将转为负债。", window);
  AlertText text;
  if (contracts.size() > 1) text.add("共有" + count + "笔合约需要申请展期,请确认!");
  Facts facts;
  if (contracts.size() == 1) facts = {{"操作类别", "合约展期申请"}, {"合约编号", contracts.first()}};
  if (IsZqTsFlag(broker)) facts.push_back({"展期天数", QString("%1天").arg(days)});
  // The facts are empty for several contracts at a broker that sends no days, such as VUGE; the
  // count is then the whole text.
  if (!facts.empty()) text.list(facts);
  Alert question = tradeQuestion(text, window);
  if (contracts.size() > 1) return question;
  question.text = VyrUtil::F("合约展期信息确认");
  return question;
}

}  // namespace

// Builds the requests without sending them, one per row, so that the run can wait behind a
// question or a notice until startRun gets it. A row for which no request can be created is
// skipped, so submissions may hold fewer entries than rows.
ETradeUserInfoView::PreparedRun ETradeUserInfoView::extensionRun(const TradeRows& rows, int days) const {
  constexpr int extension = 93, extensionOfVibu = 8;
  PreparedRun run{.summary = std::bind_front(runSummary, QString("合约展期申请")), .account = m_account};
  for (const TradeRowPtr& row : rows) {
    auto request = VyrJyCoreV2::sharedInstance().Create5XCommon6(session()->sessionid, side(),
                                                                 intOf(row->text(TradeField::category)));
    if (!request) continue;
    const QString contract = row->text(m_fields.contract);
    request->set(OrderField::flag, isFor(VIBU) ? extensionOfVibu : extension);
    // VOSU and VIBU get the contract number in the code field as well. The two lines aren't merged
    // because VOSU's comes before contractNumber is set and VIBU's after it.
    if (isFor(VOSU)) request->set(TradeField::code, contract);
    request->set(OrderField::contractNumber, contract);
    if (isFor(VIBU)) request->set(TradeField::code, contract);
    request->set(OrderField::contractDate, row->text(m_fields.openDate));
    if (IsZqTsFlag(brokerCode())) request->set(OrderField::quantity, days);
    run.submissions.push_back({*request, OrderFunction::order, {row}, "合约" + contract});
  }
  return run;
}

// Hands back the number of requests and an action that starts them; nothing is sent yet. The
// action holds its own copy of the run, so ticking other rows later doesn't change it. The count
// is taken from the run, not from the ticks: three ticked rows of which one gives no request count
// as 2.
PreparedExtension ETradeUserInfoView::prepareExtension(int days) {
  if (isSubmitting()) return {.isUnderWay = true};
  const PreparedRun run = extensionRun(checkedRows(), days);
  return {int(run.submissions.size()), {this, [this, run] { startRun(run); }}};
}

// Most brokers need one question, and the prepared run travels with the alert to
// OnExtensionAnswered. VOBE's notices come back as events that carry no run, so its run is kept in
// m_extensionInNotices until OnRecvNoticeQr starts it.
void ETradeUserInfoView::OnHyZqEx(const TradeRows& rows) {
  if (isSubmitting()) return;
  QStringList contracts;
  for (const TradeRowPtr& row : rows) contracts << row->text(m_fields.contract);
  if (contracts.isEmpty()) return tell("请选择要展期的合约!");
  if (!isFor(VOBE)) {
    const QString typed = m_extensionDays ? m_extensionDays->text() : QString();
    // An empty or absent field means 20 days, "30" means 30. faultOfExtension then returns a
    // message if the number can't be accepted, and nothing is asked.
    const int days = typed.isEmpty() ? kUsualExtensionDays : intOf(typed);
    if (const QString fault = faultOfExtension(days); !fault.isEmpty()) return tell(fault);
    return showAlert(extensionQuestion(brokerCode(), contracts, days, window()), this,
                     &ETradeUserInfoView::OnExtensionAnswered, extensionRun(rows, days));
  }

  const int days = barView()->GetZqts();
  // Both ends are allowed: 1 and 180 pass, 0 and 181 are turned down.
  if (days < 1 || days > kLongestOfVobe) return tell("请输入展期时间长度,最长不超过180天(6个月)!");
  // Must be stored before the notice opens, because the notice handlers ignore the event while no
  // submissions are waiting.
  m_extensionInNotices = extensionRun(rows, days);
  showNotice("展期须知", {},
             {{"CANCELFLAG", 1},
              {"URGENT_JRBZTSFLAG", 1},
              {"URGENT_ZQXZFLAG", 1},
              {"CHECKSTRING", QString("我已理解并接受上述《展期须知》内容")}});
}

// Button 0 is the go-ahead; another button drops the run. The message about the cancellation is
// left out while the core is locked.
void ETradeUserInfoView::OnExtensionAnswered(int button, const PreparedRun& run) {
  if (button != 0) {
    if (!VyrJyCoreV2::sharedInstance().isLocked()) tell("申请展期操作已取消!");
    return;
  }
  // The first question for VOSU speaks of interest and gives no count, so two or more requests
  // need a second one that does. A single request starts at once.
  if (!isFor(VOSU) || run.submissions.size() < 2) return startRun(run);
  confirm(QString("共有%1笔合约需要申请展期，请确认!").arg(run.submissions.size()), run);
}

// --- the brokers' notices ---

QString ETradeUserInfoView::noticeId() const { return QString("query list %1").arg(quintptr(this)); }

// The caller's options carry the flags in which the notices differ. The fixed entries are inserted
// over them and win where a key occurs twice, so a caller can't change the size or the id from
// outside. Percent-encoding leaves plain ASCII, which is why fromLatin1 loses nothing of a Chinese
// text.
void ETradeUserInfoView::showNotice(const QString& title, const QString& text, QVariantMap options) {
  // Wrapped in a tag, the broker's text can't be mistaken for a URL: it is shown as text, and nothing in it runs or
  // loads.
  options.insert({{"UrlType", QString("Relative")},
                  {"OpenUrl", text.isEmpty() ? QString()
                                             : QString::fromLatin1(QUrl::toPercentEncoding("<div>" + text + "</div>"))},
                  {"OpenName", VyrUtil::F(title)},
                  {"OpenType", QString("NetURL")},
                  {"OpenWidth", 720},
                  {"OpenHeight", 430},
                  {"MODALFLAG", 1},
                  {"CONFIRMFLAG", 1},
                  {"URGENT_ZQXZ_VIEW", noticeId()},
                  {"PARAM2", 100}});
  appServices().PopDetailWebView(options);
}

// Notice events can reach several lists. The id, made from the address of the list, lets just the
// one that opened the notice react. With a run waiting, VOBE's check of the account starts here,
// and takeExtensionStep gets its answer.
void ETradeUserInfoView::OnRecvNoticeXz(const Notice& notice) {
  if (hasAppeared() && notice.object == noticeId() && !m_extensionInNotices.submissions.empty())
    beginRound(QueryKind::extensionAllowed, true);
}

void ETradeUserInfoView::OnRecvNoticeQr(const Notice& notice) {
  if (!hasAppeared() || notice.object != noticeId()) return;
  // For VETU the notice concerns viewing the list and not an order. The confirmation is reported
  // to the broker first, and its answer lets the list load.
  if (isFor(VETU)) {
    startanimate();
    return sendTradeQueryData(QueryKind::extensionRiskConfirmed);
  }
  // The exchange empties the stored run before it starts, so a second confirmation of the same
  // notice finds nothing to send and the orders don't go out twice.
  if (!m_extensionInNotices.submissions.empty()) startRun(std::exchange(m_extensionInNotices, {}));
}

void ETradeUserInfoView::takeExtensionStep(const TradeResult& result, int index) {
  const QString text = result.field(TradeField::message);
  if (index == QueryKind::extensionAllowed) {
    stopanimate();
    // Dropping the run on refusal keeps a later notice event from starting an extension that the
    // broker has turned down.
    if (!result.isDone()) m_extensionInNotices = {};
    if (!result.isDone()) return tell(refusalText("合约展期申请", result.reason));
    const size_t count = m_extensionInNotices.submissions.size();
    const QString question =
        count == 1 ? QString("确认延期信用合约？\r\n\r\n") : QString("确认延期%1笔信用合约？\r\n\r\n").arg(count);
    const QString terms = brokerTradeSetting(session()->qsid, "ExtensionConfirmText");
    // The run stays stored while this notice is open; the user's confirmation arrives in
    // OnRecvNoticeQr, which starts it.
    return showNotice("展期确认", {},
                      {{"CANCELFLAG", 1}, {"URGENT_ZQQRFLAG", 1}, {"URGENT_ZQQRINFO", question + terms}});
  }
  if (!result.isDone() || index == QueryKind::extensionNote) {
    takeRows(result);
    if (!text.isEmpty()) showNotice("提示", text, {});
    return;
  }
  // The list may load once the user's confirmation has been accepted, or at once if the broker
  // sent no risk text. For the extensions list the real query goes out now; for another kind this
  // answer already holds the rows.
  if (index == QueryKind::extensionRiskConfirmed || text.isEmpty()) {
    m_b140flag = true;
    m_isRiskNoticeShown = false;
    return kind() == QueryKind::extensions ? sendTradeQueryData(queryIndex()) : takeRows(result);
  }

  // The list stays empty until the user has confirmed the risk notice. Its pieces each end with "{T}".
  constexpr int pagePiece = 3, titlePiece = 6;
  showTip("请先阅读并确认合约展期的风险提示");
  stopanimate();
  QStringList pieces = text.split("{T}");
  // A text of the form "a{T}b{T}" splits into "a", "b" and an empty rest, which is removed here.
  pieces.removeLast();
  // Pieces 3 and 6 are read, so at least seven must be there; with fewer, no notice opens. In the
  // page, line breaks arrive as the written characters \r\n and are turned into tags.
  m_isRiskNoticeShown = pieces.size() > titlePiece && hasAppeared();
  if (m_isRiskNoticeShown)
    showNotice(pieces[titlePiece], pieces[pagePiece].replace("\\r\\n", "<br>", Qt::CaseInsensitive),
               {{"URGENT_ZQQRFLAG", 1}});
}
