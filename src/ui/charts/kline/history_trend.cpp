/*
 * Places and fills the floating window with the trend of a past day, and keeps chart and window in
 * step. The window controller is shared, so m_isOpen records whether this chart has it open. A
 * date goes from the chart to the trend through showDay, while closing and steps to a neighbouring
 * day come back to the chart.
 */
#include "ui/charts/kline/history_trend.h"

#include <QScreen>
#include <algorithm>
#include <cmath>

#include "ui/charts/intraday/trend_host.h"
#include "ui/charts/kline/kline_chart.h"

QRectF historyFrame(const QRectF& screen, double barX) {
  constexpr double usualWidth = 776, leastWidth = 600, height = 480, fromBottom = 210, gap = 20;
  const double top = std::max(screen.top(), screen.bottom() - fromBottom - height), middle = screen.center().x();
  // On a screen from 0 to 1920 the middle is 960. A bar at 1400 is 440 away, more than 388 + 20,
  // so the window is centred. A bar at 1000 is too near, and the window runs from 204 to 980.
  if (std::abs(barX - middle) >= usualWidth / 2 + gap) return {middle - usualWidth / 2, top, usualWidth, height};

  const bool isAtLeft = barX > middle;
  const double room = (isAtLeft ? barX - screen.left() : screen.right() - barX) - gap;
  const double width = std::clamp(room, leastWidth, usualWidth);
  const double left =
      isAtLeft ? std::max(screen.left(), barX - gap - width) : std::min(barX + gap, screen.right() - width);
  return {left, top, width, height};
}

HistoryTrend::HistoryTrend(EVyrFxtView& chart) : m_chart(chart) {}

HistoryTrend::~HistoryTrend() {
  endLife();
  close();
}

void HistoryTrend::open(const SecurityInfo& security, int date) {
  if (!m_trend) {
    m_trend = std::make_unique<VyrZstView>(QRectF(0, 0, 200, 200));
    m_trend->SetZstMode(TrendForm::pastDay);
    m_trend->m_delegate = this;
  }
  const KlineState& state = m_chart.state();
  const QPointF bar(state.axis.centreOf(state.window.cursor), 0);
  VyrWindowController& window = VyrWindowController::sharedInstance();
  window.setM_delegate(this);
  window.SetWindowFrame(historyFrame(m_chart.screen()->availableGeometry(), m_chart.mapToGlobal(bar).x()));
  m_security = security;
  m_trend->InitWithGGInfos(security);
  // showDay does nothing while closed, so the flag comes first. The date is reset to 0 because an
  // unchanged one would be skipped, though the security may be another.
  m_isOpen = true;
  m_date = 0;
  showDay(date);
  window.RunFeModal_NoCenter(m_trend.get(), &m_chart);
}

void HistoryTrend::showDay(int date) {
  if (!m_isOpen || std::exchange(m_date, date) == date) return;
  VyrWindowController::sharedInstance().SetWindowTitle(
      m_security.name + " " + m_security.code +
      QString::asprintf("   历史走势图(%i年%i月%i日)", date / 10000, date / 100 % 100, date % 100));
  m_trend->SetHisDate(date);
  m_trend->OnRefZst();
}

void HistoryTrend::close() {
  // The flag falls before the window closes, so a callback to OnCloseWindowController during the
  // call doesn't tell the chart.
  if (std::exchange(m_isOpen, false)) VyrWindowController::sharedInstance().CloseWindow();
}

void HistoryTrend::changeScheme() {
  if (m_trend) m_trend->changeScheme();
}

void HistoryTrend::OnCloseWindowController() {
  if (std::exchange(m_isOpen, false)) m_chart.OnHistoryClosed();
}

void HistoryTrend::OnExitHisZst() {
  close();
  m_chart.OnHistoryClosed();
}

void HistoryTrend::dealTheDirection2(bool earlier) {
  if (m_isOpen) m_chart.stepCross(earlier);
}
