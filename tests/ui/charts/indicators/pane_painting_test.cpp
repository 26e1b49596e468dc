/*
 * Paints formulas into a small picture and judges them by counting pixels. The picture starts in
 * the background colour, so whatever differs from it was painted, and a margin around the pane
 * shows anything that spills over. Most cases go through paintablePanes, which also keeps the
 * formula's bars for the painter, and then pictureOf, which lays out and draws. Others call the
 * panes' own paint, to see candles and settings take part, or hand the painter an output made by
 * hand.
 */
#include "pane_fixture.h"
#include "ui/charts/indicators/line_painter.h"
#include "ui/charts/indicators/mark_painter.h"

namespace {

// Every line style and drawing function.
const QString kPaintedSources[] = {
    "X:CLOSE;",
    "X:CLOSE,LINETHICK3;",
    "X:VOL,VOLSTICK;",
    "X:CLOSE-MA(CLOSE,9),COLORSTICK;",
    "X:CLOSE,STICK;",
    "X:CLOSE,LINESTICK;",
    "X:CLOSE,CIRCLEDOT;",
    "X:CLOSE,CROSSDOT;",
    "X:CLOSE,POINTDOT;",
    "X:CLOSE,DOTLINE;",
    "DRAWKLINE(HIGH,OPEN,LOW,CLOSE);",
    "STICKLINE(CLOSE>OPEN,CLOSE,OPEN,2,0);",
    "STICKLINE(CLOSE>OPEN,CLOSE,OPEN,-1,1);",
    "STICKLINE(CLOSE>OPEN,CLOSE,OPEN,2,-1);",
    "DRAWBAND(MA(CLOSE,5),RGB(200,60,60),MA(CLOSE,10),RGB(60,160,60));",
    "DRAWICON(CROSS(CLOSE,MA(CLOSE,5)),LOW,45);",
    "DRAWBMP(CROSS(CLOSE,MA(CLOSE,5)),LOW,'zb_icon_11');",
    "DRAWTEXT(CROSS(CLOSE,MA(CLOSE,5)),LOW,'买入');",
    "DRAWNUMBER(CROSS(CLOSE,MA(CLOSE,5)),LOW,CLOSE);",
    "DRAWTEXT_FIX(1,1,1,0,'固定文字');",
    "DRAWNUMBER_FIX(1,0.5,0,0,CLOSE);",
    "DRAWGBK(1,RGB(20,40,120),RGB(120,20,40),0,'',0);",
    "DRAWGBK(1,0,0,0,'zb_icon_11',1);",
    "DRAWGBK_DIV(CLOSE>MA(CLOSE,9),RGB(90,30,30),RGB(30,30,90),0,0);",
    "DRAWRECTREL(100,200,1500,800,RGB(40,80,160));",
    "X:CLOSE;DRAWSL(CROSS(CLOSE,MA(CLOSE,9)),LOW,0.02,1000000,2);",
    "DRAWSL(CROSS(CLOSE,MA(CLOSE,9)),LOW,10000,20,2);",
    "DRAWSL(CROSS(CLOSE,MA(CLOSE,9)),LOW,0,20,2);",
    "DRAWLINE(LOW<=LLV(LOW,10),LOW,HIGH>=HHV(HIGH,10),HIGH,1);",
    "PLOYLINE(HIGH>=HHV(HIGH,10),HIGH);",
    "PARTLINE(CLOSE,RGB(255,0,0),0);",
};

struct PanePainting : PaneFixture {
  QImage pictureOf(const std::function<void(Canvas&)>& paint) const {
    // The pane's 400 by 120 pixels leave a margin of 20 on each side. This format stores opaque
    // QRgb values, which pixelsIn can compare directly with a colour's rgb().
    QImage picture(440, 160, QImage::Format_RGB32);
    picture.fill(colours.HQ_BACKCOLOR);
    QPainter painter(&picture);
    Canvas canvas(painter, picture.size(), Origin::topLeft);
    paint(canvas);
    return picture;
  }

  QImage pictureOf(IndicatorPanes& panes, const QString& formula, int bars, int pane = 2) const {
    // The wide price range leaves room for wandering bars on the price pane.
    show(panes, formula, bars, pane, {1, 30});
    return pictureOf([&](Canvas& canvas) {
      const PaneLook look{colours, core.GetColorInfo(), settings, facts, formulaBars, 0.75};
      // The background comes first, since it would cover the lines if it were painted after them.
      drawZbBackground(canvas, *panes.output(pane), panes.grid(pane), look);
      drawZb(canvas, *panes.output(pane), panes.grid(pane), look);
    });
  }

