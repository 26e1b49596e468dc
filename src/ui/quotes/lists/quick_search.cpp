#include "ui/quotes/lists/quick_search.h"

#include <QGuiApplication>
#include <QKeyEvent>

#include "bridge/session_bridge.h"
#include "settings/screen_texts.h"
#include "settings/security_names.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/code_dictionary.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/shell/shell_notices.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"
#include "ui/widgets/overlay_scroll.h"

namespace {

constexpr int kMostFound = 20;
constexpr double kSearchPatience = 3;  // seconds; then the panel searches the local dictionary
enum SearchColumn { codeColumn, nameColumn, markColumn, searchColumnCount };

class UpperCase : public QValidator {
 public:
  using QValidator::QValidator;
  State validate(QString& text, int&) const override {
    for (QChar& letter : text) letter = letter.toUpper();
    return Acceptable;
  }
};

// A code that was typed whole stands before those that begin with it: "00001" of Hong Kong before "000010".
void putWholeCodeFirst(std::vector<SecurityInfo>& securities, const QString& text) {
  std::ranges::stable_partition(securities, [&text](const SecurityInfo& security) { return security.code == text; });
}

// Who orders before the server has answered means this code. Initials, and the beginning of a code, tell nothing yet.
SecurityInfo wholeCodeIn(const QString& text) {
  const bool isWhole = text.size() == 6 && std::ranges::all_of(text, [](QChar c) { return c.isDigit(); });
  return isWhole ? SecurityInfo{.code = text, .setcode = -1} : SecurityInfo();
}

std::vector<SecurityInfo> foundWithoutServer(const QString& text) {
  std::vector<SecurityInfo> found;
  for (const CodeDictionary::Entry& entry : CodeDictionary::sharedInstance().find(text, kMostFound))
    found.push_back(
        {entry.code, entry.setcode, ZQNameCache::sharedInstance().GetZQName(entry.code, unsigned(entry.setcode))});
  putWholeCodeFirst(found, text);
  return found;
}

}  // namespace

class VyrZXGAddView::Model : public QAbstractTableModel {
 public:
  explicit Model(VyrZXGAddView* panel) : QAbstractTableModel(panel), m_panel(*panel) {}

  int rowCount(const QModelIndex& parent = {}) const override {
    return parent.isValid() ? 0 : int(m_panel.m_results.size());
  }
  int columnCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : searchColumnCount; }
  QVariant data(const QModelIndex& index, int role) const override {
    if (role != GridRole::cell && role != Qt::DisplayRole) return {};
    const GridCell cell = cellOf(m_panel.m_results[size_t(index.row())], index.column());
    return role == GridRole::cell ? QVariant::fromValue(cell) : cell.text;
  }
  void replace(std::vector<Result> results) {
    beginResetModel();
    m_panel.m_results = std::move(results);
    endResetModel();
  }

 private:
  GridCell cellOf(const Result& result, int column) const {
    const VyrColorSet& colors = VyrColorSet::sharedInstance();
    const SecurityInfo& security = result.security;
    if (column == codeColumn)
      return {result.command ? result.command->code : security.code, colors.GetColor("SCGrid", "CodeColor"),
              Qt::AlignLeft};
    if (column == nameColumn)
      return {result.command ? VyrUtil::F(result.command->title) : security.name,
              colors.GetColor("Search_History", "TxtColor"), Qt::AlignLeft};
    if (result.command || m_panel.m_chosen) return {};
    if (VyrZXGManager::isInZXG(security.code, security.setcode, m_panel.m_group))
      return {"✓", colors.GetColor("Search_History", "AddedTxtColor"), Qt::AlignHCenter};
    return {"+", colors.GetColor("SCGrid", "LedColor"), Qt::AlignHCenter};
  }

  VyrZXGAddView& m_panel;
};

