/*
 * Talks with the broker about suitability in two places: as a chain of requests before an order,
 * and as questions while a code is entered. In the chain each answer passes stopsAt first; then
 * its risk flag and text lead to the end, to a notice or to another request, and the button chosen
 * in a notice can lead back into the same loop. The part for code entry never decides about an
 * order: it asks, tells, or clears the form. Answers come later than the calls, so both parts
 * compare code and account with the form before they clear it.
 */
#include "trading/ordering/suitability.h"

#include <array>
#include <span>

#include "platform/base/values.h"
#include "trading/ordering/order_fields.h"
#include "trading/ordering/order_flags.h"
#include "trading/trading_core.h"

namespace {

constexpr QLatin1String kProductCheck("SDX.CHECK_RISK_PRODUCTCODE,"), kEscapedLineEnd("\\r\\n");
constexpr QStringView kCheckTimedOut = u"接收适当性应答超时";
constexpr int kMostNoticeButtons = 4;

// The server's risk flags, as far as the client tells them apart.
namespace RiskFlag {
constexpr int remark = 1, decline = 2, askAgain = 7, noticeWithoutText = 15;
// The same number differs by its source: 2 is a refusal by the user in the conversation, but an
// agreement to sign here.
constexpr int signAgreement = 2, question = 3;  // in the security information
// Whether a flag stops depends on the text beside it: 4 stops only without one, 8 and 50 only with
// one, and 14, 18 and 99 either way.
constexpr std::array stopsWithoutText{4, 14, 18, 99};
constexpr std::array stopsWithText{8, 14, 18, 50, 99};
// This list and the next hold flags of the chosen button's row, not of the answer as a whole.
constexpr std::array ordersWhenChosen{0, 1, 9};
constexpr std::array reportedWhenChosen{7, 13, 14, 15, 17, 99};
constexpr std::array showsAgreement{2, 4, 5};
}  // namespace RiskFlag

bool isAmong(int flag, std::span<const int> flags) { return std::ranges::count(flags, flag) > 0; }

// The values are positions in the split text; counting starts at 1 because piece 0 is unused.
enum NoticePiece { linkTextPiece = 1, linkAddressPiece, contentPiece, countPiece, namesPiece, titlePiece };

QStringList noticePieces(const QString& text) {
  QStringList pieces = text.split("{T}");
  // "a{T}b{T}c" gives a and b. An empty text splits into one empty piece, so there is always one
  // to remove, and value() then yields empty strings for the rest.
  pieces.removeLast();  // not closed by a marker
  return pieces;
}

// The notice of the security information has one button or two, and commas may stand in their names.
RiskNotice agreementNotice(const QString& text) {
  const QStringList pieces = noticePieces(text);
  const QString names = pieces.value(namesPiece);
  RiskNotice notice = parseRiskNotice(text);
  notice.buttons = {names};
  // Only the first comma separates: "A,B,C" with a count of 2 gives "A" and "B,C". With any other
  // count the whole string names one button.
  if (intOf(pieces.value(countPiece)) == 2) notice.buttons = {names.section(',', 0, 0), names.section(',', 1)};
  return notice;
}

std::optional<TradeRequest> requestAbout(const OrderDraft& draft) {
  auto request = ticketRequest(draft.kind, draft.session, draft.shareholder);
  if (request) request->set(OrderField::feature, featureField(draft.kind, draft.security, FeatureForm::blanking));
  return request;
}

std::optional<TradeRequest> productRequest(const OrderDraft& draft, int flag, const QString& remark) {
  auto request = requestAbout(draft);
  if (request) {
    // The price type is always the limit order here, whatever the draft says; the draft's own type
    // matters only for the flag that callers work out with GetBsFlag.
    request->set(OrderField::flag, flag).set(OrderField::remark, remark).set(OrderField::priceType, PriceType::kLimit);
    request->set(TradeField::paging, "P").set(OrderField::productCode, draft.security.code);
  }
  return request;
}

// The checks that are answered with a single remark at most.
void askForRemark(const OrderDraft& draft, int flag, const QString& remark, const TradeReply& receiver) {
  if (auto request = productRequest(draft, flag, remark))
    request->set(OrderField::riskFlag, -1).send(OrderFunction::suitability, receiver);
}

QString remarkOf(const TradeResult& result) {
  // The message counts as a remark only beside risk flag 1; with any other flag the result is
  // empty and callers stay silent.
  return intOf(result.field(OrderField::riskFlag)) == RiskFlag::remark ? result.field(TradeField::message) : QString();
}

bool formShows(const Weak<OrderForm>& form, const OrderDraft& draft) {
  // The weak form is tested first, since the ticket may be gone when an answer arrives. The same
  // code under another account doesn't count as still shown.
  return form && send(form, &OrderForm::shownCode) == draft.security.code && IsCurClient(draft.kind, draft.session);
}

// Kept alive by the callbacks of the requests and questions that it waits for.
class SuitabilityCheck : public std::enable_shared_from_this<SuitabilityCheck> {
 public:
  SuitabilityCheck(OrderDraft draft, std::shared_ptr<TicketServices> services, Weak<OrderForm> form,
                   std::function<bool()> isWanted, Callback<bool, QString> ended)
      : m_draft(std::move(draft)),
        m_services(std::move(services)),
        m_form(form),
        m_isWanted(std::move(isWanted)),
        m_ended(std::move(ended)) {}

