#include "ui/charts/kline/controls/period_bar.h"

#include <QMenu>

#include "ui/charts/kline/kline_chart.h"
#include "ui/shell/core/core_object.h"

KlinePeriodBar::KlinePeriodBar(EVyrFxtView& chart)
    : EFxtSegment({}, &VyrCore::sharedInstance().GetFxtColorData()), m_chart(chart) {
  m_delegate = this;
  SetFontSize(14);
}

void KlinePeriodBar::ResetZqTitle(PeriodChoice choice) {
  m_choice = std::move(choice);
  setFrame(m_chart.state().layout.periodBar);
  SetSegWidth(int(frame().width()) / std::max({1, int(m_choice.cells.size()), m_choice.places}));
  markPeriod();
}

// The chart is prepared with every price; a click that is under way must survive that.
void KlinePeriodBar::markPeriod() {
  const PeriodMarks marks = ResetZqSegment(m_choice, m_chart.state().period);
  QStringList shown;
  for (int cell = 0; cell < GetSegNum(); ++cell) shown << GetTitle(cell);
  if (shown != marks.titles) ResetTitle(marks.titles, marks.current);
  SelSegment3(marks.current);
}

void KlinePeriodBar::OnClick(int, int index) {
  markPeriod();  // the strip has marked the cell, which may be no period
  if (size_t(index) >= m_choice.cells.size()) return;
  const QString command = m_choice.cells[size_t(index)].html;
  command == barCommand::more ? OnZqClick(index) : run(command);
}

void KlinePeriodBar::OnZqClick(int cell) {
  if (m_choice.further.empty()) return;
  auto* menu = new QMenu(this);
  menu->setAttribute(Qt::WA_DeleteOnClose);
  for (int position = 0; const EVyrSegDict1& entry : m_choice.further)
    menu->addAction(entry.name, this, [this, position = position++] { OnSelFz(position); });
  menu->popup(mapToGlobal(tabFrame(cell).bottomLeft().toPoint()));
}

void KlinePeriodBar::OnSelFz(int position) {
  if (size_t(position) < m_choice.further.size()) run(QString(m_choice.further[size_t(position)].html));
}

void KlinePeriodBar::run(const QString& command) {
  if (command == barCommand::zoomIn) return m_chart.OnAddView2();
  if (command == barCommand::zoomOut) return m_chart.OnSubView2();
  if (const auto period = periodNamed(command)) return m_chart.choosePeriod(*period);

  const std::pair<QLatin1String, void (FxtDelegate::*)()> ofOwner[] = {
      {barCommand::trend, &FxtDelegate::switchToZst},
      {barCommand::fiveDays, &FxtDelegate::switchToZst2},
      {barCommand::previous, &FxtDelegate::SwitchPreFxt},
      {barCommand::next, &FxtDelegate::SwitchNextFxt}};
  for (const auto& [name, operation] : ofOwner) {
    if (command != name) continue;
    m_chart.CloseFxtCrosss();
    return send(m_chart.m_delegate, operation);
  }
}
