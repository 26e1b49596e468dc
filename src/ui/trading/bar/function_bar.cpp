#include "ui/trading/bar/function_bar.h"

#include <QTextDocument>

#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "trading/trading_core.h"
#include "ui/theme/colour_set.h"
#include "ui/trading/bank/bank_links.h"
#include "ui/trading/bar/bar_controls.h"
#include "ui/trading/bar/bar_dates.h"
#include "ui/trading/bar/date_field.h"
#include "ui/trading/forms/ticket_controls.h"
#include "ui/trading/forms/ticket_menus.h"
#include "ui/trading/trade_alerts.h"

namespace {

constexpr double kBarMargin = 5, kBarGap = 8, kBarControlHeight = 23, kBarRowHeight = 29, kBarLineHeight = 23;
constexpr double kTallestBarLine = 175;
constexpr int kBarLines = 3, kSecurityCodeLength = 6, kLongestExtension = 182;

QStringList autoExtensionKinds() { return {"不自动展期", "自动展期(原期限模式)", "自动展期(自动补足模式)"}; }

int dateNumber(const QDate& date) { return date.year() * 10000 + date.month() * 100 + date.day(); }

}  // namespace

// --- making the controls ---

ETradeFuncBarView::ETradeFuncBarView(const BarKind& kind, Weak<barViewDelegate> delegate, const QDate& today)
    : m_kind(kind), m_delegate(std::move(delegate)) {
  saveDate.nzjlsBZ = defaultBarCurrency(kind);
  for (int line = 0; line < kBarLines; ++line) addSubview(m_lines.emplace_back(new BarLabel(BarLabel::Look::figures)));
  for (const BarItem& item : barPlan(kind)) addSubview(m_controls.emplace_back(item, makeControl(item)).element);
  if (control(BarItem::extendTo)) {
    control(BarItem::endDate)->setEnabled(false);
    control(BarItem::days)->setEnabled(false);
  }
  if (auto* shanghai = static_cast<BarPushButton*>(button(BarButton::next)))
    shanghai->setChosen(kind.showType == ShowType::marketChoice);
  showDates(today);
  followAccount();
  showChoices();
  showLines();
  showCount();
  changeScheme();
}

Element* ETradeFuncBarView::makeControl(const BarItem& item) {
  switch (item.control) {
    case BarItem::button: {
      auto* button = new BarPushButton(item.title, item.tag == BarButton::refresh);
      connect(button, &QAbstractButton::clicked, this, [this, tag = item.tag] { LabelClick(tag); });
      return button;
    }
    case BarItem::caption:
    case BarItem::count: return new BarLabel(BarLabel::Look::caption, item.title);
    case BarItem::tip: return new BarLabel(BarLabel::Look::warning, item.title);
    case BarItem::startDate:
    case BarItem::endDate: return makeDate(item.control == BarItem::startDate);
    case BarItem::code:
    case BarItem::days: return makeEntry(item.control);
    case BarItem::extendTo: {
      auto* box = new TicketCheckBox(VyrUtil::F(item.title));
      connect(box, &QCheckBox::toggled, this, [this](bool isOn) { control(BarItem::endDate)->setEnabled(isOn); });
      return box;
    }
    default: {
      auto* choice = new TicketChoice;
      choice->onChoice = {this, &ETradeFuncBarView::OnChoice, item.control};
      return choice;
    }
  }
}

Element* ETradeFuncBarView::makeDate(bool isStart) {
  auto* field = new BarDateField;
  connect(field, &QDateEdit::dateChanged, this,
          [this, field, isStart] { (isStart ? saveDate.nStartDate : saveDate.nEndDate) = dateNumber(field->day()); });
  field->onReturn = {this, &ETradeFuncBarView::LabelClick, BarButton::refresh};
  return field;
}

Element* ETradeFuncBarView::makeEntry(BarItem::Control control) {
  auto* entry = new TicketEntry;
  entry->setFormatter({.maxLength = control == BarItem::code ? kSecurityCodeLength : 3});
  connect(entry, &QLineEdit::textEdited, this, [this](const QString& text) {
    VyrJyCoreV2::UpdateOperTime();
    if (text.size() == kSecurityCodeLength && m_kind.isAmong({ShowType::underlyingSecurities, 254}))
      LabelClick(BarButton::refresh);
  });
  return entry;
}

