/*
 * Turns the state of the quote panel into positioned texts and images, which it appends to a
 * `PanelPicture`; nothing is painted here. `addFigures` makes one writer, which works out the
 * columns of the panel's top once and then adds the figures beside the price, the extra columns
 * and the grid. For an occupied place the writer takes the text from `showValue` and lays it out
 * with `addStacked` (caption over value) or `addCell` (both on one line). These end in
 * `addFitted`, or in `addIndustryPair` for an industry and its change.
 */
#include "ui/quotes/quotepanel/quote_grid.h"

#include "platform/base/values.h"
#include "securities/market_numbers.h"
#include "settings/screen_texts.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/quotes/quotepanel/figure_colours.h"
#include "ui/theme/layout_metrics.h"
#include "ui/theme/ui_colours.h"

namespace {

using securities::Kind;

// Holds references to the picture, the panel state and the theme's two tables, so it must not
// outlive them; `addFigures` keeps it on the stack for one call.
class FigureWriter {
 public:
  FigureWriter(PanelPicture& picture, const PanelState& panel, const PanelTheme& theme)
      : m_picture(picture), m_panel(panel), m_colours(theme.colours), m_sizes(theme.sizes), m_columns(panel, m_sizes) {}

  // `isWatched` is an optional: testing it asks whether there is a watch button, not whether the
  // security is on the list. The button needs room in both cases.
  void addBesidePrice() {
    if (m_panel.items.industryBlock) return addIndustryBlock();
    constexpr int watchButtonRoom = 32;
    const int room = m_columns.besideWidth;
    // With a room of 200 the step is 50 in the compact layout, 66.7 beside extra columns, and
    // otherwise 100, or trunc(168 / 2) = 84 when the watch button takes its 32.
    const double step = m_panel.isCompact ? room / 4.0
                        : m_panel.items.extraColumns.empty()
                            ? std::trunc((room - (m_panel.isWatched ? watchButtonRoom : 0)) / 2.0)
                            : room / 3.0;
    for (int place = 0; place < (m_panel.isCompact ? 6 : 4); ++place) {
      // Places 0 to 3 fill two rows of two; 4 and 5, which only the compact layout has, form a
      // third column. Place 3 is row 1, column 1; place 5 is row 1, column 2.
      const int row = place < 4 ? place / 2 : place - 4, column = place < 4 ? place % 2 : 2;
      if (const PanelItem* item = m_panel.items.at(PanelItems::kFirstBeside + place))
        addStacked(*item, row, m_columns.besideLeft + column * step, column == 0 ? step - m_sizes.GGHQ2_Edge : step, 1);
    }
  }

  // Outside the compact layout, both halves of the top are equally wide but for rounding, so this
  // is the last third beside the price. A `priceWidth` of 150 puts the texts 100 to the right of
  // `besideLeft`, in a width of 50 less the edge.
  void addExtraColumns() {
    const double left = m_columns.besideLeft + std::trunc(2 * m_columns.priceWidth / 3.0);
    for (const auto& [row, item] : m_panel.items.extraColumns)
      addStacked(item, row, left, std::trunc(m_columns.priceWidth / 3.0) - m_sizes.GGHQ1_Edge, 0);
  }

  void addGrid() {
    const double edge = m_sizes.GGHQ3_Edge, gap = m_sizes.GGHQ3_Space2;
    // Three equal columns with two gaps. A layout width of 400, an edge of 10 and a gap of 5 give
    // trunc(365 / 3) = 121, with columns at 10, 136 and 262.
    const double width = std::trunc((m_panel.layoutWidth() - 2 * edge - 5 - 2 * gap) / 3);
    const double rowStep = std::trunc(m_sizes.GGHQ3_FontNameHeight + m_sizes.GGHQ3_Space1);
    const double top = gridTop(m_panel, m_sizes);
    // Items are numbered row by row: row 2, column 1 is `kFirstInGrid` + 7. A place without an
    // item stays blank, and the others don't move up.
    for (int row = 0; row < gridRows(m_panel); ++row)
      for (int column = 0; column < 3; ++column)
        if (const PanelItem* item = m_panel.items.at(PanelItems::kFirstInGrid + 3 * row + column))
          addCell(*item, {std::trunc(edge) + column * (width + gap), top + row * rowStep, width,
                          m_sizes.GGHQ3_FontNameHeight});
  }

