#include "ui/widgets/overlay_scroll.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollArea>
#include <QTableView>

#include "ui/theme/colour_set.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/grid_rows.h"
#include "ui/widgets/paint.h"

// --- the scroller ---

SorvelScroller::SorvelScroller(Qt::Orientation orientation, const QString& colorClass, bool onPanel)
    : QScrollBar(orientation), m_colorClass(colorClass), m_isOnPanel(onPanel) {
  setAttribute(Qt::WA_OpaquePaintEvent, false);
  setContextMenuPolicy(Qt::PreventContextMenu);
  changescheme();
}

void SorvelScroller::changescheme() {
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  m_color = m_isOnPanel
                ? colors.GetColor2("SCGrid", "BackColor")
                : colors.GetColor2(m_colorClass == "clear" ? QString("SCGrid") : m_colorClass, "ScrollBarColor");
  if (!m_color.isValid()) m_color = VyrUtil::GetSkinScheme() == 0 ? Qt::darkGray : Qt::lightGray;
  update();
}

double SorvelScroller::knobLength() const {
  constexpr double kShortest = 24;
  const double page = std::max(1, pageStep());
  return std::min(track(), std::max(kShortest, track() * page / (page + maximum() - minimum())));
}

QRectF SorvelScroller::GetMyScrollerRect() const {
  const double range = std::max(1, maximum() - minimum());
  const double start = (track() - knobLength()) * (value() - minimum()) / range;
  constexpr double kThickness = kGridCellMargin - 1;  // in the margin of a table's cells, and touching no figures
  return orientation() == Qt::Horizontal ? QRectF(start, height() - kThickness, knobLength(), kThickness)
                                         : QRectF(width() - kThickness, start, kThickness, knobLength());
}

void SorvelScroller::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  FillRoundRect(painter, m_color, 2, GetMyScrollerRect());
}

// A press beside the knob brings the knob there.
void SorvelScroller::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  m_grip = along(event->position() - GetMyScrollerRect().topLeft());
  if (m_grip < 0 || m_grip > knobLength()) m_grip = knobLength() / 2;
  setSliderDown(true);
  mouseMoveEvent(event);
}

void SorvelScroller::mouseMoveEvent(QMouseEvent* event) {
  if (!isSliderDown()) return;
  const double share = (along(event->position()) - m_grip) / std::max(1.0, track() - knobLength());
  setValue(minimum() + int(std::lround(std::clamp(share, 0.0, 1.0) * (maximum() - minimum()))));
}

void SorvelScroller::mouseReleaseEvent(QMouseEvent*) { setSliderDown(false); }

// --- the view ---

SorvelScrollView::SorvelScrollView(const QString& colorClass, Scrollers scrollers) : m_colorClass(colorClass) {
  if (scrollers == Scrollers::both || scrollers == Scrollers::horizontal) m_horizontal = addScroller(Qt::Horizontal);
  if (scrollers == Scrollers::both || scrollers == Scrollers::vertical) m_vertical = addScroller(Qt::Vertical);
  changescheme();
}

SorvelScroller* SorvelScrollView::addScroller(Qt::Orientation orientation) {
  auto* scroller = new SorvelScroller(orientation, m_colorClass);
  scroller->setParent(this);
  scroller->setRange(0, 0);
  scroller->hide();
  return scroller;
}

void SorvelScrollView::setDocumentView(QWidget* content) {
  if (content == m_content) return;
  delete m_area;
  m_content = content;
  m_area = qobject_cast<QAbstractScrollArea*>(content);
  if (!content) return;
  if (!m_area) {
    auto* area = new QScrollArea;
    area->setWidget(content);
    area->setFocusPolicy(Qt::NoFocus);
    area->viewport()->setAutoFillBackground(false);
    content->setAutoFillBackground(false);
    m_area = area;
  }
  m_area->setParent(this);
  m_area->setFrameShape(QFrame::NoFrame);
  m_area->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  m_area->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  m_area->lower();
  m_area->show();
  follow(m_horizontal, m_area->horizontalScrollBar());
  follow(m_vertical, m_area->verticalScrollBar());
  tile();
}

void SorvelScrollView::follow(SorvelScroller* scroller, QScrollBar* bar) {
  if (!scroller) return;
  const auto copy = [this, scroller, bar] {
    const QSignalBlocker quiet(scroller);
    scroller->setRange(bar->minimum(), bar->maximum());
    scroller->setPageStep(bar->pageStep());
    scroller->setSingleStep(bar->singleStep());
    scroller->setValue(bar->value());
  };
  connect(bar, &QScrollBar::valueChanged, scroller, copy);
  // The page step changes with the range, before it or after it.
  connect(
      bar, &QScrollBar::rangeChanged, scroller,
      [this, copy, alive = QPointer<QScrollBar>(bar)] {
        if (!alive) return;
        copy();
        AutohidesSc(m_hidesScrollers);
      },
      Qt::QueuedConnection);
  connect(scroller, &QScrollBar::valueChanged, bar, &QScrollBar::setValue);
  copy();
}

QRectF SorvelScrollView::documentVisibleRect() const {
  if (!m_area) return {};
  const auto* table = qobject_cast<const QTableView*>(m_area.data());
  const QPointF offset = table ? QPointF(table->horizontalHeader()->offset(), table->verticalHeader()->offset())
                               : QPointF(m_area->horizontalScrollBar()->value(), m_area->verticalScrollBar()->value());
  return QRectF(offset, m_area->size() - QSize(0, headerOffset()));  // a hidden viewport keeps its former size
}

void SorvelScrollView::scrollTo(const QPointF& offset) {
  if (!m_area) return;
  const auto* table = qobject_cast<const QTableView*>(m_area.data());
  const bool countsRows = table && table->verticalScrollMode() == QTableView::ScrollPerItem;
  m_area->horizontalScrollBar()->setValue(pixelOf(offset.x()));
  m_area->verticalScrollBar()->setValue(pixelOf(offset.y()) /
                                        (countsRows ? table->verticalHeader()->defaultSectionSize() : 1));
}

int SorvelScrollView::headerOffset() const {
  const auto* table = qobject_cast<const QTableView*>(m_area.data());
  return table && !table->horizontalHeader()->isHidden() ? table->horizontalHeader()->sizeHint().height() : 0;
}

void SorvelScrollView::AutohidesSc(bool hides) {
  m_hidesScrollers = hides;
  if (!hides) tile();
  for (SorvelScroller* scroller : {m_horizontal, m_vertical})
    if (scroller) scroller->setVisible(!hides && scroller->maximum() > scroller->minimum());
}

void SorvelScrollView::changescheme() {
  setBackground(m_colorClass == "clear" ? QColor() : VyrColorSet::sharedInstance().GetColor(m_colorClass, "BackColor"));
  for (SorvelScroller* scroller : {m_horizontal, m_vertical})
    if (scroller) scroller->changescheme();
}

void SorvelScrollView::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  tile();
}

void SorvelScrollView::tile() {
  if (auto* element = dynamic_cast<Element*>(m_area.data()))
    element->setFrame(rect());
  else if (m_area)
    m_area->setGeometry(rect());
  if (m_vertical) m_vertical->setGeometry(width() - 10, headerOffset(), 10, height() - headerOffset());
  if (m_horizontal) m_horizontal->setGeometry(0, height() - 8, width() - 10, 8);
}
