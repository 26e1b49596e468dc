/*
 * Lays out the buttons and marks on a trend chart as labels that carry their own action, so that
 * whoever paints the labels can also handle the clicks. trendControls holds the chart's own
 * switches, ownerControls those that call back to the owner of the chart. The two lists are built
 * separately but share auctionSwitchFrame: the first puts the switch there, and the second starts
 * its row to the left of it. A change to that frame therefore moves both.
 */
#include "ui/charts/intraday/painting/controls.h"

#include "ui/charts/parts/image_buttons.h"
#include "ui/theme/skin_images.h"

namespace {

constexpr double kButtonHeight = 17;
constexpr double kBrokersOverlayWidth = 80;
constexpr char kAuctionTitle[] = "竞价";

// A button has either a border or a filled background, not both; an invalid colour stands for the
// one left out.
ChartLabel buttonLabel(const TrendPicture& picture, const QString& text, const QRectF& frame, const QColor& background,
                       const Callback<>& action) {
  const bool isFramed = picture.state.options.framesButtons;
  return {.text = text,
          .frame = frame,
          .colour = picture.theme.GGHQ4_LabTxtColor,
          .alignment = Qt::AlignHCenter,
          .background = isFramed ? QColor() : background,
          .border = isFramed ? picture.theme.GGHQ4_BtnFrameColor2 : QColor(),
          .action = action};
}

// The fraction is cut off before 10 points of padding are added, so a text 24.6 wide gives a
// button of 34.
double buttonWidth(const QString& text) { return int(labelWidth(text)) + 10; }

// The size is taken in device independent points, so an image with a higher pixel density does not
// come out larger. The click area reaches 6 points further at the sides and 2 above and below, as
// the arrows are small targets.
ChartLabel imageButton(const char* name, const QPointF& centre, const Callback<>& action) {
  ChartLabel button{.leftImage = VyrUtil::GetVyrSkinImg2("VyrCore", name), .action = action};
  button.frame.setSize(button.leftImage.deviceIndependentSize());
  button.frame.moveCenter(centre);
  button.clickArea = button.frame.adjusted(-6, -2, 6, 2);
  return button;
}

// In the row of the volume's caption, below the times.
void addDaySteps(ChartLabels& labels, const TrendGeometry& geometry, const TrendActions& actions) {
  const double y = geometry.volumePane().top() - kButtonHeight / 2;
  labels.push_back(imageButton("kleft", {geometry.right - 60, y}, actions.dayBefore));
  labels.push_back(imageButton("kright", {geometry.right - 18, y}, actions.dayAfter));
}

// Each arrow points the way that its edge will move. The arrows stand between two scale texts.
void addSideArrows(ChartLabels& labels, const TrendPicture& picture, const TrendActions& actions) {
  const TrendOptions& options = picture.state.options;
  // The auction area is included, so the left arrow stands at the outer edge of the chart rather
  // than where the trading day begins.
  const QRectF prices = picture.geometry.withAuction(picture.geometry.pricePane());
  const double y = prices.top() + 0.75 * prices.height();
  labels.push_back(
      imageButton(options.showsLeftPane ? "zstleft" : "zstright", {prices.left() + 6, y}, actions.foldLeft));
  labels.push_back(
      imageButton(options.showsRightPane ? "zstright" : "zstleft", {prices.right() - 6, y}, actions.foldRight));
}

}  // namespace

// With indicators the switch stands above the prices, otherwise in the upper right corner of the
// first lower pane. A chart without that pane gets an empty frame, which callers read as no
// switch.
QRectF auctionSwitchFrame(const TrendState& state, const TrendGeometry& geometry) {
  if (!state.offersAuction()) return {};
  const double width = buttonWidth(kAuctionTitle);
  // The broker's edition has no legend above the prices, and its buttons begin at the left.
  const double afterOverlay = state.options.offersOverlay && state.IsRightLay2() ? kBrokersOverlayWidth + 5 : 0;
  if (state.mode.showsIndicators())
    return {state.options.brokerEdition ? geometry.left + afterOverlay : geometry.right - width,
            geometry.pricePane().top() - kButtonHeight - 1, width, kButtonHeight};
  const QRectF pane = geometry.volumePane();
  return pane.isEmpty() ? QRectF() : QRectF(geometry.right - width - 2, pane.top() + 1, width, kButtonHeight);
}

ChartLabels trendControls(const TrendPicture& picture, const TrendActions& actions) {
  const TrendState& state = picture.state;
  const UiColours& theme = picture.theme;
  const QRectF& prices = picture.geometry.pricePane();
  ChartLabels labels;
  if (const QRectF frame = auctionSwitchFrame(state, picture.geometry); !frame.isEmpty()) {
    // The switch may have a background of its own in the theme; if that colour is not set, it
    // looks like the other buttons.
    const QColor& own = theme.GGHQ4_BidLabBackColor;
    labels.push_back(buttonLabel(picture, kAuctionTitle, frame, own.isValid() ? own : theme.GGHQ4_LabBackColor,
                                 actions.switchAuction));
  }
  if (state.offersAfterHours()) {
    const QString title = "盘后";
    // Kept above the lowest row of the price scale, which has its change at the same edge. With
    // the pane ending at 300 and a label height of 16, the button runs from 265 to 282.
    const double width = buttonWidth(title), aboveScaleText = prices.bottom() - labelHeight() - 2;
    labels.push_back(buttonLabel(picture, title,
                                 {prices.right() - width - 2, aboveScaleText - kButtonHeight, width, kButtonHeight},
                                 theme.GGHQ4_LabBackColor, actions.openAfterHours));
  }
  if (state.mode.showsPastDay()) addDaySteps(labels, picture.geometry, actions);
  if (state.options.hasSideArrows) addSideArrows(labels, picture, actions);
  if (state.mode.marksHolding)
    labels.push_back({.text = "*",
                      .frame = {picture.geometry.left, prices.top(), 50, 50},
                      .colour = picture.colours.HQ_MINECOLOR,
                      .fontSize = 50});
  return labels;
}

