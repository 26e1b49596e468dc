/*
 * Shows the form for transfers and balance questions and takes each from the click to the answer.
 * OnUserLogin() adopts the active account, and askForAccount() loads its bank links.
 * enteredOrder() is the one place that reads what was typed, and dealOutLook() lays out the rows
 * from its result, so the form matches what would be sent. doYzzz() checks and asks for
 * confirmation, send() locks the form, and OnTransferred(), OnBalance() or OnCancelYecx() unlocks
 * it. Queries carry the value of m_account; an answer with an outdated one is dropped, though one
 * for a balance still unlocks the form.
 */
#include "ui/trading/bank/transfer_view.h"

#include <QKeyEvent>

#include "platform/base/activity.h"
#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "platform/presses.h"
#include "settings/broker_codes.h"
#include "settings/user_settings.h"
#include "trading/answer_rows.h"
#include "trading/login_notices.h"
#include "trading/trading_core.h"
#include "ui/trading/bank/bank_fields.h"
#include "ui/trading/bank/bank_links.h"
#include "ui/trading/grid/submission_run.h"
#include "ui/trading/outcomes.h"
#include "ui/trading/trade_alerts.h"

namespace {

constexpr double kTransferButtonWidth = 100, kTransferButtonHeight = 30, kCreditFiguresHeight = 85;

InputRule amountRuleOf(int currency) {
  return {.maxLength = 16, .showDot = true, .ndotnum = currency == CurrencyCode::dollar ? 3 : 2};
}

}  // namespace

// Lives until the broker has answered.
struct ETradeBankView::Sent {
  // A copy, for the outcome has to be told even if the form is gone. The QPointer below turns null
  // by itself when the form is destroyed.
  TransferOrder order;
  QPointer<ETradeBankView> form;
  int press = lastPress();

  void OnReceiveData(const TradeResult& result) const {
    // The form changes through afterTyping(), since unlocking it moves the focus and empties
    // entries under the hands of someone who is still typing.
    if (form) afterTyping(press, {form.data(), &ETradeBankView::OnTransferred, result.outcome});
    // The link can be read here: fault() lets no transfer through without one, sweeps included.
    if (mayHaveActed(result.outcome))
      NotificationCenter::shared().post(notice::kTransferSent, nullptr,
                                        {{"YHDM", order.link->yhdm}, {"ZJZH", order.fundsAccount}});
    tellOutcome({.text = order.inOneLine() + ":\n" + order.outcomeText(result),
                 .isDone = result.isDone(),
                 .press = press,
                 .fundsAccount = order.fundsAccount});
  }
};

// --- the form ---

ETradeBankView::ETradeBankView(TransferKind kind, HostType side)
    : CaptionedForm(80, 300),
      m_pageKind(kind),
      m_nzztype(kind),
      m_nhostype(side),
      m_broker(VyrJyCoreV2::sharedInstance().settings().m_qsjc),
      m_profile(BankProfile::of(m_broker, kind, side)) {
  using enum TransferTag;
  m_directionChoice = addChoice(direction);
  m_bankChoice = addChoice(bank);
  m_sourceChoice = addChoice(source);
  m_targetChoice = addChoice(target);
  m_zjmmText = addEntry(int(fundsPassword), {.showAll = true}, true);
  m_yhmmText = addEntry(int(bankPassword), {.showAll = true}, true);
  m_currencyChoice = addChoice(currency);
  m_zzjeText = addEntry(int(amount), {}, false);
  connect(m_zzjeText, &QLineEdit::textChanged, this, &ETradeBankView::showEcho);
  (m_yhyeText = add(new TicketValue, int(balance)))->hide();
  (m_zdkzValue = add(new TicketValue, int(maximum)))->hide();
  m_doneButton = addButton(int(done), kind == TransferKind::balance ? QString("查 询") : "转 账",
                           {this, &ETradeBankView::doYzzz, false});
  m_sweepButton = addButton(int(sweep), "资金归集", {this, &ETradeBankView::doYzzz, true});
  m_cancelButton = addButton(int(cancel), "取 消", {this, &ETradeBankView::OnCancelYecx});
  m_sweepButton->isMain = m_cancelButton->isMain = false;
  if (m_profile.showsCreditFigures) {
    TicketButton* refresh = addButton(int(creditRefresh), "刷新", {this, &ETradeBankView::QueryOtherZjInfo});
    refresh->setTone(TicketTone::plain);
    refresh->setFrame({kLeft, 32, 50, kFieldHeight});
  }
  // The balance that the bank reported before is out of date.
  NotificationCenter::shared().observe(this, notice::kTransferSent, [this] { m_yhyeText->setText({}); });
  NotificationCenter::shared().observe(this, notice::kTradeReconnected, &ETradeBankView::OnUserLogin);
  OnUserLogin();
  // With nobody logged in, OnUserLogin() finds no change and lays nothing out, so the first layout
  // has to be asked for here.
  dealOutLook();
}

