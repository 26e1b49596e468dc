/*
 * Shows the volume of each after-hours minute as a bar, with a caption for the last price and the
 * number of trades. `m_life` holds the security and sends the requests; an accepted answer is
 * condensed into `m_minutes`, and a redraw is asked for. `prepare` then derives the plot area and
 * the labels from these minutes, and `draw` relies on both, so it has to run after it.
 */
#include "ui/charts/intraday/after_hours_chart.h"

#include <algorithm>

#include "bridge/answer_record.h"
#include "marketdata/after_hours_trades.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr QMarginsF kBoxMargins(50, 35, 10, 25);  // volumes at the left, title above, times below
constexpr int kVolumeRows = 5, kMinutesAGroup = 3;
constexpr int kFirstMinute = AfterHoursMinutes::kFirstMinute;

// `minute` counts from 15:00, so 5 gives "15:05"; it has to stay below 60.
QString afterHoursTime(int minute) { return QString::asprintf("15:%02i", minute); }

}  // namespace

VyrKcbPhZst::VyrKcbPhZst(const QRectF& frame)
    : View(frame), m_life(Callback<>(this, &VyrKcbPhZst::FetchPhzstInfo), [] {
        // The setting is read at each call, so a change needs no new view; the lower bound keeps 0
        // from asking without pause.
        return double(std::max(1, VyrCore::sharedInstance().GetCustomSetting().nHQReflushTime));
      }) {}

void VyrKcbPhZst::InitWithGGInfos(const SecurityInfo& security) {
  // The security must be in place before `askNow`, because `FetchPhzstInfo` takes key and target
  // from it. Clearing in between keeps the former security's bars from showing under the new one.
  m_life.take(security);
  ShowPhzst({});
  m_life.askNow();
}

void VyrKcbPhZst::FetchPhzstInfo() {
  m_life.send(marketdata::AfterHoursRequest{.security = m_life.security().key()}, m_life.security().target(),
              {this, &VyrKcbPhZst::OnPhZstReceive});
}

void VyrKcbPhZst::OnPhZstReceive(const Answer& answer) {
  // The key is that of the security held when the answer arrives, which need not be the one that
  // was asked about.
  const auto record = recordAbout<marketdata::AfterHoursAnswer>(m_life.security().key(), answer);
  if (record && !record->cut) ShowPhzst(record->trades);  // the next answer comes soon
}

void VyrKcbPhZst::ShowPhzst(std::span<const TickInfo> trades) {
  m_minutes = afterHoursMinutesOf(trades);
  redraw();
}

double VyrKcbPhZst::xOfMinute(int minute) const {
  // With 10 groups on a width of 300, a minute takes 10, so the sixth after the first lies 60 from
  // the left edge. There must be at least one group.
  return m_box.left() + (minute - kFirstMinute) * m_box.width() / (kMinutesAGroup * m_minutes.groups());
}

double VyrKcbPhZst::yOfRow(int row) const { return m_box.top() + row * m_box.height() / kVolumeRows; }

void VyrKcbPhZst::addLabel(const QString& text, const QRectF& frame, Qt::AlignmentFlag alignment, int fontSize) {
  const QColor& colour = VyrCore::sharedInstance().GetFxtColorData().colorcfg().HQ_TIMECOLOR2;
  m_labels.push_back({.text = text, .frame = frame, .colour = colour, .fontSize = fontSize, .alignment = alignment});
}

