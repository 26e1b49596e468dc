// The trades at the closing price that STAR and ChiNext allow from 15:05 to 15:30: a bar of volume for every minute,
// the price and the number of trades. It asks for them again and again while it is shown.
#pragma once

#include "platform/view.h"
#include "ui/charts/intraday/model/after_hours_minutes.h"
#include "ui/charts/parts/chart_labels.h"
#include "ui/shell/page/panel_life.h"

class VyrKcbPhZst : public View {
 public:
  explicit VyrKcbPhZst(const QRectF& frame = {});

  void InitWithGGInfos(const SecurityInfo& security);  // begins with an empty picture
  void ShowPhzst(std::span<const TickInfo> trades);

  const ChartLabels& labels() const { return m_labels; }  // as of the last paint

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void showEvent(QShowEvent*) override { m_life.setOnScreen(isVisible()); }
  void hideEvent(QHideEvent*) override { m_life.setOnScreen(isVisible()); }

 private:
  void FetchPhzstInfo();
  void OnPhZstReceive(const Answer& answer);

  double xOfMinute(int minute) const;
  double yOfRow(int row) const;
  void addLabel(const QString& text, const QRectF& frame, Qt::AlignmentFlag alignment, int fontSize);
  void drawGrid(Canvas& canvas) const;
  void drawBars(Canvas& canvas) const;

  PanelLife m_life;
  AfterHoursMinutes m_minutes;
  QRectF m_box;
  ChartLabels m_labels;
};
