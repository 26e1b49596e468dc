#include "ui/charts/periods/period_page.h"

#include <QStandardItemModel>

#include "platform/alert.h"
#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/grid_header.h"
#include "ui/widgets/grid_rows.h"
#include "ui/widgets/overlay_scroll.h"

namespace {

constexpr double kPeriodListWidth = 135, kPeriodFormLeft = kPeriodListWidth + 20;
constexpr SchemeColour kPeriodCaption{"ZXGridHead", "CtrlTxtColor"};

}  // namespace

PeriodListEditor::PeriodListEditor(ChartKind chart)
    : m_chart(chart),
      m_model(new QStandardItemModel(this)),
      m_table(new GridTable),
      m_scroll(new SorvelScrollView("ZXGrid", SorvelScrollView::Scrollers::vertical)) {
  m_model->setHorizontalHeaderLabels({VyrUtil::F("周期名称")});
  m_model->setHeaderData(0, Qt::Horizontal, int(Qt::AlignLeft), Qt::TextAlignmentRole);
  m_table->setModel(m_model);
  m_table->horizontalHeader()->setStretchLastSection(true);
  m_scroll->setDocumentView(m_table);
  addSubview(m_scroll);
  m_scroll->setPins({.left = 0, .top = 0, .bottom = 0, .width = kPeriodListWidth});
  addForm();
  connect(m_table, &QTableView::clicked, this, &PeriodListEditor::loadChosenRow);
  connect(m_table->selectionModel(), &QItemSelectionModel::selectionChanged, this, &PeriodListEditor::loadChosenRow);
  changeScheme();
}

void PeriodListEditor::addForm() {
  const bool isKline = m_chart == ChartKind::kline;
  auto* tip = new SchemeLabel(VyrUtil::F(isKline ? QString("15,30,60分钟线自动根据5分钟线派生,周月季年线根据日线派生。"
                                                           "实际生成的多分钟线和多秒线不跨天。")
                                                 : QString("多日分时图支持2-4日")),
                              kPeriodCaption);
  tip->bbiglabel = tip->btopflag = true;
  tip->tlineBreakMode = LabelBreak::wordWrap;
  addSubview(tip);
  tip->setPins({.left = kPeriodFormLeft, .top = 10, .right = -15, .height = 50});

  for (const BasePeriod& base : basePeriodsOf(m_chart)) m_base->addItem(VyrUtil::F(QString::fromUtf8(base.title)));
  m_multiple->setFormatter({.maxLength = 4});
  m_name->setFormatter({.maxLength = 10, .showAll = true});
  m_multiple->setFocusDelegate(this);
  m_name->setFocusDelegate(this);
  connect(m_multiple, &QLineEdit::textEdited, this, &PeriodListEditor::suggestName);
  connect(m_base, &QComboBox::activated, this, [this] {
    if (m_name->text() == m_suggestedName) suggestName();
  });
  const QString period = isKline ? QString("分析周期") : QString("多日周期");
  const std::pair<QString, Element*> fields[] = {
      {"基本" + period + ':', m_base}, {period + "倍数:", m_multiple}, {period + "名称:", m_name}};
  double top = 70;
  for (const auto& [title, field] : fields) {
    auto* caption = new SchemeLabel(VyrUtil::F(title), kPeriodCaption);
    addSubview(caption);
    addSubview(field);
    field->widget()->setFont(formFont());
    caption->setFrame({kPeriodFormLeft, top, 95, 25});
    field->setFrame({kPeriodFormLeft + 100, top, 145, 25});
    top += 35;
  }

  FormButton* const buttons[] = {formButton("增加周期", Action(this, &PeriodListEditor::OnAdd)),
                                 formButton("修改周期", Action(this, &PeriodListEditor::OnModify)),
                                 formButton("删除周期", Action(this, &PeriodListEditor::OnDelete))};
  m_modify = buttons[1];
  m_delete = buttons[2];
  double left = kPeriodFormLeft;
  for (FormButton* button : buttons) {
    addSubview(button);
    button->setFrame({left, top + 5, 75, kButtonSize.height()});
    left += 85;
  }
  setModifiable(false);
}

void PeriodListEditor::changeScheme() {
  m_table->setScheme("ZXGrid", "ZXGridHead");
  m_scroll->changescheme();
  reload(chosenRow());
}

// --- the list ---

int PeriodListEditor::chosenRow() const {
  const QModelIndexList rows = m_table->selectionModel()->selectedRows();
  return rows.isEmpty() ? -1 : rows.first().row();
}

void PeriodListEditor::reload(int chosenRow) {
  m_rows = m_chart == ChartKind::kline ? LoadFxtZq() : LoadZstZq();
  m_model->setRowCount(int(m_rows.size()));
  for (int row = 0; row < m_rows.size(); ++row) {
    const GridCell cell{VyrUtil::F(m_rows[row].name), SchemeColour{"ZXGrid", "NameColor"}.now(), Qt::AlignLeft};
    m_model->setData(m_model->index(row, 0), QVariant::fromValue(cell), GridRole::cell);
  }
  m_table->clearSelection();
  m_table->selectRow(chosenRow);
}

