/*
 * Drives one table and its source through the life of a page, and decides which list on screen
 * gets the keys. Appearing starts the timer and `reloadRows`, which reads the securities and then
 * asks for quotes. When a round ends, the source shows its rows first, which leads to
 * `OnRowsShown`, and only then calls `OnRefreshed`; the two share `m_owesFirstReport` so that the
 * first row is reported once. `m_formerRow` remembers where the choice stood when its row
 * vanishes.
 */
#include "ui/quotes/lists/stock_table_page.h"

#include <QApplication>
#include <QScrollBar>
#include <algorithm>

#include "platform/presses.h"
#include "settings/screen_texts.h"
#include "ui/quotes/lists/list_messages.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/list_notices.h"
#include "ui/widgets/overlay_scroll.h"

namespace {

// All lists: the one that was used last comes first, a new one last.
class ListsByUse {
 public:
  static ListsByUse& sharedInstance() { return VyrCore::sharedInstance().part<ListsByUse>(); }

  void add(StockTablePage* list) { m_lists.emplace_back(list); }
  void use(StockTablePage* list) {
    // Entries of lists that are gone are dropped on the same occasion.
    std::erase_if(m_lists, [list](const Weak<StockTablePage>& known) { return !known || known == list; });
    m_lists.emplace(m_lists.begin(), list);
  }
  // The first one on screen in this window, else in any.
  const StockTablePage* current(const QWidget* window) const {
    // A list in another window is only the fallback, so the search goes on after finding one.
    const StockTablePage* elsewhere = nullptr;
    for (const Weak<StockTablePage>& known : m_lists) {
      StockTablePage* list = known.get();
      if (!list || !list->isShown()) continue;
      if (list->view()->window() == window) return list;
      if (!elsewhere) elsewhere = list;
    }
    return elsewhere;
  }

 private:
  std::vector<Weak<StockTablePage>> m_lists;
};

// At least one second, so that a setting of 0 can't make the timer fire without pause.
int listRefreshSeconds() { return std::max(1, VyrCore::sharedInstance().GetCustomSetting().nHQReflushTime); }

}  // namespace

StockTablePage::StockTablePage(const VyrItemInfo& item, const QVariantMap& param) : Page(item, param) {
  ListsByUse::sharedInstance().add(this);
  NotificationCenter& center = NotificationCenter::shared();
  center.observe(this, notice::kListArrowDown, [this](const Notice& notice) { OnArrow(notice, 1); });
  center.observe(this, notice::kListArrowUp, [this](const Notice& notice) { OnArrow(notice, -1); });
  for (const bool isDown : {true, false})
    center.observe(this, isDown ? notice::kListPageDown : notice::kListPageUp, [this, isDown](const Notice& notice) {
      if (takesKey(notice)) turnPage(isDown);
    });
  center.observe(this, notice::kListEnter, &StockTablePage::OnMsgEnter);
  center.observe(this, notice::kQuotesConnected, &StockTablePage::RefreshView);
  center.observe(this, notice::kStockPageSwitched,
                 [this](const Notice& notice) { OnStockPageSwitched(SecurityInfo::fromMap(notice.userInfo)); });
}

// --- its parts and its life ---

StockSource& StockTablePage::source() {
  // `makeSource` is pure virtual and can't be called from the constructor, so the source is made
  // when it is first needed.
  if (!m_source) m_source = makeSource();
  return *m_source;
}

StockGrid& StockTablePage::tableView() {
  // Asking for the view has `viewDidLoad` run if it hasn't yet; before that `m_table` is null.
  view();
  return *m_table;
}

void StockTablePage::viewDidLoad() {
  m_rules = makeRules();
  // These flags can only be switched on here: what `makeRules` already asked for stays.
  m_rules.look.fillsWidth |= m_bgggnflag;
  m_rules.look.capsNames = m_bgggnflag && m_rules.isWatchList;
  m_rules.look.hasTopLine |= m_bgggnflag;
  m_table = new StockGrid(m_rules.look);
  m_table->setSource(&source());
  m_scroll = new SorvelScrollView(m_rules.look.rows);
  m_scroll->setDocumentView(m_table);
  view()->addSubview(m_scroll);
  m_scroll->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
  // The delegates come last, so the setup above can't call back into a page that is half built.
  m_table->m_delegate = this;
  m_table->m_menuDelegate = this;
}

void StockTablePage::viewDidAppear() {
  // Must come first: `isCurrentIn` passes over lists that aren't shown, and `RefreshView` does
  // nothing for them.
  m_isShown = true;
  m_owesFirstReport = m_rules.reportsFirstRow && !m_bgggnflag;
  if (!m_bgggnflag && isCurrentIn(view()->window())) FocusTable();
  startTimer();
  reloadRows();
  OnStockPageSwitched(SecurityInfo::fromMap(appServices().CentervalueForKey(kStockPageSecurity).toMap()));
}

