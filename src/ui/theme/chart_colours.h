// The colours of the charts: `charts.colorcfg().HQ_KPCOLOR`. They come from config/colorset.xml and then from the
// skin's colour file. What neither gives keeps the colour of the scheme before. Main thread only.
#pragma once

#include <QAnyStringView>
#include <QColor>
#include <QString>
#include <cstdint>

#include "ui/theme/chart_colour_keys.h"
#include "ui/theme/direction.h"

class EVyrGetData {
 public:
  explicit EVyrGetData(const QString& skin = "white") { changeScheme(skin); }
  // The skin whose page has this colour: white, black or red.
  EVyrGetData(int red, int green, int blue) { ReinitWithBackColor(red, green, blue); }

  void changeScheme(const QString& skin);
  void ReinitWithBackColor(int red, int green, int blue);
  void LoadColorCfg(const QString& skin);  // doesn't change `m_nstyle`

  const ChartColours& colorcfg() const { return m_colours; }

  // `key` says where the price stands, such as "GGK_PriceColor"; a skin may give it one colour for all.
  QColor GetUpDownColor(QAnyStringView key, Direction direction) const;
  void reverse_RedGreen();  // exchanges rise and fall

  // Colours that lines bring along: red in the lowest byte. Larger numbers mean something else.
  static constexpr bool IsRgbColor(std::uint32_t packed) { return packed < 0x1000000; }
  static QColor GetNSColor2(std::uint32_t packed) {
    return {int(packed & 255), int(packed >> 8 & 255), int(packed >> 16 & 255)};
  }
  static QColor GetNSColor3(QColor colour, double opacity) {
    colour.setAlphaF(float(opacity));
    return colour;
  }

  int m_nstyle = 0;     // 0 white, 1 black, 2 red
  int m_nggqsflag = 0;  // the user's setting of that name

 private:
  void LoadColorCfg1(const QString& skin);
  void LoadColorCfg2(const QString& skin);

  ChartColours m_colours;
  // Valid where the skin gives one colour for all directions.
  QColor m_price, m_upDown;
};
