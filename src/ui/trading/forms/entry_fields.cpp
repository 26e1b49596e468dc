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
constexpr int kLongestQuantity = 9;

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
  std::vector<std::pair<TicketItem, InputRule>> entries{
      {code, {.maxLength = kind().isConnect() ? 5 : 6, .showDot = kind().hasPrice()}},
      {price, {}},
      {quantity, {.maxLength = kLongestQuantity, .showDot = kind().hasPrice()}}};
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
  m_orders.withdraw();
}

void OrderTicketBase::OnEdited(TicketItem item) {
  if (item == TicketItem::quantity) forgetShare();
  noteNewInput();
  m_keys.OnInput();
  if (item == TicketItem::price ? takesCode() : takesPriceFrom(item)) return;
  if (item == TicketItem::quantity || item == TicketItem::partQuantity) noteQuantity(item);
  if (item == TicketItem::code) OnCodeEdited();
  if (item == TicketItem::price) OnPriceEdited();
}

// Who names a price wants an order with a limit.
void OrderTicketBase::leaveMarketOrder() {
  if (shows(TicketItem::price)) return;
  const QList<PriceType> types = m_lookup.priceTypes();
  m_lookup.selectPriceType(int(std::ranges::find(types, PriceType::kLimit, &PriceType::code) - types.begin()));
}

// Neither a code nor a quantity has a point. A price makes a market order one with a limit.
bool OrderTicketBase::takesPriceFrom(TicketItem item) {
  const QString typed = field(item).text();
  if (item > TicketItem::partQuantity || !typed.contains(u'.')) return false;
  field(item).showText(item == TicketItem::code ? m_lookup.security().code : QString());
  leaveMarketOrder();
  if (!m_keys.moveTo(TicketItem::price)) return true;
  field(TicketItem::price).setText(typed);
  OnEdited(TicketItem::price);
  return true;
}

// No price has so many digits before its point: it is the next code.
bool OrderTicketBase::takesCode() {
  const QString typed = field(TicketItem::price).text();
  if (typed.contains(u'.') || !IsRightZqdm(kind(), typed) || !m_keys.moveTo(TicketItem::code)) return false;
  m_codeEntry.setText(typed);
  OnEdited(TicketItem::code);
  return true;
}

// Records a quantity and the unit in which it was typed. Appending a digit keeps the earlier unit, since the user may
// not have noticed a new one; any other edit takes the unit shown now.
void OrderTicketBase::noteQuantity(TicketItem quantity) {
  const QString text = field(quantity).text();
  TypedQuantity& typed = m_typedQuantities[quantity];
  const bool goesOn = !typed.text.isEmpty() && text.size() > typed.text.size() && text.startsWith(typed.text);
  typed = {text, goesOn ? typed.unit : m_lookup.security().unit};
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
  send(m_queryDelegate, &WtTradeDelegate::select, security.code, security.shareholder);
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
    default: entry.setText(QString::number(rules.stepped(count, direction, maximum().value_or(0))));
  }
  entry.setModified(true);  // by the user, as if typed
  OnEdited(item);
}

void OrderTicketBase::addQuickQuantities() {
  for (int divisor = 1; divisor <= 5; ++divisor) {
    TicketButton& quick = button(TicketItem(int(TicketItem::all) + divisor - 1));
    quick.setText(VyrUtil::F(divisor == 1 ? QString("全部") : QString("1/%1仓").arg(divisor)));
    connect(&quick, &QAbstractButton::clicked, this, [this, divisor] {
      noteNewInput();
      finishPrice();
      m_lookup.followFunds();  // the maximum may be from before a fill; the share follows the answer
      takeShare(divisor);
      if (!shownCode().isEmpty()) m_keys.OnPriceChosen();
    });
  }
}

// Enters 1/`divisor` of the maximum at the price in the field.
void OrderTicketBase::takeShare(int divisor) {
  m_share = divisor;
  UpdateNumButColor(divisor);
  const QuantityRules rules{kind(), m_lookup.security(), m_lookup.priceType().code};
  const std::optional<qint64> most = maximum();
  field(TicketItem::quantity).showText(most ? QString::number(rules.share(*most, divisor)) : QString());
  m_typedQuantities[TicketItem::quantity] = {field(TicketItem::quantity).text(), m_lookup.security().unit};
}

// Until the user edits the quantity, but not while he is asked about an order with it.
void OrderTicketBase::followMaximum() {
  if (m_share > 0 && !m_orders.isBusy()) takeShare(m_share);
}

// --- clearing ---

void OrderTicketBase::forgetShare() {
  m_share = 0;
  UpdateNumButColor(0);
}

void OrderTicketBase::forgetQuantities() {
  noteNewInput();
  forgetShare();
  m_pricePause.reset();
  m_typedQuantities.clear();
  for (const TicketItem item : {TicketItem::quantity, TicketItem::partQuantity, TicketItem::amount})
    if (shows(item)) field(item).showText({});
}

void OrderTicketBase::forgetSecurity() {
  forgetQuantities();
  EnteredSecurity none;
  for (const auto& form : m_subForms) form->takeRow({}, none);
  m_lookup.clear();
}

void OrderTicketBase::cleanscreen() {
  m_codeEntry.showText({});
  for (const auto& form : m_subForms) form->OnCleared();
  forgetSecurity();
  m_keys.OnCleared();
}

// --- keys that no field has used ---

bool OrderTicketBase::focusNextPrevChild(bool next) {
  return (next && m_keys.OnTab()) || TicketForm::focusNextPrevChild(next);
}

void OrderTicketBase::OnEscape() { dynamic_cast<CalmothEx*>(window()) ? void(window()->close()) : cleanscreen(); }

void OrderTicketBase::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape && !event->isAutoRepeat()) OnEscape();
  const bool isUsed = event->key() == Qt::Key_Escape || (event->key() == Qt::Key_Backspace && m_keys.OnBackspace());
  if (!isUsed) TicketForm::keyPressEvent(event);
}
