/*
 * Builds the borrowing form, looks up the typed code and shows the name, account and margin that
 * belong to it. A complete code starts a chain in which each answer triggers the next step: the
 * base quote gives the market, the market selects the shareholder account, and two trade requests
 * for that account end in the margin. Every edit raises `m_round`, and answers that carry an older
 * round are dropped. Logging in or returning to the page checks the account first, since a changed
 * one empties the form.
 */
#include "ui/trading/account/borrow_panel.h"

#include "bridge/answer_record.h"
#include "bridge/session_bridge.h"
#include "marketdata/base_quote.h"
#include "settings/screen_texts.h"
#include "trading/ordering/lookup/account_choice.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/theme/colour_set.h"
#include "ui/trading/forms/ticket_controls.h"
#include "ui/trading/forms/ticket_menus.h"

namespace {

constexpr HostType kBorrowingSide = HostType::credit;
// The length limits the typing and also triggers the query. The form's twenty rows fill two
// columns of ten.
constexpr int kBorrowedCodeLength = 6, kBorrowRowsInColumn = 10;
constexpr double kBorrowMargin = 12, kBorrowCaption = 124, kBorrowControl = 180, kBorrowColumn = 350, kBorrowRow = 32;

// Only the first literal has the u prefix; joining adjacent literals makes the whole text UTF-16.
constexpr QStringView kBorrowNotice =
    u"本客户端暂不支持提交约定融券借入申请。\r\r"
    "投资者请注意:\r"
    "1、因融券交易受诸多风险控制措施及参数指标限制,约定融券借入的证券可能无法全部卖出,"
    "请投资者关注信用账户的各项参数指标,避免约定融券借入证券后无法卖出情况。\r"
    "2、该界面显示的约定融券费率适用于拥有约定融券资格的客户进行约定融券借入时的费率。\r"
    "3、约定融券借入申请一经下单,未经本公司同意,不得撤销。\r"
    "4、系统所展示的券单是历史确定性相对较高的券,最终能否成功借到,以成交分配后所形成的约定合约为准。\r"
    "5、竞价约定融券费率时投资者在我公司报价基础上自愿提高的费率报价,若约定融券借入竞价成功,则以该竞价费率为准。\r"
    "特此提示。";

// Returns the control with its own type, so that it can be created and disabled within an
// expression.
template <class Control>
Control* idleControl(Control* control) {
  control->setEnabled(false);
  return control;
}

}  // namespace

// The controls must exist before the login is handled, which writes the account titles into them.
CTolvXyYdrqjrView::CTolvXyYdrqjrView(Weak<VyrVCProtocol> vcdelegate) : m_vcdelegate(std::move(vcdelegate)) {
  InitCtrl();
  OnUserLogin();
}

void CTolvXyYdrqjrView::InitCtrl() {
  const auto entry = [] { return idleControl(new TicketEntry); };
  const auto choice = [](const QString& title) {
    auto* control = idleControl(new TicketChoice);
    control->setChoices({}, VyrUtil::F(title));
    return control;
  };
  // The order of the rows decides their places. Of the input controls only the account and the
  // code stay enabled; the four controls that later code needs are kept in members on the way.
  m_rows = {{"股东代码", m_gddm_Comboctl = new TicketChoice},
            {"证券代码", m_zqdm_textctl = new TicketEntry},
            {"约定日期", entry()},
            {"融券类型", choice({})},
            {"约定模式", choice({})},
            {"借入天数", entry(), "天"},
            {"到期日期", new TicketValue},
            {"约定融券费率报价", entry(), "%"},
            {"提前归还费率", new TicketValue, "%"},
            {"违约金率", new TicketValue, "%"},
            {"可用保证金", m_kybzj_textctl = new TicketValue},
            {"可用融券额度", new TicketValue},
            {"可借数量", new TicketValue, "股"},
            {"自动展期标志", choice("不自动展期")},
            {"自动展期天数", entry(), "天"},
            {"借入数量", entry(), "股"},
            {{}, idleControl(new TicketButton(VyrUtil::F("全部")))},
            {{}, idleControl(new TicketCheckBox(VyrUtil::F("是否参与竞价")))},
            {{}, idleControl(new TicketCheckBox(VyrUtil::F("合约允许多次确认")))},
            {{}, idleControl(new TicketButton(VyrUtil::F("确定")))}};
  for (int at = 0; const Row& row : m_rows) {
    addSubview(row.control);
    // Whole-number division gives the column and the remainder the row: row 13 stands at x = 12 +
    // 350 + 124 = 486 and y = 12 + 3 * 32 = 108.
    row.control->setFrame({kBorrowMargin + at / kBorrowRowsInColumn * kBorrowColumn + kBorrowCaption,
                           kBorrowMargin + at % kBorrowRowsInColumn * kBorrowRow, kBorrowControl, 26});
    ++at;
  }
  addSubview(m_tztip_label = new TicketNote);
  m_tztip_label->setText(VyrUtil::F(kBorrowNotice.toString()));

  m_zqdm_textctl->setFormatter({.maxLength = kBorrowedCodeLength});
  // QLineEdit sends `textEdited` for edits by the user but not for `setText`, so filling the field
  // from code doesn't query by this way.
  connect(m_zqdm_textctl, &QLineEdit::textEdited, this, &CTolvXyYdrqjrView::QueryGpInfo);
  // The accounts are fetched anew and may be fewer than the titles on show. An index past the end
  // keeps the current account, and the titles are rebuilt either way.
  m_gddm_Comboctl->onChoice = {this, [this](int index) {
                                 if (index < accounts().size()) m_gdmx = accounts()[index];
                                 ResetGdmxInfo();
                               }};
}