 private:
  QString valueOf(QuoteColumn column) const { return showValue(column, m_panel.quote, m_panel.context); }
  QColor besideColour(QuoteColumn column) const {
    return GetTextColor(m_colours, column, m_panel.quote, m_panel.items.industryBlock);
  }
  PanelFont besideCaptionFont() const { return {m_sizes.GGHQ2_FontName, m_sizes.GGHQ2_FontNameBold}; }
  PanelFont besideValueFont() const { return {m_sizes.GGHQ2_FontNum, m_sizes.GGHQ2_FontNumBold}; }

  // An industry that isn't shown as a pair has no caption, only its name as the value. The
  // reference of a ZQOTHER bond in Shanghai loses its caption too.
  QString captionOf(const PanelItem& item) const {
    const bool lacksReference = item.column == QuoteColumn::bondReference &&
                                m_panel.context.bondKind == Kind::ZQOTHER &&
                                m_panel.quote.setcode == securities::kShanghai;
    return lacksReference || item.column == QuoteColumn::industry ? QString() : VyrUtil::F(item.caption);
  }

  // Such a cell has the industry's name for a caption and its change for a value.
  bool isIndustryPair(const PanelItem& item) const {
    return item.column == QuoteColumn::industry && !m_panel.items.industryBlock && m_panel.context.kind != Kind::BGG;
  }

  // Both texts carry the industry click, so that either opens it. Without a name nothing is added,
  // not even the change.
  void addIndustryPair(const QRectF& nameFrame, const QRectF& changeFrame, Qt::Alignment changeAlignment,
                       int smallestName) {
    const QString name = valueOf(QuoteColumn::industry);
    if (name.isEmpty()) return;
    const QString change = withPlusSign(valueOf(QuoteColumn::industryChange));
    m_picture.texts.push_back({name, nameFrame, besideCaptionFont().fitted(name, nameFrame.width(), smallestName),
                               besideColour(QuoteColumn::industry), Qt::AlignLeft, PanelClick::industry});
    m_picture.texts.push_back({change, changeFrame, besideValueFont().fitted(change, changeFrame.width()),
                               besideColour(QuoteColumn::industryChange), changeAlignment, PanelClick::industry});
  }

  // In a font that fits, made smaller by `shrink` points.
  void addFitted(PanelText text, int shrink) {
    // The shrinking comes after the fitting: a text that fits at 14 points with a `shrink` of 1
    // ends at 13, even if it had room to spare.
    text.font = text.font.fitted(text.text, text.frame.width());
    text.font.size -= shrink;
    m_picture.texts.push_back(std::move(text));
  }

  // The caption above the value.
  void addStacked(const PanelItem& item, int row, double left, double width, int shrink) {
    const double toValue = m_sizes.GGHQ2_FontNameHeight + m_sizes.GGHQ2_Space1;
    // The value's top is rounded and the caption is placed back from it, so their distance stays
    // exact. With a top of 10 and a `toValue` of 17.5 the value stands at 27 and the caption at
    // 9.5. Any row but 0 counts as the second.
    const double valueTop = row == 0 ? std::trunc(m_columns.top + toValue) : secondValueTop(m_sizes);
    const QRectF caption(left, valueTop - toValue, width, m_sizes.GGHQ2_FontNameHeight);
    const QRectF value(left, valueTop, width, m_sizes.GGHQ2_FontNumHeight);
    if (isIndustryPair(item)) return addIndustryPair(caption, value, Qt::AlignLeft, 10);
    addFitted({captionOf(item), caption, besideCaptionFont(), m_colours.GGHQ2_NameColor}, shrink);
    addFitted({valueOf(item.column), value, besideValueFont(), besideColour(item.column)}, shrink);
  }

  // The caption at the left, the value at the right.
  void addCell(const PanelItem& item, const QRectF& frame) {
    // Of a frame 121 wide the name gets 61 and the change 60.
    const double half = std::trunc(frame.width() / 2);
    if (isIndustryPair(item))
      return addIndustryPair(frame.adjusted(0, 0, -half, 0), frame.adjusted(half, 0, 0, 0), Qt::AlignRight, 8);
    addFitted({captionOf(item), frame, {m_sizes.GGHQ3_FontName, m_sizes.GGHQ3_FontNameBold}, m_colours.GGHQ3_NameColor},
              0);
    // This reference is good only until the next text is appended. Its last use is in building the
    // argument below, before `addFitted` grows the vector. The value gets what the caption leaves:
    // of 120 with a caption of 30, it must fit into 90.
    const PanelText& caption = m_picture.texts.back();
    addFitted({valueOf(item.column),
               frame.adjusted(caption.font.widthOf(caption.text), 0, 0, 0),
               {m_sizes.GGHQ3_FontNum, m_sizes.GGHQ3_FontNumBold},
               GetTextColor2(m_colours, item.column, m_panel.quote, m_panel.items.industryBlock),
               Qt::AlignRight},
              0);
  }