QWidget* ETradeFuncBarView::control(BarItem::Control control) const {
  const auto found = std::ranges::find(m_controls, control, [](const Control& one) { return one.item.control; });
  return found == m_controls.end() ? nullptr : found->element->widget();
}

QWidget* ETradeFuncBarView::button(BarButton tag) const {
  const auto found = std::ranges::find(m_controls, tag, [](const Control& one) { return one.item.tag; });
  return found == m_controls.end() ? nullptr : found->element->widget();
}

void ETradeFuncBarView::changeScheme() {
  setBackground(VyrColorSet::sharedInstance().GetColor("SCGridHead", "BackColor"));
  for (const Control& one : m_controls) {
    one.element->widget()->setFont(barFont());
    if (auto* entry = dynamic_cast<TicketEntry*>(one.element)) entry->changeScheme();
    if (auto* date = dynamic_cast<BarDateField*>(one.element)) date->changeScheme();
  }
  resetbarView();
}

// --- places ---

double ETradeFuncBarView::widthOf(const Control& one) const {
  switch (one.item.control) {
    case BarItem::button: return static_cast<BarPushButton*>(one.element)->neededWidth();
    case BarItem::caption:
    case BarItem::tip: return static_cast<BarLabel*>(one.element)->neededWidth();
    case BarItem::count:
      return std::max(std::ceil(textSize("共888888条", barFont()).width()),
                      static_cast<BarLabel*>(one.element)->neededWidth());
    case BarItem::startDate:
    case BarItem::endDate:
    case BarItem::extendTo: return one.element->widget()->sizeHint().width();
    case BarItem::currency:
    case BarItem::code: return 105;
    case BarItem::days: return 50;
    default: return 200;
  }
}

ETradeFuncBarView::Layout ETradeFuncBarView::layoutFor(double width) const {
  const double room = std::max(1.0, width - 2 * kBarMargin);
  Layout layout;
  double y = 0;
  for (const BarLabel* line : m_lines) {
    const double height =
        line->text().isEmpty() ? 0 : std::clamp(line->heightFor(room) + 4, kBarLineHeight, kTallestBarLine);
    layout.lines.emplace_back(kBarMargin, y + 1, room, height);
    y += height;
  }
  double x = kBarMargin;
  for (size_t at = 0; at < m_controls.size(); ++at) {
    const double own = std::min(widthOf(m_controls[at]), room);
    // A caption stays with its field.
    const bool leads = m_controls[at].item.control == BarItem::caption && at + 1 < m_controls.size();
    const double needed = own + (leads ? kBarGap + widthOf(m_controls[at + 1]) : 0);
    if (x > kBarMargin && x + needed > kBarMargin + room) {
      x = kBarMargin;
      y += kBarRowHeight;
    }
    layout.controls.emplace_back(x, y + (kBarRowHeight - kBarControlHeight) / 2, own, kBarControlHeight);
    x += own + kBarGap;
  }
  layout.height = y + (m_controls.empty() ? 0 : kBarRowHeight);
  return layout;
}

double ETradeFuncBarView::wantedHeight(double width) const { return layoutFor(width).height; }

void ETradeFuncBarView::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  resetbarView();
}

void ETradeFuncBarView::resetbarView() {
  const Layout layout = layoutFor(bounds().width());
  for (size_t at = 0; at < m_lines.size(); ++at) m_lines[at]->setFrame(layout.lines[at]);
  for (size_t at = 0; at < m_controls.size(); ++at) m_controls[at].element->setFrame(layout.controls[at]);
}

// --- lines and the count ---

