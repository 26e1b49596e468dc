#include "ui/widgets/windows/index_strip.h"

#include <QEvent>
#include <QFontMetricsF>

#include "bridge/session_bridge.h"
#include "marketdata/base_quote.h"
#include "platform/notifications.h"
#include "ui/services/app_services.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/ui_colours.h"
#include "ui/widgets/number_texts.h"

using marketdata::QuoteField;

namespace {

struct Index {
  int market;
  const char* code;
  const char* name;
};
constexpr Index kTable[IndexStrip::kIndexes] = {
    {1, "999999", "上证指数"}, {0, "399001", "深证成指"}, {0, "399006", "创业板指"}, {1, "000688", "科创50"}};

QByteArray requestBytes() {
  marketdata::BaseQuoteRequest request{.fields = {QuoteField::previousClose, QuoteField::open, QuoteField::last,
                                                  QuoteField::amount, QuoteField::decimals}};
  for (const Index& index : kTable) request.securities.push_back({index.market, index.code});
  return QByteArray::fromStdString(marketdata::write(request));
}

QColor changeColor(double change) {
  const int flag = change > 0 ? 0 : change == 0 ? 2 : 3;
  if (const ColourInfo* colors = appServices().GetColorInfo()) return colors->GetUpDownColor("GGHQ1_PriceColor", flag);
  return VyrColorSet::sharedInstance().GetColor("GGHQ1", flag == 0 ? "Up" : flag == 2 ? "Level" : "Down");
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
  if (answer.failed() || answer.errCode != 0) return;
  const auto quotes = marketdata::read<marketdata::BaseQuoteAnswer>(answer.keyData.toByteArray().toStdString());
  if (!quotes) return;
  for (const marketdata::QuoteRow& row : quotes->rows)
    for (size_t i = 0; i < kIndexes; ++i) {
      if (row.security != marketdata::SecurityKey{kTable[i].market, kTable[i].code}) continue;
      m_quotes[i] = {QString::fromStdString(row.name), row.decimals(), row.price(QuoteField::last),
                     row.price(QuoteField::previousClose), row.value(QuoteField::amount)};
    }
  redraw();
}

void IndexStrip::draw(Canvas& canvas) {
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  const QFont font = systemFont(12);
  const QFontMetricsF metrics(font);
  const double y = (bounds().height() - metrics.height()) / 2;
  for (int i = 0; i < kIndexes; ++i) {
    const auto& quote = m_quotes[size_t(i)];
    double x = i * kSlotWidth;
    if (!quote || quote->name.isEmpty() || m_areas[size_t(i)]->isHidden()) continue;
    const auto write = [&](const QString& text, const QColor& color, double gap) {
      canvas.text(text, QPointF(x, y), font, color);
      x += metrics.horizontalAdvance(text) + gap;
    };
    const double change = quote->price > 0 ? quote->price - quote->close : 0;
    const QColor color = changeColor(change);
    write(quote->name, colors.GetColor("GGK", "NameColor"), 5);
    write(priceText(quote->price, quote->decimals), color, 5);
    write(priceText(change, quote->decimals), color, 5);
    write(percentText(percentChange(quote->price, quote->close)), color, 10);
    write(turnoverText(quote->turnover), colors.GetColor("GGHQ3", "NumColor"), 0);
  }
}

void IndexStrip::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) redraw();
  View::changeEvent(event);
}

void IndexStrip::OnClickView(Element* area) {
  const Index& index = kTable[static_cast<VyrNSView*>(area)->ntag - 1];
  const QString code = QLatin1String(index.code);
  NotificationCenter::shared().post(QStringLiteral("MSG_OPER_SYSTEM"), nullptr,
                                    {{"MSGTYPE", "MSG_HISTORY"}, {"ZQCODE", code}, {"ZQSETCODE", QString::number(index.market)}});
  appServices().SWitchGgToZst(code, index.market, QString::fromUtf8(index.name));
}
