#include "ui/trading/query/query_list.h"

#include "settings/broker_codes.h"
#include "settings/screen_texts.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/account/borrow_panel.h"
#include "ui/trading/account/credit_figures.h"
#include "ui/trading/forms/ticket_controls.h"
#include "ui/trading/query/query_help.h"
#include "ui/trading/query/query_rows.h"
#include "ui/web/notice_form.h"
#include "ui/widgets/overlay_scroll.h"

namespace {

CreditPanel* newCreditPanel(int kind) {
  switch (kind) {
    case QueryKind::creditAccount: return new CWenkXyZhxxCxView;
    case QueryKind::financingDebt: return new CKestRzfzView;
    case QueryKind::lendingDebt: return new CKestRqfzView;
    case QueryKind::debtManagement: return new CKestFzglView;
    case QueryKind::interest: return new InterestSummary;
    default: return nullptr;
  }
}

}  // namespace

ETradeUserInfoView::ETradeUserInfoView(const QuerySetup& setup) : TradeGrid(setup.m_nhostype), m_setup(setup) {
  NotificationCenter::shared().observe(this, notice::kExtensionNoticeRead, &ETradeUserInfoView::OnRecvNoticeXz);
  NotificationCenter::shared().observe(this, notice::kExtensionConfirmed, &ETradeUserInfoView::OnRecvNoticeQr);
}

// --- parts ---

void ETradeUserInfoView::buildParts() {
  m_panel = newCreditPanel(kind());
  if (kind() == QueryKind::borrowing) m_tolvxyydrqjrVc = new CTolvXyYdrqjrView(vcdelegate);
  const int contract = QueryFields::of(m_setup, ParseRecv(brokerCode())).contract;
  build({.showType = m_setup.IsViewHasBarView() ? std::optional(queryIndex()) : std::nullopt,
         .m_bgn_xgcbj = m_setup.m_bxgcbjflag,
         .hasBottomBar = m_setup.IsHasBotViewBar(),
         .hasTable = !m_panel && !m_tolvxyydrqjrVc,
         .hasHeader = kind() != QueryKind::textStatement,
         .hasCheckBoxes = m_setup.IsHasCheckBox(),
         .keyFields = {TradeField::code, TradeField::shareholder, TradeField::orderNumber, contract}});

  if (m_panel) scrollView()->setDocumentView(m_panel);
  if (m_tolvxyydrqjrVc) scrollView()->setDocumentView(m_tolvxyydrqjrVc);
  if (isFor(edition::VETU) && queryIndex() == QueryKind::oneSecurity)
    setNoDataTip("请点击上方\"查询\"/\"查全部\"按钮，查询列表", true);
  if (isFor(edition::VOBE) && kind() == QueryKind::textStatement) setCellFont(systemFont(16));
  if (const QString help = helpBelowList(queryIndex(), brokerCode()); !help.isEmpty()) {
    addSubview(m_fzchtip = new TicketNote);
    m_fzchtip->isWarning = false;
    m_fzchtip->setText(VyrUtil::F(help));
  }
  resetToolbar();
}

void ETradeUserInfoView::placeContent(const QRectF& area) {
  constexpr double margin = 10, leastListHeight = 100;
  QRectF list = area;
  if (m_fzchtip) {
    const double width = area.width() - 2 * margin;
    const double room = std::max(0.0, area.height() - leastListHeight - 2 * margin);
    const double height = std::min(m_fzchtip->heightFor(width), room);
    list.setBottom(area.bottom() - height - 2 * margin);
    m_fzchtip->setFrame({area.left() + margin, list.bottom() + margin, width, height});
  }
  TradeGrid::placeContent(list);
  if (m_panel) m_panel->fit(list.size());
  if (m_tolvxyydrqjrVc) m_tolvxyydrqjrVc->fit(list.size());
}

// --- life ---

void ETradeUserInfoView::viewDidAppear() {
  if (!isBuilt()) buildParts();
  TradeGrid::viewDidAppear();
  if (m_tolvxyydrqjrVc) m_tolvxyydrqjrVc->onviewWillAppear();
}