  void begin() {
    const TicketKind& kind = m_draft.kind;
    if (kind.isRepayment() || kind.is(TradeType::subscription)) return end(true);
    // The login session holds a mode for each function. Modes 2 and 3 start the conversation;
    // otherwise only a collateral transfer at one broker is checked, and all else goes on at once.
    const int mode = intOf(m_draft.session->m_sdxarr.value(suitabilityFeature(kind, m_draft.security)));
    if (mode == 2 || mode == 3) return ask(kProductCheck, {}, &SuitabilityCheck::OnStep);
    if (!kind.is(TradeType::collateralTransfer) || !kind.atBroker(edition::VUGE)) return end(true);
    askForRemark(m_draft, OrderFlag::collateralTransfer, kProductCheck,
                 {shared_from_this(), &SuitabilityCheck::OnTransferChecked});
  }

 private:
  static constexpr int kMostSteps = 32;  // a server that keeps asking must not block the ticket for ever

  void ask(const QString& remark, const QString& title, void (SuitabilityCheck::*handler)(const TradeResult&)) {
    const TicketKind& kind = m_draft.kind;
    auto request = productRequest(m_draft, GetBsFlag(kind, m_draft.security, m_draft.priceType.code), remark);
    // 32 requests may go out; the 33rd ends the check with a message instead. A missing request
    // ends it in the same way and isn't counted as a step.
    if (!request || ++m_steps > kMostSteps) return stopWith("适当性检查未能完成,请稍后再试!");
    // The title comes from the previous answer or the chosen button, and is empty in the first
    // request.
    request->set(OrderField::messageTitle, title).set(OrderField::parameter, QString());
    if (kind.atBroker(edition::VETU, edition::VOTA)) request->set(TradeField::abilities, "1");
    request->send(OrderFunction::suitability, {shared_from_this(), handler});
  }

  void end(bool mayOrder) { m_ended(mayOrder, {}); }
  void stopWith(const QString& reason) { m_ended(false, "委托未发送:\r" + reason); }

  // Ends the check when the answer is a failure, or when the order isn't wanted any more.
  bool stopsAt(const TradeResult& result) {
    // Tested before the outcome, so that a failure that arrives after the order was given up ends
    // the check without a message.
    if (!m_isWanted())
      end(false);
    else if (result.outcome == TradeOutcome::unknown)
      stopWith(kCheckTimedOut.toString());
    else if (!result.isDone())
      stopWith(result.reason);
    else
      return false;
    return true;
  }

  void OnTransferChecked(const TradeResult& result) {
    if (stopsAt(result)) return;
    // No remark means no objection, and the order goes on without a question.
    if (remarkOf(result).isEmpty()) return end(true);
    m_services->ask({.text = remarkOf(result), .buttons = {"确定", "取消"}},
                    {shared_from_this(), [this](int button) { end(button == 0); }});
  }

