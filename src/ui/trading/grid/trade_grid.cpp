#include "ui/trading/grid/trade_grid.h"

#include <QScrollBar>
#include <numeric>
#include <ranges>
#include <set>

#include "platform/base/activity.h"
#include "platform/base/timers.h"
#include "platform/base/values.h"
#include "securities/account_kinds.h"
#include "securities/market_numbers.h"
#include "settings/user_settings.h"
#include "trading/login_notices.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/theme/colour_set.h"
#include "ui/trading/grid/cell_order.h"
#include "ui/trading/grid/grid_export.h"
#include "ui/trading/grid/trade_table.h"
#include "ui/trading/outcomes.h"
#include "ui/trading/ticket_notices.h"
#include "ui/trading/trade_alerts.h"
#include "ui/widgets/overlay_scroll.h"

namespace {

// Measuring every cell would cost more than all else: only those that are longer than any before are measured.
double widestCell(const TradeRows& rows, int field, const QFontMetricsF& metrics) {
  constexpr double kWidest = 3000;
  qsizetype longest = 0;
  double widest = 0;
  for (const TradeRowPtr& row : rows) {
    const QString text = row->shown(field);
    const qsizetype length = text.size() + std::ranges::count_if(text, [](QChar one) { return one.unicode() > 0xff; });
    if (length <= longest) continue;
    longest = length;
    widest = std::max(widest, metrics.horizontalAdvance(text));
  }
  return std::min(widest, kWidest);
}

}  // namespace

// --- life ---

TradeGrid::TradeGrid(HostType side) : m_nhostype(side) {
  m_pclient = VyrJyCoreV2::sharedInstance().GetActiveClientInfo(side);
  m_curzjzh = m_pclient ? m_pclient->GetCurZjzh(side) : QString();
  m_lastreftime.start();
  NotificationCenter::shared().observe(this, notice::kTradeLoggedIn, &TradeGrid::followAccount);
  NotificationCenter::shared().observe(this, notice::kTradeLoggedOut, &TradeGrid::OnQuitJy);
  NotificationCenter::shared().observe(this, notice::kTradeReconnected, &TradeGrid::OnReconnected);
  NotificationCenter::shared().observe(this, notice::kOrderSent, &TradeGrid::OnAccountMoved);
  NotificationCenter::shared().observe(this, notice::kTransferSent, &TradeGrid::OnAccountMoved);
}

QString TradeGrid::brokerCode() const { return VyrJyCoreV2::sharedInstance().settings().m_qsjc; }

void TradeGrid::build(const GridSetup& setup) {
  m_setup = setup;
  addSubview(m_scrollView = new SorvelScrollView("SCGrid"));
  if (setup.hasTable) buildTable();
  const auto addBar = [&](bool isBottom) {
    auto* bar = new ETradeFuncBarView(
        {*setup.showType, brokerCode(), m_nhostype, IsLscxFlag(), IsGGTFlag(), setup.m_bgn_xgcbj, isBottom}, this);
    bar->menuFeatureID = menuFeatureID;
    addSubview(bar);
    return bar;
  };
  if (setup.showType) m_bar = addBar(false);
  if (setup.showType && setup.hasBottomBar) m_bottomBar = addBar(true);
  TradeGrid::changeScheme();
}

void TradeGrid::buildTable() {
  m_table = new myTableView2;
  m_table->setModel(m_model = new TradeTableModel(m_columns, m_shownRows, m_table));
  m_table->headerView()->setVisible(m_setup.hasHeader);
  m_table->m_row.m_bcheckboxflag = IsHasCheckBox();
  if (IsHasCheckBox()) m_table->headerView()->m_firstInset = kTradeCheckBoxWidth;
  m_table->m_row.m_delegate = this;
  m_table->onClick = {this, &TradeGrid::OnClick};
  m_table->onReturn = {this, &TradeGrid::OnReturn};
  m_table->onCommit = {this, &TradeGrid::commitEdit};
  m_table->onNext = {this, &TradeGrid::editNextCell};
  m_table->onDrop = {this, &TradeGrid::ClearInputView};
  m_table->headerView()->onTitle = {this, &TradeGrid::sortBy};
  m_scrollView->setDocumentView(m_table);
}