void VyrKcbPhZst::prepare() {
  constexpr int axisFont = 11, titleFont = 13;
  // Comes first, as `xOfMinute` and `yOfRow` measure from this box.
  m_box = bounds() - kBoxMargins;
  m_labels.clear();
  for (int group = 0; group < m_minutes.groups(); ++group) {
    const int minute = kFirstMinute + group * kMinutesAGroup;
    // Labels are 40 wide and centred on their tick by the shift of 20; the first starts at its
    // tick instead.
    const QRectF frame(xOfMinute(minute) - (group == 0 ? 0 : 20), m_box.bottom() + 2, 40, kBoxMargins.bottom());
    addLabel(afterHoursTime(minute), frame, group == 0 ? Qt::AlignLeft : Qt::AlignHCenter, axisFont);
  }
  const double height = labelHeight(axisFont);
  // A scale of 100 is labelled 100, 80, 60, 40 and 20, from the top down. Below 5 a step would be
  // less than 1, so only the top gets a label.
  for (int row = 0; row < (m_minutes.scale >= kVolumeRows ? kVolumeRows : 1); ++row)
    addLabel(QString::number(m_minutes.scale - row * (m_minutes.scale / kVolumeRows)),
             {2, yOfRow(row) - (row == 0 ? 0 : height / 2), m_box.left() - 4, height}, Qt::AlignRight, axisFont);
  // Without a last bar there is no price to tell, so the axes keep their labels but the caption is
  // left out.
  if (m_minutes.lastBar() == 0) return;
  const QRectF title(10, 0, bounds().width() - 20, kBoxMargins.top());
  addLabel(afterHoursTime(m_minutes.lastBar()) + " 成交价: " + priceText(m_minutes.lastPrice, 2), title, Qt::AlignLeft,
           titleFont);
  addLabel("分笔数: " + QString::number(m_minutes.trades), title, Qt::AlignRight, titleFont);
}

void VyrKcbPhZst::draw(Canvas& canvas) {
  const ChartColours& colours = VyrCore::sharedInstance().GetFxtColorData().colorcfg();
  canvas.setFill(colours.HQ_BACKCOLOR);
  canvas.fillRect(rect());
  // The background is already filled here, so a view too small for the margins still covers what
  // lay beneath.
  if (m_box.isEmpty()) return;
  // `drawGrid` sets no stroke of its own and depends on this one.
  canvas.setStroke(colours.HQ_AXISCOLOR, 0.5);
  drawGrid(canvas);
  drawBars(canvas);
  paintLabels(canvas, m_labels);
}

void VyrKcbPhZst::drawGrid(Canvas& canvas) const {
  canvas.strokeRect(m_box);
  for (int row = 1; row < kVolumeRows; ++row) canvas.line(m_box.left(), yOfRow(row), m_box.right(), yOfRow(row));
  for (int step = 1; step < kMinutesAGroup * m_minutes.groups(); ++step) {
    const double x = xOfMinute(kFirstMinute + step);
    // Every third tick is longer and meets a time label from `prepare`.
    canvas.line(x, m_box.bottom(), x, m_box.bottom() + (step % kMinutesAGroup == 0 ? 6 : 4));
  }
  canvas.line(m_box.left(), bounds().bottom() - 1, m_box.right(), bounds().bottom() - 1);
}

void VyrKcbPhZst::drawBars(Canvas& canvas) const {
  canvas.setStroke(VyrCore::sharedInstance().GetColorInfo().GGKPanKou_VolumeColor, 3);
  // The index into `volumes` is itself the minute after 15:00, so entries before the first minute
  // are passed over.
  for (int minute = kFirstMinute; minute < int(m_minutes.volumes.size()); ++minute) {
    const auto volume = double(m_minutes.volumes[std::size_t(minute)]);
    if (volume <= 0) continue;
    // Keeps the thick strokes of the outermost minutes off the frame.
    const double x = std::min(std::max(xOfMinute(minute), m_box.left() + 5), m_box.right() - 5);
    // At a height of 102 and a scale of 1000, a volume of 500 gives 50. A volume of 3 gives 0.3
    // and is raised to 2 below, so that small trades remain visible.
    const double length = volume * (m_box.height() - 2) / double(m_minutes.scale);
    canvas.line(x, m_box.bottom() - 1, x, m_box.bottom() - std::max(length, 2.0));
  }
}