  void OnStep(const TradeResult& result) {
    if (stopsAt(result)) return;
    const int flag = intOf(result.field(OrderField::riskFlag));
    const QString text = result.field(TradeField::message);
    // Comes before the notice below, because a stopping flag such as 18 may carry a text that
    // would otherwise be shown as a notice. Once the user has chosen in a notice, the check ends
    // without another message.
    if (isAmong(flag, text.isEmpty() ? std::span<const int>(RiskFlag::stopsWithoutText) : RiskFlag::stopsWithText))
      return m_hasChosen ? end(false) : stopWith("适当性检查未通过!");
    // Flag 15 opens a notice even without a text. The answer travels along to OnChoice, which
    // needs its rows to interpret the button.
    if (!text.isEmpty() || flag == RiskFlag::noticeWithoutText)
      return m_services->showRiskNotice(parseRiskNotice(text),
                                        {shared_from_this(), &SuitabilityCheck::OnChoice, result});
    // Here the text is empty. Flag 7 sends the remark and title of this answer back in a new
    // request; the flags that remain, such as 0, let the order go on.
    if (flag != RiskFlag::askAgain) return end(true);
    ask(result.field(OrderField::remark), result.field(OrderField::messageTitle), &SuitabilityCheck::OnStep);
  }

  // Each row of the answer belongs to a button. One without a row has no flag, and so it never orders.
  void OnChoice(int button, const TradeResult& step) {
    // A notice that closes while trading is locked wasn't dismissed by the user, so the form keeps
    // its entries.
    const bool isClosedByUser = button == RiskNotice::kClosed && !isTradingLocked();
    if (isClosedByUser && formShows(m_form, m_draft)) send(m_form, &OrderForm::cleanscreen);
    if (button == RiskNotice::kClosed || button >= step.table.nrownum()) return end(false);

    m_hasChosen = true;
    const int flag = intOf(step.table.getFieldData(button, OrderField::riskFlag));
    // For these flags the title is read from row 0 instead of the button's own row; 14 belongs to
    // them only when the answer has no message.
    const bool hasNoTitleOfItsOwn =
        flag == 15 || flag == 99 || (flag == 14 && step.field(TradeField::message).isEmpty());
    const QString title = step.table.getFieldData(hasNoTitleOfItsOwn ? 0 : button, OrderField::messageTitle);
    // Unlike flag and title, the remark is the answer's own and is the same for each button.
    const QString remark = step.field(OrderField::remark);
    // The answer to this report is handled by OnStep again, so several notices can follow each
    // other, up to the limit in ask().
    if (isAmong(flag, RiskFlag::reportedWhenChosen)) return ask(remark, title, &SuitabilityCheck::OnStep);
    // A refusal is reported too, but its answer goes to a handler that can't lead to an order.
    if (flag == RiskFlag::decline) return ask(remark, title, &SuitabilityCheck::OnDeclineReported);
    // Only 0, 1 and 9 order; a flag that no list knows ends the check without an order.
    end(isAmong(flag, RiskFlag::ordersWhenChosen));
  }

  void OnDeclineReported(const TradeResult& result) {
    if (stopsAt(result)) return;
    const QString text = result.field(TradeField::message);
    text.isEmpty() ? end(false) : stopWith(text);
  }

  const OrderDraft m_draft;
  const std::shared_ptr<TicketServices> m_services;
  const Weak<OrderForm> m_form;
  // Asked again at each answer, because the order can be given up while a request is under way.
  const std::function<bool()> m_isWanted;
  const Callback<bool, QString> m_ended;
  int m_steps = 0;
  bool m_hasChosen = false;  // in a notice, so the user knows why no order follows
};

}  // namespace

RiskNotice parseRiskNotice(const QString& text) {
  const QStringList pieces = noticePieces(text);
  RiskNotice notice{.title = pieces.value(titlePiece),
                    .linkText = pieces.value(linkTextPiece),
                    .linkAddress = pieces.value(linkAddressPiece),
                    .content = pieces.value(contentPiece).replace(kEscapedLineEnd, QLatin1String("<br>"))};
  // A count outside 1 to 4 leaves the default buttons of RiskNotice. A count of 2 with "A,B,C"
  // gives A and B.
  if (const int count = intOf(pieces.value(countPiece)); count > 0 && count <= kMostNoticeButtons)
    notice.buttons = pieces.value(namesPiece).split(',').mid(0, count);
  return notice;
}

void checkSuitability(const OrderDraft& draft, std::shared_ptr<TicketServices> services, Weak<OrderForm> form,
                      std::function<bool()> isWanted, Callback<bool, QString> ended) {
  // The check must be owned by a shared_ptr before begin() runs, because begin() calls
  // shared_from_this().
  std::make_shared<SuitabilityCheck>(draft, std::move(services), form, std::move(isWanted), std::move(ended))->begin();
}

