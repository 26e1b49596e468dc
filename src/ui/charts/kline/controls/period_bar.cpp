/*
 * Shows the cells of a PeriodChoice as a strip and carries out the command of the cell or menu
 * entry that the user picks. The bar is its own delegate, so a click comes back to OnClick, which
 * either opens the list of further entries or hands the cell to run. From there a command goes to
 * the chart when it zooms or names a period, and otherwise to the chart's owner. The strip holds
 * no period of its own: the marked cell is derived from the chart's state each time.
 */
#include "ui/charts/kline/controls/period_bar.h"

#include <QMenu>

#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/parts/chart_colour_sets.h"
#include "ui/shell/core/core_object.h"

void popUpPeriods(View& view, const QPoint& at, const std::vector<EVyrSegDict1>& entries,
                  const std::function<void(const EVyrSegDict1&)>& choose) {
  if (entries.empty()) return;
  auto* menu = new QMenu(&view);
  menu->setAttribute(Qt::WA_DeleteOnClose);
  // The popup returns at once, so each action keeps its own copies of the entry and the callback.
  for (const EVyrSegDict1& entry : entries) menu->addAction(entry.name, &view, [choose, entry] { choose(entry); });
  menu->popup(view.mapToGlobal(at));
}

KlinePeriodBar::KlinePeriodBar(EVyrFxtView& chart)
    : EFxtSegment({}, &VyrCore::sharedInstance().GetFxtColorData()), m_chart(chart) {
  m_delegate = this;
  SetFontSize(14);
}

void KlinePeriodBar::ResetZqTitle(PeriodChoice choice) {
  m_choice = std::move(choice);
  setColours(&chartColourSet(m_chart.state().mode.landscape));
  setFrame(m_chart.state().layout.periodBar);
  // With 4 cells, 6 places and a width of 360, a cell is 60 wide and the last two places stay
  // empty. The 1 prevents a division by zero when there are no cells.
  SetSegWidth(int(frame().width()) / std::max({1, int(m_choice.cells.size()), m_choice.places}));
  markPeriod();
}

// Runs with every price update, so it must not disturb a click that is in progress.
void KlinePeriodBar::markPeriod() {
  const PeriodMarks marks = ResetZqSegment(m_choice, m_chart.state().period);
  QStringList shown;
  for (int cell = 0; cell < GetSegNum(); ++cell) shown << GetTitle(cell);
  // The strip is rebuilt only when a title differs, as when a period from the list gives its name
  // to the "More" cell.
  if (shown != marks.titles) ResetTitle(marks.titles, marks.current);
  SelSegment3(marks.current);
}

void KlinePeriodBar::OnClick(int, int index) {
  markPeriod();  // the strip has highlighted the clicked cell, even if it isn't a period
  // The cast turns a negative index into a huge number, so this one test rejects both ends.
  if (size_t(index) >= m_choice.cells.size()) return;
  const EVyrSegDict1& cell = m_choice.cells[size_t(index)];
  cell.html == barCommand::more ? OnZqClick(index) : run(cell);
}

void KlinePeriodBar::OnZqClick(int cell) {
  popUpPeriods(*this, tabFrame(cell).bottomLeft().toPoint(), m_choice.further,
               [this](const EVyrSegDict1& entry) { run(entry); });
}

void KlinePeriodBar::OnSelFz(int position) {
  if (size_t(position) < m_choice.further.size()) run(m_choice.further[size_t(position)]);
}

// The entry is a copy, so it stays valid even if the command leads to a new m_choice. A command
// that matches nothing below has no effect.
void KlinePeriodBar::run(EVyrSegDict1 entry) {
  const QString& command = entry.html;
  if (command == barCommand::zoomIn) return m_chart.OnAddView2();
  if (command == barCommand::zoomOut) return m_chart.OnSubView2();
  if (const auto period = periodNamed(command, entry.ncustomvalue)) return m_chart.choosePeriod(*period);

  const std::pair<QLatin1String, void (FxtDelegate::*)()> ofOwner[] = {
      {barCommand::trend, &FxtDelegate::switchToZst},
      {barCommand::fiveDays, &FxtDelegate::switchToZst2},
      {barCommand::underlying, &FxtDelegate::switchToBdFxt},
      {barCommand::previous, &FxtDelegate::SwitchPreFxt},
      {barCommand::next, &FxtDelegate::SwitchNextFxt}};
  for (const auto& [name, operation] : ofOwner) {
    if (command != name) continue;
    m_chart.CloseFxtCrosss();
    return send(m_chart.m_delegate, operation);
  }
}