void ETradeFuncBarView::showLines() {
  using enum BarLabel::Look;
  std::vector<std::pair<QString, BarLabel::Look>> texts;
  if (m_kind.showType == ShowType::positions) {
    for (const int currency : funds.shownCurrencies(m_kind))
      texts.emplace_back(funds.FormatZjgf(m_kind, currency), figures);
    if (!funds.failure.isEmpty())
      texts.front() = {funds.hasFigures() ? texts.front().first + "  " + funds.failure : funds.failure, warning};
  } else if (m_kind.showType == ShowType::subscription) {
    texts.emplace_back(m_strsgedinfo, warning);
    if (m_kind.broker == edition::VOBE)
      texts.emplace_back("沪深交易所规定:投资者连续12个月内累计3次中签但未足额缴款，之后6个月内不能参与新股申购。",
                         figures);
  } else if (m_kind.isAmong({ShowType::extension, ShowType::extensionByDate}) && m_pclient &&
             !isOneOf(m_kind.broker, {edition::VOBE, edition::VETU})) {
    texts = {{m_pclient->m_strxyhyzqinfo1, warning}, {m_pclient->m_strxyhyzqinfo2, warning}};
    m_lines[1]->setToolTip(Qt::convertFromPlainText(texts[1].first, Qt::WhiteSpaceNormal));
  }
  texts.resize(m_lines.size());
  for (size_t at = 0; at < texts.size(); ++at) m_lines[at]->setText(texts[at].first, texts[at].second);
  BarLabel::alignFigures(m_lines);
}

QStringList ETradeFuncBarView::lines() const {
  QStringList texts;
  for (const BarLabel* line : m_lines)
    if (!line->text().trimmed().isEmpty()) texts << line->text();
  return texts;
}

QList<QStringList> ETradeFuncBarView::exportLines() const {
  if (m_kind.showType != ShowType::positions) return {};
  if (m_kind.broker == edition::VETU) return funds.FormatZjgfArr(m_kind);
  QList<QStringList> rows;
  for (const QString& line : lines()) rows << QStringList{line};
  return rows;
}

void ETradeFuncBarView::UpdateZjgfInfo() {
  showLines();
  resetbarView();
  send(m_delegate, &barViewDelegate::barResized);
}

void ETradeFuncBarView::clearzjInfo() {
  funds = {};
  UpdateZjgfInfo();
}

void ETradeFuncBarView::UpdateSgdInfo() { UpdateSgdInfo2(quotaLine()); }

QString ETradeFuncBarView::quotaLine() const {
  return QString("我的额度   沪A(股) %1     深A(股) %2     科创板(股) %3")
      .arg(saveDate.xgsg_ed_sh, saveDate.xgsg_ed_sz, saveDate.xgsg_ed_shkcb);
}

void ETradeFuncBarView::UpdateSgdInfo2(const QString& text) {
  m_strsgedinfo = text;
  UpdateZjgfInfo();
}

void ETradeFuncBarView::UpdateQueryInfo(bool isQuerying) {
  m_bqueryflag = isQuerying;
  showCount();
}

void ETradeFuncBarView::setSubmitting(bool isSubmitting) {
  m_isSubmitting = isSubmitting;
  showCount();
}

void ETradeFuncBarView::setNtotalline(std::optional<int> rows) {
  m_ntotalline = rows;
  showCount();
}

void ETradeFuncBarView::setWarning(const QString& text) {
  m_warning = text;
  showCount();
}

QString ETradeFuncBarView::countText() const {
  constexpr int kStatementFrameRows = 4;
  if (m_isSubmitting) return "提交中...";
  if (m_bqueryflag) return "查询中...";
  if (!m_warning.isEmpty()) return m_warning;
  if (!m_ntotalline || m_kind.isAmong({ShowType::creditAssets, ShowType::interest})) return {};
  const int frameRows = m_kind.showType == ShowType::statement ? kStatementFrameRows : 0;
  return QString("共%1条").arg(std::max(0, *m_ntotalline - frameRows));
}

void ETradeFuncBarView::showCount() {
  auto* label = static_cast<BarLabel*>(control(BarItem::count));
  if (!label) return;
  label->setText(countText(), countText() == m_warning ? BarLabel::Look::warning : BarLabel::Look::caption);
  resetbarView();
  send(m_delegate, &barViewDelegate::barResized);
}

// --- dates ---

void ETradeFuncBarView::showDates(const QDate& today) {
  const BarDates dates = defaultBarDates(m_kind, today);
  for (const auto& [which, date] : {std::pair(BarItem::startDate, dates.start), std::pair(BarItem::endDate, dates.end)})
    if (auto* field = static_cast<BarDateField*>(control(which))) {
      if (dates.endsByToday) field->setLastDay(today);
      field->setDate(date);
    }
  saveDate.nStartDate = dateNumber(dates.start);
  saveDate.nEndDate = dateNumber(dates.end);
  m_today = today;
}

// The dates that the user chose stay for the day.
void ETradeFuncBarView::ResetMaxDate(const QDate& today) {
  if (today != m_today) showDates(today);
}

