#include "ui/shell/speedtest/speed_test_page.h"

#include <QStandardItemModel>

#include "settings/screen_texts.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/grid_header.h"
#include "ui/widgets/grid_rows.h"
#include "ui/widgets/overlay_scroll.h"

namespace {

enum SpeedColumn { hostColumn, delayColumn };

QString delayText(const ConnectTime& time) { return time ? QString::number(time->count() * 1000, 'f', 0) : "-"; }

// The chosen row stays chosen.
void showHosts(QStandardItemModel& model, const ServerSpeedTest& test) {
  model.setRowCount(int(test.hosts().size()));
  for (int row = 0; row < model.rowCount(); ++row) {
    const auto set = [&](SpeedColumn column, const GridCell& cell) {
      model.setData(model.index(row, column), QVariant::fromValue(cell), GridRole::cell);
    };
    set(hostColumn, {VyrUtil::F(test.hosts()[row].name), SchemeColour{"ZXGrid", "NameColor"}.now(), Qt::AlignLeft});
    set(delayColumn,
        {delayText(test.times()[std::size_t(row)]), SchemeColour{"ZXGrid", "OtherColor"}.now(), Qt::AlignHCenter});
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
  tab.model->setHorizontalHeaderLabels({VyrUtil::F("主站名称"), VyrUtil::F("网络延时") + "(ms)"});
  tab.model->setHeaderData(hostColumn, Qt::Horizontal, int(Qt::AlignLeft), Qt::TextAlignmentRole);
  tab.table->setModel(tab.model);
  tab.table->setScheme("ZXGrid", "ZXGridHead");
  tab.table->horizontalHeader()->setSectionResizeMode(hostColumn, QHeaderView::Stretch);
  tab.table->setColumnWidth(delayColumn, 160);
  connect(tab.table, &QTableView::doubleClicked, this, &SpeedTestPage::OnUseSelZz);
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
  m_use->setEnabled(!test().IsTestingFlag());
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
