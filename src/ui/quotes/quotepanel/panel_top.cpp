/*
 * Writes the upper part of the quote panel into a PanelPicture as images and texts with their
 * click actions; nothing is painted here. addPanelTop picks one of three layouts by the panel's
 * form, and each layout puts its pieces together with the same private helpers. Figures come
 * through the configured positions 0 to 2, so a position without an item gives an empty text.
 * Helpers that add a left-aligned text return where it ends, and the next piece is placed from
 * there, so the order of these calls matters.
 */
#include "ui/quotes/quotepanel/panel_top.h"

#include "securities/name_marks.h"
#include "settings/screen_texts.h"
#include "ui/quotes/quotepanel/figure_colours.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/layout_metrics.h"
#include "ui/theme/ui_colours.h"

namespace {

constexpr int kPricePosition = 0, kChangePosition = 1, kPercentPosition = 2;
constexpr double kMarkGap = 5, kButtonMargin = 4;  // buttons take clicks a little around their image
constexpr double kLineSplit = 220, kLineTipWidth = 180;
constexpr int kSmallestTip = 8;  // what doesn't fit then is shortened

// The letters are indexed by the value of the enumerator, so they must stay in the order of
// StatusMark.
QString imageOf(StatusMark mark) {
  constexpr const char* names[] = {"r", "t", "k", "c", "z"};
  return QString::fromLatin1(names[int(mark)]);
}

// Lives only for one call of addPanelTop: it keeps references to the picture, the state and the
// theme, and copies none of them.
class TopWriter {
 public:
  TopWriter(PanelPicture& picture, const PanelState& panel, const PanelTheme& theme)
      : m_picture(picture), m_panel(panel), m_colours(theme.colours), m_sizes(theme.sizes), m_columns(panel, m_sizes) {}

  void addClassic() {
    const double left = m_columns.left, top = m_columns.top, width = m_columns.priceWidth;
    addBand(std::trunc(m_sizes.GGHQ3_SpaceTop / 2 + m_sizes.GGHQ2_FontNumHeight + secondValueTop(m_sizes)));
    QRectF price(left, top + 5, width, m_sizes.GGHQ1_FontPriceHeight);
    // Only the left edge moves, so the price gets narrower. The change and the tip take their
    // frames from `price` and move along with it, which is why the marks come first.
    if (m_panel.stacksMarks && !m_panel.marks.empty()) price.setLeft(addMarkColumn(price.top() + 5));
    addPrice(price, {m_sizes.GGHQ1_FontPrice, m_sizes.GGHQ1_FontPriceBold},
             m_panel.stacksMarks ? Qt::AlignHCenter : Qt::AlignLeft, PanelClick::expand);
    addChange({price.left(), m_sizes.GGHQ1_FontPriceHeight + top + m_sizes.GGHQ1_Space, price.width(),
               m_sizes.GGHQ1_FontUpDownHeight},
              Qt::AlignHCenter, PanelClick::expand);
    addTip(m_panel.tip.tip, {price.left(), 1, price.width(), 12}, 10, m_colours.GGHQ3_NameColor, Qt::AlignHCenter,
           PanelClick::expand);

    // The button is centred eleven twelfths of the way across the space between the edges, plus 8.
    // With a layout width of 320 and an edge of 10, `half` is 150 and the centre lies at 10 + 275
    // + 8 = 293.
    const double half = std::trunc((m_panel.layoutWidth() - 2 * m_sizes.GGHQ1_Edge) / 2);
    addWatchButton(
        {m_sizes.GGHQ1_Edge + half * 11 / 6 + 8, (secondValueTop(m_sizes) + m_sizes.GGHQ2_FontNumHeight) / 2});
    // The compact layout shows no grid, so it ends before the area that unfolds one.
    if (m_panel.isCompact) return addCompactButton();
    // A click in the blank area below the change unfolds the grid too.
    if (m_panel.items.rows > 0)
      m_picture.texts.push_back(
          {.frame = {left, secondValueTop(m_sizes) + 1, width - left - 5, m_sizes.GGHQ2_FontNumHeight - 1},
           .click = PanelClick::expand});
  }

