// What the user types into a ticket, and how it is emptied again.
#include <QKeyEvent>

#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "trading/ordering/quantity_rules.h"
#include "ui/trading/forms/collateral_transfer.h"
#include "ui/trading/forms/order_wording.h"
#include "ui/trading/forms/ticket_base.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

constexpr double kPricePauseSeconds = 0.35;
constexpr int kLongestQuantity = 11;  // has room for the next code and its price up to the point: see `takesCodeFrom`

// The rows of these lists name the shareholder account that holds the security.
constexpr int kPositionsQuery = 6, kFundsAndPositionsQuery = 146;

DateSave savedRowOf(const QVariantMap& row) {
  DateSave saved = row.value("saveDate").value<DateSave>();
  saved.arrayData = row.value("arrayData", saved.arrayData).toStringList();
  saved.arrayDataDBPHZ = row.value("arrayDataDBPHZ", saved.arrayDataDBPHZ).toStringList();
  return saved;
}

}  // namespace

// --- the fields ---

void OrderTicketBase::addEntries() {
  using enum TicketItem;
  const InputRule name{.maxLength = 10, .showalpha = true};
  std::vector<std::pair<TicketItem, InputRule>> entries{{code, {.maxLength = kind().isConnect() ? 5 : 6}},
                                                        {price, {}},
                                                        {quantity, {.maxLength = kLongestQuantity, .showDot = true}}};
  if (kind().isBatch()) entries.push_back({partQuantity, {.maxLength = kLongestQuantity, .showDot = true}});
  if (kind().isRepayment()) entries.push_back({amount, {.maxLength = 16, .showDot = true}});
  if (kind().isBlockTrade())
    entries.insert(entries.end(), {{counterShareholder, name}, {counterSeat, name}, {agreement, {.maxLength = 7}}});

  for (const auto& [item, rule] : entries) {
    TicketEntry& entry = field(item);
    entry.tone = toneOf(kind());
    entry.setFormatter(rule);
    entry.setFocusDelegate(&m_keys);
    connect(&entry, &QLineEdit::textEdited, this, [this, item = item] { OnEdited(item); });
    if (item >= price && item <= amount && !kind().isExtension())
      entry.addStepper({this, [this, item = item](bool up) {
                          step(item, up ? Step::up : Step::down);
                          m_keys.moveTo(item);
                        }});
  }
  m_codeEntry.onLeave = {this, &OrderTicketBase::OnCodeLeft};
  field(price).onLeave = {this, &OrderTicketBase::finishPrice};
}

void OrderTicketBase::noteNewInput() {
  m_hasNewInput = true;
  m_isHeldBack = false;
  m_orders.withdraw();
}

void OrderTicketBase::OnEdited(TicketItem item) {
  noteNewInput();
  m_keys.OnInput();
  const bool isQuantity = item == TicketItem::quantity || item == TicketItem::partQuantity;
  if (isQuantity) noteQuantity(item);
  if ((isQuantity || item == TicketItem::price) && takesCodeFrom(item)) return;
  if (isQuantity && takesPriceFrom(item)) return;
  if (item == TicketItem::code) OnCodeEdited();
  if (item == TicketItem::price) OnPriceEdited();
  if (item == TicketItem::quantity) forgetShare();
}

// Who names a price wants an order with a limit.
void OrderTicketBase::leaveMarketOrder() {
  if (shows(TicketItem::price)) return;
  const QList<PriceType> types = m_lookup.priceTypes();
  m_lookup.selectPriceType(int(std::ranges::find(types, PriceType::kLimit, &PriceType::code) - types.begin()));
}

// A number with a point is a price, also in the quantity, and makes a market order one with a limit. The quantity that
// it has replaced comes back, unless that was the code which the price belongs to.
bool OrderTicketBase::takesPriceFrom(TicketItem quantity) {
  const QString typed = field(quantity).text();
  if (!typed.contains(u'.')) return false;
  const TypedQuantity former =
      m_typedQuantities[quantity].isSecond ? std::exchange(m_formerQuantities[quantity], {}) : TypedQuantity{};
  const bool isNext = isNextCode(former, true) && beginNext(former.text);
  leaveMarketOrder();
  if (!m_keys.moveTo(TicketItem::price)) return false;
  if (!isNext) {
    m_typedQuantities[quantity] = former;
    field(quantity).showText(former.text);
  }
  field(TicketItem::price).setText(typed);
  OnEdited(TicketItem::price);
  return true;
}

// After an alert the next order may be begun in the price or in the quantity.
bool OrderTicketBase::takesCodeFrom(TicketItem item) {
  const QString typed = field(item).text();
  const int length = kind().isConnect() ? 5 : 6;
  const QString code = typed.left(length), behind = typed.mid(length);
  const bool isCorrection = field(item).cursorPosition() < typed.size();
  if (isCorrection || code.contains(u'.')) return false;
  const bool isCode =
      item == TicketItem::price ? behind.isEmpty() : beginsWithCode(m_typedQuantities[item], behind.indexOf(u'.') > 0);
  if (!isCode || !beginNext(code)) return false;
  if (behind.isEmpty()) return true;
  field(TicketItem::quantity).setText(behind);
  OnEdited(TicketItem::quantity);
  return true;
}

