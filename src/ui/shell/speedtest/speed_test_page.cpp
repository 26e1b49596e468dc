#include "ui/shell/speedtest/speed_test_page.h"

#include <QStandardItemModel>

#include "platform/base/xml_nodes.h"
#include "settings/home_paths.h"
#include "settings/screen_texts.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/grid_header.h"
#include "ui/widgets/grid_rows.h"
#include "ui/widgets/overlay_scroll.h"

namespace {

constexpr int kHostColumn = 9991, kDelayColumn = 9993;
constexpr int kColumnIdRole = Qt::UserRole + 100;

QString delayText(const ConnectTime& time) { return time ? QString::number(time->count() * 1000, 'f', 0) : "-"; }

struct SpeedColumn {
  int id = 0;
  QString name{};
  int width = 0;  // the host column takes the remaining width
  bool isSortColumn = false;

  QString title() const {
    return VyrUtil::F(name) + QLatin1String(name == "主站负载" ? "(%)" : name == "网络延时" ? "(ms)" : "");
  }
};

// An edition may bring its own.
std::vector<SpeedColumn> speedColumns() {
  std::vector<SpeedColumn> columns;
  const XmlDocument file = XmlDocument::read(homeFile("config/domaincol2.xml"));
  for (const XmlNode& set : file.root().select("/Nodes/NodesCol[@ID='XTWLCS']"))
    for (const XmlNode& node : set.children()) {
      const int id = node.GetAttrbuteIntValue("ColID");
      columns.push_back({id, node.GetAttributeStringValue("Name"), node.GetAttrbuteIntValue("Width"),
                         id == set.GetAttrbuteIntValue("SortColID")});
    }
  if (columns.empty()) return {{kHostColumn, "主站名称"}, {kDelayColumn, "网络延时", 160}};
  return columns;
}

// Nobody measures a server's load, so any other column stays empty.
GridCell speedCell(int id, const ServerHost& host, const ConnectTime& time) {
  if (id == kHostColumn) return {VyrUtil::F(host.name), SchemeColour{"ZXGrid", "NameColor"}.now(), Qt::AlignLeft};
  return {id == kDelayColumn ? delayText(time) : QString(), SchemeColour{"ZXGrid", "OtherColor"}.now(),
          Qt::AlignHCenter};
}

// The chosen row stays chosen.
void showHosts(QStandardItemModel& model, const ServerSpeedTest& test) {
  model.setRowCount(int(test.hosts().size()));
  for (int column = 0; column < model.columnCount(); ++column) {
    const int id = model.headerData(column, Qt::Horizontal, kColumnIdRole).toInt();
    for (int row = 0; row < model.rowCount(); ++row)
      model.setData(model.index(row, column),
                    QVariant::fromValue(speedCell(id, test.hosts()[row], test.times()[std::size_t(row)])),
                    GridRole::cell);
  }
}

}  // namespace

std::unique_ptr<View> SpeedTestPage::loadView() {
  auto form = std::make_unique<TabbedForm>(QStringList{"行情TP", "普通交易主站", "信用交易主站", "资讯CloudTP"}, 190);
  m_form = form.get();
  m_tabs.clear();
  for (const auto kind : {ServerKind::quotes, ServerKind::trading, ServerKind::creditTrading, ServerKind::cloud})
    addTab(kind);
  m_start = form->addCommand("开始测速", Action(this, &SpeedTestPage::OnKscs));
  m_use = form->addCommand("使用所选", Action(this, &SpeedTestPage::OnUseSelZz));
  form->onTabChange = {this, &SpeedTestPage::OnKscs};
  return form;
}

void SpeedTestPage::addTab(ServerKind kind) {
  const Tab& tab = m_tabs.emplace_back(std::make_unique<ServerSpeedTest>(kind), new QStandardItemModel(m_form),
                                       new GridTable, new SorvelScrollView("ZXGrid"));
  tab.test->onResult = {this, &SpeedTestPage::showTests};
  tab.table->setModel(tab.model);
  tab.table->setScheme("ZXGrid", "ZXGridHead");
  for (const SpeedColumn& column : speedColumns()) {
    const int place = tab.model->columnCount();
    auto* header = new QStandardItem(column.title());
    header->setData(column.id, kColumnIdRole);
    if (column.id == kHostColumn) header->setData(int(Qt::AlignLeft), Qt::TextAlignmentRole);
    tab.model->setHorizontalHeaderItem(place, header);
    // Only recorded in the header: the hosts stay in the order of the server list, and no sort mark is shown.
    if (column.isSortColumn) tab.table->horizontalHeader()->setSortIndicator(place, Qt::AscendingOrder);
    if (column.id == kHostColumn)
      tab.table->horizontalHeader()->setSectionResizeMode(place, QHeaderView::Stretch);
    else
      tab.table->setColumnWidth(place, column.width);
  }
  connect(tab.table, &QTableView::doubleClicked, this, &SpeedTestPage::OnUseSelZz);
  connect(tab.table->selectionModel(), &QItemSelectionModel::selectionChanged, this,
          [this](const QItemSelection& chosen) { m_use->setEnabled(!test().IsTestingFlag() && !chosen.isEmpty()); });
  tab.scroll->setDocumentView(tab.table);
  m_form->addPage(tab.scroll);
}

const SpeedTestPage::Tab& SpeedTestPage::currentTab() const { return m_tabs.at(std::size_t(m_form->currentTab())); }

void SpeedTestPage::changeScheme() {
  if (!isViewLoaded()) return;
  for (const Tab& tab : m_tabs) {
    tab.table->setScheme("ZXGrid", "ZXGridHead");
    tab.scroll->changescheme();
  }
  showTests();
}

void SpeedTestPage::showTests() {
  if (!isViewLoaded()) return;
  for (const Tab& tab : m_tabs) showHosts(*tab.model, *tab.test);
  m_start->setEnabled(!test().IsTestingFlag());
  m_use->setEnabled(!test().IsTestingFlag() && table().selectionModel()->hasSelection());
}

void SpeedTestPage::OnKscs() {
  currentTab().test->OnKscs();
  showTests();
}

void SpeedTestPage::OnUseSelZz() {
  const QModelIndexList rows = table().selectionModel()->selectedRows();
  if (!test().IsTestingFlag() && !rows.isEmpty() && currentTab().test->OnSelZz(rows.first().row()))
    m_form->window()->close();
}
