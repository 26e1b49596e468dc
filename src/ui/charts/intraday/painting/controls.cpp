#include "ui/charts/intraday/painting/controls.h"

namespace {

constexpr double kButtonHeight = 17;
constexpr char kAuctionTitle[] = "竞价";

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

double buttonWidth(const QString& text) { return int(labelWidth(text)) + 10; }

}  // namespace

QRectF auctionSwitchFrame(const TrendState& state, const TrendGeometry& geometry) {
  if (!state.offersAuction()) return {};
  const double width = buttonWidth(kAuctionTitle);
  if (state.mode.showsIndicators())
    return {geometry.right - width, geometry.pricePane().top() - kButtonHeight - 1, width, kButtonHeight};
  const QRectF pane = geometry.volumePane();
  return pane.isEmpty() ? QRectF() : QRectF(geometry.right - width - 2, pane.top() + 1, width, kButtonHeight);
}

ChartLabels trendControls(const TrendPicture& picture, const TrendActions& actions) {
  const TrendState& state = picture.state;
  const UiColours& theme = picture.theme;
  const QRectF& prices = picture.geometry.pricePane();
  ChartLabels labels;
  if (const QRectF frame = auctionSwitchFrame(state, picture.geometry); !frame.isEmpty()) {
    const QColor& own = theme.GGHQ4_BidLabBackColor;
    labels.push_back(buttonLabel(picture, kAuctionTitle, frame, own.isValid() ? own : theme.GGHQ4_LabBackColor,
                                 actions.switchAuction));
  }
  if (state.offersAfterHours()) {
    const QString title = "盘后";
    const double width = buttonWidth(title), aboveScaleText = prices.bottom() - labelHeight() - 2;
    labels.push_back(buttonLabel(picture, title,
                                 {prices.right() - width - 2, aboveScaleText - kButtonHeight, width, kButtonHeight},
                                 theme.GGHQ4_LabBackColor, actions.openAfterHours));
  }
  if (state.mode.marksHolding)
    labels.push_back({.text = "*",
                      .frame = {picture.geometry.left, prices.top(), 50, 50},
                      .colour = picture.colours.HQ_MINECOLOR,
                      .fontSize = 50});
  return labels;
}