VyrZXGAddView::VyrZXGAddView(const QRectF& frame, const QString& group)
    : m_group(group),
      m_field(new FlippedTextField),
      m_table(new GridTable),
      m_scroll(new SorvelScrollView("SCGrid", SorvelScrollView::Scrollers::vertical)),
      m_nothing(new Placed<QLabel>),
      m_model(new Model(this)) {
  m_field->setPlaceholderText(VyrUtil::F("代码 / 简拼 / 名称"));
  m_field->setValidator(new UpperCase(m_field));
  m_field->setMaxLength(25);  // the most Chinese characters that fit into a request
  m_field->installEventFilter(this);
  connect(m_field, &QLineEdit::textEdited, this, [this] { search(); });

  m_table->setModel(m_model);
  m_table->headerView()->hide();
  m_table->setFocusPolicy(Qt::NoFocus);
  connect(m_table, &QTableView::pressed, this, [this](const QModelIndex& index) { OnRowPressed(index); });
  connect(m_table, &QTableView::doubleClicked, this, [this](const QModelIndex& index) {
    if (index.data().toString().size() != 1 || index.column() != markColumn) confirm();
  });
  m_scroll->setDocumentView(m_table);
  m_nothing->setAlignment(Qt::AlignCenter);
  m_nothing->hide();

  for (Element* part : std::initializer_list<Element*>{m_field, m_scroll, m_nothing}) addSubview(part);
  setFocusProxy(m_field);
  NotificationCenter::shared().observe(this, GroupNotice::changed, [this] { m_table->viewport()->update(); });
  NotificationCenter::shared().observe(this, notice::kQuotesConnected, [this] {
    if (m_hasFailed && isVisible()) repeatSearch(m_search->isConfirmed);
  });
  changeschme();
  VyrZXGAddView::setFrame(frame);
}

void VyrZXGAddView::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  constexpr int kCodeWidth = 78, kMarkWidth = 44;
  const VyrSizeSet& sizes = VyrSizeSet::sharedInstance();
  const double edge = sizes.GetSize("Search", "Edge"), top = sizes.GetSize("Search", "Height") + 2 * edge;
  m_field->setFrame({edge, edge, frame.width() - 2 * edge, top - 2 * edge});
  const QRectF below(1, top, frame.width() - 2, std::max(0.0, frame.height() - top - 1));
  m_scroll->setFrame(below);
  m_nothing->setFrame(below);
  m_table->setColumnWidth(codeColumn, kCodeWidth);
  m_table->setColumnWidth(nameColumn, m_scroll->width() - kCodeWidth - kMarkWidth);
  m_table->setColumnWidth(markColumn, kMarkWidth);
}

void VyrZXGAddView::changeschme() {
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  const VyrSizeSet& sizes = VyrSizeSet::sharedInstance();
  setBackground(colors.GetColor("Search", "BackColor"));
  setBorder(colors.GetColor("Search_History", "DivideColor"), 1);
  m_field->setFont(sizes.GetBoldFont("Search", "Font"));
  m_table->setScheme("SCGrid", "SCGridHead");
  m_table->m_row = {.m_backcolor = colors.GetColor("Search_History", "BackColor"),
                    .m_selcolor = colors.GetColor("Search_History", "BackColor_Sel")};
  m_scroll->changescheme();
  m_nothing->setFont(m_table->font());
  m_nothing->setForegroundRole(QPalette::PlaceholderText);
}

// What an early Return has confirmed is still meant for the former group.
void VyrZXGAddView::setGroupName(const QString& group) {
  if (m_adds) leaveSearch();
  m_group = group;
  m_table->viewport()->update();
}

void VyrZXGAddView::setAdds(bool adds) {
  leaveSearch();
  m_adds = adds;
}

// --- searching ---

void VyrZXGAddView::readyinput(const QString& text) {
  m_field->setText(text.toUpper());
  m_field->setFocus();
  m_field->end(false);
  if (m_chosen) m_field->selectAll();
  m_model->replace({});
  search();
  m_leftSearch.reset();
}