SecurityRiskTalk::SecurityRiskTalk(std::shared_ptr<TicketServices> services, Weak<OrderForm> form)
    : m_services(std::move(services)), m_form(form) {}

bool SecurityRiskTalk::stillShows(const OrderDraft& shown) const { return formShows(m_form, shown); }

bool SecurityRiskTalk::OnWtSdx(const OrderDraft& shown, const QString& text, int riskFlag,
                               const QString& messageTitle) {
  const TicketKind& kind = shown.kind;
  if (kind.isConnect() || text.isEmpty() || kind.atBroker(edition::VIBU)) return false;
  // Holds a copy of the draft, since the user answers after this call has returned; lock and form
  // are tested at that moment.
  const auto clearTicket = [this, shown] {
    if (!isTradingLocked() && stillShows(shown)) send(m_form, &OrderForm::cleanscreen);
  };
  // Flags count only for buying: at VOBE a sale with flag 3 becomes 0, matches neither branch
  // below and returns false.
  if (!kind.is(TradeType::buy, TradeType::bondBuy)) riskFlag = 0;
  if (!kind.atBroker(edition::VOBE) || riskFlag == RiskFlag::question) {
    TicketQuestion question{.text = QString(text).replace(kEscapedLineEnd, QLatin1String("\r"))};
    if (kind.atBroker(edition::VOBE) || text.contains("是否继续?")) question.buttons = {"是", "否"};
    m_services->ask(question, {this, [clearTicket](int button) {
                                 if (button != 0) clearTicket();
                               }});
    return true;
  }
  if (!isAmong(riskFlag, RiskFlag::showsAgreement)) return false;
  m_services->showRiskNotice(agreementNotice(text), {this, [=, this](int button) {
                                                       if (button != 0) return clearTicket();
                                                       // Consent is sent to the broker only for flag 2;
                                                       // with 4 and 5 the first button just keeps the
                                                       // ticket as it is.
                                                       if (riskFlag == RiskFlag::signAgreement)
                                                         signAgreement(shown, messageTitle);
                                                     }});
  return true;
}

void SecurityRiskTalk::signAgreement(const OrderDraft& shown, const QString& messageTitle) {
  constexpr int kRiskDisclosure = 8;
  auto request = requestAbout(shown);
  if (!request) return;
  const auto onAnswer = [this, shown](const TradeResult& result) {
    if (!stillShows(shown)) return;
    if (result.isDone()) return send(m_form, &OrderForm::OnAgreementSigned);
    const bool isUnknown = result.outcome == TradeOutcome::unknown;
    m_services->tell(isUnknown ? kCheckTimedOut.toString() : result.reason,
                     {this, [this] { send(m_form, &OrderForm::cleanscreen); }});
  };
  request->set(OrderField::variant, kRiskDisclosure).set(OrderField::messageTitle, messageTitle);
  request->send(OrderFunction::agreement, {this, onAnswer});
}

void SecurityRiskTalk::checkProduct(const OrderDraft& shown, const QString& remark) {
  const auto onAnswer = [this, shown](const TradeResult& result) {
    // A refusal is told with its reason; any other outcome speaks only through a remark with flag
    // 1.
    const QString text = result.outcome == TradeOutcome::refused ? result.reason : remarkOf(result);
    if (!text.isEmpty() && stillShows(shown)) m_services->tell(text);
  };
  askForRemark(shown, GetBsFlag(shown.kind, shown.security, shown.priceType.code), remark, {this, onAnswer});
}

void SecurityRiskTalk::OnGetWcdbbl(const OrderDraft& shown, Callback<const QString&> receiver) {
  constexpr int kRatio = 1;
  auto request = requestAbout(shown);
  if (!request || !shown.kind.isCredit()) return;
  const auto onAnswer = [kind = shown.kind, receiver](const TradeResult& result) {
    // The answer must belong to the current account and repeat the variant that was asked for, or
    // the receiver hears nothing.
    if (IsCurClient(kind, result.session) && intOf(result.field(OrderField::variant)) == kRatio)
      receiver("实时维持担保比例: " + result.field(OrderField::maintenanceRatio));
  };
  request->set(OrderField::variant, kRatio).send(OrderFunction::creditFigures, {this, onAnswer});
}