TicketChoice* ETradeBankView::addChoice(TransferTag tag) {
  TicketChoice* choice = add(new TicketChoice, int(tag));
  choice->onChoice = {this, &ETradeBankView::OnChoice, tag};
  choice->hide();
  return choice;
}

double ETradeBankView::formTop() const { return 18 + (m_profile.showsCreditFigures ? kCreditFiguresHeight : 0); }

double ETradeBankView::tallest() const {
  constexpr int kUsualRows = 5;
  // The usual rows are those of a transfer in or out: direction, bank, two passwords and amount.
  // Each flag adds one, so a broker with both, such as VUJI, needs seven.
  return formTop() + (kUsualRows + m_profile.IsSelBzFlag + m_profile.IsZdkzFlag) * kRowPitch + kTransferButtonHeight +
         10;
}

// Changes nothing that the user has typed.
void ETradeBankView::dealOutLook() {
  using enum TransferKind;
  // One order serves the whole layout. Titles and password rows follow the link that would be
  // used, which may differ from the chosen one when another currency is wanted.
  const TransferOrder order = enteredOrder();
  const PasswordNeeds needs = PasswordNeeds::of(order.link, m_nzztype);
  const QStringList titles = FormatYhmc(m_yhxxarr, m_profile.ranksLinks);
  const QStringList directions{VyrUtil::F("银行转证券(转入)"), VyrUtil::F("证券转银行(转出)")};
  const QStringList currencies{VyrUtil::F("人民币"), VyrUtil::F("美元"), VyrUtil::F("港币")};
  // The comparison serves as index, 0 for in and 1 for out, the same order that OnChoice() reads
  // back.
  m_directionChoice->setChoices(directions, directions[m_nzztype == out]);
  m_bankChoice->setChoices(titles, order.linkTitle);
  m_sourceChoice->setChoices(titles, order.linkTitle);
  m_targetChoice->setChoices(titles, order.targetTitle);
  // m_currency doubles as the index into these names, so the list must keep the order of the
  // currency codes.
  m_currencyChoice->setChoices(currencies, currencies[m_currency]);
  m_zzjeText->setFormatter(amountRuleOf(order.currency));

  std::vector<Row> rows;
  const auto row = [&](bool isShown, const QString& caption, Element* control) {
    if (isShown && m_nzztype != none) rows.push_back({caption, control});
  };
  row(m_nzztype == in || m_nzztype == out, "转账方式:", m_directionChoice);
  row(m_nzztype != betweenAccounts, "选择银行:", m_bankChoice);
  row(m_nzztype == betweenAccounts, "转出帐号:", m_sourceChoice);
  row(m_nzztype == betweenAccounts, "转入帐号:", m_targetChoice);
  row(needs.funds, "资金密码:", m_zjmmText);
  row(needs.bank, "银行密码:", m_yhmmText);
  row(m_profile.IsSelBzFlag, "选择币种:", m_currencyChoice);
  row(m_nzztype == out && m_profile.IsZdkzFlag, "最大可转:", m_zdkzValue);
  row(m_nzztype != balance && !m_yhxxarr.isEmpty(), "转账金额:", m_zzjeText);
  row(m_nzztype == balance && m_profile.showsBalance, "银行余额:", m_yhyeText);
  const QRectF below = showRows(rows, formTop());

  // Two buttons share this frame. m_waitText decides which of them is visible, so they never show
  // together.
  const QRectF last(below.right() - kTransferButtonWidth, below.y() + 2, kTransferButtonWidth, kTransferButtonHeight);
  m_doneButton->setFrame(last);
  m_cancelButton->setFrame(last);
  m_sweepButton->setFrame({QPointF(below.x(), last.y()), last.size()});
  m_doneButton->setVisible(m_nzztype != none && m_waitText.isEmpty());
  m_cancelButton->setVisible(!m_waitText.isEmpty());
  m_sweepButton->setVisible(m_nzztype == betweenAccounts && m_profile.sweeps);
  // Comes last because it depends on whether the amount row is hidden, which is settled above.
  showEcho();
}