// Destroy the table while the rows that it shows still exist.
TradeGrid::~TradeGrid() {
  endLife();
  delete m_scrollView;
}

GridTable* TradeGrid::table() const { return m_table; }

void TradeGrid::viewDidAppear() {
  m_bappearflag = true;
  OnUserLogin();
}

void TradeGrid::viewDidDisappear() {
  m_bappearflag = false;
  ClearInputView();
  // Keep the rows while submitting: no query is sent then, so a user who comes back would find an empty list.
  if (!m_bquerydflag && !isSubmitting()) TradeGrid::cleardsdata();
}

void TradeGrid::changeScheme() {
  setBackground(VyrColorSet::sharedInstance().GetColor("SCGrid", "BackColor"));
  if (!isBuilt()) return;
  m_scrollView->changescheme();
  if (m_table) m_table->changeScheme();
  for (ETradeFuncBarView* bar : {m_bar, m_bottomBar})
    if (bar) bar->changeScheme();
  layOut();
}

void TradeGrid::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  layOut();
}

void TradeGrid::layOut() {
  if (!isBuilt()) return;
  const QSizeF size = bounds().size();
  const double top = m_bar ? m_bar->wantedHeight(size.width()) : 0;
  const double bottom = m_bottomBar ? m_bottomBar->wantedHeight(size.width()) : 0;
  if (m_bar) m_bar->setFrame({0, 0, size.width(), top});
  if (m_bottomBar) m_bottomBar->setFrame({0, size.height() - bottom, size.width(), bottom});
  placeContent({0, top, size.width(), std::max(0.0, size.height() - top - bottom)});
  spreadColumns();
}

void TradeGrid::placeContent(const QRectF& area) { m_scrollView->setFrame(area); }

void TradeGrid::resetToolbar() {
  if (m_bar) m_bar->setNtotalline(m_columns.empty() ? std::nullopt : std::optional(int(m_rawRows.size())));
  layOut();
}

// --- the account ---

void TradeGrid::OnUserLogin() {
  followAccount();
  for (ETradeFuncBarView* bar : {m_bar, m_bottomBar})
    if (bar) bar->OnUserLogin();
}

bool TradeGrid::followAccount() {
  const ClientInfoPtr active = VyrJyCoreV2::sharedInstance().GetActiveClientInfo(m_nhostype);
  const QString account = active ? active->GetCurZjzh(m_nhostype) : QString();
  if (active == m_pclient && account == m_curzjzh) return false;
  m_pclient = active;
  m_curzjzh = account;
  ++m_accountEpoch;
  m_wantsRefresh = false;
  stopanimate();
  showSubmitting();
  cleardsdata();
  for (ETradeFuncBarView* bar : {m_bar, m_bottomBar})
    if (bar) bar->OnUserLogin();
  accountChanged();
  return true;
}

// A single account is still listed while its logout is announced, so check again from the event loop.
void TradeGrid::OnQuitJy() {
  followAccount();
  after(0, this, [this] {
    if (followAccount() && m_bappearflag) refreshpage();
  });
}

// The user may have been told to look here before he orders again.
void TradeGrid::OnAccountMoved(const Notice& notice) {
  if (m_bar && notice.userInfo.value("ZJZH") == m_curzjzh) m_bar->chooseBank(notice.userInfo.value("YHDM").toString());
  m_lastreftime.invalidate();  // else a long list that isn't shown now would stay old when it is
  if (m_bappearflag && !isBeingEdited()) refreshWhenFree();
}