// --- choices and clicks ---

void ETradeFuncBarView::showChoices() {
  const auto show = [this](BarItem::Control which, const QStringList& titles, qsizetype current) {
    if (auto* choice = static_cast<TicketChoice*>(control(which))) choice->setChoices(titles, titles.value(current));
  };
  QStringList currencies, banks;
  qsizetype currency = 0;
  for (const BarCurrency& one : barCurrencies(m_kind)) {
    if (one.code == saveDate.nzjlsBZ) currency = currencies.size();
    currencies << one.name;
  }
  for (const Yhxxmx& link : std::as_const(m_yhxxarr)) banks << link.yhdm + "  " + link.yhmc;
  const auto accounts = [this](int category) {
    QStringList titles;
    for (const GDInfo& account : shareholders(category)) titles << account.GetGdDescribe();
    return titles;
  };
  show(BarItem::currency, currencies, currency);
  show(BarItem::bank, banks, m_bank);
  show(BarItem::autoExtension, autoExtensionKinds(), saveDate.nzdzqbz);
  show(BarItem::shanghaiAccount, accounts(AccountCategory::shanghaiA), saveDate.m_nxgsg_shgdindex);
  show(BarItem::shenzhenAccount, accounts(AccountCategory::shenzhenA), saveDate.m_nxgsg_sagdindex);
}

void ETradeFuncBarView::OnChoice(int index, BarItem::Control which) {
  VyrJyCoreV2::UpdateOperTime();
  if (which == BarItem::currency) saveDate.nzjlsBZ = barCurrencies(m_kind).at(index).code;
  if (which == BarItem::bank) m_bank = index;
  if (which == BarItem::shanghaiAccount) saveDate.m_nxgsg_shgdindex = index;
  if (which == BarItem::shenzhenAccount) saveDate.m_nxgsg_sagdindex = index;
  if (which == BarItem::autoExtension) control(BarItem::days)->setEnabled((saveDate.nzdzqbz = index) != 0);
  showChoices();
  if (which == BarItem::bank || (which == BarItem::currency && m_kind.broker == edition::VUJI))
    LabelClick(BarButton::refresh);
}

void ETradeFuncBarView::LabelClick(BarButton tag) {
  VyrJyCoreV2::UpdateOperTime();
  if (tag == BarButton::setAutoExtension && saveDate.nzdzqbz > 0) {
    if (GetZqts() < 1 || GetZqts() > kLongestExtension)
      return showAlert(tradeFault("自动展期天数应为1至182的整数", window()));
    saveDate.nzdzqts = GetZqts();
  }
  const auto markets = {BarButton::first, BarButton::next, BarButton::previous};
  if (m_kind.showType == ShowType::marketChoice && std::ranges::count(markets, tag) > 0)
    for (const BarButton market : markets) static_cast<BarPushButton*>(button(market))->setChosen(market == tag);
  if (tag == BarButton::refresh) {
    for (const auto which : {BarItem::startDate, BarItem::endDate})
      if (auto* field = static_cast<BarDateField*>(control(which))) field->finishDay();
    QueryYhxx();
  }
  tellGrid(tag);
}

void ETradeFuncBarView::tellGrid(BarButton tag) {
  send(m_delegate, &barViewDelegate::barWillClick, tag);
  send(m_delegate, &barViewDelegate::getButtonClick, tag);
}

QString ETradeFuncBarView::getGpDm() const {
  const auto* entry = static_cast<QLineEdit*>(control(BarItem::code));
  return entry ? entry->text() : QString();
}

void ETradeFuncBarView::ResetGpdm() {
  if (auto* entry = static_cast<TicketEntry*>(control(BarItem::code))) entry->showText({});
}

int ETradeFuncBarView::GetZqts() const {
  const auto* entry = static_cast<QLineEdit*>(control(BarItem::days));
  return entry ? intOf(entry->text()) : 0;
}

// --- the account ---

void ETradeFuncBarView::OnUserLogin() {
  followAccount();
  chooseShareholders();
  showChoices();
  UpdateZjgfInfo();
  if (isOnScreen()) QueryYhxx();
}

