// What a formula gave for the bars of a chart. Each output line keeps the engine's columns of floats, one number a
// bar: a plain line has one column, a drawing function one for each of its arguments.
//
//   drawing       column 0    1          2           3           4        5
//   value         value       colour, of a line whose colour changes
//   candle        high        open       low         close
//   stick         condition   one end    the other   width       hollow
//   icon          condition   value      icon
//   text, image   condition   value      text
//   number        condition   value      number
//   band          first       colour     second      colour
//   fixedText     condition   x          y           alignment   text
//   fixedNumber   condition   x          y           alignment   number
//   background    condition   colour     colour      direction   image    stretched
//   stripes       condition   colour     colour      direction   extent
//   rectangle     left        top        right       bottom      colour
//   signals       condition   value
//   slope         start       slope      length      direction
//
// `zb_Unit` reads them for one bar; nobody else needs this table.
#pragma once

#include <QColor>
#include <QHash>
#include <QString>
#include <cstdint>
#include <optional>
#include <vector>

#include "formula/functions/frame/series.h"

enum class ChartKind { kline, trend };

// The numbers are those of the formula engine. Styles that aren't named draw nothing.
enum class LineStyle : std::int32_t {
  plain = 0,
  volumeSticks = 1,
  colourSticks = 2,
  dots = 3,
  turningDots = 4,
  lineSticks = 5,
  circleDots = 6,
  crossDots = 7,
  pointDots = 8,
  dashed = 9,
  hidden = 255,
};

enum class Drawing : std::int32_t {
  value = 0,
  candle = 1,
  stick = 2,
  icon = 3,
  text = 4,
  band = 5,
  number = 6,
  fixedText = 7,
  fixedNumber = 8,
  image = 9,
  background = 10,
  rectangle = 11,
  buy = 12,
  sell = 13,
  sellShort = 14,
  buyShort = 15,
  buyShortAndBuy = 16,
  sellAndSellShort = 17,
  closeLongs = 18,
  closeShorts = 19,
  slope = 20,
  stripes = 21,
  colouredLine = 22,  // `value`, once it has its columns
};

constexpr bool IsBuySellType(Drawing drawing) { return drawing >= Drawing::buy && drawing <= Drawing::closeShorts; }

struct IndicatorLine {
  QString name{};
  LineStyle style = LineStyle::plain;
  Drawing drawing = Drawing::value;  // always `value` when there is a style
  QColor colour{};                   // invalid: the next one of the palette
  int thickness = 1;                 // 0: a hairline, and no plain line at all
  std::vector<std::vector<float>> columns{};
  QHash<int, QString> texts{};    // by the numbers in its column of texts
  int firstBar = 0, lastBar = 0;  // the bars at which to read arguments that apply to the whole line
};

// The price line's own formula in the trend chart. Its average price is a value that only minutes have.
inline constexpr QStringView kMinutePrices = u"分时图";

enum class FormulaPlace { ownPane, overPrices, inPlaceOfPrices };

struct IndicatorOutput {
  QString name{};
  FormulaPlace place = FormulaPlace::ownPane;
  std::vector<float> parameters{};
  std::vector<IndicatorLine> lines{};
  int bars = 0;

  // Formulas with scales, figures and legends of their own.
  bool isVolume() const { return name == u"VOL"; }
  bool isAverages() const { return name == u"MA"; }
  bool isMinutePrices() const { return name == kMinutePrices; }
  bool isMacd() const { return name == u"MACD"; }
  bool isSar() const { return name == u"SAR"; }
  bool followsPrices() const { return isSar() || name == u"BOLL"; }
};

// One line at one bar. A figure is there when the line draws that kind, its condition holds and its values exist.
class zb_Unit {
 public:
  struct Candle {
    float high, open, low, close;
  };
  struct Stick {
    enum class Fill { solid, hollow, dashed };
    float from, to, width;
    Fill fill;
  };
  struct Band {
    float first, second;
    QColor above, below;  // where the first lies above the second, and where below
  };
  struct FixedPlace {
    float x, y;  // shares of the pane's width and height
  };
  struct Background {
    QColor from, to;
    QString image;  // takes the place of two black colours
    bool isStretched, isHorizontal;
  };
  struct Rectangle {
    int left, top, right, bottom;  // thousandths of the pane
    QColor colour;
  };
  struct Slope {
    float start, perBar, length;
    bool goesRight, goesLeft;
  };

  zb_Unit(const IndicatorLine& line, int bar) : m_line(line), m_bar(bar) {}

  // Of a plain line; `formula::kInvalid` where it has none, and for drawings.
  float GetValue() const { return m_line.drawing == Drawing::value ? at(0) : formula::kInvalid; }
  // Of a line whose colour changes.
  QColor GetLineColour() const;
  // How far the line reaches up and down here, for the pane's scale; invalid when it doesn't count.
  float GetValue_Max() const { return reach().second; }
  float GetValue_Min() const { return reach().first; }

  std::optional<Candle> GetKValue() const;
  std::optional<Stick> GetStickValue() const;
  std::optional<Band> GetBandValue() const;
  std::optional<Background> GetGbkValue() const;  // of stripes too
  std::optional<Rectangle> GetRectRelValue() const;
  std::optional<Slope> GetSLValue() const;

  // The position and the content of an icon, image, signal, text or number.
  std::optional<float> markValue() const;
  std::optional<FixedPlace> fixedPlace() const;
  int GetIconValue_type() const;
  QString GetTextString() const;
  float GetNum() const;

  // The column of a drawing that holds numbers of texts; -1 when there is none.
  static int textColumnOf(Drawing drawing);

 private:
  float at(int column) const { return at(column, m_bar); }
  float at(int column, int bar) const {
    const bool exists =
        std::size_t(column) < m_line.columns.size() && std::size_t(bar) < m_line.columns[std::size_t(column)].size();
    return exists ? m_line.columns[std::size_t(column)][std::size_t(bar)] : formula::kInvalid;
  }
  bool holds() const;
  bool hasValues(std::initializer_list<int> columns) const;
  std::pair<float, float> reach() const;

  const IndicatorLine& m_line;
  int m_bar;
};