// The user may be waiting to see whether an order went through before the line broke. A query that breaks it anew
// isn't repeated: no order would get through in between.
void TradeGrid::OnReconnected() {
  if (std::exchange(m_retry, Retry::none) == Retry::failed || !m_bappearflag) return;
  OnUserLogin();
  if (isBeingEdited()) return;
  refreshWhenFree();
  m_retry = Retry::underWay;
}

// --- queries ---

bool TradeGrid::IsCanQueryOther() {
  followAccount();
  if (m_pclient && !m_pclient->m_bconlogflag) showOutdated("交易连接已断开");
  return isBuilt() && alpha() > 0 && m_pclient && m_pclient->m_bconlogflag && !isBusy();
}

bool TradeGrid::saysNothingToList(const TradeResult& result) {
  return result.reason.contains("取回空包") || result.reason.contains("无此功能");
}

void TradeGrid::alertOfFailure(const TradeResult& result) {
  const bool isOfBroker = result.outcome == TradeOutcome::refused || result.table.IsTimeOut();
  if (!isOfBroker || result.isKickOut || !m_bappearflag || std::exchange(showAlertFlag, true)) return;
  const QString number = result.table.psErrorNum.isEmpty() ? QString("-1") : result.table.psErrorNum;
  showAlert(tradeFault(QString("错误信息:%1,%2").arg(number, result.reason), window()), this,
            [this] { showAlertFlag = false; });
}

void TradeGrid::startanimate() {
  startanimate2();
  if (m_bar) m_bar->UpdateQueryInfo(true);
  NotificationCenter::shared().post(notice::kListRefreshed);
}

void TradeGrid::startanimate2() {
  m_bbusy = true;
  m_lastreftime.restart();
}

void TradeGrid::stopanimate() {
  m_bbusy = false;
  if (m_retry == Retry::underWay && !m_wantsRefresh) m_retry = Retry::none;
  if (m_bar) m_bar->UpdateQueryInfo(false);
  if (std::exchange(m_wantsRefresh, false)) after(0, this, &TradeGrid::refreshWhenFree);
}

void TradeGrid::refreshpage3() {
  constexpr qsizetype kShortList = 100, kRowsPerSecond = 10;
  if (m_bar) m_bar->ResetMaxDate();  // the page may have stayed open over night
  if (!IsCanQueryOther() || isBeingEdited()) return;
  const qsizetype rows = std::ssize(m_shownRows);
  const bool isRecent = m_lastreftime.isValid() && m_lastreftime.elapsed() / 1000 < rows / kRowsPerSecond;
  if (rows <= kShortList || !isRecent) refreshpage();
}

void TradeGrid::refreshWhenFree() {
  if (isBusy())
    m_wantsRefresh = true;
  else if (m_bappearflag || m_bquerydflag)
    refreshpage();
}

// A refusal empties the list, and would take along what the user is entering.
bool TradeGrid::isBeingEdited() const {
  return m_edit.row || std::ranges::any_of(m_rawRows, [](const TradeRowPtr& row) { return !row->edits.isEmpty(); });
}

// Whoever asks anew gets the broker's texts. A row that was marked with another quantity is no longer marked.
void TradeGrid::dropEdits() {
  for (const TradeRowPtr& row : m_rawRows)
    if (!row->edits.isEmpty()) {
      row->edits.clear();
      row->isChecked = false;
    }
  rowsChanged();
}

void TradeGrid::sendQuery(const TradeRequest& request, int function, const TradeReply& receiver,
                          const ParseOptions& options) {
  request.send(function, {this, &TradeGrid::takeAnswer, m_accountEpoch, receiver}, options);
}

void TradeGrid::takeAnswer(const TradeResult& result, int epoch, const TradeReply& receiver) {
  followAccount();
  if (epoch != m_accountEpoch) return;
  if (m_retry == Retry::underWay && result.outcome == TradeOutcome::unknown) m_retry = Retry::failed;
  receiver(result);
}