void VyrZXGAddView::search() {
  leaveSearch();
  const QString text = m_field->text().trimmed();
  m_search = std::make_shared<Search>(Search{.text = text, .found = wholeCodeIn(text)});
  m_isRowPicked = m_hasFailed = false;
  m_deadline.reset();
  if (m_search->text.isEmpty()) return showResults({});
  const QVariantMap request{{"Code", m_search->text},
                            {"WantCount", kMostFound},
                            {"Restrict", 0},
                            {"FindByClass", 1},
                            {"FindSHSZ", 1},
                            {"FindHK", 1},
                            {"FindQH", 1},
                            {"FindUS", 1},
                            {"FindALLOTHER", 1}};
  SessionMgrBridge* bridge = appServices().GetSessionMgr();
  if (!bridge || !bridge->GetSymbol(request, 0, 0, SessionType::quotes, {this, &VyrZXGAddView::OnFindSymbol, m_search}))
    return searchWithoutServer();
  m_deadline = every(kSearchPatience, this, &VyrZXGAddView::searchWithoutServer);
  // The securities that are shown stay until the answer replaces them, so that the table doesn't blink.
  std::vector<SecurityInfo> shown;
  for (const Result& result : m_results)
    if (!result.command) shown.push_back(result.security);
  showResults(shown);
}

// Who adds a whole list types on before the server has answered, and so does who trades what he has just opened.
void VyrZXGAddView::leaveSearch() {
  if (!std::exchange(m_search->isConfirmed, false)) return;
  if (m_adds)
    m_search->addsTo = markedGroup();
  else
    m_leftSearch = m_search;
}

void VyrZXGAddView::repeatSearch(bool confirms) {
  const int row = m_search->row;
  search();
  m_search->row = row;
  m_search->isConfirmed = confirms;
}

void VyrZXGAddView::OnFindSymbol(const Answer& answer, const std::shared_ptr<Search>& search) {
  std::vector<SecurityInfo> found;
  for (const QVariant& entry : answer.keyData.toList())
    if (const SecurityInfo security = SecurityInfo::fromMap(entry.toMap()); !security.isEmpty())
      found.push_back(security);
  putWholeCodeFirst(found, search->text);
  if (!answer.usable()) found = foundWithoutServer(search->text);
  const int row = search->row - int(searchCommandsFor(search->text).size());  // the commands stand first
  search->found = found.empty() ? SecurityInfo() : found[size_t(std::clamp(row, 0, int(found.size()) - 1))];
  if (!found.empty() && !search->addsTo.isEmpty()) add(search->found, search->addsTo);
  if (search != m_search) return;
  if (!answer.usable()) return searchWithoutServer();
  m_nothing->setText(VyrUtil::F("没有找到相关证券"));
  m_hasFailed = false;
  takeFound(found);
}

void VyrZXGAddView::searchWithoutServer() {
  const std::vector<SecurityInfo> found = foundWithoutServer(m_search->text);
  m_nothing->setText(VyrUtil::F("搜索失败,请稍后再试"));
  m_hasFailed = found.empty() && !m_chosen;
  takeFound(found);
}

void VyrZXGAddView::takeFound(const std::vector<SecurityInfo>& securities) {
  m_deadline.reset();
  showResults(securities);
  if (m_hasFailed) return;  // an early Return waits for the repeated search
  if (std::exchange(m_search->isConfirmed, false)) confirm();
}

// A row that the user has picked stays chosen as long as it is there.
void VyrZXGAddView::showResults(const std::vector<SecurityInfo>& securities) {
  const auto keyOf = [](const Result& result) {
    return result.command ? std::pair(result.command->code, -1)
                          : std::pair(result.security.code, result.security.setcode);
  };
  const auto picked =
      m_isRowPicked && chosenRow() >= 0 ? std::optional(keyOf(m_results[size_t(chosenRow())])) : std::nullopt;
  std::vector<Result> results;
  if (!m_chosen)
    for (const SearchCommand& command : searchCommandsFor(m_search->text)) results.push_back({.command = command});
  for (const SecurityInfo& security : securities) results.push_back({.security = security});
  const auto again = std::ranges::find_if(results, [&](const Result& result) { return keyOf(result) == picked; });
  const int row = again == results.end() ? std::min(m_search->row, std::max(0, int(results.size()) - 1))
                                         : int(again - results.begin());
  m_model->replace(std::move(results));
  m_table->setCurrentIndex(m_model->index(row, codeColumn));
  m_nothing->setVisible(m_results.empty() && !m_search->text.isEmpty() && !isSearching());
}

// --- keys and clicks ---

int VyrZXGAddView::chosenRow() const { return m_table->currentIndex().row(); }