  void addHead() {
    constexpr double markSize = 20, markTop = 81;
    const double left = m_columns.left;
    // The band stops at the separator when grid rows follow, and otherwise fills the whole height.
    addBand(gridRows(m_panel) > 0 ? separatorTop() : contentHeightOf(m_panel, m_sizes));
    addName({left, m_columns.top, 230, 33}, {m_sizes.GGHQ1_FontName, m_sizes.GGHQ1_FontNameBold});
    const double priceEnd = addPrice({left, 41, double(m_columns.priceWidth), m_sizes.GGHQ1_FontPriceHeight},
                                     {m_sizes.GGHQ1_FontPrice, m_sizes.GGHQ1_FontPriceBold});
    // Starts 15 after the end of the price as fitted, so a longer price pushes the change to the
    // right.
    addChange({priceEnd + 15, 52, 120, 17});

    double x = left;
    for (const StatusMark mark : m_panel.marks) {
      m_picture.images.push_back({.name = imageOf(mark), .frame = {x, markTop, markSize, markSize}});
      x += markSize + kMarkGap;
    }
    // The tip takes what the marks leave: each one moves it 25 to the right, and without marks it
    // begins at the left edge.
    addDelayTip(m_panel.tip.tip, {x, markTop + 2, m_panel.layoutWidth() - x - m_sizes.GGHQ1_Edge, 17});

    const QSizeF button = panelImageSize("ggadd");
    // The layout is never narrower than 320, but the panel can be. On the stock page a width of
    // 400 gives 385; a width of 300 gives 295 instead of 305, which would lie outside the panel.
    const double right = std::min(m_panel.layoutWidth() - (m_panel.onStockPage ? 15 : 5), m_panel.width - 5);
    addWatchButton({right - button.width() / 2, 48 + button.height() / 2});  // clear of the arrow that unfolds the pane
    if (m_panel.form == PanelForm::expandable && !m_panel.isCompact) addToggle();
  }

  void addLine() {
    const double left = m_columns.left, width = kLineSplit - 2 * left;
    addBand(m_panel.height);
    const PanelFont nameFont(m_sizes.GGHQ1_FontName5, m_sizes.GGHQ1_FontName5Bold);
    const double nameEnd = addName({left, 1, width, 23}, nameFont);
    const EVyrSinHqInfo& quote = m_panel.quote;
    const std::string_view marks =
        securities::nameMarks(quote.gpname.toStdString(), quote.setcode, quote.gpcode.toStdString(),
                              std::uint32_t(quote.zqflag), quote.dspectype);
    m_picture.texts.push_back({QString::fromUtf8(marks.data(), qsizetype(marks.size())),
                               {nameEnd + 10, 1, kLineSplit - nameEnd - 10, 23},
                               nameFont,
                               GetHqColor2(m_colours, 1)});
    const double priceEnd = addPrice({left, 23, width, 23}, {m_sizes.GGHQ1_FontPrice5, m_sizes.GGHQ1_FontPriceBold});
    // Price and change share the part left of 220. A price that ends at 150 leaves 55 for the
    // change, whose font then shrinks to fit.
    addChange({priceEnd + 15, 27, std::min(120.0, kLineSplit - priceEnd - 15), 17});

    // The right part starts at 220 and is 180 wide, with the same margin on both sides: for a
    // margin of 10 the texts begin at 230 and are 160 wide.
    const double tipLeft = left + kLineSplit, tipWidth = kLineTipWidth - 2 * left;
    addDelayTip(m_panel.tip.tip, {tipLeft, m_columns.top, tipWidth, 21 - m_columns.top});
    addDelayTip(m_panel.tip.phase, {tipLeft, 28, tipWidth, 16});
  }

 private:
  double separatorTop() const { return gridTop(m_panel, m_sizes) - 4; }

  // Without a security it would stand there as an empty block.
  void addBand(double height) {
    if (m_panel.quote.gpcode.isEmpty()) return;
    m_picture.images.push_back({.name = "bkg_hggg_top", .frame = {0, 0, m_panel.width, height}, .isStretched = true});
  }

  // An unconfigured position is no error: it gives an empty text here and the neutral colour in
  // `colourAt`.
  QString valueAt(int position) const {
    const PanelItem* item = m_panel.items.at(position);
    return item ? showValue(item->column, m_panel.quote, m_panel.context) : QString();
  }

  QColor colourAt(int position) const {
    const PanelItem* item = m_panel.items.at(position);
    return item ? GetTextColor2(m_colours, item->column, m_panel.quote, m_panel.items.industryBlock)
                : m_colours.GGHQ1_Level;
  }

  // Where a text that begins at the left of its frame ends.
  double addText(PanelText text) {
    // Measured before the text is moved into the picture, since `text` can't be relied on
    // afterwards.
    const double end = text.frame.x() + text.font.widthOf(text.text);
    m_picture.texts.push_back(std::move(text));
    return end;
  }

  double addName(const QRectF& frame, const PanelFont& font) {
    // The outer trim removes the blank that would remain if either the name or the code is empty.
    const QString name = (VyrUtil::F(m_panel.quote.gpname).trimmed() + u' ' + m_panel.quote.gpcode).trimmed();
    return addText({name, frame, font.fitted(name, frame.width()), m_colours.GGHQ1_NameColor});
  }

  double addPrice(const QRectF& frame, const PanelFont& font, Qt::Alignment alignment = Qt::AlignLeft,
                  PanelClick click = PanelClick::none) {
    const QString price = valueAt(kPricePosition);
    // `GGHQ1_WidthMax` limits the price even in a wider frame.
    return addText({price, frame, font.fitted(price, std::min(frame.width(), m_sizes.GGHQ1_WidthMax)),
                    colourAt(kPricePosition), alignment, click});
  }

