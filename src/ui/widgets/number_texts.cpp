#include "ui/widgets/number_texts.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

namespace {

constexpr double kWan = 1e4, kYi = 1e8, kWanYi = 1e12;
constexpr double kLowest = -std::numeric_limits<double>::infinity();

// The first step whose `from` the value reaches says how it is written. The last one takes everything.
struct Step {
  double from;
  double unit;
  int decimals;
  QStringView unitName;
};

constexpr Step kTurnover[] = {
    {100 * kYi, kYi, 0, u"亿"},   {10 * kYi, kYi, 1, u"亿"},   {kYi, kYi, 2, u"亿"},
    {100 * kWan, kWan, 0, u"万"}, {10 * kWan, kWan, 1, u"万"}, {kLowest, kWan, 2, u"万"},
};
constexpr Step kVolume[] = {{kYi, kYi, 1, u"亿"}, {10 * kWan, kWan, 1, u"万"}, {kLowest, 1, 0, u""}};
constexpr Step kAmount[] = {
    {kWanYi, kWanYi, 2, u"万亿"},  {1000 * kYi, kYi, 0, u"亿"},
    {100 * kYi, kYi, 1, u"亿"},    {kYi, kYi, 2, u"亿"},
    {1000 * kWan, kWan, 0, u"万"}, {100 * kWan + 0.01, kWan, 1, u"万"},  // 100 itself has two decimals
    {kLowest, kWan, 2, u"万"},
};
constexpr Step kCapital[] = {
    {100 * kYi, kYi, 0, u"亿"},
    {10 * kYi, kYi, 1, u"亿"},
    {kYi, kYi, 2, u"亿"},
    {kLowest, kWan, 0, u"万"},
};
constexpr Step kMarketValue[] = {
    {kWanYi, kWanYi, 1, u"万亿"},
    {1000 * kYi, kYi, 0, u"亿"},
    {kYi, kYi, 1, u"亿"},
    {kLowest, kWan, 1, u"万"},
};
constexpr Step kTotalValue[] = {
    {kWanYi, kWanYi, 1, u"万亿"}, {1000 * kYi, kYi, 0, u"亿"}, {kYi, kYi, 1, u"亿"},
    {kWan, kWan, 1, u"万"},       {kLowest, 1, 1, u""},
};

QString written(double value, std::span<const Step> steps) {
  const Step& step = *std::find_if(steps.begin(), steps.end() - 1, [value](const Step& s) { return value >= s.from; });
  return priceText(value / step.unit, step.decimals).append(step.unitName);
}

QString withPlus(const QString& text) {
  const bool isZero = std::none_of(text.begin(), text.end(), [](QChar c) { return c >= u'1' && c <= u'9'; });
  return isZero || text.startsWith(u'-') ? text : QLatin1Char('+') + text;
}

}  // namespace

QString priceText(double value, int decimals) {
  const QString text = QString::number(value, 'f', std::clamp(decimals, 0, 9));
  const bool isZero =
      std::none_of(text.begin(), text.end(), [](QChar c) { return c != u'-' && c != u'0' && c != u'.'; });
  return isZero && text.startsWith(u'-') ? text.sliced(1) : text;
}

QString computedText(float value, int decimals) {
  constexpr int kSoundDigits = 7;
  const int whole = std::abs(value) < 10 ? 1 : 1 + int(std::log10(std::abs(value)));
  return priceText(value, std::min(decimals, kSoundDigits - whole));
}

QString signedPriceText(double value, int decimals) { return withPlus(priceText(value, decimals)); }
QString percentText(double percent, int decimals) { return priceText(percent, decimals) + u'%'; }
QString signedPercentText(double percent) { return withPlus(percentText(percent)); }

double percentChange(double price, double close) {
  return price > 0.0001 && close > 0.0001 ? (price - close) * 100 / close : 0;
}

QString turnoverText(double amount) { return written(amount, kTurnover); }
QString FormatWanYi(double value) { return value >= kWan ? turnoverText(value) : priceText(value, 0); }
QString volumeText(double volume) { return volume > 0 ? written(volume, kVolume) : QStringLiteral("0"); }
QString amountText(double amount) { return amount == 0 ? QStringLiteral("0") : written(amount, kAmount); }
QString capitalText(double wan) { return written(wan * kWan, kCapital); }
QString marketValueText(double wan) { return wan > 0.001 ? written(wan * kWan, kMarketValue) : QStringLiteral("0.0"); }
QString totalValueText(double yuan) { return yuan > 0.001 ? written(yuan, kTotalValue) : QStringLiteral("0.0"); }

QString slashedDate(int date) {
  return QString::asprintf("%04i/%02i/%02i", date / 10000, date / 100 % 100, date % 100);
}