  // How many pixels of an area have this colour; without one, how many were painted.
  int pixelsIn(const QImage& picture, const QRect& area, const QColor& colour = {}) const {
    // An invalid colour turns the question round: background pixels are counted here and
    // subtracted from the area at the end.
    const QRgb wanted = (colour.isValid() ? colour : colours.HQ_BACKCOLOR).rgb();
    int count = 0;
    for (int y = area.top(); y <= area.bottom(); ++y) {
      // The pointer is not checked against the picture, so the area has to lie within it.
      const auto* row = reinterpret_cast<const QRgb*>(picture.constScanLine(y)) + area.left();
      count += int(std::count(row, row + area.width(), wanted));
    }
    return colour.isValid() ? count : area.width() * area.height() - count;
  }

  std::unique_ptr<IndicatorPanes> paintablePanes(const std::vector<Analyse_Unit>& bars,
                                                 ChartKind chart = ChartKind::kline) {
    // The painter reads these bars through the look in pictureOf, so they must match those of the
    // panes. A second call replaces them, and panes made earlier would then be painted with the
    // wrong bars.
    formulaBars = formulaBarsOf(bars, kDay, 0, facts);
    return panesWith(bars, chart);
  }

  void expectPaintedInsideItsPane(IndicatorPanes& panes, const QString& formula, int bars, int pane = 2) const {
    const QImage picture = pictureOf(panes, formula, bars, pane);
    const int inside = pixelsIn(picture, kPane.toRect());
    EXPECT_GT(inside, 20);
    // The whole picture has as many painted pixels as the pane, so none lie in the margin.
    EXPECT_EQ(pixelsIn(picture, picture.rect()), inside);
  }