void StockTablePage::viewDidDisappear() {
  m_isShown = false;
  m_timer.reset();
}

void StockTablePage::changeScheme() {
  if (!isViewLoaded()) return;
  m_table->changeScheme();
  m_scroll->changescheme();
}

void StockTablePage::FocusTable() { tableView().setFocus(); }

bool StockTablePage::isCurrentIn(const QWidget* window) const {
  return ListsByUse::sharedInstance().current(window) == this;
}

// --- refreshing ---

void StockTablePage::replaceSource() {
  m_source.reset();
  if (!isViewLoaded()) return;
  // Until the first refresh of the new source ends, it isn't known whether the list is empty, so
  // the table doesn't say so.
  m_table->setEmptyText({});
  m_table->setSource(&source());
  m_table->scrollToRow(0);
  reloadRows();
}

void StockTablePage::reloadRows() {
  // Has to be read before `reloadData`, after which the chosen security may have no row any more.
  if (const int row = tableView().chosenRow(); row >= 0 && m_rules.isWatchList) m_formerRow = row;
  source().reloadData();
  RefreshView();
}

void StockTablePage::RefreshView() {
  if (m_isShown) source().FetchInfo({this, &StockTablePage::OnRefreshed});
}

void StockTablePage::startTimer() {
  m_interval = listRefreshSeconds();
  m_timer = every(m_interval, this, &StockTablePage::OnTime);
}

void StockTablePage::OnTime() {
  // A changed interval takes effect at the next tick of the old one.
  if (m_interval != listRefreshSeconds()) startTimer();
  // The timer skips its turn while a round is under way, whereas a direct call of `RefreshView`
  // asks again regardless.
  if (VyrCore::sharedInstance().GetCustomSetting().bautoRefHq && !source().isFetching()) RefreshView();
}

void StockTablePage::OnRefreshed() {
  if (!isViewLoaded()) return;
  m_table->setEmptyText(VyrUtil::F("暂无数据"));
  // The report stays owed when the list is empty or isn't the current one, and a later refresh can
  // still send it.
  if (!m_isShown || !m_owesFirstReport || source().array().empty() || !isCurrentIn(view()->window())) return;
  m_owesFirstReport = false;
  if (!m_table->chosenStock()) m_table->choose(source().array().front().stock);
  report(chosenStockRow());
}

// A list that the server sorts holds only the rows around the visible ones.
StockRow StockTablePage::chosenStockRow() const {
  // The caller must make sure that something is chosen, as the fallback reads `chosenStock`
  // unchecked: `OnRefreshed` chooses first, and `OnMsgEnter` tests for it.
  const StockRow* row = m_table->stockAt(m_table->chosenRow());
  return row ? *row : StockRow::of(*m_table->chosenStock());
}

void StockTablePage::OnRowsShown() {
  if (!m_rules.isWatchList || m_bgggnflag || !m_isShown || m_table->chosenRow() >= 0) return;
  // If row 4 was chosen and only four rows remain, the choice goes to row 3, the new last one. An
  // empty list gives -1, for which `stockAt` returns null.
  if (const StockRow* next = m_table->stockAt(std::min(m_formerRow, int(source().array().size()) - 1))) {
    m_table->choose(next->stock);
    // While the first report is owed, `OnRefreshed` sends it right after this, and reporting here
    // too would send it twice.
    if (!m_owesFirstReport) report(*next);
  } else if (std::exchange(m_owesFirstReport, false) || m_table->chosenStock()) {  // empty from now on
    m_formerRow = 0;
    m_table->choose(std::nullopt);
    report({});
  }
}

// --- choosing ---

void StockTablePage::SelectSecu(const QString& code, int setcode) {
  // A security that the list doesn't hold leaves the present choice as it is.
  if (source().IndexOf({setcode, code}) < 0) return;
  tableView().choose(StockKey{setcode, code});
  m_table->scrollToRow(m_table->chosenRow());
}

void StockTablePage::InitWithGGInfos(const SecurityInfo& security) {
  const StockKey stock{security.setcode, security.code};
  // Another security makes the old place meaningless, so if it has no row here the arrow keys
  // start from the top.
  if (m_bgggnflag && tableView().chosenStock() != stock) m_formerRow = 0;
  if (m_bgggnflag) tableView().choose(stock);  // also one that the list doesn't hold, or holds only later
  SelectSecu(security.code, security.setcode);
}