// While it is typed. Without a code there is nothing to count yet, and no quantity begins with a zero.
bool OrderTicketBase::beginsWithCode(const TypedQuantity& typed, bool hasPriceBehind) const {
  if (m_codeEntry.text().isEmpty() || typed.text.startsWith(u'0') || hasPriceBehind) return true;
  const bool hasQuantityBehind = typed.text.size() >= 9 && !kind().isBlockTrade();  // else nobody orders that much
  return typed.isSecond && (hasQuantityBehind || isNextCode(typed, false));
}

// Whether six digits in the quantity are the next code. That takes two reasons, for one may be a slip or an unusual
// order. The last known maximum counts, since after a refusal a newer one is still to come; while there is none, either
// of the first two will do, and so does an odd lot that nobody can buy. What the user was asked about stays a quantity.
bool OrderTicketBase::isNextCode(const TypedQuantity& typed, bool hasPriceBehind) const {
  if (typed.wasAsked || kind().isBlockTrade() || kind().isConnect() || typed.text.size() != 6) return false;
  const KnownSecurity& security = m_lookup.security();
  const QuantityRules rules{kind(), security, m_lookup.priceType().code};
  const qint64 number = typed.text.toLongLong();
  const std::optional<qint64> maximum = m_lookup.maximum();
  // The STAR board takes single shares, but no order for more than 100000.
  const bool isWholeLot = security.isStar ? number % 100 == 0 : rules.isWholeLot(number);
  const bool isOddLot = !isWholeLot && number != maximum;
  if (isOddLot && kind().IsBuyGn() && !security.IsBjsOrXsbFlag()) return true;
  if (!maximum) return typed.isSecond || isOddLot;
  const bool reasons[] = {typed.isSecond, isOddLot, number > *maximum, hasPriceBehind};
  return std::ranges::count(reasons, true) >= 2;
}

// At Return or Tab behind the quantity. In place of another one it was judged while it was typed, and another price may
// only have made it too much since.
bool OrderTicketBase::takesCodeAtEnd() {
  const TypedQuantity typed = m_typedQuantities[TicketItem::quantity];
  return !typed.isSecond && isNextCode(typed, false) && beginNext(typed.text);
}

bool OrderTicketBase::beginNext(const QString& code) {
  if (!IsRightZqdm(kind(), code) || !m_keys.moveTo(TicketItem::code)) return false;
  m_codeEntry.setText(code);
  OnEdited(TicketItem::code);
  return true;
}

// Records a quantity and the unit in which it was typed. Appending a digit keeps the earlier unit, since the user may
// not have noticed a new one; any other edit takes the unit shown now.
void OrderTicketBase::noteQuantity(TicketItem quantity) {
  const QString text = field(quantity).text();
  TypedQuantity& typed = m_typedQuantities[quantity];
  // One that was begun in place of another remains so when its digits are deleted.
  if (field(quantity).isReplaced() || (typed.text.isEmpty() && !typed.isSecond)) {
    // The former one is kept, since the number may turn out to be a price.
    const TypedQuantity& former = m_formerQuantities[quantity] = std::exchange(typed, {});
    typed.isSecond = !former.text.isEmpty() && !text.isEmpty();  // one deleted as a whole isn't wanted back
  }
  const bool goesOn = !typed.text.isEmpty() && text.size() > typed.text.size() && text.startsWith(typed.text);
  const bool isLonger = goesOn && typed.wasAsked;  // and no code
  typed = {text, goesOn ? typed.unit : m_lookup.security().unit, typed.isSecond && !isLonger};
}

std::optional<QuantityUnit> OrderTicketBase::typedUnit(TicketItem quantity) const {
  const auto typed = m_typedQuantities.find(quantity);
  return typed == m_typedQuantities.end() ? std::nullopt : std::optional(typed->second.unit);
}

void OrderTicketBase::OnCodeEdited() {
  const QString code = m_codeEntry.text();
  if (!IsRightZqdm(kind(), code)) return showState();
  const TransferAccount transfer = transferAccount();
  const QString holder =
      m_transfer && !transfer.isOutward ? transfer.shareholder : m_lookup.account().value_or(GDInfo()).gddm;
  enter({.code = code}, send(m_queryDelegate, &WtTradeDelegate::GetZqInfo, code, holder));
}

// A partial code stays in the field to be completed, but all data of the previous security is cleared.
void OrderTicketBase::OnCodeLeft() {
  if (!IsRightZqdm(kind(), m_codeEntry.text()) && !m_lookup.security().code.isEmpty()) forgetSecurity();
}

