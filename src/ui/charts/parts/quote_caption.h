// The two rows of figures above a chart in landscape form:
//
//   测试股份   10.35  +0.35        昨收 10.00   最高 10.50   成交额 1.23亿    x
//   600000           +3.50%       今开 10.02   最低  9.98   换手率  0.41%
//
// The pairs at the right are placed from the right edge on; one that would run into the price is left out.
#pragma once

#include <array>

#include "securities/security_kinds.h"
#include "ui/charts/parts/chart_labels.h"

class ColourInfo;
struct ChartColours;
struct EVyrSinHqInfo;

struct CaptionFigure {
  QString name{}, value{};
  QColor colour{};  // used only in the broker's profile
};

struct QuoteCaption {
  QString name{}, code{};
  float price = 0, reference = 0;  // the reference price is shown while there is no price
  int decimals = 2;
  bool hasArrow = false;
  std::vector<std::array<CaptionFigure, 2>> pairs{};  // from the left; the upper and the lower figure
  std::vector<const char*> badges{};                  // names of images
};

struct CaptionLook {
  const ChartColours& colours;
  const ColourInfo& theme;
  bool brokerProfile;  // larger texts, coloured figures
  bool isLarge;        // taller rows, with badges and the change below a bold price
  double right;        // where the last pair ends
};

ChartLabels quoteCaptionLabels(const QuoteCaption& caption, const CaptionLook& look);

// Where the security is traded, whether it is new, and whether it can be bought on margin.
std::vector<const char*> captionBadges(securities::Kind kind, const EVyrSinHqInfo& quote);
QColor colourAgainst(float price, float reference, const ChartColours& colours);

// Labels of one row, each right after the one before. Those that would pass the row's end are left out.
class LabelRow {
 public:
  LabelRow(ChartLabels& labels, const QRectF& row, int fontSize)
      : m_labels(labels), m_rest(row), m_fontSize(fontSize) {}

  void add(const QString& text, const QColor& colour, double gapAfter = 0);

 private:
  ChartLabels& m_labels;
  QRectF m_rest;
  int m_fontSize;
};