bool PeriodListEditor::save(const QList<PeriodRow>& rows, int chosen) {
  const bool isSaved = m_chart == ChartKind::kline ? SaveHqZqlb(rows) : SaveZstZqlb(rows);
  isSaved ? reload(chosen) : showFormHint(VyrUtil::F("周期设置未能保存。"), this);
  return isSaved;
}

void PeriodListEditor::moveChosenRow(int step) {
  const int from = chosenRow(), to = from + step;
  if (from < 0 || to < 0 || to >= m_rows.size()) return;
  QList<PeriodRow> rows = m_rows;
  rows.swapItemsAt(from, to);
  const PeriodInput typed = input();
  if (save(rows, to)) fill(typed);  // the period is chosen anew, and what stands beside it is still the user's
}

void PeriodListEditor::OnUseDefZqlb() { save(m_chart == ChartKind::kline ? LoadDefHqzqlb() : LoadDefZstzqlb(), 0); }

// --- the form ---

PeriodInput PeriodListEditor::input() const {
  return {m_base->currentIndex(), intOf(m_multiple->text()), m_name->text()};
}

void PeriodListEditor::loadChosenRow() {
  const int row = chosenRow();
  if (row < 0 || m_rows[row].isSystem) return DisableHqZq();
  fill(periodInputOf(m_chart, m_rows[row]));
  setModifiable(true);
}

void PeriodListEditor::fill(const PeriodInput& input) {
  m_base->setCurrentIndex(input.base);
  m_multiple->setText(input.multiple > 0 ? QString::number(input.multiple) : QString());
  m_name->setText(input.name);
  m_suggestedName = suggestedPeriodName(m_chart, input);
}

void PeriodListEditor::setModifiable(bool isModifiable) {
  m_modify->setEnabled(isModifiable);
  m_delete->setEnabled(isModifiable);
}

void PeriodListEditor::DisableHqZq() {
  setModifiable(false);
  emptyFields();
}

void PeriodListEditor::emptyFields() {
  m_multiple->setText({});
  m_name->setText({});
}

void PeriodListEditor::suggestName() { m_name->setText(m_suggestedName = suggestedPeriodName(m_chart, input())); }

bool PeriodListEditor::accepts(std::optional<int> modified) {
  const QString refusal = periodRefusal(m_chart, input(), m_rows, modified);
  if (!refusal.isEmpty()) showFormHint(VyrUtil::F(refusal), this);
  return refusal.isEmpty();
}

void PeriodListEditor::OnAdd() {
  if (accepts({}) && save(m_rows + QList{periodRowOf(m_chart, input())}, int(m_rows.size()))) emptyFields();
}

void PeriodListEditor::OnModify() {
  const int row = chosenRow();
  if (!m_modify->isEnabled() || !accepts(row)) return;
  QList<PeriodRow> rows = m_rows;
  rows[row] = periodRowOf(m_chart, input());
  if (save(rows, row)) DisableHqZq();
}

void PeriodListEditor::OnDelete() {
  if (!m_delete->isEnabled()) return;
  QList<PeriodRow> rows = m_rows;
  rows.removeAt(chosenRow());
  if (save(rows, 0)) DisableHqZq();
}

// --- the page ---

std::unique_ptr<View> PeriodSettingsPage::loadView() {
  auto form = std::make_unique<TabbedForm>(QStringList{"分析图周期", "走势图周期"}, 400);
  m_form = form.get();
  m_editors = {new PeriodListEditor(ChartKind::kline), new PeriodListEditor(ChartKind::trend)};
  for (PeriodListEditor* editor : m_editors) form->addPage(editor);
  form->addCommand("前移", Action(this, [this] { moveChosenRow(-1); }));
  form->addCommand("后移", Action(this, [this] { moveChosenRow(1); }));
  form->addCommand("恢复缺省", Action(this, &PeriodSettingsPage::OnDefZqlb));
  return form;
}

void PeriodSettingsPage::viewDidAppear() {
  for (PeriodListEditor* editor : m_editors) editor->reload();
}

void PeriodSettingsPage::changeScheme() {
  if (!isViewLoaded()) return;
  for (PeriodListEditor* editor : m_editors) editor->changeScheme();
}

void PeriodSettingsPage::moveChosenRow(int step) {
  m_editors.at(std::size_t(m_form->currentTab()))->moveChosenRow(step);
}

void PeriodSettingsPage::OnDefZqlb() {
  showAlert({.text = VyrUtil::F("您确定将周期恢复到系统缺省设置吗?\n(这样您设置的所有个性化周期将会丢失)"),
             .buttons = {VyrUtil::F("确定"), VyrUtil::F("取消")},
             .window = m_form->window()},
            this, [this](int button) {
              if (button != 0) return;
              for (PeriodListEditor* editor : m_editors) editor->OnUseDefZqlb();
            });
}