void ETradeUserInfoView::viewDidDisappear() {
  TradeGrid::viewDidDisappear();
  m_b140flag = m_isRiskNoticeShown = false;
  // The rows were cleared. Drop the pending round, or it would block the query at the next appearance.
  if (!m_bquerydflag && !isSubmitting()) dropRound();
}

void ETradeUserInfoView::OnUserLogin() {
  TradeGrid::OnUserLogin();
  if (m_tolvxyydrqjrVc) m_tolvxyydrqjrVc->OnUserLogin();
}

void ETradeUserInfoView::changeScheme() {
  TradeGrid::changeScheme();
  if (m_panel) m_panel->changescheme();
  if (m_tolvxyydrqjrVc) m_tolvxyydrqjrVc->changescheme();
  if (m_fzchtip) m_fzchtip->redraw();
}

void ETradeUserInfoView::accountChanged() {
  ++m_account;
  m_b140flag = m_isRiskNoticeShown = false;
  m_extensionInNotices = {};
  m_strdbpdfkhh.clear();
  m_inTicket = {};
  m_fielddict.clear();
  strawzjgf.reset();
  if (m_panel) m_panel->clear();
  if (m_tolvxyydrqjrVc) m_tolvxyydrqjrVc->OnUserLogin();
}

void ETradeUserInfoView::cleardsdata() {
  TradeGrid::cleardsdata();
  m_pParsers = ParseRecv(brokerCode());
}

void ETradeUserInfoView::showOutdated(const QString& reason) {
  m_panel ? m_panel->setFailure(reason + ",数据未更新") : TradeGrid::showOutdated(reason);
}

// --- refreshing ---

void ETradeUserInfoView::refreshpage() {
  if (kind() == QueryKind::borrowing || m_isRiskNoticeShown || !IsCanQueryOther()) return;
  if (const QString fault = faultOfDates(); !fault.isEmpty()) return showOutdated(fault);
  const int index = queryIndex();
  if (index == QueryKind::shareholders || index == QueryKind::shareholdersOfAnySide) return showGddm();
  beginRound(index, false);
}

void ETradeUserInfoView::refreshpage2(int index) {
  if (IsCanQueryOther()) beginRound(index, true);
}

QString ETradeUserInfoView::faultOfDates() const {
  if (!IsLscxFlag() || !barView()) return {};
  const DateSave& dates = barView()->saveDate;
  return faultOfDateRange(kind(), brokerCode(), dates.nStartDate, dates.nEndDate);
}

void ETradeUserInfoView::refreshpageWithDate() {
  const QString fault = faultOfDates();
  fault.isEmpty() ? refreshpage2(queryIndex()) : tell(fault);
}

// The pending request was for other rows than are wanted now.
void ETradeUserInfoView::dropRound() {
  ++m_round;
  cleardsdata();
  stopanimate();
}

void ETradeUserInfoView::SetHzfx(int direction) {
  if (std::exchange(m_nHZFX, direction) != direction) dropRound();
}

void ETradeUserInfoView::SetDbp_dfkhh(const QString& account) {
  OnUserLogin();  // first, since a change of account noticed later would clear the number again
  m_strdbpdfkhh = account;
  dropRound();
  if (isBuilt()) refreshpage();
}

void ETradeUserInfoView::beginRound(int index, bool isOfUser) {
  ++m_round;
  m_buserrefflag = isOfUser;
  m_bzhxxcxflag = false;
  m_heldAnswer.reset();
  const QueryInput input = queryInput();
  if (std::exchange(m_input, input) != input) cleardsdata();
  startanimate();
  const bool checksRiskFirst = isFor(edition::VETU) && kind() == QueryKind::extensions && !m_b140flag;
  sendTradeQueryData(checksRiskFirst ? QueryKind::extensionRisk : index);
}

// --- the bar's buttons ---