void StockTablePage::OnStockPageSwitched(const SecurityInfo& security) {
  // The qualified call runs this class's version even where a subclass overrides
  // `InitWithGGInfos`.
  if (m_bgggnflag && isViewLoaded()) StockTablePage::InitWithGGInfos(security);
}

void StockTablePage::report(const StockRow& row) {
  send(vcdelegate, &VyrVCProtocol::OnPushVC, securityMessage({row.stock.code, row.stock.setcode, row.name}));
}

void StockTablePage::recordViewed(const StockKey& stock) const {
  if (m_rules.recordsHistory) postSecurityOpened(stock.code, stock.setcode);
}

void StockTablePage::OnRowClicked(const StockRow& row) {
  ListsByUse::sharedInstance().use(this);
  if (m_bdwkpflag)
    NotificationCenter::shared().post(notice::kPickedForWindow, nullptr,
                                      pickedForWindow(row.stock.code, row.stock.setcode));
  recordViewed(row.stock);
  report(row);
}

void StockTablePage::OnRowOpened(const StockRow& row) {
  recordViewed(row.stock);
  if (!m_bgggnflag || m_bdwkpflag) appServices().SWitchGg(row.stock.code, row.stock.setcode, row.name);
}

void StockTablePage::OnHeaderClicked(int colid) {
  if (!m_rules.sorts || !source().sortsBy(colid)) return;
  // Both columns sort by the percentage, so they count as one: a click on the first sorts falling,
  // and a click on the other then turns that to rising instead of starting anew.
  const auto value = [](int id) { return id == ColumnId::changeAndPercent ? ColumnId::percent : id; };
  const bool isSame = value(colid) == value(source().getSortColID());
  const SortType type = source().getSortType();
  source().SetSortColID(colid, !isSame || type == SortType::none ? SortType::descending
                               : type == SortType::descending    ? SortType::ascending
                                                                 : SortType::none);
  m_table->scrollToRow(0);
  // The rows at hand are sorted already; asking again matters for lists that the server sorts,
  // whose rows may be different ones now.
  RefreshView();
}

void StockTablePage::ResetMenu(QMenu& menu, int row) {
  // The press has already selected the security that the user saw there.
  fillMenu(menu, m_table->stockAt(row) ? m_table->stockAt(m_table->chosenRow()) : nullptr);
}

// --- keys ---

bool StockTablePage::takesKey(const Notice& notice) {
  if (!m_isShown) return false;
  if (!notice.sender) return isCurrentIn(QApplication::activeWindow());
  // A key pressed in the table counts as use, so this list also gets the later keys that have no
  // sender.
  if (notice.isFrom(m_table)) ListsByUse::sharedInstance().use(this);
  return notice.isFrom(m_table);
}

// The selection wraps around within the visible rows, or within all rows while the list is folded away.
void StockTablePage::OnArrow(const Notice& notice, int step) {
  if (!takesKey(notice)) return;
  // A folded list has no visible rows to move within, so its whole length is used.
  const bool isFolded = !m_table->isVisible() || m_table->width() == 0 || m_table->GetViewShowRows() == 0;
  const int first = isFolded ? 0 : m_table->GetFirstRow();
  const int last = isFolded ? int(source().array().size()) - 1 : m_table->GetEndRow();
  const int chosen = m_table->chosenRow();
  // Without a marked row, down goes to `m_formerRow` itself, where the next row has moved up, and
  // up goes to the one before it.
  int target = chosen >= 0 ? chosen + step : m_formerRow + std::min(step, 0);
  // With rows 5 to 9 in sight, down from 9 gives 10 and wraps to 5. A choice that was scrolled out
  // of sight comes back the same way: up from 20 gives 19, and so 9.
  if (target < first || target > last) target = step > 0 ? first : last;
  if (!m_table->stockAt(target)) return;
  // A copy, because `stockAt` points into rows that may be replaced while the choice is being
  // reported.
  const StockRow row = *m_table->stockAt(target);
  m_table->choose(row.stock);
  if (m_bdwkpflag)
    NotificationCenter::shared().post(notice::kPickedForWindow, nullptr,
                                      pickedForWindow(row.stock.code, row.stock.setcode));
  if (!m_bdwkpflag || !m_rules.isWatchList) report(row);
}

void StockTablePage::turnPage(bool isDown) { m_table->scrollByPages(isDown ? 1 : -1); }

// Opening a security may bring another list on screen, which must not handle the same key again. The next key is for
// the page that opens.
void StockTablePage::OnMsgEnter(const Notice& notice) {
  // The row is copied at the time of the key, so a refresh before `afterPress` runs can't change
  // which security opens.
  if (takesKey(notice) && m_table->chosenStock())
    afterPress({this, [this, row = chosenStockRow()] { OnRowOpened(row); }});
}
