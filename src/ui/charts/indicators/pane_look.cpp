#include "ui/charts/indicators/pane_look.h"

#include "securities/index_codes.h"
#include "ui/widgets/number_texts.h"

QColor GetLineColor(const IndicatorOutput& output, int line, const ChartColours& colours) {
  const auto own = output.lines.begin() + line;
  if (own->colour.isValid()) return own->colour;
  const auto before =
      std::count_if(output.lines.begin(), own, [](const auto& other) { return !other.colour.isValid(); });
  return colours.HQ_ZBCOLOR[std::size_t(before) % colours.HQ_ZBCOLOR.size()];
}

QString formatVol(float value, const ChartSecurity& security) {
  const double volume = double(value) * securities::minuteVolumeUnit(security.kind);
  if (volume > 1e8) return priceText(volume / 1e8, 1) + "亿";
  if (volume > 1e4) return priceText(volume / 1e4, 1) + "万";
  return priceText(volume, 0);
}