ChartLabels ownerControls(const TrendPicture& picture, const OwnerActions& actions) {
  const TrendState& state = picture.state;
  const TrendGeometry& geometry = picture.geometry;
  const QRectF& prices = geometry.pricePane();
  ChartLabels labels;
  // The given right edge is where the button ends, and the result is where the next one to its
  // left may end, 5 points further on. From 400, a button 34 wide gives 361. Buttons that stand
  // alone ignore the result.
  const auto add = [&](const QString& text, double right, double top, const Callback<>& action) {
    const QRectF frame(right - buttonWidth(text), top, buttonWidth(text), kButtonHeight);
    labels.push_back(buttonLabel(picture, text, frame, picture.theme.GGHQ4_LabBackColor, action));
    return frame.left() - 5;
  };

  // Leftwards from the auction's switch.
  const QRectF auction = auctionSwitchFrame(state, geometry);
  // At least one point below the top of the chart, even where the prices begin too high to leave
  // room for a button.
  const double top = std::max(prices.top() - kButtonHeight - 1, 1.0);
  double right = auction.isEmpty() ? geometry.right : auction.left() - 5;
  // The seats button gives way to the auction switch and appears just where that has no frame.
  if (state.options.hasSeatsButton && auction.isEmpty()) right = add("席位", right, top, actions.showSeats);
  if (state.options.offersOverlay && state.IsRightLay2()) {
    // IsRightLay guards the overlay, which is read only if that holds. An empty name therefore
    // also stands for no overlay chosen.
    const QString name = state.IsRightLay() ? state.series.overlay->quote.gpname : QString();
    const bool namesItself = state.options.brokerEdition && !name.isEmpty();
    right = add(namesItself ? name : QString("叠加"), right, top, actions.chooseOverlay);
    if (state.options.brokerEdition) {
      // Changes the button that add has just appended: the broker's edition gives it a fixed place
      // at the left instead of the one in the row. No further button of this row follows in that
      // edition, so the edge left in `right` does no harm.
      labels.back().rightImage = VyrUtil::GetVyrSkinImg2("VyrCore", "lay_triangle");
      labels.back().frame = {geometry.left, top, kBrokersOverlayWidth, kButtonHeight};
    }
    // Where the overlay button keeps its general title, a second one names the overlay and removes
    // it. It is plain coloured text, with neither plate nor border.
    if (!name.isEmpty() && !namesItself) {
      add("X " + name, right, top, actions.dropOverlay);
      labels.back().colour = picture.theme.PZDJSZ_ZstDjColor1;
      labels.back().background = labels.back().border = QColor();
    }
  }

  if (const QRectF pane = geometry.volumePane();
      state.options.hasExpandButton && !pane.isEmpty() && !state.series.minutes.empty())
    add(state.mode.isExpanded ? "收缩" : "展开", geometry.right, pane.top() - kButtonHeight - 1, actions.expand);
  if (state.mode.offersFullScreen)
    labels.push_back(imageButtonIn({geometry.left + 50, prices.bottom() - 28, 25, 25},
                                   chartImage("fullscreen", state.mode.form == TrendForm::landscape),
                                   actions.enterFullScreen));
  // One button serves two ends: on a past day it reads as the way back, in any form, and otherwise
  // it opens the candles in the classic form.
  if (state.mode.hasKlineButton && (state.mode.form == TrendForm::classic || state.mode.showsPastDay()))
    add(state.mode.showsPastDay() ? QString("返回") : QString("K线"), geometry.caption.right() - 1, 2,
        actions.showKlines);
  return labels;
}

ChartLabel delayNoticeLabel(const TrendPicture& picture, const QString& text) {
  const QRectF volumes = picture.geometry.volumePane();
  // Without a lower pane the notice goes into the prices, one label height up, to stay clear of
  // the lowest scale row.
  const QRectF pane = volumes.isEmpty() ? picture.geometry.pricePane().adjusted(0, 0, 0, -labelHeight()) : volumes;
  // The classic form has a strip above its volumes, and the notice goes there instead of over the
  // bars.
  const bool isInStrip = picture.state.mode.form == TrendForm::classic && !volumes.isEmpty();
  const double top = isInStrip ? volumes.top() - kButtonHeight : pane.bottom() - kButtonHeight - 1;
  return {.text = text,
          .frame = {pane.left(), top, pane.width() - 5, kButtonHeight},
          .colour = picture.colours.HQ_GRAPHCOLOR,
          .fontSize = fittedFontSize(text, pane.width() - 7, 11, 8),
          .alignment = Qt::AlignRight};
}