bool VyrZXGAddView::eventFilter(QObject* watched, QEvent* event) {
  return watched == m_field && event->type() == QEvent::KeyPress && takesKey(*static_cast<QKeyEvent*>(event));
}

// Swallows the keys that the field didn't use, except function keys, so that they don't reach the pages behind.
void VyrZXGAddView::keyPressEvent(QKeyEvent* event) {
  event->setAccepted(event->key() < Qt::Key_F1 || event->key() > Qt::Key_F35);
}

bool VyrZXGAddView::takesKey(const QKeyEvent& event) {
  const int page = std::max(1, m_table->height() / m_table->verticalHeader()->defaultSectionSize());
  int step = 0;
  switch (event.key()) {
    case Qt::Key_Up: step = -1; break;
    case Qt::Key_Down: step = 1; break;
    case Qt::Key_PageUp: step = -page; break;
    case Qt::Key_PageDown: step = page; break;
    case Qt::Key_Escape: finish(); return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
      if (!event.isAutoRepeat()) confirm();
      return true;
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_F1:
    case Qt::Key_F5:
    case Qt::Key_F9:
    case Qt::Key_F10: return keepsForLater(event.key());
    default: return false;
  }
  if (isSearching()) {  // the rows are still those of the former text
    m_search->row = std::max(0, m_search->row + step);
    return true;
  }
  if (m_results.empty()) return true;
  m_isRowPicked = true;
  m_table->setCurrentIndex(m_model->index(std::clamp(chosenRow() + step, 0, m_model->rowCount() - 1), codeColumn));
  return true;
}

// The page behind still shows the former security.
bool VyrZXGAddView::keepsForLater(int key) {
  const bool opensSecurity = isSearching() && m_search->isConfirmed && !m_adds && !m_chosen;
  if (opensSecurity) m_search->keys.push_back(key);
  return opensSecurity;
}

void VyrZXGAddView::OnRowPressed(const QModelIndex& index) {
  m_isRowPicked = true;
  const Result result = m_results[size_t(index.row())];
  if (index.column() != markColumn || result.command || m_chosen || QGuiApplication::mouseButtons() & Qt::RightButton)
    return;
  const SecurityInfo& security = result.security;
  if (VyrZXGManager::isInZXG(security.code, security.setcode, markedGroup()))
    VyrZXGManager::deleteZXGFromGroup({markedGroup()}, security.code, security.setcode);
  else
    add(security, markedGroup());
}

void VyrZXGAddView::add(const SecurityInfo& security, const QString& group) {
  VyrZXGManager::AddZXG(security.code, security.setcode, security.name, group);
}

QString VyrZXGAddView::markedGroup() const { return m_group.isEmpty() ? kDefaultGroup : m_group; }

void VyrZXGAddView::confirm() {
  m_field->selectAll();  // the next code replaces this one
  const Result result = chosenRow() >= 0 ? m_results[size_t(chosenRow())] : Result{};
  if (m_hasFailed && chosenRow() < 0) return repeatSearch(true);
  const SecurityInfo& security = result.security;
  const auto chosen = m_chosen;
  const auto left = m_leftSearch;
  const std::vector<int> keys = m_search->keys;
  const bool isTooEarly = isSearching() && !m_isRowPicked && (!result.command || m_search->row > 0);
  if (isTooEarly || (!chosen && !result.command && security.isEmpty())) {
    m_search->isConfirmed = !m_search->text.isEmpty();
    return;
  }
  if (m_adds && !result.command) return add(security, markedGroup());
  // Close first, so that whatever opens next keeps the focus. The panel may be destroyed afterwards.
  finish();
  if (chosen) return chosen(security);
  if (result.command)
    return left && result.command->isOrder ? result.command->order(left->found) : result.command->run();
  postSecurityOpened(security.code, security.setcode);
  appServices().SWitchGg(security.code, security.setcode, security.name);
  for (const int key : keys) {
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
    appServices().ProcesskeyDown(&event, 0, nullptr);
  }
}

void VyrZXGAddView::finish() {
  leaveSearch();
  m_closed();
}

// Also when its window is closed by its button.
void VyrZXGAddView::hideEvent(QHideEvent* event) {
  View::hideEvent(event);
  leaveSearch();
}