void ETradeBankView::showEcho() {
  // isHidden() tells whether the row itself was left out; unlike !isVisible(), it stays false
  // while merely the page around it is off screen.
  m_echo = m_zzjeText->isHidden() ? QString() : enteredOrder().echo();
  redraw();
}

void ETradeBankView::draw(Canvas& canvas) {
  CaptionedForm::draw(canvas);
  const TicketColours colours = TicketColours::now();
  const auto text = [&](const QString& words, const QRectF& frame, const QFont& font, const QColor& colour) {
    drawFittedText(canvas.painter(), VyrUtil::F(words), frame, font, colour);
  };
  const QRectF amount = m_zzjeText->frame(), cancel = m_cancelButton->frame();
  text(m_echo, {amount.right() + 10, amount.y(), bounds().width() - amount.right() - 20, amount.height()},
       ticketTextFont(), colours.text);
  text(m_waitText, {m_bankChoice->frame().x(), cancel.y(), cancel.x() - m_bankChoice->frame().x() - 5, cancel.height()},
       ticketCaptionFont(), colours.text);
  if (!m_profile.showsCreditFigures) return;

  const QStringList captions{"维持担保比例:", "可取资金(元):", "可用资金(元):", "保证金可用余额(元):"};
  // The refresh button ends at kLeft + 50. The four columns begin 30 further right and share the
  // remaining width evenly, less a margin of kLeft.
  const double left = kLeft + 80, width = (bounds().width() - left - kLeft) / 4;
  for (int at = 0; at < captions.size(); ++at) {
    text(captions[at], {left + at * width, 14, width - 10, 22}, ticketCaptionFont(), colours.caption);
    // value() gives an empty text for a figure that has not come yet; until the first answer the
    // whole list is empty.
    text(m_creditFigures.value(at), {left + at * width, 38, width - 10, 40}, systemFont(28), colours.text);
  }
}

void ETradeBankView::ResetYhmm() {
  m_zjmmText->setText({});
  m_yhmmText->setText({});
}

void ETradeBankView::cleanscreen() {
  ResetYhmm();
  m_zzjeText->setText({});
  m_yhyeText->setText({});
}

void ETradeBankView::setBusy(bool isBusy) {
  // The flag also stops the ways into doYzzz() that need no enabled button, such as submitByKey().
  m_bbusy = isBusy;
  if (isBusy && isAncestorOf(focusWidget())) setFocus();  // else the focus would move to the list below
  // The cancel button stays usable, since it is the way out of a running polling.
  for (Element* control : subviews())
    if (control != m_cancelButton) control->widget()->setEnabled(!isBusy);
  // If the form still holds the focus, the user has stayed and can type on. If he went elsewhere
  // meanwhile, the focus is left there.
  if (!isBusy && hasFocus()) focusFirstEntry();
}

void ETradeBankView::chooseLink(int index) {
  m_link = index;
  // value() gives a default link for -1 or an empty list. A code outside the range from yuan to
  // Hong Kong dollar falls back to yuan, which keeps m_currency usable as an index.
  const int currency = m_yhxxarr.value(index).nbz;
  m_currency =
      currency >= CurrencyCode::yuan && currency <= CurrencyCode::hongKongDollar ? currency : CurrencyCode::yuan;
}

void ETradeBankView::OnChoice(int index, TransferTag tag) {
  VyrJyCoreV2::UpdateOperTime();
  if (m_bbusy) return;
  switch (tag) {
    case TransferTag::direction: m_nzztype = index == 0 ? TransferKind::in : TransferKind::out; break;
    case TransferTag::currency: m_currency = index; break;
    case TransferTag::target: m_target = index; break;
    // Bank and source both end here: they set the same m_link, on different pages.
    default: chooseLink(index);
  }
  // What was typed belongs to the former choice: another link or direction may want other
  // passwords, and another currency gives the amount another meaning.
  cleanscreen();
  dealOutLook();
  focusFirstEntry();
  // Emptied before the query, so the old maximum does not stand beside the new choice while the
  // answer is on its way.
  m_zdkzValue->setText({});
  QueryZdkz();
}

QString ETradeBankView::featureId() const {
  return m_nzztype == TransferKind::in || m_nzztype == TransferKind::balance ? menuFeatureID : menuFeatureID2;
}