void TradeGrid::submit(std::vector<Submission> submissions, std::function<QString(const RunResult&)> summary) {
  if (submissions.empty()) return;
  const QString account = submissions.front().request.session()->GetCurZjzh(m_nhostype);  // the grid may have moved on
  if (m_submitting.contains(account)) return;
  m_submitting.insert(account);
  const auto tell = [=, grid = Weak<TradeGrid>(this), press = lastPress()](const RunResult& result) {
    QString text = summary(result);
    if (result.confirmed == 1 && !text.contains(result.last)) text.prepend(result.last + ":\n");
    if (result.mayHaveActed()) NotificationCenter::shared().post(notice::kOrderSent);  // another list may be shown
    send(grid, &TradeGrid::endSubmitting, account, result.mayHaveActed());
    tellOutcome({.text = text, .isDone = result.m_nsuc == result.confirmed, .press = press, .fundsAccount = account});
  };
  showSubmitting();
  SubmissionRun::start(std::move(submissions), {this, &TradeGrid::rowsChanged}, tell);
}

void TradeGrid::showSubmitting() {
  if (m_bar) m_bar->setSubmitting(isSubmitting());
}

void TradeGrid::endSubmitting(const QString& fundsAccount, bool mayHaveActed) {
  m_submitting.remove(fundsAccount);
  showSubmitting();
  if (fundsAccount != m_curzjzh) return;
  for (const TradeRowPtr& row : m_rawRows)
    if (std::exchange(row->hasFailed, false) && m_setup.refusalsOutdateRows) row->isChecked = false;
  rowsChanged();
  if (!m_bappearflag && !m_bquerydflag) {
    TradeGrid::cleardsdata();
    // The ticket that is shown instead may have asked for its funds before the last cancel.
    if (mayHaveActed) NotificationCenter::shared().post(notice::kListRefreshed);
  }
  const bool isOutdated = mayHaveActed || m_setup.refusalsOutdateRows;
  // Without columns the account was left during the run, and its rows are still to be asked for.
  if (std::exchange(m_wantsRefresh, false) || isOutdated || m_columns.empty()) refreshWhenFree();
}

// The pending query may be for another bank, code or day than the bar shows by now.
void TradeGrid::barWillClick(BarButton button) {
  commitEdit();
  if (button != BarButton::refresh) return;
  dropEdits();
  if (m_bbusy) m_wantsRefresh = true;
}

void TradeGrid::getButtonClick(BarButton button) {
  if (button == BarButton::refresh) refreshpage();
  if (button == BarButton::exportList) OnExportList();
}

// --- rows ---

QString TradeGrid::textsOf(const TradeRow& row, const QList<int>& fields) {
  QString texts;
  for (const int field : fields) texts += row.text(field) + u'\n';
  return texts.size() > fields.size() ? texts : QString();
}

// A row that is listed again stays the same object.
TradeRows TradeGrid::renewed(TradeRows rows) const {
  QHash<QString, TradeRows> former;
  for (const TradeRowPtr& row : m_rawRows | std::views::reverse) former[keyOf(*row)].push_back(row);
  former.remove({});
  for (TradeRowPtr& row : rows) {
    const auto same = former.find(keyOf(*row));
    if (same == former.end() || same->empty()) continue;  // the fills of one order agree in all key fields
    const TradeRowPtr kept = same->back();
    same->pop_back();
    kept->renew(*row);
    kept->isChecked = kept->isChecked && canCheck(*kept);
    row = kept;
  }
  return rows;
}

void TradeGrid::showRows(const TradeColumns& columns, const TradeRows& answered) {
  const TradeRows rows = renewed(answered);
  const TradeRowPtr latest = latestNewRow(rows);
  const TradeRowPtr selected = selectedRow();
  m_rawRows = rows;
  reload(columns, selected);
  moveEditor();
  if (latest) bringIntoSight(latest);
  m_tip = m_noDataTip;
  if (m_bar) m_bar->setWarning({});
  updateTip();
  resetToolbar();
}