  SecurityFacts facts;
  FormulaBars formulaBars;
};

TEST_F(PanePainting, EveryShippedFormulaPaintsItsPane) {
  const auto panes = paintablePanes(wanderingBars(100));
  for (const Zbxxmx& formula : core.GetZbxxInfo().zbmxs()) {
    SCOPED_TRACE(formula.zbName.toStdString());
    // A formula is painted where it belongs: one with a pane of its own in pane 2, the rest over
    // the prices.
    const bool hasOwnPane = placeOf(*engine.GetFormula(0, formula.nzbType)) == FormulaPlace::ownPane;
    if (formula.zbName != "分时图")
      expectPaintedInsideItsPane(*panes, formula.zbName, 100, hasOwnPane ? 2 : kPricePane);
  }
}

TEST_F(PanePainting, EveryStyleAndFunctionPaintsInBothChartsHoweverCrowded) {
  // Forty bars are 10 pixels apart; 900 bars are 0.44 apart, so several share one pixel column and
  // still have to leave a mark.
  for (const auto& [chart, bars] :
       {std::pair(ChartKind::kline, 40), {ChartKind::kline, 900}, {ChartKind::trend, 120}}) {
    const auto panes = paintablePanes(wanderingBars(bars), chart);
    for (const QString& source : kPaintedSources) {
      SCOPED_TRACE(source.toStdString() + " over " + std::to_string(bars));
      if (chart == ChartKind::trend && source.startsWith("STICKLINE")) continue;  // minutes open where they close
      addFormula("MINE", source);
      expectPaintedInsideItsPane(*panes, "MINE", bars);
    }
  }
}

TEST_F(PanePainting, NoValueIsAGap) {
  const auto panes = paintablePanes(wanderingBars(40));
  for (const char* use : {"X:V1;", "X:V1,DOTLINE;", "X:V1,LINESTICK;", "X:V1,VOLSTICK;", "X:V1,STICK;",
                          "DRAWBAND(V1,255,V1+1,255);", "STICKLINE(1,V1,10,2,0);", "DRAWKLINE(H,O,L,V1);"}) {
    // V1 is assigned with := and draws nothing itself. CURRBARSCOUNT is 1 at the last bar, so of
    // 40 bars those with index 10 to 29 have no value.
    addFormula("MINE", "V1:=IF(CURRBARSCOUNT>10 AND CURRBARSCOUNT<=30,DRAWNULL,CLOSE);" + QString::fromUtf8(use));
    const QImage picture = pictureOf(*panes, "MINE", 40);
    // With 10 pixels a bar the gap runs from x 120 to 320; the area checked is 121 to 318, clear
    // of the edges of its neighbours. The bars after the gap must be painted again.
    EXPECT_EQ(pixelsIn(picture, {121, 20, 198, 120}), 0) << use;
    EXPECT_GT(pixelsIn(picture, {320, 20, 100, 120}), 0) << use;
  }
}

TEST_F(PanePainting, VolumeBarsLookLikeTheirCandlesAndStandOnZero) {
  std::vector<Analyse_Unit> bars = barsClosingAt({11, 10, 10.5f, 10.5f});
  // Bar 0 now rises from 10 to 11 and bar 1 falls from 11 to 10 on half the volume, while bar 3
  // has no volume.
  bars[0].openp = 10;
  bars[1].openp = 11;
  bars[1].volumn = 5000;
  bars[3].volumn = 0;
  const auto panes = paintablePanes(bars);
  // One pixel wide, through the middle of a bar: the centres are at 70, 170, 270 and 370.
  const auto column = [](int bar) { return QRect(70 + 100 * bar, 20, 1, 120); };
  QImage picture = pictureOf(*panes, "VOL", 4);
  // A hollow bar is cut at its top and bottom edge, hence 2 pixels. The falling bar is solid and
  // half as high, so about half of the 120 rows are filled.
  EXPECT_EQ(pixelsIn(picture, column(0), colours.HQ_KPCOLOR), 2);
  EXPECT_EQ(pixelsIn(picture, column(1), colours.HQ_KNCOLOR2), 59);
  EXPECT_EQ(pixelsIn(picture, column(2), colours.HQ_KPCOLOR), 2);
  EXPECT_EQ(pixelsIn(picture, column(3)), 0);
  settings.nklinetype = 1;
  // With this setting rising bars are solid as well, and the one with the highest volume fills the
  // pane's height.
  EXPECT_NEAR(pixelsIn(pictureOf(*panes, "VOL", 4), column(0), colours.HQ_KPCOLOR), 119, 1);
}

TEST_F(PanePainting, CandlesInTheTrendOfTheStockPageHaveAFormOfTheirOwn) {
  // The arguments are high, open, low and close, so each candle rises from 10 to 11 whatever the
  // minutes say.
  addFormula("MINE", "DRAWKLINE(12,10,9,11);");
  const auto panes = panesWith(barsClosingAt({10, 10}), ChartKind::trend);
  panes->isTrendOfStockPage = true;
  show(*panes, "MINE", 2);
  const auto paintedPixels = [&] {
    const QImage picture = pictureOf([&](Canvas& canvas) { panes->paint(canvas, 2, colours); });
    return pixelsIn(picture, kPane.toRect(), colours.HQ_KPCOLOR);
  };
  const int hollow = paintedPixels();
  // Nothing is laid out again, so the setting has to be read while painting. Here 0 means solid,
  // whereas the ordinary nklinetype has 1 for it.
  settings.nklinetype_gg = 0;
  EXPECT_GT(paintedPixels(), 5 * hollow);
}

TEST_F(PanePainting, BandChangesItsColourWhereTheLinesCross) {
  addFormula("MINE", "DRAWBAND(CLOSE,RGB(255,0,0),11,RGB(0,0,255));");
  const QImage picture = pictureOf(*paintablePanes(barsClosingAt({12, 10})), "MINE", 2);
  const QRect left(120, 20, 100, 120), right(220, 20, 100, 120);
  // The bars' centres are at x 120 and 320 and the edges cross halfway, at 220. Each half is a
  // triangle 100 wide and about 56 high: 100*56/2 = 2800.
  EXPECT_NEAR(pixelsIn(picture, left, Qt::red), 2800, 200);
  EXPECT_NEAR(pixelsIn(picture, right, Qt::blue), 2800, 200);
  EXPECT_EQ(pixelsIn(picture, left, Qt::blue) + pixelsIn(picture, right, Qt::red), 0);
}

TEST_F(PanePainting, LinesAndCandlesStandBeforeBands) {
  addFormula("MINE",
             "PARTLINE(11,IF(CLOSE>11,RGB(255,0,0),RGB(0,0,255)),0),LINETHICK6;DRAWBAND(10,RGB(0,9,0),12,RGB(0,9,0));",
             1);
  const auto panes = paintablePanes(barsClosingAt({12, 12, 10}));
  const QImage picture = pictureOf(*panes, "MINE", 3, kPricePane);
  // The centres are at about 87, 220 and 353. The colour changes at the middle one, so both areas
  // keep 10 pixels away from it.
  EXPECT_GT(pixelsIn(picture, {90, 20, 120, 120}, Qt::red), 100);
  EXPECT_GT(pixelsIn(picture, {230, 20, 120, 120}, Qt::blue), 100);

  // Painted by the panes themselves, together with the candles, the line still shows but the
  // band's colour appears nowhere in the pane.
  const QImage overCandles = pictureOf([&](Canvas& canvas) { panes->paint(canvas, kPricePane, colours); });
  EXPECT_GT(pixelsIn(overCandles, kPane.toRect(), Qt::red), 100);
  EXPECT_EQ(pixelsIn(overCandles, kPane.toRect(), QColor(0, 9, 0)), 0);
}

TEST_F(PanePainting, SticksReachTheLinesOfTheirValues) {
  // L lifts the top of the scale to 2. The stick from 0 to 1 then takes half of the usable height,
  // about 56 of 120 pixels.
  addFormula("MINE", "S:1,COLORSTICK;L:2,COLORBLUE;");
  const QImage picture = pictureOf(*paintablePanes(barsClosingAt({12, 10})), "MINE", 2);
  EXPECT_NEAR(pixelsIn(picture, {120, 20, 1, 120}, colours.HQ_KPCOLOR), 56, 2);
}

TEST_F(PanePainting, BackgroundHidesNothingAndTextsTakeThePalette) {
  useScheme(1);
  // The background is the last statement and fills the pane, yet the red line has to stay visible.
  addFormula("MINE", "X:CLOSE,LINETHICK4,COLORRED;DRAWTEXT(1,CLOSE,'口口');DRAWGBK(1,RGB(0,0,9),RGB(0,0,9),0,'',0);");
  const auto panes = paintablePanes(barsClosingAt({10, 10}));
  EXPECT_GT(pixelsIn(pictureOf(*panes, "MINE", 2), kPane.toRect(), Qt::red), 200);
  addFormula("MINE", "DRAWTEXT(1,CLOSE,'口口');");
  // No colour is given for the text, so it must come from the palette and differ from the
  // background of this scheme.
  EXPECT_GT(pixelsIn(pictureOf(*panes, "MINE", 2), kPane.toRect()), 50);
}

TEST_F(PanePainting, SignalsStandAboveOrBelowTheirPrice) {
  // Value 1 lies halfway in the range from 0 to 2, at y 80. Rows count downwards: the signals at
  // 82 stand below the price, the one at 46 above it.
  const PaneGrid grid{.rect = kPane, .axis = {{0, 1}, 100, 11}, .range = {0, 2}, .scale = PaneScale::prices};
  const PaneLook look{colours, core.GetColorInfo(), settings, facts, formulaBars, 0.75};
  for (const auto& [signal, top] : {std::pair(Drawing::buy, 82), {Drawing::sell, 46}, {Drawing::closeShorts, 82}}) {
    // The output is filled in by hand, so neither the engine nor a layout takes part.
    const IndicatorOutput output{.lines = {{.drawing = signal, .columns = {{1}, {1}}}}, .bars = 1};
    const QImage picture = pictureOf([&](Canvas& canvas) { drawZb(canvas, output, grid, look); });
    EXPECT_GT(pixelsIn(picture, {95, top, 10, 10}), 20);
    EXPECT_EQ(pixelsIn(picture, {95, top, 10, 10}), pixelsIn(picture, picture.rect()));
  }
}

TEST_F(PanePainting, HostileFormulasStayInsideAndReachNoFile) {
  EXPECT_FALSE(formulaImage("zb_icon_01").isNull());
  // The same picture is refused when its name contains a path; a formula may name a picture but
  // not a place.
  EXPECT_TRUE(formulaImage("../ZbIcons/zb_icon_01").isNull());
  QString source =
      "B:=POW(10,38);DRAWICON(1,C,B);DRAWTEXT(1,C,B);DRAWNUMBER_FIX(1,B,-B,0,B);STICKLINE(1,B,-B,B,B);"
      "DRAWRECTREL(-B,0,B,B,B);DRAWSL(1,C,B,B,2);DRAWSL(1,C,0,B,2);DRAWBAND(B,B,-B,-B);DRAWGBK(1,0,0,0,'../../x',B);"
      "B,COLORSTICK;-B,LINESTICK;";
  // Both %1 take the number, as in L5:CLOSE*5. These 89 lines go far beyond what a legend lists.
  for (int line = 0; line < 89; ++line) source += QString("L%1:CLOSE*%1;").arg(line);
  addFormula("MINE", source);
  for (const ChartKind chart : {ChartKind::kline, ChartKind::trend}) {
    const auto panes = paintablePanes(wanderingBars(20), chart);
    expectPaintedInsideItsPane(*panes, "MINE", 20);
    // The row is 100000 pixels wide, so it is a limit on the number of labels and not the lack of
    // room that ends the legend.
    EXPECT_LE(panes->legend(2, 0, {.row = {0, 0, 1e5, 17}}, colours).size(), 17u);
  }
}

TEST_F(PanePainting, TheFirstTradeOfTheDayIsColouredAgainstThePreviousClose) {
  // One minute at 10 has no minute before it to compare with. A previous close of 11 makes it a
  // fall, one of 9 a rise.
  const auto panes = panesWith(barsClosingAt({10}), ChartKind::trend);
  show(*panes, "VOL", 1, 1);
  for (const auto& [closeBefore, colour] : {std::pair(11.0f, colours.HQ_KNCOLOR2), {9.0f, colours.HQ_KPCOLOR}}) {
    // Set after the layout, so the colour has to be chosen while painting.
    panes->closeBefore = closeBefore;
    const QImage picture = pictureOf([&](Canvas& canvas) { panes->paint(canvas, 1, colours); });
    EXPECT_GT(pixelsIn(picture, kPane.toRect(), colour), 50) << closeBefore;
  }
}

}  // namespace