TransferOrder ETradeBankView::enteredOrder() const {
  // Without a currency choice the order takes the currency of its link. With one, the currency may
  // lead to another link of the same bank.
  const std::optional<int> currency = m_profile.IsSelBzFlag ? std::optional(m_currency) : std::nullopt;
  const int source = GetYhxxFromYhmc(m_yhxxarr, m_link, currency, m_broker == edition::VUKA);
  const int destination = GetYhxxFromYhmc(m_yhxxarr, m_target, currency, m_broker == edition::VUKA);
  const auto linkAt = [this](int place) { return place < 0 ? std::nullopt : std::optional(m_yhxxarr[place]); };
  const QStringList titles = FormatYhmc(m_yhxxarr, m_profile.ranksLinks);
  // A place of -1 gives no link, and the title falls back to m_whyNoLinks. If there are links but
  // none in the wanted currency, lacksCurrency lets fault() name that as the cause. The flag is
  // also set when a link was found, so it has a meaning only without one.
  return {.kind = m_nzztype,
          .broker = m_broker,
          .featureId = featureId(),
          .session = m_pclient,
          .side = m_nhostype,
          .fundsAccount = m_curzjzh,
          .link = linkAt(source),
          .target = linkAt(destination),
          .linkTitle = titles.value(source, m_whyNoLinks),
          .targetTitle = titles.value(destination, m_whyNoLinks),
          .lacksCurrency = currency && !m_yhxxarr.isEmpty(),
          .currency = currency.value_or(m_yhxxarr.value(source).nbz),
          .amount = m_zzjeText->text(),
          .fundsPassword = Password(m_zjmmText->text()),
          .bankPassword = Password(m_yhmmText->text())};
}

// --- transfers and balances ---

void ETradeBankView::doYzzz(bool isSweep) {
  VyrJyCoreV2::UpdateOperTime();
  if (m_bbusy) return;
  // The account may have changed since the form was filled. This then clears the entries and
  // links, and the check below reports a fault instead of sending old entries for the new account.
  OnUserLogin();
  TransferOrder order = enteredOrder();
  order.isSweep = isSweep;
  if (const std::optional<TransferFault> fault = order.fault()) {
    QWidget* control = viewWithTag(int(fault->control))->widget();
    // While the links are being asked for, or after that has failed, m_whyNoLinks tells the user
    // more than the missing bank does.
    const QString text = order.session && m_yhxxarr.isEmpty() && !m_whyNoLinks.isEmpty() ? m_whyNoLinks : fault->text;
    return showAlert(tradeFault(text, window()), control, [control] {
      control->setFocus();
      // The fault may lie in a choice and not in an entry, hence the cast.
      if (auto* entry = dynamic_cast<TicketEntry*>(control)) entry->takeKeys();
    });
  }
  // A balance moves no money and needs no confirmation; 0 stands for the confirming button.
  if (m_nzztype == TransferKind::balance) return send(0, order);
  Alert question = order.question();
  question.window = window();
  showAlert(question, this, &ETradeBankView::send, order);
}

void ETradeBankView::send(int button, const TransferOrder& order) {
  if (button != 0 || m_bbusy) return;
  setBusy(true);
  // A balance comes back to the form, with the account count of now. The answer to a transfer goes
  // to Sent, which does not need the form.
  if (order.kind == TransferKind::balance) return order.send({this, &ETradeBankView::OnBalance, order, m_account});
  order.send({std::make_shared<Sent>(Sent{order, this}), &Sent::OnReceiveData});
  if (m_broker == edition::VOLK) m_zzjeText->setText({});
}

void ETradeBankView::OnTransferred(TradeOutcome outcome) {
  setBusy(false);
  // If the transfer cannot have acted, the amount stays for another try and just the passwords go.
  // Otherwise the form is emptied and the account's figures are asked for again.
  if (!mayHaveActed(outcome)) return ResetYhmm();
  cleanscreen();
  askForAccount();
}