void TradeGrid::showTip(const QString& text) {
  cleardsdata();
  m_tip = {text};
  updateTip();
}

void TradeGrid::showOutdated(const QString& reason) {
  if (m_rawRows.empty()) return showTip(reason);
  const bool endsSentence = reason.endsWith(u'。') || reason.endsWith(u'!');
  if (m_bar) m_bar->setWarning(reason.chopped(endsSentence ? 1 : 0) + ",数据未更新");
}

void TradeGrid::setNoDataTip(const QString& text, bool isWarning) { m_noDataTip = {text, isWarning}; }

void TradeGrid::cleardsdata() {
  ClearInputView();
  m_rawRows.clear();
  reload({}, nullptr);
  m_tip.reset();
  if (m_bar) m_bar->setWarning({});
  updateTip();
  resetToolbar();
}

void TradeGrid::updateTip() {
  const Tip tip = m_rawRows.empty() ? m_tip.value_or(Tip{}) : Tip{};
  if (m_table) m_table->setTip(tip.text, tip.isWarning);
}

QString TradeGrid::tip() const { return m_table ? m_table->tip() : QString(); }

void TradeGrid::rowsChanged() {
  if (m_table) m_table->viewport()->update();
}

void TradeGrid::setCellFont(const QFont& font) {
  if (m_model) m_model->cellFont = font;
}

// The table stays where it is scrolled to.
void TradeGrid::reload(TradeColumns columns, const TradeRowPtr& selected) {
  constexpr int kWidthWithoutTable = 140;  // for the export
  if (!columns.empty()) columns.front().alignment = Qt::AlignLeft;
  if (columns != m_columns) m_widths.assign(columns.size(), m_table ? 0 : kWidthWithoutTable);
  const auto take = [&] {
    m_columns = std::move(columns);
    SortDataArray();
  };
  if (!m_table) return take();
  const int left = m_table->horizontalScrollBar()->value(), top = m_table->verticalScrollBar()->value();
  m_model->change(take);
  fitColumns();
  m_table->headerView()->setSortMark(m_nsortcol, m_nsorttype);
  selectRow(selected);
  m_table->doItemsLayout();
  m_table->horizontalScrollBar()->setValue(left);
  m_table->verticalScrollBar()->setValue(top);
}

// Who looks for his order must find it, also below hundreds of others.
TradeRowPtr TradeGrid::latestNewRow(const TradeRows& rows) const {
  if (m_setup.timeFields.isEmpty()) return nullptr;
  const std::set<TradeRowPtr> known(m_rawRows.begin(), m_rawRows.end());
  TradeRowPtr latest;
  const auto timeOf = [this](const TradeRow& row) { return textsOf(row, m_setup.timeFields); };
  for (const TradeRowPtr& row : rows)
    if (!known.contains(row) && (!latest || timeOf(*row) >= timeOf(*latest))) latest = row;
  return latest;
}

void TradeGrid::bringIntoSight(const TradeRowPtr& row) {
  if (!m_table) return;
  const int left = m_table->horizontalScrollBar()->value();
  m_table->scrollTo(m_model->index(placeOf(row), 0));
  m_table->horizontalScrollBar()->setValue(left);
}

// From one answer to the next a column only grows, so that nothing jumps.
void TradeGrid::fitColumns() {
  constexpr double kGap = 2 * kGridCellMargin + 10;
  const QFontMetricsF metrics(m_model->cellFont.value_or(m_table->font()));
  m_table->editableColumns.clear();
  for (int at = 0; at < std::ssize(m_columns); ++at) {
    const TradeColumn& column = m_columns[at];
    const double box = at == 0 && IsHasCheckBox() ? kTradeCheckBoxWidth : 0;
    const double texts = std::max(widestCell(m_rawRows, column.ncolid, metrics) + kGap,
                                  m_table->headerView()->widthFor(column.title) + 2);
    const double needed = std::max(texts + box, column.minimumWidth);
    m_widths[at] = std::max(m_widths[at], int(std::ceil(needed)));
    if (column.isEditable) m_table->editableColumns << at;
  }
  spreadColumns();
}