// The width is settled first, at least 2 * (12 + 350) = 724, because the height of the notice
// depends on it. The notice starts at 24 + 10 * 32 = 344, below the longer column, and the view
// grows until it fits.
void CTolvXyYdrqjrView::fit(const QSizeF& room) {
  const double width = std::max(room.width(), 2 * (kBorrowMargin + kBorrowColumn));
  const double noticeWidth = width - 2 * kBorrowMargin;
  m_tztip_label->setFrame({kBorrowMargin, 2 * kBorrowMargin + kBorrowRowsInColumn * kBorrowRow, noticeWidth,
                           m_tztip_label->heightFor(noticeWidth)});
  setFrame(
      {frame().topLeft(), QSizeF(width, std::max(room.height(), m_tztip_label->frame().bottom() + kBorrowMargin))});
}

void CTolvXyYdrqjrView::draw(Canvas& canvas) {
  const VyrColorSet& set = VyrColorSet::sharedInstance();
  const QColor colour = set.GetColor("TradeList", "NoteTxtColor");
  canvas.setFill(set.GetColor("SCGrid", "BackColor"));
  canvas.fillRect(bounds());
  // Captions and units are painted around the frames of the controls, so they follow when a
  // control is moved.
  for (const Row& row : m_rows) {
    const QRectF place = row.control->frame();
    canvas.text(VyrUtil::F(row.caption), {place.left() - kBorrowCaption, place.top(), kBorrowCaption, place.height()},
                ticketCaptionFont(), colour, Qt::AlignLeft | Qt::AlignVCenter);
    canvas.text(row.unit, {place.right() + 6, place.top(), 24, place.height()}, ticketCaptionFont(), colour,
                Qt::AlignLeft | Qt::AlignVCenter);
  }
}

void CTolvXyYdrqjrView::changescheme() {
  for (const Row& row : m_rows)
    if (auto* entry = dynamic_cast<TicketEntry*>(row.control)) entry->changeScheme();
  redraw();
}

// --- the account ---

void CTolvXyYdrqjrView::onviewWillAppear() {
  // A code that survives the login check is queried again, which refreshes the margin. If the
  // account changed, the field is empty by now and the query stops after clearing.
  OnUserLogin();
  m_zqdm_textctl->takeKeys();
  QueryGpInfo();
}

void CTolvXyYdrqjrView::OnUserLogin() {
  const ClientInfoPtr former =
      std::exchange(m_pclient, VyrJyCoreV2::sharedInstance().GetActiveClientInfo(kBorrowingSide));
  // Copied before `AutoResetGd`, which may replace the account. Having no account before or after
  // counts as a change, so a typed code is then cleared.
  const std::optional<GDInfo> formerAccount = m_gdmx;
  AutoResetGd();
  const bool isSame = former == m_pclient && m_gdmx && formerAccount && isSameShareholder(*m_gdmx, *formerAccount);
  if (!isSame && !m_zqdm_textctl->text().isEmpty()) cleanscreen();
}

QList<GDInfo> CTolvXyYdrqjrView::accounts() const {
  return m_pclient ? m_pclient->GetGdInfos(kBorrowingSide) : QList<GDInfo>();
}

void CTolvXyYdrqjrView::AutoResetGd() {
  const QList<GDInfo> offered = accounts();
  // An account that is still offered stays chosen; otherwise the first one is taken, or none if
  // the list is empty.
  if (!m_gdmx || std::ranges::none_of(offered, std::bind_front(isSameShareholder, *m_gdmx)))
    m_gdmx = offered.isEmpty() ? std::nullopt : std::optional(offered.first());
  ResetGdmxInfo();
}

void CTolvXyYdrqjrView::ResetGdmxInfo() {
  QStringList titles;
  for (const GDInfo& account : accounts()) titles << account.GetGdDescribe();
  m_gddm_Comboctl->setChoices(titles, m_gdmx ? m_gdmx->GetGdDescribe() : QString());
}

// --- the security ---

void CTolvXyYdrqjrView::cleanscreen2() {
  // Makes answers still under way outdated. The typed text stays, because this runs on every edit.
  ++m_round;
  m_strzqdm.clear();
  m_zqdm_textctl->setName({});
  m_kybzj_textctl->setText({});
}