void ETradeBankView::OnBalance(const TradeResult& result, const TransferOrder& order, int account) {
  // A pending answer leaves the form locked. OnPolled() or the cancel button ends that through
  // OnCancelYecx().
  if (account == m_account && m_profile.pollsBalance && BalancePolling::isPending(result)) {
    m_polling = std::make_unique<BalancePolling>(order, result.field(BankField::serialNumber), pollingPause,
                                                 Callback<int>(this, &ETradeBankView::OnWait),
                                                 Callback<std::optional<QString>>(this, &ETradeBankView::OnPolled));
    return;
  }
  // Unlocking comes before the account check. If the question went out at count 3 and the count is
  // now 4, the answer is dropped, but the form must not stay locked.
  setBusy(false);
  if (account != m_account) return;
  if (result.isDone()) ResetYhmm();
  m_yhyeText->setText(result.field(BankField::balance));
  const QString text = order.outcomeText(result);
  if (text.isEmpty()) return;
  if (!result.isDone()) return showAlert(tradeFault(text, window()));
  showAlert(tradeAlert(text, window()), this, [=, this] {
    // The order still holds the passwords that ResetYhmm() has cleared from the form.
    if (m_profile.confirmsBalance) order.fetchBalance({this, &ETradeBankView::OnFetchedBalance, account});
  });
}

void ETradeBankView::OnFetchedBalance(const TradeResult& result, int account) {
  if (account == m_account && result.isDone()) m_yhyeText->setText(result.field(BankField::balanceResult));
}

void ETradeBankView::OnWait(int seconds) {
  m_waitText = QString("正在查询，请稍候%1秒!").arg(seconds);
  dealOutLook();
}

void ETradeBankView::OnPolled(const std::optional<QString>& balance) {
  m_yhyeText->setText(balance.value_or(QString()));
  if (!balance) showAlert(tradeFault("银行余额查询超时", window()));
  OnCancelYecx();
}

void ETradeBankView::OnCancelYecx() {
  // Without a polling there is nothing to undo. This matters when OnUserLogin() calls it during a
  // transfer: the form stays locked until OnTransferred().
  if (!std::exchange(m_polling, nullptr)) return;
  m_waitText.clear();
  ResetYhmm();
  setBusy(false);
  dealOutLook();
}

// --- the account ---

// Without the focus a password that is typed at once would go into the quick search, and from there to a server.
void ETradeBankView::viewDidAppear() {
  OnUserLogin();
  focusFirstEntry();
}

// Whoever comes back by a tab that names a direction means that one.
void ETradeBankView::viewDidDisappear() {
  ResetYhmm();
  // With trading locked the test stops before the exchange, so the direction and the amount
  // outlast the lock.
  if (isTradingLocked() || std::exchange(m_nzztype, m_pageKind) == m_pageKind) return;
  cleanscreen();
  dealOutLook();
}

void ETradeBankView::OnUserLogin() {
  const ClientInfoPtr active = VyrJyCoreV2::sharedInstance().GetActiveClientInfo(m_nhostype);
  const QString account = active ? active->GetCurZjzh(m_nhostype) : QString();
  if (active != m_pclient || account != m_curzjzh) {
    m_pclient = active;
    m_curzjzh = account;
    // From here on, answers to questions asked under the old count count as outdated.
    ++m_account;
    m_yhxxarr.clear();
    m_whyNoLinks.clear();
    // With both flags down, askForAccount() can ask for the new account even while the old
    // question is unanswered.
    m_bqueryyhflag = m_isAskingLinks = false;
    m_earlyKeys.drop();
    chooseLink(m_target = -1);
    m_creditFigures.clear();
    m_zdkzValue->setText({});
    OnCancelYecx();
    cleanscreen();
    dealOutLook();
  }
  // Off screen nothing is asked; viewDidAppear() calls this again.
  if (isOnScreen()) askForAccount();
}

// Until the banks are known, nobody can tell whether a digit belongs to a password or to the amount.
QWidget* ETradeBankView::fieldForDigit() { return m_isAskingLinks ? this : CaptionedForm::fieldForDigit(); }

void ETradeBankView::keyPressEvent(QKeyEvent* event) {
  // Enter and Tab carry control characters, which are not printable, so they are not held back.
  const bool isText = !event->text().isEmpty() && event->text().front().isPrint();
  if (m_isAskingLinks && isText) return m_earlyKeys.wait(event);
  CaptionedForm::keyPressEvent(event);
}