void ETradeFuncBarView::followAccount() {
  const ClientInfoPtr active = VyrJyCoreV2::sharedInstance().GetActiveClientInfo(m_kind.m_nhostype);
  const QString account = active ? active->GetCurZjzh(m_kind.m_nhostype) : QString();
  if (active == m_pclient && account == m_curzjzh) return;
  m_pclient = active;
  m_curzjzh = account;

  funds = {};
  saveDate = {.nStartDate = saveDate.nStartDate,
              .nEndDate = saveDate.nEndDate,
              .nzjlsBZ = saveDate.nzjlsBZ,
              .nzdzqbz = saveDate.nzdzqbz,
              .nzdzqts = saveDate.nzdzqts};
  m_strsgedinfo = m_kind.broker == edition::VOBE ? quotaLine() : QString();
  m_yhxxarr.clear();
  m_bank = -1;
  m_bankOfTransfer.clear();
  m_bqueryyhflag = m_isAskingBanks = false;
  ++m_bankRequest;
  chooseShareholders();
}

QList<GDInfo> ETradeFuncBarView::shareholders(int category) const {
  return m_pclient ? m_pclient->GetGdInfosZhlb(m_kind.m_nhostype, category) : QList<GDInfo>();
}

// The main account of each exchange, or else its first, unless the user has chosen one.
void ETradeFuncBarView::chooseShareholders() {
  if (!m_kind.IsHaveGdComboBox()) return;
  for (const auto& [category, chosen] : {std::pair(AccountCategory::shanghaiA, &saveDate.m_nxgsg_shgdindex),
                                         std::pair(AccountCategory::shenzhenA, &saveDate.m_nxgsg_sagdindex)}) {
    const QList<GDInfo> accounts = shareholders(category);
    if (*chosen >= 0 && *chosen < accounts.size()) continue;
    const auto main = std::ranges::find_if(accounts, &GDInfo::yxgflag);
    *chosen = accounts.isEmpty() ? -1 : main == accounts.end() ? 0 : int(main - accounts.begin());
  }
}

QString ETradeFuncBarView::getGddm(int category) const {
  if (category != AccountCategory::shanghaiA && category != AccountCategory::shenzhenA) return {};
  const bool isShanghai = category == AccountCategory::shanghaiA;
  return shareholders(category).value(isShanghai ? saveDate.m_nxgsg_shgdindex : saveDate.m_nxgsg_sagdindex).gddm;
}

void ETradeFuncBarView::chooseBank(const QString& code) {
  if (code.isEmpty()) return;
  m_bankOfTransfer = code;
  const auto link = std::ranges::find(m_yhxxarr, code, &Yhxxmx::yhdm);
  if (link == m_yhxxarr.end()) return;
  m_bank = int(link - m_yhxxarr.begin());
  showChoices();
}

QString ETradeFuncBarView::GetYhdm() const { return m_yhxxarr.value(m_bank).yhdm; }

QString ETradeFuncBarView::whyNoBank() const {
  if (m_isAskingBanks) return "正在查询银行信息,请稍候";
  return m_bqueryyhflag ? QString("没有对应的银行信息") : "查询银行信息失败";
}

void ETradeFuncBarView::QueryYhxx() {
  if (!control(BarItem::bank) || m_bqueryyhflag || m_isAskingBanks || !m_pclient || !m_pclient->m_bconlogflag) return;
  m_isAskingBanks = true;
  ::QueryYhxx(m_pclient, m_kind.m_nhostype, menuFeatureID, {this, &ETradeFuncBarView::OnBanks, m_bankRequest});
}

// Transfers are listed by bank, so each bank is offered once, however many accounts it keeps.
void ETradeFuncBarView::OnBanks(const TradeResult& result, int request) {
  if (request != m_bankRequest) return;
  m_isAskingBanks = false;
  if (result.table.IsTimeOut() && isOnScreen())
    showAlert(tradeFault("查询银行信息失败，错误信息:" + result.table.psErrorNum + ",请求超时", window()));
  m_bqueryyhflag = result.isDone();
  for (const Yhxxmx& link : getYHXXInfo(result.table))
    if (std::ranges::count(m_yhxxarr, link.yhdm, &Yhxxmx::yhdm) == 0) m_yhxxarr << link;
  if (!m_yhxxarr.isEmpty()) {
    m_bank = 0;
    chooseBank(m_bankOfTransfer);
    showChoices();
  }
  tellGrid(BarButton::refresh);  // without banks it says why
}