  // Of a share its industry and how that moves, of a sector how many members rise and fall.
  void addIndustryBlock() {
    // For a share, `lower` may be missing: the change is then empty and takes the plain number
    // colour. A sector shows its falling members in either case.
    const PanelItem* upper = m_panel.items.at(PanelItems::kIndustry);
    const PanelItem* lower = m_panel.items.at(PanelItems::kIndustryChange);
    const bool isSector = !isMainlandShare(m_panel.context.kind);
    const QString name = isSector ? VyrUtil::F("涨 ") + valueOf(QuoteColumn::risingMembers) : valueOf(upper->column);
    const QString change = isSector ? VyrUtil::F("跌 ") + valueOf(QuoteColumn::fallingMembers)
                           : lower  ? withPlusSign(valueOf(lower->column))
                                    : QString();
    // A share whose industry is unknown gets no plate at all.
    if (name.isEmpty()) return;

    const double side = std::trunc(m_sizes.GGHQ22_ImgWidth);
    // Beside a watch button the plate is centred in the first two thirds of the width. For a
    // `priceWidth` of 150 and a side of 60 its offset is 20 instead of 45.
    const double room = m_columns.priceWidth * (m_panel.isWatched ? 2.0 / 3 : 1);
    const QRectF plate(std::trunc(m_columns.left + m_columns.priceWidth + (room - side) / 2), m_columns.top, side,
                       side);
    // `OnclickHy` acts only for mainland shares, so a sector's plate takes no click.
    const PanelClick click = isSector ? PanelClick::none : PanelClick::industry;
    const double middle = plate.center().y(), gap = m_sizes.GGHQ22_SpaceIndustry / 2;
    m_picture.images.push_back({.name = "syp", .frame = plate, .click = click, .isStretched = true});
    addFitted({name,
               {plate.x(), middle - gap - m_sizes.GGHQ22_FontNameHeight, side, m_sizes.GGHQ22_FontNameHeight},
               besideValueFont(),
               besideColour(upper->column),
               Qt::AlignHCenter},
              1);
    addFitted({change,
               {plate.x(), middle + gap, side, m_sizes.GGHQ22_FontUpDownHeight},
               besideValueFont(),
               lower ? besideColour(lower->column) : m_colours.GGHQ2_NumColor,
               Qt::AlignHCenter},
              1);
  }

  PanelPicture& m_picture;
  const PanelState& m_panel;
  const ColourInfo& m_colours;
  const PositionInfo& m_sizes;
  // Must stay below `m_sizes`: members are initialised in the order of their declaration, and this
  // one is computed from the sizes.
  const PanelColumns m_columns;
};

}  // namespace

// A layout width of 325 and an edge of 10 leave a room of 300: 150 and 150, or 100 and 200 in the
// compact layout.
PanelColumns::PanelColumns(const PanelState& panel, const PositionInfo& sizes)
    : left(std::trunc(sizes.GGHQ1_Edge)), top(std::trunc(sizes.GGHQ1_SpaceTop)) {
  const double room = panel.layoutWidth() - 2 * sizes.GGHQ1_Edge - 5;
  priceWidth = int(room / (panel.isCompact ? 3 : 2));
  besideWidth = int(room - priceWidth);
  besideLeft = std::trunc(left + priceWidth + sizes.GGHQ2_Edge);
}

void addFigures(PanelPicture& picture, const PanelState& panel, const PanelTheme& theme) {
  FigureWriter writer(picture, panel, theme);
  if (!IsNewBaseMode(panel.form)) writer.addBesidePrice();
  writer.addExtraColumns();
  writer.addGrid();
}

// “1.25” becomes “+1.25”; “0.00” and “-0.80” come back unchanged.
QString withPlusSign(const QString& figure) { return doubleOf(figure) > 0.00001 ? QLatin1Char('+') + figure : figure; }