void ETradeBankView::askForAccount() {
  if (!m_pclient || !m_pclient->m_bconlogflag) return;
  // The exchange raises the flag and tells whether it was up already, so one question is out at a
  // time.
  if (!m_bqueryyhflag && !std::exchange(m_isAskingLinks, true)) {
    if (m_whyNoLinks.isEmpty()) m_whyNoLinks = VyrUtil::F("正在查询银行信息,请稍候");
    dealOutLook();
    QueryYhxx(m_pclient, m_nhostype, featureId(), {this, &ETradeBankView::OnLinks, m_account});
  }
  // Does nothing until the links are known; OnLinks() calls it again then.
  QueryZdkz();
  QueryOtherZjInfo();
}

void ETradeBankView::OnLinks(const TradeResult& result, int account) {
  if (account != m_account) return;
  m_isAskingLinks = false;
  // After a failure this stays false, so the next askForAccount() tries again.
  m_bqueryyhflag = result.isDone();
  m_whyNoLinks = VyrUtil::F(result.isDone() ? QString("没有对应的银行信息") : "查询银行信息失败");
  if (!result.isDone()) {
    m_earlyKeys.drop();
    return dealOutLook();
  }
  m_yhxxarr = getYHXXInfo(result.table);
  // Prefers the first link in yuan: with dollars, yuan, yuan that is place 1. Without one it is 0,
  // which GetYhxxFromYhmc() turns into -1 if the list is empty.
  const auto inYuan = std::ranges::find(m_yhxxarr, CurrencyCode::yuan, &Yhxxmx::nbz);
  chooseLink(m_target = inYuan == m_yhxxarr.end() ? 0 : int(inYuan - m_yhxxarr.begin()));
  dealOutLook();
  if (isOnScreen()) focusFirstEntry();
  // The keys held back act last, when the rows are laid out and, on screen, the first entry has
  // been given the focus.
  m_earlyKeys.act();
  QueryZdkz();
}

std::optional<TradeRequest> ETradeBankView::commonRequest(bool withFeature) const {
  if (!m_pclient || m_pclient->hasEnded) return std::nullopt;
  std::optional<TradeRequest> request = VyrJyCoreV2::sharedInstance().Create5XCommon(m_pclient->sessionid, m_nhostype);
  if (request && withFeature && !featureId().isEmpty()) request->set(BankField::feature, featureId());
  return request;
}

void ETradeBankView::QueryZdkz() {
  constexpr int kAllCurrencies = -1;
  if (!m_profile.IsZdkzFlag || m_nzztype != TransferKind::out || !m_bqueryyhflag) return;
  if (std::optional<TradeRequest> request = commonRequest(true))
    request->set(BankField::currency, kAllCurrencies)
        .send(BankFunction::funds, {this, &ETradeBankView::OnMaximum, m_account});
}

void ETradeBankView::OnMaximum(const TradeResult& result, int account) {
  if (account != m_account) return;
  const ParseRecv& funds = result.table;
  // The question covered all currencies, so the wanted one is read now: if the user has switched
  // since asking, the row fits the new choice.
  const int currency = enteredOrder().currency;
  int row = 0;
  while (row < funds.nrownum() && intOf(funds.getFieldData(row, BankField::currency)) != currency) ++row;
  m_zdkzValue->setText(funds.getFieldData(row, BankField::withdrawable));
}

void ETradeBankView::QueryOtherZjInfo() {
  std::optional<TradeRequest> credit = commonRequest(true), funds = commonRequest(false);
  if (!m_profile.showsCreditFigures || !credit || !funds) return;
  const auto reply = [this](int function) {
    return TradeReply(this, &ETradeBankView::OnCreditFigures, function, m_account);
  };
  credit->set(BankField::step, 1).send(BankFunction::creditFunds, reply(BankFunction::creditFunds));
  funds->set(BankField::fundsKind, 2).send(BankFunction::funds, reply(BankFunction::funds));
}

void ETradeBankView::OnCreditFigures(const TradeResult& result, int function, int account) {
  // In the order of the captions in draw(). The two answers come separately and fill their own
  // places, creditFunds 0 and 3, funds 1 and 2; resize() keeps what the other has already brought.
  const std::pair<int, int> sources[] = {{BankFunction::creditFunds, BankField::collateralRatio},
                                         {BankFunction::funds, BankField::withdrawable},
                                         {BankFunction::funds, BankField::available},
                                         {BankFunction::creditFunds, BankField::availableMargin}};
  if (account != m_account) return;
  m_creditFigures.resize(std::ssize(sources));
  for (int at = 0; at < std::ssize(sources); ++at)
    if (sources[at].first == function) m_creditFigures[at] = result.field(sources[at].second);
  redraw();
}