void OrderTicketBase::enter(EnteredSecurity security, const QVariantMap& row) {
  const DateSave saved = savedRowOf(row);
  const int query = intOf(row.value("querytag"));
  if (query == kPositionsQuery || query == kFundsAndPositionsQuery) {
    security.shareholder = saved.strgddm;
    security.category = saved.nzhlb;
  }
  security.seat = saved.xwdm;
  forgetQuantities();
  m_codeEntry.showText(security.code);
  for (const auto& form : m_subForms) form->takeRow(saved, security);
  m_lookup.start(security) ? m_keys.OnCodeComplete() : forgetSecurity();
}

void OrderTicketBase::OnPriceEdited() {
  m_lookup.setPrice(field(TicketItem::price).text());
  m_pricePause = every(kPricePauseSeconds, this, &OrderTicketBase::finishPrice);
  showState();
}

void OrderTicketBase::finishPrice() {
  m_pricePause.reset();
  m_lookup.finishPrice();
}

// --- steppers and quick quantities ---

void OrderTicketBase::step(TicketItem item, Step direction) {
  TicketEntry& entry = field(item);
  if (!entry.isEnabled()) return;
  const QuantityRules rules{kind(), m_lookup.security(), m_lookup.priceType().code};
  const qint64 count = longOf(entry.text());
  switch (item) {
    case TicketItem::price: entry.setText(steppedPrice(kind(), m_lookup.security(), entry.text(), direction)); break;
    case TicketItem::amount: entry.setText(steppedAmount(kind(), entry.text(), direction)); break;
    case TicketItem::partQuantity: entry.setText(QString::number(rules.steppedPart(count, direction))); break;
    default: entry.setText(QString::number(rules.stepped(count, direction, m_lookup.maximum().value_or(0))));
  }
  OnEdited(item);
}

void OrderTicketBase::addQuickQuantities() {
  for (int divisor = 1; divisor <= 5; ++divisor) {
    TicketButton& quick = button(TicketItem(int(TicketItem::all) + divisor - 1));
    quick.setText(VyrUtil::F(divisor == 1 ? QString("全部") : QString("1/%1仓").arg(divisor)));
    connect(&quick, &QAbstractButton::clicked, this, [this, divisor] {
      m_awaitedShare = 0;
      finishPrice();
      takeShare(divisor);
      if (!shownCode().isEmpty()) m_keys.OnPriceChosen();
    });
  }
}

// Enters 1/`divisor` of the maximum at the price in the field. If that maximum is still being requested, the quantity
// is corrected when the answer comes.
void OrderTicketBase::takeShare(int divisor) {
  noteNewInput();
  const QuantityRules rules{kind(), m_lookup.security(), m_lookup.priceType().code};
  m_awaitedShare = m_lookup.isMaximumDue() ? divisor : 0;
  if (kind().isOlder() && m_lookup.maximum().value_or(0) <= 0) return UpdateNumButColor(m_awaitedShare);
  UpdateNumButColor(divisor);
  field(TicketItem::quantity).showText(QString::number(rules.share(m_lookup.maximum().value_or(0), divisor)));
  m_typedQuantities[TicketItem::quantity] = {field(TicketItem::quantity).text(), m_lookup.security().unit};
}

// --- clearing ---

void OrderTicketBase::forgetShare() {
  m_awaitedShare = 0;
  UpdateNumButColor(0);
}

void OrderTicketBase::forgetQuantities() {
  noteNewInput();
  forgetShare();
  m_pricePause.reset();
  m_typedQuantities.clear();
  m_formerQuantities.clear();
  for (const TicketItem item : {TicketItem::quantity, TicketItem::partQuantity, TicketItem::amount})
    if (shows(item)) field(item).showText({});
}

void OrderTicketBase::forgetSecurity() {
  forgetQuantities();
  for (const auto& form : m_subForms) form->OnCleared();
  m_lookup.clear();
}

void OrderTicketBase::cleanscreen() {
  m_codeEntry.showText({});
  for (const TicketItem item : {TicketItem::counterShareholder, TicketItem::counterSeat, TicketItem::agreement})
    if (shows(item)) field(item).showText({});
  forgetSecurity();
  m_keys.OnSentOrCleared();
}

// --- keys that no field has used ---

bool OrderTicketBase::focusNextPrevChild(bool next) {
  if (next) takesCodeAtEnd();
  return (next && m_keys.OnTab()) || TicketForm::focusNextPrevChild(next);
}

void OrderTicketBase::OnEscape() {
  if (!m_orders.withdraw() && dynamic_cast<CalmothEx*>(window())) window()->close();
}

void OrderTicketBase::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape && !event->isAutoRepeat()) OnEscape();
  const bool isUsed = event->key() == Qt::Key_Escape || (event->key() == Qt::Key_Backspace && m_keys.OnBackspace());
  if (!isUsed) TicketForm::keyPressEvent(event);
}
