/*
 * Runs a search panel whose field looks up securities and commands and whose table shows the hits.
 * Each edit calls search(), which asks the server and falls back on the local dictionary after a
 * failure or a timeout; both ways end in takeFound(), showResults() and Model::replace(). m_text
 * names the current search, so answers to an older text can be told apart. Keys that are pressed
 * before the answer wait in m_earlyKeys until the rows stand. confirm() then acts on the chosen
 * row: it adds to a group, calls m_chosen, runs a command or opens the security.
 */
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
  // Refuses nothing and just rewrites the text. It goes letter by letter, which keeps the length
  // and so the cursor's position valid.
  State validate(QString& text, int&) const override {
    for (QChar& letter : text) letter = letter.toUpper();
    return Acceptable;
  }
};

}  // namespace

// Reads the rows straight from the panel's m_results and holds none itself. They must change
// through replace() alone, since the view has to learn of it by a model reset.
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
      m_model(new Model(this)),
      m_earlyKeys(*this) {
  m_field->setPlaceholderText(VyrUtil::F("代码 / 简拼 / 名称"));
  m_field->setValidator(new UpperCase(m_field));
  m_field->setMaxLength(25);  // the most Chinese characters that fit into a request
  m_field->installEventFilter(this);
  connect(m_field, &QLineEdit::textEdited, this, [this] { search(); });

  m_table->setModel(m_model);
  m_table->headerView()->hide();
  // The table takes no focus, so that typing goes on in the field after a click on a row.
  m_table->setFocusPolicy(Qt::NoFocus);
  connect(m_table, &QTableView::pressed, this, [this](const QModelIndex& index) { OnRowPressed(index); });
  connect(m_table, &QTableView::doubleClicked, this, [this](const QModelIndex& index) {
    // The first press of a double click on a mark has toggled it already, so it mustn't confirm
    // too. A mark cell without a mark does confirm, like the other columns.
    if (index.data().toString().size() != 1 || index.column() != markColumn) confirm();
  });
  m_scroll->setDocumentView(m_table);
  m_nothing->setAlignment(Qt::AlignCenter);
  m_nothing->hide();

  for (Element* part : std::initializer_list<Element*>{m_field, m_scroll, m_nothing}) addSubview(part);
  setFocusProxy(m_field);
  // A repaint is enough, since cellOf() asks for the membership anew each time.
  NotificationCenter::shared().observe(this, GroupNotice::changed, [this] { m_table->viewport()->update(); });
  NotificationCenter::shared().observe(this, notice::kQuotesConnected, [this] {
    if (m_hasFailed && isVisible()) search();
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
  // Leaves 1 point at the sides and the bottom for the border that changeschme() sets.
  const QRectF below(1, top, frame.width() - 2, std::max(0.0, frame.height() - top - 1));
  m_scroll->setFrame(below);
  m_nothing->setFrame(below);
  m_table->setColumnWidth(codeColumn, kCodeWidth);
  // Takes the width that the fixed columns leave, so m_scroll must have its frame by now: a panel
  // of 300 gives 298 - 78 - 44 = 176.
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

void VyrZXGAddView::setGroupName(const QString& group) {
  m_group = group;
  m_table->viewport()->update();
}

// --- searching ---

void VyrZXGAddView::readyinput(const QString& text) {
  // Whose first letter is here already types initials. An input method would keep the others to itself.
  m_field->setAttribute(Qt::WA_InputMethodEnabled, text.isEmpty() || m_chosen);
  // setText() doesn't emit textEdited, hence the call of search() below.
  m_field->setText(text.toUpper());
  m_field->setFocus();
  m_field->end(false);
  if (m_chosen) m_field->selectAll();
  // Otherwise search() would carry over the securities of the last opening until the answer.
  m_model->replace({});
  m_isInVain = false;
  search();
}

void VyrZXGAddView::search() {
  m_earlyKeys.drop();  // they were for the former text
  m_text = m_field->text().trimmed();
  m_isRowPicked = m_hasFailed = false;
  m_deadline.reset();
  if (m_text.isEmpty()) return showResults({});
  const QVariantMap request{{"Code", m_text},   {"WantCount", kMostFound},
                            {"Restrict", 0},    {"FindByClass", 1},
                            {"FindSHSZ", 1},    {"FindHK", 1},
                            {"FindQH", 1},      {"FindUS", 1},
                            {"FindALLOTHER", 1}};
  SessionMgrBridge* bridge = appServices().GetSessionMgr();
  if (!bridge || !bridge->GetSymbol(request, 0, 0, SessionType::quotes, {this, &VyrZXGAddView::OnFindSymbol, m_text}))
    return searchWithoutServer();
  // Must be set before showResults(), which keeps quiet about an empty result while a search runs.
  // takeFound() resets it, so it fires once at most for a search.
  m_deadline = every(kSearchPatience, this, &VyrZXGAddView::searchWithoutServer);
  // The securities that are shown stay until the answer replaces them, so that the table doesn't blink.
  std::vector<SecurityInfo> shown;
  // The commands are left out, since showResults() adds those for the new text.
  for (const Result& result : m_results)
    if (!result.command) shown.push_back(result.security);
  showResults(shown);
}

void VyrZXGAddView::OnFindSymbol(const Answer& answer, const QString& text) {
  // With "60" asked and "600" typed since, the answer to "60" is dropped. One that comes after the
  // timeout but for the same text still replaces the dictionary's rows.
  if (text != m_text) return;
  if (!answer.usable()) return searchWithoutServer();
  std::vector<SecurityInfo> found;
  for (const QVariant& entry : answer.keyData.toList())
    if (const SecurityInfo security = SecurityInfo::fromMap(entry.toMap()); !security.isEmpty())
      found.push_back(security);
  m_nothing->setText(VyrUtil::F("没有找到相关证券"));
  m_hasFailed = false;
  takeFound(found);
}

void VyrZXGAddView::searchWithoutServer() {
  std::vector<SecurityInfo> found;
  for (const CodeDictionary::Entry& entry : CodeDictionary::sharedInstance().find(m_text, kMostFound))
    found.push_back(
        {entry.code, entry.setcode, ZQNameCache::sharedInstance().GetZQName(entry.code, unsigned(entry.setcode))});
  m_nothing->setText(VyrUtil::F("搜索失败,请稍后再试"));
  // Counts as failed only without any local hit. Then a new connection or another Enter starts the
  // search again.
  m_hasFailed = found.empty();
  takeFound(found);
}

// A code that was typed whole stands before those that begin with it: "00001" of Hong Kong before "000010".
void VyrZXGAddView::takeFound(std::vector<SecurityInfo> securities) {
  std::ranges::stable_partition(securities, [this](const SecurityInfo& security) { return security.code == m_text; });
  // Ends the search before the rest: showResults() may now say that nothing was found, and the
  // waiting keys aren't put back to wait by takesKey().
  m_deadline.reset();
  showResults(securities);
  // Comes last, because a waiting Enter confirms the new row and may close and destroy the panel.
  m_earlyKeys.act();
}

// A row that the user has picked stays chosen as long as it is there.
void VyrZXGAddView::showResults(const std::vector<SecurityInfo>& securities) {
  const auto keyOf = [](const Result& result) {
    return result.command ? std::pair(result.command->code, -1)
                          : std::pair(result.security.code, result.security.setcode);
  };
  // Taken before replace(), which discards the old rows and the table's current index.
  const auto picked =
      m_isRowPicked && chosenRow() >= 0 ? std::optional(keyOf(m_results[size_t(chosenRow())])) : std::nullopt;
  std::vector<Result> results;
  if (!m_chosen)
    for (const SearchCommand& command : searchCommandsFor(m_text)) results.push_back({.command = command});
  for (const SecurityInfo& security : securities) results.push_back({.security = security});
  // Without a picked row `picked` is empty and equals no key, so the first row gets chosen.
  const auto again = std::ranges::find_if(results, [&](const Result& result) { return keyOf(result) == picked; });
  const int row = again == results.end() ? 0 : int(again - results.begin());
  m_model->replace(std::move(results));
  // For an empty result the index is invalid, and chosenRow() is then -1.
  m_table->setCurrentIndex(m_model->index(row, codeColumn));
  m_nothing->setVisible(m_results.empty() && !m_text.isEmpty() && !isSearching());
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
  // A page is the number of rows that fit, but 1 at least, so that a low table still moves.
  const int page = std::max(1, m_table->height() / m_table->verticalHeader()->defaultSectionSize());
  int step = 0;
  switch (event.key()) {
    case Qt::Key_Up: step = -1; break;
    case Qt::Key_Down: step = 1; break;
    case Qt::Key_PageUp: step = -page; break;
    case Qt::Key_PageDown: step = page; break;
    case Qt::Key_Escape: m_closed(); return true;
    case Qt::Key_Return:
    case Qt::Key_Enter: break;
    default: return false;
  }
  // Until the answer only a command at the top is sure; the rows below it are those of the former text.
  const bool isSure = step == 0 && chosenRow() >= 0 && m_results[size_t(chosenRow())].command;
  // Enter and the arrows wait here during a search and come back when takeFound() replays them. A
  // row that was picked by hand is taken at once.
  if (isSearching() && !m_isRowPicked && !isSure) return m_earlyKeys.wait(&event), true;
  if (step == 0) {
    // A held Enter must not confirm a second time.
    if (!event.isAutoRepeat()) confirm();
    return true;
  }
  if (m_results.empty()) return true;
  m_isRowPicked = true;
  // Stays inside the rows: from index 17 of 20 rows, a page of 10 would lead to 27 and stops at
  // 19.
  m_table->setCurrentIndex(m_model->index(std::clamp(chosenRow() + step, 0, m_model->rowCount() - 1), codeColumn));
  return true;
}

void VyrZXGAddView::OnRowPressed(const QModelIndex& index) {
  m_isRowPicked = true;
  const Result result = m_results[size_t(index.row())];
  // Toggles the membership on a press in the mark column; a press elsewhere or with the right
  // button just picks the row.
  if (index.column() != markColumn || result.command || m_chosen || QGuiApplication::mouseButtons() & Qt::RightButton)
    return;
  const SecurityInfo& security = result.security;
  if (VyrZXGManager::isInZXG(security.code, security.setcode, markedGroup()))
    VyrZXGManager::deleteZXGFromGroup({markedGroup()}, security.code, security.setcode);
  else
    VyrZXGManager::AddZXG(security.code, security.setcode, security.name, markedGroup());
}

QString VyrZXGAddView::markedGroup() const { return m_group.isEmpty() ? kDefaultGroup : m_group; }

void VyrZXGAddView::confirm() {
  m_field->selectAll();  // the next code replaces this one
  const int row = chosenRow();
  // A copy, since m_closed() may destroy the panel before it is called.
  const auto chosen = m_chosen;
  if (row < 0) {
    // Remembered until readyinput(): an order command that is confirmed later then runs
    // openEmpty().
    m_isInVain = !m_text.isEmpty();
    if (m_hasFailed) return search();
    // With m_chosen the call goes on, and its receiver gets an empty security.
    if (!chosen) return;
  }
  const Result result = row < 0 ? Result{} : m_results[size_t(row)];
  const SecurityInfo& security = result.security;
  // Adding leaves the panel open for the next code.
  if (m_adds && !result.command)
    return void(VyrZXGManager::AddZXG(security.code, security.setcode, security.name, markedGroup()));
  // Close first, so that whatever opens next keeps the focus. The panel may be destroyed afterwards.
  const bool isInVain = m_isInVain;
  m_closed();
  if (chosen) return chosen(security);
  if (result.command) return isInVain && result.command->isOrder ? result.command->openEmpty() : result.command->run();
  postSecurityOpened(security.code, security.setcode);
  appServices().SWitchGg(security.code, security.setcode, security.name);
}
