/*
 * Shows a fixed table of figures as captions and values and reports a clicked price to the page. A
 * new quote, frame, margin or colour scheme leads to showlabel, which rebuilds the whole picture
 * from `m_info` and redraws only if it differs. Clicks are answered from the stored picture, so
 * what is sent is the text on the screen.
 */
#include "ui/quotes/quotepanel/price_pick_panel.h"

#include <QMouseEvent>
#include <algorithm>

#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "ui/quotes/panels/panel_messages.h"
#include "ui/quotes/quotepanel/figure_colours.h"
#include "ui/shell/core/core_object.h"

namespace {

// Figures without a click action are only shown; a click on them finds no text and ends there.
struct PickFigure {
  const char* caption;
  QuoteColumn column;
  PanelClick click = PanelClick::none;
};

// Two in a row.
constexpr PickFigure kPickFigures[] = {
    {"昨收", QuoteColumn::previousClose, PanelClick::price},
    {"今开", QuoteColumn::open, PanelClick::price},
    {"涨停", QuoteColumn::limitUp, PanelClick::price},
    {"跌停", QuoteColumn::limitDown, PanelClick::price},
    {"最高", QuoteColumn::high, PanelClick::price},
    {"量比", QuoteColumn::volumeRatio},
    {"最低", QuoteColumn::low, PanelClick::price},
    {"市值", QuoteColumn::totalValue},
    {"现量", QuoteColumn::lastVolume},
    {"总量", QuoteColumn::volume},
    {"外盘", QuoteColumn::boughtAtAsk},
    {"内盘", QuoteColumn::soldAtBid},
    {"换手", QuoteColumn::turnoverRate},
    {"股本", QuoteColumn::totalCapital},
    {"净资", QuoteColumn::netAssetsPerShare},
    {"流通", QuoteColumn::floatCapital},
    {"收益", QuoteColumn::earningsPerShare},
    {"PE(动)", QuoteColumn::priceEarnings},
};

}  // namespace

void EVyrBaseInfoView_mini::SetTop(double margin) {
  m_ftop = margin;
  showlabel();
}

void EVyrBaseInfoView_mini::showBase(const EVyrSinHqInfo& quote) {
  m_info = quote;
  showlabel();
}

// The constructor calls this too, so a first picture of an empty quote exists before showBase.
void EVyrBaseInfoView_mini::changeScheme() {
  setBackground(VyrCore::sharedInstance().GetColorInfo().GGKPanKou_BackColor);
  showlabel();
}

void EVyrBaseInfoView_mini::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  showlabel();
}

void EVyrBaseInfoView_mini::showlabel() {
  constexpr double gap = 10, lowestRow = 10, rows = std::size(kPickFigures) / 2;
  const ColourInfo& colours = VyrCore::sharedInstance().GetColorInfo();
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  const double edge = sizes.GGKPanKou_Edge;
  const double width = (std::max(bounds().width(), 320.0) - 2 * edge - gap) / 3;
  // The table has nine rows: a height of 184 with margins of 2 gives 180 / 9 = 20 for each. Rows
  // never get lower than 10, so in a very low panel the last ones run past the bottom.
  const double height = std::max((bounds().height() - 2 * m_ftop) / rows, lowestRow);
  const PanelFont font(sizes.GGKPanKou_Font, sizes.GGKPanKou_FontBold);
  const FigureContext context = figureContextOf(m_info);

  PanelPicture picture;
  for (int place = 0; const auto& [title, column, click] : kPickFigures) {
    // Must be read before `place++` in the frame below. Place 3 gives row 1, column 1.
    const int row = place / 2;
    const QRectF frame(edge + place++ % 2 * (width + gap), m_ftop + row * height, width, height);
    const QString caption = VyrUtil::F(QString::fromUtf8(title)), value = showValue(column, m_info, context);
    picture.texts.push_back({caption, frame, font.fitted(caption, width / 2), colours.GGKPanKou_TxtColor});
    // The value may use what the caption leaves at full font size. Only the value carries the
    // click, and its frame spans the whole cell, so a click on the caption counts as well.
    picture.texts.push_back({value, frame, font.fitted(value, width - font.widthOf(caption)),
                             GetTextColor3(colours, column, m_info), Qt::AlignRight, click});
  }
  // Quotes that change none of these figures cost no repaint. `m_info` is already the new one by
  // then, so a click names the current security.
  if (picture == m_picture) return;
  m_picture = std::move(picture);
  redraw();
}

// A press does nothing; the point where the button is released decides.
void EVyrBaseInfoView_mini::mousePressEvent(QMouseEvent*) {}

void EVyrBaseInfoView_mini::mouseReleaseEvent(QMouseEvent* event) {
  const PanelText* price = m_picture.clickableTextAt(event->position());
  // The shown text is read back as a number, so a price that is missing or unknown sends nothing.
  if (event->button() != Qt::LeftButton || !price || !isPrice(doubleOf(price->text))) return;
  const ShownSecurity security =
      shownSecurityOf({.code = m_info.gpcode, .setcode = m_info.setcode, .name = m_info.gpname});
  send(vcdelegate, &VyrVCProtocol::OnPushVC, chosenPriceMessage(security, price->text, 0));
}