void ETradeUserInfoView::getButtonClick(BarButton button) {
  if (button == BarButton::refresh) return IsLscxFlag() ? refreshpageWithDate() : refreshpage2(queryIndex());
  if (button != BarButton::first && button != BarButton::next && button != BarButton::previous)
    return TradeGrid::getButtonClick(button);

  const bool isAction = button == BarButton::next;
  switch (queryIndex()) {
    case QueryKind::fillsToSum:
      if (button != BarButton::first && m_pParsers.nrownum() > 0)
        showRowsOf(isAction ? hzByHth(m_pParsers) : hzByGpdm(m_pParsers));
      return;
    case QueryKind::oneSecurity:
      if (!isAction || !isFor(edition::VETU)) return;
      barView()->ResetGpdm();
      return refreshpage2(QueryKind::allSecurities);
    case QueryKind::fundsAndPositions:
      if (!isAction || !m_setup.m_bxgcbjflag) return;
      return selectedRow() ? OnXgCbj2(selectedRow()) : tell("请选择要修改成本价的行,或者单击要修改成本价的单元格!");
    case QueryKind::priorities: return changePriorities(button);
    case QueryKind::byMarket: return chooseMarket(button);
    case QueryKind::contractChoice:
      if (!isAction) return;
      return selectedRow() ? askAboutContract(selectedRow()) : tell("请选择要指定的合约!");
    case QueryKind::extensions:
    case QueryKind::extensionsWithDays:
    case QueryKind::subscriptions:
      if (!isAction) return button == BarButton::first ? OnCancelAll() : OnSelAll();
      return kind() == QueryKind::subscriptions ? OnYjxgsg() : OnHyZqEx(checkedRows());
  }
}

void ETradeUserInfoView::chooseMarket(BarButton button) {
  using namespace AccountCategory;
  if (!session() || !session()->GetGddm2(shanghaiA, side())) return;
  m_nxsgcx_zhlb = button == BarButton::first ? neeqYuan : button == BarButton::next ? shanghaiA : shenzhenA;
  dropRound();
  refreshpage2(queryIndex());
}

// --- sending ---

QueryInput ETradeUserInfoView::queryInput() const {
  QueryInput input{.broker = brokerCode(),
                   .menuFeatureID = menuFeatureID,
                   .m_nxsgcx_zhlb = m_nxsgcx_zhlb,
                   .m_nHZFX = m_nHZFX,
                   .m_strdbpdfkhh = m_strdbpdfkhh,
                   .m_bzhxxcxflag = m_bzhxxcxflag};
  const ETradeFuncBarView* bar = barView();
  if (!bar) return input;
  input.nStartDate = bar->saveDate.nStartDate;
  input.nEndDate = bar->saveDate.nEndDate;
  input.currency = bar->saveDate.nzjlsBZ;
  if (bar->kind().IsHasGpCodeText()) input.code = bar->getGpDm();
  if (bar->kind().IsSelYhflag()) input.bank = bar->GetYhdm();
  input.whyNoBank = bar->whyNoBank();
  return input;
}

std::optional<TradeRequest> ETradeUserInfoView::commonRequest(int index) const {
  using namespace AccountCategory;
  if (!session()) return std::nullopt;
  VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  const int id = session()->sessionid;
  if (index == QueryKind::byMarket) {
    if (const auto account = session()->GetGddm2(m_nxsgcx_zhlb, side()))
      return core.Create5XCommon5(id, side(), account->gddm, account->zhlb);
    auto request = core.Create5XCommon(id, side());
    if (request) request->set(TradeField::shareholder, "").set(TradeField::category, m_nxsgcx_zhlb);
    return request;
  }
  if (IsGGTFlag())
    return core.Create5XCommon6(id, side(),
                                m_setup.board == QueryBoard::shanghaiConnect ? shanghaiConnect : shenzhenConnect);
  if (IsBjsOrXsbFlag()) return core.Create5XCommon7(id, side(), neeqYuan, m_setup.isBeijing());
  return core.Create5XCommon(id, side());
}

void ETradeUserInfoView::sendTradeQueryData(int index, int startIndex) {
  QueryInput input = queryInput();
  input.startIndex = startIndex;
  const TradeQuery query = tradeQuery(index, m_setup, input);
  std::optional<TradeRequest> request = commonRequest(index);
  if (!request || query.function == 0) {
    if (!query.hint.isEmpty()) showTip(query.hint);
    return stopanimate();
  }
  sendQuery(request->set(query.fields), query.function, {this, &ETradeUserInfoView::OnReceiveData, index, m_round},
            {.variant = parseVariantOf(m_setup, brokerCode(), index), .m_fielddict = m_fielddict});
}
