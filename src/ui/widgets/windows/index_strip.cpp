#include "ui/widgets/windows/index_strip.h"

#include <QEvent>
#include <QFontMetricsF>
#include <vector>

#include "bridge/session_bridge.h"
#include "marketdata/base_quote.h"
#include "platform/base/notifications.h"
#include "securities/market_numbers.h"
#include "ui/services/app_services.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/ui_colours.h"
#include "ui/widgets/number_texts.h"
#include "ui/widgets/windows/window_notices.h"

using marketdata::QuoteField;

namespace {

struct Index {
  int market;
  const char* code;
  const char* name;
};
constexpr Index kTable[IndexStrip::kIndexes] = {{securities::kShanghai, "999999", "上证指数"},
                                                {securities::kShenzhen, "399001", "深证成指"},
                                                {securities::kShenzhen, "399006", "创业板指"},
                                                {securities::kShanghai, "000688", "科创50"}};

QByteArray requestBytes() {
  marketdata::BaseQuoteRequest request{.fields = {QuoteField::previousClose, QuoteField::open, QuoteField::last,
                                                  QuoteField::amount, QuoteField::decimals}};
  for (const Index& index : kTable) request.securities.push_back({index.market, index.code});
  return QByteArray::fromStdString(marketdata::write(request).value());
}

QColor changeColor(double change) {
  if (const ColourInfo* colors = appServices().GetColorInfo())
    return colors->GetUpDownColor("GGHQ1_PriceColor", panelDirectionOf(change));
  return VyrColorSet::sharedInstance().GetColor("GGHQ1", change > 0 ? "Up" : change == 0 ? "Level" : "Down");
}

using Piece = IndexStrip::Piece;

double widthOf(const std::vector<Piece>& pieces, const QFont& font) {
  const QFontMetricsF metrics(font);
  double width = 0;
  for (const Piece& piece : pieces) width += metrics.horizontalAdvance(piece.text) + piece.gap;
  return width;
}

// The largest size up to `size` at which no index runs into the next one.
int fittingSize(std::span<const std::vector<Piece>> places, int size) {
  for (const std::vector<Piece>& pieces : places)
    while (size > 9 && widthOf(pieces, systemFont(size)) > IndexStrip::kSlotWidth) --size;
  return size;
}

void drawInPlace(Canvas& canvas, double x, double height, const QFont& font, const std::vector<Piece>& pieces) {
  const QFontMetricsF metrics(font);
  const double y = (height - metrics.height()) / 2;
  for (const Piece& piece : pieces) {
    canvas.text(piece.text, QPointF(x, y), font, piece.color);
    x += metrics.horizontalAdvance(piece.text) + piece.gap;
  }
}

}  // namespace

IndexStrip::IndexStrip() {
  for (int i = 0; i < kIndexes; ++i) {
    auto* area = new VyrNSView({i * kSlotWidth, 0, kSlotWidth, 19});
    area->ntag = i + 1;
    area->setUserInteractionEnabled(true);
    area->setAction(this, &IndexStrip::OnClickView);
    addSubview(area);
    m_areas[size_t(i)] = area;
  }
  OnRefZsHq();
  m_timer = every(2.0, this, &IndexStrip::OnRefZsHq);
}

// Only whole places are shown.
void IndexStrip::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  for (VyrNSView* area : m_areas) area->setVisible(area->frame().right() <= frame.width());
}

void IndexStrip::OnRefZsHq() {
  static const QByteArray request = requestBytes();
  if (SessionMgrBridge* bridge = appServices().GetSessionMgr())
    bridge->CallRedirectJob(marketdata::BaseQuoteRequest::function, 0, 0, request, SessionType::quotes,
                            SessionCallParam(this, &IndexStrip::OnReceiveHq2));
}

void IndexStrip::OnReceiveHq2(const Answer& answer) {
  if (!answer.usable()) return;
  const auto quotes = marketdata::read<marketdata::BaseQuoteAnswer>(answer.keyData.toByteArray().toStdString());
  if (!quotes) return;
  onQuotes();
  for (const marketdata::QuoteRow& row : quotes->rows)
    for (size_t i = 0; i < kIndexes; ++i) {
      if (row.security != marketdata::SecurityKey{kTable[i].market, kTable[i].code}) continue;
      // Before the open an index stands at its previous close.
      const auto last = row.price(QuoteField::last), close = row.price(QuoteField::previousClose);
      m_quotes[i] = {QString::fromStdString(row.name), row.decimals(), last > 0 ? last : close, close,
                     row.value(QuoteField::amount)};
    }
  redraw();
}

// Once smaller, the letters stay so: a change that gains and loses a digit would make the whole strip jump.
void IndexStrip::prepare() { m_fontSize = fittingSize(shownPieces(), m_fontSize); }

void IndexStrip::draw(Canvas& canvas) {
  const auto places = shownPieces();
  const QFont font = systemFont(m_fontSize);
  for (int i = 0; i < kIndexes; ++i) drawInPlace(canvas, i * kSlotWidth, bounds().height(), font, places[size_t(i)]);
}

std::array<std::vector<IndexStrip::Piece>, IndexStrip::kIndexes> IndexStrip::shownPieces() const {
  const QColor captionColor = VyrColorSet::sharedInstance().GetColor("GGHQ3", "NameColor");
  std::array<std::vector<Piece>, kIndexes> places;
  for (int i = 0; i < kIndexes; ++i) {
    const auto& quote = m_quotes[size_t(i)];
    if (!quote || quote->name.isEmpty() || m_areas[size_t(i)]->isHidden()) continue;
    const double change = quote->price > 0 ? quote->price - quote->close : 0;
    const QColor color = changeColor(change);
    places[size_t(i)] = {{quote->name, captionColor, 5},
                         {priceText(quote->price, quote->decimals), color, 5},
                         {priceText(change, quote->decimals), color, 5},
                         {percentText(percentChange(quote->price, quote->close)), color, 10},
                         {quote->turnover > 0 ? turnoverText(quote->turnover) : QString("0"), captionColor, 10}};
  }
  return places;
}

void IndexStrip::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) redraw();
  View::changeEvent(event);
}

void IndexStrip::OnClickView(Element* area) {
  const Index& index = kTable[static_cast<VyrNSView*>(area)->ntag - 1];
  const QString code = QLatin1String(index.code);
  NotificationCenter::shared().post(
      notice::kOperSystem, nullptr,
      {{"MSGTYPE", "MSG_HISTORY"}, {"ZQCODE", code}, {"ZQSETCODE", QString::number(index.market)}});
  appServices().SWitchGgToZst(code, index.market, QString::fromUtf8(index.name));
}