// The columns share out the room that they don't need. Too far apart, a row would be hard to follow; but they leave no
// strip that would look like a slip.
void TradeGrid::spreadColumns() {
  constexpr double kWidest = 2.5, kWithoutStrip = 3;
  const int needed = std::accumulate(m_widths.begin(), m_widths.end(), 0);
  if (!m_table || needed <= 0) return;
  const double full = m_scrollView->frame().width() / needed;
  const double stretch = full > kWithoutStrip ? kWidest : std::max(full, 1.0);
  int sum = 0;
  for (int at = 0; at < std::ssize(m_widths); ++at) {
    const int left = int(sum * stretch);
    sum += m_widths[size_t(at)];
    m_table->setColumnWidth(at, int(sum * stretch) - left);
  }
}

void TradeGrid::sortBy(int column) {
  VyrJyCoreV2::UpdateOperTime();
  commitEdit();
  if (m_nsorttype == SortType::none)
    m_nsorttype = SortType::descending;
  else if (column == m_nsortcol)
    m_nsorttype = m_nsorttype == SortType::descending ? SortType::ascending : SortType::none;
  m_nsortcol = column;
  reload(m_columns, selectedRow());
  if (m_table) m_table->scrollToTop();  // where the greatest, or the latest, is looked for
}

void TradeGrid::SortDataArray() {
  m_shownRows = m_rawRows;
  if (m_nsorttype == SortType::none || m_nsortcol >= std::ssize(m_columns)) return;
  QStringList cells;
  cells.reserve(std::ssize(m_rawRows));
  for (const TradeRowPtr& row : m_rawRows) cells << row->shown(m_columns[m_nsortcol].ncolid);
  std::ranges::transform(sortedPlaces(cells, m_nsorttype == SortType::descending), m_shownRows.begin(),
                         [&](int place) { return m_rawRows[place]; });
}

int TradeGrid::placeOf(const TradeRowPtr& row) const {
  const auto found = std::ranges::find(m_shownRows, row);
  return found == m_shownRows.end() ? -1 : int(found - m_shownRows.begin());
}

TradeRowPtr TradeGrid::selectedRow() const {
  if (!m_table || !m_table->selectionModel()->hasSelection()) return nullptr;
  return m_shownRows.at(m_table->selectionModel()->selection().first().top());
}