  void addChange(const QRectF& frame, Qt::Alignment alignment = Qt::AlignLeft, PanelClick click = PanelClick::none) {
    // Trimming removes the two blanks when one of the figures is empty, as the percentage is for a
    // suspended security. The whole text takes the colour of the percentage.
    const QString change =
        (withPlusSign(valueAt(kChangePosition)) + "  " + withPlusSign(valueAt(kPercentPosition))).trimmed();
    const PanelFont font(m_sizes.GGHQ1_FontUpDown, m_sizes.GGHQ1_FontUpDownBold);
    addText({change, frame, font.fitted(change, frame.width()), colourAt(kPercentPosition), alignment, click});
  }

  void addTip(const QString& text, const QRectF& frame, double size, const QColor& colour, Qt::Alignment alignment,
              PanelClick click = PanelClick::none) {
    const QString tip = VyrUtil::F(text);
    const PanelFont font = PanelFont(size, m_sizes.GGHQ1_FontDelayBold).fitted(tip, frame.width(), kSmallestTip);
    addText({tip, frame, font, colour, alignment, click});
  }

  void addDelayTip(const QString& text, const QRectF& frame) {
    addTip(text, frame, m_sizes.GGHQ1_FontDelay, m_colours.GGHQ1_DelayTxtColor, Qt::AlignLeft);
  }

  // One below the other, closer when they are many. Gives the column's right edge.
  double addMarkColumn(double top) {
    const double size = panelImageSize(imageOf(StatusMark::margin)).height();
    // How far the top of the last mark may lie below the first so that it ends 5 above the grid.
    // With the grid at 100, marks of 14 and a start at 21, that is 60.
    const double room = gridTop(m_panel, m_sizes) - kMarkGap - size - top;
    // Five marks in a room of 60 stand 15 apart instead of 19. The lower bound of 1 keeps a single
    // mark from dividing by zero.
    const double step = std::min(size + kMarkGap, std::trunc(room / std::max(1.0, double(m_panel.marks.size()) - 1)));
    for (const StatusMark mark : m_panel.marks) {
      m_picture.images.push_back({.name = imageOf(mark), .frame = {m_columns.left, top, size, size}});
      top += step;
    }
    return m_columns.left + size;
  }

  void addButton(const QString& image, const QPointF& centre, PanelClick click) {
    // The image isn't stretched, so the margin of 4 on each side enlarges the clickable frame and
    // not the picture.
    QRectF frame({}, panelImageSize(image) + QSizeF(2 * kButtonMargin, 2 * kButtonMargin));
    frame.moveCenter(centre);
    m_picture.images.push_back({.name = image, .frame = frame, .click = click});
  }

  void addWatchButton(const QPointF& centre) {
    if (m_panel.isWatched)
      addButton(*m_panel.isWatched ? QString("ggcancel") : QString("ggadd"), centre, PanelClick::watchList);
  }

  void addCompactButton() {
    // The button is centred between a point 10 short of three quarters of the area beside the
    // price and the right edge of the panel.
    const double left = m_columns.besideLeft + m_columns.besideWidth * 0.75 - 10;
    addButton(m_panel.isCompactButtonDown ? QString("bsinfobtn2") : QString("bsinfobtn1"),
              {(left + m_panel.width) / 2, m_panel.height / 2}, PanelClick::compactView);
  }

  void addToggle() {
    constexpr double width = 60, height = 14;
    // The arrow stands on the bottom edge. Folded with a tip row, the panel is 124 high and the
    // arrow's frame begins at 110.
    m_picture.images.push_back(
        {.name = m_panel.isExpanded ? QString("tripup") : QString("tripdown"),
         .frame = {(m_panel.width - width) / 2, contentHeightOf(m_panel, m_sizes) - height, width, height},
         .click = PanelClick::expand});
    // While the grid is folded there is nothing to separate.
    if (gridRows(m_panel) == 0) return;
    m_picture.separator = QLineF(0, separatorTop(), m_panel.width, separatorTop());
    m_picture.separatorColour = VyrColorSet::sharedInstance().GetColor("TOPBAR", "SpanColor");
  }

  PanelPicture& m_picture;
  const PanelState& m_panel;
  const ColourInfo& m_colours;
  const PositionInfo& m_sizes;
  // Must stay below `m_sizes`: members are initialised in the order of their declaration, and this
  // one is built from `m_sizes`.
  const PanelColumns m_columns;
};

}  // namespace

void addPanelTop(PanelPicture& picture, const PanelState& panel, const PanelTheme& theme) {
  TopWriter writer(picture, panel, theme);
  // Tested first because IsNewBaseMode holds for `line` too.
  if (panel.form == PanelForm::line)
    writer.addLine();
  else if (IsNewBaseMode(panel.form))
    writer.addHead();
  else
    writer.addClassic();
}