void CTolvXyYdrqjrView::cleanscreen() {
  m_zqdm_textctl->showText({});
  cleanscreen2();
  // The message without a code tells the page that no security is current.
  send(m_vcdelegate, &VyrVCProtocol::OnPushVC, securityMessage({}));
}

void CTolvXyYdrqjrView::QueryGpInfo() {
  using marketdata::BaseQuoteRequest;
  // Comes before the length check, so that a half-typed code doesn't stand beside the name and
  // margin of the former one.
  cleanscreen2();
  if (m_zqdm_textctl->text().size() != kBorrowedCodeLength) return;
  m_strzqdm = m_zqdm_textctl->text();
  const auto record = marketdata::write(BaseQuoteRequest{{0x80060013, 0x04000013}, {{-1, m_strzqdm.toStdString()}}});
  if (!record) return;
  VyrJyCoreV2::sharedInstance().bridge().CallRedirectJob(
      BaseQuoteRequest::function, 0, 0, QByteArray::fromStdString(*record), SessionType::quotes,
      SessionCallParam(this, &CTolvXyYdrqjrView::OnHQBaseRecive, m_round));
}

void CTolvXyYdrqjrView::OnHQBaseRecive(const Answer& answer, int round) {
  const auto record = recordOf<marketdata::BaseQuoteAnswer>(answer);
  if (round != m_round || !record) return;
  if (record->rows.empty()) {
    // The quote server doesn't know the code, so the market is guessed from the code alone. The
    // name stays empty and is filled in from the last answer of the chain.
    const VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
    const int guess = GetDomainFromCode(core, m_strzqdm, MarketStructures::kAnyMarket);
    if (const auto structure = core.GetScStructInfo(m_strzqdm, guess)) OnUpdateSetCode(structure->setcode, {});
  } else if (const marketdata::QuoteRow& row = record->rows.front(); row.security.code == m_strzqdm.toStdString()) {
    OnUpdateSetCode(row.security.market, QString::fromStdString(row.name));
  }
}

void CTolvXyYdrqjrView::OnUpdateSetCode(int market, const QString& name) {
  constexpr int marketInformation = 178;
  m_zqdm_textctl->setName(name);
  send(m_vcdelegate, &VyrVCProtocol::OnPushVC, securityMessage({.code = m_strzqdm, .setcode = market, .name = name}));
  // A negative category leaves the account alone. Otherwise an account of another category is
  // replaced by the client's account for this one, before the request below reads it.
  const int category = GetScNoZS_FromCode(VyrJyCoreV2::sharedInstance(), TicketKind(), m_strzqdm, market);
  if (m_pclient && category >= 0 && (!m_gdmx || m_gdmx->zhlb != category))
    m_gdmx = m_pclient->GetGddm2(category, kBorrowingSide);
  ResetGdmxInfo();
  ask(marketInformation, {{362, "MAC.Stock.Buy"}}, &CTolvXyYdrqjrView::OnRecvScInfo);
}

void CTolvXyYdrqjrView::ask(int function, const RequestFields& fields,
                            void (CTolvXyYdrqjrView::*handler)(const TradeResult&)) {
  if (!m_pclient) return;
  // Without a chosen account the request goes out with the values of an empty `GDInfo`.
  const GDInfo account = m_gdmx.value_or(GDInfo());
  auto request =
      VyrJyCoreV2::sharedInstance().Create5XCommon5(m_pclient->sessionid, kBorrowingSide, account.gddm, account.zhlb);
  if (!request) return;
  request->set(TradeField::code, m_strzqdm).set(fields);
  // The round is captured when the request is sent and compared when the answer comes. Timeouts
  // don't reach the handler, so the chain ends there and the margin stays blank.
  request->send(function, {this, [this, handler, round = m_round](const TradeResult& result) {
                             if (round == m_round && !result.table.IsTimeOut()) (this->*handler)(result);
                           }});
}

void CTolvXyYdrqjrView::OnRecvScInfo(const TradeResult& result) {
  constexpr int securityInformation = 1124;
  const QString code = result.field(TradeField::code);
  // An answer that names no code is accepted. Nothing is taken from this answer; it only lets the
  // next request go out.
  if (!code.isEmpty() && code != m_strzqdm) return;
  ask(securityInformation, {{166, "-1"}, {1223, "1"}, {213, "X"}, {113, "0"}, {130, "0"}},
      &CTolvXyYdrqjrView::OnRecvZqxx);
}

void CTolvXyYdrqjrView::OnRecvZqxx(const TradeResult& result) {
  constexpr int availableMargin = 301;
  if (result.table.nrownum() == 0) return;
  // The name from the quote has precedence; this one serves codes the quote server didn't know.
  if (m_zqdm_textctl->name().isEmpty()) m_zqdm_textctl->setName(result.field(TradeField::securityName));
  const QString margin = result.field(availableMargin);
  // "0.00" means that the answer came without an amount, while a blank field means that none has
  // come.
  m_kybzj_textctl->setText(margin.isEmpty() ? QString("0.00") : margin);
}