void TradeGrid::selectRow(const TradeRowPtr& row) {
  if (!m_table) return;
  m_table->selectionModel()->setCurrentIndex(m_model->index(placeOf(row), 0),
                                             QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
}

SecurityInfo TradeGrid::selectedSecurity() const {
  const TradeRowPtr row = selectedRow();
  if (!row || marketOf(*row) < 0) return {};
  return {.code = row->text(TradeField::code), .setcode = marketOf(*row), .name = row->text(TradeField::securityName)};
}

int TradeGrid::marketOf(const TradeRow& row) const {
  if (IsGGTFlag()) return securities::kHongKongConnect;
  return row.has(TradeField::category) ? securities::marketOfAccount(intOf(row.text(TradeField::category))) : -1;
}

// --- check marks ---

bool TradeGrid::IsRowSelflag(int row) const { return m_shownRows.at(row)->isChecked || IsRowSelflag_Fail(row); }
bool TradeGrid::IsRowSelflag_Fail(int row) const { return m_shownRows.at(row)->hasFailed; }
bool TradeGrid::IsEndSelflag(int row) const { return m_shownRows.at(row) == selectedRow(); }

TradeRows TradeGrid::checkedRows() const {
  TradeRows rows;
  std::ranges::copy_if(m_shownRows, std::back_inserter(rows), &TradeRow::isChecked);
  return rows;
}

void TradeGrid::setChecked(const TradeRowPtr& row, bool isChecked) {
  if (!IsHasCheckBox() || (isChecked && !canCheck(*row))) return;
  row->isChecked = isChecked;
  row->hasFailed = false;
  checkChanged(row);
  rowsChanged();
}

void TradeGrid::OnSelAll() {
  for (const TradeRowPtr& row : TradeRows(m_shownRows)) setChecked(row, true);
}

void TradeGrid::OnCancelAll() {
  for (const TradeRowPtr& row : TradeRows(m_shownRows)) setChecked(row, false);
}

// --- clicks and edits ---

void TradeGrid::OnClick(const QPoint& point, bool isDouble) {
  const QModelIndex cell = m_table->indexAt(point);
  if (!cell.isValid()) return;
  const TradeRowPtr row = m_shownRows[cell.row()];
  // A refresh may have moved another one under the pointer since it was pressed.
  if (cell.row() != m_table->currentIndex().row()) return;
  selectRow(row);  // the press with Ctrl has taken the choice from it
  const int field = m_columns[cell.column()].ncolid;
  const bool isOnBox = IsHasCheckBox() && point.x() - m_table->columnViewportPosition(0) < kTradeCheckBoxWidth;
  if (isDouble && !isOnBox) return doubleClick(row);
  if (isOnBox) setChecked(row, !row->isChecked);
  singleClick(row, field);
}

void TradeGrid::OnReturn() {
  if (const TradeRowPtr row = selectedRow()) OnMsgEnter(row);
}

void TradeGrid::editCell(const TradeRowPtr& row, int field, const InputRule& rule,
                         Callback<TradeRowPtr, QString> commit) {
  commitEdit();
  const auto column = std::ranges::find(m_columns, field, &TradeColumn::ncolid);
  if (!m_table || column == m_columns.end() || placeOf(row) < 0) return;
  m_table->openField(m_model->index(placeOf(row), int(column - m_columns.begin())), row->shown(field), rule);
  m_edit = {row, field, std::move(commit)};
}

// Whoever is typing into a row goes on there.
void TradeGrid::moveEditor() {
  if (!m_edit.row) return;
  const int place = placeOf(m_edit.row);
  const auto column = std::ranges::find(m_columns, m_edit.field, &TradeColumn::ncolid);
  if (place < 0 || column == m_columns.end()) return ClearInputView();
  m_table->moveField(m_model->index(place, int(column - m_columns.begin())));
}

void TradeGrid::commitEdit() {
  const Edit edit = std::exchange(m_edit, {});
  if (!edit.row) return;
  edit.commit(edit.row, m_table->closeField());
  rowsChanged();
}

// Numbers are typed down a column.
void TradeGrid::editNextCell() {
  const Edit former = m_edit;
  commitEdit();
  const auto column = std::ranges::find(m_columns, former.field, &TradeColumn::ncolid);
  const int place = placeOf(former.row);
  if (place < 0 || column == m_columns.end() || !column->isEditable) return;
  const TradeRows rows = m_shownRows;
  for (int next = place + 1; next < std::ssize(rows) && !m_edit.row; ++next) singleClick(rows[next], former.field);
  if (m_edit.row) selectRow(m_edit.row);
}

void TradeGrid::ClearInputView() {
  if (std::exchange(m_edit, {}).row) m_table->closeField();
}

// --- export ---

void TradeGrid::OnExportList() {
  if (!m_columns.empty()) askForExportPath(window(), menuTitle, {this, &TradeGrid::exportTo});
}

void TradeGrid::exportTo(const QString& path) {
  const ExportedGrid grid{menuTitle, m_bar ? m_bar->exportLines() : QList<QStringList>(), m_columns, m_widths,
                          m_shownRows};
  showAlert(tradeAlert(exportGrid(grid, path), window()));
}
